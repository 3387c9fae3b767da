/*
 * Brings the acquisition hardware up and down as one service, through the single manager that
 * HwMgr() makes at its first call. The start opens the FPGA first, because the display switch and
 * the later steps go through it; then come clocks, ASICs, display and drivers. The periodic
 * calibration starts last and stops first, so that it runs while all the rest is up.
 */
#include "hardware/acquisition/hardware_manager.h"

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_startup.h"
#include "hardware/chips/clocks_pll.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/temperature_sensor.h"
#include "hardware/generator/generator_modulation.h"
#include "hardware/generator/wave_generator.h"
#include "hardware/screen/display_start.h"
#include "runtime/board_identity.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"

namespace orvista {
namespace {

const cServiceEntry service({
    .place = eService::hardware,
    .name = "acquisition hardware",
    .start =
        [](std::string&) {
            HwMgr().Open();
            HwMgr().Init();
            return true;
        },
    .stop = [] { HwMgr().ShutDown(); },
});

}  // namespace

cPellinHwMgr& HwMgr() {
    static cPellinHwMgr manager;
    return manager;
}

void cPellinHwMgr::Open() {
    Fpga().Init(BoardId().gating != eClockGating::externalOscillator);
}

void cPellinHwMgr::Init() {
    constexpr int internalClock = 0;
    TemperatureSensor().SetUpSensor();
    Clocks().SetUp(internalClock, !BoardId().fourGigasamples);
    // The panel stays dark from here until the ASICs and the display have started, so that no
    // half-set picture shows.
    SwitchDisplay(false);
    StartAsics(PlatformProfile().asics);
    StartDisplay();
    SwitchDisplay(true);
    AcqDriver().Init();
    WavegenDriver().Init();
    WavegenModulation().Init();
    Fpga().ProbePowerOn();
    StartPeriodicCal();
}

// The timer first: it writes to the ASICs.
void cPellinHwMgr::ShutDown() {
    StopPeriodicCal();
    StopDisplay();
    AcqDriver().ForgetRecord();
    Fpga().ShutDown();
}

void cPellinHwMgr::SwitchDisplay(bool on) {
    Fpga().ChangeReg(reg::fpga::display_enable, 1, on ? 1 : 0);
}

}  // namespace orvista
