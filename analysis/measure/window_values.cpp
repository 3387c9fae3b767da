// Averages, areas and effective values: of whole cycles, of all that the window shows, or of a part of it. Those of a
// clamping probe take the samples that it left out from a second channel.

#include <algorithm>
#include <cmath>

#include "analysis/core/measurement_dispatch.h"
#include "analysis/core/measurement_support.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/measurement_samples.h"
#include "analysis/measure/moments.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// Computes averages, areas and effective values from sums over the samples. FindRange picks the
// samples, SumSource or SumBothSources fills a tWindow with their moments and with what was cut
// off, and Report turns that into value, unit, resolution and markers. Quantity and extent are
// template arguments, so that each combination is a measurement function of its own. MeasureRatio
// runs the effective value twice, once for each source, and compares the two.
enum class eQuantity { average, area, rmsDc, rmsAc };
enum class eExtent {
    cycles,  // there must be one
    screen,
    plain  // the definition's gate, else whole cycles, else all
};

// The range excludes its end. With too few edges for a whole cycle it still covers the full
// record, which plain accepts and cycles turns into noEdges.
eMeasStatus FindRange(tMeasSource& source, const tMeasGate& gate, eExtent extent, tSampleRange& range) {
    const int count = source.buffer->time.count;
    range = {0, count};
    if (extent == eExtent::screen) return eMeasStatus::ok;
    if (extent == eExtent::plain && gate.on) {
        // The gate includes its last sample, hence the 1: 10 to 19 becomes {10, 20}, or {10, 15}
        // in a record of 15 samples.
        range = {std::clamp(gate.first, 0, count), std::clamp(gate.last + 1, 0, count)};
        return eMeasStatus::ok;
    }
    if (!EnsureEdgeList(source)) return eMeasStatus::aborted;
    // Three edges are the least that enclose a full cycle, for instance rising, falling, rising.
    if (source.edgeCount >= 3) range = GetEdgeSpan(source);
    return source.edgeCount < 3 && extent == eExtent::cycles ? eMeasStatus::noEdges : eMeasStatus::ok;
}

// What the summing functions hand to Report. The moments are already in volts, so that Report
// needn't know whether one or two sources went in.
struct tWindow {
    tSampleRange range;
    tMoments moments;
    const tMeasSource* source = nullptr;  // whose resolution the result has
    bool clippedHigh = false;
    bool clippedLow = false;
    bool ofClipped = false;
};

eMeasStatus SumSource(tMeasContext& context, eExtent extent, tWindow& window) {
    tMeasSource& source = context.source1;
    if (const eMeasStatus status = FindRange(source, context.definition.gate, extent, window.range);
        status != eMeasStatus::ok)
        return status;
    const tWaveLevels& levels = source.buffer->levels;
    const auto first = static_cast<std::size_t>(window.range.first);
    // A gate may end before it begins. The end is then raised to the start, because the difference
    // of the unsigned numbers would wrap to a huge length; the empty range leads to incomplete in
    // Report.
    const auto end = static_cast<std::size_t>(std::max(window.range.end, window.range.first));
    window.moments = ToVolts(SumCodes(CodesForSums(source).subspan(first, end - first)), levels);
    window.source = &source;
    // These flags belong to the record as a whole, so samples cut off outside the range count too.
    window.clippedHigh = (levels.mLevelFlags & maximumClipped) != 0;
    window.clippedLow = (levels.mLevelFlags & minimumClipped) != 0;
    window.ofClipped = (levels.mLevelFlags & madeOfClipped) != 0;
    return eMeasStatus::ok;
}

// Sums codes and not volts: each source has its own scale, which ToVolts applies once at the end.
void Add(tCodeSums& sums, std::int64_t code) {
    ++sums.count;
    sums.sum += code;
    sums.squares += code * code;
}

