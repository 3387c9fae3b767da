/*
 * Decides which menu is shown, which quantity the entry knob turns and what a press of each
 * softkey does. A request for a menu passes ChkMenu, which may replace it, and then EffMenu. As
 * connectSoftkey depends on menu and menuEntryIn, its handler then binds the softkeys anew and
 * picks an entry that can be turned, while the entry's own handler remembers the choice for each
 * menu and binds the knob. The bindings and remembered entries are state shared by these handlers.
 */
#include <algorithm>
#include <array>
#include <atomic>

#include "controls/engine.h"
#include "controls/menu_texts/serial.h"
#include "runtime/hooks/hooks.h"
#include "settings/demo/demo_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/loan.h"
#include "settings/system/message_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/softkeys/softkey_row.h"
#include "ui/state/menu_state.h"

namespace orvista {
namespace {

using namespace ctrl;

// --- Which menu

std::atomic<bool> remoteKeyMode = false;

// Looks one step ahead only: the fallback of the fallback isn't tried. A menu without a row, or
// one whose fallback can't be shown either, gives horizontal, which is returned without a test and
// so must always be able to be shown.
eMenuId AvailableFallback(eMenuId wanted) {
    const cMenu* row = FindMenu(wanted);
    const eMenuId fallback = row ? row->Head().fallback : eMenuId::horizontal;
    return IsMenuAvailable(fallback) ? fallback : eMenuId::horizontal;
}

// A menu that can't be shown leaves the one that is shown, if that still can be.
eCheck ChkMenu(cCtrl&) {
    const eMenuId shown = menu, wanted = menu.Requested();
    if (!IsMenuAvailable(wanted)) {
        // Asking again for the menu that is shown means that it has become unavailable itself, so
        // there is nothing to stay on. It then gives way to its fallback without a message, since
        // nobody asked for another menu.
        const bool stays = wanted != shown && IsMenuAvailable(shown);
        menu.Request(stays ? shown : AvailableFallback(wanted));
        if (wanted != shown) hooks::showMessage({eMessage::notAvailable});
    }
    return menu.StandardCheck();
}

// Of a demonstration, or whoever else shows his own settings there. Its submenus, and the one of a file that is being
// saved, belong to it.
bool IsMenuOfLoanLeft() {
    const eMenuId shownIn = MenuOfLoan();
    if (shownIn == eMenuId::none || menu == eMenuId::cancel) return false;
    eMenuId shown = menu;
    // Climbs from the shown menu by its fallbacks. A submenu that leads up to shownIn ends the
    // loop there and keeps the loan; reaching horizontal or a menu without a row first means that
    // the loan was left. Fallbacks must not form a circle, or the loop wouldn't end.
    while (shown != shownIn && shown != eMenuId::horizontal && FindMenu(shown))
        shown = FindMenu(shown)->Head().fallback;
    return shown != shownIn;
}

eMenuId menuBeforeFiles = eMenuId::off;

void EffMenu(cCtrl&) {
    using enum eMenuId;
    const std::initializer_list<eMenuId> filesMenus{saveRecall,          save,          saveAs, saveFileName,
                                                    saveDetails,         recall,        cancel, menus::print,
                                                    menus::printOptions, networkPrinter};
    // Going from horizontal to save and on to saveAs stores horizontal at the first change. At the
    // second one the previous menu is save, which is in the list, so horizontal stays.
    if (std::ranges::find(filesMenus, menu.Previous()) == filesMenus.end()) menuBeforeFiles = menu.Previous();
    if (IsMenuOfLoanLeft()) GiveBack();
}

// --- What the entry knob turns

// Each menu remembers its entries: the knob turns the same again when the menu comes back.
struct tEntriesOfMenu {
    // In both fields 0 means no entry, as ChooseEntry accepts only numbers above 0.
    int current = 0;
    int before = 0;
};
std::array<tEntriesOfMenu, menuCount> entriesOfMenus;
// The list is built at the first call, so SetDirectEntry works even while globals of other source
// files are being initialised.
std::vector<tDirectEntry>& DirectEntries() {
    static std::vector<tDirectEntry> entries;
    return entries;
}
// BindKey gets the addresses of these two, so they have to outlive the binding. BindEntryKnob
// overwrites them in place.
Binding entryTurn, entryPush;

// The pointer leads into the vector and holds only until SetDirectEntry changes the list.
const tDirectEntry* FindDirectEntry(int entry) {
    const auto& entries = DirectEntries();
    const auto found =
        std::find_if(entries.begin(), entries.end(), [&](const tDirectEntry& each) { return each.number == entry; });
    return found == entries.end() ? nullptr : &*found;
}

void BindEntryKnob(int entry) {
    const tDirectEntry* direct = FindDirectEntry(entry);
    entryTurn = direct ? direct->turn : EntryKnobOf(SoftkeyOfEntry(entry));
    entryPush = direct ? direct->push : EntryPushOf(SoftkeyOfEntry(entry));
    BindKey(HKNB_ENTRY, &entryTurn);
    BindKey(PK_ENTRY, &entryPush);
}

void EffMenuEntryIn(cCtrl&) {
    const int entry = static_cast<int>(menuEntryIn.Get());
    // A direct entry isn't remembered, so the menu's memory keeps the softkey entries to return to
    // afterwards.
    if (!FindDirectEntry(entry)) {
        tEntriesOfMenu& entries = entriesOfMenus[static_cast<std::size_t>(menu.Get())];
        // Only a different entry moves the current one to before. From {5, 3}, entry 8 gives {8,
        // 5}; a second 8 would give {8, 8} without the test and lose the 5.
        if (entries.current != entry) entries = {entry, entries.current};
    }
    BindEntryKnob(entry);
}

// What has taken the entry's place: another quantity on the same softkey, such as the period for the frequency.
int SuccessorOf(int entry, const std::array<tShownSoftkey, softkeyCount>& softkeys) {
    const tSoftkey* row = SoftkeyOfEntry(entry).row;
    const cMenu* shown = FindMenu(menu);
    // Rows are compared by address. The row of another menu may have the same position, but says
    // nothing about what took its place here, so it gives 0, which can't be turned.
    const bool isOfMenu =
        row && shown && std::ranges::any_of(shown->Softkeys(), [row](const tSoftkey& own) { return &own == row; });
    return isOfMenu ? softkeys[static_cast<std::size_t>(row->position)].entry : 0;
}

// The entry that is set or its successor, the menu's last ones, or its first one: whichever can be turned now.
int ChooseEntry(const std::array<tShownSoftkey, softkeyCount>& softkeys) {
    const tEntriesOfMenu& entries = entriesOfMenus[static_cast<std::size_t>(menu.Get())];
    // Softkeys without an entry could match a reset entry of 0, hence the test for more than 0.
    const auto canTurn = [&](int entry) {
        return std::any_of(softkeys.begin(), softkeys.end(), [&](const tShownSoftkey& softkey) {
            return softkey.entry == entry && softkey.entry > 0 && softkey.IsUsable();
        });
    };
    const int entryIn = static_cast<int>(menuEntryIn.Get());
    // The order is the priority. If entry 12 has made way for 13 on its softkey, 12 is no longer
    // found, and 13 comes next, ahead of what the menu remembers.
    for (const int entry : {entryIn, SuccessorOf(entryIn, softkeys), entries.current, entries.before}) {
        if (canTurn(entry)) return entry;
    }
    const auto first =
        std::find_if(softkeys.begin(), softkeys.end(), [&](const auto& softkey) { return canTurn(softkey.entry); });
    return first == softkeys.end() ? 0 : first->entry;
}

// --- What the softkeys do

std::array<Binding, softkeyCount> softkeyBindings;

// The menus' rules tell which settings decide about softkeys.
void IniConnectSoftkey(cCtrl& control) {
    // The dependencies named in the definition are only the fixed ones. Without those added here,
    // a setting that decides about a softkey could change and leave the old softkey standing.
    for (cCtrl* setting : SettingsOfMenus()) control.Follow(*setting);
    ConnectSummary();
}

void RclConnectSoftkey(cCtrl& control) {
    // Marked at each recall, so that the softkeys are connected afresh to the settings that came
    // back.
    control.Mark();
}

void EffConnectSoftkey(cCtrl&) {
    if (!IsMenuAvailable(menu)) menu.Mark();  // for want of what it was about
    ApplyMenuFileTypes(menu);
    // One snapshot serves the key bindings, the screen and the choice of the entry, so the three
    // agree.
    const auto softkeys = SoftkeysOf(menu);
    for (int position = 0; position < softkeyCount; ++position) {
        Binding& binding = softkeyBindings[static_cast<std::size_t>(position)];
        binding = SoftkeyPressOf(softkeys[static_cast<std::size_t>(position)], position);
        // The key gets an address in softkeyBindings, which lasts beyond this call. A softkey
        // without a press gets nullptr, so that the binding of the former menu doesn't stay on it.
        BindKey(SOFTKEY1 + position, binding.press ? &binding : nullptr);
    }
    ShowSoftkeys(softkeys);
    // A direct entry keeps the knob while softkeys are rebuilt around it.
    if (!FindDirectEntry(static_cast<int>(menuEntryIn.Get()))) {
        const int entry = ChooseEntry(softkeys);
        // This node depends on menuEntryIn, so the change brings the handler round again. By then
        // the chosen entry is in and ChooseEntry tries it first, so nothing is set a second time.
        if (entry != static_cast<int>(menuEntryIn.Get())) menuEntryIn.Set(eEntryInputDeviceId{entry}, quiet);
        BindEntryKnob(entry);  // its setting may be another one: that of the next channel
    }
}

// Lists of triggers name a serial bus with its protocol: "Serial 1 (I2C)".
void EffUpdateTrigModeNode(cCtrl&) {
    constexpr tMenuText names[] = {text::serial1WithProtocol, text::serial2WithProtocol, text::serial3WithProtocol,
                                   text::serial4WithProtocol};
    for (int bus = 0; bus < serialBusSlots; ++bus) {
        const char* const protocol = ProtocolOf(bus).name;
        // A protocol without a name adds an empty text, so that no empty parentheses appear.
        AddToMenuText(names[bus], *protocol ? " (" + std::string(protocol) + ")" : "");
    }
    trigMode.GuiMark();
    searchMode.GuiMark();
}

}  // namespace

// The former entry of the same number is erased first, as FindDirectEntry stops at the first
// match. BindEntryKnob copies the bindings, so a knob that is already bound keeps the old ones
// until the entry is bound again.
void SetDirectEntry(const tDirectEntry& entry) {
    std::erase_if(DirectEntries(), [&](const tDirectEntry& each) { return each.number == entry.number; });
    DirectEntries().push_back(entry);
}

void PostMenuEntryIn(int entry) {
    PostCtrlMsg(ctrl::menuEntryIn, double(entry));
}
void PostMenuEntryInReset() {
    // Zero can't be turned, so the knob goes back to what the menu remembers: {5, 3} becomes {0,
    // 5}, and ChooseEntry can find 5 again through before.
    PostMenuEntryIn(0);
}

void ShowMenu(eMenuId shown) {
    // The order counts: the menu is set, then the control system works off what follows from it,
    // softkeys included, and only then are the views brought up to date.
    ctrl::menu.Set(shown, ctrl::quiet);
    ctrl::ResolveCtrlSys();
    hooks::resolveViews();
}

eMenuId MenuBeforeFiles() {
    return menuBeforeFiles;
}

void SetRemoteKeyMode(bool on) {
    remoteKeyMode = on;
}
bool IsRemoteKeyMode() {
    return remoteKeyMode;
}
bool IsMenuHiddenFromRemote(eMenuId menu) {
    using enum eMenuId;
    constexpr eMenuId hidden[] = {menus::io, defaultOrErase, menus::service, fileExplorer, networkPrinter};
    return remoteKeyMode && std::ranges::find(hidden, menu) != std::end(hidden);
}

}  // namespace orvista

