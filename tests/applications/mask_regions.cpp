/*
 * Checks how polygons become limits for each of 640 screen columns. cMaskRegions::Set() keeps the
 * regions that fit and remembers one that it refused; Rows() then turns them into a top, a bottom
 * and blocks between these, for a given mask window and screen. RowsAt() works out the same rows
 * by sampling the outline, and Fails() reads the result as a trace would be judged. The last case
 * goes the other way and makes regions from an envelope.
 */
#include "applications/mask_test/mask_regions.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <string>

using namespace orvista;

namespace {

// The whole screen, 8 divisions of 1 V: row 128 is 0 V, and each volt has 25 rows.
constexpr tMaskWindow mask{-5, 10, -4, 4};
// Both windows span the same 8 V: the mask names its ends, -4 and 4 V, the screen its middle and
// height. Mask height 0 is therefore row 28, 0.5 is row 128 and 1 is row 228.
constexpr tScreenWindow screen{-5, 10, 0, 8};

// The same by another way: what lies inside of the outline at each of many places within the column.
std::pair<double, double> RowsAt(const tMaskRegion& region, int column) {
    // The result is what all 400 places have in common, so the bounds start wide open and can only
    // close in. A place that the polygon doesn't reach leaves 1e9 and -1e9, an empty range: a
    // column covered in part forbids nothing.
    double lowestOfAll = -1e9, highestOfAll = 1e9;
    for (int part = 0; part < 400; ++part) {
        // Places are the middles of 400 parts, so none falls on a column's border, where two
        // columns would meet.
        const double x = (column + (part + 0.5) / 400) / 640;
        double lowest = 1e9, highest = -1e9;
        // last starts at the final corner, so the edge that closes the polygon is looked at first.
        for (std::size_t i = 0, last = region.x.size() - 1; i < region.x.size(); last = i++) {
            const double x0 = region.x[last], x1 = region.x[i];
            // An edge counts when its ends lie on different sides of x. Upright edges never do,
            // which also keeps x1 - x0 below from being zero.
            if ((x0 < x) == (x1 < x)) continue;
            // Heights such as kMaskTop are far outside the screen. Clamping them to 10000 rows
            // keeps the interpolation usable, and a line to them nearly upright.
            const auto row = [](double y) { return std::clamp(28 + 200 * y, -1e4, 1e4); };
            const double crossing =
                row(region.y[last]) + (row(region.y[i]) - row(region.y[last])) * (x - x0) / (x1 - x0);
            // All between the lowest and the highest crossing counts as inside.
            lowest = std::min(lowest, crossing);
            highest = std::max(highest, crossing);
        }
        lowestOfAll = std::max(lowestOfAll, lowest);
        highestOfAll = std::min(highestOfAll, highest);
    }
    return {lowestOfAll, highestOfAll};
}

bool Fails(const tMaskRows& rows, int column, int row) {
    const auto isInside = [&](const tMaskRows::tBlock& block) {
        return row > block.lower[column] && row < block.upper[column];
    };
    // All comparisons are strict: a trace on the limit or on the border of a block passes. With
    // top at 152, row 153 is the first that fails.
    return row > rows.top[column] || row < rows.bottom[column] || std::ranges::any_of(rows.blocks, isInside);
}

}  // namespace

