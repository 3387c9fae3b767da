// The wave generator's demonstration: its signals, step by step.
#include <cmath>
#include <numbers>
#include <vector>

#include "applications/demo/demo_setups.h"
#include "controls/engine.h"
#include "hardware/generator/arbitrary_waveform.h"
#include "runtime/platform_profile.h"
#include "settings/demo/demo_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// The common ground of the steps. It also sets what just one step changes, such as modulation,
// offset, edge and holdoff, so nothing is carried over from one step to the next. At 100 kHz and 5
// us a division a period takes two divisions.
const cSettingText start(
    "fgenSignal=sine fgenFrequency=100000 fgenAmplitude=5 fgenOffset=0 fgenPulseWidth=1e-6 fgenAddNoise=0 "
    "wgenModState=off chan1On=on chan1Scale=1.5 chan1Offset=0.85 chan1TrigLevel=1 chan2On=off mainScale=5e-6 "
    "mainDelay=0 trigMode=edge trigHoldoff=4e-8 edgeSlope=positive traceInten=50");

// What differs from a sine, in the order of eWgenAutoDemo.
const cSettingText steps[] = {
    "",
    "fgenSignal=square",
    "fgenSignal=ramp",
    "fgenSignal=pulse",
    "fgenSignal=dc",
    "fgenSignal=noise",
    "fgenSignal=sinc fgenOffset=-1.2",
    "fgenSignal=exprise",
    "fgenSignal=expfall",
    "fgenSignal=cardiac fgenOffset=-1.2",
    "fgenSignal=gaussianpulse fgenOffset=-1.2",
    "fgenSignal=arbitrary fgenFrequency=39000 edgeSlope=negative",
    "fgenFrequency=20000000 fgenAmplitude=2.2 chan1Scale=0.22 chan1Offset=0.05 chan1TrigLevel=0.2 mainScale=1e-5 "
    "mainDelay=1.4e-5 trigHoldoff=3.5e-5 wgenModState=on wgenModType=am wgenModSignal=sine wgenModAmFreq=20000 "
    "wgenModAmDepth=85 traceInten=45",
    "fgenAmplitude=4 chan1Scale=0.9 chan1Offset=0 chan1TrigLevel=0.8 wgenModState=on wgenModType=fm "
    "wgenModSignal=sine wgenModFmFreq=1000 wgenModFmDev=10000 traceInten=45",
};

// A swing that fades, as it is drawn in every textbook.
void LoadFadingSwing() {
    std::vector<double> points(5392);
    for (std::size_t i = 0; i < points.size(); ++i) {
        // Runs from 0 to just below 1, so the cosine makes eight turns while the envelope falls
        // from 1 to about 0.02. The first point is 1 and none goes beyond 1 either way, as
        // normalized points must be.
        const double x = static_cast<double>(i) / static_cast<double>(points.size());
        points[i] = std::exp(-4 * x) * std::cos(16 * std::numbers::pi * x);
    }
    ArbMgr().LoadNormalized(points);
}

void Show(const cSettingText& step) {
    // The order matters: the step overrides parts of the common start.
    start.Set();
    step.Set();
}

// The generator begins as from the factory. Language and preferences stay the user's.
void EffDemoSetupWgenStart(cCtrl&) {
    BeginDemonstration();
    fgenReset.Set(quiet);
    // The reset has to be finished before the settings below, or it could undo them.
    ResolveCtrlSys();
    // Back to the sine, which steps[0] shows; the next step is then the square.
    demoWgenAutoDemo.SetToDefault();
    demoModeWarning.Set(eState::on);
    transparentReadout.Set(eState::on);
    wavegenEzDemoActive.Set(eState::on);
    Show(steps[0]);
    // Turned on last, when the sine is set up, so that the output doesn't begin with something
    // else.
    wavegenMode.Set(eWgMode::generator);
}

void EffDemoSetupWgenNext(cCtrl&) {
    if (!wavegenEzDemoActive) return;  // it has ended since the step was due
    demoWgenAutoDemo.Step(1, true);
    // The new step must be in effect before it is compared and used as an index below.
    ResolveCtrlSys();
    // The points are loaded before Show selects the arbitrary signal, so that it has the right
    // shape at once.
    if (demoWgenAutoDemo == eWgenAutoDemo::arbitrary) LoadFadingSwing();
    // The position in `steps` is the value of eWgenAutoDemo; a new step needs its place in both.
    Show(steps[int(demoWgenAutoDemo.Get())]);
}

void EffDemoSetupWgenStop(cCtrl&) {
    wavegenMode.Set(eWgMode::off);
    fgenSignal.Set(eFgenSig::sine);
    // A step that is still to come finds this off and does nothing.
    wavegenEzDemoActive.Set(eState::off);
    demoModeWarning.Set(eState::off);
}

// The entry model has fewer shapes.
void IniDemoWgenAutoDemo(cCtrl&) {
    using enum eWgenAutoDemo;
    if (PlatformProfile().platform == ePlatform::braskEntry)
        for (int step = int(sinc); step <= int(arbitrary); ++step) demoWgenAutoDemo.Forbid(eWgenAutoDemo{step});
    demoWgenAutoDemo.OfferAllowed();
}

}  // namespace

// clang-format off
cEnumCtrl<eWgenAutoDemo> demoWgenAutoDemo({
    .group = Group::demo, .index = 8, .name = "demoWgenAutoDemo", .label = "Demo Wgen Auto Demo",
    .initial = eWgenAutoDemo::sine,
    .initialise = IniDemoWgenAutoDemo,
});
cEnumCtrl<eState> wavegenEzDemoActive({
    .group = Group::demo, .index = 9, .name = "wavegenEzDemoActive", .label = "Wavegen EZ Demo Active",
});
cMntCtrl demoSetupWgenStart({
    .group = Group::demo, .index = 28, .name = "demoSetupWgenStart", .label = "Demo Setup Wgen Start",
    .onlyWhenSet = true, .onChange = EffDemoSetupWgenStart,
});
// Each setting of it moves the demonstration on by one step, but only between start and stop.
cMntCtrl demoSetupWgenNext({
    .group = Group::demo, .index = 29, .name = "demoSetupWgenNext", .label = "Demo Setup Wgen Next",
    .onlyWhenSet = true, .onChange = EffDemoSetupWgenNext,
});
cMntCtrl demoSetupWgenStop({
    .group = Group::demo, .index = 30, .name = "demoSetupWgenStop", .label = "Demo Setup Wgen Stop",
    .onlyWhenSet = true, .onChange = EffDemoSetupWgenStop,
});
// clang-format on

}  // namespace orvista::ctrl
