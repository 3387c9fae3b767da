#pragma once

// Channel 1 with the calibration signal on it, a square wave of some 0.6 V, for the steps that measure when something
// triggers: the later it does, the earlier the signal passes its middle, seen from the trigger.

#include <optional>

#include "analysis/core/measurement.h"
#include "calibration/calibration_log.h"
#include "controls/enumerations/slope.h"
#include "hardware/frontend/calibration_block.h"

namespace orvista {

// From seconds to the units of the log
constexpr double kNs = 1e9, kPs = 1e12;

// Delays are kept in counts of 312.5 fs. Longer ones than these are none of the hardware's.
constexpr double kLongestPathDelay = 80e-9;
constexpr std::int32_t ToDelayCounts(double seconds) {
    return static_cast<std::int32_t>(seconds * 3.2e12 + 0.5);
}

class cTimeBench {
public:
    // Begins with the default setup. False when the signal can't be measured.
    bool SetupVertical();
    // The same, and a square wave whose edges fill the screen.
    bool SetupForDelays();
    // Fits every installed channel to the signal, with `range` seconds on the screen and means of 8 records. Its rising
    // edge on channel 1 triggers.
    void SetupCalScope(double range);

    // The signal has to run, and something has to trigger; nothing is set up anew. Nothing comes out without such an
    // edge, or when somebody has cancelled.
    std::optional<double> MeasureTVolt(eSlope edge = eSlope::positive);
    std::optional<double> Measure(const tMeasDefinition& definition);

    double Top() const { return mTop; }
    double Base() const { return mBase; }
    double Level() const { return mLevel; }  // between them
    double Scale() const { return mScale; }  // volts for the whole screen

    eCalResult WhyNot() const { return mIsCancelled ? eCalResult::aborted : eCalResult::failed; }
    // Logs the reason, unless somebody has cancelled.
    eCalResult Fail(const char* reason) const;

private:
    bool FitToSignal();

    double mScale = 0.8, mLevel = 0.3, mTop = 0, mBase = 0;
    bool mIsCancelled = false;
};

}  // namespace orvista
