#pragma once

// An instrument that acquires and plots: the drivers write the plotters' registers, the picture comes back as a
// snapshot.

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/plots/plot_driver.h"
#include "hardware/records/plot_registers.h"
#include "hardware/screen/display_start.h"
#include "hardware/setup/display_settings.h"
#include "tests/acquisition/acquiring_board.h"
#include "tests/display/traces.h"

namespace orvista {

struct tPlottingBoard : tAcquiringBoard {
    std::array<tShown, 4> shown;

    explicit tPlottingBoard(const std::string& configuration) : tAcquiringBoard(configuration) {
        StartDisplay();
        GuiDvr().InitDispForFirstGuiDraw();
        StartPlotDrivers();
        AcqDriver().NoteRecord();
    }
    ~tPlottingBoard() {
        AcqDriver().ForgetRecord();
        StopPlotDrivers();
        StopDisplay();
        ChangeDisplaySettings([](tDisplaySettings& settings) { settings = {}; });
    }

    // All that a change of settings writes.
    void Plot(cSourceSet sources) {
        SignalSources().displayed.Set(sources);
        Program(sources);
        ProgramPlots();
    }
    // The stopped record, as the settings are now.
    void PlotAgain() {
        CalculateFactors(SignalSources().displayed.Get());
        ProgramPlots();
    }

private:
    void ProgramPlots() {
        for (const eChanId channel : kAnalogSources) {
            const bool isX = AcqSetup().TimeMode() == eTimeMode::xy && channel == eChanId::ch1;
            ChanFrontEnd(channel).mRange = (isX ? 12.8 : 8) * shown[Number(channel)].voltsPerDivision;
            ChanFrontEnd(channel).mOffset = shown[Number(channel)].offset;
        }
        PlotDriver().ConfigurePlots();
    }
};

}  // namespace orvista
