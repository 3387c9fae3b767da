// CAL_CONTROL: the steps of a calibration one by one.

#include "calibration/calibration_manager.h"
#include "calibration/calibration_steps.h"
#include "calibration/console/console.h"
#include "controls/engine.h"
#include "runtime/platform_profile.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

bool Refresh(cDebugCall& call) {
    for (const auto& steps : {CalSteps(), SingleSteps()})
        for (const tCalStep& step : steps) call.AddName(step.name);
    return true;
}

// The step P1 on the channel P2, 0 to 3, without the wave generator. It changes factors.
bool RunCal(cDebugCall& call) {
    const auto channel = static_cast<int>(call.GetArgUInt("P2"));
    const bool hasChannel = channel >= 0 && channel < PlatformProfile().analogChannels;
    if (CalMgr().IsProtected() || CalMgr().IsRunning() || !hasChannel) return false;
    const eWgMode before = ctrl::wavegenMode;
    ctrl::wavegenMode.Set(eWgMode::off);
    ctrl::ResolveChanges(false);
    const auto result = CalMgr().RunStepByName(channel, call.GetArg("P1"));
    ctrl::wavegenMode.Set(before);
    ctrl::ResolveChanges(false);
    return result == eCalResult::passed;
}

constexpr tDebugWord words[] = {
    {"REFRESH", Refresh},
    {"RUN_CAL", RunCal},
};

}  // namespace

constinit const cDebugGrp calibrationGroup{"CAL_CONTROL", words};

}  // namespace orvista
