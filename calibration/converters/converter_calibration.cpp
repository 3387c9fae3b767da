/*
 * Calibrates the converter chips in two passes, one for each set of factors. The first pass has
 * only ch1 and ch3 on, aligns the slices, and then runs the DAC, pipeline and optional timing
 * parts. The second has all channels on and repeats the DAC and pipeline parts with the same list
 * of active slices. The first result other than passed ends the whole run.
 */
#include <cstring>

#include "calibration/calibration_log.h"
#include "calibration/converters/converter_steps.h"
#include "calibration/converters/slice_calibrations.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"

namespace orvista {
namespace {

using tPart = eCalResult (*)(cConverterBench&, const tActiveSlices&);

// Hands on the result of the part that stopped it, so that the caller can still tell an abort from
// a failure.
eCalResult Run(cConverterBench& bench, const tActiveSlices& active, std::initializer_list<tPart> parts) {
    for (const tPart part : parts)
        if (const eCalResult result = part(bench, active); result != eCalResult::passed) return result;
    return eCalResult::passed;
}

bool HasCalibrator() {
    for (const eChanId channel : cConverterBench::Channels())
        if (FrameCal().calibrator[Number(channel)].level.B1 == 0) return false;
    return true;
}

}  // namespace

tConverterCalOptions& ConverterCalOptions() {
    static tConverterCalOptions options;
    return options;
}

// There are two sets of factors: one while each chip serves one channel, and one while it serves two.
eCalResult CalibrateConverters(int) {
    // Asked before the bench exists, because the bench changes the settings and leaves them
    // changed.
    if (!HasCalibrator()) {
        CalLog().Line("  FAILED! Nothing is known of the calibrator's levels. Run \"Zirra Calibrator\" first");
        return eCalResult::failed;
    }
    cConverterBench bench;
    bench.SwitchOn(cConverterBench::Channels() & cSourceSet{eChanId::ch1, eChanId::ch3});
    tActiveSlices active;
    eCalResult result = AlignSlices(bench, active);
    if (result == eCalResult::passed) result = Run(bench, active, {DacCal, PipelineCal});
    if (result == eCalResult::passed && ConverterCalOptions().timing)
        result = Run(bench, active, {TimingCal, PipelineCal});
    if (result != eCalResult::passed) return result;

    tZirraCalSet &alone = FrameCal().converters.sets[0], &shared = FrameCal().converters.sets[1];
    // The second pass has no timing part, so the shared set takes its verniers from the first,
    // whether or not timing ran there.
    std::memcpy(shared.majorVernier, alone.majorVernier, sizeof shared.majorVernier);
    std::memcpy(shared.minorVernier, alone.minorVernier, sizeof shared.minorVernier);
    bench.SwitchOn(cConverterBench::Channels());
    bench.SelectCalSignal(false);
    return Run(bench, active, {DacCal, PipelineCal});
}

}  // namespace orvista
