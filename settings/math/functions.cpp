// Math functions 1 and 2: function 1 is shown, function 2, g(t), is what it may compute with.
#include <cfloat>
#include <utility>

#include "analysis/math/math_setup.h"
#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/drawing_order.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/automatic_scale.h"
#include "settings/math/math_controls.h"
#include "settings/math/results.h"
#include "settings/math/scale_limits.h"
#include "settings/measurement/measurement_types.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

using enum eFiltType;

constexpr Limits computed{-DBL_MAX, DBL_MAX};  // the operator and the sources decide
constexpr int screenDivisions = 8;
constexpr cSet<eFiltType> trends{measTrend, measLog};
constexpr cSet<eFiltType> busCharts{busTiming, busState};

// Unit 0 is f1 and unit 1 is f2, so the functions must follow one another in eChanId.
eChanId SourceOf(const cCtrl& control) {
    return eChanId::f1 + control.Unit();
}
// There are more units than the analyzer is given: the routines below leave those from 2 on alone.
bool IsInstalled(const cCtrl& control) {
    return control.Unit() < 2;
}
// Function 2 isn't shown by itself, but its product may be a supply's output power.
bool IsOutputPower() {
    return pwrState && (funcOp[1] == eFiltType::multiply || funcOp[1] == eFiltType::powerMultiply);
}
// Function 2 counts while function 1 is on and has it as its first source. The second source
// needn't be asked, since AdjFuncSrc2 offers analog sources only.
bool IsInUse(int function) {
    if (function == 1 && IsOutputPower()) return true;
    return funcOn[0] && (function == 0 || funcSrc1[0] == eChanId::f2);
}
cSourceSet Available(const cSourceSet& sources) {
    return sources & SignalSources().available.Get();
}

// --- What is computed

void AdjFuncOn(cCtrl& control) {
    // Starts with off alone and adds on just for function 1 in normal time mode. The other
    // functions can thus never be switched on, and function 2 says why.
    cEnumCtrl<eState>& state = funcOn[control.Unit()];
    state.AllowOnly({eState::off});
    if (control.Unit() > 0) state.RefuseWith(eMessage::innerFunctionHidden);
    if (control.Unit() == 0 && timeMode == eTimeMode::normal) state.Allow(eState::on);
}

void EffFuncOn(cCtrl& control) {
    if (control.Unit() != 0) return;
    const bool on = bool(funcOn[0]);
    // The signal path stands still before the analyzer and the list of displayed sources change
    // under it. The other change routines here keep the same order.
    HaltSigPath();
    Analyzer().RequestAnalysis();
    DvrChanges().Of(eChanId::f1).Mark(eChange::sources | eChange::computation);
    SignalSources().displayed.Put(eChanId::f1, on);
    BringChanToFront(eChanId::f1, on);
    // Whether function 2 is in use depends on the switch of function 1, which is another unit, so
    // its setup has to be marked by hand.
    funcInstall[1].Mark();
}

// A log needs a sweep: one that is running, or a completed one while the power application is on
// and still in one of the two sweeping analyses.
bool IsMeasLogPossible() {
    const bool sweeps = pwrAnalysisMode == ePwrAnls::gainPhase || pwrAnalysisMode == ePwrAnls::psrr;
    return pwrSweepIsRunning || (pwrState && sweeps && pwrSweepCompleted);
}

void AdjFuncOp(cCtrl& control) {
    cEnumCtrl<eFiltType>& op = funcOp[control.Unit()];
    switch (control.Unit()) {
        case 0:
            // Each pass begins with all operators, so that a forbidden one comes back as soon as
            // its condition is gone.
            op.AllowAll();
            if (!IsMeasLogPossible()) op.Forbid(measLog);
            if (pwrAnalysisMode != ePwrAnls::efficiency) op.Forbid(powerMultiply);
            if (!PlatformProfile().HasDigitalChannels())
                for (const eFiltType chart : busCharts) op.Forbid(chart);
            break;
        case 1:
            // Function 2 only combines two channels. Function 1 can then apply an operator of one
            // source to the result, for example the FFT of ch1 - ch2.
            op.AllowOnly({add, subtract, multiply});
            break;
        default:
            op.AllowOnly({control.Unit() == 2 ? subtract : multiply});
    }
}

