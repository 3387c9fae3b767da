// The self test of the front panel: somebody presses each key and turns each knob, then looks at the lamps.

#include <algorithm>
#include <array>

#include "calibration/calibration_manager.h"
#include "hardware/chips/fpga_interrupts.h"
#include "hardware/panel/keyboard_link.h"
#include "hardware/panel/panel_keys.h"
#include "runtime/hooks/hooks.h"
#include "runtime/self_test.h"
#include "runtime/services.h"
#include "ui/dialogs/dialogs.h"
#include "ui/input/dispatcher.h"
#include "ui/input/input_locks.h"
#include "ui/input/local_thread.h"
#include "ui/input/panel_lamps.h"
#include "ui/messages/message_catalogue.h"
#include "ui/views/managed_views.h"
#include "ui/views/panel_picture.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

// Counts the presses of HK_RUN_STOP during the key phase. Other keys in between don't set the
// count back.
constexpr int pressesToEnd = 3;

enum class ePhase : std::uint8_t { none, keys, lamps };

// On tLocal alone, but for what the view reads; that with the lock of all drawing.
struct tTest {
    ePhase phase = ePhase::none;
    std::vector<eToken> tokens{};
    std::array<ePanelPart, tokenCount> states{};
    bool isButtonUsed = false;  // at the rear
    int endPresses = 0;

    std::vector<eLamp> lamps{};
    std::size_t lit = 0;

    // A key that is still down, or a knob turned one way only, counts already: whatever differs
    // from unused does. The button at the rear isn't a token, so it is added here and in All.
    int Used() const {
        return int(std::ranges::count_if(tokens, [&](eToken token) { return states[token] != ePanelPart::unused; })) +
               isButtonUsed;
    }
    int All() const { return int(tokens.size()) + 1; }
};
tTest test;

// --- Its picture

void Draw(View&) {
    tPanelPicture picture{.stateOf = [](eToken token) { return test.states[token]; },
                          .isLit = IsLedOn,
                          .isButtonUsed = test.isButtonUsed};
    if (test.phase == ePhase::keys) {
        // Being complete only changes the prompt. The phase still ends by HK_RUN_STOP, so that
        // somebody can go on trying keys.
        const bool isComplete = test.Used() == test.All();
        picture.title = ExpandMessage(
            {.id = eMessage::keyboardTest, .texts = {std::to_string(test.Used()), std::to_string(test.All())}});
        picture.prompt = GetLocalText(isComplete ? eMessage::allKeysUsed : eMessage::useAllKeys) + " " +
                         GetLocalText(eMessage::howToEndKeyboardTest);
    } else {
        picture.title = GetLocalText(eMessage::lampTest);
        picture.prompt = GetLocalText(eMessage::lightEachLamp);
    }
    DrawPanelPicture(picture);
}

const cRule isRunning = rules::When([] { return test.phase != ePhase::none; }, {});
View testView{.area = kScreen, .layer = eLayer::saver, .rule = &isRunning, .draw = Draw};
const cViewList views{&testView};

// Exactly one lamp is lit at a time, so the others go out first. The index has to be below the
// number of lamps.
void Light(std::size_t lamp) {
    test.lit = lamp;
    SetAllLeds(false);
    SetLed(test.lamps[lamp], true);
}

// At once: the next press may wait already.
void EndPhase() {
    // Keys lead to lamps only if a lamp is fitted. That keeps the list filled during the whole
    // lamp phase, which Light(0) and the remainder in UseLamps rely on.
    test.phase = test.phase == ePhase::keys && !test.lamps.empty() ? ePhase::lamps : ePhase::none;
    if (test.phase == ePhase::lamps) Light(0);
}

// --- Keys and knobs

ePanelPart Turned(ePanelPart before, eTurn turn) {
    const ePanelPart now = turn == clockwise ? ePanelPart::turnedRight : ePanelPart::turnedLeft;
    // The first turn shows its direction, and the same direction again changes nothing. A turn
    // right and then left gives used, which further turns leave as it is; a knob that was pressed
    // before goes to used at once.
    return before == ePanelPart::unused || before == now ? now : ePanelPart::used;
}

void UseKeys(const FpInputMsg& message) {
    // The token is the index into states, so one beyond the table has to be dropped before the
    // line below.
    if (message.token >= tokenCount || message.type == eFpMsg::character) return;
    ePanelPart& state = test.states[message.token];
    switch (message.type) {
        case eFpMsg::keyDown:
            state = ePanelPart::down;
            break;
        case eFpMsg::keyPress:
        case eFpMsg::releaseAfterHold:
            state = ePanelPart::used;
            // The key is marked as used before it counts, so the first press tests it and the
            // third ends the phase. A release after a long hold counts like a press.
            if (message.token == HK_RUN_STOP && ++test.endPresses == pressesToEnd) return EndPhase();
            break;
        case eFpMsg::knobTurn:
            state = Turned(state, message.value);
            break;
        default:
            return;
    }
}

