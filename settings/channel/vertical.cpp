// Scale, offset and input of the channels.
#include <cmath>

#include "controls/engine.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/setup/horizontal_axis.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_input.h"
#include "settings/channel/probe_calibration_file.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/drawing_order.h"
#include "settings/label_characters.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/signal_names.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/inversion.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// Works out what each channel's scale, offset, position, coupling, impedance and units may be, and
// carries accepted values to the front end's record. In the definitions at the end, adjustLimits
// names the function that sets a setting's limits or choices, onChange the one that acts on a new
// value, and dependsOn the settings it is worked out from. Scale comes first, offset is limited
// and converted by it, position is computed from both, and chanYScale gathers the lot into one
// hardware call. Two pieces of state are shared: the scale that each offset belongs to, and the
// set of overloaded channels.
constexpr double screenDivisions = 8;
constexpr double xAxisStretch = 1.6;                        // the reach of channel 1 in XY mode, where it goes across
constexpr double scaleResolution = 1e-5, scaleStep = 1e-3;  // volts a division
constexpr int offsetDigits = 6;

// Kept beside chanScale because that already holds the new value when EffChanScale runs, and
// MoveOffset needs the old one too. RescaleOffset multiplies it as well. The 1 matches the initial
// value of chanScale.
double gScaleOfOffset[4] = {1, 1, 1, 1};  // which each offset was set or converted for

bool IsFiftyOhm(int unit) {
    return chanImpedance[unit] == eImpedance::fiftyOhm;
}

// --- Scale

void AdjChanScale(cCtrl& control) {
    cF64Ctrl& scale = chanScale[control.Unit()];
    const double attenuation = chanProbeAtten[control.Unit()];
    // Only resolution and step take this rounded factor; the limits use the exact attenuation.
    const double factor = RoundToResolution(attenuation, 0, 2);
    tRange range = PlatformProfile().VoltsPerDivision(IsFiftyOhm(control.Unit()));
    // EffChanYScale widens the range of this channel by 1.6, so the largest scale is divided by
    // that first: 5 V a division gives 3.125, which is then brought to a step of the table.
    if (IsXAxis(control)) range.max = TableStep(TableStepAtOrAbove(range.max / xAxisStretch) + 1);
    // Equal limits leave the blanking input a single scale, the largest one.
    if (IsBlankingInput(control)) range.min = range.max;

    // With a 10:1 probe the resolution becomes 1e-5 * 10 = 0.1 mV and the step 1e-3 * 10 = 10 mV a
    // division.
    const double resolution = scaleResolution * factor;
    // The profile's range holds at the input, the setting at the probe's tip: 1 mV to 5 V a
    // division at the input reads 10 mV to 50 V with a 10:1 probe.
    scale.SetLimits({RoundToResolution(range.min * attenuation, resolution, scale.Digits()),
                     RoundToResolution(range.max * attenuation, resolution, scale.Digits()), resolution,
                     scaleStep * factor});
    scale.SetFormat({chanUnits[control.Unit()].Get(), 0, eBaseUnits::division, -1});
}

// Ground stays where it is on the screen. When it lies outside, the edge that is nearer to it keeps its voltage.
double OffsetAboutGround(double offset, double before, double after) {
    // The offset is the voltage at the centre, so ground is on the screen while the offset is at
    // most four divisions, either way.
    const double half = screenDivisions / 2;
    // An offset of 3 V at 1 V a division becomes 6 V at 2 V a division: ground stays three
    // divisions below the centre. The old scale is a divisor and must not be zero.
    if (std::abs(offset) <= half * before) return offset * after / before;
    // An offset of 10 V at 1 V a division puts the lower edge at 6 V. At 2 V a division the offset
    // becomes 10 + 4 * 1 = 14 V, and the lower edge is still 14 - 8 = 6 V.
    return offset + (offset > 0 ? 1 : -1) * half * (after - before);
}

// Converts the offset from the remembered scale to the present one, then remembers the present
// one.
void MoveOffset(int unit) {
    const double before = gScaleOfOffset[unit], after = chanScale[unit];
    // The remembered scale stays untouched here, so small changes in a row add up until together
    // they exceed the resolution.
    if (std::abs(after - before) <= chanScale[unit].GetLimits().resolution) return;  // it was rounded, no more
    if (expandMode == eExpandMode::ground)
        chanOffset[unit].Convert([&](double offset) { return OffsetAboutGround(offset, before, after); });
    // This is noted in the other expand mode too. Otherwise the first change after a switch to
    // ground would convert the offset from a scale long gone.
    gScaleOfOffset[unit] = after;
}

