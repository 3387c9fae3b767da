// Digital channels, their thresholds and buses.

#include "controls/engine.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// The number is the channel's value in the enumeration, not its place in the list.
std::optional<bool> IsShown(int source) {
    return IsDigitalShown(eChanId{source});
}
// Choosing a channel shows or hides it, and the choice itself stays as it is. That is why it is
// marked by hand, after the switch.
void SwitchShown(const Binding&) {
    ShowDigital({selDigChan}, !IsDigitalShown(selDigChan));
    selDigChan.Mark();
}

// The bus that is chosen.
std::optional<bool> IsBusShown(int) {
    // The argument isn't needed, since the answer is about the one chosen bus and not about an
    // entry of a list.
    return IsDigitalShown(selDigBus);
}
void SwitchBusShown(const Binding&) {
    ShowDigital({selDigBus}, !IsDigitalShown(selDigBus));
}
// Each bus has its own softkey at position 1, with the bus's own state as target. Press and check
// mark go through the chosen bus instead, so one pair of functions serves both. The rule that is
// passed must outlive the softkey, which keeps its address.
tSoftkey BusDisplay(cEnumCtrl<eState>& state, const cRule& chosen) {
    return {.position = 1,
            .kind = onOff,
            .target = &state,
            .label = label::display,
            .rule = &chosen,
            .choose = SwitchBusShown,
            .reads = {&digitalState},
            .isChecked = IsBusShown};
}

// Tells for an entry of the channel list whether it gets a check mark.
std::optional<bool> IsInBus(int source) {
    return IsBitInBus(eChanId{source});
}
// Takes the channel out of the bus if it is in it, else puts it in.
void SwitchInBus(const Binding&) {
    SetBitInBus(selDigBusChan, selDigBus, !IsBitInBus(selDigBusChan));
}

// Pods count from 0: with D7 - D0 alone the last pod is 0, and D15 - D8 make it 1. Softkeys for
// the upper eight channels depend on this.
const cRule hasInputs = IsPresent(digitalState), hasUpperPod = When([] { return PlatformProfile().LastPod() > 0; }, {});

// The channel list is a list of switches: SwitchShown acts on the chosen entry and IsShown checks
// the entries. It reads both states, because either can change what is shown.
const cMenu digital({.id = eMenuId::digital, .title = "Digital Channel Menu", .rule = &hasInputs},
                    {{.position = 0,
                      .kind = choice,
                      .target = &selDigChan,
                      .label = "Channel",
                      .choose = SwitchShown,
                      .reads = {&digitalState, &digitalBitState},
                      .isChecked = IsShown},
                     {1, action, &toggleAllPod1, "Turn on/off", &hasUpperPod, "D15 - D8"},
                     {2, action, &toggleAllPod0, "Turn on/off", nullptr, "D7 - D0"},
                     {3, submenu, menus::digitalThresholds, "Thresholds"},
                     {4, submenu, menus::digitalBus, "Bus"},
                     {5, choice, &digitalTraceSize, "Size"}});

// A level can be set only for the user's own logic family. For the upper pod the family alone
// isn't enough, as its setting could say so on an instrument without these channels.
const cRule user0 = Is(digitalPod0LogicFamily, eLogicFamily::user),
            user1 = All(&hasUpperPod, Is(digitalPod1LogicFamily, eLogicFamily::user));

// The upper pod comes first, as in the digital menu. Without it positions 0 and 1 have no
// softkeys, and the lower pod stays at 2 and 3.
const cMenu thresholds({.id = menus::digitalThresholds, .title = "Threshold Menu", .rule = &hasInputs},
                       {{0, choice, &digitalPod1LogicFamily, "D15 - D8", &hasUpperPod},
                        {1, number, &digitalPod1UserLevel, "User", &user1},
                        {2, choice, &digitalPod0LogicFamily, "D7 - D0"},
                        {3, number, &digitalPod0UserLevel, "User", &user0}});

// These exclude each other, so the softkeys of the two buses can share positions 1 and 5.
const cRule first = Is(digitalBusSelect, eDigBusId::bus1), second = Is(digitalBusSelect, eDigBusId::bus2);

// The channel list works as in the digital menu, but its check marks tell which bits belong to the
// bus. It reads the bits of both buses, as either can be the chosen one.
const cMenu bus({.id = menus::digitalBus, .title = "Digital Bus Menu", .rule = &hasInputs},
                {{0, choice, &digitalBusSelect, "Bus"},
                 BusDisplay(digitalBus1State, first),
                 BusDisplay(digitalBus2State, second),
                 {.position = 2,
                  .kind = choice,
                  .target = &selDigBusChan,
                  .label = "Channel",
                  .choose = SwitchInBus,
                  .reads = {&digitalBus1BitState, &digitalBus2BitState},
                  .isChecked = IsInBus},
                 {3, action, &toggleAllBusPod1, "Select", &hasUpperPod, "D15 - D8"},
                 {4, action, &toggleAllBusPod0, "Select", nullptr, "D7 - D0"},
                 {5, choice, &digitalBus1Base, label::base, &first},
                 {5, choice, &digitalBus2Base, label::base, &second}});

}  // namespace
}  // namespace orvista
