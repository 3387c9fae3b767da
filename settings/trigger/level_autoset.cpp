// A press on the level knob puts the trigger level in the middle of the signal, for all channels that are on.
#include "controls/engine.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/records/store_path.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// Signals of 20 Hz and more show their extremes in this time, whatever the time base.
constexpr double watchTime = 0.05;

// What the converter's noise alone reaches: such a channel has no middle to be found.
constexpr int noiseCodes = 12;

// Whether it has a signal to trigger on.
bool SetLevelOf(eChanId channel) {
    cF64Ctrl& level = chanTrigLevel[Number(channel)];
    // Without its DC part, a signal lies around 0 V.
    if (chanTrigCoup[Number(channel)] != eCoupling::dc) return level.Set(0), true;
    const tCodeExtremes codes = ReadCodeExtremes(channel);
    if (codes.highest - codes.lowest < noiseCodes) return false;
    level.Set(WorkingScale(channel).Volts((codes.highest + codes.lowest) / 2.0));
    return true;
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
    const cSourceSet channels = (SignalSources().trigger.Get() | SignalSources().displayed.Get()) &
                                SignalSources().installed.Get() & kAnalogSources;
    if (channels.IsEmpty()) return hooks::showMessage({.id = eMessage::nothingToLevel, .type = MessageType::lineStays});

    const cSourceSet borrowed = channels - SignalSources().displayed.Get();
    const eState voltmeterBefore = dvmsState;  // it reads the same extremes, and each reading begins them anew
    dvmsState.Set(eState::off);
    if (runMode == eRunMode::stopped) runMode.Set(eRunMode::running);
    SwitchChannels(borrowed, eState::on);
    Settling().WaitSettled();
    for (const eChanId channel : channels) ReadCodeExtremes(channel);  // begins anew
    Settling().Wait(watchTime);
    bool found = false;
    for (const eChanId channel : channels) found |= SetLevelOf(channel);
    if (!found) hooks::showMessage({eMessage::levelNotFound});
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