void EffChanScale(cCtrl& control) {
    InputToChange(control, eChange::scale);
    // In XY mode the scale of channel 4 is forced and its offset pinned to 0, so there is nothing
    // to convert. The remembered scale stays that from before.
    if (!IsBlankingInput(control)) MoveOffset(control.Unit());
    BringChanToFront(SourceOf(control), bool(chanOn[control.Unit()]));
    MarkFunctionOf(SourceOf(control));
}

// The range is the height of the whole screen and follows the scale: 1 V a division gives 8 V.
// EffChanYScale hands it to the front end.
void AdjChanRange(cCtrl& control) {
    cF64Ctrl& range = chanRange[control.Unit()];
    const cF64Ctrl& scale = chanScale[control.Unit()];
    range.SetLimits(scale.GetLimits());
    range.Pin(screenDivisions * scale);
    range.SetFormat(UnitOf(control));
}

// --- Offset and position

double OffsetAttenuation(int unit) {
    // The factor between an offset at the probe's tip and one at the input. MostChanOffset
    // multiplies by it and AdjChanOffset divides by it again, so both must take it from here and
    // not from chanProbeAtten, which differs for a unity gain probe.
    return chanProbeId[unit] == eProbeId::unityGain ? 1 : chanProbeAtten[unit].Get();
}

void AdjChanOffset(cCtrl& control) {
    const int unit = control.Unit();
    cF64Ctrl& offset = chanOffset[unit];
    offset.SetFormat(UnitOf(control));
    // chanTekOffset copies its limits from this offset but has only chanUnits in its dependsOn, so
    // it must be marked by hand. That comes before the early return, which would otherwise skip
    // it.
    chanTekOffset[unit].Mark();
    if (IsBlankingInput(control)) return offset.Pin(0);

    // The reach is the largest offset before attenuation, and it is multiplied by the attenuation
    // again for the limits.
    const double attenuation = OffsetAttenuation(unit), reach = MostChanOffset(unit, chanScale[unit]) / attenuation;
    ChanFrontEnd(SourceOf(control)).mOffsetAtTip = chanProbeId[unit] != eProbeId::unityGain;
    // Without an offset from the probe, the resolution leaves six digits at full reach: 50 V has
    // the decade exponent 1, which gives 10^(1 - 6 + 1) = 0.0001 V. HasProbeOffset is asked first
    // because the probe's offset is optional and is dereferenced here.
    const double finest =
        HasProbeOffset(unit) ? ProbeOf(control).offset->resolution : Pow10(DecadeExponentOf(reach) - offsetDigits + 1);
    const double resolution = finest * NearestTableStepOfDouble(attenuation);  // so that round volts stay round
    const double most = RoundToResolution(reach * attenuation, resolution, offsetDigits);
    // A twentieth of a division, or a tenth in zoom mode: 0.05 V or 0.1 V at 1 V a division. The
    // loop below doubles it until it is no finer than the resolution, which ends only because the
    // scale is above zero.
    double step = 0.05 * chanScale[unit] * (zoomMode ? 2 : 1);
    while (step < resolution) step *= 2;
    offset.SetLimits({-most, most, resolution, step});
}

void EffChanOffset(cCtrl& control) {
    InputToChange(control, eChange::scale).mOffset = chanOffset[control.Unit()];
    BringChanToFront(SourceOf(control), bool(chanOn[control.Unit()]));
    MarkFunctionOf(SourceOf(control));
}

// Where ground lies, in divisions above the centre: the offset in another form.
void AdjChanPosition(cCtrl& control) {
    const int unit = control.Unit();
    cF64Ctrl& position = chanPosition[unit];
    // Four divisions either way, or 4 * 1.6 = 6.4 for the channel that goes across in XY mode.
    const double edge = screenDivisions / 2 * (IsXAxis(control) ? xAxisStretch : 1);
    position.SetRange(-edge, edge);
    // The sign turns because a positive offset moves ground down: 2 V at 0.5 V a division puts it
    // at -4, the lower edge. The range is set before the request, so that the request meets the
    // limits of the present mode.
    position.Request(-chanOffset[unit] / chanScale[unit]);
    // chanTekPosition has no dependsOn at all; without this mark it would not learn of new limits.
    chanTekPosition[unit].Mark();
}

