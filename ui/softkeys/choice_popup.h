#pragma once

// The list that a softkey opens above itself: the choices of an enumerated setting, or lines that it brings.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "controls/enumerated_control.h"

namespace orvista {

struct tListLine {
    enum eKind : std::uint8_t { value, heading, separator } kind = value;
    std::string text{};
    int number = 0;  // the setting's value
    bool allowed = true;
    bool current = false;
    std::string detail{};  // stands at the right
    bool opens = false;    // leads to another list
};

struct tChoicePopup {
    ctrl::cCtrl* control = nullptr;
    int position = 0;                                                   // of the softkey below it
    std::function<std::string()> title = [] { return std::string(); };  // asked anew: the language may change
    // Of a list that switches things on and off: whether this one is on. Such rows have a box.
    std::optional<bool> (*isChecked)(int value) = nullptr;
    std::string (*text)(int value) = nullptr;     // instead of the choice's own, unless it is empty
    bool onlyPossible = false;                    // leaves out what can't be chosen now
    std::vector<tListLine> (*lines)() = nullptr;  // of a setting that is no enumeration
};

void OpenChoicePopup(const tChoicePopup& popup);  // or lets it stay a while longer
void CloseChoicePopup();
// Closes it unless that softkey is still there: a list goes with its menu.
void KeepChoicePopup(bool (*isThere)(const ctrl::cCtrl* control, int position));
bool IsChoicePopupOpen(const ctrl::cCtrl* control = nullptr);  // this one's, or any
std::optional<tListLine> LineOfChoicePopup(int x, int y);  // at that point of the screen; none: the list isn't there

}  // namespace orvista
