#pragma once

// A mask as its user knows it: up to eight polygons that no waveform may enter. Their points are normalised: 0 to 1 is
// the width and height of the mask's window, which lies somewhere in seconds and volts.

#include <limits>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "hardware/records/mask_test.h"

namespace orvista {

constexpr int kMaskRegions = 8;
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
    double left = 0, width = 1;     // seconds
    double bottom = 0, height = 1;  // volts, over 8 divisions; a negative height stands for an inverted channel
    bool operator==(const tScreenWindow&) const = default;
};

// The first region that doesn't fit, and why: "region 3 ...".
struct tRegionFault {
    int region = -1;  // none of them, but all together
    std::string text;
};

// Top and bottom regions begin and end at the end of the screen; the first one has the lowest number, the other the
// highest. Between them each column has room for two. Regions that don't fit are left out.
class cMaskRegions {
public:
    // False: there is no mask now.
    bool Set(std::span<const tMaskRegion> regions);
    void Clear();
    const std::vector<tMaskRegion>& Get() const { return mRegions; }  // in the order of their numbers
    const std::optional<tRegionFault>& Fault() const { return mFault; }

    tMaskRows Rows(const tMaskWindow& mask, const tScreenWindow& screen) const;

private:
    void Refuse(int region, const char* why);

    std::vector<tMaskRegion> mRegions;
    std::optional<tRegionFault> mFault;
};

// The area outside of an envelope, in volts at times; kMaskTop and kMaskBottom leave a side open there.
std::vector<tMaskRegion> MakeEnvelopeRegions(std::span<const double> times, std::span<const double> maxima,
                                             std::span<const double> minima, const tMaskWindow& window);

}  // namespace orvista
