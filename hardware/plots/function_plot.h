#pragma once

// Draws the waveforms that the software computes. The hardware has a picture for math functions and one for references,
// and takes screen rows; records come from the screen buffers.

#include <cstdint>
#include <vector>

#include "hardware/plots/function_plotter.h"
#include "hardware/plots/trace_places.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/screen/plots.h"

namespace orvista {

class cPellinFuncPlotDriver final : public cFuncPlotDriver {
public:
    cPellinFuncPlotDriver();  // the ASICs answer

    void PlotMath() override;
    void PlotReferences() override;
    void ClearMath() override;

private:
    bool mDimmed = false;
    cTracePlaces mMathPlaces, mReferencePlaces;
};

// What a window shows of a record: the lowest and highest code of each column, two values a column. Where samples are
// farther apart than columns, lines join them. Holes are 0.
struct tFittedWave {
    int firstColumn = 0;
    std::vector<std::uint16_t> codes;
};
tFittedWave FitToWindow(const tWaveBuffer& wave, double leftEdge, double rightEdge);

// From codes (65,536 fill the screen) to the rows of a window, counted from the panel's bottom.
std::uint16_t RowOf(std::uint16_t code, ePlotHalf half);

}  // namespace orvista