void AdjFuncSrc1(cCtrl& control) {
    constexpr cSet<eFiltType> ofOneSource{differentiate,   integrate,        fft,         squareRoot, square,  absolute,
                                          commonLogarithm, naturalLogarithm, exponential, tenToThe,   lowPass, highPass,
                                          linear,          magnify};
    const int unit = control.Unit();
    cSourceSet sources = kAnalogSources;
    // Replaces the analog sources and doesn't add to them: a bus chart has no use for a channel.
    if (busCharts.IsMember(funcOp[unit])) sources = kDigitalBuses;
    // Only function 1 gets f2, and only with an operator of one source. For unit 1 it would mean a
    // function that computes with itself.
    if (unit == 0 && ofOneSource.IsMember(funcOp[0])) sources.Add(eChanId::f2);
    funcSrc1[unit].AllowOnly(Available(sources));
}

void AdjFuncSrc2(cCtrl& control) {
    const int unit = control.Unit();
    const eFiltType op = funcOp[unit];
    // A trend uses the second source only if its measurement takes two. Otherwise the set is
    // empty, which funcSrc2 permits by mayBeEmpty.
    const bool isUsed = kTwoOperands.IsMember(op) || (trends.IsMember(op) && TakesTwoSources(funcMeasTrend[unit]));
    funcSrc2[unit].AllowOnly(isUsed ? Available(kAnalogSources) : cSourceSet{});
}

// Serves the operator and both sources. A change in function 2 matters only while function 1
// computes with it, and then it is function 1 whose scale is found anew.
void EffFuncOp(cCtrl& control) {
    const int unit = control.Unit();
    if (!IsInstalled(control) || (unit == 1 && funcSrc1[0] != eChanId::f2)) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    DvrChanges().Of(eChanId::f1).Mark(eChange::computation);
    // The scale and the offset of function 1 depend on controls of their own unit, so a change in
    // function 2 reaches them only through this mark.
    if (unit == 1) MarkCtrlList({{&funcScale, 0}, {&funcOffset, 0}});
    funcInstall[1].Mark();
    // A recalled setup brings its own scale and cutoff, which the lines below would open again.
    if (CtrlSys().recalling) return;
    LeaveScaleOpen(0);
    // A new source keeps the cutoff; only a new operator opens it, and not if a cutoff was set
    // along with it.
    if (&control == &funcOp[0] && !funcLowPassBw[0].WasSet() && !funcHighPassBw[0].WasSet()) LeaveCutoffOpen(0);
    // Span and center follow the record again, even if somebody had chosen them for the operator
    // before.
    funcLockFreq[0].Set(eState::on);
}

// --- How it is shown

void AdjFuncScale(cCtrl& control) {
    if (!IsInstalled(control)) return;
    const int unit = control.Unit();
    cF64Ctrl& scale = funcScale[unit];
    // Comes first because it may end the open choice, and the next test asks for that.
    NoteScaleSet(scale);
    const tFunctionScales scales = ScalesOf(unit);
    // New limits are also new bounds for the computation that is to choose, so the analyzer has to
    // get them.
    if (scale.GetLimits() != scales.scale && IsScaleOpen(unit)) funcInstall[unit].Mark();
    scale.SetLimits(scales.scale);
    // Function 2 has no scale to set on the screen: it is held at the largest one its operands
    // give.
    if (unit != 0) scale.Pin(scales.scale.max);
    // New limits alone end here. What follows is for a new unit, which the offset, the setup and
    // the marker sources have to take over.
    if (scale.Format() == scales.perDivision) return;
    scale.SetFormat(scales.perDivision);
    funcOffset[unit].Mark();
    MarkCtrlList({{&funcInstall, unit}, &marker1Src, &marker2Src, &marker1DigSrc});
}

void EffFuncScale(cCtrl& control) {
    // Whoever sets the scale or the offset wants to see that trace in front. A computation that
    // takes over its choice must not change the drawing order.
    if (control.Unit() == 0 && !IsTakingOver()) BringChanToFront(eChanId::f1, bool(funcOn[0]));
}

void AdjFuncRange(cCtrl& control) {
    const int unit = control.Unit();
    // Derived and never set directly: 0.5 V per division give 4 V. The format is that of the
    // offset, since a range isn't per division.
    funcRange[unit].Pin(screenDivisions * funcScale[unit]);
    funcRange[unit].SetFormat(funcOffset[unit].Format());
}

