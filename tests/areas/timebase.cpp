/*
 * Checks what the resolve makes of time base requests: the values themselves, their limits, the
 * windows handed to the drivers and the run mode. The controls are global, so each case first
 * calls RecallDefaults(), then sets values, and reads them only after ResolveChanges(). A value
 * out of range may be set; the resolve brings it within its limits.
 */
#include <doctest/doctest.h>

#include "hardware/acquisition/acquisition_setup.h"
#include "hardware/acquisition/horizontal_axis.h"
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/catalogue.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/timebase/run_control.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/engine.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// Refers to the global control itself, so the value and limits are read when the loop gets there,
// after the resolve.
struct tExpected {
    const cContCtrl& control;
    double value, min, max;
};

// A plain function pointer is enough, as the lambdas capture nothing and work on global controls.
struct tCase {
    const char* name;
    void (*set)();
    std::vector<tExpected> expected;
};

void RecallDefaults() {
    // The engine must have its catalogue before defaults can be recalled, and channel 1 is named
    // as needed before that recall.
    auto& engine = cCtrlEngineOperator::Get();
    engine.Start(Catalogue());
    SignalSources().needed.Set({eChanId::ch1});
    engine.RecallDefault(true);
}

}  // namespace

TEST_CASE("What the time base allows depends on time mode, run state, reference and memory") {
    // The default is 100 us a division, a screen of 1 ms. The earliest delay is the part of the
    // screen before the reference less the memory: 0.5 ms - 1.6 ms = -1.1 ms. Equal limits mean
    // that a control is fixed.
    const tCase cases[] = {
        // 4 million samples at 2.5 GSa/s hold 1.6 ms.
        {"running",
         [] {},
         {{mainDelay, 0, -1.1e-3, 1}, {mainRange, 1e-3, 1e-3, 1e-3}, {dlydScale, 500e-9, 500e-12, 50e-6}}},
        // 4 million at 125 kSa/s hold 32 s.
        {"slow, reference at the left",
         [] {
             // A screen is 20 s wide, and the left reference stands 2 s from its edge. The 32 s of
             // memory thus allow -30 s, where -1000 is cut off.
             mainScale.Set(2);
             timeRef.Set(eTimeRef::left);
             mainDelay.Set(-1000);
         },
         {{mainScale, 2, 500e-12, 50}, {mainDelay, -30, -30, 500}}},
        {"stopped: five screens before, a thousand after the trigger",
         [] {
             // A screen is 1 ms, so five of them before the trigger are -5 ms and a thousand after
             // it are 1 s.
             runMode.Set(eRunMode::stopped);
             mainDelay.Set(-1);
         },
         {{mainDelay, -5e-3, -5e-3, 1}}},
        {"roll: whole steps from 50 ms, the newest sample at the right edge",
         [] {
             // 0.123 s falls back to the step of 0.1 s. The screen is then 1 s wide, and the delay
             // is fixed at minus half of it.
             timeMode.Set(eTimeMode::roll);
             mainScale.Set(0.123);
         },
         {{mainScale, 0.1, 50e-3, 50}, {mainDelay, -0.5, -0.5, -0.5}, {dlydDelay, 0, 0, 0}}},
        {"XY: one scale", [] { timeMode.Set(eTimeMode::xy); }, {{mainScale, 100e-6, 100e-6, 100e-6}}},
        {"zoom stays within the main window",
         [] {
             // The main window reaches from -200 to 800 us. Zoom may take half of it, 50 us a
             // division, so its middle has to stay 250 us from both ends: 50 to 550 us.
             mainDelay.Set(300e-6);
             dlydScale.Set(80e-6);
             dlydDelay.Set(0);
         },
         {{dlydScale, 50e-6, 500e-12, 50e-6}, {dlydDelay, 50e-6, 50e-6, 550e-6}}},
        {"a faster main window moves zoom",
         [] {
             // A main window of 50 us allows zoom 2.5 us a division, which is 25 us wide. Its
             // middle can then move 12.5 us either way.
             dlydScale.Set(20e-6);
             mainScale.Set(5e-6);
         },
         {{dlydScale, 2.5e-6, 500e-12, 2.5e-6}, {dlydDelay, 0, -12.5e-6, 12.5e-6}}},
        {"a sweep that is shown keeps its time base",
         [] {
             gratType.Set(eGratType::logX);
             pwrSweepCompleted.Set(eState::on);
             runMode.Set(eRunMode::stopped);
             // The sweep has to be on the screen before the new scale and delay are asked for.
             // Without this resolve all would be judged together.
             ResolveChanges(false);
             mainScale.Set(1);
             mainDelay.Set(1);
         },
         {{mainScale, 100e-6, 100e-6, 100e-6}, {mainDelay, 0, 0, 0}}},
    };
    for (const tCase& each : cases) {
        CAPTURE(std::string(each.name));
        RecallDefaults();
        each.set();
        // Values and limits depend on each other, so they are compared only once all changes of
        // the case are resolved.
        ResolveChanges(false);
        for (const auto& [control, value, min, max] : each.expected) {
            CAPTURE(control.Name());
            CHECK(control.Number() == doctest::Approx(value));
            CHECK(control.GetLimits().min == doctest::Approx(min));
            CHECK(control.GetLimits().max == doctest::Approx(max));
        }
    }
}

