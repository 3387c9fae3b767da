/*
 * Works out which measurements a source can have, from fixed traits of each type and from the
 * settings of the moment. TypesFor starts with what the instrument can do and takes away what the
 * client, the kind of source, the trigger mode and the time mode rule out. The answer holds only
 * until one of these settings changes, so callers ask again instead of keeping it.
 */
#include "settings/measurement/measurement_types.h"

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
using namespace meas_traits;
using tTypes = cSet<eMeasType>;

// The analysis takes them of digital channels, too, but no menu and no command does.
constexpr tTypes kAnalogOnly{completeness, delay, phase};

bool HasTrait(eMeasType type, unsigned trait) {
    const tMeasRow* row = FindMeasRow(type);
    // A type without a row has no traits, so every question about it is answered with false.
    return row && row->Has(trait);
}

// Those that the instrument can do at all.
tTypes WorkingTypes() {
    // The counter and the snapshot are added by hand to those the analysis can measure.
    tTypes types = (MeasurableTypes() | tTypes{counter, snapshotAll}) - tTypes{extinctionRatio};
    if (!PlatformProfile().IsFourChannel()) types = types - tTypes{inputPower, outputPower, efficiency};
    if (!BuildVariant().hasLaterMeasurements) types = types - MeasTypesWith(ofProbe) - tTypes{bitRate};
    return pwrState ? types : types - MeasTypesWith(ofPower);
}

}  // namespace

tTypes TypesFor(eChanId source, eMeasClient client) {
    if (source == eChanId::none) return {};
    // Returns before the trigger mode is looked at, so the counter is the whole choice here in
    // every mode.
    if (source == eChanId::ext) return {counter};
    tTypes types = WorkingTypes();
    if (client == eMeasClient::panel) types = types - MeasTypesWith(onlyPrograms | ofPower);
    const bool isFunction = kFunctions.IsMember(source);
    if (isFunction && funcOp[IndexInKind(source)] == eFiltType::fft) types &= MeasTypesWith(spectrum);
    if (kDigitalBits.IsMember(source)) types &= MeasTypesWith(digital) - kAnalogOnly;
    tTypes without;
    // The counter sees the trigger's comparators, which functions and references don't pass
    // through.
    if (isFunction || kReferences.IsMember(source) || trigMode == eTrigMode::tv) without.Add(counter);
    // Only the first side of a probe offers the dual types; the second side comes in through
    // OtherSideOfProbe.
    if (source != tesselProbeA1Src && source != tesselProbeB1Src) without |= MeasTypesWith(ofProbe);
    if (timeMode == eTimeMode::xy) without |= {timeOfMaximum, timeOfMinimum};
    return types - without;
}

bool IsPowerType(eMeasType type) {
    return HasTrait(type, ofPower);
}

bool TakesTwoSources(eMeasType type) {
    return HasTrait(type, twoSources);
}

bool IsDualType(eMeasType type) {
    return HasTrait(type, ofProbe);
}

eChanId OtherSideOfProbe(eChanId first) {
    if (first == eChanId::none) return first;
    if (first == tesselProbeA1Src) return tesselProbeA2Src;
    return first == tesselProbeB1Src ? tesselProbeB2Src : eChanId::none;
}

bool FitTogether(eMeasType type, eChanId first, eChanId second, eMeasClient client) {
    // The test for none is needed: OtherSideOfProbe gives none for anything but a first side, and
    // two nones would otherwise match.
    if (IsDualType(type)) return second != eChanId::none && second == OtherSideOfProbe(first);
    // Looks at the second source only, so the first has to be checked with TypesFor separately.
    return TypesFor(second, client).IsMember(type);
}

tTypes SnapshotTypes() {
    return MeasTypesWith(snapshot);
}

}  // namespace orvista::ctrl
