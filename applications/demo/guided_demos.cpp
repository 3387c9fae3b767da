#include "applications/demo/guided_demos.h"

#include "applications/demo/demo_setups.h"
#include "controls/engine.h"
#include "controls/setting_list.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/timer.h"
#include "settings/demo/demo_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

void StepGenerator();
Os::cTimer stepTimer("wavegenTimer", std::chrono::seconds(2), StepGenerator);

void Show(const char* settings, eMessage message) {
    SetByText(settings);
    ResolveCtrlSys();
    TellDemonstration(message);
}

// --- How often a rare event is seen

void ShowRate(eDemoUpdateRate rate, eMessage message) {
    demoUpdateRate.Set(rate);
    ResolveCtrlSys();
    TellDemonstration(message);
}

bool ShowLowerRate() {
    switch (demoUpdateRate) {
        case eDemoUpdateRate::full:
            return ShowRate(eDemoUpdateRate::rate5000, eMessage::demoRate5000), true;
        case eDemoUpdateRate::rate5000:
            return ShowRate(eDemoUpdateRate::rate500, eMessage::demoRate500), true;
        default:
            return ShowRate(eDemoUpdateRate::full, eMessage::demoRateEnds), false;
    }
}

// --- Bursts, first with their pauses, then without them

constexpr const char* burstLevels = "chan1Scale=0.6 chan1Offset=0.8 chan1TrigLevel=0.8 traceInten=100 ";

void StoreBursts() {
    const bool isEntryModel = PlatformProfile().platform == ePlatform::braskEntry;
    PlayDemoSignal(eDemoSig::rfBurst);
    SetByText(burstLevels);
    SetByText(isEntryModel ? "wantedSegments=250" : "wantedSegments=1000");
    Show("mainScale=2e-7 mainDelay=1e-7 segmentedState=on", eMessage::demoSegments);
}

// --- The wave generator's signals go on by themselves

void StepGenerator() {
    if (wavegenEzDemoActive && menu == eMenuId::demoSteps) return hooks::postControl(demoSetupWgenNext, {});
    stepTimer.Stop();
}

}  // namespace

bool BeginGuidedDemo(eGuidedDemo demo) {
    switch (demo) {
        case eGuidedDemo::updateRate:
            PlayDemoSignal(eDemoSig::updateRate);
            Show(
                "chan1Scale=0.5 chan1Offset=1 chan1TrigLevel=0.831 mainScale=5e-8 traceInten=100 "
                "demoWfmGlitchRate=10000",
                eMessage::demoRateMost);
            return true;
        case eGuidedDemo::mixedSignals:
            demoSetupMso.Set();
            Show("", eMessage::demoMixedSignals);
            return false;
        case eGuidedDemo::serialBus:
            demoSetupI2c.Set();
            Show("", eMessage::demoI2c);
            return false;
        case eGuidedDemo::segments:
            PlayDemoSignal(eDemoSig::rfBurst);
            SetByText(burstLevels);
            Show("mainScale=0.0005 mainDelay=0.002", eMessage::demoBursts);
            return true;
        case eGuidedDemo::mask:
            demoSetupMask.Set();
            return false;
        case eGuidedDemo::generator:
            demoSetupWgenStart.Set();
            Show("", eMessage::demoGenerator);
            stepTimer.Start();
            return true;
    }
    return false;
}

bool NextGuidedStep() {
    if (wavegenEzDemoActive) return demoSetupWgenNext.Set(), true;
    if (demoSignal == eDemoSig::updateRate) return ShowLowerRate();
    if (demoSignal == eDemoSig::rfBurst) StoreBursts();
    return false;
}

void EndGuidedDemo() {
    demoUpdateRate.SetToDefault();
    if (wavegenEzDemoActive) demoSetupWgenStop.Set();
}

}  // namespace orvista::ctrl
