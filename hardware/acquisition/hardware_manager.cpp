#include "hardware/acquisition/hardware_manager.h"

#include <algorithm>
#include <mutex>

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
#include "runtime/named_timers.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr const char* calTimer = "sPeriodicCal";

void ResyncAdcClocks() {
    constexpr std::uint32_t resynchronise = 4;
    Hoskar().WriteRef(masterAsic, reg::hw_cal_request, resynchronise);
}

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
    SwitchDisplay(false);
    StartAsics(PlatformProfile().asics);
    StartDisplay();
    AcqDriver().Init();
    WavegenDriver().Init();
    WavegenModulation().Init();
    Fpga().ProbePowerOn();
    StartPeriodicCal();
}

// The timer first: it writes to the ASICs.
void cPellinHwMgr::ShutDown() {
    namedTimers().Remove(calTimer);
    {
        const std::scoped_lock lock(mCalLock);
        mCalStarted = false;
        mCalSuspensions = 0;
    }
    StopDisplay();
    AcqDriver().ForgetRecord();
    Fpga().ShutDown();
}

void cPellinHwMgr::StartPeriodicCal() {
    const std::scoped_lock lock(mCalLock);
    namedTimers().GetOrCreate(calTimer, ResyncAdcClocks, 20ms).Start();
    mCalStarted = true;
    mCalSuspensions = 0;
}

void cPellinHwMgr::SuspendPeriodicCal() {
    const std::scoped_lock lock(mCalLock);
    if (mCalSuspensions++ > 0) return;
    if (Os::cTimer* timer = namedTimers().Find(calTimer)) timer->Stop();
}

void cPellinHwMgr::ResumePeriodicCal() {
    const std::scoped_lock lock(mCalLock);
    if (!mCalStarted) return;
    mCalSuspensions = std::max(mCalSuspensions - 1, 0);
    if (mCalSuspensions > 0) return;
    if (Os::cTimer* timer = namedTimers().Find(calTimer)) timer->Start();
}

void cPellinHwMgr::SwitchDisplay(bool on) {
    Fpga().ChangeReg(reg::fpga::display_enable, 1, on ? 1 : 0);
}

}  // namespace orvista
