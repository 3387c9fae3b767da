// Demonstrations that set the instrument up.
#include <algorithm>
#include <atomic>
#include <utility>
#include <vector>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

std::atomic<eMessage> told = eMessage::none;  // none: nobody has set the instrument up for one

struct tChanged {
    cContCtrl* setting;
    double before, shown;
};
std::vector<tChanged> changed;

void BringBackSettings() {
    for (const auto& [setting, before, shown] : std::exchange(changed, {})) {
        const bool isHidden = !setting->HasChoice();  // by a probe that the demonstration has made up
        if (isHidden || setting->Number() == shown) setting->SetNumber(before);
    }
}

void RclDemoModeWarning(cCtrl&) {
    if (CtrlSys().poweringOn || CtrlSys().recallingDefault) demoModeWarning.Set(eState::off);
}

void EffDemoModeWarning(cCtrl&) {
    if (demoModeWarning) return;
    if (IsDemonstrationShown()) hooks::clearMessage(MessageType::lineStays, told.exchange(eMessage::none));
    BringBackSettings();
    serialConfig.Mark();
    demoUpdateRate.SetToDefault();
    for (int channel = 0; channel < 4; ++channel) {
        chanUnitsOverride[channel].SetToDefault();
        chanProbeAttenOverride[channel].SetToDefault();
    }
    chanExtUnitsOverride.SetToDefault();
    chanExtProbeAttenOverride.SetToDefault();
}

}  // namespace

void ReturnAfterDemonstration(cContCtrl& setting, double before, double shown) {
    const auto known = std::ranges::find(changed, &setting, &tChanged::setting);
    if (known != changed.end())
        known->shown = shown;
    else
        changed.push_back({&setting, before, shown});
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
// Makes the user know that a default setup ends the demonstration.
cEnumCtrl<eState> demoModeWarning({
    .group = Group::demo, .index = 7, .name = "demoModeWarning", .label = "Demo Mode Warning",
    .values = yesNoValues, .attributes = notRecalled,
    .recall = RclDemoModeWarning, .onChange = EffDemoModeWarning,
});
// clang-format on

}  // namespace orvista::ctrl
