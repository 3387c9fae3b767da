#include "calibration/preconditions.h"

#include <algorithm>

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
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

constexpr double fullScale = 8, referenceOffset = 5;  // volts

bool Acquire(eChanId channel, double offset) {
    SetChanScaleOffset(channel, fullScale, offset);
    return SetRunMode(eRunMode::digitize, std::chrono::seconds(10));
}

double Measure(eMeasType type, eChanId channel) {
    const auto result = InstallMeasurement({.type = type, .source1 = channel});
    return result ? result->value : kInvalidMeasurement;
}

const char* WhatIsWrongAt(eChanId channel) {
    constexpr double mostOffset = 1, mostNoise = 2, leastReference = 2;  // volts
    if (ProbeMgr().Probe(IndexInKind(channel)).id != eProbeId::none) return "a probe is attached";
    SetCalSource(eCalSource::ground);
    SetSourcesOn({channel});
    setupTimebase(0.01, 0, eTimeRef::center);
    trigMode.Set(eTrigMode::edge);
    if (!Acquire(channel, 0)) return "acquisition failed (not possible)";
    if (!(std::abs(Measure(eMeasType::averageScreen, channel)) <= mostOffset)) return "input offset > 1.00V";
    if (!(Measure(eMeasType::peakToPeak, channel) <= mostNoise)) return "input p-p noise > 2.00V";

    SetCalSource(eCalSource::reference);
    const bool hasReference =
        Acquire(channel, referenceOffset) && Measure(eMeasType::averageScreen, channel) >= leastReference;
    SetCalSource(eCalSource::ground);
    return hasReference ? nullptr : "no calibrator signal";
}

bool AreDigitalInputsIdle() {
    const tLogicActivity activity = ReadDigitalActivity();
    if ((activity.high | activity.toggled) == 0) return true;
    CalLog().Line("logic edges and/or logic state high detected");
    return false;
}

}  // namespace

bool HasCalCable(std::span<const int> channels) {
    const bool hasDigital = PlatformProfile().HasDigitalChannels();
    if (hasDigital) (void)ReadDigitalActivity();  // what has been until now doesn't count
    bool isReady = true;
    for (const int channel : channels) {
        if (!CalProgressTick()) return false;
        const char* const reason = WhatIsWrongAt(eChanId::ch1 + channel);
        if (reason) CalLog().Line("%s at channel %d", reason, channel + 1);
        isReady &= reason == nullptr;
        runMode.Set(eRunMode::stopped);
    }
    return isReady && (!hasDigital || AreDigitalInputsIdle());
}

}  // namespace orvista
