// How many bits an ideal converter would need to be as exact as this record of a sine.

#include "analysis/core/measurement_support.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/measurement_samples.h"
#include "analysis/measure/edges.h"
#include "analysis/measure/sine_fit.h"

namespace orvista {
namespace {

// The flags are tested first, and the sine is fitted once the edges have shown at least one whole
// cycle. A clipped sine has flat ends, which the fit would count as errors of the converter.
eMeasStatus MeasEffectiveBits(tMeasContext& context) {
    tMeasSource& source = context.source1;
    const tWaveLevels& levels = source.buffer->levels;
    if (levels.mLevelFlags & lowSignal) return eMeasStatus::lowSignal;
    if (levels.mLevelFlags & (minimumClipped | maximumClipped)) return eMeasStatus::clipped;
    if (!EnsureEdgeList(source)) return eMeasStatus::aborted;
    if (ThresholdsOutsideSignal(source)) return eMeasStatus::badThresholds;
    const tSampleRange cycles = GetEdgeSpan(source);
    if (source.edgeCount < 3 || cycles.cycles < 1) return eMeasStatus::noEdges;

    const double interval = source.buffer->time.interval;
    // Whole cycles over the time they take give the first guess: 5 cycles in 500 samples of 1 ns
    // are 10 MHz.
    const double frequency = cycles.cycles / ((cycles.end - cycles.first) * interval);
    // The holes are filled in a copy, so that the source's own codes keep theirs.
    std::vector<std::int16_t> copy = source.codes;
    const std::span<const std::int16_t> codes = FillSampleHoles(copy);
    // Each frequency tried gets its own fit over the whole record.
    const double residual = RefineFrequency([&](double f) { return FitSine(codes, interval, f); },
                                            static_cast<int>(codes.size()), interval, frequency);
    // Range and residual are both in codes, so no conversion to volts is needed.
    context.result.value = EffectiveBits(levels.mMaxCode - levels.mMinCode, residual);
    context.result.unit = eBaseUnits::bit;
    context.result.resolution = 0.1;
    return eMeasStatus::ok;
}

}  // namespace

MEASUREMENT(effectiveBits, MeasEffectiveBits, "", samples | levels | onlyPrograms);

}  // namespace orvista
