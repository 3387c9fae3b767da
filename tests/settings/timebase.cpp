#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/horizontal_axis.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("Time base, delay, zoom and run mode limit one another") {
    tInstrument instrument;
    const struct {
        const char *set, *then;
        std::vector<eMessage> messages = {};
    } cases[] = {
        // Before the trigger, 4 million samples: 1.6 ms at 2.5 GSa/s, 32 s at 125 kSa/s. After it, a thousand screens.
        {"mainDelay=-1", "mainDelay=-1.1e-3", {limited}},
        {"mainDelay=-1 mainScale=200e-6", "mainDelay=-2.2e-3", {limited}},
        {"mainScale=2 timeRef=left mainDelay=-1000", "mainDelay=-30", {limited}},
        {"mainDelay=2", "mainDelay=1", {limited}},
        {"mainScale=10e-3 mainDelay=200", "mainDelay=100", {limited}},
        // Stopped, the picture stays where it is, and can be moved farther.
        {"runMode=stop mainDelay=-1", "mainDelay=-5e-3", {limited}},
        {"mainDelay=-500e-6 runMode=stop mainScale=10e-6", "mainDelay=-500e-6"},
        {"mainScale=1e-12", "mainScale=500e-12", {limited}},
        {"mainScale=123.456e-6", "mainScale=123.5e-6 mainRange=1.235e-3"},
        // Zoom shows at most half of the main window, and nothing beyond it.
        {"mainDelay=300e-6 dlydScale=80e-6 dlydDelay=0", "dlydScale=50e-6 dlydDelay=50e-6", {limited, limited}},
        {"dlydScale=20e-6 mainScale=5e-6", "dlydScale=2.5e-6 dlydRange=25e-6"},
        {"dlydScale=20e-6 mainScale=5e-6 mainScale=100e-6", "dlydScale=20e-6"},
        {"zoomMode=on timeMode=roll", "zoomMode=off"},
        {"timeMode=roll zoomMode=on", "zoomMode=off", {refused}},
        // Roll is slow, in whole steps, and its newest sample stands at the right edge.
        {"timeMode=roll", "mainScale=50e-3 mainDelay=-0.25 trigMode=off"},
        {"timeMode=roll mainScale=0.123 timeRef=left", "mainScale=0.1 mainDelay=-0.5 timeRef=center", {refused}},
        {"timeMode=roll timeMode=normal", "mainScale=100e-6 mainDelay=0 trigMode=edge"},
        {"mainScale=1e-3 timeMode=xy", "mainScale=100e-6 trigMode=10 edgeSrc=ext"},
        // A sweep over frequency that is shown keeps its time base.
        {"pwrSweepIsRunning=on func1Op=measLog gratType=xLog pwrSweepCompleted=on runMode=stop mainScale=1 mainDelay=1",
         "mainScale=100e-6 mainDelay=0",
         {limited, limited}},
        // Roll and XY never end by themselves.
        {"runMode=single", "runMode=single trigSweepMode=normal"},
        {"runMode=single runMode=deepStop", "runMode=stop trigSweepMode=auto"},
        {"timeMode=roll runMode=single", "runMode=stop"},
        {"timeMode=xy runMode=stop runMode=single", "runMode=run"},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        SignalSources().needed.Set({eChanId::ch1});
        REQUIRE(WaitForSigPathUpdate());  // a stop leaves this record, not one of the case before
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
        CHECK(instrument.messages == each.messages);
    }
}

TEST_CASE("The drivers know time mode and windows after the same resolve") {
    tInstrument instrument;
    instrument.Set("mainScale=20e-6 mainDelay=50e-6 timeRef=right zoomMode=on dlydScale=2e-6 dlydDelay=10e-6");
    CHECK(TimeDriver().Main().ScrLeft() == ToTicks(-130e-6));
    CHECK(TimeDriver().Main().ScrRight() == ToTicks(70e-6));
    CHECK(TimeDriver().Zoom().ScrLeft() == ToTicks(0));
    CHECK(TimeDriver().Zoom().ScrRight() == ToTicks(20e-6));
    CHECK(AcqSetup().IsZoomOn());
    CHECK(AcqSetup().IsRunning());

    instrument.Set("runMode=stop");
    CHECK(!AcqSetup().IsRunning());
    CHECK(!ctrl::IsStoppedRecordViewable());
    ctrl::SetupTimebase(1e-3, 1e-6, eTimeRef::left);
    instrument.Resolve();
    instrument.Check("timeMode=normal zoomMode=off mainScale=100e-6 mainDelay=1e-6 timeRef=left");
    CHECK(TimeDriver().Main().Reference() == 0.1);
    CHECK(ctrl::IsStoppedRecordViewable());
}
