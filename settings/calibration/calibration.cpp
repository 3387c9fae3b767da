/*
 * Defines the settings of the auxiliary output and of the cable calibration's sources, and keeps
 * their choices to what makes sense at the moment. The reference source takes the installed analog
 * channels once, at initialisation; the test source then derives its choices from the reference.
 * The auxiliary output follows the generator and the trigger, and passes its value on to the
 * hardware when it changes.
 */
#include "settings/calibration/calibration_controls.h"

#include "hardware/generator/calibrator.h"
#include "runtime/secure_store.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

constexpr unsigned kept = notRecalled | recalledAtPowerOn | factoryDefaultOnly;

void AdjAuxOutput(cCtrl&) {
    using enum eAuxOutSel;
    // Starts from the fixed three on each run, so debug signals allowed earlier go away once the
    // generator is switched on.
    auxOutput.AllowOnly({triggerOutput, mask, generatorSync});
    if (!IsInstrumentSealed() && wavegenMode == eWgMode::off)
        for (const eAuxOutSel signal : {debug0V, debug5V, debugAdc, debugMasterClock, debugInterfaceClock})
            auxOutput.Allow(signal);
    // Must come before the Forbid: what is offered stays visible, what is forbidden can't be
    // chosen.
    auxOutput.OfferAllowed();
    if (fgenSignal == eFgenSig::cardiac) auxOutput.Forbid(generatorSync);  // greyed: it has no sync
}

void IniCableCalRefSrc(cCtrl&) {
    cableCalRefSrc.AllowOnly(SignalSources().installed.Get() & kAnalogSources);
    cableCalRefSrc.OfferAllowed();
}

void AdjCableCalTestSrc(cCtrl&) {
    cableCalTestSrc.AllowOnly(cableCalRefSrc.Allowed());
    cableCalTestSrc.OfferAllowed();
    // With ch1 as reference on two channels, both are shown and only ch2 can be chosen.
    cableCalTestSrc.Forbid(cableCalRefSrc);
}

}  // namespace

// clang-format off
cEnumCtrl<eState> calRunningState({
    .group = Group::cal, .index = 1, .name = "calRunningState", .label = "Cal Running", .attributes = notRecalled,
});
cEnumCtrl<eAuxOutSel> auxOutput({
    .group = Group::cal, .index = 2, .name = "auxOutput", .label = "Aux Output",
    .initial = eAuxOutSel::triggerOutput, .dependsOn = {&wavegenMode, &trigMode, &edgeSrc, &edgeSlope, &fgenSignal},
    .adjustLimits = AdjAuxOutput,
    .onChange = [](cCtrl&) { SetAuxOutput(auxOutput); },
});
cEnumCtrl<eChanId> cableCalRefSrc({
    .group = Group::cal, .index = 4, .name = "cableCalRefSrc", .label = "Cable Cal Ref Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .attributes = kept,
    .initialise = IniCableCalRefSrc,
});
cEnumCtrl<eChanId> cableCalTestSrc({
    .group = Group::cal, .index = 5, .name = "cableCalTestSrc", .label = "Cable Cal Test Source",
    .initial = eChanId::ch2, .allowed = kAnalogSources, .attributes = kept, .dependsOn = {&cableCalRefSrc},
    .adjustLimits = AdjCableCalTestSrc,
});
// clang-format on

}  // namespace orvista::ctrl