TEST_CASE("A mask forbids the rows that its polygons cover, whatever their outline") {
    const double top = kMaskTop, bottom = kMaskBottom;
    // Corners are given as all x, then all heights, both as parts of the mask window. They run in
    // either direction, and the outline closes by itself.
    const struct {
        const char* what;
        tMaskRegion region;
    } cases[] = {
        {"level", {0, {0, 0, 1, 1}, {top, 0.75, 0.75, top}}},
        {"upright sides and a step", {0, {0.2, 0.2, 0.5, 0.5, 0.8, 0.8}, {top, 0.7, 0.7, 0.6, 0.6, top}}},
        {"from right to left", {0, {0.8, 0.8, 0.5, 0.2, 0.2}, {top, 0.9, 0.6, 0.9, top}}},
        {"below", {0, {0.1, 0.1, 0.4, 0.9, 0.9}, {bottom, 0.2, 0.4, 0.1, bottom}}},
        {"six corners", {0, {0.3, 0.4, 0.6, 0.7, 0.6, 0.4}, {0.5, 0.7, 0.7, 0.5, 0.3, 0.3}}},
        {"the other way round", {0, {0.4, 0.6, 0.7, 0.6, 0.4, 0.3}, {0.3, 0.3, 0.5, 0.7, 0.7, 0.5}}},
        {"an arrow with a dent", {0, {0.2, 0.6, 0.2, 0.4}, {0.3, 0.5, 0.7, 0.5}}},
        {"narrower than a column", {0, {0.5003, 0.5003, 0.5006, 0.5006}, {0.4, 0.6, 0.6, 0.4}}},
        {"teeth narrower than a column",
         {0, {0, 0, 0.4, 0.4005, 0.401, 0.4015, 0.402, 1, 1}, {top, 0.7, 0.7, 0.3, 0.7, 0.3, 0.7, 0.7, top}}},
        {"beyond the screen", {0, {-0.5, -0.5, 1.5, 1.5}, {0.9, 1.5, 1.5, 0.2}}},
        {"above it", {0, {0, 0, 1, 1}, {1.2, 1.5, 1.5, 1.2}}},
        {"left of it", {0, {-2, -2, -1, -1}, {0.3, 0.7, 0.7, 0.3}}},
        {"partly right of it", {0, {0.9, 0.9, 2, 3}, {top, 0.7, 0.2, top}}},
    };
    for (const auto& [what, region] : cases) {
        CAPTURE(std::string(what));
        cMaskRegions regions;
        REQUIRE(regions.Set(std::span(&region, 1)));
        const tMaskRows rows = regions.Rows(mask, screen);
        int wrong = 0;
        for (int column = 0; column < tMaskRows::kColumns; ++column) {
            const auto [lowest, highest] = RowsAt(region, column);
            for (int row = tMaskRows::kLowest; row <= tMaskRows::kHighest; ++row) {
                // Limits are whole rows while the borders computed here are not, so rows nearer
                // than 0.6 to a border may go either way and aren't compared.
                const bool isNear = std::abs(row - lowest) < 0.6 || std::abs(row - highest) < 0.6;
                // Counting the differences gives one check a case instead of one for every row of
                // 640 columns.
                wrong += !isNear && Fails(rows, column, row) != (row > lowest && row < highest);
            }
        }
        CHECK(wrong == 0);
    }
}

TEST_CASE("A region that fills a column lets the trace pass that is beyond the screen on its free side") {
    // A region from the top down to -0.1 covers the whole screen, but a trace below the screen is
    // on its free side and passes. One that starts at 1.1 touches no visible row, so even a trace
    // above the screen passes.
    const struct {
        double end, edge;
        bool above, below;  // fail there
    } cases[] = {{kMaskTop, -0.1, true, false},
                 {kMaskBottom, 1.1, false, true},
                 {kMaskTop, kMaskBottom, true, true},
                 {kMaskTop, 1.1, false, false}};
    for (const auto& [end, edge, above, below] : cases) {
        const tMaskRegion region{0, {0, 0, 1, 1}, {end, edge, edge, end}};
        cMaskRegions regions;
        REQUIRE(regions.Set(std::span(&region, 1)));
        const tMaskRows rows = regions.Rows(mask, screen);
        // One row beyond either end stands for a trace that has left the screen.
        CHECK(
            (Fails(rows, 300, tMaskRows::kHighest + 1) == above && Fails(rows, 300, tMaskRows::kLowest - 1) == below));
        CHECK(Fails(rows, 300, 128) == (above || below));
    }
}

TEST_CASE("A mask tells when a part of it can't be compared on this screen") {
    // The part up to 0.0005 covers a third of column 0, and 0.5003 to 0.5015 lies within column
    // 320 (320.2 to 321.0). Neither fills a column, but only the second is wholly on the screen
    // and so tooNarrow.
    const struct {
        double left, right, height;
        eMaskReach reach;
    } cases[] = {{0.3, 0.7, 0.5, eMaskReach::whole},
                 {-0.5, 0.0005, 0.5, eMaskReach::offScreen},
                 {1.2, 1.5, 0.5, eMaskReach::offScreen},
                 {0.3, 0.7, 1.2, eMaskReach::offScreen},
                 {0.5003, 0.5015, 0.5, eMaskReach::tooNarrow}};
    for (const auto& [left, right, height, reach] : cases) {
        CAPTURE(left);
        const tMaskRegion region{0, {left, left, right, right}, {kMaskTop, height, height, kMaskTop}};
        cMaskRegions regions;
        REQUIRE(regions.Set(std::span(&region, 1)));
        CHECK(regions.Rows(mask, screen).reach == reach);
    }
}

TEST_CASE("The first vector: 0.5 V of a channel with 0.5 V a division is row 153") {
    // Height 0.625 of a mask from -2 to 2 V is 0.5 V. The 4 V screen has 50 rows a volt, so that
    // is row 128 + 25 = 153.
    const tMaskRegion region{0, {0, 0, 1, 1}, {kMaskTop, 0.625, 0.625, kMaskTop}};
    cMaskRegions regions;
    REQUIRE(regions.Set(std::span(&region, 1)));
    const tMaskRows rows = regions.Rows({-5, 10, -2, 2}, {-5, 10, 0, 4});
    // The limit is 152, as a row fails only above it. Bottom stays 0 where no region comes from
    // below.
    CHECK((rows.top[0] == 152 && rows.top[639] == 152 && rows.bottom[0] == 0));
}

