#pragma once

// Patterns that a menu edits a bit or a digit at a time: one setting chooses the place, another one shows and changes
// what stands there.

#include <algorithm>
#include <optional>
#include <string>

#include "controls/numeric_control.h"

namespace orvista {

// As people read it: the highest digit first.
struct tEditedPattern {
    std::string digits{};
    int chosen = -1;
    int grouped = 4;           // so many stand together, counted from the lowest one
    bool lowestFirst = false;  // the setting that chooses the digit counts from the lowest one
};
std::optional<tEditedPattern> EditedBits(const ctrl::cCtrl& value);
std::optional<tEditedPattern> EditedDigits(const ctrl::cCtrl& value);
std::optional<tEditedPattern> EditedPattern();  // of the menu that is shown

// The settings that hold a bit or a digit. The panel hears of them whenever their pattern or its place changes.
std::vector<ctrl::Parent> BitValues();
std::vector<ctrl::Parent> PatternValues();

}  // namespace orvista

namespace orvista::ctrl {

// The settings whose softkeys the menu has.
bool IsInMenu(const cCtrl& control);

template <auto& length, int digitsOfEach = 1>
void AdjPlace(cCtrl& place) {
    static_cast<cI32Ctrl&>(place).SetRange(0, std::max(digitsOfEach * length.Get() - 1, 0));
}

// Routines of the settings that hold a hexadecimal digit.
void AdjHexValue(cCtrl& value);
eCheck ChkHexValue(cCtrl& value);
void EffHexValue(cCtrl& value);
void EffSetAllHexVals(cCtrl&);

}  // namespace orvista::ctrl
