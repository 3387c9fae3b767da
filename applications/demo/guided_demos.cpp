/*
 * Starts a chosen demonstration and leads it on step by step. BeginGuidedDemo sets up the signal,
 * the settings and a message. NextGuidedStep keeps no step counter: it works out what follows from
 * the shared controls wavegenEzDemoActive, demoSignal and demoUpdateRate. The generator's
 * demonstration also moves on by a timer, which posts the next step until that demonstration or
 * its menu is left.
 */
#include "applications/demo/guided_demos.h"

#include <string>

#include "applications/demo/demo_setups.h"
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/timer.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

void StepGenerator();
// StepGenerator is declared ahead because the timer needs it here. It is also what stops the timer
// again.
Os::cTimer stepTimer("wavegenTimer", std::chrono::seconds(2), StepGenerator);

// --- How often a rare event is seen

const cSettingText rareGlitch(
    "chan1Scale=0.5 chan1Offset=1 chan1TrigLevel=0.831 mainScale=5e-8 traceInten=100 demoWfmGlitchRate=10000");

bool ShowRate(eDemoUpdateRate rate, eMessage message) {
    demoUpdateRate.Set(rate);
    ResolveCtrlSys();
    TellDemonstration(message);
    return true;
}

// The rate that is set now tells which step comes next: full leads to rate5000, that to rate500,
// and from there false reports the end.
bool ShowLowerRate() {
    if (demoUpdateRate == eDemoUpdateRate::full) return ShowRate(eDemoUpdateRate::rate5000, eMessage::demoRate5000);
    if (demoUpdateRate == eDemoUpdateRate::rate5000) return ShowRate(eDemoUpdateRate::rate500, eMessage::demoRate500);
    return false;
}

// --- Bursts, first with their pauses, then without them

const std::string burstLevels = "chan1Scale=0.6 chan1Offset=0.8 chan1TrigLevel=0.8 traceInten=100 ";
// burstLevels has to stay above these two, since objects of one file are initialised in the order
// of their definitions.
const cSettingText bursts(burstLevels + "mainScale=0.0005 mainDelay=0.002");
const cSettingText storedBursts(burstLevels + "mainScale=2e-7 mainDelay=1e-7 segmentedState=on");

// They are looked at in the menu for them.
bool StoreBursts() {
    PlayDemoSignal(eDemoSig::rfBurst);
    // The number of segments is set before storedBursts switches segmentedState on.
    wantedSegments.Set(PlatformProfile().platform == ePlatform::braskEntry ? 250 : 1000);
    SetUpDemonstration({storedBursts});
    ShowDemonstrationIn(eMenuId::segments);
    TellDemonstration(eMessage::demoSegments);
    return true;
}

// --- The wave generator's signals go on by themselves

void StepGenerator() {
    // Both conditions are looked at again on each tick, so leaving the menu ends the stepping at
    // the next one.
    if (wavegenEzDemoActive && menu == eMenuId::demoSteps) return hooks::postControl(demoSetupWgenNext, {});
    stepTimer.Stop();
}

}  // namespace

void BeginGuidedDemo(eGuidedDemo demo) {
    switch (demo) {
        case eGuidedDemo::updateRate:
            PlayDemoSignal(eDemoSig::updateRate);
            SetUpDemonstration({rareGlitch});
            ShowDemonstrationIn(eMenuId::demoSteps);
            return TellDemonstration(eMessage::demoRateMost);
        case eGuidedDemo::mixedSignals:
            demoSetupMso.Set();
            ResolveCtrlSys();
            return TellDemonstration(eMessage::demoMixedSignals);
        case eGuidedDemo::serialBus:
            demoSetupI2c.Set();
            ResolveCtrlSys();
            return TellDemonstration(eMessage::demoI2c);
        case eGuidedDemo::segments:
            PlayDemoSignal(eDemoSig::rfBurst);
            SetUpDemonstration({bursts});
            ShowDemonstrationIn(eMenuId::demoSteps);
            return TellDemonstration(eMessage::demoBursts);
        case eGuidedDemo::mask:
            return void(demoSetupMask.Set());
        case eGuidedDemo::generator:
            demoSetupWgenStart.Set();
            ResolveCtrlSys();
            ShowDemonstrationIn(eMenuId::demoSteps);
            stepTimer.Start();
            return TellDemonstration(eMessage::demoGenerator);
    }
}

bool NextGuidedStep() {
    // Asked first: while the generator's demonstration is active, demoSignal doesn't count.
    if (wavegenEzDemoActive) return demoSetupWgenNext.Set();
    if (demoSignal == eDemoSig::updateRate) return ShowLowerRate();
    if (demoSignal == eDemoSig::rfBurst) return StoreBursts();
    return false;
}

}  // namespace orvista::ctrl
