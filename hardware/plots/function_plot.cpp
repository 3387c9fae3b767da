/*
 * Turns computed waveforms and references into screen rows for the function plotter. For each
 * window, Plot fetches a record, Draw fits it to the columns as pairs of lowest and highest code,
 * rescales it if it is a reference, converts codes to rows and hands them over. Plot also returns
 * where the traces lie, which the driver keeps in mMathPlaces and mReferencePlaces. Code 0 means a
 * hole, and each step must keep it 0 and must not turn a real sample into 0.
 */
#include "hardware/plots/function_plot.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "hardware/records/reference_records.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/display_settings.h"
#include "hardware/setup/horizontal_axis.h"

namespace orvista {
namespace {

constexpr int kColumns = cDvrXAxis::kPixels;

// Samples of a column, from the first one that lies in it.
void AddSamples(std::span<const std::uint16_t> samples, int first, int end, tFittedWave& fitted) {
    // 0 doubles as "nothing found yet". Holes are skipped, so codes 0, 500, 300 give the pair 300,
    // 500, and a column of holes alone gives 0, 0.
    std::uint16_t lowest = 0, highest = 0;
    for (int i = first; i < end; ++i) {
        const std::uint16_t code = samples[i];
        if (code == 0) continue;
        lowest = lowest == 0 ? code : std::min(lowest, code);
        highest = std::max(highest, code);
    }
    fitted.codes.insert(fitted.codes.end(), {lowest, highest});
}

// Interpolates linearly and rounds: at place 3.25 between codes 1000 and 2000 the result is 1250.
// A hole on either side makes a hole, so no line is drawn across a gap. At the last sample, the
// right neighbour is that sample itself.
std::uint16_t Between(std::span<const std::uint16_t> samples, double place) {
    const auto before = static_cast<std::size_t>(std::max(place, 0.0));
    const std::uint16_t left = samples[before], right = samples[std::min(before + 1, samples.size() - 1)];
    if (left == 0 || right == 0) return 0;
    return static_cast<std::uint16_t>(left + (right - left) * (place - static_cast<double>(before)) + 0.5);
}

// References keep the codes that they were saved with; they may be shown in another scale.
void Rescale(std::span<std::uint16_t> codes, const tWaveScale& saved, const tShownScale& shown) {
    // The screen has 8 divisions, so one is 8192 codes. A sample one division above the shown
    // offset lands on 32768 + 8192 = 40960, whatever scale it was saved with.
    constexpr double perDivision = 65536 / 8.0, middle = 32768;
    for (std::uint16_t& code : codes) {
        if (code == 0) continue;
        const double moved = middle + (saved.Volts(code) - shown.offset) / shown.perDivision * perDivision;
        // The lower limit is 1, not 0: a sample below the screen must stay a sample and not become
        // a hole.
        code = static_cast<std::uint16_t>(std::clamp(moved, 1.0, 65535.0));
    }
}

// False: the window shows none of it.
bool Draw(eComputed picture, const tWaveBuffer& wave, eWindow window) {
    const cDvrXAxis& axis = TimeDriver().GetSourceDriver(wave.source, window);
    tFittedWave fitted = FitToWindow(wave, axis.LeftEdge(), axis.RightEdge());
    if (fitted.codes.empty()) return false;
    if (picture == eComputed::reference) {
        const int memory = IndexInKind(wave.source);
        Rescale(fitted.codes, wave.scale, GetDisplaySettings().references[static_cast<std::size_t>(memory)]);
        // The colour applies to what is drawn afterwards, so it has to be set before Draw. Each
        // reference memory has its own.
        FunctionPlotter().SetColour(picture, static_cast<std::uint8_t>(colour::reference + memory));
    }
    // With zoom on, the main window takes the upper half and the zoom window the lower one.
    const ePlotHalf half = !AcqSetup().IsZoomOn()    ? ePlotHalf::whole
                           : window == eWindow::main ? ePlotHalf::upper
                                                     : ePlotHalf::lower;
    for (std::uint16_t& code : fitted.codes) code = RowOf(code, half);

    tPlotXMap pairs;
    // Each column is a bucket of two values. With firstColumn 10 and 40 codes there are 20
    // columns, and the last bucket is 29.
    pairs.samplesPerBucket = pairs.firstSize = pairs.lastSize = 2;
    pairs.firstBucket = fitted.firstColumn;
    pairs.lastBucket = fitted.firstColumn + static_cast<int>(fitted.codes.size()) / 2 - 1;
    FunctionPlotter().Draw(picture, window, pairs, fitted.codes);
    return true;
}

// A reference is drawn from all of its record: between two samples, too.
tWaveBuffer WaveOf(eComputed picture, eChanId source, eWindow window) {
    if (source == eChanId::none) return {};
    if (picture == eComputed::reference) return WholeReference(source);
    return *GetSigWaveBuffer(source, window == eWindow::main ? eWaveType::screenMain : eWaveType::screenZoom);
}

// Functions are computed in codes of the screen.
tTracePlace PlaceOf(eComputed picture, const tWaveBuffer& wave, eWindow window) {
    // Math takes its vertical edges from the codes at the bottom and top of the screen. A
    // reference is placed by its shown scale, four divisions to each side of the offset: with 1 V
    // offset and 0.5 V a division, from -1 V to 3 V. Its times are relative to the record's
    // refTime.
    const cDvrXAxis& axis = TimeDriver().GetSourceDriver(wave.source, window);
    if (picture == eComputed::math)
        return {wave.source, window, {axis.LeftEdge(), axis.RightEdge(), wave.scale.Volts(0), wave.scale.Volts(65536)}};
    const tShownScale shown = GetDisplaySettings().references[IndexInKind(wave.source)];
    const double start = wave.time.refTime, half = 4 * shown.perDivision;
    return {wave.source,
            window,
            {axis.LeftEdge() - start, axis.RightEdge() - start, shown.offset - half, shown.offset + half}};
}

// Tells where it lies. Pictures of the screen wait until both windows have it.
std::vector<tTracePlace> Plot(eComputed picture, eChanId source) {
    // The lock is held across both windows, so that they are taken from the same state of the
    // engine.
    const std::lock_guard lock(GuiDvr().EngineLock());
    std::vector<tTracePlace> places;
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        const tWaveBuffer wave = WaveOf(picture, source, window);
        // An unwanted window is still visited, since Show must hide what it displayed before. With
        // no source, both windows are hidden and the list stays empty.
        const bool isWanted = wave.HasSamples() && (window == eWindow::main || AcqSetup().IsZoomOn());
        FunctionPlotter().Show(picture, window, isWanted && Draw(picture, wave, window));
        // A trace that lies outside the window is hidden but still has a place, since that depends
        // only on the record and the axis.
        if (isWanted) places.push_back(PlaceOf(picture, wave, window));
    }
    return places;
}

eChanId DisplayedMath() {
    const cSourceSet displayed = SignalSources().displayed.Get();
    // There is one picture for math, so f2 takes precedence when both functions are displayed.
    for (const eChanId function : {eChanId::f2, eChanId::f1})
        if (displayed.IsMember(function)) return function;
    return eChanId::none;
}

eChanId DisplayedReference() {
    // Only the first displayed reference is drawn; the hardware has a single picture for them.
    for (const eChanId reference : SignalSources().displayed.Get() & kReferences) return reference;
    return eChanId::none;
}

// A long computation was halted half-way.
bool IsUnfinished(eChanId function) {
    const auto isFixed = [&](eWaveType type) { return GetSigWaveBuffer(function, type)->flags.Has(eWaveFlag::fixed); };
    // The test for none comes first, so that no buffer is looked up for it. One fixed window is
    // enough to count as unfinished.
    return function != eChanId::none && (isFixed(eWaveType::screenMain) || isFixed(eWaveType::screenZoom));
}

}  // namespace

