#pragma once

// The list that a softkey opens above itself: the choices of an enumerated setting.

#include <optional>
#include <string>

#include "settings/enumerated_control.h"

namespace orvista {

struct tChoicePopup {
    ctrl::cEnumBaseCtrl* control = nullptr;
    int position = 0;  // of the softkey below it
    std::string title;
    // Of a list that switches things on and off: whether this one is on. Such rows have a box.
    std::optional<bool> (*isChecked)(int value) = nullptr;
    std::string (*text)(int value) = nullptr;  // instead of the choice's own
};

void OpenChoicePopup(const tChoicePopup& popup);  // or lets it stay a while longer
void CloseChoicePopup();
bool IsChoicePopupOpen(const ctrl::cCtrl* control = nullptr);  // this one's, or any

}  // namespace orvista
