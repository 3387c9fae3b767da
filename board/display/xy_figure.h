#pragma once

// The figure that two channels draw in XY mode: one moves the beam across, the other one up.

#include "board/display/trace_drawing.h"
#include "board/plot_geometry.h"

namespace board {

struct XyAxis {
    int channel;
    const PlotGeometry& points;
    const CodeRows& rows;  // across they are columns, in steps of four pixels from the left edge
};

void DrawFigure(const FinishedRecord& record, const XyAxis& across, const XyAxis& up, const Grading& grading,
                bool joined, WaveformPlane& plane);

}  // namespace board
