/*
 * Puts the instrument into a known state for a power analysis and fits the picture to its signals.
 * PrepareScope sets the basics, after which the steps find the signals, scale them and choose the
 * time base from measurements on fresh acquisitions. Settings are requested with Put and take
 * effect together at ResolveCtrlSys, which is called in between wherever a later setting depends
 * on an earlier one. Steps that can fail return false, and the user has been told why by then.
 */
#include "applications/power/auto_setup.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "applications/autoscale/autoscale_action.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

void PrepareScope() {
    Put(timeMode, eTimeMode::normal);
    Put(zoomMode, eState::off);
    Put(timeRef, eTimeRef::center);
    // Sources that are not in use are empty and have no channel to set up.
    for (const auto* source : {&pwrVoltSrc1, &pwrVoltSrc2, &pwrCurrSrc1, &pwrCurrSrc2}) {
        if (source->IsEmpty()) continue;
        Put(chanCoupling[IndexInKind(source->Get())], eCoupling::dc);
        Put(chanBwLimit[IndexInKind(source->Get())], eBwLimit::off);
    }
    Put(acqMode, eAcqMode::normal);
    Put(segmentedState, eSegmentedMode::off);
    Put(persistMode, ePersistMode::off);
    Put(trigMode, eTrigMode::edge);
    Put(trigCoup, eCoupling::dc);
    Put(edgeSrc, pwrVoltSrc1.Get());
    Put(edgeSlope, eSlope::negative);
    Put(trigSweepMode, eTrigSweepMode::automatic);
    trigHoldoff.SetToDefault();
    clearMeas.Set(quiet);
    Put(measWindow, eMeasWindow::automatic);
    Put(markerMode, eMarkerMode::off);
    Put(maskTestState, eState::off);
    Put(serialDecodeMasterState, eState::off);
    Put(digitalState, eState::off);
    Put(wfmMemMasterState, eState::off);
    Put(searchState, eState::off);
    Put(funcOn[0], eState::off);
    for (const int function : {0, 1}) funcOp[function].SetToDefault();
    // Requested last, then resolved together with all of the above.
    Put(runMode, eRunMode::running);
    ResolveCtrlSys();
}

// Goes through the installed analog channels only, so a channel that is named but not installed is
// passed over.
void ShowOnly(std::initializer_list<eChanId> channels) {
    const cSourceSet shown(channels);
    for (const eChanId channel : SignalSources().installed.Get() & kAnalogSources)
        SetSourceOn(channel, shown.IsMember(channel));
    ResolveCtrlSys();
}

void SetThresholdDefaults(eChanId source) {
    Put(measDefThresholdSrc, source);
    // The source has to be in force first, because type and levels are then set for the source
    // chosen.
    ResolveCtrlSys();
    Put(measDefThresholdType, eThresholdDef::percent);
    for (cF64Ctrl* level : {&measDefThresholdPercentTop, &measDefThresholdPercentMid, &measDefThresholdPercentBot})
        level->SetToDefault();
    ResolveCtrlSys();
}

namespace {

// How often labels had been set when an analysis switched them on: whoever has set them since then wants them so.
std::optional<unsigned> ownLabels;

// False while ownLabels is empty, since an empty optional equals no number. If the count was 4
// when the analysis switched labels on and the user sets them again, it is 5 and they are the
// user's.
bool AreLabelsOurs() {
    return ownLabels == labels.TimesSet();
}

}  // namespace

void ShowLabels(std::initializer_list<tLabel> texts) {
    for (const auto& [source, text] : texts) SetSourceLabel(source, text);
    // Labels that are on already are not claimed, so HideOwnLabels will leave them on.
    if (labels) return;
    Put(labels, eState::on);
    ownLabels = labels.TimesSet();
}

void HideOwnLabels() {
    if (AreLabelsOurs()) Put(labels, eState::off);
    ForgetOwnLabels();
}

void ForgetOwnLabels() {
    ownLabels.reset();
}

void ShowPowerMenu() {
    if (demoModeWarning && appDemo == eAppDemo::power) return;
    Put(analyzeFeature, eAnalyzeFeature::power);
    Put(menu, eMenuId::analyze);
}

// --- Steps

bool HasOwnChannels() {
    if (pwrVoltSrc1 == pwrCurrSrc1) return Fail(eMessage::sameVoltageAndCurrentSource);
    return (IsSourceOn(pwrVoltSrc1) && IsSourceOn(pwrCurrSrc1)) || Fail(eMessage::noAcquisition);
}

bool FindSignals(std::initializer_list<eChanId> channels) {
    ShowOnly(channels);
    // Copies of the values, taken before autoscale changes these settings. They are put back
    // whether or not it succeeds.
    const eAutoscaleMode modeBefore = autoscaleMode;
    const eState allBefore = autoscaleChan, powerBefore = pwrState;
    const bool wereLabelsOurs = AreLabelsOurs();
    Put(autoscaleMode, eAutoscaleMode::custom);
    Put(autoscaleChan, eState::off);
    ResolveCtrlSys();
    autoscale.Set(byPartner);
    ResolveCtrlSys();
    if (wereLabelsOurs) ownLabels = labels.TimesSet();  // a setup may have come back
    Put(autoscaleMode, modeBefore);
    Put(autoscaleChan, allBefore);
    Put(pwrState, powerBefore);
    Put(zoomMode, eState::off);  // autoscale asked for it as a user does, who would hear if it comes back
    // The first channel named becomes the trigger source, so the list must not be empty.
    Put(edgeSrc, *channels.begin());
    Put(mainScale, 2 * mainScale);  // it shows two periods, of which noise may hide an edge
    ResolveCtrlSys();
    return LastAutoscaleOk();  // it has told why not
}

