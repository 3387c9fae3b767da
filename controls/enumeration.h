// The value table of an enumeration: what a menu, a setup file and a remote command call each value.
//
// Enumeration and table stand together in one header, in controls/enumerations/ when drivers use them too:
//     enum class eTimeMode { normal, roll, xy };
//     inline constexpr tEnumEntry timeModeValues[] = {                      // in the menu's order
//         {eTimeMode::normal, text::normal, "normal", "MAIN"},
//         {eTimeMode::xy, text::xy, "xy"},
//         separator,
//         {eTimeMode::roll, text::roll, "roll", "ROLL", &rollAvailable},
//     };
//     constexpr tEnumTable Values(eTimeMode) { return timeModeValues; }     // how everybody finds the table
#pragma once

#include <span>
#include <string_view>
#include <type_traits>

#include "controls/menu_texts.h"

namespace orvista {

class cRule;                  // controls/availability.h
extern const cRule inNoMenu;  // of values that only programs choose

struct tEnumEntry {
    int value = 0;
    tMenuText text;                // its slot may grow at run time, the table never is
    const char* keyword = "";      // in setup files
    const char* remote = nullptr;  // in remote commands, short form in capitals; none: made from the keyword
    const cRule* rule = nullptr;   // offered only while it holds
    const char* shortText = "";    // "S1" beside "Serial 1"

    constexpr tEnumEntry() = default;
    template <class E>
    constexpr tEnumEntry(E value, const tMenuText& text, const char* keyword, const char* remote = nullptr,
                         const cRule* rule = nullptr, const char* shortText = "")
        : value(int(value)), text(text), keyword(keyword), remote(remote), rule(rule), shortText(shortText) {}

    constexpr bool IsValue() const { return value > endOfTable; }  // neither separator nor heading

    static constexpr int endOfTable = -42424242, headingLine = -42424243, separatorLine = -42424244;
};

using tEnumTable = std::span<const tEnumEntry>;

// A dividing line between two values of a menu.
inline constexpr tEnumEntry separator{tEnumEntry::separatorLine, tMenuText{}, ""};
// The title of the values that follow.
constexpr tEnumEntry Heading(const tMenuText& title) {
    return {tEnumEntry::headingLine, title, ""};
}

// The table that `Values(E)` gives; empty for an enumeration without one, and for plain integers.
template <class E>
constexpr tEnumTable TableOf() {
    if constexpr (requires { Values(E{}); })
        return Values(E{});
    else
        return {};
}

constexpr int HighestValue(tEnumTable table) {
    int highest = -1;
    for (const tEnumEntry& entry : table)
        if (entry.value > highest) highest = entry.value;
    return highest;
}
// The row of a value, or of a setup keyword; nullptr when the table has none.
constexpr const tEnumEntry* FindEntry(tEnumTable table, int value) {
    for (const tEnumEntry& entry : table)
        if (entry.value == value) return &entry;
    return nullptr;
}
constexpr const tEnumEntry* FindEntry(tEnumTable table, std::string_view keyword) {
    for (const tEnumEntry& entry : table)
        if (entry.IsValue() && keyword == entry.keyword) return &entry;
    return nullptr;
}

}  // namespace orvista
