#pragma once

// The ASIC's plotter for waveforms that the software computes. It has two functions, each with a picture for the main
// and for the zoom window, and takes the screen row of every point.

#include <cstdint>
#include <span>

#include "hardware/records/column_mapping.h"

namespace orvista {

enum class eComputed : std::uint8_t { math, reference };

class cFunctionPlotter {
public:
    void Reset();  // nothing is shown; math over the channels, references behind them

    // Replaces a picture. Rows count from the panel's bottom, 0 is a hole. False when the plotter doesn't take them.
    bool Draw(eComputed function, eWindow window, const tPlotXMap& points, std::span<const std::uint16_t> rows);
    void SetColour(eComputed function, std::uint8_t colour);  // of what is drawn from now on
    void Clear(eComputed function, eWindow window);
    void Show(eComputed function, eWindow window, bool on);

    // Which of the two is in front, and whether the references lie behind the channels.
    void SetOrder(eComputed front, bool referencesBehind);

private:
    void Select(eComputed function, eWindow window, bool on);
    void ProgramBuckets(const tPlotXMap& points);
};

cFunctionPlotter& FunctionPlotter();

}  // namespace orvista