void AdjChanTekOffset(cCtrl& control) {
    chanTekOffset[control.Unit()].SetLimits(chanOffset[control.Unit()].GetLimits());
    chanTekOffset[control.Unit()].SetFormat(UnitOf(control));
}
void AdjChanTekPosition(cCtrl& control) {
    chanTekPosition[control.Unit()].SetLimits(chanPosition[control.Unit()].GetLimits());
}

// Impedance, gain, offset and levels in the hardware, once for all that changed.
void EffChanYScale(cCtrl& control) {
    const int unit = control.Unit();
    tChanFrontEnd& input = InputToChange(control, eChange::scale);
    // A range of 8 V is passed on as 12.8 V for the channel that goes across.
    input.mRange = chanRange[unit] * (IsXAxis(control) ? xAxisStretch : 1);
    // In XY mode the X markers read along channel 1, so they depend on its scale.
    if (IsXAxis(control)) MarkCtrlList({&marker1X, &marker2X});
    const std::optional<tProbeOffset> probe = ProbeOf(control).offset;
    // A probe that brings offset data counts as used even in a differential mode; whether the
    // offset goes through it is told separately by mProbeOffsetFollows. Without such data all the
    // values are zero, so that none remain from an earlier probe.
    input.mProbeOffsetUsed = probe.has_value();
    input.mProbeOffset = probe ? probe->b0 : 0;
    input.mProbeOffsetGain = probe ? probe->b1 : 0;
    input.mProbeOffsetFollows = HasProbeOffset(unit);
    // The call comes after the fields above because it is given the whole record.
    SetChanYScale(input);
    if (dvmSrc == SourceOf(control)) dvmReset.Set();
}

// --- Input

void AdjChanOn(cCtrl& control) {
    cEnumCtrl<eState>& state = chanOn[control.Unit()];
    // Everything is allowed again first, so that a ban from XY mode does not outlast it.
    state.AllowAll();
    // XY mode needs channels 1 and 2, which cannot be turned off, and keeps 3 and 4 from being
    // turned on.
    if (timeMode == eTimeMode::xy) state.Forbid(control.Unit() < 2 ? eState::off : eState::on);
}

void EffChanOn(cCtrl& control) {
    const bool on = bool(chanOn[control.Unit()]);
    InputToChange(control, eChange::sources);
    SignalSources().displayed.Put(SourceOf(control), on);
    BringChanToFront(SourceOf(control), on);
}

// Overload protection outranks the probe: while chanProtect is on, the probe's demand for 50 ohm
// does not count. Coupling and impedance both ask here, so they agree about it.
bool NeedsFiftyOhm(const cCtrl& control) {
    return ProbeOf(control).impedance == eImpedance::fiftyOhm && !chanProtect[control.Unit()];
}

void AdjChanCoupling(cCtrl& control) {
    chanCoupling[control.Unit()].AllowAll();
    // AdjChanImpedance forbids 50 ohm unless the coupling is DC. A probe that needs 50 ohm cannot
    // give way, so the coupling does.
    if (IsBlankingInput(control) || NeedsFiftyOhm(control)) chanCoupling[control.Unit()].AllowOnly({eCoupling::dc});
}

// Another signal comes through from now on. What a running instrument has of the old one is no answer any more.
tChanFrontEnd& SignalToChange(const cCtrl& control) {
    tChanFrontEnd& input = InputToChange(control, eChange::input);
    // A new record is ordered only while the acquisition runs and this channel is a source that is
    // on; a stopped instrument keeps what it has.
    if (IsAcqRunning() && IsSourceOn(SourceOf(control))) OrderRecord();
    return input;
}

void EffChanCoupling(cCtrl& control) {
    tChanFrontEnd& input = SignalToChange(control);
    input.mCoupling = chanCoupling[control.Unit()];
    SetChanCoupling(input);
}

void IniChanImpedance(cCtrl& control) {
    // This narrows what is offered, once. AdjChanImpedance also forbids 50 ohm on such a model,
    // because its AllowAll would let it in again.
    if (!PlatformProfile().HasFiftyOhm()) chanImpedance[control.Unit()].OfferOnly({eImpedance::oneMegohm});
}

