/*
 * Shows marker lines through registers alone, with no pixels drawn on a plane. Markers 0 to 5 lie
 * and 6 to 11 stand. Each has its own pattern and configuration, while two neighbours share a
 * register for their extent. There is no lock in here, so callers bring their own.
 */
#include "hardware/screen/marker_lines.h"

#include <algorithm>

#include "hardware/screen/display_registers.h"
#include "hardware/screen/palettes.h"
#include "registers/screen_planes.h"

namespace orvista {
namespace {

constexpr int kLying = 6;
constexpr int kMarkers = 12;
// In binary 124 is 1111100, five set bits of 7; 4092 has ten of 12.
constexpr std::uint32_t kDashes[] = {124, 4092};  // 7 and 12 pixels long
constexpr std::uint32_t kSolid = 0xFFFFFFFF;

int ColourSelect(std::uint8_t wanted) {
    const auto* found = std::find(std::begin(colour::marker), std::end(colour::marker), wanted);
    return found == std::end(colour::marker) ? 0 : static_cast<int>(found - std::begin(colour::marker));
}

}  // namespace

void cMarkerLines::Set(int marker, int position, int last, int first, std::uint8_t colour, std::uint32_t pattern,
                       int length) {
    if (marker < 0 || marker >= kMarkers) return;
    const reg::MarkerLayout& layout = marker < kLying ? reg::lyingMarker : reg::standingMarker;
    const std::uint32_t config =
        layout.length(length - 1) | layout.colour(ColourSelect(colour)) | layout.position(position);
    WriteMaster(reg::v1_pattern + marker, pattern);
    WriteMaster(reg::v1_config + marker, config);
    std::uint32_t& extent = mExtents[static_cast<std::size_t>(marker / 2)];
    // Markers 6 and 7 both use pair 3, so the ends set last hold for both.
    extent = layout.last(last) | layout.first(first);
    WriteMaster(reg::v12_config + marker / 2, extent);
    // The on bit comes last, when pattern and extent are in place.
    WriteMaster(reg::v1_config + marker, config | layout.on);
}

void cMarkerLines::Clear(int marker) {
    if (marker >= 0 && marker < kMarkers) WriteMaster(reg::v1_config + marker, 0);
}

void cMarkerLines::Reset() {
    for (int marker = 0; marker < kMarkers; marker++) {
        Clear(marker);
        // In each group of six the first four are dashed, the last two solid.
        WriteMaster(reg::v1_pattern + marker, marker % kLying < 4 ? kDashes[marker % 2] : kSolid);
    }
    mExtents = {};
    for (int pair = 0; pair < kMarkers / 2; pair++) WriteMaster(reg::v12_config + pair, 0);
}

}  // namespace orvista
