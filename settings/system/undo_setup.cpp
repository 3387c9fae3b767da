#include "settings/system/undo_setup.h"

#include <utility>

#include "controls/controls.h"
#include "controls/engine.h"

namespace orvista::ctrl {

namespace {

bool isSaved = false;
cMntCtrl* offered = nullptr;

void Offer(cMntCtrl* undo) {
    if (cMntCtrl* before = std::exchange(offered, undo)) before->GuiMark();
    if (undo) undo->GuiMark();
}

}  // namespace

void saveUndoSetup() {
    clearUndoAvailable();
    isSaved = cCtrlEngineOperator::Get().SaveSetup(eSetupSlot::backup) == eSetupResult::done;
}

void recallUndoSetup(bool exeSame) {
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    for (const eSetupSlot slot : {eSetupSlot::backup, eSetupSlot::last})
        if (engine.RecallSetup(slot, exeSame) == eSetupResult::done) return;
    engine.RecallDefault(false, exeSame);
}

void OfferUndo(cMntCtrl& undo) {
    Offer(isSaved ? &undo : nullptr);
}

void clearUndoAvailable() {
    Offer(nullptr);
}

bool IsUndoAvailable(const cMntCtrl& undo) {
    return offered == &undo;
}

}  // namespace orvista::ctrl
