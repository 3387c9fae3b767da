/*
 * Checks how the clock's settings and the clock itself follow each other: edits move the clock,
 * and the clock's time comes back into the settings. Both tests change the clock that ReadClock
 * reads, so they keep the time from before and put it back at the end.
 */
#include <doctest/doctest.h>

#include "runtime/clocks.h"
#include "settings/system/system_controls.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;

TEST_CASE("The clock's settings show the time, and move it when the user sets them") {
    const std::tm before = ReadClock();
    tRunningInstrument instrument;
    instrument.Act([] {
        CHECK(ctrl::year == ReadClock().tm_year + 1900);
        CHECK(ctrl::hour == ReadClock().tm_hour);
        ctrl::year.Set(2028);
        ctrl::month.Set(Month::february);
        ctrl::day.Set(31);  // the 29th is the last one
        ctrl::ResolveChanges(false);
        CHECK(ctrl::day == 29);
        // tm_year counts from 1900, so 2028 is 128.
        CHECK(ReadClock().tm_year == 128);
        CHECK(ReadClock().tm_mday == 29);
        ctrl::updateClock.Set();
        ctrl::ResolveChanges(false);
        CHECK(ctrl::year == 2028);
    });
    SetClock(before);
}

TEST_CASE("The clock moves by what is changed, and goes on; its minute is shown as soon as it begins") {
    const std::tm before = ReadClock();
    tRunningInstrument instrument;
    const auto set = [](int hour, int minute, int second) {
        std::tm time = ReadClock();
        time.tm_hour = hour, time.tm_min = minute, time.tm_sec = second;
        REQUIRE(SetClock(time));
    };
    instrument.Act([&] {
        set(12, 59, 30);
        ctrl::updateClock.Set();
        ctrl::ResolveChanges(false);
        set(13, 0, 20);  // the screen doesn't know yet
        // The year goes up and back, so it ends where it was, yet the clock is moved twice while
        // the settings still show 12:59.
        for (const int step : {+1, -1}) {
            ctrl::year.Set(ctrl::year + step);
            ctrl::ResolveChanges(false);
        }
        ctrl::minute.Set(58);
        ctrl::ResolveChanges(false);
        // From 59 to 58 is one minute back, taken from the clock's 13:00:20, which gives 12:59:20.
        // Writing the minute shown would have given 58.
        CHECK(FormatDateTime("%Y %H:%M", ReadClock()) == FormatDateTime("%Y 12:59", before));
        CHECK(ReadClock().tm_sec >= 20);
        set(12, 32, 58);
        ctrl::updateClock.Set();
        ctrl::ResolveChanges(false);
    });
    CHECK(Becomes([] { return ctrl::minute == 33; }));
    SetClock(before);
}