eMeasStatus SumBothSources(tMeasContext& context, eExtent extent, tWindow& window) {
    // If source 1 has no clamp, source 2 is taken for the clamped one without a test.
    const bool firstIsClamped = HasClamp(context.source1.source);
    const tMeasSource& clamped = firstIsClamped ? context.source1 : *context.source2;
    tMeasSource& other = firstIsClamped ? *context.source2 : context.source1;
    constexpr std::uint32_t both = minimumClipped | maximumClipped;
    if ((other.buffer->levels.mLevelFlags & both) == both) return eMeasStatus::clipped;
    // Edges are looked for in the other channel, since the clamped one has holes where it left
    // samples out.
    if (const eMeasStatus status = FindRange(other, context.definition.gate, extent, window.range);
        status != eMeasStatus::ok)
        return status;
    tCodeSums clampedSums, otherSums;
    // The same index is read in both records, so the shorter one sets the end.
    const auto end =
        std::min({static_cast<std::size_t>(std::max(window.range.end, 0)), clamped.codes.size(), other.codes.size()});
    for (auto i = static_cast<std::size_t>(window.range.first); i < end; ++i) {
        const int code = other.codes[i];
        // The clamped channel has precedence, and the other fills only its holes. Where both have
        // a hole the sample is dropped and isn't counted, so a position adds at most one value.
        if (clamped.codes[i] != kHoleCode) {
            Add(clampedSums, clamped.codes[i]);
        } else if (code != kHoleCode) {
            Add(otherSums, code);
            // Judged by the samples that are really used: the other channel may be cut off
            // wherever the clamped one supplies the value.
            window.clippedHigh |= code >= 2032;
            window.clippedLow |= code < -2031;
        }
    }
    // Each sum is converted with the levels of its own source before they are joined.
    window.moments = ToVolts(clampedSums, clamped.buffer->levels) + ToVolts(otherSums, other.buffer->levels);
    // One sample from the other channel is enough to make its resolution, unit and time base those
    // of the result.
    window.source = otherSums.count > 0 ? &other : &clamped;
    context.result.y1Source = context.result.y2Source = window.source->source;
    return eMeasStatus::ok;
}

// What was cut off would make an average larger or smaller, an effective value larger; and what was computed of a
// signal with less than its peaks, a product for instance, larger on its side of 0.
eMeasStatus StatusOf(eQuantity quantity, const tWindow& window) {
    const bool effective = quantity == eQuantity::rmsAc || quantity == eQuantity::rmsDc;
    // Cut off on both sides, an average or a deviation may err either way. An effective value with
    // its mean can only be too small, so rmsDc goes on to aboveScreen.
    if (window.clippedHigh && window.clippedLow && quantity != eQuantity::rmsDc) return eMeasStatus::clipped;
    // A signal cut off only below gives aboveScreen for an effective value, but belowScreen for an
    // average.
    if (window.clippedHigh || (window.clippedLow && effective)) return eMeasStatus::aboveScreen;
    if (window.ofClipped) return window.moments.mean < 0 ? eMeasStatus::belowScreen : eMeasStatus::aboveScreen;
    return window.clippedLow ? eMeasStatus::belowScreen : eMeasStatus::ok;
}

// The mean of n samples is about sqrt(n) times as fine as one of them.
double ResolutionOfMean(const tWindow& window) {
    // Halving the binary logarithm gives the root as a power of two, rounded down: 1024 samples
    // gain 5 bits, a factor of 32, and 1000 samples 4 bits, a factor of 16. The count must not be
    // 0, which Report checks first.
    const int gained = std::ilogb(window.moments.count) / 2;
    return std::ldexp(ResolutionVolts(*window.source->buffer), -gained);
}

