#pragma once

#include "hardware/plots/analog_plot_controller.h"
#include "hardware/plots/digital_trace_layout.h"
#include "hardware/plots/reducer_drivers.h"
#include "hardware/plots/roll_scroll.h"
#include "hardware/plots/slew_tables.h"
#include "hardware/plots/trace_places.h"
#include "hardware/screen/plots.h"
#include "runtime/os_sync.h"

namespace orvista {

class cPellinPlotDriver final : public cPlotDriver {
public:
    cPellinPlotDriver();  // the ASICs answer

    void ConfigurePlots() override;
    void UpdateLastPlots() override;
    void ClearPlots() override;
    void HideLastRecord() override;
    void StartPlot() override { FrameMgr().Resume(); }
    void StopPlot() override { FrameMgr().EnsurePaused(); }

private:
    void ProgramPlot(ePlotIndex plot);
    void ProgramPlots(bool lastOnly);

    cScopeReducerDriver mScopeReducers;
    cLogicReducerDriver mLogicReducers;
    cScopePlotController mScopePlots;
    cLogicPlotController mLogicPlots;
    cSlewTables mSlew;
    cRollScroll mScopeRoll{eAcqKind::analog}, mLogicRoll{eAcqKind::digital};
    cTracePlaces mPlaces;                // of channels, analog and digital
    Os::cLock mLastPlots{"last plots"};  // a new record may come while the old one is hidden
    bool mIsLastNew = false;             // acquired since the last change
};

// Frame manager and plot drivers, once the ASICs answer.
void StartPlotDrivers();
void StopPlotDrivers();

}  // namespace orvista
