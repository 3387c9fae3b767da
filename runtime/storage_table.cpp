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

std::vector<tVolume> listVolumes() {
    std::vector<tVolume> volumes;
    for (const tFolderEntry& entry : readFolder("\\").value_or(std::vector<tFolderEntry>())) {
        const eVolumeKind kind = entry.folder ? KindOfName(entry.name) : eVolumeKind::unknown;
        if (kind != eVolumeKind::unknown) volumes.push_back({"\\" + entry.name + "\\", kind});
    }
    return volumes;
}

std::string getVolumeName(std::string_view path) {
    const auto names = pathNames(path);
    return names && !names->empty() ? names->front() : std::string();
}

eVolumeKind getVolumeKind(std::string_view path) {
    const std::string name = getVolumeName(path);
    return !name.empty() && directoryExists("\\" + name) ? KindOfName(name) : eVolumeKind::unknown;
}

bool isKnownVolume(std::string_view path) {
    return getVolumeKind(path) != eVolumeKind::unknown;
}

bool isVisibleVolume(std::string_view path) {
    const eVolumeKind kind = getVolumeKind(path);
    return kind != eVolumeKind::unknown && kind != eVolumeKind::secure;
}

bool isSupportedVolume(std::string_view path) {
    const eVolumeKind kind = getVolumeKind(path);
    return kind != eVolumeKind::flash && kind != eVolumeKind::secure && kind != eVolumeKind::temp;
}

bool isUserVolume(std::string_view path) {
    return isKnownVolume(path) && isSupportedVolume(path);
}

bool isVolumeReady(std::string_view path) {
    return isKnownVolume(path) && access(hostPath("\\" + getVolumeName(path)).c_str(), R_OK | X_OK) == 0;
}

bool isWritableUserPath(std::string_view path) {
    const tPathParts parts = splitPath(path);
    switch (getVolumeKind(path)) {
        case eVolumeKind::flash:
            return isUserFileName(parts.folder, parts.base, parts.extension);
        case eVolumeKind::usb:
        case eVolumeKind::network:
            return isValidPath(path) && directoryExists(parts.folder);
        default:
            return false;
    }
}

}  // namespace orvista
