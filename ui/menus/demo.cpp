// Demo signals: for training, and for trying the instrument without a signal of one's own.

#include "applications/demo/demo_setups.h"
#include "applications/demo/guided_demos.h"
#include "runtime/platform_profile.h"
#include "settings/demo/demo_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

const cRule plays = Is(wavegenMode, eWgMode::demo);
const cRule hasPhase = Is(demoSignal, eDemoSig::sinePhase),
            isSingle = All(&plays, Is(demoSignal, eDemoSig::ringingPulseSingle)),
            hasSetup = IsOneOf(demoSignal, {eDemoSig::ringingPulseSingle, eDemoSig::mso});

void SwitchOutput(const Binding&) {
    wavegenMode.Set(wavegenMode == eWgMode::demo ? eWgMode::off : eWgMode::demo);
}
std::optional<bool> IsPlaying(int) {
    return wavegenMode == eWgMode::demo;
}
void SetUp(const Binding&) {
    SetUpForSignal(demoSignal);
}
void SendPulse(const Binding&) {
    wavegenConfig.Set();
}

constexpr tMenuText howToEnd{"Default Setup ends the demonstration"};
std::string Warning() {
    return demoModeWarning ? MenuText(howToEnd) : "";
}
const cMenu training(
    {.id = eMenuId::training, .title = "Training Signals Menu", .summary = Warning, .summaryReads = {&demoModeWarning}},
    {{0, choice, OnlyPossible(&demoSignal), "Signal"},
     {.position = 1,
      .kind = onOff,
      .target = &wavegenMode,
      .label = "Output",
      .choose = SwitchOutput,
      .isChecked = IsPlaying},
     {2, number, &demoPhase, "Phase", &hasPhase},
     {2, action, SendPulse, "Transmit", &isSingle, "Single-Shot"},
     {3, action, SetUp, "Auto", &hasSetup, "Setup"}});

const cRule serial = Is(appDemo, eAppDemo::serial), trigger = Is(appDemo, eAppDemo::advancedTrigger),
            math = Is(appDemo, eAppDemo::advancedMath), powerAnalysis = Is(appDemo, eAppDemo::power),
            voltmeter = Is(appDemo, eAppDemo::voltmeter), runs = IsNot(appDemo, eAppDemo::none);

void EndDemonstration(const Binding&) {
    appDemo.Set(eAppDemo::none);
    defaultSetup.Set();
}

const cMenu demonstrations({.id = eMenuId::demonstrations,
                            .title = "Demonstrations Menu",
                            .summary = Warning,
                            .summaryReads = {&demoModeWarning}},
                           {{0, choice, OnlyPossible(&appDemo), "Feature"},
                            {1, choice, OnlyPossible(&appDemoSerial), "Demo", &serial},
                            {1, choice, &appDemoAdvTrig, "Demo", &trigger},
                            {1, choice, &appDemoAdvMath, "Demo", &math},
                            {1, choice, &appDemoPower, "Demo", &powerAnalysis},
                            {1, choice, &appDemoDvm, "Demo", &voltmeter},
                            {2, action, EndDemonstration, "Exit", &runs}});

// --- One after the other, in steps

void BeginDemo(const Binding& binding) {
    if (BeginGuidedDemo(eGuidedDemo{binding.value})) selectMenu(eMenuId::demoSteps);
}

// The stored bursts are looked at in the menu for them.
void NextStep(const Binding&) {
    if (NextGuidedStep()) return;
    const eMenuId next = segmentedState == eSegmentedMode::off ? eMenuId::guidedDemos : eMenuId::segments;
    if (next == eMenuId::segments) setMenuReturnId(next, eMenuId::guidedDemos);
    menu.Set(next);
}

void EndSteps(const Binding&) {
    EndGuidedDemo();
    menu.Set(eMenuId::guidedDemos);
}

tSoftkey Guided(int position, eGuidedDemo demo, const tMenuText& label, const tMenuText& second = {},
                const cRule* rule = nullptr) {
    return {.position = position,
            .kind = action,
            .target = BeginDemo,
            .label = label,
            .rule = rule,
            .second = second,
            .value = int(demo)};
}

const cRule hasDigital = When([] { return PlatformProfile().HasDigitalChannels(); }, {}),
            hasGenerator = When([] { return PlatformProfile().waveGenerator; }, {});

const cMenu guided(
    {.id = eMenuId::guidedDemos, .title = "Guided Demos Menu", .summary = Warning, .summaryReads = {&demoModeWarning}},
    {Guided(0, eGuidedDemo::updateRate, {"Update", "waveforms"}, {"Rate", "Update"}),
     Guided(1, eGuidedDemo::mixedSignals, "MSO", {}, &hasDigital),
     Guided(2, eGuidedDemo::serialBus, {"Serial", "buses"}, "Buses"),
     Guided(3, eGuidedDemo::segments, {"Segmented", "memory"}, "Memory"),
     Guided(4, eGuidedDemo::mask, {"Mask", "test"}, {"Test", "mask"}),
     Guided(5, eGuidedDemo::generator, "Wave Gen", {}, &hasGenerator)});

std::string Step() {
    if (wavegenEzDemoActive) return demoWgenAutoDemo.FormatValue();
    return demoSignal == eDemoSig::updateRate ? demoUpdateRate.FormatValue() : "";
}

const cMenu steps({.id = eMenuId::demoSteps,
                   .title = "Demo Mode",
                   .fallback = eMenuId::guidedDemos,
                   .summary = Step,
                   .summaryReads = {&wavegenEzDemoActive, &demoWgenAutoDemo, &demoSignal, &demoUpdateRate}},
                  {{0, action, NextStep, "Next"}, {5, action, EndSteps, "Exit"}});

}  // namespace
}  // namespace orvista
