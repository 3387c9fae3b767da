// What a power supply takes, gives and loses. Function 1 is the power at its input, voltage by current, and function 2
// the power at its output; all else is put together from plain measurements of these and of the channels.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "analysis/core/measurement_dispatch.h"
#include "analysis/core/measurement_support.h"
#include "analysis/edges/level_crossing.h"
#include "analysis/edges/levels.h"
#include "analysis/math/math_pass.h"
#include "controls/value_set.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// Derives the figures of a power supply by running plain measurements as sub-steps and combining
// their values and statuses. Most functions first check that function 1 or 2 really multiplies the
// configured voltage by the configured current, then let Measure work on a channel or on a
// function's record, and write the outcome through Report or one of its wrappers. A status
// accompanies the values on the way: HasValue separates failures, which end the function, from
// statuses that still allow a value to be shown. The MEASUREMENT lines at the end tie the
// functions to their types.
constexpr cSet<eFiltType> kProduct{eFiltType::multiply};
// Good enough for input power, output power and efficiency. Real and reactive power, power factor
// and the switching losses accept the plain product alone.
constexpr cSet<eFiltType> kAnyPower{eFiltType::multiply, eFiltType::powerMultiply};

// Runs another measurement on one source, with a definition and a result of its own, so the
// caller's result stays untouched until it reports. Only type and source are set: the caller's
// power parameters don't reach the inner measurement. A missing signal becomes incomplete, because
// here it is just one ingredient that is lacking.
tMeasResult Measure(eMeasType type, tMeasSource& source) {
    const tMeasDefinition definition{.type = type, .source1 = source.source};
    tMeasResult result;
    tMeasContext context{definition, result, source};
    result.status = PrepareAndMeasure(context);
    if (result.status == eMeasStatus::noSignal) result.status = eMeasStatus::incomplete;
    return result;
}

// The order of the list is the order of priority: {ok, clipped, incomplete} gives clipped. An
// empty list gives ok.
eMeasStatus FirstTrouble(std::initializer_list<eMeasStatus> statuses) {
    const auto* const found =
        std::ranges::find_if(statuses, [](eMeasStatus status) { return status != eMeasStatus::ok; });
    return found == statuses.end() ? eMeasStatus::ok : *found;
}

// Hands the status back unchanged, so that a caller can fill the result and return in one
// statement. The value is written whatever the status says.
eMeasStatus Report(tMeasResult& result, double value, tUnit unit, double resolution, eMeasStatus status) {
    result.value = value;
    result.unit = unit;
    result.resolution = resolution;
    return status;
}
// The resolution is one percent of the value's magnitude: -250 W gets 2.5 W. A value of 0 gets a
// resolution of 0.
eMeasStatus ReportPower(tMeasResult& result, double value, eBaseUnits unit, eMeasStatus status) {
    return Report(result, value, unit, 0.01 * std::abs(value), status);
}

// y2 is left alone, so a measurement that shows it has to set it itself.
void TakeMarkers(tMeasResult& result, const tMeasResult& from) {
    result.x1 = from.x1;
    result.x2 = from.x2;
    result.y1 = from.y1;
}

// --- Power

bool IsPower(const tPowerFunction& function, eChanId voltage, eChanId current, const cSet<eFiltType>& operators) {
    // The order of the operands counts: current by voltage is refused, although the product would
    // be the same.
    return operators.IsMember(function.op) && function.source1 == voltage && function.source2 == current;
}
bool IsInputPower(const tMeasContext& context, const cSet<eFiltType>& operators) {
    const tPowerParameters& power = context.definition.power;
    return IsPower(power.functions[0], power.inputVoltage, power.inputCurrent, operators);
}
bool IsOutputPower(const tMeasContext& context) {
    const tPowerParameters& power = context.definition.power;
    return IsPower(power.functions[1], power.outputVoltage, power.outputCurrent, kAnyPower);
}

