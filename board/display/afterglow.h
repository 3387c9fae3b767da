#pragma once

// Many waveforms pass between two looks at the screen. The last one is drawn as it is; behind it glows what the others
// of the last moments touched, the brighter the more of them did. So what comes once in thousands is seen as well.

#include <array>
#include <cstdint>
#include <vector>

#include "board/analog_front_end.h"
#include "board/board.h"
#include "board/display/trace_plotter.h"

namespace board {

class Afterglow : public Device {
public:
    explicit Afterglow(Board& board);
    void Reset() override { Clear(); }

private:
    void Collect();
    void Fade();
    void Clear();
    void Draw(WaveformPlane& plane);

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    TracePlotter& mPlotter;
    std::array<std::vector<std::uint16_t>, 4> mHits;  // of each channel: by column, then by screen code; empty: none
    std::vector<int> mChannels;                       // from back to front
    std::uint32_t mWaveforms = 0;                     // counted like their hits
    unsigned mChanges = 0;
    bool mIsDue = false;  // the last plot isn't collected yet
    Time mFaded = 0;
};

}  // namespace board
