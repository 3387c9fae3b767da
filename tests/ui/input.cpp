/*
 * Feeds key rows, knob bytes and keyboard bytes straight into the input code, without a running
 * instrument, and checks what arrives in the local message queue or what the step functions
 * return. The queue, the stack of locks and the memory of knob turns are shared by the tests, so
 * each test that uses them has to empty or reset them. The order of calls within a test matters,
 * as many checks build on what the calls before have left.
 */
#include <doctest/doctest.h>

#include <string>
#include <utility>
#include <vector>

#include "hardware/panel/keyboard_link.h"
#include "hardware/panel/panel_keys.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "settings/system/message_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/input/input_locks.h"
#include "ui/input/key_scan.h"
#include "ui/input/knob_turns.h"
#include "ui/input/value_entry.h"

using namespace orvista;

namespace {

// What waits for the user-interface thread, which doesn't run here: "RUN_STOP 0, RUN_STOP 1" with the kinds' numbers.
std::string TakeMessages() {
    std::string text;
    // A wait of zero returns nothing as soon as the queue is empty, which ends the loop.
    while (const auto message = QLocalMsg().Receive(std::chrono::nanoseconds(0))) {
        const std::string name(TokenName(message->token));
        // Cuts the name behind its first underscore, so HK_RUN_STOP gives RUN_STOP. Without an
        // underscore npos + 1 is 0 and the name stays whole.
        text += (text.empty() ? "" : ", ") + name.substr(name.find('_') + 1);
        text += " " + std::to_string(static_cast<int>(message->type));
    }
    return text;
}

// The columns are a bit mask of the keys that are down in this row, and 0 releases them all. Row 1
// with 0x08 is RUN_STOP, row 2 with 0x01 is ACQUIRE.
void SetRow(int row, std::uint8_t columns) {
    const std::uint8_t payload[] = {static_cast<std::uint8_t>(row), columns, 0};
    OnKeyRowMsg(payload);
}

void Scan(int times) {
    while (times-- > 0) ScanKeys();
}

// Starts a test without locks or waiting messages and with the key scan on; the scan is switched
// off again when the test ends, also after a failed REQUIRE.
struct tQuietPanel {
    tQuietPanel() {
        ResetFpInDeviceLocks();
        TakeMessages();
        keysChanged = OnKeysChanged;
        EnableKeyScan(true);
    }
    ~tQuietPanel() { EnableKeyScan(false); }
};

}  // namespace

TEST_CASE("How long a key is down makes it a press, or a hold with its repeats") {
    const tQuietPanel panel;
    // Up to 54 scans a release ends the press with 1. The 55th scan makes it a hold, 2, and then
    // the release sends 3 instead. 26 scans more bring two repeats, 4.
    const struct {
        int scans;
        const char* messages;
    } cases[] = {
        {0, "RUN_STOP 0, RUN_STOP 1"},
        {54, "RUN_STOP 0, RUN_STOP 1"},
        {55, "RUN_STOP 0, RUN_STOP 2, RUN_STOP 3"},
        {55 + 26, "RUN_STOP 0, RUN_STOP 2, RUN_STOP 4, RUN_STOP 4, RUN_STOP 3"},
    };
    for (const auto& [scans, messages] : cases) {
        SetRow(1, 0x08);
        Scan(scans);
        SetRow(1, 0);
        CHECK(TakeMessages() == messages);
    }

    SetRow(1, 0x08);
    SetRow(2, 0x01);  // another key with it: neither means anything
    SetRow(1, 0);
    SetRow(2, 0);
    // RUN_STOP ends with 3 rather than 1 though it was never held, and does so ahead of ACQUIRE's
    // first message.
    CHECK(TakeMessages() == "RUN_STOP 0, RUN_STOP 3, ACQUIRE 0, ACQUIRE 1");
}

TEST_CASE("A knob that is turned behind a quick press acts behind it") {
    const tQuietPanel panel;
    // For this test turns go straight into the queue, where they can be compared with the keys;
    // the former hook is put back at the end.
    const auto postKnob =
        std::exchange(hooks::postKnob, [](eToken token, eTurn turn) { PostFpMsg(token, eFpMsg::knobTurn, turn); });
    const std::uint8_t step[] = {clockwise << 6 | 0};
    OnKnobMsg(step);
    const std::string turned = TakeMessages();  // at once
    CHECK(turned.ends_with(" " + std::to_string(static_cast<int>(eFpMsg::knobTurn))));
    SetRow(1, 0x08);
    SetRow(1, 0);
    OnKnobMsg(step);
    OnKnobMsg(step);
    // Press and release came without a scan between them, and still both stand in the queue before
    // the two turns.
    CHECK(TakeMessages() == "RUN_STOP 0, RUN_STOP 1, " + turned + ", " + turned);
    hooks::postKnob = postKnob;
}

