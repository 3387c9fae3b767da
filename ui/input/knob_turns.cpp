/*
 * Turns the queued messages of a knob into one signed count of steps. BeginMessage stores the
 * message that is being handled, and the counting functions add the equal ones directly behind it.
 * They need that call first and must run once per message, as a second count would include the
 * handled turn again. EndTurnAtLimit belongs after the change, since it looks at where the value
 * stands by then.
 */
#include "ui/input/knob_turns.h"

#include <array>
#include <atomic>
#include <vector>

#include "controls/numeric_control.h"
#include "runtime/clocks.h"

namespace orvista {
namespace {

struct tKnobState {
    eToken token = TOK_INVALID;
    eTurn turn = noTurn;
    bool isNotch = false;
    std::int64_t timeMs = 0;

    bool Is(const FpInputMsg& message) const {
        return message.token == token && message.value == turn && message.isNotch == isNotch;
    }
};
tKnobState handled, previous;  // on tLocal alone
bool othersWaited = false;     // behind the turn that is being handled

std::array<std::atomic<std::int64_t>, tokenCount> restUntilMs{};  // of knobs that ran into a limit

bool IsAtLimit(const Binding& binding) {
    const auto* number = dynamic_cast<const ctrl::cContCtrl*>(binding.control);
    if (!number) return false;
    const ctrl::Limits limits = number->GetLimits();
    return IsRaised(binding) ? number->Number() >= limits.max : number->Number() <= limits.min;
}

// Times of the message that is being handled and of those behind it that are the same, which are taken.
std::vector<std::int64_t> TakeTurns() {
    std::vector<std::int64_t> times{handled.timeMs};
    bool same = true;
    QLocalMsg().RemoveIf([&](const FpInputMsg& message) {
        // The first message that differs ends the run for good, so a turn back and whatever
        // follows it stay queued in their order.
        same = same && handled.Is(message);
        if (same) times.push_back(message.timeMs);
        return same;
    });
    othersWaited |= times.size() > 1;
    return times;
}

// With `fastest` 5, turns 150 ms apart count 1, 80 ms apart 3, 30 ms apart 5, and 5 ms apart 1
// again.
int StepsAfter(std::int64_t intervalMs, int fastest) {
    constexpr int fasterThanAnyHand = 8;  // a program turns it, and means each step
    if (intervalMs > 100 || intervalMs < fasterThanAnyHand) return 1;
    return intervalMs > 50 ? (fastest + 1) / 2 : fastest;
}

}  // namespace

void BeginMessage(const FpInputMsg& message) {
    handled = {message.token, message.value, message.isNotch, message.timeMs};
    othersWaited = false;
}

void EndTurnAtLimit(const Binding& binding) {
    constexpr int restMs = 300;
    if (!IsAtLimit(binding)) return;
    const auto isSameKnob = [](const FpInputMsg& message) {
        return message.type == eFpMsg::knobTurn && message.token == handled.token;
    };
    // The removal stands first, so it happens whatever othersWaited says. A lone turn at the limit
    // starts no rest.
    if (QLocalMsg().RemoveIf(isSameKnob) > 0 || othersWaited) restUntilMs[handled.token] = GetTimeMs() + restMs;
}

bool IsKnobResting(eToken token) {
    return GetTimeMs() < restUntilMs[token];
}

void ResetKnobTurns() {
    handled = previous = {};
    for (auto& until : restUntilMs) until = 0;
}

bool IsRaised(const Binding& binding) {
    return (handled.turn == clockwise) != binding.clockwiseLowers;
}

int GetTokenCount() {
    return static_cast<int>(TakeTurns().size());
}

int GetAccelCount(int fastest) {
    const bool goesOn = previous.token == handled.token && previous.turn == handled.turn;
    // Halved so that the subtraction below can't overflow: the first turn of another knob or
    // direction gets a huge interval and counts 1.
    std::int64_t before = goesOn ? previous.timeMs : INT64_MIN / 2;
    int steps = 0;
    for (const std::int64_t time : TakeTurns()) {
        steps += StepsAfter(time - before, fastest);
        before = time;
    }
    previous = handled;
    // The next interval starts from the last turn taken, not from the handled one.
    previous.timeMs = before;
    return steps;
}

int GetKnobSteps(const Binding& binding) {
    const int steps = binding.fastest > 1 && !handled.isNotch ? GetAccelCount(binding.fastest) : GetTokenCount();
    return IsRaised(binding) ? steps : -steps;
}

}  // namespace orvista
