// What the levels of a record say by themselves: extremes, top and base, and what lies between them.

#include <cmath>
#include <limits>

#include "analysis/core/measurement_dispatch.h"
#include "analysis/core/measurement_support.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/digital_edges.h"
#include "analysis/edges/levels.h"

namespace orvista {
namespace {

const tWaveLevels& LevelsOf(const tMeasSource& source) {
    return source.buffer->levels;
}
// All of it lies at an end of the converter's range.
bool IsAllClipped(const tMeasSource& source) {
    // Both conditions are needed: a flat line on the screen has equal extremes but no clipping
    // flag, and a signal that is cut at its peaks has the flag but different extremes.
    return Has(source, minimumClipped | maximumClipped) && LevelsOf(source).mMaxCode == LevelsOf(source).mMinCode;
}

// Fills in the value even when the status tells of clipping, so that the limit that was reached
// can still be shown. The resolution is that of a single level.
eMeasStatus Report(tMeasContext& context, double value, eMeasStatus status) {
    context.result.value = value;
    context.result.resolution = ResolutionVolts(*context.source1.buffer);
    context.result.unit = context.source1.Record().yUnit;
    return status;
}

eMeasStatus MeasMaximum(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    context.result.y2 = source.Volts(LevelsOf(source).mMaxCode);
    // The order matters: once clipping at the top is ruled out, a record that is all clipped can
    // lie at the lower end only, and its maximum is somewhere below.
    return Report(context, *context.result.y2,
                  Has(source, maximumClipped | madeOfClipped) ? eMeasStatus::aboveScreen
                  : IsAllClipped(source)                      ? eMeasStatus::belowScreen
                                                              : eMeasStatus::ok);
}

eMeasStatus MeasMinimum(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    context.result.y1 = source.Volts(LevelsOf(source).mMinCode);
    // The mirror image of the maximum: all clipped, but not at the bottom, means that the minimum
    // is above the screen.
    return Report(context, *context.result.y1,
                  Has(source, minimumClipped | madeOfClipped) ? eMeasStatus::belowScreen
                  : IsAllClipped(source)                      ? eMeasStatus::aboveScreen
                                                              : eMeasStatus::ok);
}

eMeasStatus MeasTop(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    // Leaves before anything is written to the result, since a small signal has no top to tell
    // from its base.
    if (Has(source, lowSignal)) return eMeasStatus::lowSignal;
    context.result.y2 = source.Volts(LevelsOf(source).mTopCode);
    return Report(context, *context.result.y2,
                  Has(source, topClipped | madeOfClipped) ? eMeasStatus::aboveScreen : eMeasStatus::ok);
}

// Doesn't look at lowSignal, which is left to the callers: MeasBaseDual accepts a small signal in
// one case where MeasBase doesn't.
eMeasStatus ReportBase(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    context.result.y1 = source.Volts(LevelsOf(source).mBaseCode);
    return Report(context, *context.result.y1,
                  Has(source, baseClipped | madeOfClipped) ? eMeasStatus::belowScreen : eMeasStatus::ok);
}

eMeasStatus MeasBase(tMeasContext& context) {
    return Has(context.source1, lowSignal) ? eMeasStatus::lowSignal : ReportBase(context);
}

// Takes codes, not volts. The offset cancels in the difference, so the scale alone is enough: -800
// and 800 at 1 mV per code make 1.6 V. `clipping` names the flags of the two levels used; with
// either end cut the real span may be larger, which is reported as aboveScreen.
eMeasStatus ReportSpan(tMeasContext& context, int low, int high, std::uint32_t clipping) {
    const tMeasSource& source = context.source1;
    context.result.y1 = source.Volts(low);
    context.result.y2 = source.Volts(high);
    const eMeasStatus status =
        Report(context, (high - low) * LevelsOf(source).mVoltsPerCode,
               Has(source, clipping | madeOfClipped) ? eMeasStatus::aboveScreen : eMeasStatus::ok);
    // Two levels with independent errors make the difference less exact by the root of 2. This has
    // to follow Report, which sets the resolution of one level.
    context.result.resolution *= std::sqrt(2);
    return status;
}

eMeasStatus MeasAmplitude(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    // Tested before lowSignal, so that a record stuck at an end of the range is called clipped
    // even if it also counts as small.
    if (IsAllClipped(source)) return eMeasStatus::clipped;
    if (Has(source, lowSignal)) return eMeasStatus::lowSignal;
    return ReportSpan(context, LevelsOf(source).mBaseCode, LevelsOf(source).mTopCode, baseClipped | topClipped);
}

eMeasStatus MeasPeakToPeak(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    // There is no test for lowSignal here: the extremes exist without a top and a base, so even
    // mere noise has a peak to peak value.
    if (IsAllClipped(source)) return eMeasStatus::clipped;
    return ReportSpan(context, LevelsOf(source).mMinCode, LevelsOf(source).mMaxCode, minimumClipped | maximumClipped);
}

// The part of the record that has samples.
eMeasStatus MeasCompleteness(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    const int count = source.buffer->time.count;
    int holes = source.holes;
    // For a digital source each point without a logic state counts as a hole. 25 holes in 1000
    // points leave 97.5 %.
    if (source.IsDigital())
        for (int i = 0; i < count; ++i) holes += !LogicStateAt(source, i).present;
    context.result.value = 100.0 * (count - holes) / count;
    context.result.resolution = 0.05;
    context.result.unit = eBaseUnits::percent;
    return eMeasStatus::ok;
}

// How much more light a one has than a zero.
eMeasStatus MeasExtinctionRatio(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    if (IsAllClipped(source)) return eMeasStatus::clipped;
    if (Has(source, lowSignal)) return eMeasStatus::lowSignal;
    tMeasResult& result = context.result;
    // The offset counts here, unlike in a difference: a ratio depends on where zero lies.
    const double base = source.Volts(LevelsOf(source).mBaseCode);
    const double top = source.Volts(LevelsOf(source).mTopCode);
    result.y1 = base;
    result.y2 = top;
    result.resolution = 0.1;
    result.unit = eBaseUnits::decibel;
    // The ratio is one of powers, hence the factor 10: a top of 10 times the base gives 10 dB. A
    // base of zero gives the largest double instead of a division by zero, and a ratio that isn't
    // positive has no logarithm and gives the lowest.
    if (base == 0)
        result.value = std::numeric_limits<double>::max();
    else
        result.value = top / base > 0 ? 10 * std::log10(top / base) : std::numeric_limits<double>::lowest();
    return Has(source, baseClipped | topClipped) ? eMeasStatus::aboveScreen : eMeasStatus::ok;
}

// A clamping probe and the second channel, which has the levels that the clamped one lost.
struct tPair {
    // The order of these two members matters: `other` is chosen by comparing with `clamped`, which
    // must be bound before it. Both refer to the context's sources, so a pair mustn't outlive
    // them.
    tMeasSource& clamped;
    tMeasSource& other;

