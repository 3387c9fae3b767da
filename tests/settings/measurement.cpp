/*
 * Drives measurements from the menu, from programs and through thresholds, statistics and the
 * snapshot, with signals whose results can be worked out. Settings change the list of installed
 * measurements; an acquisition or a reprocessing then fills the result slots, which follow the
 * order of that list. Programs get their result directly from a call that leaves the list alone.
 * Most checks therefore need a fresh acquisition or a resolve between the change and the reading.
 */
#include <string>

#include "settings/measurement/immediate_measurement.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/results.h"
#include "settings/measurement/thresholds.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using doctest::Approx;

namespace {

// "freq ch1, delay ch1 ch2": what is installed.
std::string Installed() {
    std::string text;
    for (const tMeasDefinition& definition : ctrl::InstalledMeasurements()) {
        // Written with the same keywords the settings use, in the order of the slots, so a plain
        // text comparison also proves the order.
        text += (text.empty() ? "" : ", ") + std::string(FindMeasType(definition.type)->keyword) + " " +
                FindEntry(chanIdValues, Number(definition.source1))->keyword;
        // Measurements of a single source carry none here and show one channel only.
        if (definition.source2 != eChanId::none)
            text += std::string(" ") + FindEntry(chanIdValues, Number(definition.source2))->keyword;
    }
    return text;
}

}  // namespace

// At most four are kept: a fifth pushes out the oldest, and installing one again moves it to the
// end. Clearing closes the gap, so clearMeas2 comes before clearMeas1 in the row that removes
// both; after clearMeas1 the other would be number 1. When the last one goes, measMode turns off.
TEST_CASE("Measurements are installed, moved and cleared") {
    tInstrument instrument;
    const struct {
        // What else must hold after the settings; empty when the list says enough.
        const char *set, *installed, *then = "";
        std::vector<eMessage> messages = {};
    } cases[] = {
        {"measMode=quickMeas", "freq ch1, pkpk ch1"},
        {"measMode=quickMeas measMode=off", "freq ch1, pkpk ch1"},
        {"chan2On=on nextMeasSrc1=ch2 measMode=quickMeas", "freq ch2, pkpk ch2"},
        {"nextMeasSrc1=ext", "", "nextMeasAlg=counter"},
        {"nextMeasAlg=max newMeas", "max ch1", "measMode=quickMeas"},
        {"nextMeasAlg=max newMeas nextMeasAlg=min newMeas nextMeasAlg=max newMeas", "min ch1, max ch1"},
        {"nextMeasAlg=max newMeas nextMeasAlg=min newMeas nextMeasAlg=avgFs newMeas nextMeasAlg=freq newMeas "
         "nextMeasAlg=period newMeas",
         "min ch1, avgFs ch1, freq ch1, period ch1"},
        {"measMode=quickMeas nextMeasAlg=max newMeas clearMeas1", "pkpk ch1, max ch1"},
        {"measMode=quickMeas clearMeas2 clearMeas1", "", "measMode=off"},
        {"measMode=quickMeas clearMeas", "", "measMode=off"},
        {"chan2On=on nextMeasAlg=delay nextMeasSrc2=ch2 newMeas", "delay ch1 ch2"},
        // The same delay between other edges is another measurement.
        {"chan2On=on nextMeasAlg=delay nextMeasSrc2=ch2 newMeas nextMeasSrc2Slope=0 newMeas",
         "delay ch1 ch2, delay ch1 ch2"},
        {"measEnable=off measMode=quickMeas", "", "measMode=off", {refused}},
        {"nextMeasAlg=avg", "", "nextMeasAlg=freq", {absent}},  // only for programs
        {"timeMode=xy nextMeasAlg=xAtMaxY", "", "nextMeasAlg=freq", {absent}},
        {"measWindow=zoom", "", "measWindow=auto", {refused}},
        {"zoomMode=on measWindow=zoom", "", "measWindow=zoom"},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        CHECK(Installed() == each.installed);
        instrument.Check(each.then);
        CHECK(instrument.messages == each.messages);
        // One row disables measuring, and this keeps it from reaching the rows after it.
        instrument.Set("measEnable=on");
    }
}

