#include "hardware/acquisition/trigger_delays.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr tTicks kPreTriggerStep = 16000;  // 5 ns

tTicks PostTriggerStep() {
    return PlatformProfile().sampleRate > 4.5e9 ? 20480 : 25600;  // 32 samples: 6.4 or 8 ns
}

// The ASIC works on blocks of memory; so many bytes are on their way when a delay ends.
tTicks Pipeline(const cDvrAcqFactors& factors, int bytes, const cDvrXAxis& axis) {
    return std::max(bytes / ConfigFactor(factors.mAcqConfig) * factors.mSamplePeriod, axis.ScrTimePerPix());
}

}  // namespace

std::uint64_t MinimumPreTrigger(double triggersPerSecond) {
    constexpr double kRearm = 9e-7;  // seconds between an end and the next arm
    if (triggersPerSecond <= 0) return 0;
    return static_cast<std::uint64_t>(std::max((1 / triggersPerSecond - kRearm) * 2e8, 0.0));
}

tAcqDelays ComputeDelays(const cDvrAcqFactors& factors, const cDvrXAxis& axis, tTicks preSkew, tTicks postSkew,
                         std::uint64_t minimumPreTrigger) {
    const tTicks step = PostTriggerStep();
    tAcqDelays delays;
    if (factors.Setup().TimeMode() == eTimeMode::roll) {
        delays.preTrigger = static_cast<std::uint64_t>(axis.ScrFullScale() / 10 / kPreTriggerStep);
        delays.postTrigger = static_cast<std::uint64_t>(axis.ScrFullScale() / 25 / step);
        delays.screen = kEndlessDelay;
    } else {
        const tTicks period = factors.mSamplePeriod;
        const tTicks before = factors.mPreTrigDelay * period + Pipeline(factors, 176, axis) + std::abs(preSkew);
        const tTicks kept = factors.mPostTrigSamples * period;
        const tTicks after = factors.mPostTrigDelay * period + Pipeline(factors, 144, axis) + postSkew;
        const bool plain = IsPlainMode(factors.mAcqConfig);
        delays.preTrigger = static_cast<std::uint64_t>(before / kPreTriggerStep);
        delays.postTrigger = static_cast<std::uint64_t>(std::max<tTicks>(plain ? after + kept : after, 0) / step);
        delays.screen = plain ? 0 : static_cast<std::uint64_t>(kept / step);
    }
    delays.preTrigger = std::max(delays.preTrigger, minimumPreTrigger);
    return delays;
}

}  // namespace orvista