// 50 ohm would load a signal that only its alternating part may pass, and burn after too much voltage. A probe knows
// what it needs.
void AdjChanImpedance(cCtrl& control) {
    cEnumCtrl<eImpedance>& impedance = chanImpedance[control.Unit()];
    // The probe's demand returns before the lock and the coupling are looked at, so neither can
    // overrule it. Overload can, through NeedsFiftyOhm.
    if (NeedsFiftyOhm(control)) return impedance.AllowOnly({eImpedance::fiftyOhm});
    impedance.AllowAll();
    if (!PlatformProfile().HasFiftyOhm() || ProbeOf(control).impedance == eImpedance::oneMegohm)
        impedance.Forbid(eImpedance::fiftyOhm);
    // Each of these is reason enough alone. After an overload 50 ohm stays forbidden until
    // chanClearOverload turns the protection off.
    if (chanCoupling[control.Unit()] != eCoupling::dc || chanProtect[control.Unit()] || fiftyOhmImpedLock)
        impedance.Forbid(eImpedance::fiftyOhm);
}

void EffChanImpedance(cCtrl& control) {
    // Unlike coupling and bandwidth limit, this makes no hardware call of its own. chanYScale
    // depends on chanImpedance, and its SetChanYScale gets the record.
    SignalToChange(control).mImpedance = chanImpedance[control.Unit()];
    MarkFunctionOf(SourceOf(control));
}

void AdjChanBwLimit(cCtrl& control) {
    const eProbeId probe = chanProbeId[control.Unit()];
    chanBwLimit[control.Unit()].AllowAll();
    // With any of these current probes the limit cannot be turned off.
    if (probe == eProbeId::currentFirst || probe == eProbeId::currentSecond || probe == eProbeId::current)
        chanBwLimit[control.Unit()].AllowOnly({eBwLimit::on});
}

void EffChanBwLimit(cCtrl& control) {
    tChanFrontEnd& input = SignalToChange(control);
    input.mBwLimit = chanBwLimit[control.Unit()];
    SetChanBwLimit(input);
}

// The trigger stays at the same point of the signal: its levels change sign with the trace.
void EffChanInvert(cCtrl& control) {
    const int unit = control.Unit();
    tChanFrontEnd& input = InputToChange(control, eChange::input);
    input.mInvert = bool(chanInvert[unit]);
    // The steps below turn signs, so running them twice for one change would undo them. The record
    // above gets the present state in any case.
    if (chanInvert[unit].Previous() == chanInvert[unit]) return;
    ForgetValuesOf(SourceOf(control));
    InvertAcquiredScale(SourceOf(control));
    trigConfig.Mark();
    // Slopes, cursors and levels are settings themselves, and a recalled setup brings them as they
    // were saved with its inversion. Turning them here would spoil them.
    if (CtrlSys().recalling) return;
    InvertSourceSlopes(SourceOf(control), bool(chanInvert[unit]));
    KeepCursorsOn(SourceOf(control), -1);
    chanTrigLevel[unit].Rescale(-1);
    // A high or low level that was set together with the inversion is already meant for the
    // inverted trace, so the pair is left alone.
    if (chanTrigLevelHigh[unit].WasSet() || chanTrigLevelLow[unit].WasSet()) return;
    // Both are read before either is converted, because the negated levels change places: low 1 V
    // and high 3 V become low -3 V and high -1 V.
    const double high = chanTrigLevelHigh[unit].Requested(), low = chanTrigLevelLow[unit].Requested();
    chanTrigLevelHigh[unit].Convert([&](double) { return -low; });
    chanTrigLevelLow[unit].Convert([&](double) { return -high; });
}

void EffChanUnits(cCtrl& control) {
    InputToChange(control, eChange::label);
    tSigSource* source = GetSigSourceRecord(SourceOf(control));
    // There may be no record for the source, and values are forgotten only when the unit really
    // differs, so a repeated call costs none.
    if (source && source->yUnit != UnitOf(control)) {
        source->yUnit = UnitOf(control);
        ForgetValuesOf(SourceOf(control));
    }
    MarkFunctionOf(SourceOf(control));
}

void EffChanSkew(cCtrl& control) {
    InputToChange(control, eChange::skew);
    DvrChanges().acquisition.Mark(eChange::skew);
    TimeDriver().SetChannelSkew(SourceOf(control), chanSkew[control.Unit()]);
}

