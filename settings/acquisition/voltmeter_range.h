// The voltmeter's auto range: where the channel's scale, offset and trigger level should go, by what its converter saw.
#pragma once

#include <functional>
#include <optional>

#include "controls/value_formats.h"
#include "hardware/records/store_path.h"
#include "hardware/setup/vertical_scale.h"

namespace orvista::ctrl {

struct tChannelRange {
    double scale, offset, level;
    bool operator==(const tChannelRange&) const = default;
};

struct tRangeLimits {
    Limits scale, offset, level;
    std::function<double(double scale)> mostOffset;
};

class cAutoRange {
public:
    // With each result of the voltmeter, in the unit of its channel. Nothing: it may stay as it is. `reading` is the
    // DC or DC RMS value, whose scale needn't follow a small alternating part.
    std::optional<tChannelRange> Next(const tCodeExtremes& codes, const tVerticalScale& volts, const tChannelRange& now,
                                      const tRangeLimits& limits, std::optional<double> reading);

private:
    tChannelRange Fit(const tCodeExtremes& codes, const tVerticalScale& volts, tChannelRange range,
                      const tRangeLimits& limits, std::optional<double> reading);
    tChannelRange Search(const tCodeExtremes& codes, const tVerticalScale& volts, tChannelRange range,
                         const tRangeLimits& limits);
    void FindAgain();

    static constexpr double firstStep = 4;  // divisions
    bool mHasSettled = true;                // else the next result still stems from the change
    bool mWasAbove = false, mWasBelow = false, mHasOvershot = false;
    double mStep = firstStep;
};

}  // namespace orvista::ctrl
