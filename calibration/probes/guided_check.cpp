// The guided check of a passive probe at the compensation output: finds out by how much it divides, and shows whether
// it is compensated. The user's settings wait until it ends, but for a new factor.
#include "calibration/probes/attenuation_detection.h"
#include "calibration/probes/borrowed_instrument.h"
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

constexpr char backup[] = "\\Corvane Flash\\config\\probeCheckBak.scp";

struct tCheck {
    int unit = -1;  // the channel whose probe is checked; -1: none
    std::string settings;
    double before = 1, measured = 1;
};
tCheck gCheck;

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

void TakePanelBack() {
    hooks::clearMessage(MessageType::panelStays, eMessage::none);
    hooks::lockPanel(true, eLockAction::swallow);
}

// What is on the disk stays that of the user: a power failure must not leave him the check's settings.
eProbeCheck Begin(int unit) {
    hooks::lockPanel(true, eLockAction::swallow);
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    gCheck = {.unit = unit, .settings = engine.SaveSetupToString(), .before = chanProbeAtten[unit]};
    gCheck.measured = gCheck.before;
    engine.SaveSetup(std::string(backup));
    engine.SaveSetup(eSetupSlot::last);
    engine.EnableSaving(false);
    ShowOnly(unit);
    menu.Set(MenuOf(eMenuId::probeCheck1, unit));
    return eProbeCheck::measureAttenuation;
}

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

void ShowCorners(int unit) {
    mainScale.Set(100e-6);
    runMode.Set(eRunMode::running);
    nextMeasSrc1.Set(eChanId::ch1 + unit);
    nextMeasAlg.Set(eMeasType::top);
    newMeas.Set();
}

eProbeCheck End(int unit, bool usesMeasured) {
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    engine.EnableSaving(true);
    if (engine.RecallSetup(std::string(backup)) != eSetupResult::done) engine.RecallSetupFromString(gCheck.settings);
    if (usesMeasured && gCheck.measured != gCheck.before) chanProbeAtten[unit].Set(gCheck.measured);
    if (menu == MenuOf(eMenuId::probeCheck1, unit)) menu.Set(MenuOf(eMenuId::probe1, unit));  // else it was left
    gCheck = {};
    hooks::unlockPanel();
    return eProbeCheck::idle;
}

// One step; the next one, or the same while it waits for the user.
eProbeCheck Do(eProbeCheck step, int unit) {
    switch (step) {
        case eProbeCheck::start:
            return Begin(unit);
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
            return End(unit, true);
        case eProbeCheck::canceled:
            hooks::showMessage({eMessage::probeCheckCanceled});
            return End(unit, false);
        default:
            break;
    }
    if (IsWaiting(step)) hooks::unlockPanel();
    return step;
}

// Who leaves its menu has canceled it.
void AdjChanProbeCheck(cCtrl& control) {
    const int unit = control.Unit();
    if (gCheck.unit == unit && IsWaiting(chanProbeCheck[unit]) && menu != MenuOf(eMenuId::probeCheck1, unit))
        chanProbeCheckCancel[unit].Set();
}

void EffChanProbeCheck(cCtrl& control) {
    AfterChanges([unit = control.Unit(), step = chanProbeCheck[control.Unit()].Get()] {
        const eProbeCheck next = Do(step, unit);
        if (next != step) chanProbeCheck[unit].Set(next);
    });
}

void EffChanProbeCheckOk(cCtrl& control) {
    const int unit = control.Unit();
    const eProbeCheck step = chanProbeCheck[unit];
    if (step == eProbeCheck::idle) {
        if (gCheck.unit < 0 && IsReadyForProbes()) chanProbeCheck[unit].Set(eProbeCheck::start);
        return;
    }
    if (!IsWaiting(step)) return;
    TakePanelBack();
    if (step == eProbeCheck::newAttenuation) {
        chanProbeAtten[unit].Set(gCheck.measured);
        ResolveCtrlSys();
    }
    chanProbeCheck[unit].Set(step == eProbeCheck::adjustCompensation ? eProbeCheck::checkCompensation
                                                                     : eProbeCheck::measureAttenuation);
}

void EffChanProbeCheckCancel(cCtrl& control) {
    const int unit = control.Unit();
    if (chanProbeCheck[unit] == eProbeCheck::idle) {
        hooks::showMessage({eMessage::probeCheckCanceled});
        menu.Set(MenuOf(eMenuId::probe1, unit));
        return;
    }
    if (IsWaiting(chanProbeCheck[unit])) TakePanelBack();
    chanProbeCheck[unit].Set(eProbeCheck::canceled);
}

}  // namespace

// clang-format off
PerChannel<cEnumCtrl<eProbeCheck>> chanProbeCheck({
    .group = Group::chan1, .index = 41, .name = "chan#ProbeCheck", .label = "Channel # Probe Check",
    .initial = eProbeCheck::idle, .count = 10, .attributes = notRecalled, .dependsOn = {&menu},
    .adjustLimits = AdjChanProbeCheck, .onChange = EffChanProbeCheck,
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
