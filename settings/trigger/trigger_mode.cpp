/*
 * Decides which trigger modes can be chosen at present and keeps sweep, filters, coupling, level
 * choice and holdoff in agreement with the mode. The adjusting functions first restore the full
 * choice and then narrow it by mode, run state and model; the change functions pass the result on
 * to the channels, the hardware or a related control. Holdoff exists in seconds and in television
 * fields, and the two controls set each other until they agree within half a step of resolution.
 */
#include "settings/trigger/trigger_mode.h"

#include <algorithm>
#include <cmath>

#include "controls/engine.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// Relies on the serial modes following one another in the order of the buses: bus 1 is the mode
// after serial1.
eTrigMode SerialTrigger(int bus) {
    return eTrigMode(int(eTrigMode::serial1) + bus);
}

// --- Mode and sweep

// Such buses need both channels of a small model, and their comparators with them.
void LeaveOutTakenByBuses(cSet<eTrigMode>& modes) {
    // Only models with two channels and no digital ones run short, and only while decoding is on
    // as a whole.
    if (PlatformProfile().HasDigitalChannels() || PlatformProfile().IsFourChannel() || !serialDecodeMasterState) return;
    int buses = 0;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        buses += serialDecodeState.Get(bus) == eState::on && ProtocolOf(bus).twoLevels;
    // With two such buses on, a type whose busesBeside is 1 is removed; with one it stays.
    for (const auto& [mode, type] : cTriggerTypes::All())
        if (type.busesBeside < buses) modes.Remove(mode);
}

void AdjTrigMode(cCtrl&) {
    cSet<eTrigMode> modes = GetTrigModes();
    // Calibration gets the runt trigger even where the model doesn't have it, and may switch the
    // trigger off. Otherwise off is no choice of the user.
    if (CalState().running)
        modes.Add(eTrigMode::runt);
    else
        modes.Remove(eTrigMode::off);
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        if (serialDecodeMode.Get(bus) == eSerialDecodeMode::off) modes.Remove(SerialTrigger(bus));
    LeaveOutTakenByBuses(modes);
    // Roll and XY replace the whole set, so they have to come after all that adds or removes
    // single modes.
    if (timeMode == eTimeMode::roll) modes = {eTrigMode::off};
    if (timeMode == eTimeMode::xy) modes = {eTrigMode::xy};
    const bool hasChoice = timeMode != eTimeMode::roll && timeMode != eTimeMode::xy;
    trigMode.RefuseWith(hasChoice ? eMessage::notAvailable : eMessage::noTriggerChoice);
    trigMode.AllowOnly(modes);
    trigMode.OfferAllowed();
}

// Television counts its holdoff in fields. The one in seconds comes back afterwards.
void ChangeHoldoff() {
    const bool tv = trigMode == eTrigMode::tv, wasTv = trigMode.Previous() == eTrigMode::tv;
    if (tv && !wasTv) {
        // During a recall trigHoldoff may already hold the television value of the setup, so it
        // must not be copied. A setup that brings no other holdoff gets the default.
        if (!CtrlSys().recalling)
            trigHoldoffBesideTv.Set(trigHoldoff, quiet);
        else if (!trigHoldoffBesideTv.WasSet())
            trigHoldoffBesideTv.SetToDefault();
        // A holdoff that was set together with the mode wins over the one from the fields.
        if (!trigHoldoff.WasSet()) trigHoldoff.Set(HoldoffFromFields(trigHoldoffTvField, tvStd, true));
    } else if (!tv && wasTv && !trigHoldoff.WasSet()) {
        trigHoldoff.Set(trigHoldoffBesideTv);
    }
}

void EffTrigMode(cCtrl&) {
    ChangeHoldoff();
    // The selected bus follows the trigger, except in the decode menu, where the user may be
    // working on another bus.
    if (TriggeringBus() >= 0 && menu != eMenuId::serialDecode) serialBusMuxIndex.Set(eSerialBus(TriggeringBus()));
}