namespace orvista::ctrl {

namespace {

// The next visitor finds the store's demonstration as the one before did.
void EffScreenSaverState(cCtrl&) {
    if (screenSaverState == ScreenSaverState::shown && storeDemoState) demoSetupStoreDemo.Set(quiet);
}

}  // namespace

// clang-format off
cEnumCtrl<eMenuId> menu({
    .group = Group::ui, .index = 0, .name = "menu", .label = "Menu", .initial = eMenuId::start, .count = menuCount,
    .unlimited = true, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&configTimeMode, &canTrig, &linTrig, &frayTrig, &frayError, &searchMode, &fgenSignal, &demoModeWarning},
    .check = ChkMenu, .onChange = EffMenu,
});
// No check guards the number. EffConnectSoftkey replaces an entry that can't be turned, unless it
// is a direct one.
cEnumCtrl<eEntryInputDeviceId> menuEntryIn({
    .group = Group::ui, .index = 1, .name = "menuEntryIn", .label = "Menu Entry Index", .count = entryCount,
    .unlimited = true, .attributes = notRecalled,
    .onChange = EffMenuEntryIn,
});
// Exists for its dependencies: a change of any of them runs the one handler that rebuilds the
// softkeys.
cMntCtrl connectSoftkey({
    .group = Group::ui, .index = 25, .name = "connectSoftkey", .label = "Connect Softkey",
    .dependsOn = {&menu, &menuEntryIn, &saveFormat, &selectRecallType},
    .initialise = IniConnectSoftkey, .recall = RclConnectSoftkey, .onChange = EffConnectSoftkey,
});
cEnumCtrl<ScreenSaverState> screenSaverState({
    .group = Group::ui, .index = 26, .name = "screenSaverState", .label = "Screen Saver State", .count = 3,
    .attributes = notRecalled | noLimitMessage,
    .onChange = EffScreenSaverState,
});
cEnumCtrl<eFuncSel> funcSel({
    .group = Group::ui, .index = 49, .name = "funcSel", .label = "Function Select", .initial = eFuncSel::f1,
    .attributes = notRecalled | noLimitMessage,
});
cMntCtrl updateTrigModeNode({
    .group = Group::ui, .index = 92, .name = "updateTrigModeNode", .label = "Update Trig Mode Node",
    .dependsOn = {&serialDecodeMode},
    .onChange = EffUpdateTrigModeNode,
});
// clang-format on

}  // namespace orvista::ctrl
