#pragma once

// What a converter code means in volts, for each analog channel: as the front end is set now, and as it was when the
// last record was acquired. Records are read, and drawn anew after a stop, by the latter.

#include "controls/signal_sources.h"

namespace orvista {

struct tVerticalScale {
    double voltsPerCode = 1.0 / 25;  // 25 codes a division, 200 the screen; negative when the channel is inverted
    double offset = 0;               // volts at the centre code

    static constexpr int kCentreCode = 128;
    static constexpr int kCodesPerDivision = 25;

    double Volts(double code) const { return (code - kCentreCode) * voltsPerCode + offset; }
    double Code(double volts) const { return (volts - offset) / voltsPerCode + kCentreCode; }
    bool operator==(const tVerticalScale&) const = default;
};

// magnify is what the display must add because the front end reaches only a part of the gain (2 or 4 at the smallest
// ranges, else 1).
tVerticalScale MakeVerticalScale(double fullScaleRange, double offset, int magnify, bool inverted);

tVerticalScale WorkingScale(eChanId channel);
void SetWorkingScale(eChanId channel, const tVerticalScale& scale);
tVerticalScale AcquiredScale(eChanId channel);
void AcquireScales();  // at the end of an acquisition: its record was made with the working scales
// The channel's inversion was switched on a stopped record: trace and numbers flip together.
void InvertAcquiredScale(eChanId channel);
// The probe divides by another factor than was thought.
void ScaleAcquired(eChanId channel, double factor);

}  // namespace orvista
