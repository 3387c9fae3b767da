// Demonstrations, checks of probes and calibrations show settings of their own for a while: they borrow the instrument.
// Meanwhile all that is saved is the setup that the user had. It comes back when they end, and before a setup, the
// defaults or autoscale take the place of all settings.
//
// Others borrow some settings alone, and the user and his programs go on with the instrument: only these come back.
#pragma once

#include <functional>

#include "controls/control.h"
#include "settings/ui/menu_ids.h"

namespace orvista::ctrl {

struct tBorrower {
    void (*leave)() = nullptr;   // ends what he does with the instrument; the user's settings come back behind it
    bool movesHardware = false;  // beside the settings, which are then applied anew
    std::function<bool(const cCtrl&)> only = {};  // these settings; else the whole instrument
};

// Ends an older loan first. The number is that of this one.
unsigned Borrow(const tBorrower& borrower);
bool HasLoan(unsigned loan);  // from any thread
bool IsLent();                // as a whole
void GiveBack();              // whoever has it
void KeepShown();             // ends the loan, too, but what is shown becomes the user's own

// The loan ends when this menu is left; none: whatever the menu.
void ShowLoanIn(eMenuId menu);
eMenuId MenuOfLoan();  // from any thread

}  // namespace orvista::ctrl
