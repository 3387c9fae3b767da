// The autoscale key and its undo: prepares the settings, has the inputs searched, and shows what was found.
#include "applications/autoscale/autoscale_action.h"

#include "applications/autoscale/sequence.h"
#include "controls/engine.h"
#include "hardware/acquisition/hardware_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/system/loan.h"
#include "settings/system/system_controls.h"
#include "settings/system/undo_setup.h"
#include "settings/timebase/horizontal_scale.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// How the last autoscale ended. EffAutoscale resets it first, so a refused or aborted run doesn't
// leave an earlier success behind.
bool hasFound = false;

// Reads what is displayed now, so it has to run before PrepareSettings switches channels on and
// buses off.
tAutoscaleRequest MakeRequest() {
    constexpr cSourceSet searched = kAnalogSources | kDigitalBits;
    const cSourceSet displayed = SignalSources().displayed.Get();
    tAutoscaleRequest request{
        .sources = displayed & searched,
        .families = {digitalPod0LogicFamily, digitalPod1LogicFamily},
        .fastDebug = bool(autoscaleFastDebugMode),
        .mainScale = mainScale,
    };
    // Only analog channels and digital bits count here. In custom mode with nothing but a serial
    // bus on the screen, sources is empty, and all installed inputs are searched, with the
    // external one.
    request.onlyDisplayed = autoscaleMode == eAutoscaleMode::custom && !autoscaleChan && !request.sources.IsEmpty();
    if (request.onlyDisplayed)
        request.busRows = (displayed & (kDigitalBuses | kSerialSources)).Count();
    else
        request.sources = (SignalSources().installed.Get() & searched) | cSourceSet{eChanId::ext};
    return request;
}

// Nothing that changes, hides or computes with signals; all channels are watched.
void PrepareSettings(bool keepCoupling) {
    persistMode.Set(ePersistMode::off);
    segmentedState.Set(eSegmentedMode::off);
    maskTestState.Set(eState::off);
    pwrState.Set(eState::off);
    for (const eChanId bus : SignalSources().installed.Get() & kSerialSources) SetSourceOn(bus, false);
    dvmsState.Set(eState::off);
    funcOn[0].Set(eState::off);
    // Quick measurements are the one mode that stays on.
    if (measMode != eMeasMode::quickMeasure) measMode.Set(eMeasMode::off);
    // Where the cursors were may lie beside the new screen. They get new places when they appear.
    for (cF64Ctrl* const position : {&marker1X, &marker2X, &marker1Y, &marker2Y}) position->Set(0);
    runMode.Set(eRunMode::running);
    timeMode.Set(eTimeMode::normal);
    zoomMode.Set(eState::off);
    SetAcqMode(eAcqMode::normal, true);
    for (const eChanId channel : SignalSources().installed.Get() & kAnalogSources) {
        const int unit = IndexInKind(channel);
        chanBwLimit[unit].Set(eBwLimit::off, quiet);  // some probes need it
        if (!keepCoupling) chanCoupling[unit].Set(eCoupling::dc);
        chanInvert[unit].Set(eState::off);
        // Also those that were off before; ShowFound later switches off the ones where nothing was
        // found.
        chanOn[unit].Set(eState::on);
    }
    // Needed before the trigger is set up below: resolved later, the end of an inversion could
    // turn the positive slope that is set there.
    ResolveCtrlSys();  // a channel that isn't inverted any more turns the trigger's slope
    trigMode.Set(eTrigMode::edge);
    edgeSrc.Set(eChanId::ch1);
    edgeSlope.Set(eSlope::positive);
    trigCoup.Set(eCoupling::dc);
    trigHfRej.Set(eBwLimit::off);
    trigNRej.Set(eNRejLimit::off);
    ResolveAndApply();
}

