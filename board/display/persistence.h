#pragma once

// Collects plots behind the live one, and lets them fade.

#include <vector>

#include "board/board.h"
#include "board/display/function_plotter.h"
#include "board/display/trace_plotter.h"

namespace board {

class Persistence : public Device {
public:
    explicit Persistence(Board& board);
    void Reset() override {
        Erase();
        mLife = forever;
    }

private:
    void Collect();
    void Add(const WaveformPlane& picture);
    void Erase();
    void ChangeLife();
    bool HasFaded(std::size_t pixel, Time now) const;
    void Draw(WaveformPlane& plane) const;
    Time Clock() const;  // stands still while fading is held

    Board& mBoard;
    TracePlotter& mPlotter;
    FunctionPlotter& mFunctions;
    WaveformPlane mComputed;
    std::vector<Time> mTimes;            // when each pixel was last hit
    std::vector<std::uint8_t> mColours;  // 0: never
    static constexpr Time forever = -1;
    Time mLife = forever;  // of a pixel after its last hit
    Time mHeld = 0, mHeldSince = 0;
    bool mIsHeld = false;
};

}  // namespace board
