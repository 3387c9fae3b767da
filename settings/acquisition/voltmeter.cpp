// The voltmeter: what it measures, and the range that follows its signal.
#include "hardware/meters/meter.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/voltmeter_range.h"
#include "settings/acquisition/voltmeter_reading.h"
#include "settings/channel/channel_input.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// --- What can be measured

void AdjDvmsState(cCtrl&) {
    // Begins with everything allowed each time, so that a refusal goes away with its cause. The
    // other limits here are built in the same way.
    dvmsState.AllowAll();
    if (timeMode != eTimeMode::normal) dvmsState.Forbid(eState::on);
}

void IniDvmSrc(cCtrl&) {
    dvmSrc.AllowOnly(SignalSources().installed.Get() & kAnalogSources);
    dvmSrc.OfferAllowed();
}

void AdjDvmMode(cCtrl&) {
    dvmMode.AllowAll();
    // Unless the channel is coupled dc, the constant part of its signal doesn't reach the meter,
    // so the two modes that include it are refused.
    if (chanCoupling[Number(dvmSrc)] == eCoupling::dc) return;
    dvmMode.Forbid(eDvmModes::dc);
    dvmMode.Forbid(eDvmModes::dcRms);
}

// It moves the trigger level, so not while the trigger uses the same channel.
void AdjDvmsAutoRange(cCtrl&) {
    dvmsAutoRange.AllowAll();
    dvmsAutoRange.RefuseWith(eMessage::voltmeterSharesSource);
    if (SignalSources().trigger.IsMember(dvmSrc) || chanInvert[Number(dvmSrc)]) dvmsAutoRange.Forbid(eState::on);
}

// --- Range

void FollowSignal(const tMeterResults& results) {
    // Kept from one call to the next, so what it remembers outlives a change of source.
    static cAutoRange autoRange;
    const int unit = Number(dvmSrc);
    cF64Ctrl &scale = chanScale[unit], &offset = chanOffset[unit], &level = chanTrigLevel[unit];
    const tRangeLimits limits{scale.GetLimits(), offset.GetLimits(), level.GetLimits(),
                              [unit](double volts) { return MostChanOffset(unit, volts); }};
    // Next gets the reading only in the two dc modes. In the others it has to do with the highest
    // and lowest value.
    const bool hasMean = dvmMode == eDvmModes::dc || dvmMode == eDvmModes::dcRms;
    const auto range = autoRange.Next({results.highest, results.lowest}, WorkingScale(dvmSrc), {scale, offset, level},
                                      limits, hasMean ? std::optional(VoltmeterReading().value) : std::nullopt);
    if (!range) return;
    // Only what differs is set, so that an unchanged value causes no change of the channel.
    if (range->level != level) level.Set(range->level, quiet);
    if (range->offset != offset) offset.Set(range->offset, quiet);
    if (range->scale != scale) scale.Set(range->scale, quiet);
    // The results so far belong to the old range and must not be mixed with those of the new one.
    dvmReset.Set();
}

// --- To the hardware, and back

void EffDvmReset(cCtrl&) {
    Meter().Clear();
    ForgetVoltmeterRange();
}

// Channels that come and go leave a voltmeter alone that goes on measuring the same.
void EffDvmConfig(cCtrl&) {
    // Switching on ch3 marks this control through chanOn, for instance, but a voltmeter on ch1 in
    // an unchanged mode returns here and keeps its results. One that is switched off always goes
    // on to Stop.
    if (dvmsState && Meter().Source() == dvmSrc && VoltmeterReading().mode == dvmMode) return;
    Meter().Stop();
    ForgetVoltmeterReading(dvmMode);
    if (dvmsState) Meter().Start(dvmSrc);
    dvmPublish.GuiMark();
}

void EffDvmPublish(cCtrl&) {
    // Taken before the test, so that results nobody wants any more are fetched from the meter as
    // well.
    const tMeterResults results = Meter().TakeResults();
    if (!dvmsState || !results.HasReading()) return;  // it was switched off or changed since
    PublishVoltmeter(results, WorkingScale(dvmSrc), dvmMode);
    dvmPublish.GuiMark();
    // Comes last because it may change the scale, and the results have to be published with the
    // scale they were measured at.
    if (dvmsAutoRange) FollowSignal(results);
}

}  // namespace

// The measurement statistics are reset for any channel, the voltmeter only for its own. The meter
// is cleared but not stopped, so it goes on with the same source, and the panel is marked to drop
// the old value.
void ForgetValuesOf(eChanId channel) {
    ResetMeasStatistics();
    if (!dvmsState || channel != dvmSrc) return;
    Meter().Clear();
    ForgetVoltmeterReading(dvmMode);
    dvmPublish.GuiMark();
}

// clang-format off
cEnumCtrl<eState> dvmsState({
    .group = Group::acq, .index = 28, .name = "dvmsState", .label = "DVM State", .dependsOn = {&timeMode},
    .adjustLimits = AdjDvmsState,
});
cEnumCtrl<eChanId> dvmSrc({
    .group = Group::acq, .index = 29, .name = "dvmSrc", .label = "DVM Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources,
    .initialise = IniDvmSrc,
});
// The initial mode is one that AdjDvmMode never forbids, so it fits whatever the coupling is.
cEnumCtrl<eDvmModes> dvmMode({
    .group = Group::acq, .index = 30, .name = "dvmMode", .label = "DVM Mode",
    .initial = eDvmModes::acRms, .dependsOn = {&dvmSrc, &chanCoupling},
    .adjustLimits = AdjDvmMode,
});
// The set of trigger sources that AdjDvmsAutoRange looks at is no control itself; trigConfig and
// serialConfig stand here for it.
cEnumCtrl<eState> dvmsAutoRange({
    .group = Group::acq, .index = 31, .name = "dvmsAutoRange", .label = "DVM Auto Range",
    .dependsOn = {&dvmSrc, &chanInvert, &trigConfig, &serialConfig},
    .adjustLimits = AdjDvmsAutoRange,
});
cMntCtrl dvmReset({
    .group = Group::acq, .index = 32, .name = "dvmReset", .label = "DVM Reset",
    .onChange = EffDvmReset,
});
cMntCtrl dvmConfig({
    .group = Group::acq, .index = 33, .name = "dvmConfig", .label = "DVM Config",
    .dependsOn = {&neededChan, &dvmsState, &dvmSrc, &dvmMode, &chanOn},
    .onChange = EffDvmConfig,
});
cMntCtrl dvmPublish({
    .group = Group::acq, .index = 34, .name = "dvmPublish", .label = "DVM Publish",
    .onChange = EffDvmPublish,
});
// clang-format on

}  // namespace orvista::ctrl
