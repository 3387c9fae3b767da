#pragma once

// The user's own picture instead of the logo while the instrument starts: a file "splashscreen" as BMP or PNG, up to
// the size of the screen. A file "splashscreenremove" brings the logo back.

#include <string>

namespace orvista {

bool IsStartPicture(const std::string& path);    // by its name, where such pictures are allowed
bool TakeStartPicture(const std::string& path);  // false, and nothing changed, for what isn't such a picture

}  // namespace orvista
