#pragma once

#include <cstdint>
#include <ctime>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/file_system.h"

namespace orvista {

// What a file browser shows of a folder: the volumes, then its folders and files.
class cFsDirList {
public:
    enum class eEntry : std::uint8_t { none, volume, volumeOfFolder, thisFolder, parentFolder, folder, file };

    struct tEntry {
        eEntry type = eEntry::none;
        bool selectable = false;
        std::string name;         // a volume's is its path
        std::string displayName;  // "User Files" for the flash
        std::uint64_t size = 0;
        std::time_t time = 0;  // 0: none
        tFileAttributes attributes{};

        bool IsVolume() const { return type == eEntry::volume || type == eEntry::volumeOfFolder; }
        bool IsFile() const { return type == eEntry::file; }
    };

    struct tFilter {
        std::vector<std::string> extensions{};  // with or without dot; none: every file is selectable
        bool showHidden = false;
        bool showSystem = false;
        bool checkVolumes = false;  // else volumes aren't selectable
    };

    // False when the folder can't be read; the volumes are listed all the same.
    bool Fill(std::string_view folder, const tFilter& filter);

    int GetCount(bool all = true) const { return all ? static_cast<int>(mEntries.size()) : mSelectable; }
    const tEntry& GetEntry(int n) const;  // an empty one when there is no entry n
    bool IsRead() const { return mIsRead; }  // else only the volumes are listed

    const std::string& GetFolder() const { return mFolder; }
    std::string GetEntryPath(int n) const;     // the folder, and the name of a file or folder in it
    std::string GetTargetFolder(int n) const;  // where choosing the entry leads
    std::string GetEntryDate(int n) const;     // "Feb-26-2015 17:14", or as many blanks

private:
    void AddVolumes(bool check);
    void Add(tEntry entry);

    std::string mFolder;
    std::vector<tEntry> mEntries;
    int mSelectable = 0;
    bool mIsRead = false;
};

std::string ParentFolder(std::string_view folder);  // empty for a volume
bool IsDirectoryPathValid(std::string_view path);   // a folder on a volume, not the volume itself

}  // namespace orvista