void AdjTrigSweepMode(cCtrl&) {
    trigSweepMode.AllowAll();
    // A single run allows no sweep but normal; the other run modes have the full choice.
    if (runMode == eRunMode::single) trigSweepMode.AllowOnly({eTrigSweepMode::normal});
}

// --- What the trigger path lets through

void AdjTrigHfRej(cCtrl&) {
    trigHfRej.AllowAll();
    // Rejecting low and high frequencies at once is ruled out, so this depends on the coupling
    // too.
    if (trigMode == eTrigMode::tv || trigMode == eTrigMode::xy || trigCoup == eCoupling::lfReject)
        trigHfRej.AllowOnly({eBwLimit::off});
}
void EffTrigHfRej(cCtrl&) {
    for (auto& reject : chanTrigHfRej) reject.Set(trigHfRej);
}

void AdjTrigNRej(cCtrl&) {
    trigNRej.AllowAll();
    if (trigMode == eTrigMode::tv || trigMode == eTrigMode::xy) trigNRej.AllowOnly({eNRejLimit::off});
}
void EffTrigNRej(cCtrl&) {
    for (auto& reject : chanTrigNRej) reject.Set(trigNRej);
}

void AdjTrigCoup(cCtrl&) {
    trigCoup.AllowAll();
    // Television coupling is forbidden first and then allowed alone for its own trigger. The raw
    // mode of that trigger uses DC instead.
    trigCoup.Forbid(eCoupling::tv);
    if (trigMode == eTrigMode::tv) trigCoup.AllowOnly({tvRawMode ? eCoupling::dc : eCoupling::tv});
    if (trigMode == eTrigMode::xy) trigCoup.AllowOnly({eCoupling::dc});
}
void EffTrigCoup(cCtrl&) {
    for (auto& coupling : chanTrigCoup) coupling.Set(trigCoup);
    // The external input may not have every coupling, and it keeps its own while the trigger is
    // television's.
    if (trigMode != eTrigMode::tv && chanExtCoupling.Allows(trigCoup)) chanExtCoupling.Set(trigCoup);
}

void AdjTrigLevelSel(cCtrl&) {
    bool two = TriggerType() && TriggerType()->twoLevels;
    // For a serial trigger the protocol decides and overrides what the trigger type says.
    if (TriggeringBus() >= 0) two = ProtocolOf(TriggeringBus()).twoLevels;
    trigLevelSel.AllowOnly(two ? cSet{eTrigLevelSel::upper, eTrigLevelSel::lower} : cSet{eTrigLevelSel::normal});
}

// --- Holdoff

double SecondsPerField(eTvStandard standard) {
    // One entry for each standard, in the order of eTvStandard.
    constexpr double seconds[] = {0.0167, 0.02,    0.02, 0.0167, 0.02, 0.0167, 0.0167, 0.0167,
                                  0.0167, 0.04167, 0.04, 0.04,   0.02, 0.0167, 0.02,   0.0167};
    return seconds[int(standard)];
}

// With limits from 40 ns and a resolution of 5 ns, 42 ns is clamped to 40 and 43 ns is rounded to
// 45. Without clamping the value may lie outside the limits, which is needed when the limits
// themselves are being worked out.
double Rounded(double value, const Limits& limits, bool clamp) {
    if (clamp && value < limits.min + limits.resolution / 2) return limits.min;
    if (clamp && value > limits.max - limits.resolution / 2) return limits.max;
    return RoundToResolution(value, limits.resolution);
}

// It moves as coarsely as the delay, which it is often set together with.
void AdjTrigHoldoff(cCtrl&) {
    Limits limits = trigHoldoff.GetLimits();
    // A delay step of 12 ns gives 10 ns here. One of 2 ns rounds to 0, and the outer max raises it
    // to the resolution, so the knob never stands still.
    limits.step = std::max(RoundToResolution(mainDelay.GetLimits().Step(), limits.resolution), limits.resolution);
    trigHoldoff.SetLimits(limits);
    // The range in fields is derived from these limits.
    trigHoldoffTvField.ReviewAll();
}
void EffTrigHoldoff(cCtrl&) {
    if (trigMode == eTrigMode::tv) trigHoldoffTvField.Set(FieldsFromHoldoff(trigHoldoff, tvStd, true));
}

