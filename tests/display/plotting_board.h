#pragma once

// An instrument that acquires and plots: the drivers write the plotters' registers, the picture comes back as a
// snapshot.

#include "hardware/display/analog_plot_controller.h"
#include "hardware/display/digital_trace_layout.h"
#include "hardware/display/display_start.h"
#include "hardware/display/drivers.h"
#include "hardware/display/plot_registers.h"
#include "hardware/display/reducer_drivers.h"
#include "hardware/display/roll_scroll.h"
#include "hardware/display/screen_snapshot.h"
#include "hardware/display/slew_tables.h"
#include "hardware/display/trace_intensity.h"
#include "hardware/display/vertical_registers.h"
#include "hardware/display_settings.h"
#include "tests/acquisition/acquiring_board.h"

namespace orvista {

struct tPlottingBoard : tAcquiringBoard {
    struct tShown {
        double voltsPerDivision = 0.1;
        double offset = 0;
    };
    std::array<tShown, 4> shown;

    explicit tPlottingBoard(const std::string& configuration) : tAcquiringBoard(configuration) {
        StartDisplay();
        GuiDvr().InitDispForFirstGuiDraw();
        scopeReducers.setUp();
        logicReducers.setUp();
        scopePlots.setUp();
        logicPlots.setUp();
        slew.initialize();
        roll.initialize();
        ResetTraceIntensity();
        SetVectors(true);
    }
    ~tPlottingBoard() { StopDisplay(); }

    void SetVectors(bool on) { Hoskar().WriteSlReg(allAsics, 2, reg::fm_configC, on ? 1 << 13 : 0); }

    // All that a change of settings writes.
    void Plot(cSourceSet sources) {
        SignalSources().displayed.Set(sources);
        Program(sources);
        ProgramPlots();
    }
    void ProgramPlots() {
        const bool zoom = AcqSetup().IsZoomOn();
        SetPlotDelayed(zoom);
        ProgramClips(AcqSetup().TimeMode(), zoom);
        for (const ePlotIndex plot : kPlots)
            if (zoom || !IsZoom(plot)) ProgramPlot(plot);
        scopePlots.programRecords(AcqFactors().analog, LastAcqFactors().analog);
        scopePlots.programStackingOrder();
        logicPlots.programRecords(AcqFactors().digital, LastAcqFactors().digital);
        logicPlots.mapDigitalTraces(SignalSources().displayed.Get(), AcqFactors().digital.mSources,
                                    LastAcqFactors().digital.mSources, zoom);
        ProgramMeasurement();
    }
    // The stopped record, as the settings are now.
    void PlotAgain() {
        CalculateFactors(SignalSources().displayed.Get());
        ProgramPlots();
        Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, 16);
    }

    cScopeReducerDriver scopeReducers;
    cLogicReducerDriver logicReducers;
    cScopePlotController scopePlots;
    cLogicPlotController logicPlots;
    cSlewTables slew;
    cRollScroll roll{eAcqKind::analog};

private:
    void ProgramPlot(ePlotIndex plot) {
        const cDvrAcqFactors& record = FactorsOf(eAcqKind::analog, plot).record;
        const tPlotXMap samples = SampleMap(eAcqKind::analog, plot), points = MapPoints(samples);
        scopeReducers.program(record, samples, points);
        scopePlots.program(record, samples, points);
        slew.program(record, samples);
        roll.program(record, samples);
        ProgramTraceIntensity(plot, GetDisplaySettings().traceIntensity,
                              samples.SamplesPerBucket() * points.SamplesPerBucket());
        const bool zoom = AcqSetup().IsZoomOn();
        const ePlotHalf half = !zoom ? ePlotHalf::whole : IsZoom(plot) ? ePlotHalf::lower : ePlotHalf::upper;
        for (const eChanId channel : kAnalogSources) {
            const auto [voltsPerDivision, offset] = shown[Number(channel)];
            const tVerticalScale scale = IsLast(plot) ? AcquiredScale(channel) : WorkingScale(channel);
            const tPlotYScale rows = MapVolts(scale, voltsPerDivision, offset, half);
            const bool isX = AcqSetup().TimeMode() == eTimeMode::xy && channel == eChanId::ch1;
            ProgramVertical(channel, plot, isX ? ScaleToColumns(rows) : rows);
        }

        const cDvrAcqFactors& bits = FactorsOf(eAcqKind::digital, plot).record;
        const tPlotXMap bitSamples = SampleMap(eAcqKind::digital, plot);
        logicReducers.program(bits, bitSamples, MapPoints(bitSamples));
    }
};

}  // namespace orvista
