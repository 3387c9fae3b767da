/*
 * Lends the instrument, or some of its settings, to one borrower at a time. Borrow ends an older
 * loan, notes what no setup holds and opens the new loan in the engine. GiveBack lets the borrower
 * leave and then restores the setup and the noted rest, while KeepShown ends the loan and drops
 * the setup.
 */
#include "settings/system/loan.h"

#include <atomic>
#include <vector>

#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

tBorrower present;
// This and shownIn are atomic because MenuOfLoan reads both from any thread.
std::atomic<bool> isWhole = false;
std::atomic<eMenuId> shownIn = eMenuId::none;

// What the user had that no setup brings back.
struct tBesideSetup {
    std::vector<double> arbShape;
    eAnalyzeFeature feature;
    eState transparent;  // of the readouts, which the defaults leave alone
    bool hasTrainingSignal;
};
tBesideSetup usersOwn;

}  // namespace

unsigned Borrow(const tBorrower& borrower) {
    GiveBack();
    // Read behind GiveBack, which may just have switched the user's training signal on again.
    const bool hasTrainingSignal = wavegenMode == eWgMode::demo;
    if (!borrower.only) demoModeWarning.Set(eState::off);  // a signal has brought settings of its own
    ResolveCtrlSys();
    present = borrower;
    isWhole = !borrower.only;
    shownIn = eMenuId::none;
    usersOwn = {ArbShape(), analyzeFeature, transparentReadout, hasTrainingSignal};
    return cCtrlEngineOperator::Get().Lend(GiveBack, borrower.only);
}

bool HasLoan(unsigned loan) {
    // 0 stands for no loan, so it never counts as a loan that is still held.
    return loan != 0 && loan == cCtrlEngineOperator::Loan();
}

bool IsLent() {
    return isWhole && cCtrlEngineOperator::Loan() != 0;
}

void GiveBack() {
    if (cCtrlEngineOperator::Loan() == 0) return;
    auto& engine = cCtrlEngineOperator::Get();
    const std::string setup = engine.EndLoan();
    shownIn = eMenuId::none;
    // After a loan of some settings the record, the generator's shape and the readouts stay as
    // they are now.
    if (!isWhole) {
        present.leave();
        return ResolveCtrlSys();
    }
    HaltSigPath();
    if (present.leave) present.leave();
    // The setup comes back behind leave, so that nothing the borrower does while leaving
    // overwrites it.
    engine.RecallSetupFromString(setup, present.movesHardware);
    if (ArbShape() != usersOwn.arbShape) SetArbShape(usersOwn.arbShape);
    analyzeFeature.Set(usersOwn.feature);
    transparentReadout.Set(usersOwn.transparent);
    if (usersOwn.hasTrainingSignal) wavegenMode.Set(eWgMode::demo);
    dispClear.Set();  // a stopped instrument would go on showing the borrower's record
    OrderRecord();
    ResolveCtrlSys();
}

void KeepShown() {
    cCtrlEngineOperator::Get().EndLoan();
    shownIn = eMenuId::none;
    if (present.leave) present.leave();
}

void ShowLoanIn(eMenuId wanted) {
    shownIn = wanted;
}

eMenuId MenuOfLoan() {
    return IsLent() ? shownIn.load() : eMenuId::none;
}

}  // namespace orvista::ctrl
