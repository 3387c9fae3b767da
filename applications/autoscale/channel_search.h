#pragma once

#include <cstdint>

#include "controls/signal_sources.h"
#include "hardware/records/store_path.h"

namespace orvista {

enum class eFound : std::uint8_t {
    searching,
    nothing,  // nobody drives the input
    level,    // a direct voltage
    signal
};

// The signal on an analog channel, in volts. It starts with the largest scale. Each look tells how much finer the next
// one may be, until the signal is two divisions high or the scale is the finest. The attenuator switches only once.
class cChannelSearch {
public:
    explicit cChannelSearch(eChanId channel);

    void Step(const tCodeExtremes& codes);  // what the converter saw since the front end had settled

    eChanId Channel() const { return mChannel; }
    eFound Found() const { return mFound; }
    double Top() const { return mTop; }
    double Bottom() const { return mBottom; }
    double Middle() const { return (mTop + mBottom) / 2; }

private:
    void LookAt(int scale, double offset);
    void FollowClipped(bool above);
    void ZoomIn(int height);

    eChanId mChannel;
    eFound mFound = eFound::searching;
    int mScale;       // index of autoscaleScales
    int mFinest = 0;  // finer ones have clipped it
    double mTop = 0, mBottom = 0;
};

// Autoscale shows signals with these scales, in volts a division.
inline constexpr double autoscaleScales[] = {0.01, 0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5};
int LargestScale(eChanId channel);                                // index
double NearestOffset(eChanId channel, int scale, double offset);  // that it reaches at this scale
bool ReachesOffset(eChanId channel, int scale, double offset);    // at this scale

}  // namespace orvista
