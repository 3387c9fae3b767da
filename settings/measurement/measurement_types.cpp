#include "settings/measurement/measurement_types.h"

#include "analysis/core/measurement_catalogue.h"
#include "analysis/core/measurement_dispatch.h"
#include "runtime/build_variant.h"
#include "runtime/platform_profile.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

using enum eMeasType;
using tTypes = cSet<eMeasType>;

constexpr tTypes kPowerTypes = tTypes::Range(powerFactor, switchingCyclePower);
constexpr tTypes kDualTypes = tTypes::Range(areaDualCycles, baseDual);
constexpr tTypes kRemoteOnly{valueAtTime, timeAtEdge,    completeness, average,  area,      rmsDc,     rmsAc,
                             timeAtValue, effectiveBits, ratio,        areaDual, rmsDcDual, rmsAcDual, averageDual};
constexpr tTypes kDigitalTypes{frequency, period,      bitRate, positiveWidth, negativeWidth,
                               dutyCycle, snapshotAll, counter, timeAtEdge,    valueAtTime};
constexpr tTypes kSpectrumTypes{maximum, minimum, peakToPeak, averageScreen, timeOfMaximum, timeOfMinimum};
constexpr tTypes kSnapshotTypes{
    frequency,     period,      positiveWidth, negativeWidth,  dutyCycle,      maximum,    top,        base,
    minimum,       amplitude,   peakToPeak,    averageCycles,  averageScreen,  areaCycles, areaScreen, rmsDcCycles,
    rmsDcScreen,   rmsAcCycles, rmsAcScreen,   riseTime,       fallTime,       overshoot,  preshoot,   timeOfMaximum,
    timeOfMinimum, risingEdges, fallingEdges,  positivePulses, negativePulses, burstWidth};

// Those that the instrument can do at all.
tTypes WorkingTypes() {
    tTypes types = (MeasurableTypes() | tTypes{counter, snapshotAll}) - tTypes{extinctionRatio};
    if (!PlatformProfile().IsFourChannel()) types = types - tTypes{inputPower, outputPower, efficiency};
    if (!BuildVariant().hasLaterMeasurements) types = types - kDualTypes - tTypes{bitRate};
    return pwrState ? types : types - kPowerTypes;
}

}  // namespace

tTypes TypesFor(eChanId source, eMeasClient client) {
    if (source == eChanId::none) return {};
    if (source == eChanId::ext) return {counter};
    tTypes types = WorkingTypes();
    if (client == eMeasClient::panel) types = types - kRemoteOnly;
    const bool isFunction = kFunctions.IsMember(source);
    if (isFunction && funcOp[IndexInKind(source)] == eFiltType::fft) types &= kSpectrumTypes;
    if (kDigitalBits.IsMember(source)) types &= kDigitalTypes;
    tTypes without;
    if (isFunction || kReferences.IsMember(source) || trigMode == eTrigMode::tv) without.Add(counter);
    if (source != tesselProbeA1Src && source != tesselProbeB1Src) without |= kDualTypes;
    if (timeMode == eTimeMode::xy) without |= {timeOfMaximum, timeOfMinimum};
    return types - without;
}

bool TakesTwoSources(eMeasType type) {
    const tMeasTypeInfo* info = GetMeasTypeInfo(type);
    return info && info->twoSources;
}

bool IsDualType(eMeasType type) {
    return kDualTypes.IsMember(type);
}

tTypes SnapshotTypes() {
    return kSnapshotTypes;
}

}  // namespace orvista::ctrl
