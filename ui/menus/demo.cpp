// Demo signals: for training, and for trying the instrument without a signal of one's own.

#include <chrono>
#include <utility>

#include "applications/demo/demo_setups.h"
#include "applications/demo/guided_demos.h"
#include "runtime/platform_profile.h"
#include "settings/demo/demo_controls.h"
#include "settings/system/loan.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_timer.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/softkeys/short_names.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// The menu of the steps is bound to this; when it no longer holds, that menu falls back to the
// guided demos.
const cRule plays = Is(demoModeWarning, eState::on);
// A single pulse can be sent only while the generator is in demo mode, so isSingle tests this as
// well as the signal. hasPhase and isSingle ask for different signals and never hold together,
// which lets Phase and Transmit share position 2.
const cRule hasPhase = Is(demoSignal, eDemoSig::sinePhase),
            isSingle = All(Is(wavegenMode, eWgMode::demo), Is(demoSignal, eDemoSig::ringingPulseSingle)),
            hasSetup = IsOneOf(demoSignal, {eDemoSig::ringingPulseSingle, eDemoSig::mso});

// Any mode other than demo is replaced by demo, and the next press switches off. A mode that was
// active before doesn't come back.
void SwitchOutput(const Binding&) {
    wavegenMode.Set(wavegenMode == eWgMode::demo ? eWgMode::off : eWgMode::demo);
}
// The generator has more modes than on and off, so the check mark needs its own test: it is set
// for the demo mode and for no other.
std::optional<bool> IsPlaying(int) {
    return wavegenMode == eWgMode::demo;
}
void SetUp(const Binding&) {
    SetUpForSignal(demoSignal);
}
void SendPulse(const Binding&) {
    wavegenConfig.Set();
}