TEST_CASE("Each column has room for a region at the top, one at the bottom and two between them") {
    const auto box = [](int number, double left, double right, double from, double to) {
        return tMaskRegion{number, {left, left, right, right}, {from, to, to, from}};
    };
    const tMaskRegion above{0, {0, 0, 1, 1}, {kMaskTop, 0.9, 0.9, kMaskTop}},
        below{7, {0, 0, 1, 1}, {kMaskBottom, 0.1, 0.1, kMaskBottom}};
    cMaskRegions regions;
    // Numbers and not the order in the list tell the regions apart. Boxes 1 and 2 lie side by side
    // and box 3 overlaps both, so no column has more than two of them.
    const tMaskRegion full[] = {below, above, box(1, 0, 0.5, 0.2, 0.3), box(2, 0.5, 1, 0.2, 0.3),
                                box(3, 0.2, 0.7, 0.5, 0.6)};
    CHECK((regions.Set(full) && !regions.Refused() && regions.Get().size() == 5));
    const tMaskRows rows = regions.Rows(mask, screen);
    for (const int column : {100, 200, 400, 600}) {
        // Box 3 reaches from 0.2 * 640 = 128 to 0.7 * 640 = 448. Its heights 0.5 to 0.6 are rows
        // 128 to 148, around the 138 tested below, while row 170 is free everywhere.
        const bool isThree = column > 128 && column < 448;
        CHECK((Fails(rows, column, 220) && Fails(rows, column, 40) && Fails(rows, column, 78)));
        CHECK((Fails(rows, column, 138) == isThree && !Fails(rows, column, 170)));
    }

    // Each of the three breaks one rule: an open top with number 3, four heights for three
    // corners, and a number beyond 7.
    tMaskRegion misplaced = above, wrongSize = box(2, 0, 1, 0, 1), unknown = box(8, 0, 1, 0, 1);
    misplaced.number = 3;
    wrongSize.x.pop_back();
    const struct {
        const char* what;
        std::vector<tMaskRegion> regions;
        int refused;
    } cases[] = {
        {"three at one place", {box(1, 0, 0.5, 0.2, 0.3), box(2, 0.1, 0.6, 0.4, 0.5), box(3, 0.4, 1, 0.6, 0.7)}, 3},
        {"a top that isn't the first", {box(0, 0, 1, 0, 0.1), misplaced}, 3},
        {"a number twice", {box(1, 0, 0.5, 0, 0.1), box(1, 0.6, 1, 0, 0.1)}, 1},
        {"no such number", {box(1, 0, 0.5, 0, 0.1), unknown}, 8},
        {"heights missing", {box(1, 0, 0.5, 0, 0.1), wrongSize}, 2},
        {"no width", {box(1, 0, 0.5, 0, 0.1), box(2, 0.5, 0.5, 0, 1)}, 2},
    };
    for (const auto& [what, given, refused] : cases) {
        CAPTURE(std::string(what));
        // A refused region doesn't make Set() fail as long as others fit. Each call replaces the
        // regions of the one before.
        CHECK(regions.Set(given));  // with those that fit
        CHECK(regions.Refused() == refused);
        CHECK(regions.Get().size() == given.size() - 1);
    }
    // With nothing to keep, Set() fails and also drops the earlier regions, so the rows are no
    // longer valid.
    CHECK(!regions.Set({}));
    CHECK(!regions.Rows(mask, screen).isValid);
}

TEST_CASE("An envelope becomes one region above and one below, with points only where it bends") {
    // The window {0, 4, -1, 3} turns time t into t / 4 and volts v into (v + 1) / 4: a maximum of
    // 2 V at 3 s is the point 0.75, 0.75.
    const std::vector<double> times{0, 1, 2, 3, 4}, maxima{1, 1, 1, 2, 2}, minima{0, 0, 0, 0, kMaskBottom};
    const std::vector<tMaskRegion> regions = MakeEnvelopeRegions(times, maxima, minima, {0, 4, -1, 3});
    REQUIRE(regions.size() == 2);
    // The point at 1 s lies on a straight line and is left out. Those at 2 and 3 s are bends and
    // stay.
    CHECK(regions[0] == tMaskRegion{0, {0, 0, 0.5, 0.75, 1, 1}, {kMaskTop, 0.5, 0.5, 0.75, 0.75, kMaskTop}});
    // The last minimum is already kMaskBottom, so it serves as the closing corner and isn't
    // doubled.
    CHECK(regions[1] == tMaskRegion{1, {0, 0, 0.75, 1}, {kMaskBottom, 0.25, 0.25, kMaskBottom}});
}
