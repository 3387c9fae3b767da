/*
 * Keeps one saved setup and a pointer to the control that may bring it back. An action calls
 * SaveUndoSetup, replaces the settings and then calls OfferUndo; a null pointer means that nothing
 * can be undone.
 */
#include "settings/system/undo_setup.h"

#include <utility>

#include "controls/controls.h"
#include "controls/engine.h"
#include "settings/system/loan.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

bool isSaved = false;
cMntCtrl* offered = nullptr;

void Offer(cMntCtrl* undo) {
    // The exchange comes before both marks, so that whoever looks at either control finds the new
    // state.
    if (cMntCtrl* before = std::exchange(offered, undo)) before->GuiMark();
    if (undo) undo->GuiMark();
}

}  // namespace

void SaveUndoSetup() {
    ClearUndoAvailable();
    isSaved = cCtrlEngineOperator::Get().SaveSetup(eSetupSlot::backup) == eSetupResult::done;
}

void RecallUndoSetup(bool exeSame) {
    const bool hasDemoSignal = wavegenMode == eWgMode::demo;  // which no setup brings back
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    // The setups are tried in turn, and the defaults remain if neither can be recalled.
    if (engine.RecallSetup(eSetupSlot::backup, exeSame) != eSetupResult::done &&
        engine.RecallSetup(eSetupSlot::last, exeSame) != eSetupResult::done)
        engine.RecallDefault(false, exeSame);
    if (hasDemoSignal) wavegenMode.Set(eWgMode::demo);
}

void OfferUndo(cMntCtrl& undo) {
    // While the whole instrument is lent, or when saving failed, an older offer is withdrawn too.
    Offer(isSaved && !IsLent() ? &undo : nullptr);
}

void ClearUndoAvailable() {
    Offer(nullptr);
}

bool IsUndoAvailable(const cMntCtrl& undo) {
    return offered == &undo;
}

}  // namespace orvista::ctrl