TEST_CASE("Installed measurements have results after each acquisition, and say when they can't") {
    tInstrument instrument;
    instrument.board.Run("input ch1 dc offset=1");
    instrument.board.Run("input ch2 square freq=12500 vpp=1");
    instrument.Set(
        "runMode=stop chan2On=on chan2Scale=0.2 nextMeasAlg=freq newMeas nextMeasAlg=pkpk newMeas nextMeasSrc1=ch2 "
        "newMeas");
    // Asks for the slot anew at each call, since clearing a measurement moves the others down.
    const auto result = [](int slot) { return MeasAnalyzerResults().Slot(slot); };
    instrument.Acquire();
    // Compares by the order of the statuses: a constant level has no frequency, and the status for
    // that must come after aboveScreen.
    CHECK(result(0).status > eMeasStatus::aboveScreen);
    CHECK(MeasAnalyzerResults().Titles() == " Frequency (Hz), Pk-Pk (V), Pk-Pk (V),\n");

    instrument.board.Run("input ch1 sine freq=12500 vpp=2");
    // The statistics forget the acquisition of the constant level, so the count below is 1 and not
    // 2.
    instrument.Set("resetMeasStats");
    instrument.Acquire();
    CHECK(result(0).status == eMeasStatus::ok);
    CHECK(result(0).value == Approx(12500).epsilon(0.01));
    CHECK(result(1).value == Approx(2).epsilon(0.05));
    CHECK(result(2).value == Approx(1).epsilon(0.05));
    CHECK(result(2).all.count == 1);

    instrument.Set("clearMeas1");
    // The results move along with their measurements: slot 0 now has the 2 V of ch1, without
    // another acquisition.
    CHECK(result(0).value == Approx(2).epsilon(0.05));
    instrument.Set("chan2On=off");
    CHECK(result(1).status == eMeasStatus::noSignal);
    CHECK(ctrl::GetTrackedMeasSlot() == 0);

    // The counter counts on while others are measured.
    instrument.board.Run("clock speed=1");
    instrument.Set("nextMeasAlg=counter newMeas runMode=run");
    // The counter needs time of its own, so several updates may pass before it is ready. The limit
    // of 100 ends the wait if it never is, and the check below then fails.
    for (int i = 0; i < 100 && result(2).status != eMeasStatus::ok; ++i) WaitForSigPathUpdate();
    CHECK(result(2).value == Approx(12500).epsilon(1e-4));
}

TEST_CASE("Programs measure once, whether the instrument runs or is stopped") {
    tInstrument instrument;
    instrument.board.Run("input ch1 sine freq=12500 vpp=2");
    instrument.board.Run("input ch2 sine freq=12500 vpp=2 phase=-90");
    instrument.Set("runMode=run");
    const auto measure = [&](const tMeasDefinition& definition) {
        // The result comes back from the call, and must also stand in the controls once they are
        // resolved. REQUIRE comes before the first use of the value, as the result may be empty.
        const std::optional<tMeasResult> result = ctrl::InstallMeasurement(definition);
        instrument.Resolve();
        REQUIRE(result);
        CHECK(ctrl::immedMeasResult.Get() == Approx(result->value));
        CHECK(ctrl::immedMeasStatus == result->status);
        return result->value;
    };
    using enum eMeasType;
    for (const char* run : {"runMode=run", "runMode=stop"}) {
        CAPTURE(std::string(run));
        instrument.Set(run);
        CHECK(measure({.type = frequency}) == Approx(12500).epsilon(0.01));
        // Near 0 a purely relative tolerance would vanish; with the scale of 1 it is about 0.01 V.
        CHECK(measure({.type = average}) == Approx(0).scale(1).epsilon(0.01));  // not in the menu
        // A quarter of the 80 us period after the trigger, where the sine has its peak of 1 V.
        CHECK(measure({.type = valueAtTime, .time = 20e-6}) == Approx(1).epsilon(0.1));
        // From 10 % to 90 % the sine goes from -0.8 V to 0.8 V: 2 * asin(0.8) / (2 * pi) of 80 us,
        // or 23.6 us.
        CHECK(measure({.type = riseTime, .source1 = eChanId::ch1}) == Approx(23.6e-6).epsilon(0.05));
        // Measuring must not start a stopped instrument or stop a running one.
        instrument.Check(run);
    }
    instrument.Set("runMode=run");
    CHECK(measure({.type = phase, .source2 = eChanId::ch2}) == Approx(90).epsilon(0.05));
    instrument.Check("chan2On=on");         // it had to be
    instrument.board.Run("clock speed=1");  // the counter's gate is open for a time of the host
    CHECK(measure({.type = counter}) == Approx(12500).epsilon(0.001));
    // The counter on the screen doesn't answer for another signal, which misses its level.
    instrument.Set("nextMeasSrc1=ch2 nextMeasAlg=counter newMeas chan1TrigLevel=1.5");
    // The trigger level of 1.5 V is above the 1 V peak of ch1, so nothing is counted there, though
    // the installed counter has a signal on ch2.
    CHECK(measure({.type = counter, .source1 = eChanId::ch1}) == ctrl::kInvalidMeasurement);
    instrument.Set("clearMeas nextMeasSrc1=ch1");
    instrument.board.Run("input ch1 dc");
    CHECK(measure({.type = frequency}) == ctrl::kInvalidMeasurement);
    CHECK(ctrl::immedMeasStatus == eMeasStatus::lowSignal);
    CHECK(!ctrl::InstallMeasurement({.type = average, .source1 = eChanId::ext}));

    CHECK(Installed().empty());
    // A program may install an average, which the menu refuses as absent.
    CHECK(ctrl::AddMeasurement({.type = average, .source1 = eChanId::ch2}));
    instrument.Resolve();
    CHECK(Installed() == "avg ch2");
    instrument.Check("nextMeasAlg=freq");  // the menu has no such entry
}