// --- Lamps

void UseLamps(const FpInputMsg& message) {
    if (message.type == eFpMsg::knobTurn && message.token == HKNB_ENTRY)
        return Light((test.lit + (message.value == clockwise ? 1 : test.lamps.size() - 1)) % test.lamps.size());
    // The knob steps through the lamps in a ring. The index is unsigned, so a step back adds size
    // - 1 instead of taking 1 away: with 10 lamps, 0 goes to (0 + 9) % 10 = 9.
    if (message.type != eFpMsg::keyPress) return;
    // One press is enough here, unlike in the key phase, where this key is itself under test.
    if (message.token == HK_RUN_STOP) return EndPhase();
    const std::vector<eLamp> own = LampsOf(message.token);
    // A key with several lamps shows its first; a key without one leaves the lit lamp as it is.
    if (!own.empty()) Light(std::size_t(std::ranges::find(test.lamps, own.front()) - test.lamps.begin()));
}

// --- The run

void Use(const FpInputMsg& message) {
    // The view reads the same state when it draws, so the change is made under the drawing lock.
    const std::scoped_lock lock(ScreenMgrLock());
    if (test.phase == ePhase::keys) {
        UseKeys(message);
    } else if (test.phase == ePhase::lamps) {
        UseLamps(message);
    }
    SmUpdateView(testView);
}

// It doesn't open the calibration here.
class cButtonTest {
public:
    cButtonTest() {
        Interrupts().CallIndexedHandlers(eInterrupt::calProtect, true);
        // The press is posted as a call, so UseButton takes the lock and updates the view outside
        // the interrupt's own handler.
        InterruptActions().calibrationButton = [] { hooks::postCall(UseButton, {}); };
    }
    ~cButtonTest() {
        InterruptActions().calibrationButton = mUsual;
        // The constructor reported the protection as on whatever it was; this reports the real
        // state again.
        Interrupts().CallIndexedHandlers(eInterrupt::calProtect, CalMgr().IsProtected());
    }

private:
    static void UseButton() {
        const std::scoped_lock lock(ScreenMgrLock());
        test.isButtonUsed = true;
        SmUpdateView(testView);
    }
    // Initialised before the constructor's body runs, so it holds the usual handler and not the
    // one that the test puts in.
    std::function<void()> mUsual = InterruptActions().calibrationButton;
};

// All else goes on meanwhile. A dialog needs the keys: then the test is over.
bool TestKeyboard(std::string& detail) {
    constexpr int noAnswer = 255;
    if (GetKbFirmwareVersion(true) == noAnswer) return detail = "no answer", false;
    // The loop below handles the local thread's messages itself, so it can't run on another
    // thread.
    if (!IsLocalThread()) return false;
    // Replaces the whole state, so key states, counts and the rear button of an earlier run are
    // gone before the view is drawn.
    test = {.phase = ePhase::keys, .tokens = PanelTokens(), .lamps = FittedLamps()};
    const cButtonTest button;
    TakeAllInput(Use);
    DrawView(testView);
    // Ends when the phases are through, when a dialog opens or when ProcessLocalMsgs returns
    // false. The last two leave the phase set, which is how the next lines tell a broken run from
    // a finished one.
    while (test.phase != ePhase::none && GetActiveDialog() == eDialog::none && ProcessLocalMsgs(true)) {
    }
    TakeAllInput({});
    const bool isDone = test.phase == ePhase::none;
    // Only after isDone was read, as it clears what isDone looks at. The view's rule then fails,
    // so the draw that follows finds the test no longer running.
    test.phase = ePhase::none;
    DrawView(testView);
    SetAllLeds(false);
    UpdateLamps();
    // With 50 tokens, 48 of them used, and the rear button untouched, 51 - 48 = 3 are missing. The
    // test then fails even if it was ended by the key.
    const int missing = test.All() - test.Used();
    if (missing > 0) detail = ExpandMessage({.id = eMessage::keysNotUsed, .texts = {std::to_string(missing)}});
    return isDone && missing == 0;
}

// Starting the service runs no test: it clears the state and enters TestKeyboard in the front
// panel's group, to be called from there.
const cServiceEntry service({.place = eService::panel, .name = "keyboard test", .start = [](std::string&) {
                                 test = {};
                                 SetSelfTests(eSelfTestGroup::frontPanel, {{"Keyboard", TestKeyboard}});
                                 shownNameOfTest = [](const char* name) { return MenuText(name); };
                                 return true;
                             }});

}  // namespace
}  // namespace orvista