void AdjFuncOffset(cCtrl& control) {
    if (!IsInstalled(control)) return;
    const int unit = control.Unit();
    cF64Ctrl& offset = funcOffset[unit];
    NoteScaleSet(offset);
    const tFunctionScales scales = ScalesOf(unit);
    Limits limits = scales.offset;
    // At 1 V per division the step is 0.05 V, in zoom mode 0.1 V. At very small scales the
    // resolution takes its place, so that a step never gets lost.
    limits.step = std::max(0.05 * funcScale[unit] * (zoomMode ? 2 : 1), limits.resolution);  // as a channel moves
    offset.SetLimits(limits);
    if (unit != 0) offset.Pin(scales.Middle());
    offset.SetFormat(scales.unit);
    // The range depends only on funcScale, so the unit is handed to it here as well.
    funcRange[unit].SetFormat(scales.unit);
}

// --- The analyzer learns it

tMathSetup SetupOf(int unit) {
    // Function 1 is computed for what the screen shows, its scale and offset. Function 2 isn't
    // shown and takes range and middle from its operands.
    const tFunctionScales scales = ScalesOf(unit);
    tMathSetup setup;
    setup.op = funcOp[unit];
    setup.source1 = funcSrc1[unit];
    setup.source2 = funcSrc2[unit];
    setup.range = unit == 0 ? screenDivisions * funcScale[0] : scales.Range();
    setup.reference = unit == 0 ? funcOffset[0].Get() : scales.Middle();
    setup.unit = scales.unit;
    // With one of these true the analyzer chooses for itself, within the bounds set below, and the
    // choice comes back through TakeOverChoice.
    setup.chooseScale = IsScaleOpen(unit);
    setup.chooseCutoff = IsCutoffOpen(unit);
    // Limits are per division and the analyzer works with the whole screen, hence the factor of 8.
    setup.ranges = {screenDivisions * scales.scale.min, screenDivisions * scales.scale.max};
    setup.references = {scales.offset.min, scales.offset.max};
    // Those of the low pass serve both filters, because IniFuncBw gives both controls the same
    // reach.
    const Limits& cutoffs = funcLowPassBw[unit].GetLimits();
    setup.cutoffs = {cutoffs.min, cutoffs.max};
    setup.fftWindow = funcFftWindow[unit];
    setup.fftVertical = funcFftVertType[unit];
    setup.lowPassCutoff = funcLowPassBw[unit];
    setup.highPassCutoff = funcHighPassBw[unit];
    setup.gain = funcLinearGain[unit];
    setup.offset = funcLinearOffset[unit];
    setup.offsetCorrection = funcOffsetCorrect[unit];
    setup.trend = funcMeasTrend[unit];
    setup.logLength = int(funcMlogMaxLength[unit]);
    setup.logPause = funcMlogMinTime[unit];
    setup.busOrigin = funcPlotBusYOrg[unit];
    setup.busIncrement = funcPlotBusYinc[unit];
    setup.busClock = funcPlotBusClock[unit];
    setup.busSlope = funcPlotBusSlope[unit];
    return setup;
}

void EffFuncInstall(cCtrl& control) {
    // Remembers which functions the analyzer has, so that one that goes out of use is taken away
    // once and not at each later mark.
    static bool installed[2] = {};
    const int unit = control.Unit();
    if (!IsInstalled(control) || IsTakingOver()) return;
    const bool isInUse = IsInUse(unit);
    // For an unused function the exchange returns what was installed: true the first time, which
    // goes on to the clearing below, and false from then on, which ends here.
    if (!isInUse && !std::exchange(installed[unit], isInUse)) return;
    installed[unit] = isInUse;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    DvrChanges().Of(eChanId::f1).Mark(eChange::computation);
    if (isInUse) {
        MathAnalyzerResults().Forget(SourceOf(control));
    } else {
        MathAnalyzerResults().Clear(SourceOf(control));
        funcErrorMsg[unit].Set(eMathErrorMsg::none, quiet);
    }
    // An empty setup takes the function out of the analyzer.
    Analyzer().SetupMathFunction(SourceOf(control), isInUse ? SetupOf(unit) : tMathSetup{});
}

// --- Its horizontal axis

