#pragma once

// Plot hardware exists for four plots: main and zoom window, each with the running acquisition and with the last one.
// A register of one plot is the family's first one + the plot's number.

#include <array>
#include <cstdint>

#include "hardware/chips/asic_access.h"
#include "hardware/setup/acquisition_factors.h"
#include "registers/trace_plotters.h"

namespace orvista {

inline constexpr std::array kPlots{ePlotIndex::main, ePlotIndex::mainLast, ePlotIndex::zoom, ePlotIndex::zoomLast};

constexpr int Number(ePlotIndex plot) {
    return static_cast<int>(plot);
}
constexpr bool IsZoom(ePlotIndex plot) {
    return plot >= ePlotIndex::zoom;
}
constexpr bool IsLast(ePlotIndex plot) {
    return (Number(plot) & 1) != 0;
}
constexpr ePlotIndex PlotOf(eWindow window, bool last) {
    return ePlotIndex(2 * static_cast<int>(Index(window)) + (last ? 1 : 0));
}
constexpr eWindow WindowOf(ePlotIndex plot) {
    return IsZoom(plot) ? eWindow::zoom : eWindow::main;
}

inline void WritePlot(eChanId channel, reg::Asic family, ePlotIndex plot, std::uint32_t value) {
    Hoskar().WriteChan(channel, family + Number(plot), value);
}
inline void WritePlot(reg::Asic family, ePlotIndex plot, std::uint32_t value) {  // for all channels or ASICs
    Hoskar().WriteAllChans(family + Number(plot), value);
}

inline void EnablePlot(eChanId channel, reg::Asic id, ePlotIndex plot, bool on) {
    const std::uint32_t bits = reg::plotEnable[Number(plot)];
    const std::uint32_t others = Hoskar().ReadChan(channel, id) & ~bits;
    Hoskar().WriteChan(channel, id, others | (on ? bits : 0));
}

}  // namespace orvista
