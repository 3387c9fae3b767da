/*
 * Turns the present acquisition, display and front-end settings into registers for the main and
 * zoom plots of the running and the last record. A change of settings goes through ConfigurePlots,
 * which pauses the frame manager, reprograms each plot in use and resumes. A new record goes
 * through UpdateLastPlots, which touches the last plots only; both meet in ProgramPlots.
 * mIsLastNew links them to HideLastRecord, which leaves a record alone if it came after the
 * change. The service at the end owns the drivers and installs them for the rest of the program.
 */
#include "hardware/plots/plot_driver.h"

#include <memory>

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/plots/frame_manager.h"
#include "hardware/plots/function_plot.h"
#include "hardware/plots/mask_driver.h"
#include "hardware/plots/trace_intensity.h"
#include "hardware/plots/vertical_registers.h"
#include "hardware/records/measurement_window.h"
#include "hardware/records/orders.h"
#include "hardware/records/run_state.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/screen/display_controller.h"
#include "runtime/services.h"

namespace orvista {
namespace {

bool IsXy() {
    return AcqSetup().TimeMode() == eTimeMode::xy;
}

// XY needs both of its channels, also from a record that was acquired before.
bool IsShowable(ePlotIndex plot) {
    // Plots of the running acquisition pass at once. In XY a last record that holds only ch1
    // leaves {ch1} after the intersection, which is not the pair, so its plot stays off.
    constexpr cSourceSet pair{eChanId::ch1, eChanId::ch2};
    if (!IsLast(plot)) return true;
    const bool incomplete = IsXy() && (LastAcqFactors().analog.mSources & pair) != pair;
    return AcqDriver().HasRecord() && !incomplete;
}

// In XY ch1 becomes the horizontal axis, hence its own divisor: a range of 8 is 1 per division
// upwards but 0.625 sideways.
tPlotYScale RowsOf(eChanId channel, ePlotIndex plot) {
    constexpr double divisions = 8, xDivisions = 12.8;  // that a channel's range spans, upwards and sideways
    const tChanFrontEnd& input = ChanFrontEnd(channel);
    // The last record keeps the scale it was acquired with, while range and offset are the present
    // ones; so an old record is redrawn to fit a changed front end.
    const tVerticalScale record = IsLast(plot) ? AcquiredScale(channel) : WorkingScale(channel);
    if (IsXy() && channel == eChanId::ch1)
        return ScaleToColumns(MapVolts(record, input.mRange / xDivisions, input.mOffset));
    const ePlotHalf half = !AcqSetup().IsZoomOn() ? ePlotHalf::whole
                           : IsZoom(plot)         ? ePlotHalf::lower
                                                  : ePlotHalf::upper;
    return MapVolts(record, input.mRange / divisions, input.mOffset, half);
}

std::vector<tTracePlace> PlacesOfChannels() {
    const tDisplaySettings settings = GetDisplaySettings();
    std::vector<tTracePlace> places;
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        // Zoom comes last in the list, so leaving the loop drops nothing else.
        if (window == eWindow::zoom && !AcqSetup().IsZoomOn()) break;
        for (const eChanId channel : SignalSources().displayed.Get() & (kAnalogSources | kDigitalBits)) {
            // The edges move against the skew, into the channel's own time: with a skew of 5
            // ticks, 0 to 100 becomes -5 to 95.
            const tTicks skew = TimeDriver().GetChannelSkew(channel);
            const double left = static_cast<double>(TimeDriver().Window(window).ScrLeft() - skew),
                         right = static_cast<double>(TimeDriver().Window(window).ScrRight() - skew);
            if (kDigitalBits.IsMember(channel)) {
                const tTraceRows& rows = settings.digitalRows[Index(window)][IndexInKind(channel)];
                places.push_back({channel, window, {left, right, double(rows.bottom), double(rows.top)}});
            } else {
                const tChanFrontEnd& input = ChanFrontEnd(channel);
                // Inversion negates both terms, which swaps the edges. Range 8 and offset 1 give
                // -3 at the bottom and 5 at the top, inverted 3 and -5.
                const double half = input.mInvert ? -input.mRange / 2 : input.mRange / 2,
                             middle = input.mInvert ? -input.mOffset : input.mOffset;
                places.push_back({channel, window, {left, right, middle - half, middle + half}});
            }
        }
    }
    return places;
}

}  // namespace

// The helpers write their resting values and forget which tables and coefficients they have
// loaded, so the first ProgramPlot loads them again.
cPellinPlotDriver::cPellinPlotDriver() {
    mScopeReducers.SetUp();
    mLogicReducers.SetUp();
    mScopePlots.SetUp();
    mLogicPlots.SetUp();
    mSlew.Initialize();
    mScopeRoll.Initialize();
    mLogicRoll.Initialize();
    ResetTraceIntensity();
}

void cPellinPlotDriver::ProgramPlot(ePlotIndex plot) {
    const auto [record, window] = FactorsOf(eAcqKind::analog, plot);
    const tPlotXMap samples = MapSamples(plot, record, window), points = MapPoints(samples);
    mScopeReducers.Program(record, samples, points);
    // Only the drawing is switched off here. The reducers above stay programmed, because
    // measurement copies run through them too.
    IsShowable(plot) ? mScopePlots.Program(record, samples, points) : DisablePlot(plot);
    mSlew.Program(record, samples);
    mScopeRoll.Program(record, samples);
    ProgramTraceIntensity(plot, GetDisplaySettings().traceIntensity,
                          samples.SamplesPerBucket() * points.SamplesPerBucket());
    for (const eChanId channel : kAnalogSources) ProgramVertical(channel, plot, RowsOf(channel, plot));

    const auto [bits, bitWindow] = FactorsOf(eAcqKind::digital, plot);
    const tPlotXMap bitSamples = MapSamples(plot, bits, bitWindow);
    mLogicReducers.Program(bits, bitSamples, MapPoints(bitSamples));
    mLogicRoll.Program(bits, bitSamples);
}