// The function's record in the window that is measured; null when it has no samples.
tMeasSource* PowerRecord(const tMeasContext& context, eChanId function) {
    // Function 2 has to be computed before its record is looked up and tested for samples.
    // Function 1 is taken as it stands.
    if (function == eChanId::f2) ComputeHiddenFunction();
    tMeasSource* const source = MeasSourceOf(function, context.source1.window);
    return source && source->buffer->HasSamples() ? source : nullptr;
}

// Direct current is averaged over all that the window shows, alternating current over whole
// cycles, since a part of a cycle would shift the mean. Without enough edges for one cycle the
// latter therefore fails, even if there are samples.
tMeasResult MeasureMean(const tMeasContext& context, eChanId function, bool isDc) {
    tMeasSource* const source = PowerRecord(context, function);
    if (source) return Measure(isDc ? eMeasType::averageScreen : eMeasType::averageCycles, *source);
    tMeasResult nothing;
    nothing.status = eMeasStatus::incomplete;
    return nothing;
}
tMeasResult MeasureInput(const tMeasContext& context) {
    return MeasureMean(context, eChanId::f1, context.definition.power.inputIsDc);
}
tMeasResult MeasureOutput(const tMeasContext& context) {
    return MeasureMean(context, eChanId::f2, context.definition.power.outputIsDc);
}

// Of alternating current, with all that follows from voltage, current and their product.
struct tAcPower {
    // MeasureApparent leaves real empty; only MeasureAcPower fills it.
    tMeasResult volts, amperes, real;
    double apparent = 0;
    eMeasStatus status = eMeasStatus::ok;
};
// Multiplies the effective values, means included, of source 1 as the voltage and source 2 as the
// current: 230 V and 2 A make 460 VA. Both sources must be there. Each is taken over its own whole
// cycles.
tAcPower MeasureApparent(const tMeasContext& context) {
    tAcPower power;
    power.volts = Measure(eMeasType::rmsDcCycles, context.source1);
    power.amperes = Measure(eMeasType::rmsDcCycles, *context.source2);
    power.apparent = power.volts.value * power.amperes.value;
    power.status = FirstTrouble({power.volts.status, power.amperes.status});
    return power;
}
// Adds the mean of function 1 over whole cycles. Callers must have checked with IsInputPower that
// this function is the product of the same two signals, or real and apparent power would not
// belong together.
tAcPower MeasureAcPower(const tMeasContext& context) {
    tAcPower power = MeasureApparent(context);
    power.real = MeasureMean(context, eChanId::f1, false);
    power.status = FirstTrouble({power.status, power.real.status});
    // Clipped signals don't tell whether the real or the apparent power lacks more.
    if (HasValue(power.status) && power.status != eMeasStatus::ok) power.status = eMeasStatus::clipped;
    return power;
}

eMeasStatus MeasRealPower(tMeasContext& context) {
    if (!IsInputPower(context, kProduct)) return eMeasStatus::incomplete;
    // Who names the channels means their power.
    const bool isChannel = KindOf(context.source1.source) == eSourceKind::analog;
    // A function as source is averaged directly, without a look-up of function 1's record.
    const tMeasResult mean =
        isChannel ? MeasureMean(context, eChanId::f1, false) : Measure(eMeasType::averageCycles, context.source1);
    if (!HasValue(mean.status)) return mean.status;
    TakeMarkers(context.result, mean);
    return ReportPower(context.result, mean.value, eBaseUnits::watt, mean.status);
}

// Needs no check of function 1, because the product of the samples plays no part in it. The
// markers are those of the voltage.
eMeasStatus MeasApparentPower(tMeasContext& context) {
    const tAcPower power = MeasureApparent(context);
    if (!HasValue(power.status)) return power.status;
    TakeMarkers(context.result, power.volts);
    return ReportPower(context.result, power.apparent, eBaseUnits::voltAmpere, power.status);
}

