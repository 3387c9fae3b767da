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
        CHECK(ReadClock().tm_year == 128);
        CHECK(ReadClock().tm_mday == 29);
        ctrl::updateClock.Set();
        ctrl::ResolveChanges(false);
        CHECK(ctrl::year == 2028);
    });
    SetClock(before);
}
