#pragma once

#include <cstdint>
#include <vector>

namespace orvista {

// Row by row. '.' is background, 'a' to 'f' go from dark grey to white, 'y' and 'Y' are yellow, 'g' is the grid.
inline constexpr int kLogoWidth = 264;
inline constexpr int kLogoHeight = 64;
extern const char kLogo[];

// As colours, on the background; with `step` 2 half as wide and high.
std::vector<std::uint8_t> LogoPixels(int step = 1);

}  // namespace orvista