void AdjTrigHoldoffTvField(cCtrl&) {
    // Not clamped, or the old range would limit the new one. For 10 s, fields of 0.02 s give 500
    // and fields of 0.0167 s give about 599, which a clamp would hold at 500.
    trigHoldoffTvField.SetRange(0, FieldsFromHoldoff(trigHoldoff.GetLimits().max, tvStd, false));
}
void EffTrigHoldoffTvField(cCtrl&) {
    if (trigMode != eTrigMode::tv) return;
    const Limits& limits = trigHoldoff.GetLimits();
    const double holdoff = HoldoffFromFields(trigHoldoffTvField, tvStd, true);
    // The tolerance stops the two controls from setting each other without end over a rounding
    // difference. One field of 0.0167 s sets 16.7 ms, which comes back as one field and changes
    // nothing more.
    if (std::abs(holdoff - trigHoldoff) > limits.resolution / 2) trigHoldoff.Set(holdoff);
}

void EffTrigHoldoffConfig(cCtrl&) {
    // The signal path is halted before the trigger hardware is touched, here and when rearming.
    HaltSigPath();
    TrigDriver().SetHoldoff(trigHoldoff);
}
void EffTrigHoldoffForce(cCtrl&) {
    HaltSigPath();
    TrigDriver().Rearm();
}

void EffTrigForceTrigger(cCtrl&) {
    // Outside the normal time mode or without a running acquisition there is nothing to force, and
    // the user gets a message.
    if (timeMode != eTimeMode::normal || !IsAcqRunning()) return hooks::showMessage({eMessage::notAvailable});
    AcqDriver().ForceTrigger();
}

}  // namespace

// What the model can do, whatever the present settings are; AdjTrigMode narrows it. Serial modes
// are added for every bus, even one whose decoding is off.
cSet<eTrigMode> GetTrigModes() {
    cSet modes{eTrigMode::off};
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) modes.Add(SerialTrigger(bus));
    for (const auto& [mode, type] : cTriggerTypes::All())
        if (!type.onlyAdvanced || PlatformProfile().advancedTriggers) modes.Add(mode);
    return modes;
}

// Three fields of 0.02 s give 60 ms. With clamping, 0 fields give the shortest holdoff, not 0 s.
double HoldoffFromFields(double fields, eTvStandard standard, bool clamp) {
    return Rounded(fields * SecondsPerField(standard), trigHoldoff.GetLimits(), clamp);
}

double FieldsFromHoldoff(double seconds, eTvStandard standard, bool clamp) {
    const Limits& limits = trigHoldoff.GetLimits();
    // The shortest holdoff counts as the lowest number of fields. Dividing 40 ns by the field time
    // would leave a tiny fraction, and 0 fields would not come back as 0.
    if (clamp && seconds < limits.min + limits.resolution / 2) return trigHoldoffTvField.GetLimits().min;
    return Rounded(seconds / SecondsPerField(standard), trigHoldoffTvField.GetLimits(), clamp);
}

