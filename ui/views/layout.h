#pragma once

// Where things stand on the screen, and the colours of the panels around the grid.

#include <cstdint>

#include "hardware/screen/rect.h"

namespace orvista {

namespace layout {

// The line above the grid.
constexpr Rect ChannelScale(int channel) {
    return {68 * channel, 68 * channel + 67, 19, 0};
}
inline constexpr Rect delay{272, 357, 19, 0};
inline constexpr Rect activitySign{358, 380, 18, 0};
inline constexpr Rect lockSign{381, 400, 18, 0};
inline constexpr Rect timeScale{401, 480, 19, 0};
inline constexpr Rect runState{481, 560, 19, 0};
inline constexpr Rect triggerIcon{561, 592, 19, 0};
inline constexpr Rect triggerSource{593, 656, 19, 0};
inline constexpr Rect triggerLevel{657, 799, 19, 0};

// Beside the grid.
inline constexpr Rect markerStrip{0, 16, 419, 20};
inline constexpr Rect acquisitionPanel{658, 799, 119, 20};
inline constexpr Rect channelsPanel{658, 799, 239, 120};
inline constexpr Rect measurementPanel{658, 799, 419, 240};

// Over the grid.
inline constexpr Rect zoomBar{17, 656, 36, 21};
inline constexpr Rect messageLine{17, 656, 418, 390};
inline constexpr Rect messagePanel{60, 613, 380, 60};
inline constexpr Rect voltmeter{24, 263, 163, 44};
inline constexpr Rect lister{0, 657, 220, 20};

// Below it.
inline constexpr Rect menuArea{0, 799, 479, 420};
inline constexpr Rect menuTitle{7, 400, 439, 421};
inline constexpr Rect menuHint{401, 792, 439, 421};
constexpr Rect Softkey(int position) {
    return {7 + 132 * position, 132 + 132 * position, 478, 441};
}
// In place of softkeys when no menu is shown.
constexpr Rect ChannelBox(int channel) {
    return {7 + 162 * channel, 164 + 162 * channel, 478, 441};
}
inline constexpr Rect clockTime{657, 792, 459, 441};
inline constexpr Rect clockDate{657, 792, 478, 460};

}  // namespace layout

// Palette entries by their part in panels and softkeys.
namespace ink {

inline constexpr std::uint8_t text = 70;
inline constexpr std::uint8_t value = 74;
inline constexpr std::uint8_t dim = 73;
inline constexpr std::uint8_t face = 54;
inline constexpr std::uint8_t behind = 63;
inline constexpr std::uint8_t lightEdge = 71;
inline constexpr std::uint8_t darkEdge = 72;
inline constexpr std::uint8_t titleBand = 121;
inline constexpr std::uint8_t chosen = 124;    // behind the current choice of a list
inline constexpr std::uint8_t entryKnob = 62;  // what the entry knob turns now

}  // namespace ink

}  // namespace orvista