void AdjChanLabel(cCtrl& control) {
    chanLabel[control.Unit()].SetSubstitute(GetSerialSignalName(SourceOf(control)));
}

void EffChanLabel(cCtrl& control) {
    DvrChanges().Of(SourceOf(control)).Mark(eChange::label);
}

// --- Too much voltage. The hardware has left 50 ohm by itself already.

cSharedSourceSet& Overloaded() {
    // A static inside the function is built at the first call, so it does not depend on the order
    // in which other files set up their globals.
    static cSharedSourceSet channels;
    return channels;
}

void EffChanOverload(cCtrl& control) {
    chanImpedance[control.Unit()].Set(eImpedance::oneMegohm, quiet);
    // From here on NeedsFiftyOhm is false and AdjChanImpedance forbids 50 ohm, so not even a probe
    // that wants it can bring it back.
    chanProtect[control.Unit()].Set(eState::on);
    Overloaded().Put(SourceOf(control), true);
    // The events of the channels must be numbered in a row: channel 3 has unit 2 and sends
    // overload + 2.
    hooks::remoteEvent(Happening::overload + control.Unit());
    hooks::openDialog(eDialog::overload);
}

void EffChanClearOverload(cCtrl& control) {
    // This does not set 50 ohm again. It only lifts the ban, and a probe that needs 50 ohm then
    // gets it from AdjChanImpedance.
    chanProtect[control.Unit()].Set(eState::off);
    Overloaded().Put(SourceOf(control), false);
    // All channels share one dialog, so it closes when the last of them has been cleared.
    if (Overloaded().Get().IsEmpty()) hooks::closeDialog(eDialog::overload);
}

}  // namespace

// Units count from 0, so this is channel 1. The external input has a unit below 0 and is never
// taken for it.
bool IsXAxis(const cCtrl& control) {
    return timeMode == eTimeMode::xy && control.Unit() == 0;
}
bool IsBlankingInput(const cCtrl& control) {
    return timeMode == eTimeMode::xy && control.Unit() == 3;
}

double MostChanOffset(int unit, double scale) {
    const double attenuation = OffsetAttenuation(unit);
    if (HasProbeOffset(unit)) {
        const tProbeOffset probe = *ProbeMgr().Probe(unit).offset;
        // The probe's offset is b0 + b1 * volts and may reach 1 in size. With b0 = 0.1 and b1 =
        // -0.05 this gives 0.9 / 0.05 = 18 V, or 180 V at an attenuation of 10. The scale plays no
        // part, and b1 must not be zero.
        return (1 - std::abs(probe.b0)) / std::abs(probe.b1) * attenuation;
    }
    // The profile is asked in terms of the input: 10 V a division behind a 10:1 probe is 1 V
    // there, and the answer is multiplied back to the tip.
    return PlatformProfile().MaxOffset(scale / attenuation, IsFiftyOhm(unit)) * attenuation;
}

// The external input has a setting of its own and must be told apart first, as a negative unit
// would reach outside the channels' list.
tUnit UnitOf(const cCtrl& control) {
    return control.Unit() < 0 ? chanExtUnits.Get() : chanUnits[control.Unit()].Get();
}

// Three sources in rising rank: volts or amperes by choice, then the probe's own unit, then the
// override of a demonstration. The cast is unchecked, so the control passed in must be a setting
// of eBaseUnits.
void AdjChanUnits(cCtrl& control) {
    const eBaseUnits forced = control.Unit() < 0 ? chanExtUnitsOverride : chanUnitsOverride[control.Unit()];
    cSet<eBaseUnits> units{eBaseUnits::volt, eBaseUnits::ampere};
    if (const auto unit = ProbeOf(control).unit) units = {*unit};
    if (forced != eBaseUnits::blank) units = {forced};
    static_cast<cEnumCtrl<eBaseUnits>&>(control).AllowOnly(units);
}

// Index 0 and 1 are the two math functions. The first may take the second, f2, as its source, so a
// channel that feeds f2 can change the first one too, without being named there.
void MarkFunctionOf(eChanId channel) {
    const auto takes = [&](int function) { return funcSrc1[function] == channel || funcSrc2[function] == channel; };
    if (takes(1)) MarkCtrlList({{&funcScale, 1}, {&funcOffset, 1}});
    if (takes(0) || (funcSrc1[0] == eChanId::f2 && takes(1))) MarkCtrlList({{&funcScale, 0}, {&funcOffset, 0}});
}

