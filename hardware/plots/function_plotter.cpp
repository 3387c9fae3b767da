/*
 * Writes software waveforms into the plotter of the master ASIC. Draw erases the old picture,
 * programs the buckets, selects one function and window, and streams the rows through the data
 * port until the plotter reports completion. Being selected for drawing and being shown are
 * separate bits of one configuration register, so a picture can be replaced without changing
 * whether it is visible. The class keeps no state of its own; everything lives in the registers.
 */
#include "hardware/plots/function_plotter.h"

#include <algorithm>
#include <vector>

#include "hardware/screen/display_registers.h"
#include "registers/function_plotter.h"

namespace orvista {
namespace {

constexpr int kLeftColumn = 17;  // of the graticule; this plotter's columns count from the screen's edge
constexpr std::uint32_t kMostSamples = 0x3FFFFF;

// Relies on the register ids following eComputed: math is function 1, reference the next.
reg::Asic ConfigOf(eComputed function) {
    return reg::function1_config + static_cast<int>(function);
}

void ChangeConfig(eComputed function, std::uint32_t mask, bool on) {
    // Read back and merged, so that selecting a picture leaves the bits for showing it alone, and
    // the other way round.
    const std::uint32_t others = ReadMaster(ConfigOf(function)) & ~mask;
    WriteMaster(ConfigOf(function), others | (on ? mask : 0));
}

}  // namespace

void cFunctionPlotter::Reset() {
    WriteMaster(reg::function1_config, 0);
    WriteMaster(reg::function2_config, 0);
    WriteMaster(reg::fun_plotter_write_config, 0);
    SetOrder(eComputed::math, true);
}

void cFunctionPlotter::Select(eComputed function, eWindow window, bool on) {
    // Both windows are deselected first, so at most one picture of a function takes what is drawn.
    ChangeConfig(function, reg::functionSelected[0] | reg::functionSelected[1], false);
    if (on) ChangeConfig(function, reg::functionSelected[Index(window)], true);
}

void cFunctionPlotter::ProgramBuckets(const tPlotXMap& points) {
    std::uint32_t first = points.firstSize, middle = points.samplesPerBucket;
    // With no more than two buckets, sizes over 22 bits are cut to the largest value, both
    // together. With more buckets they are written as they come.
    if (points.Count() <= 2 && (first > kMostSamples || middle > kMostSamples)) first = middle = kMostSamples;
    WriteMaster(reg::fun_first_spb, first);
    WriteMaster(reg::fun_mid_spb, middle);
    WriteMaster(reg::fun_last_spb, points.lastSize);
    WriteMaster(reg::fun_samples_per_bucket_fraction, points.fraction);
    WriteMaster(reg::fun_init_fraction, points.starts[0].fraction);
    WriteMaster(reg::fun_wide_size, 1);
    // Bucket 0, the left edge of the graticule, is column 17 for the plotter.
    WriteMaster(reg::fun_first_bucket, static_cast<std::uint32_t>(kLeftColumn + points.firstBucket));
    WriteMaster(reg::fun_last_bucket, static_cast<std::uint32_t>(kLeftColumn + points.lastBucket));
}

void cFunctionPlotter::SetColour(eComputed function, std::uint8_t colour) {
    WriteMaster(reg::color_function1 + static_cast<int>(function), colour);
}

// Selecting a picture with empty buckets over the whole screen erases it.
void cFunctionPlotter::Clear(eComputed function, eWindow window) {
    tPlotXMap flat;
    // Together with the offset in ProgramBuckets this gives columns 0 to 799, beyond the graticule
    // on both sides.
    flat.firstBucket = -kLeftColumn;
    flat.lastBucket = 799 - kLeftColumn;
    ProgramBuckets(flat);
    Select(function, window, true);
    Select(function, window, false);
}

bool cFunctionPlotter::Draw(eComputed function, eWindow window, const tPlotXMap& points,
                            std::span<const std::uint16_t> rows) {
    Clear(function, window);
    // Nothing to draw is a success: the picture has been erased and stays empty.
    if (!points.IsValid() || rows.empty()) return true;
    // If the plotter remains busy, the old picture is already gone and no row has been written.
    if (!WaitMaster(reg::function_write_status, 0, reg::functionBusy, 100)) return false;
    ProgramBuckets(points);
    Select(function, window, true);
    const std::uint32_t target = (function == eComputed::reference ? reg::writesSecondFunction : 0) |
                                 (window == eWindow::zoom ? reg::writesZoom : 0);
    WriteMaster(reg::fun_plotter_write_config, target | reg::functionWriting);
    Hoskar().WritePort(masterAsic, reg::function_write_data, std::vector<std::uint32_t>(rows.begin(), rows.end()));
    // Rounded buckets may want a few points more than there are.
    constexpr std::uint32_t hole = 0;
    const auto done = [] { return (ReadMaster(reg::function_write_status) & reg::functionComplete) != 0; };
    // Feeds holes one by one until the plotter has enough. The limit keeps a plotter that never
    // completes from blocking the caller; Draw then returns false.
    for (std::size_t extra = 0; extra < rows.size() + cDvrXAxis::kPixels && !done(); ++extra)
        Hoskar().WritePort(masterAsic, reg::function_write_data, {&hole, 1});
    const bool drawn = done();
    // The same target without the writing bit closes the transfer, also after an incomplete one.
    WriteMaster(reg::fun_plotter_write_config, target);
    Select(function, window, false);
    return drawn;
}

void cFunctionPlotter::Show(eComputed function, eWindow window, bool on) {
    ChangeConfig(function, reg::functionShown[Index(window)], on);
}

void cFunctionPlotter::SetOrder(eComputed front, bool referencesBehind) {
    WriteMaster(reg::function_display_config,
                (referencesBehind ? reg::FunctionBehindChannels(static_cast<int>(eComputed::reference)) : 0) |
                    (front == eComputed::reference ? reg::secondFunctionInFront : 0));
}

cFunctionPlotter& FunctionPlotter() {
    static cFunctionPlotter plotter;
    return plotter;
}

}  // namespace orvista