TEST_CASE("Thresholds belong to their source, and follow its scale") {
    tInstrument instrument;
    const auto thresholds = [](eChanId source) { return ThresholdsOf(source); };
    instrument.Set("measDefThresholdSrc=ch2 measDefThresholdPercentBot=20 measDefThresholdPercentTop=80");
    // Set in percent, read as a fraction. ch1 keeps its own 90 % at the top.
    CHECK(thresholds(eChanId::ch2).lower == Approx(0.2));
    CHECK(thresholds(eChanId::ch2).upper == Approx(0.8));
    CHECK(thresholds(eChanId::ch1).upper == Approx(0.9));
    // They keep their order: a neighbour makes room.
    instrument.Set("measDefThresholdPercentMid=90");
    // The top one was at 80 and is pushed to one percent above the middle.
    instrument.Check("measDefThresholdPercentMid=90 measDefThresholdPercentTop=91");

    instrument.Set("timeMode=xy timeMode=normal measDefThresholdSrc=ch4");
    instrument.Check("measDefThresholdAbsoluteMid=1.2 measDefThresholdAbsoluteTop=1.5");

    ctrl::SetMeasThresholds(eChanId::ch1, {eThresholdDef::absolute, -1, 0, 1.5});
    instrument.Resolve();
    CHECK(thresholds(eChanId::ch1).type == eThresholdDef::absolute);
    CHECK(thresholds(eChanId::ch1).upper == Approx(1.5));
    instrument.Set("chan1ProbeAtten=10");
    // Absolute levels are scaled with the probe factor, like the trace: -1 V and 1.5 V become -10
    // V and 15 V.
    CHECK(thresholds(eChanId::ch1).lower == Approx(-10));
    CHECK(thresholds(eChanId::ch1).upper == Approx(15));
    ctrl::DefaultMeasThresholds(eChanId::ch1);
    instrument.Resolve();
    CHECK(thresholds(eChanId::ch1).type == eThresholdDef::percent);
}

TEST_CASE("Statistics count acquisitions, and the snapshot measures everything once") {
    tInstrument instrument;
    instrument.board.Run("input ch1 sine freq=12500 vpp=2");
    instrument.Set("runMode=stop nextMeasAlg=pkpk newMeas statisticsLength=2");
    const auto statistics = [] { return MeasAnalyzerResults().Slot(0); };
    for (int i = 0; i < 3; ++i) instrument.Acquire();
    CHECK(statistics().all.count == 3);
    // The recent part holds no more than statisticsLength, while the other counts all three
    // acquisitions.
    CHECK(statistics().recent.count == 2);
    instrument.Set("incrementMeasStats");
    REQUIRE(RequestSigPathReprocess());
    // Counted from the same record: incrementMeasStats lets a reprocessing count as if it were an
    // acquisition.
    CHECK(statistics().all.count == 4);
    instrument.Set("resetMeasStats");
    CHECK(statistics().all.count == 0);

    instrument.Set("measAll");
    REQUIRE(RequestSigPathReprocess());
    auto snapshot = MeasAnalyzerResults().Snapshot().results;
    CHECK(snapshot[eMeasType::maximum].value == Approx(1).epsilon(0.05));
    CHECK(snapshot[eMeasType::period].value == Approx(80e-6).epsilon(0.01));
    // A delay needs two sources, and the snapshot is of one.
    CHECK(!snapshot.contains(eMeasType::delay));
    instrument.Set("chan1On=off measAll");  // only the external input is left, which has no snapshot
    CHECK(instrument.TakeMessages() == std::vector{eMessage::chooseSource});
}