eMeasStatus Report(eQuantity quantity, const tWindow& window, tMeasResult& result) {
    // Asked after the summing, so that a halt in the meantime yields no value.
    if (IsSigPathHaltRequested()) return eMeasStatus::aborted;
    if (window.moments.count == 0) return eMeasStatus::incomplete;
    const eMeasStatus status = StatusOf(quantity, window);
    if (status == eMeasStatus::clipped) return status;
    const tWaveTime& time = window.source->buffer->time;
    result.x1 = time.TimeAt(window.range.first);
    // The end is excluded from the range, so the marker stands one interval behind the last
    // sample.
    result.x2 = time.TimeAt(window.range.end);
    result.unit = window.source->Record().yUnit;
    result.resolution = ResolutionOfMean(window);
    result.value = window.moments.mean;
    if (quantity == eQuantity::rmsDc) result.value = window.moments.EffectiveValue();
    result.y1 = result.value;
    // The markers lie half the value above and below the mean, so their distance is the result: a
    // mean of 5 V and a deviation of 2 V put them at 4 V and 6 V.
    if (quantity == eQuantity::rmsAc) {
        result.value = window.moments.Deviation();
        result.y1 = window.moments.mean - result.value / 2;
        result.y2 = window.moments.mean + result.value / 2;
    }
    if (quantity == eQuantity::area) {
        // Mean by summed time: 1000 samples of 1 µs at a mean of 2 V make 2 mVs. Samples that
        // weren't summed add no time. y1 was set before and still shows the mean.
        const double seconds = window.moments.count * time.interval;
        result.value *= seconds;
        result.resolution *= seconds;
        result.unit = MultiplyUnits(result.unit, window.source->Record().xUnit);
    }
    return status;
}

// Report runs only after a successful sum, as it dereferences the window's source.
template <eQuantity quantity, eExtent extent>
eMeasStatus Measure(tMeasContext& context) {
    tWindow window;
    const eMeasStatus status = SumSource(context, extent, window);
    return status == eMeasStatus::ok ? Report(quantity, window, context.result) : status;
}

template <eQuantity quantity, eExtent extent>
eMeasStatus MeasureDual(tMeasContext& context) {
    tWindow window;
    eMeasStatus status = SumBothSources(context, extent, window);
    if (status == eMeasStatus::ok) status = Report(quantity, window, context.result);
    // An area comes in ampere-seconds, and 3600 of them are one ampere-hour: 7200 As become 2 Ah.
    // The unit is built anew, because Report has set it for seconds.
    if (quantity == eQuantity::area) {  // the charge that a probe for currents sees, in ampere-hours
        tMeasResult& result = context.result;
        result.value /= 3600;
        result.resolution /= 3600;
        result.unit = MultiplyUnits(context.source1.Record().yUnit, eBaseUnits::hour);
    }
    return status;
}

// Of the two signals' effective values without their means. The markers stand on the first one.
template <eExtent extent>
eMeasStatus MeasureRatio(tMeasContext& context) {
    // Stands in for a ratio without a finite logarithm.
    constexpr double kInfinite = 225;
    tMeasResult& result = context.result;
    eMeasStatus status = Measure<eQuantity::rmsAc, extent>(context);
    if (!HasValue(status)) return status;
    tMeasResult second;
    // The sources change places and the result is a separate one, so the second run doesn't
    // overwrite the value and markers of the first.
    tMeasContext exchanged{context.definition, second, *context.source2, &context.source1};
    const eMeasStatus secondStatus = Measure<eQuantity::rmsAc, extent>(exchanged);
    if (!HasValue(secondStatus)) return secondStatus;
    if (status == eMeasStatus::ok) status = secondStatus;
    // A first signal of 0 goes before a second one of 0: if both are 0, the ratio is -225 dB with
    // less.
    const eMeasStatus limited = result.value == 0 ? eMeasStatus::less : eMeasStatus::greater;
    if (status == eMeasStatus::ok && (result.value == 0 || second.value == 0)) status = limited;
    // Effective values of 10 V and 1 V give 20 dB. Both zeros are caught before the division and
    // the logarithm.
    result.value = result.value == 0   ? -kInfinite
                   : second.value == 0 ? kInfinite
                                       : 20 * std::log10(result.value / second.value);
    result.resolution = 0.1;
    result.unit = eBaseUnits::decibel;
    return status;
}

using enum eQuantity;
using enum eExtent;

}  // namespace

