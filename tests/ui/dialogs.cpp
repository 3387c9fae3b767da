/*
 * Opens dialogs over a running instrument and checks who gets the keys and what the asker is told.
 * Questions are asked from a posted call, because asking lasts until the answer is there; the test
 * meanwhile presses keys and polls the shared answer. The tests go from a single question to
 * notices stacked over it, keys pressed before a notice, and the cancel menu of a long operation.
 */
#include "ui/dialogs/dialogs.h"

#include <doctest/doctest.h>

#include <atomic>

#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "tests/ui/running_instrument.h"
#include "ui/input/input_locks.h"
#include "ui/input/key_bindings.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

// Outside the answers used here, which run from 0 to 4.
constexpr int waiting = -1;
std::atomic<int> answer;

void Ask(eDialog dialog = eDialog::question) {
    // Reset before the call is posted, or the last question's answer could pass for this one's.
    answer = waiting;
    hooks::postCall([dialog] { answer = hooks::askUser(dialog, {.id = eMessage::askDelete, .texts = {"a.png"}}); }, {});
    CHECK(Becomes([&] { return GetActiveDialog() == dialog; }));
}
// Waits for whatever answer comes and compares only then, so a wrong one fails without waiting out
// the time.
bool IsAnswered(int expected) {
    return Becomes([] { return answer != waiting; }) && answer == expected;
}

}  // namespace

TEST_CASE("A question waits for its own answer, and remote control goes on meanwhile") {
    tRunningInstrument instrument;
    const auto press = [&](const char* key) { instrument.board.Run(std::string("key press ") + key); };
    struct {
        eDialog dialog;
        const char* key;
        int answer;
    } const cases[] = {{eDialog::question, "SOFTKEY1", 1},
                       {eDialog::question, "SOFTKEY2", 0},
                       {eDialog::question, "MENU_OFF", 0},
                       {eDialog::choiceOf4, "SOFTKEY4", 4},
                       {eDialog::choiceOf4, "SOFTKEY6", 0}};
    for (const auto& each : cases) {
        CAPTURE(each.key);
        Ask(each.dialog);
        // Neither key belongs to these dialogs, so neither may answer them or reach the panel.
        press("RUN_STOP");
        press("SOFTKEY5");
        instrument.Act([] {
            // Its end must release only its own lock: the panel has to stay locked for the dialog
            // that is still open.
            const cLockFrontPanel lock;  // comes and goes over the dialog's
            ctrl::mainScale.Set(2e-3);
            ctrl::ResolveChanges(false);
        });
        CHECK(ctrl::mainScale == 2e-3);
        CHECK(answer == waiting);
        press(each.key);
        CHECK(IsAnswered(each.answer));
        CHECK(GetActiveDialog() == eDialog::none);
    }
    // Five presses of RUN_STOP came during the dialogs. Had they all got through, the odd number
    // would have left it stopped.
    CHECK(ctrl::runMode == eRunMode::running);
    press("RUN_STOP");  // the panel is free again
    CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));
    press("RUN_STOP");
    CHECK(Becomes([] { return ctrl::runMode == eRunMode::running; }));

    instrument.Act([] { CHECK(hooks::askUser(eDialog::question, {eMessage::askErase}) == 0); });  // not from here
}

TEST_CASE("A notice that comes over a question declines it; one that was covered comes back") {
    tRunningInstrument instrument;
    const auto act = [&](auto change) {
        instrument.Act([&] {
            change();
            ctrl::ResolveChanges(false);
        });
    };
    Ask();
    act([] { ctrl::chanOverload[0].Set(); });
    // Declined gives 0, the same as a no from SOFTKEY2.
    CHECK(IsAnswered(0));
    CHECK(GetActiveDialog() == eDialog::overload);
    act([] { ctrl::RaiseBadProbe(eChanId::ch2, ctrl::eProbeFault::failed); });
    CHECK(GetActiveDialog() == eDialog::badProbe);
    act([] { OpenDialog(eDialog::battery); });
    answer = waiting;
    // The battery notice is still open, so the question returns 0 by itself, with no key pressed.
    hooks::postCall([] { answer = RunModalDialog(eDialog::question, {eMessage::askErase}); }, {});
    CHECK(IsAnswered(0));  // the battery comes first
    // The last one opened is on top, so they close in the reverse order of their coming, and the
    // same key confirms one at a time.
    for (const eDialog dialog : {eDialog::battery, eDialog::badProbe, eDialog::overload}) {
        CHECK(GetActiveDialog() == dialog);
        instrument.board.Run("key press SOFTKEY1");
        CHECK(Becomes([&] { return GetActiveDialog() != dialog; }));
    }
    CHECK(GetActiveDialog() == eDialog::none);
    // Confirming the overload notice also clears the channels it was about.
    CHECK(Becomes([] { return ctrl::OverloadedChannels().IsEmpty(); }));
    // With the last dialog gone, no lock may be left behind.
    CHECK(GetFpInDeviceLockParam(HK_RUN_STOP) == eLockAction::none);
}

TEST_CASE("What was pressed before a notice came acts, but never on the notice") {
    tRunningInstrument instrument;
    instrument.Act([&] {
        ctrl::menu.Set(eMenuId::off);
        instrument.board.Run("key press RUN_STOP");
        instrument.board.Run("key press SOFTKEY1");
        instrument.board.Run("key hold TRIGGER 300");
        // The hold must have begun before the notice is raised, or it would count as a key pressed
        // on the notice.
        CHECK(Becomes([] { return IsPressBegun(HK_TRIGGER); }));
        ctrl::RaiseBadProbe(eChanId::ch2, ctrl::eProbeFault::failed);
        ctrl::ResolveChanges(false);
    });
    CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped && ctrl::menu == eMenuId::trigger; }));
    // The early SOFTKEY1 would have closed the notice if it had been taken as its confirmation.
    CHECK(GetActiveDialog() == eDialog::badProbe);
    instrument.board.Run("key press RUN_STOP");  // from now on only its own key counts
    instrument.board.Run("key press SOFTKEY1");
    CHECK(Becomes([] { return GetActiveDialog() == eDialog::none; }));
    // The second RUN_STOP came before the key that closed the notice, so had it acted, the
    // instrument would be running again.
    CHECK(ctrl::runMode == eRunMode::stopped);
}

TEST_CASE("While a long operation runs, the panel can only cancel it") {
    tRunningInstrument instrument;
    instrument.Act([] {
        // Gives the cancel menu something to cover, which must be back once it is hidden.
        ctrl::menu.Set(eMenuId::trigger);
        ctrl::ResolveChanges(false);
        hooks::showCancelMenu(true);
    });
    CHECK(ctrl::menu == eMenuId::cancel);
    // The one softkey checked here leads to the cancel control and stays unlocked, while RUN_STOP
    // is swallowed.
    CHECK(BindingOf(SOFTKEY1).control == &ctrl::printCancel);
    CHECK(GetFpInDeviceLockParam(SOFTKEY1) == eLockAction::none);
    CHECK(GetFpInDeviceLockParam(HK_RUN_STOP) == eLockAction::swallow);
    instrument.Act([] { hooks::showCancelMenu(false); });
    CHECK(ctrl::menu == eMenuId::trigger);
    CHECK(GetFpInDeviceLockParam(HK_RUN_STOP) == eLockAction::none);
}
