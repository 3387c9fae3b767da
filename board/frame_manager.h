#pragma once

// The frame managers of all ASICs and ports, which always agree. They take acquisitions into trace frames; here frames
// cost nothing, so what remains are their answers, and the strobes that start everything.

#include <vector>

#include "board/board.h"

namespace board {

class FrameManager : public Device {
public:
    enum class Strobe { acquire, draw, stop, finish };

    explicit FrameManager(Board& board);
    void Reset() override;

    // Frames run: a finished record is drawn at once. While they are held it waits for the next draw strobe.
    bool Running() const { return mRunning; }

    // Called once for each strobe, however many ASICs and ports it reaches.
    void OnStrobe(std::function<void(Strobe)> handler) { mHandlers.push_back(std::move(handler)); }

private:
    void Configure(std::uint64_t value);
    void Receive(std::uint64_t command);
    std::uint64_t StatusA() const;
    std::uint64_t StatusC() const;

    Board& mBoard;
    std::vector<std::function<void(Strobe)>> mHandlers;
    std::uint64_t mConfiguration = 0;
    bool mArmed = false;  // from the arming on until the next start or stop
    bool mRunning = false;
    bool mSecondFrame = false;
    unsigned mDrawn = 0;
};

}  // namespace board
