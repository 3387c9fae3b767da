#pragma once

// Plays bytes from the DDR memory, the lowest one of each word first: bits 0 to 3 are four lines of serial traffic.

#include "board/board.h"
#include "board/signal_sources.h"

namespace board {

class DemoPlayer {
public:
    static constexpr int lines = 4;

    explicit DemoPlayer(Board& board) : mBoard(board) {}
    bool Plays() const { return mBoard.Value(reg::serial_demo_config) == 3; }
    // The lines are pins D6 to D9 then, else they are added to the demo outputs.
    bool ReplacesPins() const { return Plays() && mBoard.Value(reg::internBus_control) == 2; }
    void Start() { mStarted = mBoard.Now(); }

    SignalPtr Line(int line, double low, double high, double spread) const;

private:
    Board& mBoard;
    Time mStarted = 0;
};

}  // namespace board
