// Demonstrations that set the instrument up.
#include <atomic>
#include <utility>
#include <vector>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/power/power_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/loan.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

std::atomic<eMessage> told = eMessage::none;  // none: nobody has set the instrument up for one

std::vector<cContCtrl*> changed;  // they show values of the demonstration

unsigned loan = 0;

void RclDemoModeWarning(cCtrl&) {
    if (CtrlSys().poweringOn || CtrlSys().recallingDefault) demoModeWarning.Set(eState::off);
    if (CtrlSys().poweringOn) appDemo.Set(eAppDemo::none);
}

void EffDemoModeWarning(cCtrl&) {
    if (demoModeWarning) return;
    if (IsDemonstrationShown()) hooks::clearMessage(MessageType::lineStays, told.exchange(eMessage::none));
    for (cContCtrl* setting : std::exchange(changed, {})) setting->ShowInstead({});
    serialConfig.Mark();
    demoUpdateRate.SetToDefault();
    for (int channel = 0; channel < 4; ++channel) {
        chanUnitsOverride[channel].SetToDefault();
        chanProbeAttenOverride[channel].SetToDefault();
    }
    chanExtUnitsOverride.SetToDefault();
    chanExtProbeAttenOverride.SetToDefault();
}

void Leave() {
    const bool wasSlow = demoUpdateRate.Requested() != eDemoUpdateRate::full;
    appDemo.Set(eAppDemo::none);
    pwrState.Set(eState::off);  // a sweep ends with its generator
    demoSetupWgenStop.Set();
    ResolveCtrlSys();
    if (wasSlow) hooks::showMessage({eMessage::demoRateEnds});
}

}  // namespace

void BeginDemonstration() {
    const eMenuId begunIn = menu;
    if (!HasLoan(loan) && begunIn != eMenuId::training) loan = Borrow({.leave = Leave});
    if (HasLoan(loan)) ShowLoanIn(eMenuId::none);  // it doesn't end when the defaults take its menu away
    cCtrlEngineOperator::Get().RecallDefault(false);
    for (const int channel : {0, 1}) chanUnits[channel].Set(eBaseUnits::volt);  // which the defaults leave alone
    ResolveCtrlSys();
    if (HasLoan(loan)) ShowLoanIn(begunIn);
}

void ShowDemonstrationIn(eMenuId wanted) {
    ShowLoanIn(wanted);
    menu.Set(wanted);
}

void ShowInDemonstration(cContCtrl& setting, double value) {
    setting.ShowInstead(value);
    changed.push_back(&setting);
}

bool IsDemonstrationShown() {
    return told != eMessage::none;
}

void TellDemonstration(eMessage message) {
    told = message;
    hooks::resolveViews();
    hooks::showMessage({.id = message, .type = MessageType::lineStays});
}

// clang-format off
// A demo signal plays, with settings of its own.
cEnumCtrl<eState> demoModeWarning({
    .group = Group::demo, .index = 7, .name = "demoModeWarning", .label = "Demo Mode Warning",
    .values = yesNoValues, .attributes = notRecalled,
    .recall = RclDemoModeWarning, .onChange = EffDemoModeWarning,
});
// clang-format on

}  // namespace orvista::ctrl
