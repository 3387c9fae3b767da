// The guided check of a passive probe at the compensation output: finds out by how much it divides, and shows whether
// it is compensated. The user's settings wait until it ends, but for a new factor.
#include "calibration/probes/attenuation_detection.h"
#include "calibration/probes/borrowed_instrument.h"
#include "controls/engine.h"
#include "runtime/action_turn.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/system/loan.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// The state of the one check that can run, filled by Begin. `measured` starts equal to `before`,
// so that End leaves the factor alone unless detection has found another.
struct tCheck {
    int unit = 0;  // the channel whose probe is checked
    // Tells this check's loan from later ones, so that a step still queued when the check ends
    // does nothing.
    unsigned loan = 0;
    double before = 1, measured = 1;
};
tCheck gCheck;
// Held while the check works, empty while it waits for the user or when none runs.
std::optional<cLockFrontPanel> panelLock;

// Relies on the menus of the channels following one another in the enumeration: unit 2 is two
// after the first.
eMenuId MenuOf(eMenuId first, int unit) {
    return eMenuId{int(first) + unit};
}

// The user is asked to do something; the panel is his until he has.
bool IsWaiting(eProbeCheck step) {
    return step == eProbeCheck::badSignal || step == eProbeCheck::newAttenuation ||
           step == eProbeCheck::adjustCompensation;
}

void Tell(eMessage message, int unit, const std::string& factor = "") {
    hooks::showMessage({.id = message, .type = MessageType::panelStays, .texts = {std::to_string(unit + 1), factor}});
}

// The check ends, or somebody wants the instrument for himself.
void Leave() {
    // The step has to be looked at before it becomes idle below: it tells whether a message still
    // stands, and whether this is a regular end or a cancellation.
    cEnumCtrl<eProbeCheck>& step = chanProbeCheck[gCheck.unit];
    if (IsWaiting(step)) hooks::clearMessage(MessageType::panelStays, eMessage::none);
    if (step != eProbeCheck::end) hooks::showMessage({eMessage::probeCheckCanceled});
    step.Set(eProbeCheck::idle);
    // A user who has gone to another menu in the meantime stays there.
    if (menu == MenuOf(eMenuId::probeCheck1, gCheck.unit)) menu.Set(MenuOf(eMenuId::probe1, gCheck.unit));
    panelLock.reset();
}

void Begin(int unit) {
    panelLock.emplace();
    const unsigned loan = Borrow({.leave = Leave});
    // Read before ShowOnly recalls the default setup, which may replace the factor.
    gCheck = {.unit = unit, .loan = loan, .before = chanProbeAtten[unit], .measured = chanProbeAtten[unit]};
    ShowOnly(unit);
    ShowLoanIn(MenuOf(eMenuId::probeCheck1, unit));
    menu.Set(MenuOf(eMenuId::probeCheck1, unit));
    // Setting the step starts the work: EffChanProbeCheck does it and sets the next one, until a
    // step waits for the user or the check ends.
    chanProbeCheck[unit].Set(eProbeCheck::measureAttenuation);
}

// Turns the finding into the next step. Only a new factor needs the user's consent; a known one
// leads straight on to the compensation.
eProbeCheck Detect(int unit) {
    switch (DetectProbeAtten(unit, gCheck.measured)) {
        case eProbeAtten::same:
            return eProbeCheck::checkCompensation;
        case eProbeAtten::badSignal:
            return eProbeCheck::badSignal;
        case eProbeAtten::outOfRange:
            return eProbeCheck::badAttenuation;
        case eProbeAtten::other:
            break;
    }
    return eProbeCheck::newAttenuation;
}

// The acquisition keeps running, so that the user sees the corners of the signal change while he
// adjusts the probe.
void ShowCorners(int unit) {
    mainScale.Set(100e-6);
    runMode.Set(eRunMode::running);
    nextMeasSrc1.Set(eChanId::ch1 + unit);
    nextMeasAlg.Set(eMeasType::top);
    newMeas.Set();
}

void End(int unit) {
    // First the loan, then the factor: set before, it would be lost when the user's settings come
    // back. With 1 before and 10 measured, the channel ends at 10.
    GiveBack();
    if (gCheck.measured != gCheck.before) chanProbeAtten[unit].Set(gCheck.measured);
}

