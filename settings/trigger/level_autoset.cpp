// A press on the level knob puts the trigger level in the middle of the signal.
#include "controls/engine.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/records/store_path.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// Signals of 20 Hz and more show their extremes in this time, whatever the time base.
constexpr double watchTime = 0.05;

double MiddleOf(eChanId channel) {
    // Without its DC part, a signal lies around 0 V.
    if (chanTrigCoup[Number(channel)] != eCoupling::dc) return 0;
    const tCodeExtremes codes = ReadCodeExtremes(channel);
    return WorkingScale(channel).Volts((codes.highest + codes.lowest) / 2.0);
}

// Only channels that are on can be watched.
void SwitchChannels(const cSourceSet& channels, eState state) {
    for (const eChanId channel : channels) chanOn[Number(channel)].Set(state);
    ResolveCtrlSys();
}

void EffTrigLevelAutoset(cCtrl&) {
    const cLockFrontPanel lock;
    if (GetCalStatus() != eCalStatus::calibrated) return hooks::showMessage({eMessage::notCalibrated});
    if (trigMode == eTrigMode::off || trigMode == eTrigMode::tv) return;
    if (TriggerType() && TriggerType()->twoLevels) return;
    const cSourceSet channels = SignalSources().trigger.Get() & kAnalogSources;
    if (channels.IsEmpty()) return hooks::showMessage({.id = eMessage::nothingToLevel, .type = MessageType::lineStays});

    const cSourceSet borrowed = channels - SignalSources().displayed.Get();
    const eState voltmeterBefore = dvmsState;  // it reads the same extremes, and each reading begins them anew
    dvmsState.Set(eState::off);
    SwitchChannels(borrowed, eState::on);
    Settling().waitSettled();
    for (const eChanId channel : channels) ReadCodeExtremes(channel);  // begins anew
    Settling().wait(watchTime);
    for (const eChanId channel : channels) chanTrigLevel[Number(channel)].Set(MiddleOf(channel));
    dvmsState.Set(voltmeterBefore);
    SwitchChannels(borrowed, eState::off);
}

}  // namespace

// clang-format off
cMntCtrl trigLevelAutoset({
    .group = Group::trig, .index = 10, .name = "trigLevelAutoset", .label = "trig Level Autoset",
    .onlyWhenSet = true, .onChange = EffTrigLevelAutoset,
});
// clang-format on

}  // namespace orvista::ctrl
