/*
 * Builds the list that a file browser shows and answers questions about its entries by their
 * index. Fill() starts from an empty list and adds the volumes first, then the entries for the
 * folder itself and its parent, then the contents in the order in which ReadFolder gives them. If
 * it stops early, the volumes stay listed. The index is valid only until the next Fill(), which
 * rebuilds everything.
 */
#include "runtime/directory_list.h"

#include <algorithm>

#include "runtime/clocks.h"
#include "runtime/path_names.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"

namespace orvista {

namespace {

bool HasOneOf(std::string_view name, const std::vector<std::string>& extensions) {
    // No extensions means no restriction. A leading dot is cut off, so ".txt" and "txt" ask for
    // the same.
    return extensions.empty() || std::any_of(extensions.begin(), extensions.end(), [&](std::string_view extension) {
               return HasExtension(name, extension.substr(extension.starts_with('.') ? 1 : 0));
           });
}

}  // namespace

// Separators at the end are dropped first, so "\A\b\" gives "\A", and "\A\" gives an empty string.
std::string ParentFolder(std::string_view folder) {
    while (folder.ends_with('\\') || folder.ends_with('/')) folder.remove_suffix(1);
    const std::size_t separator = folder.find_last_of("\\/");
    return std::string(separator == std::string_view::npos ? std::string_view() : folder.substr(0, separator));
}

bool IsDirectoryPathValid(std::string_view path) {
    return IsValidPath(path) && IsValidPath(ParentFolder(path));
}

// Entries are added only through here, which keeps mSelectable equal to the number of selectable
// ones.
void cFsDirList::Add(tEntry entry) {
    if (entry.selectable) ++mSelectable;
    mEntries.push_back(std::move(entry));
}

void cFsDirList::AddVolumes(bool check) {
    // Fill() has to set mFolder before this runs.
    const std::string own = GetVolumeName(mFolder);
    for (const tVolume& volume : ListVolumes()) {
        if (!IsVisibleVolume(volume.path)) continue;
        const bool holdsFolder = StrCaseCmp(GetVolumeName(volume.path), own) == 0;
        Add({.type = holdsFolder ? eEntry::volumeOfFolder : eEntry::volume,
             .selectable = check && IsVolumeReady(volume.path),
             .name = volume.path,
             .displayName = ShownPath(volume.path)});
    }
}

bool cFsDirList::Fill(std::string_view folder, const tFilter& filter) {
    *this = cFsDirList();
    mFolder = folder;
    AddVolumes(filter.checkVolumes);
    // mIsRead is still false here from the reset.
    if (!IsKnownVolume(folder)) return false;

    const auto entries = ReadFolder(folder);
    mIsRead = entries.has_value();
    if (!mIsRead) return false;
    Add({.type = eEntry::thisFolder, .selectable = true, .name = ".", .displayName = "."});
    // A volume has no parent to go to, so it gets no ".." entry.
    if (IsDirectoryPathValid(folder)) {
        Add({.type = eEntry::parentFolder, .selectable = true, .name = "..", .displayName = ".."});
    }
    for (const tFolderEntry& entry : *entries) {
        // An entry that is both hidden and system needs both filters switched on.
        const bool shown =
            (!entry.attributes.hidden || filter.showHidden) && (!entry.attributes.system || filter.showSystem);
        if (!shown) continue;
        Add({.type = entry.folder ? eEntry::folder : eEntry::file,
             .selectable = entry.folder || HasOneOf(entry.name, filter.extensions),
             .name = entry.name,
             .displayName = ShownName(entry.name),
             .size = entry.size,
             .time = entry.time,
             .attributes = entry.attributes});
    }
    return true;
}

// Callers needn't check n: outside the list they get an entry of type none, with empty names. The
// reference holds until the next Fill().
const cFsDirList::tEntry& cFsDirList::GetEntry(int n) const {
    static const tEntry none;
    return n >= 0 && n < GetCount() ? mEntries[static_cast<std::size_t>(n)] : none;
}

std::string cFsDirList::GetEntryPath(int n) const {
    const tEntry& entry = GetEntry(n);
    // For volumes, "." and ".." the result is built from the listed folder alone.
    const bool named = entry.type == eEntry::file || entry.type == eEntry::folder;
    return JoinPath(mFolder, named ? entry.name : "");
}

// A volume leads to its own path, ".." to the parent and a folder into itself. Anything else,
// files included, stays in the listed folder.
std::string cFsDirList::GetTargetFolder(int n) const {
    const tEntry& entry = GetEntry(n);
    if (entry.IsVolume()) return entry.name;
    if (entry.type == eEntry::parentFolder) return JoinPath(ParentFolder(mFolder), "");
    return JoinPath(entry.type == eEntry::folder ? JoinPath(mFolder, entry.name) : mFolder, "");
}

std::string cFsDirList::GetEntryDate(int n) const {
    const tEntry& entry = GetEntry(n);
    return entry.time == 0 ? std::string(16, ' ') : FormatDateTime("%b-%d-%Y %H:%M", ToLocalDateTime(entry.time));
}

}  // namespace orvista
