/*
 * Answers questions about time t by asking the inner signal about t minus the delay, and moves a
 * crossing it returns later by the same amount. Mean and period don't depend on such a shift and
 * pass straight through.
 */
#include "board/delayed_signal.h"

#include <utility>

namespace board {
namespace {

class DelayedSignal : public Signal {
public:
    DelayedSignal(SignalPtr signal, Time delay) : mSignal(std::move(signal)), mDelay(delay) {}

    double Level(Time t) const override { return mSignal->Level(t - mDelay); }
    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        // never is a marker and not a time, so it isn't shifted in either direction. With a delay
        // of 5, a limit of 100 becomes 95, and an inner crossing at 60 is returned as 65.
        const Time end = limit == never ? never : limit - mDelay;
        const Time crossing = mSignal->NextCrossing(t - mDelay, threshold, direction, end);
        return crossing == never ? never : crossing + mDelay;
    }
    Range Extremes(Time from, Time to) const override { return mSignal->Extremes(from - mDelay, to - mDelay); }
    double Average(Time from, Time to) const override { return mSignal->Average(from - mDelay, to - mDelay); }
    double Mean() const override { return mSignal->Mean(); }
    double Period() const override { return mSignal->Period(); }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        return mSignal->Levels({times.first - mDelay, times.step, times.unit, times.late}, levels);
    }
    SignalPtr Limited(double bandwidth) const override { return MakeDelayed(mSignal->Limited(bandwidth), mDelay); }
    SignalPtr Above(double corner) const override { return MakeDelayed(mSignal->Above(corner), mDelay); }

private:
    SignalPtr mSignal;
    Time mDelay;
};

}  // namespace

SignalPtr MakeDelayed(SignalPtr signal, Time delay) {
    // Without a delay the caller gets back the very signal it passed, and null stays null.
    if (delay == 0 || !signal) return signal;
    return std::make_shared<DelayedSignal>(std::move(signal), delay);
}

}  // namespace board
