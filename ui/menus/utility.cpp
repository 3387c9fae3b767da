// The instrument itself: its ports, preferences, clock and care; and the menu that it starts with.

#include "runtime/hooks/hooks.h"
#include "runtime/lan/network_address.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/lan/address_entry.h"
#include "settings/lan/lan_actions.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/message_controls.h"
#include "settings/system/system_controls.h"
#include "settings/system/undo_setup.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/calibration_status.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/menus/texts.h"
#include "ui/messages/message_catalogue.h"
#include "ui/readouts/lan_panels.h"
#include "ui/state/menu_state.h"
#include "ui/views/credits.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

void ShowFirstSteps(const Binding&) {
    hooks::showMessage({.id = eMessage::gettingStarted, .type = MessageType::help});
}

void ShowQuickHelp(const Binding&) {
    constexpr int pressesForCredits = 4;
    static int presses = 0;
    if (++presses % pressesForCredits == 0 && !IsRemoteKeyMode()) return ShowCredits();
    hooks::showMessage({eMessage::holdKeyForHelp});
}

// Who can't read the present language finds the way to another one.
std::string LanguageLabelText() {
    constexpr std::pair<Lang, const char*> words[] = {{Lang::german, "Sprache"},
                                                      {Lang::french, "Langue"},
                                                      {Lang::spanish, "Idioma"},
                                                      {Lang::italian, "Lingua"},
                                                      {Lang::english, "Language"}};
    std::string text;
    for (const auto& [language, word] : words)
        if (IsLanguageLoaded(language)) text += (text.empty() ? "" : ", ") + std::string(word);
    return text;
}

const cMenu start({.id = eMenuId::start, .title = "Help Menu", .summary = LanguageLabelText},
                  {{.position = 0, .target = ShowFirstSteps, .label = "Getting", .second = "Started"},
                   {.position = 1, .target = ShowQuickHelp, .label = "Quick", .second = "Help"},
                   {2, submenu, eMenuId::training, {"Training", "demo signals"}, nullptr, {"Signals", "Training"}},
                   {3, choice, &selectLang, "Language"},
                   {4, submenu, eMenuId::demonstrations, "Demos"},
                   {5, submenu, eMenuId::guidedDemos, "Guided", nullptr, "Demos"}});

constexpr tMenuText aboutGround{"About Ground"}, aboutCenter{"About Center"};

const cMenu utility({.id = eMenuId::utility, .title = "Utility Menu"},
                    {{0, submenu, menus::io, "I/O"},
                     {1, submenu, eMenuId::fileExplorer, "File Explorer"},
                     {2, submenu, menus::utilityOptions, label::options},
                     {3, submenu, menus::service, "Service"},
                     {4, choice, &quickActionMode, "Quick Action"},
                     {5, submenu, menus::annotation, "Annotation"}});

const cMenu io({.id = menus::io, .title = "I/O Menu", .fallback = eMenuId::utility},
               {{0, action, ToggleIoOverview, "Overview"},
                {1, submenu, menus::lanSettings, "LAN Settings"},
                {2, action, ToggleLanConfig, "LAN Config"},
                {3, submenu, eMenuId::hostName, "Host Name"},
                {4, onOff, &lanIdentify, "Identify"}});

// The address that the softkeys edit.
std::string Address() {
    const cUi32Ctrl* const address = GetIpCtrlOfSelect(ipSelect);
    if (!address) return {};
    std::string text = ipSelect.FormatValue() + " ";
    for (int octet = 0; octet < 4; ++octet) {
        const std::string number = std::to_string(Octet(*address, octet));
        const bool isEdited = autoNetworkConfig == eState::off && octet == ipFieldSelect;
        text += (octet > 0 ? "." : "") + (isEdited ? "\033fg" + number + "\033fd" : number);
    }
    return text;
}
std::string OctetNumber(const cCtrl&) {
    return std::to_string(ipFieldSelect + 1);
}

// Automatic ones come from the network.
const cRule isManual = Is(autoNetworkConfig, eState::off);

const cRule isEdited = When(IsLanConfigChanged, {&ip, &subnetMask, &gatewayIp, &dns1Ip, &autoNetworkConfig, &hostName,
                                                 &domainName, &mdnsState, &mdnsDescription, &ip_publish, &lanStatus});

std::optional<bool> IsConfigured(int option) {
    return (eIpConfigCtrl{option} == eIpConfigCtrl::automatic ? autoNetworkConfig : mdnsState) == eState::on;
}
void SwitchOption(const Binding&) {
    cEnumCtrl<eState>& state = ipConfigCtrlSelect == eIpConfigCtrl::automatic ? autoNetworkConfig : mdnsState;
    state.Set(state ? eState::off : eState::on);
}

std::string Configuration(const cCtrl&) {
    return MenuText(autoNetworkConfig ? "Automatic" : "Manual");
}

const cMenu lanSettings(
    {.id = menus::lanSettings,
     .title = "LAN Settings Menu",
     .fallback = menus::io,
     .summary = Address,
     .summaryReads = {&ipSelect, &ipFieldSelect, &autoNetworkConfig, &ip, &subnetMask, &gatewayIp, &dns1Ip}},
    {{.position = 0,
      .kind = choice,
      .target = &ipConfigCtrlSelect,
      .label = {"Config", "network"},
      .valueText = Configuration,
      .choose = SwitchOption,
      .reads = {&autoNetworkConfig, &mdnsState},
      .isChecked = IsConfigured},
     {1, choice, &ipSelect, label::address},
     {.position = 2,
      .kind = number,
      .target = &ipFieldSelect,
      .label = "Octet",
      .usable = &isManual,
      .valueText = OctetNumber},
     {.position = 3, .kind = number, .target = &ipFieldValue, .label = "Value", .usable = &isManual},
     {.position = 4, .target = &configLan, .label = label::apply, .usable = &isEdited},
     {5, action, &defaultLan, "LAN", nullptr, {"Reset", "LAN"}}});

