/*
 * Puts the instrument into a halted state in which nothing but the input moves the converter's
 * codes, then averages those codes. The configuration has to come before the first reading,
 * because reading changes no settings itself.
 */
#include "calibration/levels/dc_level.h"

#include "controls/engine.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/store_path.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/timebase/horizontal_scale.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {

bool ConfigMeasDcLevel() {
    using namespace ctrl;
    HaltSigPath();
    timeMode.Set(eTimeMode::roll);
    runMode.Set(eRunMode::running);
    SetMainRange(5);
    trigMode.Set(eTrigMode::off);
    SetAcqMode(eAcqMode::normal, true);
    ResolveChanges(false);
    const bool acquires = WaitForSigPathUpdate();
    HaltSigPath();
    return acquires;
}

double MeasDcLevel(eChanId channel, double seconds) {
    Settling().WaitSettled();
    // Codes add up only between these two calls, so the transient of earlier switching stays out
    // of the mean.
    SumCodes(true);
    Settling().Wait(seconds);
    SumCodes(false);
    return ReadMeanCode(channel);
}

}  // namespace orvista
