#include "board/display/trace_drawing.h"

#include <algorithm>
#include <cmath>

namespace board {

CodeRows::CodeRows(const Scale& scale) : lowest(scale.lowest), highest(scale.highest), mScale(scale) {
    mRows[0] = hole;
    for (int code = 1; code < 256; ++code) {
        const int stored = scale.mirrored ? std::min(256 - code, 255) : code;
        const int row = (stored * scale.gain >> 7) + scale.offset;
        mRows[code] = static_cast<std::int16_t>(std::clamp(row, lowest - 1, highest + 1));
    }
}

float CodeRows::Exactly(std::uint8_t code) const {
    const int stored = mScale.mirrored ? 256 - code : code;
    return static_cast<float>(stored * mScale.gain) / 128.0f + static_cast<float>(mScale.offset);
}

// The configuration's low bits tell how steep the grading is: 0 draws all pixels alike.
Grading::Grading(std::uint32_t configuration) {
    constexpr std::uint32_t graded = 0x800;
    constexpr double darkest = 64, brightest = 255, dimming = 1.5, steepest = 50;
    constexpr double line = 1.0 / 3;  // a flat line's noise spreads over three rows
    const std::uint32_t upper = configuration >> 4 & 7, low = configuration & 7;
    const double steepness = configuration & graded ? (configuration & 8 ? 8 * (upper + 1) + low : low) : 0;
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
        mSamples[sample + 1] += 1;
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

}  // namespace

void DrawTrace(std::span<const Column> points, const Buckets& columns, const CodeRows& rows, const Grading& grading,
               bool joined, int channel, WaveformPlane& plane) {
    if (points.empty()) return;
    BucketWalk walk(columns);
    Hits hits;
    int lastLow = CodeRows::hole, lastHigh = CodeRows::hole;
    std::size_t place = 0;
    const int end = std::min(columns.last, WaveformPlane::width - 1);
    for (int column = columns.first; column <= end; ++column) {
        const std::uint32_t size = walk.Next();
        const std::size_t from = std::min(place, points.size() - 1);
        const std::size_t count = std::min<std::size_t>(std::max(size, 1u), points.size() - from);
        place += size;
        for (const Column& point : points.subspan(from, count)) {
            if (point.min == 0) {
                lastLow = CodeRows::hole;
                continue;
            }
            const int one = rows.At(point.min), other = rows.At(point.max);
            const int low = std::min(one, other), high = std::max(one, other);
            const bool reaches = joined && lastLow != CodeRows::hole;
            hits.Add(reaches ? std::min(low, lastHigh + 1) : low, reaches ? std::max(high, lastLow - 1) : high,
                     rows.At(point.any));
            lastLow = low;
            lastHigh = high;
        }
        hits.Take(rows.lowest, rows.highest, [&](int row, float share) {
            const std::uint16_t code = TraceCode(channel, grading.Level(share));
            plane.Set(WaveformPlane::left + column, RowOfCode(row), code);
            plane.Set(WaveformPlane::left + column, RowOfCode(row) + 1, code);
        });
    }
}

namespace {

struct Spot {
    float x, y;  // panel pixels
};

// The light that a beam leaves, which moves from spot to spot in equal times.
class Exposure {
public:
    void Draw(Spot from, Spot to) {
        const float dx = to.x - from.x, dy = to.y - from.y;
        const int steps = std::max(1, static_cast<int>(std::ceil(std::max(std::abs(dx), std::abs(dy)))));
        const float light = 1.0f / static_cast<float>(steps);
        for (int i = 1; i <= steps; ++i) Dot({from.x + dx * i * light, from.y + dy * i * light}, light);
    }
    void Dot(Spot spot, float light) {
        const int x = static_cast<int>(spot.x), y = static_cast<int>(spot.y);
        if (WaveformPlane::Inside(x, y)) mLight[Index(x, y)] += light;
    }
    void Develop(int channel, WaveformPlane& plane) const {
        constexpr float darkest = 90, range = 165, enough = 4;
        for (int y = WaveformPlane::top; y <= WaveformPlane::bottom; ++y)
            for (int x = WaveformPlane::left; x <= WaveformPlane::right; ++x) {
                const float light = mLight[Index(x, y)];
                if (light <= 0) continue;
                const float level = darkest + range * std::min(std::sqrt(light / enough), 1.0f);
                plane.At(x, y) = TraceCode(channel, static_cast<int>(level));
            }
    }

private:
    static std::size_t Index(int x, int y) {
        return static_cast<std::size_t>((y - WaveformPlane::top) * WaveformPlane::width + x - WaveformPlane::left);
    }
    std::vector<float> mLight =
        std::vector<float>(static_cast<std::size_t>(WaveformPlane::width) * WaveformPlane::height);
};

}  // namespace

void DrawPairs(std::span<const Column> across, const CodeRows& columns, std::span<const Column> up,
               const CodeRows& rows, bool joined, int channel, WaveformPlane& plane) {
    Exposure exposure;
    bool connected = false;
    Spot last{};
    for (std::size_t i = 0; i < std::min(across.size(), up.size()); ++i) {
        if (across[i].first == 0 || up[i].first == 0) {
            connected = false;
            continue;
        }
        const Spot spot{WaveformPlane::left + 4 * columns.Exactly(across[i].first),
                        WaveformPlane::top + 2 * (static_cast<float>(rows.highest) - rows.Exactly(up[i].first)) + 1};
        if (joined && connected)
            exposure.Draw(last, spot);
        else
            exposure.Dot(spot, 1);
        connected = true;
        last = spot;
    }
    exposure.Develop(channel, plane);
}

}  // namespace board