const cMenu options({.id = menus::utilityOptions, .title = "Options Menu", .fallback = eMenuId::utility},
                    {{0, submenu, menus::preferences, "Preferences"},
                     {1, submenu, eMenuId::autoscale, "Autoscale"},
                     {2, submenu, menus::screenSaver, "Screen Saver"},
                     {3, submenu, menus::rearPanel, "Rear Panel"},
                     {4, submenu, menus::clock, {"Clock", "time of day"}},
                     {5, choice, &selectLang, "Language"}});

std::string ExpandsAbout(int mode) {
    return MenuText(eExpandMode{mode} == eExpandMode::ground ? aboutGround : aboutCenter);
}

const cMenu preferences(
    {.id = menus::preferences, .title = "Preferences Menu", .fallback = eMenuId::utility},
    {{.position = 0, .kind = choice, .target = &expandMode, .label = "Expand", .choiceText = ExpandsAbout},
     {1, choice, &backlightLevel, "Backlight"},
     {2, onOff, &transparentReadout, "Transparent"},
     {3, onOff, &wfmAntialiasing, "Antialiasing"},
     DefaultLibrary(4)});

const cRule canUndo = When([] { return IsUndoAvailable(undoAutoscale); }, {&undoAutoscale});

const cMenu autoscaleMenu({.id = eMenuId::autoscale, .title = "Autoscale Menu", .fallback = eMenuId::utility},
                          {{0, action, &undoAutoscale, "Undo", nullptr, "Autoscale", &canUndo},
                           {1, onOff, &autoscaleFastDebugMode, "Fast Debug"},
                           {2, choice, &autoscaleChan, "Channels"},
                           {3, choice, &autoscaleAcq, "Acq Mode"},
                           {4, onOff, &autoscaleEnable, "Autoscale"}});

const cRule saves = IsNot(screenSaverSelect, eScreenSaverSelection::off);

void Preview(const Binding&) {
    screenSaverState.Set(ScreenSaverState::shown);
}

const cRule savesText = Is(screenSaverSelect, eScreenSaverSelection::userText);

const cMenu saver({.id = menus::screenSaver, .title = "Screen Saver Menu", .fallback = eMenuId::utility},
                  {{0, choice, &screenSaverSelect, "Saver"},
                   {1, number, &screenSaverTimeout, "Wait", &saves},
                   {2, submenu, eMenuId::screenSaverText, "Text", &savesText},
                   {3, onOff, &storeDemoState, "Store Demo"},
                   {4, action, Preview, "Preview", &saves},
                   {5, submenu, menus::pastimes, "Pastimes"}});

const cMenu pastimes({.id = menus::pastimes, .title = "Pastimes Menu", .fallback = menus::screenSaver},
                     {{0, number, &etchX, "X"},
                      {1, number, &etchY, "Y"},
                      {2, onOff, &etchPenState, "Pen"},
                      {3, choice, &etchColor, "Color"},
                      {4, action, &etchClear, {"Clear", "drawing"}, nullptr, {"Drawing", "Clear"}},
                      {5, onOff, &lostPressTheButton, "Countdown"}});

const cMenu rearPanel({.id = menus::rearPanel, .title = "Rear Panel Menu", .fallback = eMenuId::utility},
                      {{0, choice, &acqRefSignalMode, "Ref Signal"}, {1, choice, &auxOutput, "Trig Out"}});

const cMenu clock({.id = menus::clock, .title = "Clock Menu", .fallback = eMenuId::utility},
                  {{0, number, &year, "Year"},
                   {1, choice, &month, "Month"},
                   {2, number, &day, "Day"},
                   {3, number, &hour, "Hour"},
                   {4, number, &minute, "Minute"}});

void StartCableCal(const Binding&) {
    cableCal.Set(eCableCal::start);
}

std::string SkewOfCable() {
    return MenuText("Test Channel Skew") + " = " + chanSkew[IndexInKind(cableCalTestSrc)].FormatValue();
}

const cMenu cable({.id = menus::cableCalibration,
                   .title = "Cable Cal Menu",
                   .fallback = menus::service,
                   .summary = SkewOfCable,
                   .summaryReads = {&cableCalTestSrc, &chanSkew}},
                  {{0, choice, &cableCalRefSrc, "Reference"},
                   {1, choice, &cableCalTestSrc, {"Test", "channel of a cable"}},
                   {2, action, StartCableCal, "Start", nullptr, "Cable Cal"}});

const cMenu service({.id = menus::service, .title = "Service Menu", .fallback = eMenuId::utility},
                    {{0, action, &userCal, "Start", nullptr, "User Cal"},
                     {1, submenu, menus::cableCalibration, "Cable Cal"},
                     {2, action, &userSelftest, "Hardware", nullptr, "Self Test"},
                     {3, action, &userFpSelftest, "Front Panel", nullptr, "Self Test"},
                     {4, action, ShowCalAndProbeInfo, "Cal", nullptr, {"Status", "Cal"}},
                     {5, submenu, eMenuId::remoteLog, "Remote Log"}});

}  // namespace
}  // namespace orvista
