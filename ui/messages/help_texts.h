#pragma once

// What somebody reads who holds a key or a softkey: a text for each key, and for settings and their choices. Each
// language has a file with its own; what it lacks appears in English.
//
//     {HK_SINGLE, "Single\nWaits for one trigger, captures it and stops."}
//     {eCoupling::dc, "Shows the whole signal with its constant part."}    // while this is the present choice
//     {&trigHoldoff, "After a trigger no other one counts for this time."}  // whatever its value is
//     {{eMenuId::save, 5}, "Saves now."}           // of an action without a setting: menu and position
//     {eMenuId::segments, "Splits the memory."}    // of the softkeys that open this menu

#include <span>
#include <string>

#include "controls/control.h"
#include "registers/front_panel.h"
#include "settings/system/languages.h"
#include "settings/ui/menu_ids.h"

namespace orvista {

struct tHelpKey {
    const tEnumEntry* choices = nullptr;  // the table that a choice stands in
    const ctrl::cCtrl* setting = nullptr;
    const ctrl::cFamily* family = nullptr;
    eMenuId menu = eMenuId::off;
    int number = 0;  // the choice, the key, or the softkey's position

    static constexpr int wholeMenu = -1;

    constexpr tHelpKey(eToken key) : number(key) {}
    template <class E>
    requires requires { Values(E{}); }
    constexpr tHelpKey(E choice) : choices(Values(choice).data()), number(int(choice)) {}
    constexpr tHelpKey(tEnumTable table, int choice) : choices(table.data()), number(choice) {}
    constexpr tHelpKey(const ctrl::cCtrl* setting) : setting(setting) {}
    constexpr tHelpKey(const ctrl::cFamily* family) : family(family) {}
    constexpr tHelpKey(eMenuId menu, int position = wholeMenu) : menu(menu), number(position) {}
    bool operator==(const tHelpKey&) const = default;
};

struct tHelpText {
    tHelpKey of;
    const char* text;
};

class cHelpEntry {
public:
    cHelpEntry(Lang language, std::span<const tHelpText> texts);
};

// Empty when there is none.
std::string FindHelpText(const tHelpKey& of);
std::string GetHelpText(const tHelpKey& of);  // ready for the screen's fonts

std::span<const tHelpText> HelpTexts(Lang language);

}  // namespace orvista