eMeasStatus MeasReactivePower(tMeasContext& context) {
    if (!IsInputPower(context, kProduct)) return eMeasStatus::incomplete;
    const tAcPower power = MeasureAcPower(context);
    if (!HasValue(power.status)) return power.status;
    // The third side of the power triangle: 500 VA apparent and 400 W real leave 300 var. The
    // result has no sign, so it doesn't tell leading from lagging.
    const double squares = power.apparent * power.apparent - power.real.value * power.real.value;
    // Real power can come out slightly above the apparent one, as both are measured separately;
    // the root would then be NaN.
    if (squares < 0) return eMeasStatus::incomplete;
    return ReportPower(context.result, std::sqrt(squares), eBaseUnits::voltAmpereReactive, power.status);
}

eMeasStatus MeasPowerFactor(tMeasContext& context) {
    if (!IsInputPower(context, kProduct)) return eMeasStatus::incomplete;
    const tAcPower power = MeasureAcPower(context);
    if (!HasValue(power.status)) return power.status;
    if (power.apparent == 0) return eMeasStatus::incomplete;
    const double factor = power.real.value / power.apparent;
    // A factor outside 0 to 1 is shown as the nearer limit, with a status that says so: 1.02
    // becomes 1 with greater, -0.3 becomes 0 with less. This outranks the status of the
    // ingredients.
    const eMeasStatus status = factor < 0 ? eMeasStatus::less : factor > 1 ? eMeasStatus::greater : power.status;
    return Report(context.result, std::clamp(factor, 0.0, 1.0), eBaseUnits::constant, 0.001, status);
}

// Uses the result as a scratch place: the power factor is written there first, then replaced by
// its angle. A factor of 0.5 gives 60 degrees, and the range is 0 to 90. Any status but ok is
// refused, since an angle from a limited factor would look exact.
eMeasStatus MeasPhaseAngle(tMeasContext& context) {
    if (MeasPowerFactor(context) != eMeasStatus::ok) return eMeasStatus::incomplete;
    const double degrees = std::acos(context.result.value) * 180 / std::numbers::pi;
    return Report(context.result, degrees, eBaseUnits::degree, 0.01, eMeasStatus::ok);
}

eMeasStatus MeasInputPower(tMeasContext& context) {
    if (!IsInputPower(context, kAnyPower)) return eMeasStatus::incomplete;
    const tMeasResult input = MeasureInput(context);
    if (!HasValue(input.status)) return input.status;
    TakeMarkers(context.result, input);
    return ReportPower(context.result, input.value, eBaseUnits::watt, input.status);
}

// Unlike the input power it passes on no markers, which agrees with the empty string in its
// MEASUREMENT line.
eMeasStatus MeasOutputPower(tMeasContext& context) {
    if (!IsOutputPower(context)) return eMeasStatus::incomplete;
    const tMeasResult output = MeasureOutput(context);
    if (!HasValue(output.status)) return output.status;
    return ReportPower(context.result, output.value, eBaseUnits::watt, output.status);
}

eMeasStatus MeasEfficiency(tMeasContext& context) {
    if (!IsInputPower(context, kAnyPower) || !IsOutputPower(context)) return eMeasStatus::incomplete;
    // Input and output may be of different kinds, so each is averaged in its own way, over cycles
    // or over the window.
    const tMeasResult input = MeasureInput(context), output = MeasureOutput(context);
    for (const eMeasStatus status : {input.status, output.status})
        if (!HasValue(status)) return status;
    if (input.value == 0) return eMeasStatus::incomplete;
    // More input than was seen makes it worse.
    const bool isInputWhole = input.status == eMeasStatus::ok, isOutputWhole = output.status == eMeasStatus::ok;
    // With both cut off, the quotient could be wrong in either direction, so no number is given.
    if (!isInputWhole && !isOutputWhole) return eMeasStatus::clipped;
    // With a whole input the efficiency errs the same way as the output, whose status is passed
    // on. With a cut-off input, 80 W out of 100 W seen shows 80 %, and the true figure lies below.
    const eMeasStatus status = isInputWhole ? output.status : eMeasStatus::belowScreen;
    return ReportPower(context.result, 100 * output.value / input.value, eBaseUnits::percent, status);
}