void Follow(cDvrXAxis& axis, const cDvrXAxis& timebase) {
    // An axis that showed a spectrum must leave the frequency mode, and Apply comes after all
    // values are in place.
    axis.SetFrequency(false);
    axis.SetTimePerDiv(timebase.TimePerDiv());
    axis.SetFullScale(timebase.FullScale());
    axis.SetDelay(timebase.Delay());
    axis.SetReference(timebase.Reference());
    axis.Apply();
}

// The axis takes a spectrum in terms of time: the span becomes the full scale and the center the
// delay, with the reference in the middle. From 0 to 100 kHz that is a full scale of 100 kHz and a
// delay of 50 kHz.
void SetFrequencies(cDvrXAxis& axis, double start, double stop) {
    axis.SetFrequency(true);
    axis.SetTimePerDiv((stop - start) / cDvrXAxis::kDivisions);
    axis.SetFullScale(stop - start);
    axis.SetDelay((start + stop) / 2);
    axis.SetReference(0.5);
    axis.Apply();
}

// The zoom window shows the same part of a spectrum as of the record.
void EffFuncConfigX(cCtrl& control) {
    if (!IsInstalled(control) || IsTakingOver()) return;
    const int unit = control.Unit();
    const eChanId function = SourceOf(control);
    cDvrXAxis& main = TimeDriver().GetSourceDriver(function, eWindow::main);
    cDvrXAxis& zoom = TimeDriver().GetSourceDriver(function, eWindow::zoom);
    const cDvrXAxis &mainTime = TimeDriver().Main(), &zoomTime = TimeDriver().Zoom();
    HaltSigPath();
    if (funcOp[unit] != fft) {
        Follow(main, mainTime);
        Follow(zoom, zoomTime);
        return;
    }
    // The controls hold center and span, the axis needs edges: a center of 50 kHz with a span of
    // 100 kHz starts at 0 Hz.
    const double span = funcFftSpan[unit], start = funcFftCenter[unit] - span / 2;
    SetFrequencies(main, start, start + span);
    // Maps a place in the main window to the same fraction of the span. A zoom edge a quarter of
    // the way in lands at 25 kHz if the spectrum goes from 0 to 100 kHz.
    const auto place = [&](double time) { return start + span * (time - mainTime.LeftEdge()) / mainTime.FullScale(); };
    SetFrequencies(zoom, place(zoomTime.LeftEdge()), place(zoomTime.RightEdge()));
}

void EffFuncPreset(cCtrl& control) {
    if (CtrlSys().recalling || !IsInstalled(control)) return;
    EndAcquisition();  // it may still have the signal from before
    LeaveScaleOpen(control.Unit());
    funcLockFreq[control.Unit()].Set(eState::on);
}

}  // namespace

void RclFuncGroup(Group group) {
    if (group != Group::func1) return;
    if (funcOp[0].Requested() == measLog) funcOn[0].Set(eState::off, quiet);  // setups hold no log
    // Only the default setup leaves the scale open. Any other brings one, which NoteScaleSet takes
    // as given.
    if (!CtrlSys().recallingDefault) return;
    LeaveScaleOpen(0);
    funcSel.SetToDefault();
}

