/*
 * Carries out key presses: they set a control, change the menu or show a message. Handlers that
 * open a menu go through SelectMenu, which also records where that menu returns to, and
 * ReturnToPreviousMenu follows this record. Its result tells the switching handlers whether the
 * menu has only just appeared.
 */
#include "ui/input/press_handlers.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "controls/action_control.h"
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/loan.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_table.h"

namespace orvista {
namespace {

std::array<eMenuId, menuCount>& ReturnMenus() {
    static auto menus = [] {
        std::array<eMenuId, menuCount> none;
        none.fill(eMenuId::none);
        return none;
    }();
    return menus;
}

bool IsMenu(eMenuId menu) {
    return menu >= eMenuId::off && static_cast<int>(menu) < menuCount;
}

// A control that is neither a choice nor a number reads as 0, so a toggle sets it to 1.
double NumberOf(const ctrl::cCtrl& control) {
    if (const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(&control)) return choice->Value();
    if (const auto* number = dynamic_cast<const ctrl::cContCtrl*>(&control)) return number->Number();
    return 0;
}

eMuxKnobMode MuxModeOf(eMenuId menu) {
    switch (menu) {
        case eMenuId::digital:
            return eMuxKnobMode::digital;
        case eMenuId::math:
            return eMuxKnobMode::math;
        case eMenuId::serialDecode:
            return eMuxKnobMode::serial;
        case eMenuId::reference:
            return eMuxKnobMode::reference;
        default:
            return eMuxKnobMode::off;
    }
}

// Whether it is on now.
bool SwitchShown(const Binding& binding) {
    const bool justShown = SelectMenu(eMenuId{binding.value}, binding.token);
    // A press that brings up the menu leaves the control on even if it was on before; only a press
    // with the menu already shown can switch it off.
    const bool on = justShown || NumberOf(*binding.control) != 1;
    SetControl(*binding.control, on ? 1.0 : 0.0);
    return on;
}

}  // namespace

void ShowKeyMenu(const Binding& binding) {
    if (!FindMenu(eMenuId{binding.value})) return KeyNotUsed(binding);
    SelectMenu(eMenuId{binding.value}, binding.token);
}

void ToggleCtrl(const Binding& binding) {
    SetControl(*binding.control, NumberOf(*binding.control) == 1 ? 0.0 : 1.0);
}

void PressCtrl(const Binding& binding) {
    SetControl(*binding.control, double(binding.value));
}

void PressShownCtrl(const Binding& binding) {
    SelectMenu(eMenuId{binding.value}, binding.token);
    // `value` names the menu here, so the control gets a fixed 0.
    SetControl(*binding.control, 0.0);
}

void ToggleShownCtrl(const Binding& binding) {
    SwitchShown(binding);
}

void HandleCtrlKeyMsg(const Binding& binding) {
    if (!FindMenu(eMenuId{binding.value})) return KeyNotUsed(binding);
    // Switching off leaves the shared knobs as they are. A menu without a mode of its own sets
    // them to off.
    if (SwitchShown(binding)) ctrl::muxKnobMode.Set(MuxModeOf(eMenuId{binding.value}));
}

void SelectMenuEntry(const Binding& binding) {
    const eEntryInputDeviceId entry{binding.value};
    if (ctrl::menuEntryIn == entry) return hooks::showMessage({eMessage::turnEntryKnob});
    ctrl::menuEntryIn.Set(entry);
}

void ReturnToPreviousMenu(const Binding&) {
    ReturnToPreviousMenu();
}

void ShowNotice(const Binding& binding) {
    hooks::showMessage({eMessage{binding.value}});
}

void KeyNotUsed(const Binding&) {
    hooks::showMessage({eMessage::keyNotUsedHere});
}

bool IsNavigation(tPressHandler handler) {
    constexpr tPressHandler navigating[] = {ShowKeyMenu, SelectMenuEntry, ReturnToPreviousMenu, ShowNotice, KeyNotUsed};
    // A binding without a handler changes nothing either. The array's type picks the
    // ReturnToPreviousMenu that takes a binding.
    return !handler || std::find(std::begin(navigating), std::end(navigating), handler) != std::end(navigating);
}

bool SelectMenu(eMenuId menu, eToken key) {
    const eMenuId shown = ctrl::menu;
    // Leaves before the return ids are touched, so a menu doesn't become its own return.
    if (menu == shown) return false;
    const bool isAction = key == HK_DFLT_SETUP || key == HK_AUTOSCALE;  // their menus come and go by the same key
    // Keeps two action menus from returning to each other. If autoscale was opened from default
    // setup and default setup is pressed again, autoscale now returns to off, and going back ends
    // there instead of circling.
    if (isAction && GetMenuReturnId(shown) == menu) SetMenuReturnId(shown, eMenuId::off);
    SetMenuReturnId(menu, isAction || key <= SOFTKEY6 ? shown : eMenuId::off);
    ctrl::menu.Set(menu);
    if (ctrl::IsLent()) ctrl::ResolveCtrlSys();  // the key acts on the user's settings
    return true;
}

void ReturnToPreviousMenu() {
    const eMenuId shown = ctrl::menu, before = GetMenuReturnId(shown);
    if (before != eMenuId::off && IsMenu(before)) {
        ctrl::menu.Set(before);
    } else {
        // With nowhere to return to, the menu closes and off remembers it, so the next call opens
        // it again.
        SetMenuReturnId(eMenuId::off, shown);
        ctrl::menu.Set(eMenuId::off);
    }
}

eMenuId GetMenuReturnId(eMenuId menu) {
    return IsMenu(menu) ? ReturnMenus()[static_cast<int>(menu)] : eMenuId::none;
}

void SetMenuReturnId(eMenuId menu, eMenuId returnTo) {
    if (IsMenu(menu)) ReturnMenus()[static_cast<int>(menu)] = returnTo;
}

void ResetMenuStates() {
    ReturnMenus().fill(eMenuId::none);
}

}  // namespace orvista
