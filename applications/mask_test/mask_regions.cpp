/*
 * Keeps the polygons of a mask and works out which rows of each screen column they forbid. Set
 * sorts the regions by number and accepts those that fit together; Rows then places each polygon
 * on the screen, cuts it into columns and enters it as an upper limit, a lower limit or one of two
 * blocks. Rows relies on what Fits has ensured: sound polygons, and at most two middle ones above
 * each other. MakeEnvelopeRegions works the other way, from curves in volts to two regions that
 * Set can take.
 */
#include "applications/mask_test/mask_regions.h"

#include <algorithm>
#include <cmath>

namespace orvista {
namespace {

constexpr int kColumns = tMaskRows::kColumns, kLowest = tMaskRows::kLowest, kHighest = tMaskRows::kHighest;
constexpr double kFarRow = 1e9;  // beyond every screen

enum class ePlace { top, bottom, middle };

// Only the first and the last point decide: a region that starts and finishes at the same end of
// the screen belongs to that end. The region must have points.
ePlace PlaceOf(const tMaskRegion& region) {
    const auto spans = [&](double end) { return region.y.front() == end && region.y.back() == end; };
    return spans(kMaskTop) ? ePlace::top : spans(kMaskBottom) ? ePlace::bottom : ePlace::middle;
}

struct tExtent {
    double left, right;
    // The right end is left out, so regions that merely touch don't overlap.
    bool Holds(double x) const { return x >= left && x < right; }
};

tExtent ExtentOf(const tMaskRegion& region) {
    const auto [left, right] = std::ranges::minmax(region.x);
    return {left, right};
}

bool IsPolygon(const tMaskRegion& region) {
    const auto isFinite = [](double value) { return std::isfinite(value); };
    // The sizes are checked first because ExtentOf needs at least one point. kMaskTop and
    // kMaskBottom are finite numbers and pass. A region without width is refused.
    if (region.number < 0 || region.number >= kMaskRegions || region.x.empty() || region.x.size() != region.y.size())
        return false;
    const tExtent extent = ExtentOf(region);
    return std::ranges::all_of(region.x, isFinite) && std::ranges::all_of(region.y, isFinite) &&
           extent.left < extent.right;
}

// The rows of a column that a polygon covers from its left to its right side. What is beside the polygon within the
// column may pass: a trace that keeps away from a mask never fails, however slow the time base is.
struct tRows {
    // By default all rows are covered, ready to be narrowed; kNothing is the reverse, ready to be
    // widened. Both reach beyond kFarRow, the furthest row a point can have.
    double lowest = -2 * kFarRow, highest = 2 * kFarRow;
    bool IsEmpty() const { return lowest > highest; }
    void Widen(double row) {
        lowest = std::min(lowest, row);
        highest = std::max(highest, row);
    }
    void Narrow(const tRows& other) {
        lowest = std::max(lowest, other.lowest);
        highest = std::min(highest, other.highest);
    }
    int Lowest() const { return static_cast<int>(std::lround(std::clamp(lowest, 0.0, 256.0))); }
    int Highest() const { return static_cast<int>(std::lround(std::clamp(highest, 0.0, 256.0))); }
};
constexpr tRows kNothing{2 * kFarRow, -2 * kFarRow};
using tCover = std::array<tRows, kColumns>;

struct tPoint {
    double column, row;
};

// An outline's side, from left to right.
struct tSide {
    tPoint from, to;
    double RowAt(double column) const {
        return from.row + (to.row - from.row) * (column - from.column) / (to.column - from.column);
    }
};

// Row 128 is the middle of the screen and 200 rows span the range: with a middle of 0 V and a
// range of 8 V, 2 V lie at 128 + 2 * 200 / 8 = 178. The two ends are recognised by y itself, since
// scaling would spoil the markers. Clamping keeps later arithmetic finite.
tPoint PlaceOnScreen(double x, double y, const tMaskWindow& mask, const tScreenWindow& screen) {
    constexpr double centre = 128, rowsInRange = 200;
    const double column = (x * mask.deltaX + mask.x - screen.left) * kColumns / screen.width;
    const double volts = y * (mask.y2 - mask.y1) + mask.y1;
    const double row = y == kMaskTop      ? kFarRow
                       : y == kMaskBottom ? -kFarRow
                                          : centre + (volts - screen.middle) * rowsInRange / screen.range;
    return {std::clamp(column, -kFarRow, kFarRow), std::clamp(row, -kFarRow, kFarRow)};
}

// Upright sides cover nothing by themselves: their ends belong to their neighbours, too.
std::vector<tSide> SidesOf(const tMaskRegion& region, const tMaskWindow& mask, const tScreenWindow& screen) {
    std::vector<tSide> sides;
    // Starting from the last point closes the polygon. Since from is strictly left of to in each
    // side, RowAt never divides by zero.
    tPoint last = PlaceOnScreen(region.x.back(), region.y.back(), mask, screen);
    for (std::size_t i = 0; i < region.x.size(); ++i) {
        const tPoint next = PlaceOnScreen(region.x[i], region.y[i], mask, screen);
        if (last.column < next.column) sides.push_back({last, next});
        if (last.column > next.column) sides.push_back({next, last});
        last = next;
    }
    std::ranges::sort(sides, {}, [](const tSide& side) { return side.from.column; });
    return sides;
}

// Needs the sides sorted by their left ends, as SidesOf returns them. The corners cut the polygon
// into strips, and a column keeps only the rows that are covered at both edges of its part of each
// strip. If the upper side climbs from row 100 to 110 within a column and the lower one stays at
// 50, rows 50 to 100 remain.
tCover Cover(const std::vector<tSide>& sides) {
    constexpr double hair = 1e-6;  // of a column: what numbers with 15 digits lose
    tCover cover;
    cover.fill(kNothing);
    if (sides.empty()) return cover;
    std::vector<double> corners;
    for (const tSide& side : sides) corners.insert(corners.end(), {side.from.column, side.to.column});
    std::ranges::sort(corners);
    const auto within = [](double column) {
        return static_cast<std::size_t>(std::clamp(column, 0.0, double{kColumns}));
    };
    // Only columns that the polygon spans from edge to edge count: from 10.5 to 20 these are 11 to
    // 19, and from 10.2 to 10.8 there is none. The hair keeps a corner at 10.0000000001 from
    // losing column 10.
    const std::size_t first = within(std::ceil(corners.front() - hair)), end = within(corners.back() + hair);
    for (std::size_t column = first; column < end; ++column) cover[column] = {};

    // Between two neighbouring corners all sides are straight, and none crosses another one.
    std::vector<tSide> here;
    auto next = sides.begin();
    for (std::size_t i = 1; i < corners.size(); ++i) {
        const double left = corners[i - 1], right = corners[i];
        if (left == right) continue;
        // Sides enter once their left end is reached and leave where they end, so here holds just
        // those that span the strip.
        for (; next != sides.end() && next->from.column <= left; ++next) here.push_back(*next);
        std::erase_if(here, [=](const tSide& side) { return side.to.column <= left; });
        const auto narrow = [&](tRows& rows, double column) {
            tRows covered = kNothing;
            for (const tSide& side : here) covered.Widen(side.RowAt(column));
            rows.Narrow(covered);
        };
        // A column with a corner inside belongs to two strips: with one at 12.4, column 12 is
        // narrowed at 12 and 12.4, then at 12.4 and 13. The hair leaves out columns that a strip
        // touches only by rounding.
        for (std::size_t column = std::max(first, within(left + hair)); column < end && column < right - hair;
             ++column) {
            narrow(cover[column], std::max(left, static_cast<double>(column)));
            narrow(cover[column], std::min(right, static_cast<double>(column + 1)));
        }
    }
    return cover;
}

// Nothing passes, not even a trace beyond the screen.
void Fill(tMaskRows& rows, std::size_t column) {
    rows.top[column] = kLowest;
    rows.bottom[column] = kLowest + 1;
}

// A region that leaves nothing of the column still lets the trace pass that is beyond the screen on its free side.
void Add(const tRows& covered, ePlace place, std::size_t column, tMaskRows& rows) {
    const int lowest = covered.Lowest(), highest = covered.Highest();
    if (place == ePlace::top) {
        if (covered.lowest <= -kFarRow) return Fill(rows, column);
        // The limit is the last free row: an area from row 180 upwards gives 179. If it covers the
        // whole column, the limit is the row just below the screen. An area wholly above the
        // screen changes nothing.
        if (lowest <= kHighest) rows.top[column] = static_cast<std::uint8_t>(std::max(lowest, kLowest) - 1);
        return;
    }
    if (place == ePlace::bottom) {
        if (covered.highest >= kFarRow) return Fill(rows, column);
        if (highest >= kLowest) rows.bottom[column] = static_cast<std::uint8_t>(std::min(highest, kHighest) + 1);
        return;
    }
    if (highest < kLowest || lowest > kHighest) return;
    // These are the free rows next to the block: rows 100 to 120 give 99 and 121. Since upper is
    // at least 1, 0 can mark an unused column. The second block takes what the first can't; Fits
    // makes sure that there is no third.
    const auto lower = static_cast<std::uint8_t>(std::max(lowest - 1, 0)),
               upper = static_cast<std::uint8_t>(std::min(highest + 1, 255));
    tMaskRows::tBlock& block = rows.blocks[rows.blocks[0].upper[column] == 0 ? 0 : 1];
    block.lower[column] = lower;
    block.upper[column] = upper;
}

bool ForbidsNothing(const tMaskRows& rows) {
    const auto isFree = [](const tMaskRows::tLimits& limits, std::uint8_t free) {
        return std::ranges::all_of(limits, [=](std::uint8_t limit) { return limit == free; });
    };
    // The second block needs no look, since it is used only where the first one is taken.
    return isFree(rows.top, tMaskRows::kNoTop) && isFree(rows.bottom, tMaskRows::kNoBottom) &&
           isFree(rows.blocks[0].upper, 0);
}

}  // namespace

// mRegions holds the regions accepted so far, while all also includes refused ones and those still
// to come. So a region at the lower end must have the highest number of all that were given.
bool cMaskRegions::Fits(const tMaskRegion& region, std::span<const tMaskRegion> all) const {
    if (!IsPolygon(region)) return false;
    if (std::ranges::find(mRegions, region.number, &tMaskRegion::number) != mRegions.end()) return false;
    const ePlace place = PlaceOf(region);
    if (place == ePlace::top) return region.number == 0;
    if (place == ePlace::bottom)
        return std::ranges::none_of(all, [&](const tMaskRegion& other) { return other.number > region.number; });

    std::vector<tExtent> others;
    for (const tMaskRegion& other : mRegions)
        if (PlaceOf(other) == ePlace::middle) others.push_back(ExtentOf(other));
    const tExtent own = ExtentOf(region);
    // The number of overlapping regions can grow only at a left end, so it is enough to look at
    // those. With others from 0 to 0.4 and 0.3 to 0.6, one from 0.1 to 0.5 is refused because of
    // 0.3, while one from 0.4 to 0.5 fits.
    const auto isFull = [&](double x) {
        return own.Holds(x) && std::ranges::count_if(others, [=](const tExtent& other) { return other.Holds(x); }) >= 2;
    };
    return !isFull(own.left) && std::ranges::none_of(others, isFull, &tExtent::left);
}

bool cMaskRegions::Set(std::span<const tMaskRegion> regions) {
    Clear();
    std::vector<tMaskRegion> sorted(regions.begin(), regions.end());
    // Stable, so that of two regions with the same number the one given first is kept. Refused
    // regions don't stop the others: true only means that at least one is left.
    std::ranges::stable_sort(sorted, {}, &tMaskRegion::number);
    for (const tMaskRegion& region : sorted) {
        if (Fits(region, sorted))
            mRegions.push_back(region);
        else if (!mRefused)
            mRefused = region.number;
    }
    return !mRegions.empty();
}

void cMaskRegions::Clear() {
    mRegions.clear();
    mRefused.reset();
}

tMaskOnScreen cMaskRegions::Rows(const tMaskWindow& mask, const tScreenWindow& screen) const {
    tMaskOnScreen rows;
    bool isTooNarrow = false;
    rows.isValid = !mRegions.empty();
    for (const tMaskRegion& region : mRegions) {
        const tCover cover = Cover(SidesOf(region, mask, screen));
        for (std::size_t column = 0; column < cover.size(); ++column)
            if (!cover[column].IsEmpty()) Add(cover[column], PlaceOf(region), column, rows);
        const tExtent extent = ExtentOf(region);
        const double middle = PlaceOnScreen((extent.left + extent.right) / 2, 0, mask, screen).column;
        // An empty cover may also mean that the region is beside the screen, so its middle must
        // lie on it to count as too narrow.
        isTooNarrow |= middle >= 0 && middle < kColumns && std::ranges::all_of(cover, &tRows::IsEmpty);
    }
    for (tMaskRows::tBlock& block : rows.blocks) {
        const auto isUsed = [](std::uint8_t upper) { return upper != 0; };
        const auto first = std::ranges::find_if(block.upper, isUsed);
        // The walk back from the right below needs a used column to stop at.
        if (first == block.upper.end()) continue;
        block.left = static_cast<int>(first - block.upper.begin());
        while (block.upper[static_cast<std::size_t>(block.right)] == 0) --block.right;
    }
    rows.reach = isTooNarrow ? eMaskReach::tooNarrow : ForbidsNothing(rows) ? eMaskReach::offScreen : eMaskReach::whole;
    return rows;
}

namespace {

// An outline needs points only where it bends from a level line.
class cOutline {
public:
    cOutline(int number, double end) : mRegion{number, {}, {}}, mEnd(end) {}

