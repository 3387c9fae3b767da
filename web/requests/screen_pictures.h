#pragma once

#include <cstdint>
#include <optional>

namespace orvista {

// Puts the screen as it is into "\Temp\image0.png" to "image9.png" in turn, so that a page has time to fetch its own.
std::optional<std::uint32_t> StoreScreenPicture(bool onWhite);  // its number

}  // namespace orvista
