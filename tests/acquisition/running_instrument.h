/*
 * Brings a simulated board and the drivers up in the order they depend on each other, and leaves
 * channel 1 displayed with a window of 1 ms around the trigger. Tests change settings through the
 * static helpers, which work on the drivers' global state, so one instrument at a time can exist.
 * The destructor stops the thread first and then puts modes and installed drivers back for the
 * next case.
 */
#pragma once

// The hardware as it starts with the instrument, on a simulated board whose clock runs, and settings written by hand.

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/acquisition/hardware_manager.h"
#include "hardware/chips/asic_access.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/screen/plots.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"
#include "tests/acquisition/parked_path.h"
#include "tests/board/powered_board.h"

namespace orvista {

// Strobes without frames.
class cPlainFrames : public cFrameMgr {
    void StartPlots() override { Strobe(1); }
    void Stop() override { Strobe(4); }

public:
    static void Strobe(std::uint32_t command) { Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, command); }
};
class cPlainPlots : public cPlotDriver {
    void StartPlot() override { cPlainFrames::Strobe(16); }
};

struct tInstrument {
    // Declared first, so it has power before the constructor's body reads its voltages and keeps
    // it until the destructor's body has shut the hardware down.
    PoweredBoard board;
    cPlainFrames frames;
    cPlainPlots plots;

    tInstrument() {
        SetBoardId(DecodeBoardId(ReadBoardVoltages()));
        IdentifyPlatform(BoardId());
        HwMgr().Open();
        HwMgr().Init();
        Hoskar().WriteRef(allAsics, reg::xs_hrm_enab, 0);
        Hoskar().WriteAllChans(reg::cx_interp_cfg, 0);
        Install<cFrameMgr>(&frames);
        Install<cPlotDriver>(&plots);
        StartSigPathThread();
        // Eight divisions of 0.5 V, 4 V in all, hold the 2 V square wave. It is set before the
        // front end starts.
        ChanFrontEnd(eChanId::ch1).mRange = 8 * 0.5;
        StartFrontEnd();
        TrigDriver().Init();
        TrigDriver().Apply({});  // a rising edge on channel 1
        SignalSources().displayed.Set({eChanId::ch1});
        SignalSources().needed.Set({eChanId::ch1});
        SetWindow(eWindow::main, 100e-6);
    }
    ~tInstrument() {
        // Before anything else, so that no pass runs while modes and drivers are taken away
        // beneath it.
        EndSigPathThread();
        AcqSetup().SetAcqMode(eAcqMode::normal);
        AcqSetup().SetTimeMode(eTimeMode::normal);
        AcqSetup().SetZoom(false);
        AcqSetup().SetRunMode(eRunMode::stopped);
        Install<cFrameMgr>(nullptr);
        Install<cPlotDriver>(nullptr);
        StopFrontEnd();
        HwMgr().ShutDown();
    }

    // Ten divisions, with the delay in the middle: 100 us a division and no delay show -500 us to
    // 500 us. This changes the axis alone; ApplyXConfig has to follow, as it does in SetRunMode.
    static void SetWindow(eWindow window, double scale, double delay = 0) {
        cDvrXAxis& axis = TimeDriver().Window(window);
        axis.SetTimePerDiv(scale);
        axis.SetFullScale(10 * scale);
        axis.SetDelay(delay);
        axis.SetReference(0.5);
        axis.Apply();
    }
    static void SetRunMode(eRunMode mode) {
        HaltSigPath();
        AcqSetup().SetRunMode(mode);
        // Stopping ends the open order, every other mode gives a new one. The cast makes both
        // branches void, as the conditional operator demands.
        mode == eRunMode::stopped ? Orders().End(eOrderEnd::stopped) : void(Orders().Give());
        AcqDriver().ApplyXConfig();
        // Lets the path halted above run on, so it must come after the last change.
        ApplyResolvedSettings();
    }
    static const tWaveBuffer& Buffer() { return *GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain); }
};

}  // namespace orvista
