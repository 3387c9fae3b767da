// All trigger settings reach the hardware together, as one record.
#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "settings/digital/digital_controls.h"
#include "settings/trigger/inversion.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

// A type's own routine decides alone when it has one; lines and patterns are then not looked at.
// Otherwise the set unites all line sources with the channels that PatternToSourceSet finds, and a
// channel used twice counts once.
cSourceSet SourcesOf(const tTriggerType& type) {
    if (type.sources) return type.sources();
    cSourceSet sources;
    for (const tTriggerLine& line : type.lines) sources.Add(*line.source);
    for (const cStringCtrl* pattern : type.patterns) sources |= PatternToSourceSet(*pattern);
    return sources;
}

// The signal path is halted before anything changes, and slopes are turned before the record is
// filled, or it would carry the old ones. Apply comes last, when the record is complete.
void EffTrigConfig(cCtrl&) {
    HaltSigPath();
    TurnSlopesWithSources();
    tTrigSetup setup;
    setup.mode = trigMode;
    // Fields of all types are copied, whatever the present mode is.
    for (const auto& [mode, type] : cTriggerTypes::All()) CopyFields(type.conditions, setup);
    for (int bit = 0; bit < digitalBus1BitState.MuxCount(); ++bit) {
        if (digitalBus1BitState.Get(bit) == eState::on) setup.busBits[0].Add(eChanId::d0 + bit);
        if (digitalBus2BitState.Get(bit) == eState::on) setup.busBits[1].Add(eChanId::d0 + bit);
    }
    // A serial trigger tells its sources itself, and without a trigger the last ones stay in use.
    if (trigMode == eTrigMode::xy) {
        SignalSources().trigger.Set(cSourceSet{edgeSrc});
    } else if (const tTriggerType* const type = TriggerType()) {
        SignalSources().trigger.Set(SourcesOf(*type));
    }
    TrigDriver().Apply(setup);
}

// A setting named in the conditions of any row makes trigConfig run when it changes; no list here
// has to be extended.
cCtrlList conditions([] {
    cCtrlList::tSettings settings;
    for (const auto& [mode, type] : cTriggerTypes::All())
        for (cCtrl* setting : SettingsOf(type.conditions)) settings.push_back(setting);
    return settings;
});

}  // namespace

// clang-format off
cMntCtrl trigConfig({
    .group = Group::trig, .index = 80, .name = "trigConfig", .label = "Config Trigger",
    .dependsOn = {&trigMode, &conditions, &digitalBus1BitState, &digitalBus2BitState},
    .onChange = EffTrigConfig,
});
// clang-format on

}  // namespace orvista::ctrl
