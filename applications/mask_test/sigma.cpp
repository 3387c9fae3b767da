/*
 * Turns a table of sigma levels, built once at start-up, into a test count for a wanted sigma and
 * back: 3.0 asks for 15 tests, and 15 without a failure show 3.0.
 */
#include "applications/mask_test/sigma.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace orvista {
namespace {

struct tRow {
    double sigma, share;  // of waveforms that fail
    std::uint64_t tests;
};

const std::array<tRow, 93> rows = [] {
    std::array<tRow, 93> made{};
    for (std::size_t i = 0; i < made.size(); ++i) {
        const double sigma = static_cast<double>(i + 1) / 10;
        // Above 7 little is left of this difference. The counts in use come from it all the same.
        const double share = 1 - std::erfc((1.5 - sigma) / std::numbers::sqrt2) / 2;
        made[i] = {sigma, share, static_cast<std::uint64_t>(std::llround(1 / share))};
    }
    return made;
}();

}  // namespace

std::uint64_t TestsForSigma(double sigma) {
    const auto row = std::ranges::find_if(rows, [=](const tRow& row) { return std::abs(row.sigma - sigma) < 1e-3; });
    return row == rows.end() ? 1 : row->tests;
}

double SigmaOf(std::uint64_t failed, std::uint64_t tested) {
    if (tested == 0) return 0;
    const double share = static_cast<double>(failed) / static_cast<double>(tested);
    // Both columns get stricter down the table, so the row before the first unmet one is the
    // answer. 5 failures in 100 are too many for 3.2 (0.0446) but not for 3.1 (0.0548).
    const auto isTooMuch = [=](const tRow& row) { return failed == 0 ? row.tests > tested : share > row.share; };
    const auto row = std::ranges::find_if(rows, isTooMuch);
    return row == rows.begin() ? 0 : std::prev(row)->sigma;
}

}  // namespace orvista
