#pragma once

#include <string_view>

namespace orvista {

// Eight bits a pixel, by the entries of the built-in palette.
inline constexpr std::string_view startPictureFile = "\\Secure\\orvista\\startPicture.bmp";

}  // namespace orvista