// clang-format off
PerFunction<cEnumCtrl<eState>> funcOn({
    .group = Group::func1, .index = 0, .name = "func#On", .label = "Function # On", .dependsOn = {&timeMode},
    .adjustLimits = AdjFuncOn, .onChange = EffFuncOn,
});
PerFunction<cEnumCtrl<eFiltType>> funcOp({
    .group = Group::func1, .index = 1, .name = "func#Op", .label = "Function # Operator",
    .offersAllowed = true,
    .dependsOn = {&pwrState, &pwrSweepIsRunning, &pwrSweepCompleted, &pwrAnalysisMode, &menu},
    .adjustLimits = AdjFuncOp, .onChange = EffFuncOp,
});
PerFunction<cEnumCtrl<eChanId>> funcSrc1({
    .group = Group::func1, .index = 2, .name = "func#Src1", .label = "Function # Source 1", .initial = eChanId::ch1,
    .offersAllowed = true,
    .dependsOn = {&funcOp},
    .adjustLimits = AdjFuncSrc1, .onChange = EffFuncOp,
});
PerFunction<cEnumCtrl<eChanId>> funcSrc2({
    .group = Group::func1, .index = 3, .name = "func#Src2", .label = "Function # Source 2", .initial = eChanId::ch2,
    .mayBeEmpty = true, .offersAllowed = true, .dependsOn = {&funcOp, &funcMeasTrend},
    .adjustLimits = AdjFuncSrc2, .onChange = EffFuncOp,
});
PerFunction<cF64Ctrl> funcScale({
    .group = Group::func1, .index = 4, .name = "func#Scale", .label = "Function # Scale",
    .initial = 1.0, .limits = computed, .digits = 3, .format = voltsPerDivision,
    .dependsOn = {&funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcAutoscaleDone, &funcMeasTrend, &funcFftVertType,
                  &funcPlotBusYinc, &funcPlotBusYUnits, &mainScale, &digitalBus1BitState, &digitalBus2BitState},
    .adjustLimits = AdjFuncScale, .onChange = EffFuncScale,
});
PerFunction<cF64Ctrl> funcOffset({
    .group = Group::func1, .index = 5, .name = "func#Offset", .label = "Function # Offset",
    .limits = computed, .digits = 6, .format = volts,
    .dependsOn = {&funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcScale, &funcAutoscaleDone, &funcMeasTrend,
                  &funcPlotBusYUnits, &configTimeMode, {&chanOffset, everyUnit}, &mainScale, &zoomMode},
    .adjustLimits = AdjFuncOffset, .onChange = EffFuncScale,
});
PerFunction<cF64Ctrl> funcRange({
    .group = Group::func1, .index = 28, .name = "func#Range", .label = "Function # Range",
    .initial = 8.0, .limits = computed, .digits = 3, .format = volts,
    .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&funcScale},
    .adjustLimits = AdjFuncRange,
});
PerFunction<cEnumCtrl<eState>> funcVernier({
    .group = Group::func1, .index = 31, .name = "func#Vernier", .label = "Function # Vernier",
});
PerFunction<cStringCtrl> funcLabel({
    .group = Group::func1, .index = 27, .name = "func#Label", .label = "Function # Label",
    .initial = {"F1", "F2", "F3", "F4"},
    .characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_~!#-+:./\\ ", .length = 11,
});

// A setting that SetupOf reads has to be in this list, or its change wouldn't reach the analyzer.
// Clamps and probe factors are there for every channel, whichever the source is.
PerFunction<cMntCtrl> funcInstall({
    .group = Group::func1, .index = 6, .name = "func#Install", .label = "Function # Install",
    .dependsOn = {&pwrState, &funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcScale, &funcOffset, &funcPreset, &funcFftWindow,
                  &funcFftSpan, &funcFftCenter, &funcFftVertType, &funcLowPassBw, &funcHighPassBw, &funcLinearGain,
                  &funcLinearOffset, &funcMeasTrend, &funcOffsetCorrect, &funcMlogMaxLength, &funcMlogMinTime,
                  &funcPlotBusYOrg, &funcPlotBusYinc, &funcPlotBusClock, &funcPlotBusSlope,
                  {&chanPClampVolt, everyUnit}, {&chanNClampVolt, everyUnit}, {&chanProbeAtten, everyUnit},
                  {&chanTesselClampState, everyUnit}},
    .onChange = EffFuncInstall,
});
// Span and center aren't listed: they get here by way of funcInstall, which depends on both.
PerFunction<cMntCtrl> funcConfigX({
    .group = Group::func1, .index = 32, .name = "func#ConfigX", .label = "Function # Config X",
    .dependsOn = {&configTimeMode, &calcMain, &calcDlyd, &funcInstall},
    .onChange = EffFuncConfigX,
});
PerFunction<cMntCtrl> funcPreset({
    .group = Group::func1, .index = 30, .name = "func#Preset", .label = "Function # Preset",
    .onChange = EffFuncPreset,
});
PerFunction<cMntCtrl> funcAutoscaleDone({
    .group = Group::func1, .index = 12, .name = "func#AutoscaleDone", .label = "Function # Autoscale Done",
});
PerFunction<cEnumCtrl<eMathErrorMsg>> funcErrorMsg({
    .group = Group::func1, .index = 33, .name = "func#ErrorMsg", .label = "Function # Error Message",
    .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
