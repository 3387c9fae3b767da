/*
 * Feeds JudgeHarmonics() with currents of which just the fundamental and one harmonic are set, and
 * checks the table it fills. Each row gets a status and a limit, and the table sums them up as
 * counts, an overall verdict and the distortion. The power factor and the clipped flag are inputs
 * in the same table, so they have to be set before the call.
 */
#include "applications/power/harmonics.h"

#include <doctest/doctest.h>

namespace orvista {
namespace {

// Harmonics count from 1 and the array from 0, so harmonic 3 goes to index 2; number must be at
// least 1. The others are 0.0, which is a measured value and can pass, while an empty value means
// that none was measured.
tHarmonicValues Values(double fundamental, int number, std::optional<double> value) {
    tHarmonicValues values;
    values.fill(0.0);
    values[0] = fundamental;
    values[static_cast<std::size_t>(number - 1)] = value;
    return values;
}

}  // namespace

TEST_CASE("Harmonics are judged at the borders of their limits") {
    using enum eHarmonicStatus;
    using enum ePwrHarmonicsStd;
    constexpr double factor = 0.9;
    // With a limit of 2.3 A, 2.3 itself fails, 0.85 * 2.3 = 1.955 still passes, and 2.0 between
    // them is marginal. The tested count goes with the class: 39, 20 or 19, as harmonics with
    // noLimit stay out of it.
    const struct {
        ePwrHarmonicsStd standard;
        int number;
        std::optional<double> value;
        double limit;
        eHarmonicStatus status;
        std::uint64_t tested, failed;
    } cases[] = {
        {classA, 3, 2.3, 2.3, fail, 39, 1},        {classA, 3, 0.85 * 2.3, 2.3, pass, 39, 0},
        {classA, 3, 2.0, 2.3, marginal, 39, 0},    {classA, 39, 0.01, 0.15 * 15 / 39, pass, 39, 0},
        {classA, 40, 0.05, 0.046, fail, 39, 1},    {classA, 5, {}, 0, error, 39, 1},
        {classB, 3, 2.3, 3.45, pass, 39, 0},       {classC, 3, 0.9, 0.3 * factor * 4, pass, 20, 0},  // of 4 A
        {classC, 11, 0.13, 0.03 * 4, fail, 20, 1}, {classC, 4, 3.0, 0, noLimit, 20, 0},
        {classD, 2, 3.0, 0, noLimit, 19, 0},
    };
    for (const auto& each : cases) {
        CAPTURE(static_cast<int>(each.standard));
        CAPTURE(each.number);
        tHarmonicsTable table;
        // Class C takes the factor into the limit of harmonic 3: 0.3 * 0.9 * 4 A = 1.08 A.
        table.powerFactor = factor;
        JudgeHarmonics(table, Values(4, each.number, each.value), each.standard);
        const tHarmonic& harmonic = table.rows[static_cast<std::size_t>(each.number - 1)];
        CHECK(harmonic.status == each.status);
        CHECK(harmonic.limit == doctest::Approx(each.limit));
        CHECK(table.tested == each.tested);
        CHECK(table.failed == each.failed);
        // A marginal harmonic doesn't spoil the verdict, but a single failed or missing one does.
        CHECK(table.overall == (each.failed ? fail : pass));
        // With one harmonic the distortion is its share of the fundamental, so 2.3 A of 4 A give
        // 57.5 %. A missing value counts as 0.
        CHECK(table.distortion == doctest::Approx(each.value.value_or(0) / 4 * 100));
    }
}

TEST_CASE("Nothing passes of a current that had more than was seen") {
    tHarmonicsTable table;
    table.isClipped = true;
    JudgeHarmonics(table, Values(4, 5, 1.2), ePwrHarmonicsStd::classA);
    CHECK((table.overall == eHarmonicStatus::fail && table.failed == table.tested));
    // Harmonic 3 is 0 and would pass, so clipping takes its verdict away. Harmonic 5 has failed by
    // its own value and keeps that status.
    CHECK((table.rows[2].status == eHarmonicStatus::clipped && table.rows[4].status == eHarmonicStatus::fail));
}

TEST_CASE("Without a fundamental nothing can be told of its harmonics") {
    tHarmonicsTable table;
    // Limits and distortion that are shares of the fundamental have no meaning at 0 A, and a
    // division by it must not reach the distortion.
    JudgeHarmonics(table, Values(0, 3, 0.1), ePwrHarmonicsStd::classC);
    CHECK(table.distortion == 0);
    CHECK(table.rows[0].status == eHarmonicStatus::error);
    CHECK(table.rows[2].status == eHarmonicStatus::error);
    CHECK(table.overall == eHarmonicStatus::fail);
}

}  // namespace orvista
