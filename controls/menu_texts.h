// The short texts of menus, softkeys, readouts and value names.
//
// A text is {number, English}. One that a single row shows stands in that row:
//     {eAcqMode::peak, {7600, "Peak Det"}, "peak", "PEAK"},
// One that several show, or that is rewritten at run time, is a constant in controls/menu_texts/<area>.h:
//     namespace orvista::text { inline constexpr tMenuText serial1{9600, "Serial 1"}; }
//
// Languages translate the English text (ui/messages/). The number is that of the text's slot. Numbers 0 to 2508
// are fixed; a text of our own takes one of the 200 numbers that its settings group owns: 3000 + 200 * group. Two texts
// with one number are found when the instrument starts.
#pragma once

#include <map>
#include <string>

namespace orvista {

struct tMenuText {
    int number = 0;
    const char* text = "";  // built-in English
    int width = 1;          // class 0 to 12 of the place where it is shown; negative: that many pixels
};

constexpr int sharedMenuTexts = 2509;
constexpr int menuTextLimit = 11000;

/// First of the 200 numbers of a settings group (1 to 35): Time has 3400 to 3599. What belongs to no group has 2600 to
/// 3199.
constexpr int FirstMenuText(int group) {
    return 3000 + 200 * group;
}

/// The text to show: what the language, or whoever owns the slot at run time, put there; else the built-in one.
std::string MenuText(const tMenuText& text);
/// The same by number; empty when no text has that number.
std::string MenuText(int number);

/// What the language calls the built-in texts, by the English ones; empty for English. Where one of these means two
/// things: by # and its number.
void SetMenuLanguage(std::map<std::string, std::string, std::less<>> words);

/// Rewrites a slot: "I2C" into the text that names serial bus 1. An empty text brings the built-in one back.
void SetMenuText(int number, const std::string& text);
inline void SetMenuText(const tMenuText& text, const std::string& words) {
    SetMenuText(text.number, words);
}

/// Makes a text known by its number. False, and nothing changed, when another text has that number.
bool RegisterMenuText(const tMenuText& text);
/// The text of a number, as it was registered; nullptr when there is none.
const tMenuText* FindMenuText(int number);

}  // namespace orvista