// Measures, rescales and measures again until nothing is missing, five times at most. At 1 V per
// division, a signal from 0 to 1.4 V wants 0.2 V; as 1 is more than 3 * 0.2, the measurement was
// too coarse and another pass follows, which finds 0.2 V in place and succeeds. Optional channels
// are scaled as well but may be small; they still need a maximum and a minimum.
bool ScaleToScreen(std::initializer_list<eChanId> channels, std::initializer_list<eChanId> optional) {
    constexpr double divisions = 7, coarse = 3;
    constexpr double finest = 1. / 20;  // of the scale: smaller signals drown in the converter's steps, and are
    constexpr int attempts = 5;         // measured again
    eMessage missing = eMessage::none;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        if (!Capture()) return false;
        // Each pass judges all channels afresh; what remains after the last pass is the message
        // shown.
        missing = eMessage::none;
        for (const eChanId channel : cSourceSet(channels) | cSourceSet(optional)) {
            cF64Ctrl &scale = chanScale[IndexInKind(channel)], &offset = chanOffset[IndexInKind(channel)];
            const auto maximum = Measured({.type = eMeasType::maximum, .source1 = channel});
            const auto minimum = Measured({.type = eMeasType::minimum, .source1 = channel});
            if (!maximum || !minimum) {  // where each signal has its part of the screen, a large one may not fit
                missing = maximum ? eMessage::noMinimum : eMessage::noMaximum;
                Put(scale, 2 * scale);
                Put(offset, 0.0);
                continue;
            }
            // One pass refines the scale by a factor of 20 at most. A flat signal therefore stays
            // too coarse in each pass and ends as a missing amplitude.
            const double wanted = std::max((*maximum - *minimum) / divisions, scale * finest);
            if (scale > coarse * wanted && !cSourceSet(optional).IsMember(channel)) {
                const bool isCurrent = channel == pwrCurrSrc1 || channel == pwrCurrSrc2;
                missing = isCurrent ? eMessage::noCurrentAmplitude : eMessage::noVoltageAmplitude;
            }
            Put(chanVernier[IndexInKind(channel)], eState::on);
            Put(scale, wanted);
            // The trigger level goes to the middle along with the offset, so that it still meets
            // the signal after rescaling.
            for (cF64Ctrl* middle : {&offset, &chanTrigLevel[IndexInKind(channel)]})
                Put(*middle, (*maximum + *minimum) / 2);
        }
        if (missing == eMessage::none) return true;
    }
    return Fail(missing);
}

bool ScaleToAverage(std::initializer_list<eChanId> channels) {
    if (!Capture()) return false;
    for (const eChanId channel : channels) {
        const auto average = Measured({.type = eMeasType::averageScreen, .source1 = channel});
        if (!average) return Fail(eMessage::noAcquisition);
        Put(chanVernier[IndexInKind(channel)], eState::on);
        // An average of 5 V gives 1 V per division and an offset of 3 V: the signal lies two
        // divisions above the centre and zero three below it. Negative averages are mirrored.
        Put(chanScale[IndexInKind(channel)], std::abs(*average) * 0.2);
        Put(chanOffset[IndexInKind(channel)], *average * 0.6);
    }
    return true;
}

// Half a period is added so that the wanted number of cycles fits whole. Three cycles of 20 ms
// give 3.5 * 20 / 10 = 7 ms per division, which needs the vernier.
bool ShowCycles(eChanId source, double cycles) {
    if (!Capture()) return false;
    const auto period = Measured({.type = eMeasType::period, .source1 = source});
    if (!period) return Fail(eMessage::noPeriod);
    Put(timeVernier, eState::on);
    Put(mainScale, (cycles + 0.5) * *period / 10);
    return true;
}

// --- Functions and measurements

void SetUpFunction(int function, eFiltType op, eChanId source1, eChanId source2) {
    Put(funcOp[function], op);
    ResolveCtrlSys();  // the operator decides which sources there are
    Put(funcSrc1[function], source1);
    if (source2 != eChanId::none) Put(funcSrc2[function], source2);
    if (function == 0) {
        Put(funcOn[0], eState::on);
        funcPreset[0].Set(quiet);
    }
    ResolveCtrlSys();
}

// Stops at the first measurement that cannot be added. Those added before it remain, but mode and
// statistics are not switched then.
bool AddMeasurements(std::initializer_list<tMeasDefinition> measurements) {
    for (const tMeasDefinition& measurement : measurements)
        if (!AddMeasurement(measurement))
            return Fail(measEnable ? eMessage::noAcquisition : eMessage::quickMeasureNotAvailable);
    Put(measMode, eMeasMode::quickMeasure);
    Put(displayMeasStats, eState::on);
    ResolveCtrlSys();
    return true;
}

}  // namespace orvista::ctrl
