#include "board/trigger_timers.h"

#include <algorithm>

namespace board {

namespace {

constexpr double picosecond = 1e-12;

Time InternalTime(const Board& board, int timer) {
    return FromSeconds(0.8e-9 + static_cast<double>(board.Value(reg::intTmrCnt1 + timer)) / 300e6 +
                       static_cast<double>(board.Value(reg::intTmrFine1 + timer)) * 40 * picosecond);
}

Time FastTime(const Board& board) {
    return FromSeconds(1e-9 + static_cast<double>(board.Value(reg::intTmrInDelayVal)) * 40 * picosecond);
}

Time SyncTime(const Board& board, int timer) {
    const double count = static_cast<double>(board.Value(reg::syncTmrCnt1 + timer)) - 2;
    const double fine = static_cast<double>(board.Value(reg::syncTimeVal1 + timer)) - 100;
    return FromSeconds(25e-9 + count * 5e-9 + fine * 50 * picosecond);
}

}  // namespace

bool TriggerTimers::Pass(Time since) const {
    if (!outside) return (!first || since >= *first) && (!second || since <= *second);
    if (first && second) return since < *first || since > *second;
    return !second || since <= *second;
}

Time TriggerTimers::Longest() const {
    return std::max(first.value_or(0), second.value_or(0));
}

TriggerTimers ReadTriggerTimers(const Board& board) {
    const std::uint64_t paths = board.Value(reg::triggerTimerMisc1), start = board.Value(reg::triggerTimerMisc2);
    const auto on = [&](std::uint32_t path) { return (paths & path) != 0; };
    TriggerTimers timers;
    timers.input = reg::timerInput.Of(start);
    timers.outside = on(reg::timerSecond);
    if (on(reg::InternalTimer(0))) timers.first = InternalTime(board, 0);
    if (on(reg::InternalTimer(1))) timers.second = InternalTime(board, 1);
    if (on(reg::SyncTimer(0))) timers.first = SyncTime(board, 0);
    if (on(reg::SyncTimer(1))) timers.second = SyncTime(board, 1);
    // The fast path serves the timer that was set last or, beside the second timer, the first one.
    if (on(reg::timerFastPath)) (timers.outside && !timers.second ? timers.second : timers.first) = FastTime(board);
    return timers;
}

Time DigitalLag(const Model& model) {
    if (model.platform == Platform::entry) return FromSeconds(10e-9);
    return FromSeconds(model.bandwidth >= 1000 ? 8.6e-9 : 8.9e-9);
}

Time ReadClockDelay(const Board& board, bool analogClockForDigitalData) {
    const Time delay = FromSeconds(static_cast<double>(board.Value(reg::longDelay)) * 300 * picosecond +
                                   static_cast<double>(board.Value(reg::pat1TrmbnDelay)) * 70 * picosecond - 4e-9);
    return std::max<Time>(0, delay - (analogClockForDigitalData ? DigitalLag(board.model()) : 0));
}

}  // namespace board
