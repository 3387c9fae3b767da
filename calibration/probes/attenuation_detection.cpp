/*
 * Finds a probe's factor from the height at which the known signal of the compensation output
 * arrives, and judges its compensation by comparing amplitudes on a slow and a fast timebase.
 * Detection works with the channel's factor at 1, so that it reads volts behind the probe, and
 * calculates the factor only after frequency and rest level have shown that the signal is the
 * output's own. A measurement gives nothing once the caller's turn has ended, which makes the
 * steps after it give up.
 */
#include "calibration/probes/attenuation_detection.h"

#include <cmath>
#include <optional>

#include "controls/enumerations/acq_mode.h"
#include "hardware/frontend/compensation_output.h"
#include "runtime/action_turn.h"
#include "runtime/number_rounding.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr double signalVolts = 2.5;  // of the compensation output

std::optional<double> Measure(int unit, eMeasType type) {
    const auto result = InstallMeasurement({.type = type, .source1 = eChanId::ch1 + unit});
    if (!result || result->value == kInvalidMeasurement || !Os::IsStillWanted()) return {};
    return result->value;
}

// The signal's height on a scale where it can be seen; nothing when there is none.
std::optional<double> FindHeight(int unit) {
    constexpr double firstScale = 1;  // volts a division without a probe
    chanOffset[unit].Set(0, quiet);
    // Starts coarse and goes finer until the signal fills a division. Undivided, 2.5 V is seen at
    // 1 V at once; a 10:1 probe leaves 0.25 V, seen at the first scale that isn't above that.
    for (double scale = firstScale * chanProbeAtten[unit];
         scale >= chanScale[unit].GetLimits().min && Os::IsStillWanted();) {
        chanScale[unit].Set(scale, quiet);
        const auto height = Measure(unit, eMeasType::peakToPeak);
        if (height && *height >= scale) return height;
        const double next = TableStep(TableStepAtOrAbove(scale) + 1);
        // At the end of the table there is no finer step; without this the loop would stay on the
        // same scale.
        if (next >= scale) break;
        scale = next;
    }
    return {};
}

double NearestFactor(double ratio) {
    constexpr double factors[] = {0.1, 1, 2, 5, 10, 20, 50, 100, 200};
    double nearest = factors[0];
    for (const double factor : factors)
        if (std::abs(factor - ratio) < std::abs(nearest - ratio)) nearest = factor;
    return nearest;
}

eProbeAtten Detect(int unit, double& attenuation) {
    SetCompensationOutput(reg::Lug::signal);
    const auto height = FindHeight(unit);
    if (!height) return eProbeAtten::badSignal;
    chanTrigLevel[unit].Set(*height / 2, quiet);
    const auto frequency = Measure(unit, eMeasType::frequency);
    if (!frequency || *frequency <= 950 || *frequency >= 1050) return eProbeAtten::badSignal;

    // Another signal of that frequency stays when the output rests.
    SetCompensationOutput(reg::Lug::ground);
    const auto rest = Measure(unit, eMeasType::peakToPeak);
    SetCompensationOutput(reg::Lug::signal);
    // A height of 0.25 V passes only if less than 0.05 V remains at rest.
    if (!rest || *height <= 5 * *rest) return eProbeAtten::badSignal;

    const auto amplitude = Measure(unit, eMeasType::amplitude);
    if (!amplitude || *amplitude <= 0) return eProbeAtten::same;
    // With the factor at 1, an amplitude of 0.25 V gives 2.5 / 0.25 = 10.
    const double found = NearestFactor(chanProbeAtten[unit] * signalVolts / *amplitude);
    // A finer number that is already known stays: 10.5 is within 10 % of 10. For 12 the nearest is
    // 10 as well, but 2 is too far off, so 10 is reported as new.
    if (found == NearestFactor(attenuation) && std::abs(found - attenuation) < 0.1 * found) return eProbeAtten::same;
    if (found == 0.1 || found == 200) return eProbeAtten::outOfRange;
    attenuation = found;
    return eProbeAtten::other;
}

}  // namespace

eProbeAtten DetectProbeAtten(int unit, double& attenuation) {
    const double before = chanProbeAtten[unit];
    chanProbeAtten[unit].Set(1, quiet);
    mainScale.Set(200e-6);
    ResolveAndApply();
    const eProbeAtten result = Detect(unit, attenuation);
    if (!Os::IsStillWanted()) return result;  // the settings are those of others
    chanProbeAtten[unit].Set(before, quiet);
    ResolveAndApply();
    return result;
}

bool CheckProbeComp(int unit) {
    SetCompensationOutput(reg::Lug::signal);
    chanScale[unit].Set(0.5, quiet);
    chanOffset[unit].Set(1.25, quiet);
    chanTrigLevel[unit].Set(1.5, quiet);
    SetAcqMode(eAcqMode::averaging, true, 8);
    mainScale.Set(100e-6);
    const auto slow = Measure(unit, eMeasType::amplitude);
    if (!slow) return false;
    mainScale.Set(2e-6);
    const auto fast = Measure(unit, eMeasType::amplitude);
    // A probe that isn't compensated passes the edge with another height than the flat part. With
    // 2.5 V on the slow timebase, the fast one has to show between 2.45 V and 2.55 V.
    return fast && *fast > 0.98 * *slow && *fast < 1.02 * *slow;
}

}  // namespace orvista
