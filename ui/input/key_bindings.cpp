/*
 * Finds the binding that says what a token does now. An open dialog's function answers first for
 * softkeys, entry knob and Back; otherwise the rows bound by the menus serve softkeys and entry
 * knob, and the key table the rest. Pointers are kept, not copies, so bound rows must outlive
 * their binding.
 */
#include "ui/input/key_bindings.h"

#include <array>

#include "ui/input/input_locks.h"
#include "ui/input/press_handlers.h"

namespace orvista {
namespace {

struct tBindings {
    std::array<const Binding*, tokenCount> byMenu{};  // softkeys and entry knob
    const Binding* (*byDialog)(eToken) = nullptr;
};
tBindings bindings;  // on tLocal alone

const Binding* FindRow(eToken token) {
    const Binding* found = nullptr;
    for (const Binding& row : KeyTable()) {
        // No stop at a match: a later conditional row beats a plain one before it.
        if (row.token == token && (!row.bound || row.bound())) found = &row;
    }
    return found;
}

}  // namespace

const Binding& BindingOf(eToken token) {
    static const Binding unused{.press = KeyNotUsed}, silent{};
    const bool isMenus = IsEntry(token);
    if ((isMenus || token == HK_MENU_OFF) && bindings.byDialog) {
        const Binding* binding = bindings.byDialog(token);
        return binding ? *binding : silent;
    }
    const Binding* binding = isMenus ? bindings.byMenu[token] : token < tokenCount ? FindRow(token) : nullptr;
    if (binding) return *binding;
    return IsPanelToken(token) && !IsKnobTurn(token) ? unused : silent;
}

void BindKey(eToken token, const Binding* binding) {
    bindings.byMenu[token] = binding;
}

void BindDialog(const Binding* (*bindingOf)(eToken)) {
    bindings.byDialog = bindingOf;
}

}  // namespace orvista