void cPellinPlotDriver::ProgramPlots(bool lastOnly) {
    const bool zoom = AcqSetup().IsZoomOn();
    // With zoom off and lastOnly set, mainLast alone is left.
    for (const ePlotIndex plot : kPlots)
        if ((zoom || !IsZoom(plot)) && (IsLast(plot) || !lastOnly)) ProgramPlot(plot);
    const cDvrAcqFactors &bits = AcqFactors().digital, &lastBits = LastAcqFactors().digital;
    mScopePlots.ProgramRecords(AcqFactors().analog, LastAcqFactors().analog);
    mLogicPlots.ProgramRecords(bits, lastBits);
    mLogicPlots.MapDigitalTraces(SignalSources().displayed.Get(), bits.mSources,
                                 AcqDriver().HasRecord() ? lastBits.mSources : cSourceSet{}, zoom);
    ProgramMeasurement(lastOnly);  // its copies pass the same filters
}

// Everything between StopPlot and StartPlot relies on the pause, so that no frame is drawn from
// half-changed registers. New register work belongs between the two.
void cPellinPlotDriver::ConfigurePlots() {
    const tDisplaySettings settings = GetDisplaySettings();
    const bool zoom = AcqSetup().IsZoomOn();
    StopPlot();
    FrameMgr().SetMode(AcqSetup().Routine(), zoom);
    FrameMgr().SetVectors(settings.vectors);
    SetPlotDelayed(zoom);
    ProgramClips(AcqSetup().TimeMode(), zoom);
    DispDvr().SetLastMainLine(zoom);
    DispDvr().SetTransferLines(zoom, LastAcqSetup().IsZoomOn());
    ProgramPlots(false);
    mScopePlots.ProgramStackingOrder();
    if (!SignalSources().displayed.Get().Intersects(kFunctions)) FuncPlotDriver().ClearMath();
    FuncPlotDriver().PlotReferences();
    // What is on the screen now predates the change, so HideLastRecord may remove it until
    // UpdateLastPlots sets the flag again.
    mIsLastNew = false;
    StartPlot();  // the last record follows the change at once; the next trigger may be far off
    mPlaces.Set(PlacesOfChannels());
}

void cPellinPlotDriver::HideLastRecord() {
    // UpdateLastPlots takes the same lock: a record that arrives first is seen in the flag and
    // kept, one that arrives during the hiding is programmed after it.
    const std::scoped_lock lock(mLastPlots);
    if (mIsLastNew) return;
    for (const ePlotIndex plot : {ePlotIndex::mainLast, ePlotIndex::zoomLast}) DisablePlot(plot);
    mLogicPlots.HideLastTraces();
    FuncPlotDriver().ClearMath();
    FrameMgr().Redraw();
}

void cPellinPlotDriver::UpdateLastPlots() {
    const std::scoped_lock lock(mLastPlots);
    mIsLastNew = true;
    ProgramPlots(true);
}

// The record has to be forgotten before ConfigurePlots, where IsShowable asks for it to decide on
// the last plots. ConfigurePlots also resumes the frames that were stopped here.
void cPellinPlotDriver::ClearPlots() {
    FrameMgr().Stop();  // a roll begins anew
    AcqDriver().ForgetRecord();
    Orders().DisownRecord();
    ++DvrChanges().settings;
    InvalidateScreenBuffers();
    InvalidateMeasBuffers();
    FuncPlotDriver().ClearMath();
    ConfigurePlots();
}

namespace {

// Members are destroyed from the last to the first, so the frame manager outlives the plot driver
// that calls it.
struct tPlotDrivers {
    cHoskFrameMgr frames;
    cPellinFuncPlotDriver functions;
    cPellinPlotDriver plots;
    cHoskarMaskDriver mask;
};
std::unique_ptr<tPlotDrivers> gDrivers;

const cServiceEntry service({
    .place = eService::hardware,
    .name = "plots",
    .after = "acquisition hardware",
    .start =
        [](std::string&) {
            StartPlotDrivers();
            return true;
        },
    .stop = StopPlotDrivers,
});

}  // namespace

// The constructors write to the ASICs, hence the service's place after the acquisition hardware.
// The mask test is reset before it is installed, so users never meet it in an undefined state.
void StartPlotDrivers() {
    gDrivers = std::make_unique<tPlotDrivers>();
    Install<cFrameMgr>(&gDrivers->frames);
    Install<cFuncPlotDriver>(&gDrivers->functions);
    Install<cPlotDriver>(&gDrivers->plots);
    gDrivers->mask.InitTest();
    Install<cMaskDriver>(&gDrivers->mask);
}

// Each pointer is withdrawn before the objects go; resetting first would leave the installed ones
// dangling.
void StopPlotDrivers() {
    Install<cMaskDriver>(nullptr);
    Install<cPlotDriver>(nullptr);
    Install<cFuncPlotDriver>(nullptr);
    Install<cFrameMgr>(nullptr);
    gDrivers.reset();
}

}  // namespace orvista