// clang-format off
cEnumCtrl<eTrigMode> trigMode({
    .group = Group::trig, .index = 0, .name = "trigMode", .label = "Trigger Mode", .initial = eTrigMode::edge,
    .dependsOn = {&timeMode, &serialDecodeMode, &serialDecodeMasterState, &serialDecodeState},
    .adjustLimits = AdjTrigMode, .onChange = EffTrigMode,
});
cEnumCtrl<eTrigSweepMode> trigSweepMode({
    .group = Group::trig, .index = 1, .name = "trigSweepMode", .label = "Trigger Sweep Mode",
    .initial = eTrigSweepMode::automatic,
    .dependsOn = {&runMode},
    .adjustLimits = AdjTrigSweepMode,
});
// Depends on the delay only for the step of the knob.
cF64Ctrl trigHoldoff({
    .group = Group::trig, .index = 2, .name = "trigHoldoff", .label = "Trigger Holdoff", .initial = 40e-9,
    .limits = {40e-9, 10, 5e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&mainDelay},
    .adjustLimits = AdjTrigHoldoff, .onChange = EffTrigHoldoff,
});
cF64Ctrl trigHoldoffTvField({
    .group = Group::trig, .index = 3, .name = "trigHoldoffTvField", .label = "Trigger Holdoff TV Field",
    .limits = {0, 10000000, 10e-9, 0.5}, .digits = 15, .format = tvFields,
    .dependsOn = {&tvStd},
    .adjustLimits = AdjTrigHoldoffTvField, .onChange = EffTrigHoldoffTvField,
});
// Has the same limits as trigHoldoff, so a value comes back from here unchanged.
cF64Ctrl trigHoldoffBesideTv({  // of the other modes, while the trigger is television's
    .group = Group::trig, .index = 81, .name = "trigHoldoffBesideTv", .label = "Trigger Holdoff beside TV",
    .initial = 40e-9, .limits = {40e-9, 10, 5e-9}, .digits = 15, .format = seconds,
});
cMntCtrl trigHoldoffConfig({
    .group = Group::trig, .index = 4, .name = "trigHoldoffConfig", .label = "Trigger Holdoff Config",
    .dependsOn = {&trigHoldoff},
    .onChange = EffTrigHoldoffConfig,
});
// Has no dependencies, so the trigger is rearmed only when this control itself is set or marked.
cMntCtrl trigHoldoffForce({
    .group = Group::trig, .index = 5, .name = "trigHoldoffForce", .label = "Trigger Holdoff Force",
    .onChange = EffTrigHoldoffForce,
});
cEnumCtrl<eBwLimit> trigHfRej({
    .group = Group::trig, .index = 6, .name = "trigHfRej", .label = "Trig HF Reject", .initial = eBwLimit::off,
    .dependsOn = {&trigMode, &trigCoup},
    .adjustLimits = AdjTrigHfRej, .onChange = EffTrigHfRej,
});
cEnumCtrl<eNRejLimit> trigNRej({
    .group = Group::trig, .index = 7, .name = "trigNRej", .label = "Trig Noise Reject", .initial = eNRejLimit::off,
    .dependsOn = {&trigMode},
    .adjustLimits = AdjTrigNRej, .onChange = EffTrigNRej,
});
// Depends on the raw mode as well, since that changes the one coupling the television trigger
// allows.
cEnumCtrl<eCoupling> trigCoup({
    .group = Group::trig, .index = 8, .name = "trigCoup", .label = "Trig Coupling", .initial = eCoupling::dc,
    .allowed = {eCoupling::dc, eCoupling::ac, eCoupling::lfReject, eCoupling::tv},
    .dependsOn = {&trigMode, &tvRawMode},
    .adjustLimits = AdjTrigCoup, .onChange = EffTrigCoup,
});
cMntCtrl trigForceTrigger({
    .group = Group::trig, .index = 11, .name = "trigForceTrigger", .label = "Force Trigger",
    .onChange = EffTrigForceTrigger,
});
// Depends on the decode mode too: another protocol on the triggering bus can need two levels while
// the trigger mode stays the same.
cEnumCtrl<eTrigLevelSel> trigLevelSel({
    .group = Group::trig, .index = 53, .name = "trigLevelSel", .label = "Trig Level Select",
    .initial = eTrigLevelSel::normal,
    .dependsOn = {&trigMode, &serialDecodeMode},
    .adjustLimits = AdjTrigLevelSel,
});
// clang-format on

}  // namespace orvista::ctrl
