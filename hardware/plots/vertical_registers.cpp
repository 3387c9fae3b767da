/*
 * Writes the registers that place and limit the traces of each analog channel. The clips follow
 * from time mode and zoom and go to the current and the last plot alike, while gain, offset and
 * polarity are set for one plot at a time. A scale counts in screen codes from the centre;
 * ScaleToColumns() turns one for rows into one for XY columns, made to pass through
 * ProgramVertical() as well.
 */
#include "hardware/plots/vertical_registers.h"

#include <algorithm>
#include <cmath>

namespace orvista {
namespace {

// Screen codes, 25 a division with 128 in the middle. A screen shows 8 divisions.
struct tClip {
    std::uint32_t min, max;
};
// The whole screen reaches 99 codes to either side of 128, one short of four divisions. The halves
// leave out 128 itself, so they never share a row.
constexpr tClip kWhole{29, 227}, kUpper{129, 227}, kLower{29, 127};
constexpr tClip kXyColumns{0, 159};  // channel 1 gives the column, in steps of 4 pixels
constexpr int kCentre = 128;

void ProgramClip(eChanId channel, eWindow window, tClip clip) {
    for (const bool last : {false, true}) {
        WritePlot(channel, reg::cx_vpz_clip_min_main_cur, PlotOf(window, last), clip.min);
        WritePlot(channel, reg::cx_vpz_clip_max_main_cur, PlotOf(window, last), clip.max);
    }
}

}  // namespace

void ProgramClips(eTimeMode mode, bool zoom) {
    for (const eChanId channel : kAnalogSources) {
        const bool isX = mode == eTimeMode::xy && channel == eChanId::ch1;
        const bool halves = zoom && mode != eTimeMode::xy;
        ProgramClip(channel, eWindow::main, isX ? kXyColumns : halves ? kUpper : kWhole);
        if (halves) ProgramClip(channel, eWindow::zoom, kLower);
    }
}

void ProgramVertical(eChanId channel, ePlotIndex plot, const tPlotYScale& scale) {
    constexpr double most = 0x7FFFF;  // of the gain, 128 = 1
    constexpr int lowest = -(1 << 20), highest = (1 << 20) - 1;
    const int gain = static_cast<int>(std::min(std::floor(128 * scale.gain + 0.5), most));
    // The hardware multiplies the whole code, so the centre must come back to its row.
    const double offset = std::floor(scale.offset + 0.5) + kCentre - gain;
    const int limited = static_cast<int>(std::clamp<double>(offset, lowest, highest));
    WritePlot(channel, reg::cx_vpz_gain_main_cur, plot, static_cast<std::uint32_t>(gain));
    // The field is 21 bits in two's complement, hence the limits above; the mask cuts off the sign
    // bits beyond it.
    WritePlot(channel, reg::cx_vpz_offset_main_cur, plot, static_cast<std::uint32_t>(limited) & 0x1FFFFF);

    const std::uint32_t bit = 1u << Number(plot);
    // One register holds a polarity bit for each plot of the channel, so the bits of the others
    // are read and written back.
    const std::uint32_t others = Hoskar().ReadChan(channel, reg::cx_vpz_polarity) & ~bit;
    Hoskar().WriteChan(channel, reg::cx_vpz_polarity, others | (scale.inverted ? bit : 0));
}

tPlotYScale ScaleToColumns(const tPlotYScale& rows) {
    constexpr double ratio = 16.0 / tVerticalScale::kCodesPerDivision, centre = 80;
    // ProgramVertical() adds kCentre, so it is taken off here: offset 0 becomes 80 - 128 = -48 and
    // ends up at column 80.
    return {rows.gain * ratio, rows.offset * ratio + centre - kCentre, rows.inverted};
}

}  // namespace orvista
