#include "board/display/trace_drawing.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <utility>

#include "registers/trace_plotters.h"

namespace board {

CodeRows::CodeRows(const Scale& scale) : lowest(scale.lowest), highest(scale.highest), mScale(scale) {
    mRows[0] = hole;
    for (int code = 1; code < 256; ++code) {
        const int stored = scale.mirrored ? std::min(256 - code, 255) : code;
        const int row = (stored * scale.gain >> 7) + scale.offset;
        mRows[code] = static_cast<std::int16_t>(std::clamp(row, lowest - 1, highest + 1));
    }
}

float CodeRows::Exactly(float code) const {
    const float stored = mScale.mirrored ? 256 - code : code;
    return stored * static_cast<float>(mScale.gain) / 128.0f + static_cast<float>(mScale.offset);
}

// Steepness 0 draws all pixels alike.
Grading::Grading(std::uint32_t configuration) {
    constexpr double darkest = 64, brightest = 255, dimming = 1.5, steepest = 50;
    constexpr double line = 0.5;  // a flat line has half of its hits in one row, the others are noise beside it
    const double steepness = reg::SteepnessOf(configuration);
    for (int i = 0; i < 256; ++i) {
        const double share = i * i / (255.0 * 255.0);
        const double range = brightest - darkest - dimming * steepness;
        mLevels[i] =
            static_cast<std::uint8_t>(darkest + range * std::pow(std::min(share / line, 1.0), steepness / steepest));
    }
}

std::uint8_t Grading::Level(float share) const {
    return mLevels[static_cast<int>(std::sqrt(std::clamp(share, 0.0f, 1.0f)) * 255.0f)];
}

namespace {

// How often a column's rows are hit.
class Hits {
public:
    // A point stands for many samples: one of them is known, the others spread over its bar.
    void Add(int low, int high, int sample) {
        const float weight = 1.0f / static_cast<float>(high - low + 1);
        mBars[low + 1] += weight;
        mBars[high + 2] -= weight;
        mSamples[std::clamp(sample, low, high) + 1] += 1;
        ++mCount;
        mLow = std::min(mLow, low);
        mHigh = std::max(mHigh, high);
    }

    // Draws the rows from `lowest` to `highest` with their share of all hits.
    template <class Draw>
    void Take(int lowest, int highest, Draw draw) {
        if (mHigh < mLow) return;
        // Few samples in a high column say little about a single row, but more about it and its neighbours.
        constexpr int enough = 12;
        constexpr float known = 0.8f;  // of the light
        const int reach = enough * (mHigh - mLow) / (2 * mCount);
        const float perBar = (1 - known) / static_cast<float>(mCount), perSample = known / static_cast<float>(mCount);
        float bar = 0, samples = 0;
        int from = mLow, to = mLow;  // rows whose samples are in the sum
        for (int row = mLow; row <= mHigh; ++row) {
            bar += mBars[row + 1];
            for (; to <= std::min(row + reach, mHigh); ++to) samples += mSamples[to + 1];
            for (; from < row - reach; ++from) samples -= mSamples[from + 1];
            if (row >= lowest && row <= highest)
                draw(row, perBar * bar + perSample * samples / static_cast<float>(to - from));
        }
        std::fill(&mBars[mLow + 1], &mBars[mHigh + 3], 0.0f);
        std::fill(&mSamples[mLow + 1], &mSamples[mHigh + 2], 0.0f);
        mLow = 256;
        mHigh = -1;
        mCount = 0;
    }

private:
    // Rows begin one place later: the row below the window has a place, too.
    std::array<float, 260> mBars{}, mSamples{};
    int mLow = 256, mHigh = -1, mCount = 0;
};

// Each column with its points.
template <class Do>
void ForColumns(std::span<const Column> points, const Buckets& columns, Do act) {
    if (points.empty()) return;
    BucketWalk walk(columns);
    std::size_t place = 0;
    const int end = std::min(columns.last, WaveformPlane::width - 1);
    for (int column = columns.first; column <= end; ++column) {
        const std::uint32_t size = walk.Next();
        const std::size_t from = std::min(place, points.size() - 1);
        const std::size_t count = std::min<std::size_t>(std::max(size, 1u), points.size() - from);
        place += size;
        act(column, points.subspan(from, count));
    }
}

CodeRange ExtremePoints(std::span<const Column> points) {
    using Bytes = std::uint8_t __attribute__((vector_size(16)));  // four points
    using Words = std::uint32_t __attribute__((vector_size(16)));
    constexpr std::size_t together = sizeof(Bytes) / sizeof(Column);
    CodeRange range;
    if (points.size() < together) {
        for (const Column& point : points) range = {std::min(range.min, point.min), std::max(range.max, point.max)};
        return range;
    }
    const auto load = [&](std::size_t at) {
        Bytes bytes;
        std::memcpy(&bytes, &points[at], sizeof bytes);
        return bytes;
    };
    // The last four may have been looked at before.
    Bytes low = load(points.size() - together), high = low;
    for (std::size_t i = 0; i + together < points.size(); i += together) {
        const Bytes next = load(i);
        low = next < low ? next : low;
        high = next > high ? next : high;
    }
    const auto fold = [&](Words otherLow, Words otherHigh) {
        const Bytes lows = reinterpret_cast<Bytes>(otherLow), highs = reinterpret_cast<Bytes>(otherHigh);
        low = lows < low ? lows : low;
        high = highs > high ? highs : high;
    };
    const auto words = [](Bytes bytes) { return reinterpret_cast<Words>(bytes); };
    fold(__builtin_shufflevector(words(low), words(low), 2, 3, 0, 1),
         __builtin_shufflevector(words(high), words(high), 2, 3, 0, 1));
    fold(__builtin_shufflevector(words(low), words(low), 1, 0, 3, 2),
         __builtin_shufflevector(words(high), words(high), 1, 0, 3, 2));
    return {low[offsetof(Column, min)], high[offsetof(Column, max)]};
}

struct RowRange {
    int low = 1000, high = -1000;  // none
};

// Goes from point to point; when these are joined, each one's rows reach to those of the one before.
class Pen {
public:
    Pen(const CodeRows& rows, bool joined) : mRows(rows), mJoined(joined) {}

