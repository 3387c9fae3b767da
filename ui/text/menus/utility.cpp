// The instrument itself: its ports, preferences, clock and care; and the menu that it starts with.

#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/calibration/calibration_controls.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/lan/lan_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/system/message_controls.h"
#include "settings/areas/system/system_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/text/menus/menu_numbers.h"
#include "ui/text/menus/menu_table.h"
#include "ui/text/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Goes to showNotice as the value of the entry. In the German message table, number 9 is the
// request to hold a key for help.
constexpr int holdAnyKey = 9;

// Positions 1 and 2 stay empty, so Language stands at position 3. A label pairs a number with its
// English words; 2845 serves the utility menu too, where it leads to the same control, selectLang.
const cMenu start({.id = eMenuId::start, .title = {2844, "Help Menu"}}, {{.position = 0,
                                                                          .kind = action,
                                                                          .target = showNotice,
                                                                          .label = {2, "Quick"},
                                                                          .second = {3, "Help"},
                                                                          .value = holdAnyKey},
                                                                         {3, choice, &selectLang, {2845, "Language"}}});

// A submenu entry names its menu by id, so each id here has to match the .id of one of the menus
// below. Positions 0 to 5 fill the row of softkeys: layout::Softkey(5) spans x 667 to 792, and a
// position 6 would begin at 799.
const cMenu utility({.id = eMenuId::utility, .title = {2846, "Utility Menu"}},
                    {{0, submenu, menus::io, {2847, "I/O"}},
                     {1, submenu, menus::utilityOptions, label::options},
                     {2, submenu, menus::clock, {2848, "Clock"}},
                     {3, submenu, menus::service, {2849, "Service"}},
                     {4, choice, &quickActionMode, {2850, "Quick Action"}},
                     {5, choice, &selectLang, {2845, "Language"}}});

// True while the automatic configuration is off. Entries take the address of the rule, so it has
// to stay at namespace scope, where it lives as long as the menu.
const cRule isFixed = Is(autoNetworkConfig, eState::off);

// Address, octet and value hang on isFixed. Automatic carries no rule itself, otherwise nobody
// could switch it off here to reach those three. Apply and the LAN reset don't depend on it
// either; the nullptr fills the place where the saver menu passes its rule.
const cMenu io({.id = menus::io, .title = {2851, "I/O Menu"}, .fallback = eMenuId::utility},
               {{0, onOff, &autoNetworkConfig, {2852, "Automatic"}},
                {.position = 1, .kind = choice, .target = &ipSelect, .label = label::address, .usable = &isFixed},
                {.position = 2, .kind = number, .target = &ipFieldSelect, .label = {2853, "Octet"}, .usable = &isFixed},
                {.position = 3, .kind = number, .target = &ipFieldValue, .label = {2854, "Value"}, .usable = &isFixed},
                {4, action, &configLan, label::apply},
                {5, action, &defaultLan, {2855, "LAN"}, nullptr, {2856, "Reset"}}});

// Leads to submenus only. The four menus behind it name the utility menu as their fallback, not
// this one.
const cMenu options({.id = menus::utilityOptions, .title = {2857, "Options Menu"}, .fallback = eMenuId::utility},
                    {{0, submenu, menus::preferences, {2858, "Preferences"}},
                     {1, submenu, menus::autoscaleOptions, {2859, "Autoscale"}},
                     {2, submenu, menus::screenSaver, {2860, "Screen Saver"}},
                     {3, submenu, menus::rearPanel, {2861, "Rear Panel"}}});

// The kind of an entry goes with what its control holds: onOff for an eState, as with
// autoNetworkConfig in isFixed, and choice for one of several values, as with screenSaverSelect
// below.
const cMenu preferences({.id = menus::preferences, .title = {2862, "Preferences Menu"}, .fallback = eMenuId::utility},
                        {{0, choice, &expandMode, {2863, "Expand"}},
                         {1, choice, &backlightLevel, {2864, "Backlight"}},
                         {2, onOff, &transparentReadout, {1245, "Transparent"}},
                         {3, onOff, &wfmAntialiasing, {2865, "Antialiasing"}}});

// Label 2859 serves twice, for the switch here and for the submenu in the options menu, each with
// its own copy of the English word, so a change has to reach both. The other three entries have no
// rule: this menu leaves them usable while autoscale is off.
const cMenu autoscaleOptions({.id = menus::autoscaleOptions,
                              .title = {2866, "Autoscale Menu"},
                              .fallback = eMenuId::utility},
                             {{0, onOff, &autoscaleEnable, {2859, "Autoscale"}},
                              {1, choice, &autoscaleChan, {2867, "Channels"}},
                              {2, choice, &autoscaleAcq, {2708, "Acq Mode"}},
                              {3, onOff, &autoscaleFastDebugMode, {1766, "Fast Debug"}}});

// True for each selection but off, so a further kind of saver would count without a change here.
// While off is chosen, Wait isn't usable.
const cRule saves = IsNot(screenSaverSelect, eScreenSaverSelection::off);

const cMenu saver({.id = menus::screenSaver, .title = {2868, "Screen Saver Menu"}, .fallback = eMenuId::utility},
                  {{0, choice, &screenSaverSelect, {2869, "Saver"}},
                   {1, number, &screenSaverTimeout, {2870, "Wait"}, &saves}});

const cMenu rearPanel({.id = menus::rearPanel, .title = {2871, "Rear Panel Menu"}, .fallback = eMenuId::utility},
                      {{0, choice, &acqRefSignalMode, {2619, "Ref Signal"}},
                       {1, choice, &auxOutput, {2872, "Trig Out"}}});

// There is no Apply entry as in the I/O menu: each entry is bound straight to the control for its
// own part of the time. Month is a choice, the others are numbers.
const cMenu clock({.id = menus::clock, .title = {2873, "Clock Menu"}, .fallback = eMenuId::utility},
                  {{0, number, &year, {313, "Year"}},
                   {1, choice, &month, {314, "Month"}},
                   {2, number, &day, {315, "Day"}},
                   {3, number, &hour, {316, "Hour"}},
                   {4, number, &minute, {317, "Minute"}}});

// Keeps the user calibration from being started while its protection is on.
const cRule isUnprotected = Is(calProtect, eState::off);

// Cal Protect stands beside the entry that it locks: to use Start, somebody first switches
// position 1 off. The two self tests carry no rule, so the protection doesn't hold them back.
const cMenu service({.id = menus::service, .title = {2874, "Service Menu"}, .fallback = eMenuId::utility},
                    {{.position = 0,
                      .kind = action,
                      .target = &userCal,
                      .label = {2875, "Start"},
                      .second = {2876, "User Cal"},
                      .usable = &isUnprotected},
                     {1, onOff, &calProtect, {2877, "Cal Protect"}},
                     {2, action, &userSelftest, {2878, "Hardware"}, nullptr, {2879, "Self Test"}},
                     {3, action, &userFpSelftest, {2880, "Front Panel"}, nullptr, {2879, "Self Test"}}});

}  // namespace
}  // namespace orvista