cPellinFuncPlotDriver::cPellinFuncPlotDriver() {
    FunctionPlotter().Reset();
}

// The last picture stays until there is a new one, and is dimmed meanwhile.
void cPellinFuncPlotDriver::PlotMath() {
    const eChanId function = DisplayedMath();
    const bool unfinished = IsUnfinished(function);
    // The colour is touched only when the state changes, not on each plot.
    if (unfinished != mDimmed) GuiDvr().SetDimmedColour(unfinished);
    mDimmed = unfinished;
    // Leaving here keeps both the old picture and its place.
    if (unfinished) return;
    std::vector<tTracePlace> places = Plot(eComputed::math, function);
    // One that has no result now and then keeps its place.
    if (function == eChanId::none || !places.empty()) mMathPlaces.Set(std::move(places));
}

void cPellinFuncPlotDriver::PlotReferences() {
    mReferencePlaces.Set(Plot(eComputed::reference, DisplayedReference()));
}

void cPellinFuncPlotDriver::ClearMath() {
    // Plotting no source hides math in both windows. The stored places are left alone.
    Plot(eComputed::math, eChanId::none);
}

std::uint16_t RowOf(std::uint16_t code, ePlotHalf half) {
    if (code == 0) return 0;
    // The whole screen has rows 60 to 459; with zoom, the halves start at 260 and 60. Code 32768
    // gives 60 + 200 = 260 on the whole screen and 260 + 100 = 360 in the upper half. The clamp
    // keeps traces off the border rows, 61 to 458 for the whole screen, so a real sample can't
    // become row 0, which is a hole.
    const int edge = half == ePlotHalf::upper ? 260 : 60, rows = half == ePlotHalf::whole ? 400 : 200;
    return static_cast<std::uint16_t>(std::clamp(edge + ((code * rows + 32768) >> 16), edge + 1, edge + rows - 2));
}

