// Which settings a setup holds, in which order. Both forms of a setup file go by it.
#pragma once

#include "controls/engine.h"

namespace orvista::ctrl {

template <class Visit>
void cCtrlEngineOperator::ForEachSaved(Visit visit) const {
    for (const cCtrlGrp* group : mOrder) {
        for (cCtrl* control : group->controls) {
            if (!control->IsPresent()) continue;
            const bool saved = !control->Has(notRecalled) || control->Has(recalledAtPowerOn);
            if (saved && !control->Has(secret) && control->Kind() != eKind::action) visit(*control);
        }
    }
}

}  // namespace orvista::ctrl