TEST_CASE("A lock ignores the panel, also what was pressed before it, but lets events through") {
    const tQuietPanel panel;
    PostFpKeyMsg(HK_TRIGGER);
    PostFpKeyMsg(EVT_ACQ_DONE);
    REQUIRE(LockFrontPanel(false, eLockAction::countRunStop));
    for (int n = 0; n < 3; ++n) CHECK_FALSE(PostFpKeyMsg(HK_RUN_STOP));
    CHECK_FALSE(PostFpMsg(HKNB_ENTRY, eFpMsg::knobTurn, clockwise));
    CHECK(PostFpKeyMsg(EVT_CH1OVERLOAD));
    // The lock has thrown out the waiting HK_TRIGGER but kept EVT_ACQ_DONE; with the overload
    // event that makes two.
    CHECK(QLocalMsg().Count() == 2);

    // The last lock alone counts: this one is for all but the entry.
    REQUIRE(SetFpInDeviceLock(eLockAction::swallow, eLockScope::panelWithoutEntry));
    CHECK(PostFpKeyMsg(SOFTKEY3));
    CHECK_FALSE(PostFpKeyMsg(HK_RUN_STOP));
    CHECK(PopFpInDeviceLock() == 0);
    // The lower lock has counted the three RUN_STOP presses refused while it was on top, not the
    // knob turn nor the press that the upper lock refused.
    CHECK(PopFpInDeviceLock() == 3);
    CHECK(PostFpKeyMsg(HK_RUN_STOP));

    // A remote program's lock stays below those that come and go.
    REQUIRE(LockFrontPanel(false, eLockAction::swallow));
    SetRemoteLock(true);
    // The remote lock was set last, yet this takes off the swallowing one; the remote lock then
    // shows as tellLocked.
    CHECK(PopFpInDeviceLock() == 0);
    CHECK(GetFpInDeviceLockParam(HK_TRIGGER) == eLockAction::tellLocked);
    SetRemoteLock(false);
    CHECK(GetFpInDeviceLockParam(HK_TRIGGER) == eLockAction::none);

    for (int n = 0; n < maxFpInDeviceLocks; ++n) REQUIRE(LockFrontPanel(false, eLockAction::swallow));
    // The stack is full: one lock more is refused and reported by false. After the reset, popping
    // the empty stack gives 0.
    CHECK_FALSE(LockFrontPanel(false, eLockAction::swallow));
    ResetFpInDeviceLocks();
    CHECK(PopFpInDeviceLock() == 0);
    TakeMessages();
}

TEST_CASE("A garbled byte costs one message of the keyboard") {
    std::string received;
    cKbReceiver receiver(
        [&](eKbMessage message, std::span<const std::uint8_t> payload) {
            received += std::to_string(static_cast<int>(message)) + ":" + std::to_string(payload[0]) + " ";
        },
        [] { return false; });
    const auto send = [&](std::initializer_list<int> bytes) {
        received.clear();
        for (const int byte : bytes) receiver.KbRxByte(static_cast<std::uint8_t>(byte));
        return received;
    };
    // Type 2 carries one byte, 0x48 = 72, and type 1 carries three, of which the text shows the
    // first.
    CHECK(send({2, 0x48, 1, 3, 8, 0}) == "2:72 1:3 ");
    CHECK(send({0xF2, 0x48, 1, 3, 8, 0}) == "1:3 ");  // a type that doesn't exist
    CHECK(send({9, 0x48, 2, 0x48}) == "2:72 ");       // 257 bytes that nobody asked for
    CHECK(send({1, 3}) == "");
    // Type 1 still waits for two bytes. Without the timeout the next 2 and 0x48 would be taken for
    // them.
    receiver.OnKbRxTimeout();  // the rest was lost
    CHECK(send({2, 0x48}) == "2:72 ");
}

