// The measurement that the user puts together, the actions that install and clear, and statistics.
#include "settings/measurement/next_measurement.h"

#include "analysis/core/analyzer.h"
#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_types.h"
#include "settings/measurement/results.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// AdjNextMeasSrc2 and AdjNextMeasAlg read it to choose which types and pairs of sources they let
// through. It is a plain variable and not a setting, so a change of it adjusts nothing by itself.
eMeasClient client = eMeasClient::panel;  // who puts the next measurement together

// Starts from all modes, so quick measure comes back once measEnable is on again.
void AdjMeasMode(cCtrl&) {
    measMode.AllowAll();
    if (!measEnable) measMode.Forbid(eMeasMode::quickMeasure);
}

// Entering quick measure fires defaultQuickMeas, which has its own handler. Each other mode drops
// the statistics of the four slots, while their latest values and statuses stay.
void EffMeasMode(cCtrl&) {
    if (measMode == eMeasMode::quickMeasure)
        defaultQuickMeas.Set();
    else
        MeasAnalyzerResults().ClearStats();
}

// The external input can only be counted, and isn't displayed.
void AdjNextMeasSrc1(cCtrl&) {
    const cSourceSet external{eChanId::ext};
    const cSourceSet measurable = SignalSources().available.Get() - kDigitalBuses - kSerialSources;
    // Offered is wider than allowed: a source that is available but not displayed is offered and
    // yet can't be chosen.
    nextMeasSrc1.OfferOnly(measurable | external);
    // The external input is added after the intersection with the displayed sources, which would
    // take it out again.
    nextMeasSrc1.AllowOnly((measurable & SignalSources().displayed.Get()) | external);
}

void AdjNextMeasSrc2(cCtrl&) {
    // Stays empty for a type with one source, so that no second source is allowed then;
    // nextMeasSrc2 has mayBeEmpty for this.
    cSourceSet allowed;
    if (TakesTwoSources(nextMeasAlg)) {
        // Candidates come from what source 1 allows, not from what is available, so source 1 must
        // have been adjusted first. FitTogether then judges each candidate against the source 1
        // that is chosen now.
        for (const eChanId source : nextMeasSrc1.Allowed())
            if (FitTogether(nextMeasAlg, nextMeasSrc1, source, client)) allowed.Add(source);
    }
    nextMeasSrc2.OfferOnly(nextMeasSrc1.Offered());
    nextMeasSrc2.AllowOnly(allowed);
}

void AdjNextMeasAlg(cCtrl&) {
    // With measEnable off the set is empty, which mayBeEmpty permits. Otherwise the source and the
    // client decide, so a remote program can get types here that the panel doesn't.
    nextMeasAlg.AllowOnly(measEnable ? TypesFor(nextMeasSrc1, client) : cSet<eMeasType>{});
    nextMeasAlg.OfferAllowed();
}

// Only a delay has edges to choose. A setup, or a reset, brings them all the same.
void AdjNextMeasSlope(cCtrl& control) {
    // Serves both slope controls, hence the cast of the control that was passed in.
    auto& slope = static_cast<cEnumCtrl<eSlope>&>(control);
    slope.AllowAll();
    // Allowing just the present value freezes it: with frequency chosen and the slope negative,
    // negative is all that remains. During a recall both edges stay allowed, or the setup's slope
    // would be refused whenever its type isn't delay.
    if (nextMeasAlg != eMeasType::delay && !CtrlSys().recalling) slope.AllowOnly({slope});
}

void EffMeasAll(cCtrl&) {
    // Both refusals return before the signal path is halted, so the snapshot that is there
    // survives them.
    if (!measEnable) return hooks::showMessage({.id = eMessage::quickMeasureNotAvailable});
    const eChanId source = nextMeasSrc1;
    // Asks for the panel's types and not for those of `client`, so a remote program gets the same
    // snapshot as the panel. No source at all is caught here, before TypesFor is asked.
    const cSet<eMeasType> types =
        source == eChanId::none ? cSet<eMeasType>{} : SnapshotTypes() & TypesFor(source, eMeasClient::panel);
    if (types.IsEmpty())  // the external input has none either
        return hooks::showMessage({.id = eMessage::chooseSource, .type = MessageType::panelStays});
    // The old snapshot goes before the analyzer gets the new setup. Its results are kept by type,
    // so one that the new source can't measure would otherwise stay among the new ones.
    HaltSigPath();
    Analyzer().RequestAnalysis();
    MeasAnalyzerResults().ClearSnapshot();
    Analyzer().SetAllMeasSetup({source, types});
}

