#pragma once

// The digital traces of one plot: a level line at the top or bottom of its rows for each input, a vertical where it
// changes.

#include <array>
#include <cstdint>
#include <vector>

#include "board/display/waveform_plane.h"
#include "board/plot_geometry.h"

namespace board {

class DigitalTraces {
public:
    DigitalTraces() = default;
    DigitalTraces(const Board& board, const FinishedRecord& record, int plot);
    void Draw(const FinishedRecord& record, WaveformPlane& plane) const;
    bool IsEmpty() const { return mTraces.empty(); }
    const PlotGeometry& Points() const { return mPoints; }
    const Buckets& Columns() const { return mColumns; }

private:
    struct Trace {
        int input;
        int top, bottom;  // rows
        bool selected;
    };
    struct Colours {
        std::uint16_t high, change, low;
    };
    void DrawColumn(const Trace& trace, int state, int& before, int x, WaveformPlane& plane) const;

    std::vector<Trace> mTraces;  // the selected one last
    PlotGeometry mPoints;
    Buckets mColumns;
    Colours mPlain{}, mSelected{};
};

}  // namespace board
