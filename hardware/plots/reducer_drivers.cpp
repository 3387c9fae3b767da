/*
 * Sets up the way from record memory to screen columns, one plot at a time, in two stages: samples
 * are reduced to points, points to columns. On the analog path two filters come before the
 * reducers, and the marks in RunState tell the later steps whether points arrive finished. So the
 * filters have to be programmed before bucket widths, target and peak switches. The digital path
 * has the two reducers alone.
 */
#include "hardware/plots/reducer_drivers.h"

#include <algorithm>

#include "hardware/records/plot_registers.h"
#include "hardware/records/record_addresses.h"
#include "hardware/records/reducers.h"
#include "hardware/records/run_state.h"

namespace orvista {
namespace {

bool IsMean(const cDvrAcqFactors& record) {
    const eAcqMode mode = record.Setup().AcqMode();
    return mode == eAcqMode::averaging || mode == eAcqMode::highResolution;
}

// Samples that a column of the screen is made of: the hardware finds its working speed by it.
void ProgramTargetSamples(const tPlotXMap& samples, const tPlotXMap& points) {
    constexpr double most = 0x3FFFFF;
    const cBlkUsed& plot = RunState().plots[Number(samples.index)];
    // An interpolated or high-resolution point counts as one sample. With 50 samples in a point
    // and 4 points in a column the target is 200, in high resolution just 4.
    const bool single = samples.samplesPerBucket == 0 || plot.Is(ePlotMark::highResolution);
    const double perPoint = single ? 1 : samples.samplesPerBucket;
    const bool xy = AcqSetup().TimeMode() == eTimeMode::xy;
    // In XY a column does not stand for a stretch of time, so the largest target is taken.
    const double target = xy ? most : std::min(perPoint * points.samplesPerBucket, most);
    WritePlot(reg::cx_tgt_samples_per_pix_main_cur, samples.index, static_cast<std::uint32_t>(target));
}

// The measurement switches follow the channels that are stored, the pixel switches those that are
// also displayed; thus a hidden channel can still be measured. All analog channels are written,
// which turns off those that have left the record.
void ProgramSwitches(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points) {
    const bool interpolated = RunState().plots[Number(samples.index)].Is(ePlotMark::interpolated);
    const bool measuresPeaks = !IsHighResMode(record.mAcqConfig) && !interpolated;
    const bool plotsPeaks = PlotsPeaks(record, samples, points);
    const cSourceSet shown = ShownChannels(record);
    for (const eChanId channel : kAnalogSources) {
        const bool stored = record.mSources.IsMember(channel), isShown = shown.IsMember(channel);
        EnablePlot(channel, reg::cx_meas_pd_enable, samples.index, stored && measuresPeaks);
        EnablePlot(channel, reg::cx_meas_lfd_enable, samples.index, stored);
        EnablePlot(channel, reg::cx_pix_pd_enable, samples.index, isShown && plotsPeaks);
        EnablePlot(channel, reg::cx_pix_lfd_enable, samples.index, isShown);
    }
}

}  // namespace

cSourceSet ShownChannels(const cDvrAcqFactors& record) {
    return SignalSources().displayed.Get() & record.mSources & kAnalogSources;
}

// The order of the tests matters: means and XY refuse peaks even if the store mode has them, and a
// peak mode accepts them at any density.
bool PlotsPeaks(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points) {
    constexpr double enough = 10;  // samples in a column
    if (IsMean(record) || AcqSetup().TimeMode() == eTimeMode::xy) return false;
    if (IsPeakMode(record.mAcqConfig)) return true;
    if (IsRepetitiveMode(record.mAcqConfig)) return false;
    // With 2 points in a column, 4 samples a point make 8 and no peaks, 5 make 10 and peaks.
    return !IsHighResMode(record.mAcqConfig) && samples.SamplesPerBucket() * points.SamplesPerBucket() >= enough;
}

void cScopeReducerDriver::SetUp() {
    mHrmReducer.Initialize();
    mSinxInterp.Initialize();
    for (const reg::Asic speed : {reg::xs_rdr_speed_main_hq_cur, reg::xs_rdr_speed_main_fast_cur,
                                  reg::xs_rdr_speed_dlyd_hq_cur, reg::xs_rdr_speed_dlyd_fast_cur}) {
        Hoskar().WriteRef(allAsics, speed, 15);
        Hoskar().WriteRef(allAsics, speed + 1, 15);  // of the last acquisition
    }
}

void cScopeReducerDriver::Program(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points) {
    // Registers and marks of the plot keep their former values when the record is off.
    if (!record.IsOn()) return;
    ProgramRecordStart(samples, record);  // marks computed records, which pass no filter
    mHrmReducer.Program(record, samples);
    // Updates the interpolated mark that is read below; run later, the switches would follow the
    // previous map.
    mSinxInterp.Program(record, samples);
    const cBlkUsed& plot = RunState().plots[Number(samples.index)];
    const bool finishedPoints = plot.Is(ePlotMark::interpolated) || plot.Is(ePlotMark::highResolution);
    // The filter already gives one value for each point, so the first reducer must pass them
    // singly instead of reducing again.
    finishedPoints ? ProgramUnitBuckets(eReducer::points, samples) : ProgramReducer(eReducer::points, samples);
    ProgramReducer(eReducer::columns, points);
    ProgramTargetSamples(samples, points);
    ProgramSwitches(record, samples, points);
}

void cLogicReducerDriver::SetUp() {
    Hoskar().WriteRef(allAsics, reg::xl_meas_plot_enable, 15);
    for (const ePlotIndex plot : kPlots) WritePlot(reg::xl_rdr_speed_main_cur, plot, 15);
}

void cLogicReducerDriver::Program(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points) {
    if (!record.IsOn() || record.Kind() == eAcqKind::serial) return;  // serial rows are drawn by the software
    ProgramRecordStart(samples, record);
    ProgramReducer(eReducer::points, samples);
    ProgramReducer(eReducer::columns, points);
}

}  // namespace orvista