// --- Peaks

eMeasStatus MeasCrestFactor(tMeasContext& context) {
    const tMeasResult highest = Measure(eMeasType::maximum, context.source1);
    const tMeasResult lowest = Measure(eMeasType::minimum, context.source1);
    const tMeasResult rms = Measure(eMeasType::rmsDcCycles, context.source1);
    // Of several troubles, that of the maximum is reported first, then that of the effective
    // value.
    const eMeasStatus status = FirstTrouble({highest.status, rms.status, lowest.status});
    if (!HasValue(status)) return status;
    if (rms.value == 0) return eMeasStatus::incomplete;
    // The larger swing counts, whichever its side: a maximum of 3, a minimum of -5 and an
    // effective value of 2 give 2.5.
    const double peak = std::max(std::abs(highest.value), std::abs(lowest.value));
    return Report(context.result, peak / rms.value, eBaseUnits::constant, 0.001, status);
}

eMeasStatus MeasPeakCurrent(tMeasContext& context) {
    const tMeasResult lowest = Measure(eMeasType::minimum, context.source1);
    const tMeasResult highest = Measure(eMeasType::maximum, context.source1);
    const eMeasStatus status = FirstTrouble({lowest.status, highest.status});
    if (!HasValue(status)) return status;
    // The peak keeps its sign: a minimum of -8 A beats a maximum of 5 A and is reported as -8 A.
    // At equal size the maximum wins.
    const bool isNegative = std::abs(lowest.value) > std::abs(highest.value);
    const tWaveBuffer& buffer = *context.source1.buffer;
    context.result.x1 = buffer.time.TimeAt(isNegative ? buffer.levels.mMinIndex : buffer.levels.mMaxIndex);
    context.result.y1 = isNegative ? lowest.value : highest.value;
    return Report(context.result, *context.result.y1, eBaseUnits::ampere, 0.1, status);
}

// --- Switching on, off and to another load

// The first sample, from one place on and in one direction, outside a band around 0; -1: none up to the end.
int FindBandExit(const tMeasSource& source, double limit, int from, int end) {
    // The direction follows from the two bounds, and end itself is never looked at: 0 to count
    // runs forwards over all samples, count - 1 to -1 backwards over the same ones. Equal bounds
    // find nothing.
    const int step = from < end ? 1 : -1;
    for (int i = from; i != end; i += step) {
        const std::int16_t code = source.codes[static_cast<std::size_t>(i)];
        // Holes carry no voltage and are passed over. A sample exactly on the limit is still
        // inside.
        if (code != kHoleCode && std::abs(source.Volts(code)) > limit) return i;
    }
    return -1;
}

// The difference is no finer than one sample interval of source 1, even where one of the times was
// interpolated.
eMeasStatus ReportTime(tMeasContext& context, double from, double to) {
    context.result.x1 = from;
    context.result.x2 = to;
    return Report(context.result, to - from, eBaseUnits::second, context.source1.buffer->time.interval,
                  eMeasStatus::ok);
}

// How long an output needs to come back, of a record without its steady voltage.
eMeasStatus MeasSettlingTime(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    const int count = source.buffer->time.count;
    // A steady level of 5 V and a tolerance of 0.02 give a band of 0.1 V to each side. It lies
    // around 0, as the record lacks the steady part.
    const double limit = std::abs(context.definition.power.steadyLevel) * context.definition.power.tolerance;
    context.result.y1 = limit;
    context.result.y2 = -limit;
    const int first = FindBandExit(source, limit, 0, count);
    // An output that never left the band has settled in no time; this is a valid result, not a
    // failure.
    if (first < 0) return Report(context.result, 0, eBaseUnits::second, source.buffer->time.interval, eMeasStatus::ok);
    // Finds at least the sample that first names, so the result can't be -1 here.
    const int last = FindBandExit(source, limit, count - 1, -1);
    if (last == count - 1) return eMeasStatus::incomplete;  // not yet
    // Time ends at the sample after the last one outside. The check above guarantees that this
    // sample exists.
    return ReportTime(context, source.buffer->time.TimeAt(first), source.buffer->time.TimeAt(last + 1));
}