TEST_CASE("The drivers know the windows after the same resolve") {
    RecallDefaults();
    // The main window is 200 us wide with the reference at 0.9 of it: 50 us - 180 us = -130 us.
    // Zoom is 20 us wide and stays centred on its delay of 10 us, in spite of the right reference.
    mainScale.Set(20e-6);
    mainDelay.Set(50e-6);
    timeRef.Set(eTimeRef::right);
    zoomMode.Set(eState::on);
    dlydScale.Set(2e-6);
    dlydDelay.Set(10e-6);
    ResolveChanges(false);
    CHECK(TimeDriver().Main().ScrLeft() == ToTicks(-130e-6));
    CHECK(TimeDriver().Main().ScrRight() == ToTicks(70e-6));
    CHECK(TimeDriver().Zoom().ScrLeft() == ToTicks(0));
    CHECK(TimeDriver().Zoom().ScrRight() == ToTicks(20e-6));
    CHECK(AcqSetup().IsZoomOn());

    // The first argument is the range of the whole screen: 1 ms gives 100 us a division. The call
    // also ends zoom, which was still on from above.
    setupTimebase(1e-3, 1e-6, eTimeRef::left);
    ResolveChanges(false);
    CHECK(mainScale == doctest::Approx(100e-6));
    CHECK(!zoomMode);
    CHECK(TimeDriver().Main().Reference() == 0.1);
}

TEST_CASE("Run modes") {
    // The mode before is resolved on its own, so that the second resolve sees a change from a
    // settled state.
    const auto after = [](eTimeMode mode, eRunMode before, eRunMode asked) {
        RecallDefaults();
        timeMode.Set(mode);
        runMode.Set(before);
        ResolveChanges(false);
        runMode.Set(asked);
        ResolveChanges(false);
        // The acquisition must have been told the mode that came out, not the one that was asked
        // for.
        CHECK(AcqSetup().RunMode() == runMode);
        return runMode.Get();
    };
    CHECK(after(eTimeMode::normal, eRunMode::running, eRunMode::single) == eRunMode::single);
    // Roll and XY don't keep single: roll stops and XY runs on instead.
    CHECK(after(eTimeMode::normal, eRunMode::single, eRunMode::deepStop) == eRunMode::stopped);
    CHECK(after(eTimeMode::roll, eRunMode::running, eRunMode::single) == eRunMode::stopped);
    CHECK(after(eTimeMode::xy, eRunMode::stopped, eRunMode::single) == eRunMode::running);
}
