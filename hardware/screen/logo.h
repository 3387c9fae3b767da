#pragma once

namespace orvista {

// Row by row. '.' is background, 'a' to 'f' go from dark grey to white, 'y' and 'Y' are yellow, 'g' is the grid.
inline constexpr int kLogoWidth = 264;
inline constexpr int kLogoHeight = 64;
extern const char kLogo[];

}  // namespace orvista
