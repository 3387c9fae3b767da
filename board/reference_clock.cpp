// The clock of another instrument at the reference input. Whoever follows it without one loses the sample clock.

#include "board/board.h"
#include "registers/clocks.h"
#include "registers/interrupts.h"

namespace board {

namespace {

// Holds the PLL's bit while the clock mode follows the input and no clock is there. Both the
// register write and the command can change that, so each ends in Renew().
class ReferenceClock : public Device {
public:
    explicit ReferenceClock(Board& board) : mBoard(board) {
        board.OnWrite(reg::fpga::clock_mode, [this](std::uint32_t) { Renew(); });
        board.OnCommand("reference", "reference on, or reference off: a 10 MHz clock at its input", [this](Command& c) {
            const int state = c.Choice("reference", {"off", "on"});
            c.Done();
            // Refused before the state changes, so on other models the clock stays absent.
            if (mBoard.Type().platform != Platform::tarnik)
                throw CommandError("this model has no input for a reference clock");
            mIsThere = state == 1;
            Renew();
            return std::string();
        });
        if (board.Type().platform == Platform::tarnik)
            board.OnStatus([this] { return std::string("reference=") + (mIsThere ? "on" : "off"); });
    }

private:
    void Renew() {
        // Only the clock source bits count; the rest of the mode register may have any value.
        const bool follows = (mBoard.Value(reg::fpga::clock_mode) & reg::clockSource) == reg::clockFollowsInput;
        mBoard.Hold(reg::pllBit, follows && !mIsThere);
    }

    Board& mBoard;
    bool mIsThere = false;
};

const Attach<ReferenceClock> attach;

}  // namespace

}  // namespace board
