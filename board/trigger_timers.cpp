/*
 * Turns the codes in the trigger network's registers into times, with the board's own errors
 * worked in. A time is mostly a fixed zero plus counted periods plus a delay line's code times its
 * step. ReadTriggerTimers collects such times for the paths that are on, and Pass then judges a
 * trigger by them. The other readers do the same for pattern and clock delays. Nothing is kept
 * here, so a changed register shows at the next read.
 */
#include "board/trigger_timers.h"

#include <algorithm>

namespace board {

namespace {

constexpr double picosecond = 1e-12;

const ErrorRow oscillatorError{"oscillator", "%", ErrorRow::board, {1}};
const ErrorRow stepError{"delaystep", "%", ErrorRow::board, {5}};     // of each kind of delay line
const ErrorRow zeroError{"timerzero", "ps", ErrorRow::board, {300}};  // of each timer
enum Line { internal1, internal2, fast, sync, longLine, trombone, coarse };

// The error is a percentage of the step, so it grows with the code: code 100 at 40 ps is 4 ns, and
// 4.2 ns with an error of 5 %.
double Steps(const Errors& errors, Line line, std::uint64_t code, double picoseconds) {
    return static_cast<double>(code) * picoseconds * picosecond * (1 + errors.Of(stepError, 0, line) / 100);
}
double Zero(const Errors& errors, Line line, double seconds) {
    return seconds + errors.Of(zeroError, 0, line) * picosecond;
}

// Whole oscillator periods plus a fine delay. Without errors, count 3 and fine code 25 give 0.8 +
// 10 + 1 = 11.8 ns.
Time InternalTime(const Board& board, const Errors& errors, int timer) {
    const Line line = timer == 0 ? internal1 : internal2;
    const double count = static_cast<double>(board.Value(reg::intTmrCnt1 + timer));
    return FromSeconds(Zero(errors, line, 0.8e-9) + count / TimerOscillator(errors) +
                       Steps(errors, line, board.Value(reg::intTmrFine1 + timer), 40));
}

Time FastTime(const Board& board, const Errors& errors) {
    return FromSeconds(Zero(errors, fast, 1e-9) + Steps(errors, fast, board.Value(reg::intTmrInDelayVal), 40));
}

// The delay line counts from code 100, so smaller codes shorten the time: count 12 and code 120
// give 25 + 50 + 1 = 76 ns. The count is a double before 2 is taken off, so that 0 and 1 become
// negative.
Time SyncTime(const Board& board, const Errors& errors, int timer) {
    const double count = static_cast<double>(board.Value(reg::syncTmrCnt1 + timer)) - 2;
    return FromSeconds(Zero(errors, sync, 25e-9) + count * 5e-9 +
                       Steps(errors, sync, board.Value(reg::syncTimeVal1 + timer), 50) - Steps(errors, sync, 100, 50));
}

double Trombone(const Board& board, const Errors& errors, reg::Asic id) {
    return Steps(errors, trombone, board.Value(id), 70);
}

}  // namespace

// With 10 and 20 ns, the inside passes both limits themselves, while the outside begins beyond
// them. Inside, a missing limit doesn't restrict.
bool TriggerTimers::Pass(Time since) const {
    if (!outside) return (!first || since >= *first) && (!second || since <= *second);
    if (first && second) return since < *first || since > *second;
    return !second || since <= *second;
}

Time TriggerTimers::Longest() const {
    return std::max(first.value_or(0), second.value_or(0));
}

double TimerOscillator(const Errors& errors) {
    return 300e6 * (1 + errors.Of(oscillatorError) / 100);
}

TriggerTimers ReadTriggerTimers(const Board& board, const Errors& errors) {
    const std::uint64_t paths = board.Value(reg::triggerTimerMisc1), start = board.Value(reg::triggerTimerMisc2);
    const auto on = [&](std::uint32_t path) { return (paths & path) != 0; };
    TriggerTimers timers;
    timers.input = reg::timerInput.Of(start);
    timers.outside = on(reg::timerSecond);
    if (on(reg::InternalTimer(0))) timers.first = InternalTime(board, errors, 0);
    if (on(reg::InternalTimer(1))) timers.second = InternalTime(board, errors, 1);
    // These come after the internal timers, so a sync time replaces an internal one where both
    // paths are on.
    if (on(reg::SyncTimer(0))) timers.first = SyncTime(board, errors, 0);
    if (on(reg::SyncTimer(1))) timers.second = SyncTime(board, errors, 1);
    // The fast path serves the timer that was set last or, beside the second timer, the first one.
    if (on(reg::timerFastPath))
        (timers.outside && !timers.second ? timers.second : timers.first) = FastTime(board, errors);
    return timers;
}

Time DigitalLag(const Model& model) {
    if (model.platform == Platform::entry) return FromSeconds(10e-9);
    return FromSeconds(model.bandwidth >= 1000 ? 8.6e-9 : 8.9e-9);
}

// The detector counts from 0 and must be below 3, the rows of the table. Coarse code 2 and fine
// code 10 give 5.7 ns.
Time ReadPatternDelay(const Board& board, const Errors& errors, int detector) {
    constexpr reg::Asic registers[][2] = {{reg::pat1_control, reg::pat1TrmbnDelay},
                                          {reg::pat2_control, reg::pat2TrmbnDelay},
                                          {reg::pat3_control, reg::pat3TrmbnDelay}};
    const auto [control, fine] = registers[detector];
    return FromSeconds(Steps(errors, coarse, reg::patternDelay.Of(board.Value(control)), 2500) +
                       Trombone(board, errors, fine));
}

// The fine part is the first pattern detector's, so both delays move with that register. A told
// delay of 15 ns is judged at 15 - 4 - 8.6 = 2.4 ns when the lag is 8.6 ns, and never below 0.
ClockDelay ReadClockDelay(const Board& board, const Errors& errors, bool analogClockForDigitalData) {
    constexpr Time dataPath = 4 * nanosecond;
    const Time delay = FromSeconds(Steps(errors, longLine, board.Value(reg::longDelay), 300) +
                                   Trombone(board, errors, reg::pat1TrmbnDelay));
    const Time lag = analogClockForDigitalData ? DigitalLag(board.Type()) : 0;
    return {delay, std::max<Time>(0, delay - dataPath - lag)};
}

}  // namespace board
