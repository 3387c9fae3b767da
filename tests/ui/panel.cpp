/*
 * Works the simulated board's panel through text commands and checks settings and lamps. A command
 * passes through the board to the instrument's own threads, and "ok" says just that the board took
 * it, so effects are awaited with Becomes. Inside Act the test holds the action lock as a remote
 * command does, which is how the abort is tried.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <atomic>
#include <iterator>
#include <sstream>

#include "runtime/abort_service.h"
#include "settings/channel/channel_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;
using namespace std::chrono_literals;

TEST_CASE("Keys and knobs of the board's panel change the settings, and the lamps tell") {
    tRunningInstrument instrument;
    const auto run = [&](const std::string& command) { CHECK(instrument.board.Run(command) == "ok"); };
    // Splits the board's answer at white space and compares whole names, so a lamp isn't found
    // inside a longer name.
    const auto shines = [&](const std::string& lamp) {
        std::istringstream lamps(instrument.board.Run("leds"));
        return std::count(std::istream_iterator<std::string>(lamps), {}, lamp) > 0;
    };

    // rises is the direction of the value, not of the knob: CH1VOLT +1 goes to fewer volts per
    // division, so the scale falls.
    struct {
        const char* command;
        ctrl::cF64Ctrl& control;
        bool rises;
    } const knobs[] = {
        {"knob CH1VOLT +1", ctrl::chanScale[0], false}, {"knob CH1VOLT -1", ctrl::chanScale[0], true},
        {"knob TIMESDIV +1", ctrl::mainScale, false},   {"knob CH1POS -1", ctrl::chanOffset[0], true},
        {"knob TIMEPOS +1", ctrl::mainDelay, false},    {"knob TRIG_LEVEL +1", ctrl::chanTrigLevel[0], true},
    };
    for (const auto& [command, control, rises] : knobs) {
        CAPTURE(std::string(command));
        // A copy, since control refers to the live setting that the knob is about to change.
        const double before = control;
        run(command);
        CHECK(Becomes([&, &value = control] { return value != before; }));
        CHECK((control > before) == rises);
    }

    CHECK(Becomes([&] { return shines("RUNNING") && shines("CH1") && !shines("CH2"); }));
    run("key press RUN_STOP");
    CHECK(Becomes([&] { return ctrl::runMode == eRunMode::stopped && shines("STOPPED"); }));
    run("key press RUN_STOP");
    CHECK(Becomes([&] { return ctrl::runMode == eRunMode::running && shines("RUNNING"); }));
    run("key press CH2MODE");
    CHECK(Becomes([&] { return ctrl::menu == eMenuId{5} && shines("CH2"); }));
    run("key press CH2MODE");
    CHECK(Becomes([&] { return !shines("CH2"); }));
    // Channel 2 is off, so two presses switch it on and off again; if they were taken as one, it
    // would stay on. CH3MODE comes behind them, and once its lamp shines both have been handled.
    run("key press CH2MODE");  // two presses that no scan could tell from one
    run("key press CH2MODE");
    run("key press CH3MODE");
    CHECK(Becomes([&] { return shines("CH3"); }));
    CHECK_FALSE(shines("CH2"));
    CHECK(instrument.board.Run("key press EJECT").starts_with("error: this panel has no key EJECT"));
}

TEST_CASE("Run/Stop ends what a remote command waits for; a key held at power-on brings the factory's setup") {
    tRunningInstrument instrument;
    // Static, so that the lambda given to AtAbort needs no capture, and atomic, since it is set
    // while this thread waits.
    static std::atomic<bool> aborted;
    aborted = false;
    // The wait runs with the action lock held, so the abort has to get through without that lock.
    // The key's ordinary effect, stopping, is checked after the lock is free.
    instrument.Act([&] {
        // Anything but the factory's 100e-6 will do, so that the restart below has something to
        // bring back.
        ctrl::mainScale.Set(2e-3);
        ctrl::ResolveChanges(true);
        AtAbort([] { aborted = true; });
        instrument.board.Run("key press RUN_STOP");
        CHECK(Becomes([] { return aborted.load(); }));
        ClearAbort();
    });
    CHECK(Becomes([] { return ctrl::runMode == eRunMode::stopped; }));

    instrument.board.Run("key hold RUN_STOP 5000");
    instrument.Restart();
    CHECK(ctrl::mainScale == 100e-6);
    // Waits until the hold of 5000 is over, so that the release of the key is covered too.
    Os::Sleep(5200ms);
    CHECK(ctrl::runMode == eRunMode::running);  // the held key does nothing else
}

TEST_CASE("The autoscale key finds the signal, its menu takes that back, and Run/Stop ends the search") {
    tRunningInstrument instrument;
    const auto run = [&](const std::string& command) { CHECK(instrument.board.Run(command) == "ok"); };
    run("input ch1 square freq=1e6 vpp=2");
    run("key press AUTOSCALE");
    // 1 MHz has a period of 1 µs, which takes five divisions at 200 ns.
    CHECK(Becomes([] { return ctrl::mainScale == 200e-9 && ctrl::menu == eMenuId::autoscale; }));
    run("key press SOFTKEY1");
    CHECK(Becomes([] { return ctrl::mainScale == 100e-6; }));
    instrument.Act([] {});  // until then, the panel is locked

    // The slower clock and the second signal stretch the search, so that it can be caught halfway.
    run("clock speed=0.5");
    run("input ext square freq=1e3 vpp=2");  // which takes longer
    run("key press AUTOSCALE");
    // These settings show that the search is under way. Stopped there, it must put back what was
    // set before, the fourth channel's state included.
    CHECK(Becomes([] { return ctrl::edgeSrc == eChanId::ch1 && ctrl::chanOn[3]; }));
    run("key press RUN_STOP");
    CHECK(Becomes([] { return !ctrl::chanOn[3] && ctrl::mainScale == 100e-6; }));
}
