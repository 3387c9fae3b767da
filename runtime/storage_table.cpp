#include "runtime/storage_table.h"

#include <unistd.h>

#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "runtime/text_utilities.h"

namespace orvista {

namespace {

eVolumeKind KindOfName(std::string_view name) {
    if (StrCaseCmp(name, "Corvane Flash") == 0) return eVolumeKind::flash;
    if (StrCaseCmp(name, "Secure") == 0) return eVolumeKind::secure;
    if (StrCaseCmp(name, "Temp") == 0) return eVolumeKind::temp;
    if (StrNCaseCmp(name, "usb", 3) == 0) return eVolumeKind::usb;  // a second stick is "usb2"
    if (StrCaseCmp(name, "Network") == 0) return eVolumeKind::network;
    return eVolumeKind::unknown;
}

}  // namespace

std::vector<tVolume> ListVolumes() {
    std::vector<tVolume> volumes;
    for (const tFolderEntry& entry : ReadFolder("\\").value_or(std::vector<tFolderEntry>())) {
        const eVolumeKind kind = entry.folder ? KindOfName(entry.name) : eVolumeKind::unknown;
        if (kind != eVolumeKind::unknown) volumes.push_back({"\\" + entry.name + "\\", kind});
    }
    return volumes;
}

std::string GetVolumeName(std::string_view path) {
    const auto names = PathNames(path);
    return names && !names->empty() ? names->front() : std::string();
}

eVolumeKind GetVolumeKind(std::string_view path) {
    const std::string name = GetVolumeName(path);
    return !name.empty() && DirectoryExists("\\" + name) ? KindOfName(name) : eVolumeKind::unknown;
}

bool IsKnownVolume(std::string_view path) {
    return GetVolumeKind(path) != eVolumeKind::unknown;
}

bool IsVisibleVolume(std::string_view path) {
    const eVolumeKind kind = GetVolumeKind(path);
    return kind != eVolumeKind::unknown && kind != eVolumeKind::secure;
}

bool IsSupportedVolume(std::string_view path) {
    const eVolumeKind kind = GetVolumeKind(path);
    return kind != eVolumeKind::flash && kind != eVolumeKind::secure && kind != eVolumeKind::temp;
}

bool IsUserVolume(std::string_view path) {
    return IsKnownVolume(path) && IsSupportedVolume(path);
}

bool IsVolumeReady(std::string_view path) {
    return IsKnownVolume(path) && access(HostPath("\\" + GetVolumeName(path)).c_str(), R_OK | X_OK) == 0;
}

bool IsWritableUserPath(std::string_view path) {
    const tPathParts parts = SplitPath(path);
    switch (GetVolumeKind(path)) {
        case eVolumeKind::flash:
            return IsUserFileName(parts.folder, parts.base, parts.extension);
        case eVolumeKind::usb:
        case eVolumeKind::network:
            return IsValidPath(path) && DirectoryExists(parts.folder);
        default:
            return false;
    }
}

}  // namespace orvista