cSourceSet OverloadedChannels() {
    return Overloaded().Get();
}

void RclChanGroup(Group group) {
    if (group == Group::chanExt) return;
    ConvertProbeCalText(group - Group::chan1);
    // The set is common to all channels, so it is emptied once, with the group of the first.
    if (group == Group::chan1) Overloaded().Set({});
}

// True when the probe brings offset data and neither differential mode is on. MostChanOffset and
// AdjChanOffset dereference that data on the strength of this answer.
bool HasProbeOffset(int unit) {
    return ProbeMgr().Probe(unit).offset && !chanProbeDiffMode[unit] &&
           chanLcapTevraMode[unit] != eLcapTevraMode::differential;
}

void RescaleOffset(int unit, double scaleFactor, double offsetFactor) {
    // The remembered scale has to grow along with chanScale when a new probe factor changes both.
    // From 1:1 to 10:1 a scale of 1 becomes 10; had the remembered one stayed 1, MoveOffset would
    // convert an offset that is already rescaled.
    if (!CtrlSys().recalling) gScaleOfOffset[unit] *= scaleFactor;
    chanOffset[unit].Rescale(offsetFactor);
}

// clang-format off
PerChannel<cEnumCtrl<eState>> chanOn({
    .group = Group::chan1, .index = 0, .name = "chan#On", .label = "Channel # On",
    .initial = {eState::on, eState::off}, .dependsOn = {&timeMode},
    .adjustLimits = AdjChanOn, .onChange = EffChanOn,
});

// --- Scale and offset. Limits are those without a probe; they follow its attenuation.
PerChannel<cF64Ctrl> chanScale({
    .group = Group::chan1, .index = 10, .name = "chan#Scale", .label = "Channel # Scale",
    .initial = 1, .limits = {0.001, 5, 0.001, 0.001}, .digits = 3, .format = voltsPerDivision,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &autoscale, &configTimeMode, &timeMode},
    .adjustLimits = AdjChanScale, .onChange = EffChanScale,
});
// Value and limits are eight times those of chanScale: 8 for 1, and 0.008 to 40 for 0.001 to 5. It
// is not recalled because it follows from the scale.
PerChannel<cF64Ctrl> chanRange({
    .group = Group::chan1, .index = 9, .name = "chan#Range", .label = "Channel # Range",
    .initial = 8, .limits = {0.008, 40, 0.001, 0.001}, .digits = 3, .format = volts,
    .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&chanScale, &chanUnits},
    .adjustLimits = AdjChanRange,
});
PerChannel<cEnumCtrl<eState>> chanVernier({
    .group = Group::chan1, .index = 8, .name = "chan#Vernier", .label = "Channel # Vernier",
});
// zoomMode is in the list only for the step, which AdjChanOffset doubles there.
PerChannel<cF64Ctrl> chanOffset({
    .group = Group::chan1, .index = 11, .name = "chan#Offset", .label = "Channel # Offset",
    .limits = {-50, 50, 0.001, 0.05}, .digits = 6, .format = volts,
    .dependsOn = {&chanProbeChg, &chanProbeDiffMode, &chanProbeAtten, &chanLcapTevraMode, &chanUnits, &chanImpedance,
                  &chanScale, &autoscale, &configTimeMode, &timeMode, &zoomMode},
    .adjustLimits = AdjChanOffset, .onChange = EffChanOffset,
});
PerChannel<cF64Ctrl> chanPosition({
    .group = Group::chan1, .index = 12, .name = "chan#Position", .label = "Channel # Position",
    .limits = {-4, 4, 0.001, 0.001}, .digits = 6, .format = divisions,
    .attributes = noLimitMessage, .dependsOn = {&chanScale, &chanOffset, &configTimeMode, &timeMode},
    .adjustLimits = AdjChanPosition,
});
PerChannel<cF64Ctrl> chanTekOffset({
    .group = Group::chan1, .index = 32, .name = "chan#TekOffset", .label = "Channel # Tek Offset",
    .limits = {-50, 50, 0.001, 0.05}, .digits = 6, .format = volts, .dependsOn = {&chanUnits},
    .adjustLimits = AdjChanTekOffset,
});
PerChannel<cF64Ctrl> chanTekPosition({
    .group = Group::chan1, .index = 33, .name = "chan#TekPosition", .label = "Channel # Tek Position",
    .limits = {-4, 4, 0.001, 0.001}, .digits = 6, .format = divisions,
    .adjustLimits = AdjChanTekPosition,
});
// It carries no value; its list gathers the settings that bear on the vertical scale in hardware.
// A new setting that EffChanYScale is to heed has to be added to it.
PerChannel<cMntCtrl> chanYScale({
    .group = Group::chan1, .index = 17, .name = "chan#YScale", .label = "Channel # Y Scale",
    .dependsOn = {&chanProbeChg, &chanProbeHead, &chanProbeDiffMode, &chanProbeAtten, &chanBwLimit, &chanCoupling,
                  &chanImpedance, &chanScale, &chanOffset, &chanPosition, &chanInvert, &configTimeMode, &timeMode},
    .onChange = EffChanYScale,
});