// The Output softkey has wavegenMode as its target but its own handler and check, so it acts as a
// switch on a setting with several values.
const cMenu training({.id = eMenuId::training, .title = "Training Signals Menu"},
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

// Each demonstration triggers. When none comes, the channels hardly show its signals.
std::string Connections() {
    using tClock = std::chrono::steady_clock;
    // The text is returned as a summary line; an empty string means that there is nothing to
    // complain about.
    constexpr tMenuText whereFrom{"No signal: connect the demo outputs to channels 1 and 2"};
    // Triggers of these signals can be far apart, so a pause says nothing about the cables. While
    // one of them is chosen, the time starts anew at each call.
    constexpr cSet<eDemoSig> rare{eDemoSig::ringingPulseSingle, eDemoSig::dvmVoltage};
    constexpr auto patience = std::chrono::seconds(2);
    // Kept between calls and shared by the three menus that use this function, so going from one
    // to another doesn't restart the time by itself.
    static eDemoSig played{};
    static tClock::time_point quietSince;
    // The exchange stores the present signal and compares the one before it, so a change is
    // noticed once. It isn't reached while no demonstration is shown, but then the result is true
    // anyway.
    const bool isNew = !IsDemonstrationShown() || std::exchange(played, demoSignal) != demoSignal;
    // Time runs only while a trigger can be expected: a stopped instrument isn't a missing cable.
    // With the last reset at 10.0 s, a call at 12.0 s still returns nothing and one at 12.1 s
    // returns the hint.
    if (isNew || rare.IsMember(demoSignal) || runMode != eRunMode::running || PollTrigFound())
        quietSince = tClock::now();
    return tClock::now() - quietSince > patience ? MenuText(whereFrom) : "";
}

// --- Demonstrations of an application: the softkeys choose one, then go through its demonstrations

const cRule chooses = Is(appDemo, eAppDemo::none), runs = Not(&chooses);
// One application is chosen at a time, so at most one of these holds, and the five softkeys for
// their demonstrations can share position 0.
const cRule serial = Is(appDemo, eAppDemo::serial), trigger = Is(appDemo, eAppDemo::advancedTrigger),
            math = Is(appDemo, eAppDemo::advancedMath), powerAnalysis = Is(appDemo, eAppDemo::power),
            voltmeter = Is(appDemo, eAppDemo::voltmeter);

// Pressing it puts the value into appDemo. Then chooses no longer holds, and the softkeys for the
// applications make room for those of the chosen one.
tSoftkey Application(int position, eAppDemo demo, const tMenuText& label, const tMenuText& second = {}) {
    return {.position = position,
            .kind = action,
            .target = &appDemo,
            .label = label,
            .rule = &chooses,
            .second = second,
            .value = int(demo)};
}

// Null when no application is chosen, so a caller has to test the result or know that there is
// one.
cEnumBaseCtrl* ListOf(eAppDemo application) {
    switch (application) {
        case eAppDemo::serial:
            return &appDemoSerial;
        case eAppDemo::advancedTrigger:
            return &appDemoAdvTrig;
        case eAppDemo::advancedMath:
            return &appDemoAdvMath;
        case eAppDemo::power:
            return &appDemoPower;
        case eAppDemo::voltmeter:
            return &appDemoDvm;
        default:
            return nullptr;
    }
}

// Finds the smallest accepted value above the present one, whatever the order of the table. With 1
// chosen and a table of 5, 3, 1 it is 3, or 5 if 3 isn't accepted. Null after the last one and
// when no application is chosen.
const tEnumEntry* NextDemonstration() {
    const cEnumBaseCtrl* const list = ListOf(appDemo);
    const tEnumEntry* next = nullptr;
    // Without a list the loop runs over an empty table, so its body never uses the null pointer.
    for (const tEnumEntry& entry : list ? list->Table() : tEnumTable()) {
        const bool isBehind = entry.IsValue() && entry.value > list->Value() && list->Accepts(entry.value);
        // Entries that aren't values, and values that the setting refuses at present, are passed
        // over.
        if (isBehind && (!next || entry.value < next->value)) next = &entry;
    }
    return next;
}
// Asks the same function as GoOn, so the softkey names what a press will do. After the last
// demonstration both turn to the default setup.
std::string NameOfNext(const cCtrl&) {
    const tEnumEntry* const next = NextDemonstration();
    return MenuText(next ? BriefText(next->text) : tMenuText("Default Setup"));
}

void GoOn(const Binding&) {
    const tEnumEntry* const next = NextDemonstration();
    // A next entry exists only if there is a list, so ListOf can't be null in the first branch.
    // The casts give both branches the same type.
    next ? void(ListOf(appDemo)->SetValue(next->value)) : void(defaultSetup.Set());
}
void Exit(const Binding&) {
    GiveBack();
}
// The target made from the function gets a control in addition, which is why it is built in steps:
// pressing runs GoOn, while the softkey also refers to appDemo.
const tSoftkeyTarget nextOne = [] {
    tSoftkeyTarget target(GoOn);
    target.control = &appDemo;
    return target;
}();

// Two menus in one: while no application is chosen, the softkeys offer the applications;
// afterwards they offer its list, Next and Exit. Next reads the five lists because its text
// depends on the value of the one in use.
const cMenu demonstrations(
    {.id = eMenuId::demonstrations, .title = "Demonstrations Menu", .summary = Connections, .summaryCounts = true},
    {Application(0, eAppDemo::serial, {"Serial", "buses"}, "Buses"),
     Application(1, eAppDemo::advancedTrigger, {"Advanced", "triggers"}, "Triggering"),
     Application(2, eAppDemo::advancedMath, {"Advanced", "math"}, "Math"),
     Application(3, eAppDemo::power, {"Power", "measurements"}, "Measurements"),
     Application(4, eAppDemo::voltmeter, "DVM"),
     {0, choice, OnlyPossible(&appDemoSerial), "Demo", &serial},
     {0, choice, OnlyPossible(&appDemoAdvTrig), "Demo", &trigger},
     {0, choice, OnlyPossible(&appDemoAdvMath), "Demo", &math},
     {0, choice, &appDemoPower, "Demo", &powerAnalysis},
     {0, choice, &appDemoDvm, "Demo", &voltmeter},
     {.position = 1,
      .kind = action,
      .target = nextOne,
      .label = "Next",
      .rule = &runs,
      .valueText = NameOfNext,
      .reads = {&appDemoSerial, &appDemoAdvTrig, &appDemoAdvMath, &appDemoPower, &appDemoDvm}},
     {5, action, Exit, "Exit", &runs}});

// --- One after the other, in steps

// Wherever it is shown, the way back leads here.
void BeginDemo(const Binding& binding) {
    // Set before the demo begins, so that the way back is right whichever of these menus it leads
    // to.
    for (const eMenuId shownIn : {eMenuId::demoSteps, eMenuId::segments, eMenuId::analyze})
        SetMenuReturnId(shownIn, eMenuId::guidedDemos);
    // The value is the one that Guided put into the softkey.
    BeginGuidedDemo(eGuidedDemo{binding.value});
}

// Sets the menu directly instead of using the stored way back. NextStep uses it too.
void EndSteps(const Binding&) {
    menu.Set(eMenuId::guidedDemos);
}

// After the last step Next does the same as Exit.
void NextStep(const Binding& binding) {
    if (!NextGuidedStep()) EndSteps(binding);
}

// One handler serves the whole menu: the demo travels as the softkey's value, and BeginDemo turns
// it back into the enumeration.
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

// These ask what the instrument is equipped with, which no setting changes, so their lists of
// reads are empty.
const cRule hasDigital = When([] { return PlatformProfile().HasDigitalChannels(); }, {}),
            hasGenerator = When([] { return PlatformProfile().waveGenerator; }, {});

// Softkeys for equipment that isn't there are left out by their rules; the others keep their
// positions.
const cMenu guided(
    {.id = eMenuId::guidedDemos, .title = "Guided Demos Menu", .summary = Connections, .summaryCounts = true},
    {Guided(0, eGuidedDemo::updateRate, {"Update", "waveforms"}, {"Rate", "Update"}),
     Guided(1, eGuidedDemo::mixedSignals, "MSO", {}, &hasDigital),
     Guided(2, eGuidedDemo::serialBus, {"Serial", "buses"}, "Buses"),
     Guided(3, eGuidedDemo::segments, {"Segmented", "memory"}, "Memory"),
     Guided(4, eGuidedDemo::mask, {"Mask", "test"}, {"Test", "mask"}),
     Guided(5, eGuidedDemo::generator, "Wave Gen", {}, &hasGenerator)});

// The hint about the cables goes first, as a step can't be followed without signals. Then the
// generator's demo goes before the update rate, whose text needs its signal to be chosen. Other
// demos have no text for their steps.
std::string Step() {
    if (std::string missing = Connections(); !missing.empty()) return missing;
    if (wavegenEzDemoActive) return demoWgenAutoDemo.FormatValue();
    return demoSignal == eDemoSig::updateRate ? demoUpdateRate.FormatValue() : "";
}

// The reads cover the settings that Step uses. They can't cover the passing of time in
// Connections, hence summaryCounts as in the other menus that show the hint.
const cMenu steps({.id = eMenuId::demoSteps,
                   .title = "Demo Mode",
                   .rule = &plays,
                   .fallback = eMenuId::guidedDemos,
                   .summary = Step,
                   .summaryReads = {&wavegenEzDemoActive, &demoWgenAutoDemo, &demoSignal, &demoUpdateRate},
                   .summaryCounts = true},
                  {{0, action, NextStep, "Next"}, {5, action, EndSteps, "Exit"}});

}  // namespace
}  // namespace orvista
