#pragma once

// The volumes: folders directly below the root. USB and network ones come and go.

#include <string>
#include <string_view>
#include <vector>

namespace orvista {

enum class eVolumeKind : unsigned { unknown = 0, flash = 2, secure = 3, temp = 4, usb = 5, network = 6 };

struct tVolume {
    std::string path;  // "\Corvane Flash\"
    eVolumeKind kind;
};

std::vector<tVolume> ListVolumes();
std::string GetVolumeName(std::string_view path);  // "Corvane Flash"; empty for the root
eVolumeKind GetVolumeKind(std::string_view path);
bool IsKnownVolume(std::string_view path);
bool IsVisibleVolume(std::string_view path);    // shown in file browsers
bool IsUserVolume(std::string_view path);       // present, and any folder on it may be used
bool IsSupportedVolume(std::string_view path);  // its kind is neither flash, secure nor temp
bool IsVolumeReady(std::string_view path);
bool IsWritableUserPath(std::string_view path);  // people may save there under this name

}  // namespace orvista