// The string names the markers that Report sets; y2 appears only where a deviation is measured.
// The plain variants, which heed the gate, carry onlyPrograms.
MEASUREMENT(averageCycles, Measure<average, cycles>, "x1 y1 x2", samples | levels | snapshot);
MEASUREMENT(averageScreen, Measure<average, screen>, "x1 y1 x2", samples | levels | spectrum | snapshot);
MEASUREMENT(average, Measure<average, plain>, "x1 y1 x2", samples | levels | onlyPrograms);
MEASUREMENT(areaCycles, Measure<area, cycles>, "x1 y1 x2", samples | levels | snapshot);
MEASUREMENT(areaScreen, Measure<area, screen>, "x1 y1 x2", samples | levels | snapshot);
MEASUREMENT(area, Measure<area, plain>, "x1 y1 x2", samples | levels | onlyPrograms);
MEASUREMENT(rmsDcCycles, Measure<rmsDc, cycles>, "x1 y1 x2", samples | levels | snapshot);
MEASUREMENT(rmsDcScreen, Measure<rmsDc, screen>, "x1 y1 x2", samples | levels | snapshot);
MEASUREMENT(rmsDc, Measure<rmsDc, plain>, "x1 y1 x2", samples | levels | onlyPrograms);
MEASUREMENT(rmsAcCycles, Measure<rmsAc, cycles>, "x1 y1 x2 y2", samples | levels | snapshot);
MEASUREMENT(rmsAcScreen, Measure<rmsAc, screen>, "x1 y1 x2 y2", samples | levels | snapshot);
MEASUREMENT(rmsAc, Measure<rmsAc, plain>, "x1 y1 x2 y2", samples | levels | onlyPrograms);
// SumBothSources dereferences source2, so the dual variants need twoSources.
MEASUREMENT(averageDualCycles, MeasureDual<average, cycles>, "x1 y1 x2", twoSources | samples | levels | ofProbe);
MEASUREMENT(averageDualScreen, MeasureDual<average, screen>, "x1 y1 x2", twoSources | samples | levels | ofProbe);
MEASUREMENT(averageDual, MeasureDual<average, plain>, "x1 y1 x2",
            twoSources | samples | levels | ofProbe | onlyPrograms);
MEASUREMENT(areaDualCycles, MeasureDual<area, cycles>, "x1 y1 x2", twoSources | samples | levels | ofProbe);
MEASUREMENT(areaDualScreen, MeasureDual<area, screen>, "x1 y1 x2", twoSources | samples | levels | ofProbe);
MEASUREMENT(areaDual, MeasureDual<area, plain>, "x1 y1 x2", twoSources | samples | levels | ofProbe | onlyPrograms);
MEASUREMENT(rmsDcDualCycles, MeasureDual<rmsDc, cycles>, "x1 y1 x2", twoSources | samples | levels | ofProbe);
MEASUREMENT(rmsDcDualScreen, MeasureDual<rmsDc, screen>, "x1 y1 x2", twoSources | samples | levels | ofProbe);
MEASUREMENT(rmsDcDual, MeasureDual<rmsDc, plain>, "x1 y1 x2", twoSources | samples | levels | ofProbe | onlyPrograms);
MEASUREMENT(rmsAcDualCycles, MeasureDual<rmsAc, cycles>, "x1 y1 x2 y2", twoSources | samples | levels | ofProbe);
MEASUREMENT(rmsAcDualScreen, MeasureDual<rmsAc, screen>, "x1 y1 x2 y2", twoSources | samples | levels | ofProbe);
MEASUREMENT(rmsAcDual, MeasureDual<rmsAc, plain>, "x1 y1 x2 y2",
            twoSources | samples | levels | ofProbe | onlyPrograms);
MEASUREMENT(ratioCycles, MeasureRatio<cycles>, "x1 y1 x2 y2", twoSources | samples | levels, eBaseUnits::decibel);
MEASUREMENT(ratioScreen, MeasureRatio<screen>, "x1 y1 x2 y2", twoSources | samples | levels, eBaseUnits::decibel);
MEASUREMENT(ratio, MeasureRatio<plain>, "x1 y1 x2 y2", twoSources | samples | levels | onlyPrograms,
            eBaseUnits::decibel);

}  // namespace orvista
