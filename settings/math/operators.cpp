// What single operators of the math functions need: spectrum, filters, trend, bus plots, Ax + B.
#include <algorithm>
#include <cfloat>
#include <cmath>
#include <optional>

#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/automatic_scale.h"
#include "settings/math/math_controls.h"
#include "settings/math/results.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/power_controls.h"

namespace orvista::ctrl {

namespace {

constexpr eSetFlag byRoutine = quiet | byPartner;  // the scale follows; nobody has chosen it

// --- Spectrum. Span and center follow the record until somebody chooses one of them.

// Its check: takes the value that follows, or notes that somebody has chosen another one.
eCheck FollowRecord(cF64Ctrl& frequency, double value) {
    // In a recall, or once somebody has chosen, only the standard check runs. Otherwise a value
    // that was just set stands and ends the following for span and center together, and without
    // one the record's value is requested.
    cEnumCtrl<eState>& isFollowing = funcLockFreq[frequency.Unit()];
    if (CtrlSys().recalling || isFollowing.Requested() != eState::on) return frequency.StandardCheck();
    if (frequency.WasSet()) {
        isFollowing.Set(eState::off);
    } else {
        // Rounded first, since a sample rate seldom gives a value with the few digits this control
        // shows.
        frequency.Request(RoundToResolution(value, frequency.GetLimits().Step(), frequency.Digits()));
    }
    return frequency.StandardCheck();
}

eCheck ChkFuncFftSpan(cCtrl& control) {
    constexpr double widest = 5e10;
    // Half the sample rate is the highest frequency that samples can show: 5 GHz give a span of
    // 2.5 GHz. Above 100 GHz the bound of 50 GHz holds.
    return FollowRecord(funcFftSpan[control.Unit()], std::min(measSampleRate / 2, widest));
}

void AdjFuncFftCenter(cCtrl& control) {
    constexpr double highest = 2.5e10;
    const int unit = control.Unit();
    // The step is a power of ten near a thousandth of the span, so that one step moves the
    // spectrum by little at any width: a span of 100 kHz gives 100 Hz.
    const double step = Pow10(DecadeExponentOf(funcFftSpan[unit] / 1000));
    funcFftCenter[unit].SetLimits({0, highest, step * 1e-6, step});
}

eCheck ChkFuncFftCenter(cCtrl& control) {
    // Half the span as center puts the left edge at 0 Hz, as with the initial values of 100 kHz
    // and 50 kHz.
    return FollowRecord(funcFftCenter[control.Unit()], funcFftSpan[control.Unit()] / 2);
}

void EffFuncFftVertType(cCtrl& control) {
    const int unit = control.Unit();
    // A recalled setup has a scale for its own vertical type, and with another operator the scale
    // belongs to something else.
    if (CtrlSys().recalling || funcOp[unit] != eFiltType::fft) return;
    const bool isInDecibels = funcFftVertType[unit] == eFftVertType::decibels;
    // The two types have no common scale, so each starts from fixed values: 20 per division about
    // -60 in decibels, else 0.1 per division about 0.2. With byPartner they don't count as
    // somebody's choice.
    funcScale[unit].Set(isInDecibels ? 20 : 0.1, byRoutine);
    funcOffset[unit].Set(isInDecibels ? -60 : 0.2, byRoutine);
}

void AdjFuncFftResolution(cCtrl& control) {
    // The value comes from the last results; pinned to it, the control can't take another one.
    funcFftResolution[control.Unit()].Pin(MathAnalyzerResults().FrequencyStep(control.Unit()));
}

// --- Filters

void IniFuncBw(cCtrl& control) {
    // Only the two cutoffs use this routine, and both are cF64Ctrl, which the cast relies on.
    auto& cutoff = static_cast<cF64Ctrl&>(control);
    const tRange reach = PlatformProfile().filterBandwidth;
    cutoff.SetRange(reach.min, reach.max);
    // The low pass starts at the top of its reach, where it takes away least. The high pass keeps
    // the low initial value of its definition for the same reason.
    if (&control != &funcLowPassBw[control.Unit()]) return;
    cutoff.SetInitial(reach.max);
    cutoff.Preset(reach.max);
}

void AdjFuncBw(cCtrl& control) {
    // Sets no limits: it stands in this place because here one can tell whether the cutoff was
    // just set.
    NoteCutoffSet(control);
}

// --- Integral

void AdjFuncOffsetCorrect(cCtrl& control) {
    const int unit = control.Unit();
    eChanId source = funcSrc1[unit];
    // The correction is bounded like the offset of the channel behind the source. With f2 as the
    // source that is the first source of function 2. What isn't analog then, such as a bus, falls
    // back to channel 1, so that the index into chanOffset fits.
    if (kFunctions.IsMember(source)) source = funcSrc1[IndexInKind(source)];
    if (!kAnalogSources.IsMember(source)) source = eChanId::ch1;
    const cF64Ctrl& offset = chanOffset[IndexInKind(source)];
    funcOffsetCorrect[unit].SetLimits(offset.GetLimits());
    funcOffsetCorrect[unit].SetFormat(offset.Format());
}

// --- Trend and log

void AdjFuncMeasTrend(cCtrl& control) {
    using enum eMeasType;
    cSet<eMeasType> types{frequency, period, positiveWidth, negativeWidth, dutyCycle,
                          average,   rmsAc,  riseTime,      fallTime,      ratio};
    // The measurements of a sweep are offered only during one or after it: ratioScreen for both
    // analyses, phase for gainPhase alone.
    if (pwrSweepIsRunning || pwrSweepCompleted) {
        const bool isGain = pwrAnalysisMode == ePwrAnls::gainPhase;
        if (isGain || pwrAnalysisMode == ePwrAnls::psrr) types.Add(ratioScreen);
        if (isGain) types.Add(phase);
    }
    funcMeasTrend[control.Unit()].AllowOnly(types);
}

void EffFuncMeasTrend(cCtrl& control) {
    const int unit = control.Unit();
    if (!CtrlSys().recalling && funcOp[unit] == eFiltType::measTrend) LeaveScaleOpen(unit);
    // The statistics begin anew in any case, even in a recall or while another operator is chosen.
    resetMeasStats.Set();
}

void EffFuncMlogClear(cCtrl&) {
    // A recall mustn't empty the log; only somebody's request does.
    if (CtrlSys().recalling) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    Analyzer().ClearMathLog();
}

// --- The trace keeps its place on the screen while its values become others: of bus charts, of Ax + B, and behind
// another probe factor.

void StretchAbout(int unit, double fixed, double factor) {
    // A value v becomes (v - fixed) * factor + fixed. The offset goes the same way, while the
    // scale takes the factor alone. The cursors get that as a factor and a constant: with fixed 1
    // and factor 2 an offset of 3 becomes 5, and the cursors' 2 * 3 - 1 gives 5 too.
    funcScale[unit].Rescale(factor);
    funcOffset[unit].Convert([&](double offset) { return (offset - fixed) * factor + fixed; });
    KeepCursorsOn(eChanId::f1 + unit, factor, fixed * (1 - factor));
}
void MoveBy(int unit, double way) {
    // Every value grows by the same amount, so the scale stays and the cursors get a factor of 1.
    funcOffset[unit].Convert([&](double offset) { return offset + way; });
    KeepCursorsOn(eChanId::f1 + unit, 1, way);
}

bool IsBusChart(int unit) {
    return funcOp[unit] == eFiltType::busTiming || funcOp[unit] == eFiltType::busState;
}

void AdjFuncPlotBusY(cCtrl& control) {
    static_cast<cF64Ctrl&>(control).SetFormat(funcPlotBusYUnits[control.Unit()].Get());
}
void EffFuncPlotBusYOrg(cCtrl& control) {
    const cF64Ctrl& origin = funcPlotBusYOrg[control.Unit()];
    // Only the difference counts: an origin that goes from 1 to 3 moves offset and cursors by 2.
    // With another operator chosen, the trace doesn't contain the origin.
    if (IsBusChart(control.Unit())) MoveBy(control.Unit(), origin - origin.Previous());
}
void EffFuncPlotBusYinc(cCtrl& control) {
    const int unit = control.Unit();
    const cF64Ctrl& count = funcPlotBusYinc[unit];
    // The origin is the one value that another increment leaves in place. From 0.001 to 0.002 all
    // distances from it double.
    if (IsBusChart(unit)) StretchAbout(unit, funcPlotBusYOrg[unit], count / count.Previous());
}

void EffFuncLinearGain(cCtrl& control) {
    const int unit = control.Unit();
    const cF64Ctrl& gain = funcLinearGain[unit];
    // In Ax + B a new A leaves only B where it was, so B is the fixed point and the ratio of the
    // gains the factor.
    if (funcOp[unit] == eFiltType::linear) StretchAbout(unit, funcLinearOffset[unit], gain / gain.Previous());
}
void EffFuncLinearOffset(cCtrl& control) {
    const cF64Ctrl& offset = funcLinearOffset[control.Unit()];
    if (funcOp[control.Unit()] == eFiltType::linear) MoveBy(control.Unit(), offset - offset.Previous());
}

// How many times as high a source's values are once a channel's are so. None: that depends on the signals, as in a sum
// of which one part has grown.
std::optional<double> GrowthOf(eChanId source, eChanId channel, double factor) {
    // Any source but f2 grows by the factor if it is the channel itself, and else not at all.
    if (source != eChanId::f2) return source == channel ? factor : 1;
    const double first = funcSrc1[1] == channel ? factor : 1, second = funcSrc2[1] == channel ? factor : 1;
    // With ch1 ten times as high, ch1 * ch2 grows by 10 and ch1 * ch1 by 100. A sum or difference
    // has one growth only if both parts share it: ch1 + ch2 gives none here.
    if (funcOp[1] == eFiltType::multiply) return first * second;
    return first == second ? std::optional(first) : std::nullopt;
}

// The larger model counts in finer and in larger steps.
bool IsLargeModel() {
    return PlatformProfile().platform == ePlatform::tarnik;
}
void IniAnyOffset(cCtrl& control) {
    if (IsLargeModel()) static_cast<cF64Ctrl&>(control).SetLimits({-1e9, 1e9, 1e-12, 1e-12});
}
void IniAnyFactor(cCtrl& control) {
    // The lower limit stays above zero here too, because the change routines divide by the value
    // before.
    if (IsLargeModel()) static_cast<cF64Ctrl&>(control).SetLimits({1e-12, 1e9, 1e-12, 1e-12});
}
void IniFuncPlotBusYUnits(cCtrl& control) {
    using enum eBaseUnits;
    cSet<eBaseUnits> units{volt, ampere, blank};
    if (IsLargeModel()) units |= {ohm, decibel, watt, celsius, percent, henry, farad, degree};
    // What is offered comes from what is allowed, so the order of these two lines matters.
    funcPlotBusYUnits[control.Unit()].AllowOnly(units);
    funcPlotBusYUnits[control.Unit()].OfferAllowed();
}
void IniFuncPlotBusClock(cCtrl& control) {
    // Without digital channels nothing may be left here, which mayBeEmpty of this control permits.
    funcPlotBusClock[control.Unit()].AllowOnly(kDigitalBits & SignalSources().available.Get());
    funcPlotBusClock[control.Unit()].OfferAllowed();
}

}  // namespace

// Where the signals decide what becomes of the values, the scale is found anew, as for a new source.
void KeepFunctionOn(eChanId channel, double factor) {
    using enum eFiltType;
    const std::optional<double> growth = GrowthOf(funcSrc1[0], channel, factor);
    // The second source is never f2, so comparing it with the channel is enough.
    const double second = funcSrc2[0] == channel ? factor : 1;
    // An empty growth is not equal to 1, so it gets past this test and is dealt with in the next
    // line.
    if (CtrlSys().recalling || (growth == 1 && second == 1)) return;
    if (!growth) return LeaveScaleOpen(0);
    const double first = *growth;
    switch (funcOp[0]) {
        case add:
        case subtract:
            // ch1 + ch1 just becomes larger. In ch1 + ch2 only one part has grown, and no stretch
            // can describe that.
            return first == second ? StretchAbout(0, 0, first) : LeaveScaleOpen(0);
        case multiply:
        case powerMultiply:
            return StretchAbout(0, 0, first * second);
        case divide:
            // ch1 / ch1 gives a factor of 1 and stays as it is; a divisor ten times as high gives
            // 0.1.
            return StretchAbout(0, 0, first / second);
        case square:
            // Ten times the level is a hundred times the square; for the root below, a hundred
            // times the level is ten times the result.
            return StretchAbout(0, 0, first * first);
        case squareRoot:
            return StretchAbout(0, 0, std::sqrt(first));
        case differentiate:
        case integrate:
        case absolute:
        case lowPass:
        case highPass:
        case magnify:
            return StretchAbout(0, 0, first);
        case linear:
            // B isn't multiplied with the source, so it is the fixed point and not zero.
            return StretchAbout(0, funcLinearOffset[0], first);
        case fft:
            // A factor becomes a sum in decibels: ten times the level lifts the spectrum by 20 dB
            // and leaves the scale alone. The logarithms below move in the same way, by 1 and by
            // about 2.3.
            if (funcFftVertType[0] == eFftVertType::decibels) return MoveBy(0, 20 * std::log10(first));
            return StretchAbout(0, 0, first);
        case commonLogarithm:
            return MoveBy(0, std::log10(first));
        case naturalLogarithm:
            return MoveBy(0, std::log(first));
        case exponential:
        case tenToThe:
        case measTrend:
        case measLog:
            // A power of the old values, or a measurement that may or may not depend on the level,
            // is neither a stretch nor a shift.
            return LeaveScaleOpen(0);
        case none:
        case busTiming:
        case busState:
            // Bus charts show digital sources, so a channel's level doesn't move them.
            break;
    }
}

// clang-format off
PerFunction<cEnumCtrl<eFftWinType>> funcFftWindow({
    .group = Group::func1, .index = 7, .name = "func#FftWindow", .label = "Function # FFT Window",
    .initial = eFftWinType::hanning,
});
// The sample rate and funcLockFreq are among the dependencies, so that the check runs again when
// either changes and can take the new value.
PerFunction<cF64Ctrl> funcFftSpan({
    .group = Group::func1, .index = 8, .name = "func#FftSpan", .label = "Function # FFT Span",
    .initial = 100e3, .limits = {1, 1e11, 1, 1}, .digits = 3, .format = hertz,
    .dependsOn = {&funcOn, &funcAutoscaleDone, &funcPreset, &funcLockFreq, &measSampleRate},
    .check = ChkFuncFftSpan,
});
// Depends on the span, since both its step and the value that follows come from there.
PerFunction<cF64Ctrl> funcFftCenter({
    .group = Group::func1, .index = 9, .name = "func#FftCenter", .label = "Function # FFT Center",
    .initial = 50e3, .limits = {0, 25e9}, .digits = 5, .format = hertz,
    .dependsOn = {&funcFftSpan, &funcAutoscaleDone, &funcPreset, &funcLockFreq},
    .adjustLimits = AdjFuncFftCenter, .check = ChkFuncFftCenter,
});
PerFunction<cEnumCtrl<eFftVertType>> funcFftVertType({
    .group = Group::func1, .index = 10, .name = "func#FftVertType", .label = "Function # FFT Vert Type",
    .onChange = EffFuncFftVertType,
});
PerFunction<cF64Ctrl> funcFftResolution({
    .group = Group::func1, .index = 11, .name = "func#FftResolution", .label = "Function # FFT Resolution",
    .limits = {0, DBL_MAX, 1e-6}, .digits = 3, .format = hertz, .attributes = notRecalled | adjustOnly,
    .adjustLimits = AdjFuncFftResolution,
});
PerFunction<cEnumCtrl<eState>> funcLockFreq({  // span and center follow the sample rate
    .group = Group::func1, .index = 29, .name = "func#LockFreq", .label = "Function # Lock Freq",
    .initial = eState::on,
});

// Limits and initial value stand here only until IniFuncBw puts the platform's own in their place.
PerFunction<cF64Ctrl> funcLowPassBw({
    .group = Group::func1, .index = 13, .name = "func#LowPassBw", .label = "Function # Low Pass Bw",
    .initial = 1.0, .limits = {1, 1e9, 1, 1}, .digits = 2, .format = hertz,
    .initialise = IniFuncBw, .adjustLimits = AdjFuncBw,
});
PerFunction<cF64Ctrl> funcHighPassBw({
    .group = Group::func1, .index = 14, .name = "func#HighPassBw", .label = "Function # High Pass Bw",
    .initial = 1.0, .limits = {1, 1e9, 1, 1}, .digits = 2, .format = hertz,
    .initialise = IniFuncBw, .adjustLimits = AdjFuncBw,
});
// Every channel's offset is listed, because the source, or the one behind function 2, may be any
// of them.
PerFunction<cF64Ctrl> funcOffsetCorrect({
    .group = Group::func1, .index = 16, .name = "func#OffsetCorrect", .label = "Function # Offset Correct",
    .limits = {-DBL_MAX, DBL_MAX}, .digits = 6, .format = volts, .dependsOn = {&funcSrc1, {&chanOffset, everyUnit}},
    .adjustLimits = AdjFuncOffsetCorrect,
});

PerFunction<cEnumCtrl<eMeasType>> funcMeasTrend({
    .group = Group::func1, .index = 15, .name = "func#MeasTrend", .label = "Function # Meas Trend",
    .initial = eMeasType::frequency, .offersAllowed = true, .dependsOn = {&pwrSweepIsRunning, &pwrSweepCompleted},
    .adjustLimits = AdjFuncMeasTrend, .onChange = EffFuncMeasTrend,
});
PerFunction<cMntCtrl> funcMlogClear({
    .group = Group::func1, .index = 17, .name = "func#MlogClear", .label = "Function # Mlog Clear",
    .onChange = EffFuncMlogClear,
});
PerFunction<cUi32Ctrl> funcMlogMaxLength({
    .group = Group::func1, .index = 18, .name = "func#MlogMaxLength", .label = "Function # Mlog Max Length",
    .initial = 640, .limits = {1, 10000, 1}, .digits = 5,
});
PerFunction<cF64Ctrl> funcMlogMinTime({
    .group = Group::func1, .index = 19, .name = "func#MlogMinTime", .label = "Function # Mlog Min Time",
    .limits = {0, 100, 0.1}, .digits = 3, .format = seconds,
});

PerFunction<cF64Ctrl> funcPlotBusYOrg({
    .group = Group::func1, .index = 20, .name = "func#PlotBusYOrg", .label = "Function # Plot Bus Y-Org",
    .limits = {-1000, 1000, 0.001}, .digits = 3, .format = volts, .dependsOn = {&funcPlotBusYUnits},
    .initialise = IniAnyOffset, .adjustLimits = AdjFuncPlotBusY, .onChange = EffFuncPlotBusYOrg,
});
// The lower limit has to stay above zero: EffFuncPlotBusYinc divides by the increment before.
PerFunction<cF64Ctrl> funcPlotBusYinc({
    .group = Group::func1, .index = 21, .name = "func#PlotBusYinc", .label = "Function # Plot Bus Y-Inc",
    .initial = 0.001, .limits = {0.0001, 1000, 0.0001}, .digits = 3, .format = volts,
    .dependsOn = {&funcPlotBusYUnits},
    .initialise = IniAnyFactor, .adjustLimits = AdjFuncPlotBusY, .onChange = EffFuncPlotBusYinc,
});
PerFunction<cEnumCtrl<eBaseUnits>> funcPlotBusYUnits({
    .group = Group::func1, .index = 22, .name = "func#PlotBusYUnits", .label = "Function # Plot Bus Y-Units",
    .initial = eBaseUnits::volt,
    .initialise = IniFuncPlotBusYUnits,
});
PerFunction<cEnumCtrl<eChanId>> funcPlotBusClock({
    .group = Group::func1, .index = 23, .name = "func#PlotBusClock", .label = "Function # Plot Bus Clock",
    .initial = eChanId::d0, .mayBeEmpty = true,
    .initialise = IniFuncPlotBusClock,
});
PerFunction<cEnumCtrl<eSlope>> funcPlotBusSlope({
    .group = Group::func1, .index = 24, .name = "func#PlotBusSlope", .label = "Function # Plot Bus Slope",
    .initial = eSlope::positive, .allowed = {eSlope::positive, eSlope::negative, eSlope::either},
});

// Can't be zero or negative, so a new gain is always a stretch by a positive factor.
PerFunction<cF64Ctrl> funcLinearGain({
    .group = Group::func1, .index = 25, .name = "func#LinearGain", .label = "Function # Linear Gain",
    .initial = 1.0, .limits = {0.0001, 1000, 0.0001}, .digits = 3,
    .initialise = IniAnyFactor, .onChange = EffFuncLinearGain,
});
PerFunction<cF64Ctrl> funcLinearOffset({
    .group = Group::func1, .index = 26, .name = "func#LinearOffset", .label = "Function # Linear Offset",
    .limits = {-1000, 1000, 0.001}, .digits = 3,
    .initialise = IniAnyOffset, .onChange = EffFuncLinearOffset,
});
// clang-format on

}  // namespace orvista::ctrl