// Works in sample indices: column c begins at origin + c * perColumn, which may be fractional or
// outside the record. From one sample a column upwards, the samples of each column are reduced to
// a pair; below that, each column gets an interpolated value twice. The result is empty when the
// window and the record don't meet.
tFittedWave FitToWindow(const tWaveBuffer& wave, double leftEdge, double rightEdge) {
    const std::span<const std::uint16_t> samples = wave.Codes16();
    const double perColumn = (rightEdge - leftEdge) / kColumns / wave.time.interval;  // samples
    const double origin = wave.time.IndexAt(leftEdge);
    // A sample on a column's edge belongs to it, in spite of rounding.
    constexpr double slack = 1e-6;
    const auto place = [&](int column) { return origin + column * perColumn; };
    const auto firstFrom = [&](int column) {
        // Each column ends where the next begins, so no sample is lost or counted twice: with 2.5
        // samples a column from 0, the first takes samples 0 to 2 and the second 3 and 4. Clamping
        // leaves columns outside the record empty.
        return static_cast<int>(std::clamp<double>(std::ceil(place(column) - slack), 0, wave.time.count));
    };
    tFittedWave fitted;
    for (int column = 0; column < kColumns; ++column) {
        const int first = firstFrom(column), end = firstFrom(column + 1);
        const bool between = place(column) > -slack && place(column) < wave.time.count - 1 + slack;
        // Columns are skipped only before and after the record, not inside it. Those kept are
        // therefore consecutive, and Draw relies on this when it works out the last bucket from
        // the number of codes.
        if (perColumn >= 1 ? first == end : !between) continue;
        if (fitted.codes.empty()) fitted.firstColumn = column;
        if (perColumn >= 1)
            AddSamples(samples, first, end, fitted);
        else
            fitted.codes.insert(fitted.codes.end(), 2, Between(samples, place(column)));
    }
    return fitted;
}

}  // namespace orvista