// Leaving zoom mode takes the zoom window away; the other windows stay allowed in both cases.
void AdjMeasWindow(cCtrl&) {
    measWindow.AllowAll();
    if (!zoomMode) measWindow.Forbid(eMeasWindow::zoom);
}

// Halts the signal path before the analyzer's setup is touched, as the other handlers here do that
// change it directly.
void EffMeasWindow(cCtrl&) {
    HaltSigPath();
    Analyzer().RequestAnalysis();
    Analyzer().SetMeasWindow(measWindow);
}

void EffResetMeasStats(cCtrl&) {
    ResetMeasStatistics();
}

// One more sample from a record that was counted already.
void EffIncrementMeasStats(cCtrl&) {
    HaltSigPath();
    Analyzer().RequestAnalysis();
    RunState().Set(eRunFlag::statisticsIncrement);
}

// Values gathered under the old length are dropped first, so the new window starts empty.
void EffStatisticsLength(cCtrl&) {
    ResetMeasStatistics();
    // A length above cMeasHistory::kLength is passed on as kLength. The casts to int give std::min
    // two arguments of one type, and since the setting's lowest value is 2, the result can't wrap
    // when it becomes unsigned.
    Analyzer().SetStatisticsWindow(std::uint32_t(std::min(int(statisticsLength), int(cMeasHistory::kLength))));
}

}  // namespace

// Use one at a time: the destructor goes back to the panel and not to the client from before, so
// an inner object would end the effect of an outer one. No control is marked here, unlike at the
// end.
cByRemoteProgram::cByRemoteProgram() {
    client = eMeasClient::remote;
}

// The client changes first and nextMeasAlg is marked second, so that the list is worked out again
// for the panel. A type that only remote programs may ask for is then no longer on it.
cByRemoteProgram::~cByRemoteProgram() {
    client = eMeasClient::panel;
    nextMeasAlg.Mark();
}

