// The short texts of menus, softkeys, readouts and value names.
//
// A text is its English words. One that a single row shows stands in that row:
//     {eAcqMode::peak, "Peak Det", "peak", "PEAK"},
// One that several show, or that is rewritten at run time, is a constant in controls/menu_texts/<area>.h:
//     namespace orvista::text { inline constexpr tMenuText normal{"Normal"}; }
//
// Languages translate the English words (ui/messages/). Where these mean two things, or are half of a phrase, a hint
// tells them apart: {"Current", "value"} is "Current (value)" for translators, and plain "Current" on the screen.
#pragma once

#include <map>
#include <string>

namespace orvista {

struct tMenuText {
    const char* text = "";  // built-in English
    const char* hint = "";

    constexpr tMenuText() = default;
    constexpr tMenuText(const char* text, const char* hint = "") : text(text), hint(hint) {}
};

// The text to show: what was written in its place at run time, else what the language calls it, else the built-in one.
std::string MenuText(const tMenuText& text);

// What the language calls the built-in texts, by the English ones with their hints; empty for English.
void SetMenuLanguage(std::map<std::string, std::string, std::less<>> words);

// Rewrites a text that has a hint: "Serial 1" into "Serial 1 (I2C)". An empty one brings the built-in one back.
void SetMenuText(const tMenuText& text, const std::string& words);

}  // namespace orvista
