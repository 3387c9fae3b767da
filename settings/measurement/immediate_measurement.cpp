/*
 * Puts a definition into the controls of the next measurement, as a user would in the menu, and
 * then either takes that measurement once or asks for it to be added to the installed ones. Both
 * ways first fill in missing sources and let the control system settle the choices, and give up if
 * these don't come back as asked. A single result is returned and also goes into two controls, one
 * for the value and one for the status. The choices stay behind in the next measurement's
 * controls, where a later call finds its default sources.
 */
#include "settings/measurement/immediate_measurement.h"

#include <cfloat>

#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/measurement/counter_measurement.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_types.h"
#include "settings/measurement/next_measurement.h"
#include "settings/measurement/results.h"
#include "settings/timebase/run_control.h"

namespace orvista::ctrl {

namespace {

void FillSources(tMeasDefinition& definition) {
    if (definition.source1 == eChanId::none) definition.source1 = nextMeasSrc1;
    if (definition.source2 == eChanId::none)
        definition.source2 = IsDualType(definition.type) ? OtherSideOfProbe(definition.source1) : nextMeasSrc2;
    // Has to come after the defaults: a type with one source ends without a second one, whether
    // that was given or just filled in.
    if (!TakesTwoSources(definition.type)) definition.source2 = eChanId::none;
}

// What the user would choose in the menu, one after the other: each choice decides what the next one offers.
bool SetNextMeasurement(const tMeasDefinition& definition) {
    for (const eChanId source : {definition.source1, definition.source2})
        if (source != eChanId::none && !IsSourceOn(source)) SetSourceOn(source, true);
    ResolveCtrlSys();
    nextMeasSrc1.Set(definition.source1, quiet);
    ResolveCtrlSys();
    nextMeasAlg.Set(definition.type, quiet);
    ResolveCtrlSys();
    const tMeasSlotCtrls next = GetMeasSlotCtrls(nextMeas);
    const auto& [edge1, edge2] = definition.delayEdges;
    next.slope1.Set(edge1.rising ? eSlope::positive : eSlope::negative, quiet);
    next.slope2.Set(edge2.rising ? eSlope::positive : eSlope::negative, quiet);
    next.count1.Set(std::uint32_t(edge1.number), quiet);
    next.count2.Set(std::uint32_t(edge2.number), quiet);
    if (definition.source2 != eChanId::none) next.source2.Set(definition.source2, quiet);
    ResolveCtrlSys();
    // The controls may have settled on something else than they were given, so they are read back.
    // A second source of none was never set and isn't compared.
    return next.type == definition.type && next.source1 == definition.source1 &&
           (definition.source2 == eChanId::none || next.source2 == definition.source2);
}

void Measure(tMeasResult& result) {
    const tMeasDefinition& definition = *result.definition;
    if (definition.type == eMeasType::counter) {
        // The counter doesn't look at samples, so no record is held for it.
        result.status = CountOnce(definition.source1, result);
    } else if (HoldReferences({definition.source1, definition.source2}) || HoldPresentRecord()) {
        Analyzer().DoMeasurement(result);
    } else {
        // Neither references nor a record could be held: that is aborted while the instrument runs
        // and noSignal when it is stopped.
        result.status = IsAcqRunning() ? eMeasStatus::aborted : eMeasStatus::noSignal;
    }
}

void Publish(const tMeasResult& result) {
    immedMeasResult.SetFormat(result.unit);
    immedMeasResult.Set(result.value, quiet);
    immedMeasStatus.Set(result.status, quiet);
    ResolveCtrlSys();
}

}  // namespace

std::optional<tMeasResult> InstallMeasurement(tMeasDefinition definition) {
    {
        // Ends with this block, so it covers the changes of settings but not the measurement. A
        // return from here publishes nothing, and both result controls keep their last contents.
        const cByRemoteProgram scope;
        FillSources(definition);
        if (!SetNextMeasurement(definition)) return {};
    }
    tMeasResult result;
    result.definition = &definition;
    Measure(result);
    // It pointed to this function's own parameter, which is gone once the caller has the result.
    result.definition = nullptr;
    if (result.status != eMeasStatus::ok) result.value = kInvalidMeasurement;  // programs can't see that it is a bound
    Publish(result);
    return result;
}

bool AddMeasurement(tMeasDefinition definition) {
    const cByRemoteProgram scope;
    FillSources(definition);
    if (!SetNextMeasurement(definition)) return false;
    // Set only after the next measurement has proved to be the one asked for, because that is what
    // gets added.
    newMeas.Set(quiet);
    ResolveCtrlSys();
    return true;
}

// clang-format off
cF64Ctrl immedMeasResult({
    .group = Group::meas, .index = 13, .name = "immedMeasResult", .label = "Immed Meas Result",
    .limits = {-DBL_MAX, DBL_MAX}, .digits = 15, .format = volts, .attributes = notRecalled,
});
cEnumCtrl<eMeasStatus> immedMeasStatus({
    .group = Group::meas, .index = 14, .name = "immedMeasStatus", .label = "Immed Meas Status",
    .initial = eMeasStatus::incomplete, .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