// clang-format off
cEnumCtrl<eMeasMode> measMode({
    .group = Group::meas, .index = 0, .name = "measMode", .label = "Meas Mode", .dependsOn = {&measEnable},
    .adjustLimits = AdjMeasMode, .onChange = EffMeasMode,
});
// The dependencies are settings that decide which sources exist or are displayed, the two things
// that AdjNextMeasSrc1 asks for.
cEnumCtrl<eChanId> nextMeasSrc1({
    .group = Group::meas, .index = 1, .name = "nextMeasSrc1", .label = "Next Meas Source 1", .initial = eChanId::ch1,
    .mayBeEmpty = true,
    .dependsOn = {&chanOn, &digitalYScale, {&funcOn, 0}, &wfmMemMasterState, &wfmMemState},
    .adjustLimits = AdjNextMeasSrc1,
});
// Beyond the dependencies of source 1 it needs source 1 itself and the type, since its allowed set
// is worked out from both.
cEnumCtrl<eChanId> nextMeasSrc2({
    .group = Group::meas, .index = 2, .name = "nextMeasSrc2", .label = "Next Meas Source 2", .initial = eChanId::ch2,
    .mayBeEmpty = true,
    .dependsOn = {&chanOn, &digitalYScale, {&funcOn, 0}, &wfmMemMasterState, &wfmMemState, {&funcOp, 0}, &nextMeasAlg,
                  &nextMeasSrc1, &tesselProbeA1Src, &tesselProbeA2Src, &tesselProbeB1Src, &tesselProbeB2Src},
    .adjustLimits = AdjNextMeasSrc2,
});
cEnumCtrl<eMeasType> nextMeasAlg({
    .group = Group::meas, .index = 3, .name = "nextMeasAlg", .label = "Next Meas Algorithm",
    .initial = eMeasType::frequency, .mayBeEmpty = true,
    .dependsOn = {&nextMeasSrc1, {&funcOp, 0}, &timeMode, &configTimeMode, &trigMode, &measEnable, &pwrState,
                  &tesselProbeA1Src, &tesselProbeB1Src},
    .adjustLimits = AdjNextMeasAlg,
});
// Depends on nextMeasAlg because a change to or from delay is what frees or freezes the slope.
cEnumCtrl<eSlope> nextMeasSrc1Slope({
    .group = Group::meas, .index = 19, .name = "nextMeasSrc1Slope", .label = "Next Meas Source 1 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive}, .dependsOn = {&nextMeasAlg},
    .adjustLimits = AdjNextMeasSlope,
});
cEnumCtrl<eSlope> nextMeasSrc2Slope({
    .group = Group::meas, .index = 20, .name = "nextMeasSrc2Slope", .label = "Next Meas Source 2 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive}, .dependsOn = {&nextMeasAlg},
    .adjustLimits = AdjNextMeasSlope,
});
cUi32Ctrl nextMeasSrc1Count({
    .group = Group::meas, .index = 21, .name = "nextMeasSrc1Count", .label = "Next Meas Src 1 Count",
    .limits = {0, 1000, 1}, .digits = 4,
});
cUi32Ctrl nextMeasSrc2Count({
    .group = Group::meas, .index = 22, .name = "nextMeasSrc2Count", .label = "Next Meas Src 2 Count",
    .limits = {0, 1000, 1}, .digits = 4,
});
cMntCtrl newMeas({
    .group = Group::meas, .index = 24, .name = "newMeas", .label = "New Meas",
    .onChange = EffNewMeas,
});
// Its dependencies include the types of the four slots and the settings that decide which sources
// can be measured, so the installed measurements are looked at again when these move.
cMntCtrl installMeas({
    .group = Group::meas, .index = 15, .name = "installMeas", .label = "Install Meas",
    .dependsOn = {&measMode, &newMeas, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &timeMode, &trigMode,
                  &trigCoup, &wfmMemMasterState, &wfmMemState, &meas1Alg, &meas2Alg, &meas3Alg, &meas4Alg},
    .onChange = EffInstallMeas,
});
cMntCtrl defaultQuickMeas({
    .group = Group::meas, .index = 23, .name = "defaultQuickMeas", .label = "Default Quick Meas",
    .onChange = EffDefaultQuickMeas,
});
// A recall doesn't measure; it drops the snapshot, whose results belong to the settings from
// before.
cMntCtrl measAll({
    .group = Group::meas, .index = 58, .name = "measAll", .label = "Meas All",
    .recall = [](cCtrl&) { MeasAnalyzerResults().ClearSnapshot(); },
    .onChange = EffMeasAll,
});
cMntCtrl clearMeas({
    .group = Group::meas, .index = 16, .name = "clearMeas", .label = "Clear Meas",
    .onChange = EffClearMeas,
});
// The four single clears share one handler, so the control that it is handed is what tells them
// apart.
cMntCtrl clearMeas1({
    .group = Group::meas, .index = 52, .name = "clearMeas1", .label = "Clear Meas 1",
    .onChange = EffClearMeasN,
});
cMntCtrl clearMeas2({
    .group = Group::meas, .index = 53, .name = "clearMeas2", .label = "Clear Meas 2",
    .onChange = EffClearMeasN,
});
cMntCtrl clearMeas3({
    .group = Group::meas, .index = 54, .name = "clearMeas3", .label = "Clear Meas 3",
    .onChange = EffClearMeasN,
});
cMntCtrl clearMeas4({
    .group = Group::meas, .index = 55, .name = "clearMeas4", .label = "Clear Meas 4",
    .onChange = EffClearMeasN,
});
// On is the one allowed value, so this can't be switched off.
cEnumCtrl<eState> showMeas({
    .group = Group::meas, .index = 17, .name = "showMeas", .label = "Show Meas",
    .initial = eState::on, .allowed = {eState::on},
});
// zoomMode is a dependency so that a zoom window is given up when zoom mode ends.
cEnumCtrl<eMeasWindow> measWindow({
    .group = Group::meas, .index = 59, .name = "measWindow", .label = "Meas Window",
    .initial = eMeasWindow::automatic, .dependsOn = {&zoomMode},
    .adjustLimits = AdjMeasWindow, .onChange = EffMeasWindow,
});

cMntCtrl resetMeasStats({
    .group = Group::meas, .index = 56, .name = "resetMeasStats", .label = "Reset Meas Statistics",
    .onChange = EffResetMeasStats,
});
cMntCtrl incrementMeasStats({
    .group = Group::meas, .index = 57, .name = "incrementMeasStats", .label = "Increment Meas Statistics",
    .onChange = EffIncrementMeasStats,
});
// Has no handler: switching it leaves the gathered statistics as they are, unlike a change of
// statisticsLength.
cEnumCtrl<eState> relativeStdDev({
    .group = Group::meas, .index = 60, .name = "relativeStdDev", .label = "Relative Standard Deviation",
});
// Each change restarts the statistics, also one between two lengths that both exceed the
// analyzer's history.
cI32Ctrl statisticsLength({  // 2001: of all values
    .group = Group::meas, .index = 61, .name = "statisticsLength", .label = "Statistics Length",
    .initial = 2001, .limits = {2, 2001, 1}, .digits = 4,
    .onChange = EffStatisticsLength,
});
// clang-format on

}  // namespace orvista::ctrl
