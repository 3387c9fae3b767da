#include "applications/autoscale/channel_search.h"

#include <algorithm>
#include <cmath>

#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/debug_output.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr int perDivision = tVerticalScale::kCodesPerDivision;
constexpr int enough = 2 * perDivision, least = perDivision;  // of a signal's height; the latter at the finest scale
constexpr int leastFar = 18;                                  // where its offset allows no finer scale
constexpr double ground = 0.05;                               // volts around it that an open input may have
constexpr double settlingTime = 0.05;                         // of the path behind the converters that were set

bool IsFiftyOhm(eChanId channel) {
    return ChanFrontEnd(channel).mImpedance == eImpedance::fiftyOhm;
}

// Volts at the connector. A probe that adds the offset itself has one limit for all scales.
double OffsetReach(eChanId channel, int scale) {
    const tChanFrontEnd& input = ChanFrontEnd(channel);
    if (input.mProbeOffsetUsed && input.mProbeOffsetFollows)
        return (1 - std::abs(input.mProbeOffset)) / std::abs(input.mProbeOffsetGain);
    return PlatformProfile().MaxOffset(autoscaleScales[scale], IsFiftyOhm(channel));
}

}  // namespace

int LargestScale(eChanId channel) {
    const double most = PlatformProfile().VoltsPerDivision(IsFiftyOhm(channel)).max;
    const auto above = std::upper_bound(std::begin(autoscaleScales), std::end(autoscaleScales), most);
    return static_cast<int>(above - std::begin(autoscaleScales)) - 1;
}

double NearestOffset(eChanId channel, int scale, double offset) {
    const double reach = OffsetReach(channel, scale);
    return std::clamp(offset, -reach, reach);
}

bool ReachesOffset(eChanId channel, int scale, double offset) {
    return NearestOffset(channel, scale, offset) == offset;
}

cChannelSearch::cChannelSearch(eChanId channel) : mChannel(channel), mScale(LargestScale(channel)) {
    LookAt(mScale, 0);
}

void cChannelSearch::LookAt(int scale, double offset) {
    tChanFrontEnd& input = ChanFrontEnd(mChannel);
    input.mRange = 8 * autoscaleScales[scale];
    input.mOffset = NearestOffset(mChannel, scale, offset);
    SetChanYScale(input);
    Settling().AddSettling(settlingTime);
    mScale = scale;
}

void cChannelSearch::Step(const tCodeExtremes& codes) {
    const tVerticalScale volts = WorkingScale(mChannel);
    mTop = volts.Volts(codes.highest);
    mBottom = volts.Volts(codes.lowest);
    DebugPrintfMasked(debugAutoscale, "ssm[ch%d]:  v/Div=%.3f off=%.3fV top=%02x bot=%02x\n", Number(mChannel) + 1,
                      autoscaleScales[mScale], volts.offset, static_cast<unsigned>(codes.highest),
                      static_cast<unsigned>(codes.lowest));

    const bool above = codes.highest >= 255, below = codes.lowest <= 1;
    const int height = codes.highest - codes.lowest;
    if (above || below) {
        if (height > 0) mFinest = std::min(mScale + 1, LargestScale(mChannel));
        if (above && below && mScale == LargestScale(mChannel))
            mFound = eFound::signal;
        else if (above && below)
            LookAt(mScale + 1, volts.offset);
        else
            FollowClipped(above);
    } else if (height >= enough) {
        mFound = eFound::signal;
    } else {
        ZoomIn(height);
    }
}

// Brings the end that was seen close to the edge of the next larger scale.
void cChannelSearch::FollowClipped(bool above) {
    const int scale = std::min(mScale + 1, LargestScale(mChannel));
    const double offset = above ? mBottom + 3 * autoscaleScales[scale] : mTop - 3 * autoscaleScales[scale];
    const double before = ChanFrontEnd(mChannel).mOffset;
    const int scaleBefore = mScale;
    LookAt(scale, offset);
    if (scale == scaleBefore && ChanFrontEnd(mChannel).mOffset == before)
        mFound = mTop > mBottom ? eFound::signal : eFound::level;  // as far as the offset goes
}

void cChannelSearch::ZoomIn(int height) {
    // Two codes more: noise, and what lies between two codes.
    const double volts = (height + 2) * autoscaleScales[mScale] / perDivision;
    int scale = mFinest;
    while (scale < mScale && (volts > 6 * autoscaleScales[scale] || !ReachesOffset(mChannel, scale, Middle()))) ++scale;
    if (scale < mScale) return LookAt(scale, Middle());
    if (height >= (mScale == 0 ? least : leastFar))
        mFound = eFound::signal;
    else
        mFound = std::abs(Middle()) <= ground ? eFound::nothing : eFound::level;
}

}  // namespace orvista
