#pragma once

#include <vector>

#include "controls/menu_texts.h"
#include "ui/dialogs/dialogs.h"

namespace orvista {

inline constexpr int declined = 0, accepted = 1;

struct tDialogSoftkey {
    int position;
    tMenuText label;
    tMenuText second{};
    int answer = accepted;
    void (*press)() = nullptr;  // after the dialog has closed
};

struct tDialog {
    eDialog id;
    std::vector<tDialogSoftkey> softkeys;
    tMessage (*message)() = nullptr;  // of a notice
    int priority = 0;                 // one of a lower priority doesn't cover it
    bool runStopEnds = false;         // what it belongs to, as Run/Stop ends whatever takes long
};

const tDialog* FindDialog(eDialog dialog);

}  // namespace orvista
