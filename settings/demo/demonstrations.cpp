// Demonstrations that set the instrument up.
#include <atomic>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

std::atomic<eMessage> told = eMessage::none;  // none: nobody has set the instrument up for one

std::vector<cContCtrl*> changed;  // they show values of the demonstration

// What the user had before.
struct tUsersOwn {
    std::string setup;
    std::vector<double> arbShape;
    eAnalyzeFeature feature;
    eState transparent;      // of the readouts, which the defaults leave alone
    bool hasTrainingSignal;  // which no setup brings back
};
std::optional<tUsersOwn> usersOwn;
std::atomic<eMenuId> shownIn = eMenuId::none;

void RclDemoModeWarning(cCtrl&) {
    if (CtrlSys().poweringOn || CtrlSys().recallingDefault) demoModeWarning.Set(eState::off);
    if (!CtrlSys().poweringOn) return;
    usersOwn.reset();
    shownIn = eMenuId::none;
    appDemo.Set(eAppDemo::none);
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

void KeepUsersOwn() {
    const bool hasTrainingSignal = wavegenMode == eWgMode::demo;
    demoModeWarning.Set(eState::off);  // a signal has brought settings of its own
    ResolveCtrlSys();
    auto& engine = cCtrlEngineOperator::Get();
    usersOwn = {engine.SaveSetupToString(), ArbShape(), analyzeFeature, transparentReadout, hasTrainingSignal};
    engine.KeepAsLast(usersOwn->setup);
}

}  // namespace

void BeginDemonstration() {
    const eMenuId begunIn = menu;
    shownIn = eMenuId::none;  // it doesn't end when the defaults take its menu away
    if (!usersOwn && begunIn != eMenuId::training) KeepUsersOwn();
    cCtrlEngineOperator::Get().RecallDefault(false);
    for (const int channel : {0, 1}) chanUnits[channel].Set(eBaseUnits::volt);  // which the defaults leave alone
    ResolveCtrlSys();
    if (usersOwn) shownIn = begunIn;
}

void ShowDemonstrationIn(eMenuId wanted) {
    shownIn = wanted;
    menu.Set(wanted);
}

eMenuId MenuOfDemonstration() {
    return shownIn;
}

void EndDemonstration() {
    if (!usersOwn) return;
    const tUsersOwn before = *std::exchange(usersOwn, std::nullopt);
    shownIn = eMenuId::none;
    const bool wasSlow = demoUpdateRate.Requested() != eDemoUpdateRate::full;
    HaltSigPath();
    appDemo.Set(eAppDemo::none);
    pwrState.Set(eState::off);  // a sweep ends with its generator
    demoSetupWgenStop.Set();
    ResolveCtrlSys();
    auto& engine = cCtrlEngineOperator::Get();
    engine.KeepAsLast("");
    engine.RecallSetupFromString(before.setup);
    if (ArbShape() != before.arbShape) SetArbShape(before.arbShape);
    analyzeFeature.Set(before.feature);
    transparentReadout.Set(before.transparent);
    if (before.hasTrainingSignal) wavegenMode.Set(eWgMode::demo);
    dispClear.Set();  // a stopped instrument would go on showing the demonstration's record
    OrderRecord();
    ResolveCtrlSys();
    if (wasSlow) hooks::showMessage({eMessage::demoRateEnds});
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
