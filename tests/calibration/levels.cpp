#include "calibration/levels/dc_search.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("the front end's levels are measured as its factors have them") {
    tInstrument instrument;
    instrument.board.Run("input ch2 dc offset=0");
    cPellinDcCal cal(1);
    REQUIRE(cal.SetupChannel());
    for (const int gain : {0, 8, 15}) {
        CAPTURE(gain);
        cal.SetGain(gain);
        cal.SetupOffsetWindow(0, cPellinDcCal::HalfWindow(gain));
        const auto path = cal.MeasureGainAndOffset();
        REQUIRE(path);
        CHECK(path->gain * cal.Factors().maxRange[0][0][0][gain] == doctest::Approx(0.390625).epsilon(1e-3));
        CHECK(std::abs(path->offset) < 1e-4);
    }
    cal.SetGain(8);
    cal.SetupOffsetWindow(0, 0.625);
    for (const int comparator : {0, 1}) {
        CAPTURE(comparator);
        cal.SelectTrigPath(comparator);
        cal.CancelOffsetError(false);
        cal.FrontEnd().setHystCode(0);
        CHECK(std::abs(cal.FindTrigThreshold().value_or(0) - 0.019) < 5e-4);
        CHECK(cal.MeasureTrigDacStep().value_or(0) == doctest::Approx(0.37094 + 0.32277).epsilon(1e-3));
    }
    cal.SetupOffsetWindow(-1, 0.1);
    CHECK_FALSE(cal.FindLevel(128));  // it lies elsewhere
    CHECK(cal.WhyNot() == eCalResult::failed);
}
