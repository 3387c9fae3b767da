// How much later than channel 1 the others show the same edge.
#include <cmath>

#include "calibration/times/delay_steps.h"
#include "calibration/times/time_bench.h"
#include "hardware/frontend/calibration_factors.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"

namespace orvista {

using namespace ctrl;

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
    return eCalResult::passed;
}

}  // namespace orvista
