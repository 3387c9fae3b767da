/*
 * Runs the DAC search against a simulated straight line instead of hardware, through the two
 * callbacks that set a code and judge the value it gives. The first test compares the code, the
 * value and the verdict with worked-out results for both senses of the DAC and for targets out of
 * reach. The second covers the early ends.
 */
#include "calibration/dac_search.h"

#include <doctest/doctest.h>

using namespace orvista;

namespace {

// A quantity that follows the DAC in a straight line.
struct cLine {
    double volts;  // a code
    int code = 0;
    int measurements = 0;

    // Both callbacks keep a pointer to this object, so it must outlive the search and stay where
    // it is.
    tDacSearch Search(double tolerance) {
        return {.setDac = [this](int to) { code = to; },
                .measure =
                    [this, tolerance](double target, double& value) {
                        ++measurements;
                        value = volts * code;
                        if (std::abs(value - target) <= tolerance) return eDacMatch::close;
                        return value < target ? eDacMatch::below : eDacMatch::above;
                    }};
    }
};

}  // namespace

TEST_CASE("a code next to the target is found, whichever way the DAC acts") {
    // The search starts midway, at 0x20000, and its moves halve from 4096 down to 1. They add up
    // to 8191, which is why a target out of reach ends that far from the middle.
    const tDacRange up = {0x22000, 0x1E000, 8192, 1};
    const tDacRange down = {0x1E000, 0x22000, -8192, -1};
    // In the third case the target lies at code 131073.6. The last move goes from 131074 to 131073
    // and crosses it, so the search ends back on 131074.
    struct {
        const char* what;
        tDacRange range;
        double volts;
        double target;
        double tolerance;
        bool found;
        int code;
    } const cases[] = {
        {"met on the way", up, 0.001, 126.976, 0.0001, true, 0x1F000},
        {"between two codes", up, 0.001, 127.0003, 0, true, 127001},
        {"the last move overshoots", up, 0.001, 131.0736, 0, true, 131074},
        {"a DAC of the opposite sense", down, -0.001, -127.0003, 0, true, 127001},
        {"above the range", up, 0.001, 500, 0, false, 0x20000 + 8191},
        {"below the range", up, 0.001, 1, 0, false, 0x20000 - 8191},
    };
    for (const auto& test : cases) {
        CAPTURE(test.what);
        cLine line{test.volts};
        double measured = 0;
        int code = 0;
        CHECK(GenDacSearch(test.range, line.Search(test.tolerance), test.target, measured, code) == test.found);
        CHECK(code == test.code);
        CHECK(line.code == code);  // it stays set
        CHECK(measured == doctest::Approx(test.volts * code));
    }
}

TEST_CASE("a search ends at once when it can't measure or is stopped") {
    cLine line{0.001};
    tDacSearch search = line.Search(0);
    double measured = 0;
    int code = -1;
    search.proceed = [] { return false; };
    CHECK_FALSE(GenDacSearch({0x22000, 0x1E000, 8192, 1}, search, 500, measured, code));
    CHECK(line.measurements == 1);
    // One measurement at 0x20000 is below the target, so the code has moved up by 4096 when the
    // search is told to stop.
    CHECK(code == 0x21000);

    search.measure = [](double, double&) { return eDacMatch::failed; };
    code = -1;
    CHECK_FALSE(GenDacSearch({0x22000, 0x1E000, 8192, 1}, search, 500, measured, code));
    // A failed measurement ends the search before any code is handed back.
    CHECK(code == -1);
}
