#include "hardware/screen/marker_lines.h"

#include <algorithm>

#include "hardware/screen/display_registers.h"
#include "hardware/screen/palettes.h"

namespace orvista {
namespace {

constexpr int kLying = 6;
constexpr int kMarkers = 12;
constexpr std::uint32_t kDashes[] = {124, 4092};  // 7 and 12 pixels long
constexpr std::uint32_t kSolid = 0xFFFFFFFF;

// Where the two kinds of lines keep the same things.
struct tLayout {
    std::uint32_t positionMask;
    int lengthShift;
    std::uint32_t on;
    std::uint32_t extentMask;
    int extentShift;
};
constexpr tLayout kLyingLayout{0x3FF, 10, 0x20000, 0x7FF, 11};
constexpr tLayout kStandingLayout{0x7FF, 11, 0x40000, 0x3FF, 10};

std::uint32_t ColourSelect(std::uint8_t wanted) {
    const auto* found = std::find(std::begin(colour::marker), std::end(colour::marker), wanted);
    return found == std::end(colour::marker) ? 0 : static_cast<std::uint32_t>(found - std::begin(colour::marker));
}

}  // namespace

void cMarkerLines::Set(int marker, int position, int last, int first, std::uint8_t colour, std::uint32_t pattern,
                       int length) {
    if (marker < 0 || marker >= kMarkers) return;
    const tLayout& layout = marker < kLying ? kLyingLayout : kStandingLayout;
    const std::uint32_t style = (static_cast<std::uint32_t>(length - 1) & 31) | ColourSelect(colour) << 5;
    const std::uint32_t config =
        style << layout.lengthShift | (static_cast<std::uint32_t>(position) & layout.positionMask);
    WriteMaster(reg::v1_pattern + marker, pattern);
    WriteMaster(reg::v1_config + marker, config);
    std::uint32_t& extent = mExtents[static_cast<std::size_t>(marker / 2)];
    extent = (static_cast<std::uint32_t>(last) & layout.extentMask) << layout.extentShift |
             (static_cast<std::uint32_t>(first) & layout.extentMask);
    WriteMaster(reg::v12_config + marker / 2, extent);
    WriteMaster(reg::v1_config + marker, config | layout.on);
}

void cMarkerLines::Clear(int marker) {
    if (marker >= 0 && marker < kMarkers) WriteMaster(reg::v1_config + marker, 0);
}

void cMarkerLines::Reset() {
    for (int marker = 0; marker < kMarkers; marker++) {
        Clear(marker);
        WriteMaster(reg::v1_pattern + marker, marker % kLying < 4 ? kDashes[marker % 2] : kSolid);
    }
    mExtents = {};
    for (int pair = 0; pair < kMarkers / 2; pair++) WriteMaster(reg::v12_config + pair, 0);
}

}  // namespace orvista
