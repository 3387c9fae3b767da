#pragma once

// Where the digital traces lie on the screen, and which inputs they show. The hardware has a trace slot for each input;
// a map tells it which slot begins on which line.

#include <array>

#include "hardware/records/column_mapping.h"
#include "hardware/setup/display_settings.h"

namespace orvista {

class cLogicPlotController {
public:
    void SetUp();

    // After a change of sources or modes: what the records hold that the plotters read.
    void ProgramRecords(const cDvrAcqFactors& current, const cDvrAcqFactors& last);
    // After a change of the traces' rows, of the selected one, or of what is displayed or stored. The rows come from
    // the display settings.
    void MapDigitalTraces(cSourceSet displayed, cSourceSet current, cSourceSet last, bool zoom);
    void HideLastTraces();
};

inline constexpr int kScreenLines = 480;
// For the hardware (registers/trace_plotters.h).
using tLineMap = std::array<std::uint8_t, kScreenLines>;

// Traces on the same rows share the slot of the first of them. Only the selected one keeps its own, to be drawn over
// the others: their slot stands on the line above.
int FindTraceSlot(const tDisplaySettings& settings, cSourceSet displayed, eChanId bit);
tLineMap MakeLineMap(const tDisplaySettings& settings, cSourceSet displayed, bool zoom);

}  // namespace orvista
