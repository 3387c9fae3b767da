// The instrument itself: its ports, preferences, clock and care; and the menu that it starts with.

#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/display/display_controls.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/message_controls.h"
#include "settings/system/system_controls.h"
#include "settings/system/undo_setup.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/messages/help_numbers.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

constexpr int holdAnyKey = 9;

void showFirstSteps(const Binding&) {
    hooks::showMessage({.number = help::gettingStarted, .type = MessageType::panelWaits});
}

const cMenu start(
    {.id = eMenuId::start, .title = {2843, "Help Menu"}},
    {{.position = 0, .target = showFirstSteps, .label = {0, "Getting"}, .second = {1, "Started"}},
     {.position = 1, .target = showNotice, .label = {2, "Quick"}, .second = {3, "Help"}, .value = holdAnyKey},
     {3, choice, &selectLang, {2844, "Language"}}});

constexpr tMenuText aboutGround{2906, "About Ground"}, aboutCenter{2907, "About Center"};

const cMenu utility({.id = eMenuId::utility, .title = {2845, "Utility Menu"}},
                    {{0, submenu, menus::io, {2846, "I/O"}},
                     {1, submenu, menus::utilityOptions, label::options},
                     {2, submenu, menus::clock, {2847, "Clock"}},
                     {3, submenu, menus::service, {2848, "Service"}},
                     {4, choice, &quickActionMode, {2849, "Quick Action"}},
                     {5, choice, &selectLang, {2844, "Language"}}});

const cRule isFixed = Is(autoNetworkConfig, eState::off);

// The address that the softkeys edit. Its first number is the lowest byte.
std::string Address() {
    const cUi32Ctrl* const addresses[] = {&ip, &subnetMask, &gatewayIp, &dns1Ip};
    const auto selected = static_cast<std::size_t>(ipSelect.Get());
    if (selected >= std::size(addresses)) return {};
    const std::uint32_t address = *addresses[selected];
    std::string text = ipSelect.FormatValue() + " ";
    for (int byte = 0; byte < 4; ++byte) text += (byte ? "." : "") + std::to_string(address >> 8 * byte & 255);
    return text;
}

const cMenu io({.id = menus::io,
                .title = {2850, "I/O Menu"},
                .rule = &notYet,
                .fallback = eMenuId::utility,
                .summary = Address,
                .summaryReads = {&ipSelect, &ip, &subnetMask, &gatewayIp, &dns1Ip}},
               {{0, onOff, &autoNetworkConfig, {2851, "Automatic"}},
                {.position = 1, .kind = choice, .target = &ipSelect, .label = label::address, .usable = &isFixed},
                {.position = 2, .kind = number, .target = &ipFieldSelect, .label = {2852, "Octet"}, .usable = &isFixed},
                {.position = 3, .kind = number, .target = &ipFieldValue, .label = {2853, "Value"}, .usable = &isFixed},
                {4, action, &configLan, label::apply},
                {5, action, &defaultLan, {2854, "LAN"}, nullptr, {2855, "Reset"}}});

const cMenu options({.id = menus::utilityOptions, .title = {2856, "Options Menu"}, .fallback = eMenuId::utility},
                    {{0, submenu, menus::preferences, {2857, "Preferences"}},
                     {1, submenu, eMenuId::autoscale, {2858, "Autoscale"}},
                     {2, submenu, menus::screenSaver, {2859, "Screen Saver"}},
                     {3, submenu, menus::rearPanel, {2860, "Rear Panel"}}});

std::string ExpandsAbout(int mode) {
    return MenuText(eExpandMode{mode} == eExpandMode::ground ? aboutGround : aboutCenter);
}

const cMenu preferences(
    {.id = menus::preferences, .title = {2861, "Preferences Menu"}, .fallback = eMenuId::utility},
    {{.position = 0, .kind = choice, .target = &expandMode, .label = {2862, "Expand"}, .choiceText = ExpandsAbout},
     {1, choice, &backlightLevel, {2863, "Backlight"}},
     {2, onOff, &transparentReadout, {1245, "Transparent"}},
     {3, onOff, &wfmAntialiasing, {2864, "Antialiasing"}}});

const cRule canUndo = When([] { return IsUndoAvailable(undoAutoscale); }, {&undoAutoscale});

const cMenu autoscaleMenu({.id = eMenuId::autoscale, .title = {2865, "Autoscale Menu"}, .fallback = eMenuId::utility},
                          {{0, action, &undoAutoscale, {2698, "Undo"}, nullptr, {2858, "Autoscale"}, &canUndo},
                           {1, onOff, &autoscaleFastDebugMode, {1766, "Fast Debug"}},
                           {2, choice, &autoscaleChan, {2866, "Channels"}},
                           {3, choice, &autoscaleAcq, {2708, "Acq Mode"}},
                           {4, onOff, &autoscaleEnable, {2858, "Autoscale"}}});

const cRule saves = IsNot(screenSaverSelect, eScreenSaverSelection::off);

const cMenu saver(
    {.id = menus::screenSaver, .title = {2867, "Screen Saver Menu"}, .rule = &notYet, .fallback = eMenuId::utility},
    {{0, choice, &screenSaverSelect, {2868, "Saver"}}, {1, number, &screenSaverTimeout, {2869, "Wait"}, &saves}});

const cMenu rearPanel({.id = menus::rearPanel, .title = {2870, "Rear Panel Menu"}, .fallback = eMenuId::utility},
                      {{0, choice, &acqRefSignalMode, {2619, "Ref Signal"}},
                       {1, choice, &auxOutput, {2871, "Trig Out"}}});

const cMenu clock({.id = menus::clock, .title = {2872, "Clock Menu"}, .fallback = eMenuId::utility},
                  {{0, number, &year, {313, "Year"}},
                   {1, choice, &month, {314, "Month"}},
                   {2, number, &day, {315, "Day"}},
                   {3, number, &hour, {316, "Hour"}},
                   {4, number, &minute, {317, "Minute"}}});

const cRule isUnprotected = Is(calProtect, eState::off);

const cMenu service({.id = menus::service, .title = {2873, "Service Menu"}, .fallback = eMenuId::utility},
                    {{.position = 0,
                      .kind = action,
                      .target = &userCal,
                      .label = {2874, "Start"},
                      .rule = &notYet,
                      .second = {2875, "User Cal"},
                      .usable = &isUnprotected},
                     {1, onOff, &calProtect, {2876, "Cal Protect"}},
                     {2, action, &userSelftest, {2877, "Hardware"}, nullptr, {2878, "Self Test"}},
                     {3, action, &userFpSelftest, {2879, "Front Panel"}, nullptr, {2878, "Self Test"}}});

}  // namespace
}  // namespace orvista
