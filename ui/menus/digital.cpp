// Digital channels, their thresholds and buses.

#include "settings/digital/digital_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

const cMenu digital({.id = eMenuId::digital, .title = {2666, "Digital Channel Menu"}},
                    {{0, choice, &digitalChanSelect, {2667, "Channel"}},
                     {1, action, &toggleAllPod1, {2668, "Turn on/off"}, nullptr, {2669, "D15 - D8"}},
                     {2, action, &toggleAllPod0, {2668, "Turn on/off"}, nullptr, {2670, "D7 - D0"}},
                     {3, submenu, menus::digitalThresholds, {2671, "Thresholds"}},
                     {4, submenu, menus::digitalBus, {2672, "Bus"}},
                     {5, choice, &digitalTraceSize, {2673, "Size"}}});

const cRule user0 = Is(digitalPod0LogicFamily, eLogicFamily::user),
            user1 = Is(digitalPod1LogicFamily, eLogicFamily::user);

const cMenu thresholds({.id = menus::digitalThresholds, .title = {2674, "Threshold Menu"}},
                       {{0, choice, &digitalPod1LogicFamily, {2669, "D15 - D8"}},
                        {1, number, &digitalPod1UserLevel, {29, "User"}, &user1},
                        {2, choice, &digitalPod0LogicFamily, {2670, "D7 - D0"}},
                        {3, number, &digitalPod0UserLevel, {29, "User"}, &user0}});

const cRule first = Is(digitalBusSelect, eDigBusId::bus1), second = Is(digitalBusSelect, eDigBusId::bus2);

const cMenu bus({.id = menus::digitalBus, .title = {2675, "Digital Bus Menu"}},
                {{0, choice, &digitalBusSelect, {2672, "Bus"}},
                 {1, onOff, &digitalBus1State, label::display, &first},
                 {1, onOff, &digitalBus2State, label::display, &second},
                 {2, choice, &selDigBusChan, {2667, "Channel"}},
                 {3, action, &toggleAllBusPod1, {2676, "Select"}, nullptr, {2669, "D15 - D8"}},
                 {4, action, &toggleAllBusPod0, {2676, "Select"}, nullptr, {2670, "D7 - D0"}},
                 {5, choice, &digitalBus1Base, label::base, &first},
                 {5, choice, &digitalBus2Base, label::base, &second}});

}  // namespace
}  // namespace orvista