    // On a level line the latest point is held back and replaced by the next one. Heights 2, 2, 2,
    // 3 put down the first point, drop the second, and put down the third only when 3 arrives. The
    // outline starts at mEnd, above or below its first point.
    void Add(double x, double y) {
        if (mRegion.x.empty() && y != mEnd) Put(x, mEnd);
        if (mHeld && y != mHeld->y) Put(mHeld->x, mHeld->y);
        if (!mRegion.x.empty() && mRegion.y.back() == y)
            mHeld = {x, y};
        else
            Put(x, y);
    }
    // Needs at least one Add before, and uses the outline up. The held point has to come before
    // the return to mEnd, or the level line would be cut short. Ending there lets PlaceOf
    // recognise the region.
    tMaskRegion Close() {
        if (mHeld) Put(mHeld->x, mHeld->y);
        if (mRegion.y.back() != mEnd) Put(mRegion.x.back(), mEnd);
        return std::move(mRegion);
    }

private:
    void Put(double x, double y) {
        mRegion.x.push_back(x);
        mRegion.y.push_back(y);
        mHeld.reset();
    }

    struct tHeld {
        double x, y;
    };
    tMaskRegion mRegion;
    double mEnd;
    std::optional<tHeld> mHeld;
};

}  // namespace

std::vector<tMaskRegion> MakeEnvelopeRegions(std::span<const double> times, std::span<const double> maxima,
                                             std::span<const double> minima, const tMaskWindow& window) {
    // Maxima and minima need a value for each time. The window is checked because x and height
    // divide by its width and height.
    if (times.size() < 2 || window.deltaX <= 0 || window.y1 == window.y2) return {};
    cOutline top(0, kMaskTop), bottom(1, kMaskBottom);
    const auto height = [&](double volts) {
        // The markers for a free side pass unscaled, or they would no longer be recognised.
        // Otherwise, in a window from -4 V to 4 V, 2 V become 0.75.
        return volts == kMaskTop || volts == kMaskBottom ? volts : (volts - window.y1) / (window.y2 - window.y1);
    };
    for (std::size_t i = 0; i < times.size(); ++i) {
        const double x = (times[i] - window.x) / window.deltaX;
        top.Add(x, height(maxima[i]));
        bottom.Add(x, height(minima[i]));
    }
    return {top.Close(), bottom.Close()};
}

}  // namespace orvista