// From the input's first swing beyond 10 % of its maximum, or from its last one, to the output's passing of a part of
// its own.
template <bool on>
eMeasStatus MeasSwitchTime(tMeasContext& context) {
    // Switching on ends when the output reaches 90 % of its extreme value, switching off when it
    // has fallen back to 10 % of it. The search starts at the output; only then is the input's
    // swing looked for, at or before that moment.
    tMeasSource &input = context.source1, &output = *context.source2;
    const tMeasResult inputPeak = Measure(eMeasType::maximum, input);
    const tMeasResult highest = Measure(eMeasType::maximum, output), lowest = Measure(eMeasType::minimum, output);
    const eMeasStatus status = FirstTrouble({inputPeak.status, highest.status, lowest.status});
    if (!HasValue(status)) return status;
    if (!on) {
        if (!EnsureEdgeList(output)) return eMeasStatus::aborted;
        if (ThresholdsOutsideSignal(output)) return eMeasStatus::badThresholds;
    }
    // An output may be negative; the side with the larger magnitude decides.
    const bool isPositive = std::abs(highest.value) > std::abs(lowest.value);
    // Left over here is a flat output at 0 or above, which has no level to switch to.
    if (!isPositive && lowest.value >= 0) return eMeasStatus::incomplete;
    // For a 12 V output 10.8 V when switching on and 1.2 V when switching off; for -12 V the same
    // with a minus.
    const double target = (isPositive ? highest.value : lowest.value) * (on ? 0.9 : 0.1);
    const tWaveLevels& levels = output.buffer->levels;
    // Turns volts back into the output's sample codes: with an offset of 2 V and 0.01 V per code,
    // 10.8 V is code 880.
    const double code = (target - levels.mOffsetVolts) / levels.mVoltsPerCode;
    // A positive output rises when it comes on and falls when it goes off, a negative one the
    // other way round; the sign of the number picks that direction.
    const double passed = FindNthLevelCrossing(output, isPositive == on ? 1 : -1, code);
    // Asked before the sign, so that a halted search is reported as aborted and not as a lack of
    // edges.
    if (passed == kSearchHalted) return eMeasStatus::aborted;
    if (passed < 0) return eMeasStatus::noEdges;
    const int there = static_cast<int>(passed);
    // The output's index is now used in the input's record, which may be shorter.
    if (there >= input.buffer->time.count) return eMeasStatus::incomplete;

    const double limit = 0.1 * std::abs(inputPeak.value);
    // Switching on takes the first swing from the start of the record up to the crossing,
    // switching off the last one, going back from the crossing. The sample at the crossing is
    // included both times.
    const int swing = on ? FindBandExit(input, limit, 0, there + 1) : FindBandExit(input, limit, there, -1);
    if (swing < 0) return eMeasStatus::incomplete;
    // The marker goes to the side on which the input left the band.
    context.result.y1 = std::copysign(limit, input.Volts(input.codes[static_cast<std::size_t>(swing)]));
    context.result.y2 = target;
    const eMeasStatus timed = ReportTime(context, input.buffer->time.TimeAt(swing), output.buffer->time.TimeAt(passed));
    // The troubles of the peaks come first, because ReportTime itself only knows ok.
    return FirstTrouble({status, timed});
}

// --- What a switch loses