// One step; the next one, or the same while it waits for the user.
eProbeCheck Do(eProbeCheck step, int unit) {
    switch (step) {
        case eProbeCheck::measureAttenuation:
            return Detect(unit);
        case eProbeCheck::badSignal:
            Tell(eMessage::connectToMeasureProbe, unit);
            break;
        case eProbeCheck::badAttenuation:
            Tell(eMessage::attenuationNotMeasured, unit);
            return eProbeCheck::end;
        case eProbeCheck::newAttenuation:
            Tell(eMessage::askMeasuredAttenuation, unit, FormatNumber(gCheck.measured, 0, 3, readoutNumber));
            break;
        case eProbeCheck::checkCompensation:
            if (!CheckProbeComp(unit)) return eProbeCheck::adjustCompensation;
            hooks::showMessage({eMessage::probeCompensated});
            return eProbeCheck::end;
        case eProbeCheck::adjustCompensation:
            ShowCorners(unit);
            Tell(eMessage::adjustProbe, unit);
            break;
        case eProbeCheck::end:
            End(unit);
            break;
        default:
            break;
    }
    // Only after the message is up does the panel become the user's; EffChanProbeCheckOk locks it
    // again.
    if (IsWaiting(step)) panelLock.reset();
    return step;
}

// Others act while it measures, and may end it.
void EffChanProbeCheck(cCtrl& control) {
    const int unit = control.Unit();
    const eProbeCheck step = chanProbeCheck[unit];
    if (step == eProbeCheck::idle) return;
    if (step == eProbeCheck::start) return Begin(unit);
    // Doesn't pass through End, so a factor found on the way isn't set after the settings have
    // come back.
    if (step == eProbeCheck::canceled) return GiveBack();
    // The loan's number is copied into isOn, since gCheck may belong to another check by the time
    // this runs.
    AfterChanges([unit, step, isOn = [loan = gCheck.loan] { return HasLoan(loan); }] {
        if (!isOn()) return;
        // Lets the measurements notice through Os::IsStillWanted that the loan has ended, and stop
        // early.
        const Os::cWantedWhile wanted(isOn);
        const eProbeCheck next = Do(step, unit);
        // When the loan ended during Do, the step must not be set, or it would revive a check that
        // is over. After `end` nothing is set either, since Do returns the step it was given.
        if (next != step && isOn()) chanProbeCheck[unit].Set(next);
    });
}

void EffChanProbeCheckOk(cCtrl& control) {
    const int unit = control.Unit();
    const eProbeCheck step = chanProbeCheck[unit];
    // `step` keeps the value from before, so a check started here leaves at the next line and
    // isn't taken for one that waits.
    if (step == eProbeCheck::idle && IsReadyForProbes()) chanProbeCheck[unit].Set(eProbeCheck::start);
    if (!IsWaiting(step)) return;
    hooks::clearMessage(MessageType::panelStays, eMessage::none);
    panelLock.emplace();
    if (step == eProbeCheck::newAttenuation) {
        chanProbeAtten[unit].Set(gCheck.measured);
        ResolveCtrlSys();
    }
    // A confirmed factor is measured once more. Detection then finds 10 against a known 10, calls
    // it the same and goes on to the compensation. After an adjustment the compensation alone is
    // checked again.
    chanProbeCheck[unit].Set(step == eProbeCheck::adjustCompensation ? eProbeCheck::checkCompensation
                                                                     : eProbeCheck::measureAttenuation);
}

void EffChanProbeCheckCancel(cCtrl& control) {
    const int unit = control.Unit();
    // While a check runs, the change to canceled ends it through EffChanProbeCheck. With none
    // running only the message and the menu are left to do.
    if (chanProbeCheck[unit] != eProbeCheck::idle) return void(chanProbeCheck[unit].Set(eProbeCheck::canceled));
    hooks::showMessage({eMessage::probeCheckCanceled});
    menu.Set(MenuOf(eMenuId::probe1, unit));
}

}  // namespace

// clang-format off
PerChannel<cEnumCtrl<eProbeCheck>> chanProbeCheck({
    .group = Group::chan1, .index = 41, .name = "chan#ProbeCheck", .label = "Channel # Probe Check",
    .initial = eProbeCheck::idle, .count = 10, .attributes = notRecalled,
    .onChange = EffChanProbeCheck,
});
PerChannel<cMntCtrl> chanProbeCheckOk({
    .group = Group::chan1, .index = 39, .name = "chan#ProbeCheckOk", .label = "Channel # Probe Check OK",
    .onlyWhenSet = true, .onChange = EffChanProbeCheckOk,
});
PerChannel<cMntCtrl> chanProbeCheckCancel({
    .group = Group::chan1, .index = 40, .name = "chan#ProbeCheckCancel", .label = "Channel # Probe Check Cancel",
    .onlyWhenSet = true, .onChange = EffChanProbeCheckCancel,
});
// clang-format on

}  // namespace orvista::ctrl
