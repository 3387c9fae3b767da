/*
 * Runs the output stage's calibration as one step and turns its yes or no into passed, failed or
 * aborted.
 */
#include "calibration/wave_generator_step.h"

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
#include "hardware/generator/output_stage.h"
#include "runtime/platform_profile.h"

namespace orvista {

eCalResult WaveGenCal(int) {
    const auto log = [](const std::string& text) { CalLog().Line("%s", text.c_str()); };
    bool goesOn = true;
    // After the first no from CalProgressTick this stays false without another tick, which is how
    // a cancel is told from a failure below.
    const auto proceed = [&goesOn] { return goesOn = goesOn && CalProgressTick(); };
    if (WavegenOutputStage().Calibrate(log, proceed)) return eCalResult::passed;
    return goesOn ? eCalResult::failed : eCalResult::aborted;
}

}  // namespace orvista