// Of the product of its voltage and its current, all that the window shows.
eMeasStatus MeasureLoss(tMeasContext& context, eMeasType type, tMeasResult& loss) {
    if (!IsInputPower(context, kProduct)) return eMeasStatus::incomplete;
    const bool isChannel = KindOf(context.source1.source) == eSourceKind::analog;
    // For a channel the losses come from function 1, otherwise from the source itself.
    tMeasSource* const power = isChannel ? PowerRecord(context, eChanId::f1) : &context.source1;
    if (!power) return eMeasStatus::incomplete;
    loss = Measure(type, *power);
    constexpr std::uint32_t both = minimumClipped | maximumClipped;
    // Power cut off at both ends leaves the direction of the error open, so this overrides the
    // status of the measurement itself. The markers then stay unset.
    if ((power->buffer->levels.mLevelFlags & both) == both) return eMeasStatus::clipped;
    context.result.x1 = power->buffer->time.Start();
    context.result.x2 = power->buffer->time.End();
    return loss.status;
}

// The unit is fixed by the template and replaces the measured one: a mean becomes watts, an area
// joules. Value and resolution are taken over as they are.
template <eMeasType type, eBaseUnits unit>
eMeasStatus MeasSwitchingLoss(tMeasContext& context) {
    tMeasResult loss;
    const eMeasStatus status = MeasureLoss(context, type, loss);
    return HasValue(status) ? Report(context.result, loss.value, unit, loss.resolution, status) : status;
}

// The energy of what is shown, one cycle as a rule, as often as the counter says.
eMeasStatus MeasCycleLoss(tMeasContext& context) {
    const eMeasStatus status = MeasSwitchingLoss<eMeasType::areaScreen, eBaseUnits::watt>(context);
    if (!HasValue(status)) return status;
    // Energy per cycle by cycles per second: 2 mJ at 50 kHz make 100 W. That is why the area was
    // reported in watts beforehand. Without a frequency there is no result.
    const double cycles = context.definition.power.switchingFrequency;
    if (cycles == 0) return eMeasStatus::incomplete;
    context.result.value *= cycles;
    context.result.resolution *= cycles;
    return status;
}

}  // namespace

// The string names the markers that a function may set and has to agree with its body. Functions
// that dereference source2 need twoSources; the efficiency does without, as it reads only the
// records of the two functions.
MEASUREMENT(powerFactor, MeasPowerFactor, "", twoSources | samples | levels | ofPower);
MEASUREMENT(realPower, MeasRealPower, "x1 y1 x2", samples | levels | ofPower);
MEASUREMENT(apparentPower, MeasApparentPower, "x1 y1 x2", twoSources | samples | levels | ofPower);
MEASUREMENT(reactivePower, MeasReactivePower, "", twoSources | samples | levels | ofPower);
MEASUREMENT(crestFactor, MeasCrestFactor, "", samples | levels | ofPower);
MEASUREMENT(phaseAngle, MeasPhaseAngle, "", twoSources | samples | levels | ofPower);
MEASUREMENT(inputPower, MeasInputPower, "x1 y1 x2", twoSources | samples | levels | ofPower);
MEASUREMENT(outputPower, MeasOutputPower, "", twoSources | samples | levels | ofPower);
MEASUREMENT(efficiency, MeasEfficiency, "", samples | levels | ofPower);
MEASUREMENT(peakCurrent, MeasPeakCurrent, "x1 y1", samples | levels | ofPower);
MEASUREMENT(settlingTime, MeasSettlingTime, "x1 y1 x2 y2", samples | levels | ofPower);
MEASUREMENT(turnOnTime, MeasSwitchTime<true>, "x1 y1 x2 y2", twoSources | samples | levels | ofPower);
MEASUREMENT(turnOffTime, MeasSwitchTime<false>, "x1 y1 x2 y2", twoSources | samples | levels | ofPower);
// The parentheses keep the comma between the template arguments from splitting the macro's
// arguments.
MEASUREMENT(switchingPower, (MeasSwitchingLoss<eMeasType::averageScreen, eBaseUnits::watt>), "x1 x2",
            samples | levels | ofPower);
MEASUREMENT(switchingEnergy, (MeasSwitchingLoss<eMeasType::areaScreen, eBaseUnits::joule>), "x1 x2",
            samples | levels | ofPower);
MEASUREMENT(switchingCyclePower, MeasCycleLoss, "x1 x2", twoSources | samples | levels | ofPower);

}  // namespace orvista
