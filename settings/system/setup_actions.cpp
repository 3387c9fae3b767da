// Default setups and their undo, and what the instrument as a whole does. Places 5 and 6 of the group are empty.
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/action_turn.h"
#include "runtime/folder_tree.h"
#include "runtime/hooks/hooks.h"
#include "runtime/scope_manager.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/loan.h"
#include "settings/system/system_controls.h"
#include "settings/system/undo_setup.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// The action itself knows whether it was set quietly, so each caller passes its own control.
void ShowUnlessQuiet(const cCtrl& action, eMessage message) {
    if (!action.Is(quiet)) hooks::showMessage({message});
}

// The order counts. GiveBack comes first so that SaveUndoSetup stores the user's settings and not
// a borrower's. Saving withdraws the older undo, and the new one is offered only when the defaults
// are in place.
void EffDefaultSetup(cCtrl&) {
    const cLockFrontPanel lock;
    GiveBack();
    HaltSigPath();
    SaveUndoSetup();
    cCtrlEngineOperator::Get().RecallDefault(false);
    OfferUndo(undoDefaultSetup);
    dispClear.Set();
    ShowUnlessQuiet(defaultSetup, eMessage::defaultSetupLoaded);
}

// Does nothing unless the default setup was the last to offer its undo, since the one saved setup
// may belong to another action by now. The offer is used up afterwards: a second undo in a row has
// no effect.
void EffUndoDefaultSetup(cCtrl&) {
    if (!IsUndoAvailable(undoDefaultSetup)) return;
    const cLockFrontPanel lock;
    HaltSigPath();
    RecallUndoSetup();
    ClearUndoAvailable();
}

// Passes true to RecallDefault, where the default setup passes false, and also clears the mask
// test and the waveform memories. It saves no setup and withdraws an older undo, so it can't be
// taken back.
void EffFactoryDefault(cCtrl&) {
    const cLockFrontPanel lock;
    GiveBack();
    HaltSigPath();
    defaultLabel.Set(quiet);
    cCtrlEngineOperator::Get().RecallDefault(true);
    dispClear.Set();
    maskTestClear.Set();
    wfmMemClearAll.Set();
    ClearUndoAvailable();
    ShowUnlessQuiet(factoryDefault, eMessage::factoryDefaultsLoaded);
}

// Before the instrument goes off it saves what it is set to: nothing of the user may be left in that.
void EffSecureErase(cCtrl&) {
    const cLockFrontPanel lock;
    // Both guards last until the function returns, so they cover the erasure and the request to
    // restart too.
    const Os::cOutOfUse alone;
    GiveBack();
    HaltSigPath();
    cCtrlEngineOperator::Get().RecallDefault(true);
    wfmMemClearAll.Set();
    ClearUndoAvailable();
    // A failure ends here with a message and without a restart. The defaults have been recalled by
    // then, and the waveform memories are not brought back.
    if (!EraseUserData()) return hooks::showMessage({eMessage::eraseFailed});
    RequestRestart();
}

// Exactly one value is allowed at a time, so the control follows the three settings and can't be
// set against them.
void AdjAnalyzeLed(cCtrl&) {
    analyzeLed.AllowOnly({maskTestState || deepAnalysisMode || pwrState ? eState::on : eState::off});
}

// When the control is checked without having been set, as after a change of menu, it asks for
// replace. A value that somebody has set goes to the standard check untouched.
eCheck ChkKeyboardEditMode(cCtrl&) {
    if (!keyboardEditMode.WasSet()) keyboardEditMode.Request(eKbEditMode::replace);
    return keyboardEditMode.StandardCheck();
}

}  // namespace

// clang-format off
cMntCtrl defaultSetup({
    .group = Group::sys, .index = 1, .name = "defaultSetup", .label = "Default Setup",
    .onlyWhenSet = true, .onChange = EffDefaultSetup,
});
cMntCtrl undoDefaultSetup({
    .group = Group::sys, .index = 2, .name = "undoDefaultSetup", .label = "Undo Default Setup", .onlyWhenSet = true,
    .onChange = EffUndoDefaultSetup,
});
cMntCtrl factoryDefault({
    .group = Group::sys, .index = 3, .name = "factoryDefault", .label = "Factory Default",
    .onlyWhenSet = true, .onChange = EffFactoryDefault,
});
cMntCtrl secureErase({
    .group = Group::sys, .index = 4, .name = "secureErase", .label = "Secure Erase",
    .onlyWhenSet = true, .onChange = EffSecureErase,
});
cMntCtrl AbortSigPath({
    .group = Group::sys, .index = 7, .name = "AbortSigPath", .label = "Abort SigPath",
    .onChange = [](cCtrl&) { HaltSigPath(); },
});
// The dependencies are the settings that AdjAnalyzeLed reads. Another condition there needs its
// entry here, or the LED would miss the change.
cEnumCtrl<eState> analyzeLed({
    .group = Group::sys, .index = 49, .name = "analyzeLed", .label = "Analyze LED",
    .attributes = notRecalled | adjustOnly, .dependsOn = {&maskTestState, &deepAnalysisMode, &pwrState},
    .adjustLimits = AdjAnalyzeLed,
});
cEnumCtrl<eKbEditMode> keyboardEditMode({  // back to Replace with every menu
    .group = Group::sys, .index = 64, .name = "keyboardEditMode", .label = "Keyboard Edit Mode",
    .attributes = notRecalled, .dependsOn = {&menu},
    .check = ChkKeyboardEditMode,
});
// clang-format on

}  // namespace orvista::ctrl