    // Needs a second source. If the first one has a clamp it is the clamped one, whatever the
    // second has; otherwise the second is taken for it.
    explicit tPair(const tMeasContext& context)
        : clamped(HasClamp(context.source1.source) ? context.source1 : *context.source2),
          other(&clamped == &context.source1 ? *context.source2 : context.source1) {}

    // Prefers the clamped channel and turns to the other when the wanted level is lost. `lost` is
    // looked up in the clipping of the buffer, `clipped` in the flags of the levels; they are
    // different sets of bits and can't be exchanged.
    tMeasSource& Of(std::uint32_t lost, std::uint32_t clipped) const {
        return (clamped.buffer->clipping & lost) || Has(clamped, clipped) || IsAllClipped(clamped) ? other : clamped;
    }
    // With the default of 0 no level flag is asked for, and a level that is clipped by its flag
    // alone still comes from the clamped channel.
    tMeasSource& Low(std::uint32_t clipped = 0) const { return Of(clampedLow | clippedLow, clipped); }
    tMeasSource& High(std::uint32_t clipped = 0) const { return Of(clampedHigh | clippedHigh, clipped); }
};

// Takes levels already converted by the channel they came from, because the two may differ in
// scale and offset. The callers ignore the status returned here and work out their own.
eMeasStatus ReportPair(tMeasContext& context, const tPair& pair, const tMeasSource& low, double y1,
                       const tMeasSource& high, double y2) {
    tMeasResult& result = context.result;
    result.y1 = y1;
    result.y2 = y2;
    // The levels may come from different channels, so each names its own.
    result.y1Source = low.source;
    result.y2Source = high.source;
    result.value = std::abs(y2 - y1);
    // Compares addresses, not contents. If at least one level is from the clamped channel, its
    // resolution stands for both.
    const bool clampedCounts = &low == &pair.clamped || &high == &pair.clamped;
    result.resolution = std::sqrt(2) * ResolutionVolts(*(clampedCounts ? pair.clamped : pair.other).buffer);
    result.unit = low.Record().yUnit;
    return eMeasStatus::ok;
}

eMeasStatus MeasBaseDual(tMeasContext& context) {
    const tPair pair(context);
    tMeasSource& low = pair.Low();
    // The clamp may have left nothing but the base, which makes no small signal.
    const bool isRest = &low == &pair.clamped && &pair.High() == &pair.other;
    if (Has(low, lowSignal) && !isRest) return eMeasStatus::lowSignal;
    context.result.y1Source = low.source;
    // ReportBase reads source1, so the chosen channel is put in that place.
    tMeasContext single{context.definition, context.result, low};
    return ReportBase(single);
}

eMeasStatus MeasAmplitudeDual(tMeasContext& context) {
    const tPair pair(context);
    // Here a clipped base or top is enough to change to the other channel, which is why the flags
    // are passed on.
    const tMeasSource& low = pair.Low(baseClipped);
    const tMeasSource& high = pair.High(topClipped);
    // The state of the other channel matters only if one of its levels is used.
    if (&low == &pair.other || &high == &pair.other) {
        if (IsAllClipped(pair.other)) return eMeasStatus::clipped;
        if (Has(pair.other, lowSignal)) return eMeasStatus::lowSignal;
    }
    ReportPair(context, pair, low, low.Volts(LevelsOf(low).mBaseCode), high, high.Volts(LevelsOf(high).mTopCode));
    // A clamped channel with such a flag was already replaced above, so a flag found here belongs
    // to the other channel.
    return Has(low, baseClipped) || Has(high, topClipped) ? eMeasStatus::aboveScreen : eMeasStatus::ok;
}

eMeasStatus MeasPeakToPeakDual(tMeasContext& context) {
    const tPair pair(context);
    const tMeasSource& low = pair.Low();
    const tMeasSource& high = pair.High();
    if ((&low == &pair.other || &high == &pair.other) && IsAllClipped(pair.other)) return eMeasStatus::clipped;
    ReportPair(context, pair, low, low.Volts(LevelsOf(low).mMinCode), high, high.Volts(LevelsOf(high).mMaxCode));
    // Low and High were called without flags, so here either channel may be the clipped one.
    return Has(low, minimumClipped) || Has(high, maximumClipped) ? eMeasStatus::aboveScreen : eMeasStatus::ok;
}

}  // namespace

MEASUREMENT(maximum, MeasMaximum, "y2", levels | spectrum | snapshot);
MEASUREMENT(top, MeasTop, "y2", levels | snapshot);
MEASUREMENT(base, MeasBase, "y1", levels | snapshot);
MEASUREMENT(minimum, MeasMinimum, "y1", levels | spectrum | snapshot);
MEASUREMENT(amplitude, MeasAmplitude, "y1 y2", levels | snapshot);
MEASUREMENT(peakToPeak, MeasPeakToPeak, "y1 y2", levels | spectrum | snapshot);
// The same calculation as peakToPeak, registered with other flags.
MEASUREMENT(outputRipple, MeasPeakToPeak, "y1 y2", levels | ofPower);
MEASUREMENT(completeness, MeasCompleteness, "", samples | digital | onlyPrograms);
MEASUREMENT(extinctionRatio, MeasExtinctionRatio, "x1 y1 x2 y2", samples | levels);
// The dual ones need twoSources, since tPair uses the second source without asking whether there
// is one.
MEASUREMENT(baseDual, MeasBaseDual, "y1", twoSources | levels | ofProbe);
MEASUREMENT(amplitudeDual, MeasAmplitudeDual, "y1 y2", twoSources | levels | ofProbe);
MEASUREMENT(peakToPeakDual, MeasPeakToPeakDual, "y1 y2", twoSources | levels | ofProbe);

}  // namespace orvista
