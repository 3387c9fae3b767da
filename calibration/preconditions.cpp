/*
 * Checks the channels one after another, then the external trigger, then the logic inputs, and
 * gathers the names of those that aren't ready. A channel is measured with ordinary acquisitions,
 * first with the calibration source at ground and then at its reference; for the external trigger
 * the state of its comparator is read instead. The checks that switch the source leave it at
 * ground.
 */
#include "calibration/preconditions.h"

#include <algorithm>
#include <cmath>

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/external_inputs.h"
#include "hardware/frontend/input_activity.h"
#include "hardware/frontend/probe_manager.h"
#include "hardware/generator/calibrator.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

// 8 V around an offset of 5 V covers 1 V to 9 V, so an input that stays at 0 V lies below the
// screen and can't reach the 2 V asked for.
constexpr double fullScale = 8, referenceOffset = 5, leastReference = 2;  // volts

bool Acquire(eChanId channel, double offset) {
    SetChanScaleOffset(channel, fullScale, offset);
    return AcquireOnce(std::chrono::seconds(10));
}

// Without a value no comparison holds.
double Measure(eMeasType type, eChanId channel) {
    const auto result = InstallMeasurement({.type = type, .source1 = channel});
    return result && result->value != kInvalidMeasurement ? result->value : std::nan("");
}

const char* WhatIsWrongAt(eChanId channel) {
    constexpr double mostOffset = 1, mostNoise = 2;  // volts
    if (ProbeMgr().Probe(IndexInKind(channel)).id != eProbeId::none) return "a probe is attached";
    SetCalSource(eCalSource::ground);
    SetSourcesOn({channel});
    SetupTimebase(0.01, 0, eTimeRef::center);
    trigMode.Set(eTrigMode::edge);
    if (!Acquire(channel, 0)) return "acquisition failed (not possible)";
    // Written as !(x <= limit) so that the NaN of a missing measurement counts as a fault; x >
    // limit would let it pass.
    if (!(std::abs(Measure(eMeasType::averageScreen, channel)) <= mostOffset)) return "input offset > 1.00V";
    if (!(Measure(eMeasType::peakToPeak, channel) <= mostNoise)) return "input p-p noise > 2.00V";

    SetCalSource(eCalSource::reference);
    const bool hasReference =
        Acquire(channel, referenceOffset) && Measure(eMeasType::averageScreen, channel) >= leastReference;
    SetCalSource(eCalSource::ground);
    return hasReference ? nullptr : "no calibrator signal";
}

// Between 0 V and the reference its comparator has to change.
bool IsExternalReady() {
    // A copy: the level of 2 V, between ground and the reference, doesn't get into the channel's
    // own settings.
    tChanFrontEnd input = ChanFrontEnd(eChanId::ext);
    input.mTrigLevel = leastReference;
    ApplyExternalTrigger(input);
    const auto isHighWith = [](eCalSource source) {
        SetCalSource(source);
        Settling().WaitSettled();
        return ReadExternalActivity().high;
    };
    // A comparator stuck high fails at ground, and the reference isn't tried then; one stuck low
    // fails at the reference.
    const bool isReady = !isHighWith(eCalSource::ground) && isHighWith(eCalSource::reference);
    SetCalSource(eCalSource::ground);
    ApplyExternalInputs();
    return isReady;
}

bool AreDigitalInputsIdle() {
    const tLogicActivity activity = ReadDigitalActivity();
    // An input that is low now but has moved since the last reading counts as busy, too.
    return (activity.high | activity.toggled) == 0;
}

}  // namespace

std::string InputsNotReady(std::span<const int> channels) {
    const int digitalInputs = PlatformProfile().digitalChannels;
    if (digitalInputs > 0) (void)ReadDigitalActivity();  // what has been until now doesn't count
    std::string names;
    const auto add = [&names](const std::string& name) { names.append(names.empty() ? "" : ", ").append(name); };
    for (const int channel : channels) {
        // After a cancel the names found so far are returned, so an empty string then says nothing
        // about the inputs not yet checked.
        if (!CalProgressTick()) return names;
        if (const char* const reason = WhatIsWrongAt(eChanId::ch1 + channel)) {
            CalLog().Line("%s at channel %d", reason, channel + 1);
            add(std::to_string(channel + 1));
        }
        runMode.Set(eRunMode::stopped);
    }
    if (!IsExternalReady()) {
        CalLog().Line("no calibrator signal at the external trigger");
        add("Ext Trig");
    }
    // Looked at only when all else is ready, so this name never stands beside another. With 16
    // inputs it reads "D0-D15".
    if (names.empty() && digitalInputs > 0 && !AreDigitalInputsIdle()) {
        CalLog().Line("logic edges and/or logic state high detected");
        add("D0-D" + std::to_string(digitalInputs - 1));
    }
    return names;
}

}  // namespace orvista
