#include "ui/input/knob_turns.h"

#include <vector>

namespace orvista {
namespace {

struct tKnobState {
    eToken token = TOK_INVALID;
    eTurn turn = noTurn;
    std::int64_t timeMs = 0;

    bool Is(const FpInputMsg& message) const { return message.token == token && message.value == turn; }
};
tKnobState handled, previous;  // on tLocal alone

// Times of the message that is being handled and of those behind it that are the same, which are taken.
std::vector<std::int64_t> TakeTurns() {
    std::vector<std::int64_t> times{handled.timeMs};
    bool same = true;
    qLocalMsg().RemoveIf([&](const FpInputMsg& message) {
        same = same && handled.Is(message);
        if (same) times.push_back(message.timeMs);
        return same;
    });
    return times;
}

int StepsAfter(std::int64_t intervalMs, int fastest) {
    constexpr int fasterThanAnyHand = 8;  // a program turns it, and means each step
    if (intervalMs > 100 || intervalMs < fasterThanAnyHand) return 1;
    return intervalMs > 50 ? (fastest + 1) / 2 : fastest;
}

}  // namespace

void BeginMessage(const FpInputMsg& message) {
    handled = {message.token, message.value, message.timeMs};
}

void resetKnobTurns() {
    handled = previous = {};
}

bool IsRaised(const Binding& binding) {
    return (handled.turn == clockwise) != binding.clockwiseLowers;
}

int getTokenCount() {
    return static_cast<int>(TakeTurns().size());
}

int getAccelCount(int fastest) {
    const bool goesOn = previous.token == handled.token && previous.turn == handled.turn;
    std::int64_t before = goesOn ? previous.timeMs : INT64_MIN / 2;
    int steps = 0;
    for (const std::int64_t time : TakeTurns()) {
        steps += StepsAfter(time - before, fastest);
        before = time;
    }
    previous = handled;
    previous.timeMs = before;
    return steps;
}

int getKnobSteps(const Binding& binding) {
    const int steps = binding.fastest > 1 ? getAccelCount(binding.fastest) : getTokenCount();
    return IsRaised(binding) ? steps : -steps;
}

}  // namespace orvista
