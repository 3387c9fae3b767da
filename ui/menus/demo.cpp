// Demo signals: for training, and for trying the instrument without a signal of one's own.

#include "settings/demo/demo_controls.h"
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

std::string OutputText(const cCtrl&) {
    return MenuText(wavegenMode == eWgMode::demo ? text::on : text::off);
}
void SwitchOutput(const Binding&) {
    wavegenMode.Set(wavegenMode == eWgMode::demo ? eWgMode::off : eWgMode::demo);
}
void SendPulse(const Binding&) {
    wavegenConfig.Set();
}

const cMenu training({.id = eMenuId::training, .title = "Training Signals Menu"},
                     {{0, choice, OnlyPossible(&demoSignal), "Signal"},
                      {1, action, SwitchOutput, "Output", nullptr, "On/Off"},
                      {2, number, &demoPhase, "Phase", &hasPhase},
                      {2, action, SendPulse, "Transmit", &isSingle, "Single-Shot"}});

}  // namespace
}  // namespace orvista
