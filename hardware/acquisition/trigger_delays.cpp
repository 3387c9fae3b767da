/*
 * Turns the factors of an acquisition into counts for the ASIC's delay registers and writes them.
 * ComputeDelays only calculates, in ticks of which 3200 make a nanosecond, while cTriggerDelays
 * keeps one piece of state, the minimum pre-trigger count behind the rate limit. Write applies
 * that minimum, so a new limit reaches the register with the next Write.
 */
#include "hardware/acquisition/trigger_delays.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "hardware/chips/asic_access.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr tTicks kPreTriggerStep = 16000;  // 5 ns

tTicks PostTriggerStep() {
    return PlatformProfile().sampleRate > 4.5e9 ? 20480 : 25600;  // 32 samples: 6.4 or 8 ns
}

// The ASIC works on blocks of memory; so many bytes are on their way when a delay ends.
tTicks Pipeline(const cDvrAcqFactors& factors, int bytes, const cDvrXAxis& axis) {
    const tTicks period = factors.mSamplePeriod * factors.mPlaces;
    return std::max(bytes / ConfigFactor(factors.mAcqConfig) * period, axis.ScrTimePerPix());
}

}  // namespace

tAcqDelays ComputeDelays(const cDvrAcqFactors& factors, const cDvrXAxis& axis, tTicks preSkew, tTicks postSkew) {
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
        // In plain and repetitive modes the kept samples are part of the post-trigger delay and
        // the screen delay is 0; in the others they make up the screen delay.
        const bool plain = IsPlainMode(factors.mAcqConfig) || IsRepetitiveMode(factors.mAcqConfig);
        delays.preTrigger = static_cast<std::uint64_t>(before / kPreTriggerStep);
        // A strongly negative postSkew is cut off at 0, because a negative count would turn into a
        // huge one in the unsigned type.
        delays.postTrigger = static_cast<std::uint64_t>(std::max<tTicks>(plain ? after + kept : after, 0) / step);
        delays.screen = plain ? 0 : static_cast<std::uint64_t>(kept / step);
    }
    return delays;
}

void cTriggerDelays::Init() {
    Write({0, 0, 625});
}

void cTriggerDelays::Write(const tAcqDelays& delays) {
    Hoskar().WriteRef40(masterAsic, reg::pre_trig_delay, std::max(delays.preTrigger, mMinimumPreTrigger));
    for (reg::Asic id : {reg::scope_post_trig_delay, reg::logic_post_trig_delay})
        Hoskar().WriteRef40(allAsics, id, delays.postTrigger);
    for (reg::Asic id : {reg::scope_screen_delay, reg::logic_screen_delay})
        Hoskar().WriteRef40(allAsics, id, delays.screen);
}

void cTriggerDelays::SetTriggerRateLimit(double triggersPerSecond) {
    constexpr double kRearm = 9e-7;  // seconds that pass between an acquisition and the next arm anyway
    const double wait = triggersPerSecond > 0 ? 1 / triggersPerSecond - kRearm : 0;
    // For 1000 triggers a second the wait is 1 ms - 0.9 us = 999.1 us, about 199820 steps of 5 ns.
    // Limits above some 1.1 million a second give 0.
    mMinimumPreTrigger = static_cast<std::uint64_t>(std::max(wait * 2e8, 0.0));
    DvrChanges().acquisition.Mark(eChange::trigger);
}

}  // namespace orvista