// The logic families are taken over even if no bit is to be shown; size and positions matter only
// when there are bits.
void ShowDigital(const tAutoscaleResult& found) {
    const cSourceSet bits = found.sources & kDigitalBits;
    muxKnobMode.Set(bits.IsEmpty() ? eMuxKnobMode::off : eMuxKnobMode::digital);
    for (const int pod : {0, 1}) {
        if (!found.pods[pod]) continue;
        GetDigitalPodCtrls(pod).logicFamily.Set(found.pods[pod]->family);
        // The other families bring their own threshold, so the level that was found is used for
        // the user family alone.
        if (found.pods[pod]->family == eLogicFamily::user)
            GetDigitalPodCtrls(pod).userLevel.Set(found.pods[pod]->threshold);
    }
    if (bits.IsEmpty()) return;
    digitalTraceSize.Set(found.digitalSize);
    ResolveCtrlSys();  // buses at the bottom limit the positions
    // The bits are stacked without gaps from the lowest position allowed. If that is 0 and bits 2,
    // 5 and 7 were found, they get 0, 1 and 2.
    int position = int(digitalBitPosition.GetLimits().min);
    for (const eChanId bit : bits) SetDigitalBitPosition(bit, position++, true);
}

// What was found at the connector, as the probe's tip has it.
void ShowChannel(eChanId channel, const tTracePlace& place, double trigLevel) {
    // The scale always takes the probe's factor, offset and trigger level only where the front end
    // counts its offset at the tip. With a factor of 10, a scale of 0.1 gives 8 * 0.1 * 10 = 8; an
    // offset of 0.2 becomes 2 at the tip and otherwise stays 0.2.
    const double factor = chanProbeAtten[IndexInKind(channel)];
    const double offsetFactor = ChanFrontEnd(channel).mOffsetAtTip ? factor : 1;
    SetChanScaleOffset(channel, 8 * place.scale * factor, place.offset * offsetFactor);
    SetSourceTrigLevel(channel, trigLevel * offsetFactor);
}

// Expects the real probe factors to be back, as Search leaves them, because the values found are
// multiplied by them.
void ShowFound(const tAutoscaleResult& found, const cSourceSet& alsoShown) {
    // Goes through all installed sources, so that whatever is neither found nor in alsoShown is
    // switched off, including the channels that PrepareSettings had switched on.
    for (const eChanId source : SignalSources().installed.Get())
        SetSourceOn(source, (found.sources | alsoShown).IsMember(source));
    for (const eChanId channel : found.sources& kAnalogSources)
        ShowChannel(channel, found.channels[IndexInKind(channel)], found.trigLevels[IndexInKind(channel)]);
    // Empty when there is no level for the external input; its setting then stays as it is.
    if (found.externalLevel) SetSourceTrigLevel(eChanId::ext, *found.externalLevel * chanExtProbeAtten);
    edgeSrc.Set(found.trigSource);
    mainScale.Set(found.mainScale);
    mainDelay.SetToDefault();
    ShowDigital(found);
    // The search has moved the hardware of all inputs, also where the settings stay as they were.
    MarkCtrlList({&chanOffset, &chanYScale, &chanTrigLevel, &chanTrigScale, &chanExtTrigScale, &digitalPod0Level,
                  &digitalPod1Level});
}

// Changes the settings and leaves them changed, whatever the end: the caller either shows what was
// found or recalls the setup saved here.
eAutoscaleEnd Search(const tAutoscaleRequest& request, tAutoscaleResult& found) {
    const cAbortable abortable = AutoscaleMayAbort();
    HaltSigPath();
    // Saved before the probes' factors are overridden and the settings prepared, so that a failed
    // run and a later undo both bring back the setup as it was before the key.
    SaveUndoSetup();
    const tProbeAttens probes = SaveAndOverrideProbeAttens();
    PrepareSettings(request.fastDebug);
    // The block limits the suspension of the periodic calibration to the search itself; it ends
    // before the probes' factors are restored.
    const eAutoscaleEnd end = [&] {
        const cSuspendPeriodicCal suspended;
        return ExecuteAutoscale(request, found);
    }();
    RestoreProbeAttens(probes);
    return end;
}

