#include "applications/demo/guided_demos.h"

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "applications/demo/demo_setups.h"
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/timer.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

void StepGenerator();
Os::cTimer stepTimer("wavegenTimer", std::chrono::seconds(2), StepGenerator);

// --- What the user had before, which comes back

struct tBefore {
    std::string setup;
    std::vector<double> arbShape;
};
std::optional<tBefore> before;

// A demonstration that is still shown leaves the defaults, and a signal alone the user's own settings.
void Keep() {
    if (IsDemonstrationShown()) cCtrlEngineOperator::Get().RecallDefault(false);
    demoModeWarning.Set(eState::off);
    ResolveCtrlSys();
    before = {cCtrlEngineOperator::Get().SaveSetupToString(), ArbShape()};
}

// The default setup leaves the generator as it is, which isn't to be that of the demonstration.
void BringBack(const tBefore& kept, bool generatorAlone) {
    auto& engine = cCtrlEngineOperator::Get();
    if (generatorAlone)
        for (const cCtrlGrp* group : engine.Groups())
            engine.SetGroupOverride(group->row->id,
                                    group->row->id == Group::waveGen ? cCtrlGrp::takePart : cCtrlGrp::leaveOut);
    engine.RecallSetupFromString(kept.setup);
    if (ArbShape() != kept.arbShape) SetArbShape(kept.arbShape);
}

// --- How often a rare event is seen

const cSettingText rareGlitch(
    "chan1Scale=0.5 chan1Offset=1 chan1TrigLevel=0.831 mainScale=5e-8 traceInten=100 demoWfmGlitchRate=10000");

bool ShowRate(eDemoUpdateRate rate, eMessage message) {
    demoUpdateRate.Set(rate);
    ResolveCtrlSys();
    TellDemonstration(message);
    return true;
}

bool ShowLowerRate() {
    if (demoUpdateRate == eDemoUpdateRate::full) return ShowRate(eDemoUpdateRate::rate5000, eMessage::demoRate5000);
    if (demoUpdateRate == eDemoUpdateRate::rate5000) return ShowRate(eDemoUpdateRate::rate500, eMessage::demoRate500);
    return false;
}

// --- Bursts, first with their pauses, then without them

const std::string burstLevels = "chan1Scale=0.6 chan1Offset=0.8 chan1TrigLevel=0.8 traceInten=100 ";
const cSettingText bursts(burstLevels + "mainScale=0.0005 mainDelay=0.002");
const cSettingText storedBursts(burstLevels + "mainScale=2e-7 mainDelay=1e-7 segmentedState=on");

// They are looked at in the menu for them, and stay until a default setup.
void StoreBursts() {
    before.reset();
    PlayDemoSignal(eDemoSig::rfBurst);
    wantedSegments.Set(PlatformProfile().platform == ePlatform::braskEntry ? 250 : 1000);
    SetUpDemonstration({storedBursts});
    TellDemonstration(eMessage::demoSegments);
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
            Keep();
            PlayDemoSignal(eDemoSig::updateRate);
            SetUpDemonstration({rareGlitch});
            TellDemonstration(eMessage::demoRateMost);
            return true;
        case eGuidedDemo::mixedSignals:
            demoSetupMso.Set();
            ResolveCtrlSys();
            TellDemonstration(eMessage::demoMixedSignals);
            return false;
        case eGuidedDemo::serialBus:
            demoSetupI2c.Set();
            ResolveCtrlSys();
            TellDemonstration(eMessage::demoI2c);
            return false;
        case eGuidedDemo::segments:
            Keep();
            PlayDemoSignal(eDemoSig::rfBurst);
            SetUpDemonstration({bursts});
            TellDemonstration(eMessage::demoBursts);
            return true;
        case eGuidedDemo::mask:
            demoSetupMask.Set();
            return false;
        case eGuidedDemo::generator:
            Keep();
            demoSetupWgenStart.Set();
            ResolveCtrlSys();
            TellDemonstration(eMessage::demoGenerator);
            stepTimer.Start();
            return true;
    }
    return false;
}

bool NextGuidedStep() {
    if (wavegenEzDemoActive) return demoSetupWgenNext.Set();
    if (demoSignal == eDemoSig::updateRate) return ShowLowerRate();
    if (demoSignal == eDemoSig::rfBurst) StoreBursts();
    return false;
}

void EndGuidedDemo() {
    if (!before) return;
    const tBefore kept = *std::exchange(before, std::nullopt);
    const bool isEnded = !demoModeWarning;  // by the defaults or another setup
    const bool wasSlow = demoUpdateRate.Requested() != eDemoUpdateRate::full;
    if (isEnded && !IsGeneratorAsShown()) return;
    demoSetupWgenStop.Set();
    ResolveCtrlSys();
    BringBack(kept, isEnded);
    if (wasSlow) hooks::showMessage({eMessage::demoRateEnds});
}

}  // namespace orvista::ctrl
