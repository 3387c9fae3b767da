// The short texts of menus, softkeys, readouts and value names.
//
// A text is its English words. One that a single row shows stands in that row:
//     {eAcqMode::peak, "Peak Det", "peak", "PEAK"},
// One that several show, or that grows at run time, is a constant in controls/menu_texts/<area>.h:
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

// The text to show: what the language calls it, else the built-in one; and what was added at run time.
std::string MenuText(const tMenuText& text);

// While it lives, this thread gets the built-in texts: files have one language, whatever the screen speaks.
class cEnglishMenuTexts {
public:
    cEnglishMenuTexts();
    ~cEnglishMenuTexts();
    cEnglishMenuTexts(const cEnglishMenuTexts&) = delete;
    cEnglishMenuTexts& operator=(const cEnglishMenuTexts&) = delete;
};

// What the language calls the built-in texts, by the English ones with their hints; empty for English.
void SetMenuLanguage(std::map<std::string, std::string, std::less<>> words);

// Adds to a text that has a hint, " (I2C)" to "Serial 1", in place of what was added before.
void AddToMenuText(const tMenuText& text, const std::string& words);

}  // namespace orvista