void EffAutoscale(cCtrl&) {
    const cLockFrontPanel lock(true, eLockAction::runStopAborts);
    hasFound = false;
    // Asked before anything is changed, so a refusal needs no recall.
    if (const eMessage refusal = WhyNoAutoscale(); refusal != eMessage::none) return hooks::showMessage({refusal});
    if (!autoscale.Is(byPartner)) GiveBack();  // else the borrower himself looks for signals
    const tAutoscaleRequest request = MakeRequest();
    // Buses aren't searched, and PrepareSettings switches the serial ones off. They are remembered
    // here for ShowFound to show again, but only if the search is limited to what is displayed.
    const cSourceSet buses =
        request.onlyDisplayed ? SignalSources().displayed.Get() & (kDigitalBuses | kSerialSources) : cSourceSet{};
    // PrepareSettings overwrites both the acquisition mode and the voltmeter's state, so they are
    // read before Search.
    const eAcqMode acqModeBefore = acqMode;
    const eState voltmeterBefore = dvmsState;

    tAutoscaleResult found;
    const eAutoscaleEnd end = Search(request, found);
    hasFound = end == eAutoscaleEnd::found;
    // Every end but a success brings the old setup back. A message comes only when nothing was
    // found; other ends, such as an abort, pass without one.
    if (!hasFound) {
        RecallUndoSetup(true);
        if (end == eAutoscaleEnd::nothingFound) hooks::showMessage({eMessage::noSignalFound});
        return;
    }
    ResolveCtrlSys();
    ShowFound(found, buses);
    // With autoscaleAcq on, the normal mode from PrepareSettings stays. The voltmeter gets its
    // state back in either case.
    if (!autoscaleAcq) acqMode.Set(acqModeBefore);
    dvmsState.Set(voltmeterBefore);
    // Offered only after a success, since a failed run has already recalled the saved setup.
    OfferUndo(undoAutoscale);
}

// Recalls the setup that Search saved, with the signal path halted as it was for saving. The offer
// is withdrawn at the end, so a second undo does nothing.
void EffUndoAutoscale(cCtrl&) {
    if (!IsUndoAvailable(undoAutoscale)) return;
    const cLockFrontPanel lock;
    HaltSigPath();
    RecallUndoSetup();
    ClearUndoAvailable();
}

}  // namespace

// The first reason that applies is returned: with autoscale disabled and the calibration missing,
// the message is autoscaleOff. A loan lifts the refusal for demonstration signals, but not the
// other two.
eMessage WhyNoAutoscale() {
    // These signals take the instrument's own outputs, or settings that autoscale would change. Those of a
    // demonstration end with it.
    const bool fixedDemo = demoSignal == eDemoSig::mso || demoSignal == eDemoSig::i2s ||
                           (demoSignal == eDemoSig::spi && PlatformProfile().platform != ePlatform::braskEntry);
    if (autoscaleMode == eAutoscaleMode::disabled) return eMessage::autoscaleOff;
    if (wavegenMode == eWgMode::demo && fixedDemo && !IsLent()) return eMessage::demoSignalRuns;
    return GetCalStatus() == eCalStatus::calibrated ? eMessage::none : eMessage::notCalibrated;
}

// False until a first run has succeeded. An undo doesn't change it.
bool LastAutoscaleOk() {
    return hasFound;
}

// clang-format off
cMntCtrl autoscale({
    .group = Group::sys, .index = 15, .name = "autoscale", .label = "Autoscale",
    .onlyWhenSet = true, .onChange = EffAutoscale,
});
cMntCtrl undoAutoscale({
    .group = Group::sys, .index = 16, .name = "undoAutoscale", .label = "Undo Autoscale",
    .onlyWhenSet = true, .onChange = EffUndoAutoscale,
});
// clang-format on

}  // namespace orvista::ctrl
