// Demo signals: for training, and for trying the instrument without a signal of one's own.

#include "settings/demo/demo_controls.h"
#include "settings/system/system_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

const cRule plays = Is(wavegenMode, eWgMode::demo);
const cRule hasPhase = Is(demoSignal, eDemoSig::sinePhase),
            isSingle = All(&plays, Is(demoSignal, eDemoSig::ringingPulseSingle));

void SwitchOutput(const Binding&) {
    wavegenMode.Set(wavegenMode == eWgMode::demo ? eWgMode::off : eWgMode::demo);
}
void SendPulse(const Binding&) {
    wavegenConfig.Set();
}

constexpr tMenuText howToEnd{"Default Setup ends the demonstration"};
std::string Warning() {
    return demoModeWarning ? MenuText(howToEnd) : "";
}
std::string Step() {
    return wavegenEzDemoActive == eState::on ? demoWgenAutoDemo.FormatValue() : "";
}

const cMenu training(
    {.id = eMenuId::training, .title = "Training Signals Menu", .summary = Warning, .summaryReads = {&demoModeWarning}},
    {{0, choice, OnlyPossible(&demoSignal), "Signal"},
     {1, action, SwitchOutput, "Output", nullptr, "On/Off"},
     {2, number, &demoPhase, "Phase", &hasPhase},
     {2, action, SendPulse, "Transmit", &isSingle, "Single-Shot"}});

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

const cRule isGuided = Is(wavegenEzDemoActive, eState::on), isNotGuided = Is(wavegenEzDemoActive, eState::off);

const cMenu generatorTour({.id = eMenuId::generatorTour,
                           .title = "Wave Generator Tour Menu",
                           .summary = Step,
                           .summaryReads = {&wavegenEzDemoActive, &demoWgenAutoDemo}},
                          {{0, action, &demoSetupWgenStart, "Start", &isNotGuided},
                           {0, action, &demoSetupWgenNext, "Next", &isGuided},
                           {1, action, &demoSetupWgenStop, "Exit", &isGuided}});

}  // namespace
}  // namespace orvista
