#pragma once

// Files below the instrument's root. Every path, whatever its source, is an instrument path (path_names.h) and ends
// below the root. Each failure leaves its reason as the thread's last file error.

#include <cstdint>
#include <cstdio>
#include <ctime>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace orvista {

// Reasons that the panel and remote programs tell. The values are those that job records carry.
enum class eFileError : std::uint32_t {
    none = 0,
    notFound = 2,
    badFile = 9,
    readOnly = 30,
    outOfMemory = 0x20000002,
    endOfFile = 0x20000004,
    storage = 0x20000005,  // the medium fails or is full
    noMedium = 0x20000007,
    readFailed = 0x2000000A,
    writeFailed = 0x2000000B,
    illegalOperation = 0x20000010,  // also a path that isn't one
    aborted = 0x20000017,
    noImage = 0x20000018,
    noData = 0x2000001B,
    recordTooShort = 0x20000054,
    tooLarge = 0x20000060,
    columnMissing = 0x20000061,
    columnEmpty = 0x20000062,
};
eFileError LastFileError();
void SetLastFileError(eFileError error);  // who starts a job clears it with none

bool IsValidPath(std::string_view path);
// Where the file is on this computer, for libraries that open files themselves. Empty for a path that isn't valid.
std::string HostPath(std::string_view path);

bool FileExists(std::string_view path);  // a file or a folder
bool DirectoryExists(std::string_view path);
std::uint64_t GetFileSize(std::string_view path);   // 0 when unknown
std::uint64_t GetFreeSpace(std::string_view path);  // bytes left on its volume

struct tFileAttributes {
    bool hidden = false, system = false, readOnly = false;
};
tFileAttributes GetAttributes(std::string_view path);
bool SetHiddenAndSystem(std::string_view path, bool hidden, bool system);
bool ClearReadOnly(std::string_view path);

// True when they had to create it. An existing one only gets the attributes.
bool CreateFolder(std::string_view path, bool verbose = false, bool hidden = false, bool system = false);
bool CreateFile(std::string_view path, bool verbose = false, bool hidden = false, bool system = false);
bool CopyFile(std::string_view from, std::string_view to);
bool MoveFile(std::string_view from, std::string_view to);
bool SetAside(std::string_view path);    // gives a damaged file another name, so that the next save doesn't replace it
bool DeletePath(std::string_view path);  // a file or an empty folder
bool DeleteDirectoryTree(std::string_view path);

struct tFileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using tFile = std::unique_ptr<std::FILE, tFileCloser>;
tFile OpenForReading(std::string_view path);
tFile OpenForLog(std::string_view path, bool append);  // for lines that follow as they come; else the file starts anew
std::optional<std::string> ReadWholeFile(std::string_view path, std::size_t maxSize = 256u << 20);
// However long the disk takes, it is nobody else's business: others act meanwhile (action_turn.h). So does CopyFile.
// Trap: no lock may be held that they could wait for, and the content must not be what they change.
bool WriteWholeFile(std::string_view path, std::string_view content);
bool ReplaceWholeFile(std::string_view path, std::string_view content);  // and sets aside what nobody could read

// A file that takes its name only when it is complete: written beside the target, then renamed. What is committed
// outlives a power cut.
class cNewFile {
public:
    explicit cNewFile(std::string_view path);  // missing folders aren't created
    ~cNewFile();                               // without Commit the target stays as it was
    cNewFile(const cNewFile&) = delete;
    cNewFile& operator=(const cNewFile&) = delete;

    explicit operator bool() const { return mFile != nullptr; }
    std::FILE* Stream() { return mFile.get(); }
    bool Write(const void* data, std::size_t size);
    bool Write(std::string_view text) { return Write(text.data(), text.size()); }
    bool Commit();

private:
    std::string mTarget, mTemporary;
    tFile mFile;
};

// As the instrument ends: files are there at once, and safe from a power cut when FinishWriting has returned.
void HurryWriting();
void FinishWriting();

// What is left of them in this folder and those below: the instrument was killed, or the stick pulled out.
void RemoveUnfinishedFiles(std::string_view folder);

struct tFolderEntry {
    std::string name;
    bool folder = false;
    std::uint64_t size = 0;
    std::time_t time = 0;  // of the last write
    tFileAttributes attributes;
};
// Sorted by name without regard to case, folders first.
std::optional<std::vector<tFolderEntry>> ReadFolder(std::string_view path);

std::string GetProgramFolder();  // on this computer

}  // namespace orvista