TEST_CASE("Scale knobs go 1, 2, 5, or fine, and stop at the limits") {
    const ctrl::Limits limits{0.001, 5, 0.001, 0.001};
    // Coarse: 0.05 goes over 0.1 to 0.2, and 1.9 goes to its neighbours 2 or 1. Fine: 1.9 snaps to
    // a multiple of 0.04 and moves from there, to 1.96 or 1.88. 0.0101 counts as 0.01, and its
    // fine step is no smaller than 0.001, so it goes to 0.009.
    const struct {
        double value;
        int steps;
        double coarse, fine;
    } cases[] = {
        {1, 1, 2, 1.04},           {1, -1, 0.5, 0.98},         {0.05, 2, 0.2, 0.054}, {1.9, 1, 2, 1.96},
        {1.9, -1, 1, 1.88},        {2, -3, 0.2, 1.88},         {4.9, 1, 5, 5},        {4, 2, 5, 4.2},
        {0.002, -2, 0.001, 0.001}, {0.0101, -1, 0.005, 0.009},
    };
    for (const auto& [value, steps, coarse, fine] : cases) {
        CAPTURE(value);
        CAPTURE(steps);
        CHECK(SequenceStep(value, limits, steps) == doctest::Approx(coarse));
        CHECK(FineStep(value, limits, steps) == doctest::Approx(fine));
    }
    const ctrl::Limits times{40e-9, 10, 1e-9, 1e-9};
    CHECK(DigitStep(99e-9, times, 2) == doctest::Approx(101e-9));
    // Fifty steps of 10 µs each, a hundredth of the value's leading decade.
    CHECK(DigitStep(1e-3, times, 50) == doctest::Approx(1.5e-3));
    CHECK(DigitStep(50e-9, times, -50) == doctest::Approx(40e-9));
    const ctrl::Limits counts{2, 65536, 1, 1};
    CHECK(DoublingStep(16, counts, 3) == 128);
    // A value between two powers of two goes to the next one in the direction of the turn: 100
    // down to 64, 40000 up to 65536, where the limit holds it.
    CHECK(DoublingStep(100, counts, -1) == 64);
    CHECK(DoublingStep(40000, counts, 5) == 65536);
}

TEST_CASE("Turns that wait count together; a hand's fast turns count more, a wheel's notches don't") {
    const Binding knob{.clockwiseLowers = true, .fastest = 4};
    const auto turn = [&](eTurn direction, std::vector<int> times, bool isWheel = false) {
        TakeMessages();
        for (const int time : times) {
            QLocalMsg().Send({.token = HKNB_CH1POS,
                              .type = eFpMsg::knobTurn,
                              .value = direction,
                              .isNotch = isWheel,
                              .timeMs = time});
        }
        // The first turn becomes the message at work, the others wait. The key sent behind them
        // must still be there after the turns are gathered.
        BeginMessage(*QLocalMsg().Receive(std::chrono::nanoseconds(0)));
        QLocalMsg().Send({.token = HK_TRIGGER});
        const int steps = GetKnobSteps(knob);
        CHECK(QLocalMsg().Count() == 1);
        return steps;
    };
    // The gaps are 200, 80 and 40 ms: the shorter the gap, the more a turn counts, up to fastest.
    // The sign is negative because clockwise lowers here.
    CHECK(turn(clockwise, {1000, 1200, 1280, 1320}) == -(1 + 1 + 2 + 4));
    // The time of the last turn outlasts the call: 1340 is 20 ms after 1320, so a single turn
    // counts 4 at once.
    CHECK(turn(clockwise, {1340}) == -4);
    CHECK(turn(counterClockwise, {1360, 1380}) == 1 + 4);  // the first one the other way is slow
    CHECK(turn(clockwise, {1400, 1400, 1400}) == -3);      // no hand does that
    CHECK(turn(clockwise, {1420, 1440, 1460}, true) == -3);
    TakeMessages();
    ResetKnobTurns();
}

TEST_CASE("A knob that runs into a limit loses its waiting turns and rests") {
    const Binding knob{.control = &ctrl::selectMsgMeaning};  // stands at 0, its lowest value
    const auto isTaken = [](eToken token) { return PostFpMsg(token, eFpMsg::knobTurn, clockwise); };
    const auto turn = [&](std::vector<eTurn> directions) {
        TakeMessages();
        ResetFpInDeviceLocks();
        BeginMessage({.token = HKNB_CH1POS, .value = directions[0], .timeMs = 1000});
        for (std::size_t n = 1; n < directions.size(); ++n) PostFpMsg(HKNB_CH1POS, eFpMsg::knobTurn, directions[n]);
        // This turn of another knob must survive each time, so a count of 1 means that nothing of
        // the first knob waits.
        PostFpMsg(HKNB_CH2POS, eFpMsg::knobTurn, clockwise);
        GetKnobSteps(knob);
        EndTurnAtLimit(knob);
        return QLocalMsg().Count();
    };
    CHECK(turn({clockwise, counterClockwise}) == 2);  // away from the limit
    CHECK(turn({counterClockwise}) == 1);             // slowly: nothing waits
    CHECK(isTaken(HKNB_CH1POS));
    // The first two turns run into the limit together; the third, though it leads away, is dropped
    // with them, and the knob rests.
    CHECK(turn({counterClockwise, counterClockwise, clockwise}) == 1);
    CHECK(!isTaken(HKNB_CH1POS));
    CHECK(isTaken(HKNB_CH2POS));
    Os::Sleep(std::chrono::milliseconds(310));
    CHECK(isTaken(HKNB_CH1POS));
    TakeMessages();
    ResetKnobTurns();
}
