#pragma once

// An oscilloscope without settings and panel: all drivers on a simulated board, the signal path running, and the
// records that settings write in the test's hand.

#include <utility>

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/drawing.h"
#include "hardware/setup/display_settings.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"
#include "runtime/services.h"
#include "tests/board/powered_board.h"

namespace orvista {

struct tRunningScope {
    PoweredBoard board;

    explicit tRunningScope(const std::string& configuration = "") : board(configuration), mServices(ServicesNeeded()) {
        SetRunSettings({.root = board.root.string()});
        board.Run("clock speed=1000");  // relays take their time
        IdentifyPlatform(DecodeBoardId(ReadBoardVoltages()));
        std::string error;
        REQUIRE_MESSAGE(mServices.Start(error), error);
        GuiDvr().InitDispForFirstGuiDraw();
        board.Run("clock speed=1");
        Change([] {
            for (int i = 0; i < 4; ++i) SetChannel(eChanId::ch1 + i, 0.5, 0);
            TrigDriver().Apply(tTrigSetup());
            SetWindow(eWindow::main, 100e-6);
            Show({eChanId::ch1});
            AcqSetup().SetRunMode(eRunMode::running);
            Orders().Give();
        });
    }
    ~tRunningScope() {
        HaltSigPath();
        Settling().WaitSettled();  // the next board's clock begins at 0 again
        mServices.Stop();
        ChangeDisplaySettings([](tDisplaySettings& settings) { settings = {}; });
        AcqSetup().SetRunMode(eRunMode::stopped);
        AcqSetup().SetTimeMode(eTimeMode::normal);
        AcqSetup().SetAcqMode(eAcqMode::normal);
        AcqSetup().SetZoom(false);
        TimeDriver().Main().SetReference(0.5);
    }

    // What the settings do: halt, write, go on.
    template <class Write>
    static void Change(const Write& write) {
        HaltSigPath();
        write();
        AcqDriver().ApplyXConfig();
        ApplyResolvedSettings();
    }
    static void Run(eRunMode mode) {
        EndAcquisition(mode == eRunMode::stopped);
        Change([mode] { AcqSetup().SetRunMode(mode), Orders().Give(); });
    }
    // Until the screen shows what was acquired since the last change, or the stopped record as it is wanted now.
    static void Wait() {
        if (AcqSetup().IsRunning())
            CHECK((WaitForSigPathUpdate() && WaitForSigPathUpdate()));
        else
            CHECK(RequestSigPathReprocess());
    }

    // These belong into a change.
    static void Show(cSourceSet sources) {
        SignalSources().displayed.Set(sources);
        SignalSources().needed.Set(sources);
    }
    static void SetChannel(eChanId channel, double voltsPerDivision, double offset) {
        tChanFrontEnd& input = ChanFrontEnd(channel);
        input.mRange = 8 * voltsPerDivision;
        input.mOffset = offset;
        SetChanYScale(input);
        DvrChanges().Of(channel).Mark(eChange::scale);
    }
    static void SetWindow(eWindow window, double scale, double delay = 0) {
        cDvrXAxis& axis = TimeDriver().Window(window);
        axis.SetTimePerDiv(scale);
        axis.SetFullScale(10 * scale);
        axis.SetDelay(delay);
        axis.Apply();
    }

private:
    static std::vector<tService> ServicesNeeded() {
        std::vector<tService> services = RegisteredServices();
        std::erase_if(services, [](const tService& service) {
            return service.place != eService::hardware && service.place != eService::calibration &&
                   service.place != eService::signalPath;
        });
        return services;
    }
    cServiceSequence mServices;
};

}  // namespace orvista