    RowRange Move(CodeRange codes) {
        if (codes.min == 0) return mLast = {};
        const int one = mRows.At(codes.min), other = mRows.At(codes.max);
        const RowRange rows{std::min(one, other), std::max(one, other)}, last = std::exchange(mLast, rows);
        if (!mJoined || last.low > last.high) return rows;
        return {std::min(rows.low, last.high + 1), std::max(rows.high, last.low - 1)};
    }

private:
    const CodeRows& mRows;
    bool mJoined;
    RowRange mLast;
};

}  // namespace

void DrawTrace(std::span<const Column> points, const Buckets& columns, const CodeRows& rows, const Grading& grading,
               bool joined, int channel, WaveformPlane& plane) {
    Hits hits;
    Pen pen(rows, joined);
    ForColumns(points, columns, [&](int column, std::span<const Column> part) {
        for (const Column& point : part)
            if (const auto [low, high] = pen.Move({point.min, point.max}); low <= high)
                hits.Add(low, high, rows.At(point.any));
        hits.Take(rows.lowest, rows.highest, [&](int row, float share) {
            const std::uint16_t code = TraceCode(channel, grading.Level(share));
            plane.Set(WaveformPlane::left + column, RowOfCode(row), code);
            plane.Set(WaveformPlane::left + column, RowOfCode(row) + 1, code);
        });
    });
}

void CollectBars(std::span<const Column> points, const Buckets& columns, const CodeRows& rows, bool joined,
                 std::vector<Bar>& bars) {
    Pen pen(rows, joined);
    ForColumns(points, columns, [&](int column, std::span<const Column> part) {
        const auto add = [&](RowRange bar) {
            bar = {std::max(bar.low, rows.lowest), std::min(bar.high, rows.highest)};
            if (bar.low <= bar.high) bars.push_back({column, bar.low, bar.high});
        };
        // Joined points leave no gap, so those of a column are one bar.
        if (const CodeRange all = ExtremePoints(part); joined && all.min != 0) {
            add(pen.Move(all));
            pen.Move({part.back().min, part.back().max});
            return;
        }
        RowRange bar;
        for (const Column& point : part) {
            const RowRange next = pen.Move({point.min, point.max});
            if (bar.low <= bar.high && (next.low > bar.high + 1 || next.high < bar.low - 1))
                add(std::exchange(bar, {}));
            bar = {std::min(bar.low, next.low), std::max(bar.high, next.high)};
        }
        add(bar);
    });
}

}  // namespace board