// --- Input
PerChannel<cEnumCtrl<eCoupling>> chanCoupling({
    .group = Group::chan1, .index = 14, .name = "chan#Coupling", .label = "Channel # Coupling",
    .initial = eCoupling::dc, .allowed = {eCoupling::dc, eCoupling::ac},
    .dependsOn = {&chanProbeChg, &chanProtect, &timeMode},
    .adjustLimits = AdjChanCoupling, .onChange = EffChanCoupling,
});
// This depends on the coupling, but not the other way round: AdjChanCoupling asks the probe and
// the protection, never the impedance, so the two do not chase each other.
PerChannel<cEnumCtrl<eImpedance>> chanImpedance({
    .group = Group::chan1, .index = 15, .name = "chan#Impedance", .label = "Channel # Impedance",
    .initial = eImpedance::oneMegohm, .allowed = {eImpedance::oneMegohm, eImpedance::fiftyOhm},
    .dependsOn = {&chanProbeChg, &chanProtect, &chanCoupling, &fiftyOhmImpedLock},
    .initialise = IniChanImpedance, .adjustLimits = AdjChanImpedance, .onChange = EffChanImpedance,
});
PerChannel<cEnumCtrl<eBwLimit>> chanBwLimit({
    .group = Group::chan1, .index = 13, .name = "chan#BwLimit", .label = "Channel # BW Limit",
    .initial = eBwLimit::off, .dependsOn = {&chanProbeId},
    .adjustLimits = AdjChanBwLimit, .onChange = EffChanBwLimit,
});
PerChannel<cEnumCtrl<eState>> chanInvert({
    .group = Group::chan1, .index = 16, .name = "chan#Invert", .label = "Channel # Invert",
    .onChange = EffChanInvert,
});
PerChannel<cEnumCtrl<eBaseUnits>> chanUnits({
    .group = Group::chan1, .index = 6, .name = "chan#Units", .label = "Channel # Units",
    .initial = eBaseUnits::volt, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeChg, &chanUnitsOverride},
    .adjustLimits = AdjChanUnits, .onChange = EffChanUnits,
});
PerChannel<cF64Ctrl> chanSkew({
    .group = Group::chan1, .index = 28, .name = "chan#Skew", .label = "Channel # Skew",
    .limits = {-100e-9, 100e-9, 2.5e-12, 2.5e-12}, .digits = 6, .format = seconds, .attributes = factoryDefaultOnly,
    .onChange = EffChanSkew,
});
PerChannel<cStringCtrl> chanLabel({
    .group = Group::chan1, .index = 27, .name = "chan#Label", .label = "Channel # Label",
    .initial = {"1", "2", "3", "4"}, .characters = labelCharacters, .length = labelLength,
    .dependsOn = {&busSignals, &triggerSignals, &trigMode},
    .adjustLimits = AdjChanLabel, .onChange = EffChanLabel,
});

// --- Too much voltage: the input protects itself
PerChannel<cEnumCtrl<eState>> chanProtect({
    .group = Group::chan1, .index = 7, .name = "chan#Protect", .label = "Channel # Protect", .attributes = notRecalled,
});
PerChannel<cMntCtrl> chanOverload({
    .group = Group::chan1, .index = 25, .name = "chan#Overload", .label = "Channel # Overload",
    .onChange = EffChanOverload,
});
PerChannel<cMntCtrl> chanClearOverload({
    .group = Group::chan1, .index = 26, .name = "chan#ClearOverload", .label = "Channel # Clear Overload",
    .onChange = EffChanClearOverload,
});
// clang-format on

}  // namespace orvista::ctrl
