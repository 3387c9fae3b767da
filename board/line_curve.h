/*
 * Keeps a curve as knots joined by straight lines, and finds levels, areas, extremes, slopes and
 * crossings on it. Knots go in through Add in order of time, at least two of them; then Finish
 * builds the indexes that the searches need. Buckets lead quickly from a time to its line, and the
 * ranges of groups of lines let Extend and Crossing pass over long stretches without looking at
 * each knot.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "board/line_levels.h"

namespace board {

// Straight lines from knot to knot over one stretch of time.
class LineCurve {
public:
    // The area grows by a trapezoid: levels 1 and 3, two ticks apart, add 4. It comes before the
    // other two rows grow, while their last entries are still the previous knot.
    void Add(double at, double level) {
        if (!mAt.empty())
            mArea.push_back(mArea.back() + (mLevel.back() + level) / 2 * (at - mAt.back()));
        else
            mArea.push_back(0);
        mAt.push_back(at);
        mLevel.push_back(level);
    }
    void Finish() {
        // Buckets divide the time from 0 to the last knot, about two lines to each. 8 lines make 4
        // stretches and 5 entries; the extra one bounds the search in the last stretch.
        mBuckets.resize(std::max<std::size_t>(Lines() / 2, 1) + 1);
        mPerTick = static_cast<double>(mBuckets.size() - 1) / mAt.back();
        for (std::size_t line = 0, i = 0; i < mBuckets.size(); ++i) {
            while (line + 1 < Lines() && mAt[line + 1] * mPerTick <= static_cast<double>(i)) ++line;
            mBuckets[i] = static_cast<std::uint32_t>(line);
        }
        // Neighbouring groups share the knot between them, so the range of a group holds both ends
        // of each of its lines.
        for (std::size_t line = 0; line < Lines(); line += group) mGroups.push_back(Reach(line, line + group));
        mAll = Reach(0, Lines());
    }

    std::size_t Lines() const { return mAt.size() - 1; }
    double End(std::size_t line) const { return mAt[line + 1]; }
    const Range& All() const { return mAll; }
    double Area() const { return mArea.back(); }

    std::size_t LineAt(double place) const {
        const auto bucket = static_cast<std::size_t>(std::max(place * mPerTick, 0.0));
        if (bucket + 1 >= mBuckets.size()) return Lines() - 1;
        const auto first = mAt.begin() + mBuckets[bucket] + 1, last = mAt.begin() + mBuckets[bucket + 1] + 1;
        return static_cast<std::size_t>(std::upper_bound(first, last, place) - mAt.begin()) - 1;
    }
    double Level(std::size_t line, double place) const {
        return mLevel[line] + (mLevel[line + 1] - mLevel[line]) * ((place - mAt[line]) / (mAt[line + 1] - mAt[line]));
    }
    LineRest Rest(std::size_t line, double place) const {
        const double slope = (mLevel[line + 1] - mLevel[line]) / (mAt[line + 1] - mAt[line]);
        return {mLevel[line] + slope * (place - mAt[line]), slope, static_cast<Time>(mAt[line + 1] - place)};
    }
    double AreaUpTo(double place) const {
        const std::size_t line = LineAt(place);
        return mArea[line] + (mLevel[line] + Level(line, place)) / 2 * (place - mAt[line]);
    }
    // The steepest way by at least so many volts: single codes of a table make steps that aren't the signal's.
    double Steepest(double change) const {
        double slope = 0;
        for (std::size_t i = 0, k = 1; i < Lines(); ++i) {
            // k never moves back, so one pass over the knots is enough. Levels 0, 1, 3 at ticks 0,
            // 1, 2 with a change of 2 give slopes 1.5 and 2, hence 2.
            k = std::max(k, i + 1);
            while (k < Lines() && std::abs(mLevel[k] - mLevel[i]) < change) ++k;
            const double way = std::abs(mLevel[k] - mLevel[i]);
            if (way >= change) slope = std::max(slope, way / (mAt[k] - mAt[i]));
        }
        return slope;
    }

    void Extend(Range& range, double from, double to) const {
        const std::size_t first = LineAt(from), last = LineAt(to);
        const double start = Level(first, from), end = Level(last, to);
        range = {std::min({range.min, start, end}), std::max({range.max, start, end})};
        for (std::size_t knot = first + 1; knot <= last;) {
            const bool whole = knot % group == 0 && knot + group <= last;
            const Range part = whole ? mGroups[knot / group] : Range{mLevel[knot], mLevel[knot]};
            range = {std::min(range.min, part.min), std::max(range.max, part.max)};
            knot += whole ? group : 1;
        }
    }

    // The first place from `from` on where the level reaches the threshold; negative when it doesn't.
    double Crossing(double from, double threshold, Direction direction) const {
        // A start exactly on the threshold doesn't count as a crossing. Rising from 0 at tick 10
        // to 4 at tick 20, threshold 1 is met at 12.5.
        std::size_t line = LineAt(from);
        double start = Level(line, from), at = from;
        for (;;) {
            const double end = mLevel[line + 1];
            if (direction == Direction::rising ? start < threshold && end >= threshold
                                               : start > threshold && end <= threshold)
                return at + (mAt[line + 1] - at) * (threshold - start) / (end - start);
            ++line;
            // Groups can be skipped from their first line on; the step may go past the end, which
            // the next check catches.
            while (line % group == 0 && line < Lines() && !Crosses(mGroups[line / group], threshold, direction))
                line += group;
            if (line >= Lines()) return -1;
            start = mLevel[line];
            at = mAt[line];
        }
    }

private:
    static constexpr std::size_t group = 32;

    Range Reach(std::size_t first, std::size_t last) const {
        const auto [min, max] =
            std::minmax_element(mLevel.begin() + first, mLevel.begin() + std::min(last, Lines()) + 1);
        return {*min, *max};
    }

    std::vector<double> mAt, mLevel, mArea;  // the area below the lines up to each knot
    std::vector<std::uint32_t> mBuckets;     // the line at evenly spread places
    std::vector<Range> mGroups;
    double mPerTick = 0;
    Range mAll{};
};

}  // namespace board
