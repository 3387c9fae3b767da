// How much later than channel 1 the others show the same edge. That is the last of the times, so it also tells whether
// patterns can trigger at one time.
#include <algorithm>
#include <cmath>

#include "calibration/times/delay_steps.h"
#include "calibration/times/time_bench.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/trigger/pattern_detector_block.h"
#include "hardware/trigger/trigger_path_delays.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"

namespace orvista {

using namespace ctrl;

namespace {

// Detectors see all channels at once: nothing makes up for what one channel's trigger is later than another's. Delay
// lines make all of them as late as the digital inputs.
bool CanAlignPatterns(int channels) {
    constexpr double together = 0.2e-9;
    double earliest = 1, latest = -1;
    for (int i = 0; i < channels; ++i) {
        const double late = LatenessBesideDigital(eChanId::ch1 + i, eSlope::positive);
        CalLog().Line("  trigger lateness of channel %d (Sec): %10.9g", i + 1, late);
        earliest = std::min(earliest, late);
        latest = std::max(latest, late);
    }
    if (latest - earliest > together) {
        CalLog().Line("error: triggers of channels are %e apart, more than %e", latest - earliest, together);
        return false;
    }
    const double longest = cHoskarTrigPatternBlock::LongestDelay(), least = RequiredPatternDelay() - latest,
                 most = RequiredPatternDelay() - earliest;
    if (!PlatformProfile().HasDigitalChannels() || longest == 0) return true;  // the lines may not be calibrated yet
    if (least >= 0 && most <= longest) return true;
    CalLog().Line("error: pattern delay of %e to %e not in range 0 to %e", least, most, longest);
    return false;
}

}  // namespace

eCalResult ChannelSkewsCal(int channel) {
    constexpr int passes = 2, averages = 256;
    if (!IsLastCalChannel(channel, "skew")) return eCalResult::passed;
    cTimeBench bench;
    if (!bench.SetupForDelays()) return bench.WhyNot();
    SetAcqMode(eAcqMode::averaging, true, averages);

    for (int i = 0; i < 4; ++i) FrameCal().skew[i] = std::int32_t(FrameCal().fixedSkew[i]);
    for (int pass = 0; pass < passes; ++pass) {
        for (int other = 1; other <= channel; ++other) {
            // These two alone, so that they share a converter with no more than each other.
            SetSourcesOn({eChanId::ch1, eChanId::ch1 + other});
            ResolveAndApply();
            const auto delay =
                bench.Measure({.type = eMeasType::delay, .source1 = eChanId::ch1, .source2 = eChanId::ch1 + other});
            if (!delay) return bench.Fail("GetImmMeas() failed for pos polarity path delay");
            if (std::abs(*delay) > kLongestPathDelay) {
                CalLog().Line("error: pathDelayPos of %e not in range 80.0e-9 to -80.0e-9", *delay);
                return eCalResult::failed;
            }
            tI32& skew = FrameCal().skew[other];
            skew = skew + ToDelayCounts(*delay);
            CalLog().Line("  %s: %d", "skew for channel", other + 1);
            CalLog().Line("  %s: %10.9g", "adjustment (Sec) =", *delay);
            CalLog().Line("  %s: %d", "factor in 312.5e-15 Sec counts", int(skew));
        }
    }
    return CanAlignPatterns(channel + 1) ? eCalResult::passed : eCalResult::failed;
}

}  // namespace orvista
