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

std::vector<tVolume> listVolumes();
std::string getVolumeName(std::string_view path);  // "Corvane Flash"; empty for the root
eVolumeKind getVolumeKind(std::string_view path);
bool isKnownVolume(std::string_view path);
bool isVisibleVolume(std::string_view path);    // shown in file browsers
bool isUserVolume(std::string_view path);       // present, and any folder on it may be used
bool isSupportedVolume(std::string_view path);  // its kind is neither flash, secure nor temp
bool isVolumeReady(std::string_view path);
bool isWritableUserPath(std::string_view path);  // people may save there under this name

}  // namespace orvista
