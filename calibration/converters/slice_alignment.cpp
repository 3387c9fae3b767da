/*
 * Finds where slice 0 stands in each chip's samples, stores that in the factors, and checks it
 * with a second look. Then it lists the slices that see a channel, which the later parts work on.
 * Where only half of the slices are connected, a sweep of two levels shows which half it is.
 */
#include "calibration/calibration_log.h"
#include "calibration/converters/slice_calibrations.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Of the slices of a chip with four inputs every second one belongs to channels that two-channel models don't have.
eCalResult SelectActiveSlices(cConverterBench& bench, tActiveSlices& active) {
    const bool isHalf = Zirra().IsFourInputChip() && !PlatformProfile().IsFourChannel();
    CalLog().Line("  This %s a Zirra4 in a two channel configuration", isHalf ? "IS" : "is NOT");
    int first = 0;
    if (isHalf) {
        constexpr double moves = 200;  // codes
        std::vector<tSliceMeans> means;
        const eCalResult result = bench.Sweep(
            0.25, 2, 512, [&](double, const tChipSamples& samples) { means.push_back(MeansOf(samples[0])); });
        if (result != eCalResult::passed) {
            CalLog().Line("FAILED: Couldn't take two point acquisition");
            return result;
        }
        // Between -0.25 V and 0.25 V a connected slice moves by about 255 codes, at the 510 codes
        // per volt that the DAC part reckons with; an unconnected one should stay well below 200.
        // Slices 0 and 1 stand for all even and odd ones, and exactly one of them has to move.
        const bool evenMoves = means[1][0] - means[0][0] > moves, oddMoves = means[1][1] - means[0][1] > moves;
        if (evenMoves == oddMoves) {
            CalLog().Line("FAILED: Both slice 0 and slice 1 seem to %sbe active on a two channel box",
                          evenMoves ? "" : "not ");
            return eCalResult::failed;
        }
        first = oddMoves ? 1 : 0;
    }
    for (int slice = first; slice < kSlices; slice += isHalf ? 2 : 1) active.push_back(slice);
    return eCalResult::passed;
}

}  // namespace

eCalResult AlignSlices(cConverterBench& bench, tActiveSlices& active) {
    active.clear();
    CalLog().Line("**Zirra Init Cal**");
    if (!bench.FindSlices()) return eCalResult::failed;
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
        CalLog().Line("  Slice Offset Zirra %d = %d", chip, bench.SliceOffset(chip));
        // Both sets get it, because the alignment runs only once, before the pass that fills the
        // second set.
        for (tZirraCalSet& set : FrameCal().converters.sets) set.sliceOffset[chip] = bench.SliceOffset(chip);
    }
    // Another look must find them at the same place.
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
        // A search that finds nothing gives an empty optional, which equals no number and so fails
        // here, too.
        if (FindSliceZero(chip) == bench.SliceOffset(chip)) continue;
        CalLog().Line("FAILED: Slice 0 Not corrected for properly for zirra %d", chip);
        return eCalResult::failed;
    }
    CalLog().Line("Slice offset correction successful");
    return SelectActiveSlices(bench, active);
}

}  // namespace orvista
