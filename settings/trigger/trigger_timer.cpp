#include "settings/trigger/trigger_timer.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <mutex>

#include "hardware/setup/horizontal_axis.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "runtime/services.h"
#include "runtime/timer.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// Shared by the threads that resolve settings and that acquire, and by the timer's own.
struct tTrigWatch {
    Os::cLock lock{"TrigTimerConfig"};
    bool automatic = false;  // the hardware triggers by itself
    bool begins = false;     // a run that has armed nothing yet
    std::atomic<bool> found = false;

    void SetAutomatic(bool on) {
        if (std::exchange(automatic, on) != on) TrigDriver().SetAutoTrigger(on);
    }
};

tTrigWatch& Watch() {
    static tTrigWatch watch;
    return watch;
}

void LookForTrigger() {
    const std::scoped_lock hold(Watch().lock);
    if (!IsAcqRunning()) return;
    const tTrigStatus status = TrigDriver().ReadTrigStatus(true);
    if (status.triggered && !status.waiting) Watch().found = true;
    if (status.armed && !status.triggered) {
        Watch().found = false;
        if (trigSweepMode == eTrigSweepMode::automatic) Watch().SetAutomatic(true);
    }
}

Os::cTimer timer("sTrigTimer", std::chrono::milliseconds(0), LookForTrigger);

// Real triggers have the first chance in each acquisition.
void RestartTrigTimer() {
    const std::scoped_lock hold(Watch().lock);
    if (!timer.IsArmed()) return;
    // The last acquisition of the run tells, unless a change of settings cut it short.
    const bool triggered = !std::exchange(Watch().begins, false) && TrigDriver().ReadTrigStatus(false).triggered;
    if (triggered || Watch().automatic) Watch().found = triggered;
    Watch().SetAutomatic(false);
    timer.Restart();
}

// A trigger can't come before the left half of the screen is acquired.
std::chrono::milliseconds LongestWait() {
    constexpr double reserve = 0.035, shortestAuto = 0.05, shortestNormal = 1, longestAutoFill = 2;
    const cDvrXAxis& main = TimeDriver().Main();
    const bool automatic = trigSweepMode == eTrigSweepMode::automatic;
    double fill = std::abs(mainDelay) + main.Reference() * main.FullScale();
    if (automatic) fill = std::min(fill, longestAutoFill);
    const double seconds = std::max(trigHoldoff + fill + reserve, automatic ? shortestAuto : shortestNormal);
    return std::chrono::milliseconds(std::int64_t(seconds * 1000) + 1);
}

void EffTrigTimer(cCtrl&) {
    const std::scoped_lock hold(Watch().lock);
    const bool watches = IsAcqRunning() && trigMode != eTrigMode::off && trigMode != eTrigMode::xy;
    Watch().begins = watches && (runMode == eRunMode::single || !timer.IsArmed());
    if (!watches || Watch().begins) Watch().found = false;
    Watch().SetAutomatic(!watches);
    timer.SetPeriod(watches ? LongestWait() : std::chrono::milliseconds(0));
    watches ? timer.Restart() : timer.Stop();
}

const cServiceEntry service({
    .place = eService::hardware,
    .name = "auto trigger",
    .after = "trigger",
    .start =
        [](std::string&) {
            hooks::beforeAcquisition = RestartTrigTimer;
            return true;
        },
    .stop =
        [] {
            hooks::beforeAcquisition = [] {};
            timer.End();
        },
});

}  // namespace

bool PollTrigFound() {
    return Watch().found;
}

bool IsTriggerAwaited() {
    return IsAcqRunning() && timeMode == eTimeMode::normal && !Watch().found;
}

// clang-format off
cMntCtrl trigTimer({
    .group = Group::trig, .index = 9, .name = "trigTimer", .label = "Trigger Timer",
    .dependsOn = {&runMode, &trigMode, &trigSweepMode, &trigHoldoffConfig, &mainScale, &mainDelay},
    .onChange = EffTrigTimer,
});
// clang-format on

}  // namespace orvista::ctrl
