#pragma once

// A mask as its user knows it: up to eight polygons that no waveform may enter. Their points are normalised: 0 to 1 is
// the width and height of the mask's window, which lies somewhere in seconds and volts.

#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "hardware/records/mask_test.h"

namespace orvista {

constexpr int kMaskRegions = 8, kMaskVertices = 1002;
// In place of a height: the upper and the lower end of the screen, wherever they are.
constexpr double kMaskTop = std::numeric_limits<double>::max(), kMaskBottom = -kMaskTop;

struct tMaskRegion {
    int number = 0;  // 0 to 7; people count from 1
    std::vector<double> x, y;
    bool operator==(const tMaskRegion&) const = default;
};

struct tMaskWindow {
    double x = 0, deltaX = 1;  // seconds
    double y1 = 0, y2 = 1;     // volts
    bool operator==(const tMaskWindow&) const = default;
};

// What the screen shows: the time base, and a channel's volts.
struct tScreenWindow {
    double left = 0, width = 1;    // seconds
    double middle = 0, range = 8;  // volts; the range spans 8 divisions
    bool operator==(const tScreenWindow&) const = default;
};

// How much of a mask can be compared on a screen.
enum class eMaskReach {
    whole,      // all that is on it
    tooNarrow,  // a region is narrower than a column
    offScreen,  // nothing: it lies beyond the screen
};
struct tMaskOnScreen : tMaskRows {
    eMaskReach reach = eMaskReach::whole;
};

// A region that begins and ends at the upper end of the screen has the lowest number, one at the lower end the highest.
// Everywhere between them there is room for two. What doesn't fit is left out.
class cMaskRegions {
public:
    bool Set(std::span<const tMaskRegion> regions);  // false: there is no mask now
    void Clear();
    const std::vector<tMaskRegion>& Get() const { return mRegions; }  // in the order of their numbers
    std::optional<int> Refused() const { return mRefused; }           // the first one that didn't fit

    tMaskOnScreen Rows(const tMaskWindow& mask, const tScreenWindow& screen) const;

private:
    bool Fits(const tMaskRegion& region, std::span<const tMaskRegion> all) const;

    std::vector<tMaskRegion> mRegions;
    std::optional<int> mRefused;
};

// The area above and below an envelope, in volts at times. Where it has no end on a side (kMaskTop, kMaskBottom), that
// side is free.
std::vector<tMaskRegion> MakeEnvelopeRegions(std::span<const double> times, std::span<const double> maxima,
                                             std::span<const double> minima, const tMaskWindow& window);

}  // namespace orvista
