#include "board/display/xy_figure.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace board {

namespace {

constexpr int spots = 8192;

// Where a channel puts the beam at any time of its record.
class Deflection {
public:
    struct Place {
        float code = 0;
        bool rests = false;  // it goes nowhere now
    };

    Deflection(const AcquisitionRecord& record, const XyAxis& axis) : mRecord(record), mChannel(axis.channel) {
        const Buckets& buckets = axis.points.buckets;
        mLength = (buckets.middleSize + buckets.fraction * 0x1p-32) * buckets.Count();
        // The window begins between two samples; buckets take those from there on.
        mBegin = static_cast<double>(axis.points.first) + buckets.start * 0x1p-32 - (buckets.middleSize > 0 ? 1 : 0);
    }

    Place At(double share) const {
        const double time = mBegin + share * mLength;
        const auto sample = static_cast<std::int64_t>(std::floor(time));
        const double part = time - static_cast<double>(sample);
        return FormatOf(mRecord.mode).element == Element::code ? AmongCodes(sample, part) : AmongMeans(sample, part);
    }

private:
    // The samples around tell more than their codes: as long as they follow a straight line, it has less noise than
    // each of them.
    Place AmongCodes(std::int64_t sample, double part) const {
        constexpr int half = 8;
        constexpr float noise = 2, still = 0.5f;
        std::array<std::uint8_t, 2 * half> codes;
        mRecord.Codes(mChannel, sample + 1 - half, codes);
        const float first = static_cast<float>(std::accumulate(codes.begin(), codes.begin() + half, 0)) / half,
                    second = static_cast<float>(std::accumulate(codes.begin() + half, codes.end(), 0)) / half;
        const float middle = (first + second) / 2, slope = (second - first) / half;
        float furthest = 0;
        for (int i = 0; i < 2 * half; ++i) {
            const float line = middle + slope * (static_cast<float>(i - half) + 0.5f);
            furthest = std::max(furthest, std::abs(static_cast<float>(codes[i]) - line));
        }
        if (furthest <= noise)
            return {middle + slope * (static_cast<float>(part) - 0.5f), std::abs(second - first) < still};
        return {static_cast<float>(Between(codes, part))};
    }

    Place AmongMeans(std::int64_t sample, double part) const {
        const double one = mRecord.Mean(mChannel, sample), next = mRecord.Mean(mChannel, sample + 1);
        return {static_cast<float>((one + (next - one) * part) / 256), std::abs(next - one) < 128};
    }

    const AcquisitionRecord& mRecord;
    int mChannel;
    double mBegin, mLength;  // samples
};

struct Spot {
    float x, y;  // panel pixels
};

// The light that the beam leaves, which takes the same time from each spot to the next one.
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
    void Develop(const Grading& grading, int channel, WaveformPlane& plane) const {
        constexpr float all = 12;
        for (int y = WaveformPlane::top; y <= WaveformPlane::bottom; ++y)
            for (int x = WaveformPlane::left; x <= WaveformPlane::right; ++x)
                if (const float light = mLight[Index(x, y)]; light > 0)
                    plane.At(x, y) = TraceCode(channel, grading.Level(light / all));
    }

private:
    static std::size_t Index(int x, int y) {
        return static_cast<std::size_t>((y - WaveformPlane::top) * WaveformPlane::width + x - WaveformPlane::left);
    }
    std::vector<float> mLight =
        std::vector<float>(static_cast<std::size_t>(WaveformPlane::width) * WaveformPlane::height);
};

// Between distant spots the beam may have gone round many times. A line is only true when it rested at both.
bool IsNear(Spot a, Spot b) {
    constexpr float near = 8;
    return std::abs(a.x - b.x) < near && std::abs(a.y - b.y) < near;
}

}  // namespace

void DrawFigure(const FinishedRecord& record, const XyAxis& across, const XyAxis& up, const Grading& grading,
                bool joined, WaveformPlane& plane) {
    if (across.points.buckets.Count() == 0) return;
    const Deflection x(record.analog, across), y(record.analog, up);
    Exposure exposure;
    Spot last{};
    bool rested = false;
    for (int i = 0; i < spots; ++i) {
        const Deflection::Place column = x.At((i + 0.5) / spots), row = y.At((i + 0.5) / spots);
        const Spot spot{WaveformPlane::left + 4 * across.rows.Exactly(column.code),
                        WaveformPlane::top + 2 * (static_cast<float>(up.rows.highest) - up.rows.Exactly(row.code)) + 1};
        const bool rests = column.rests && row.rests;
        if (joined && i > 0 && (IsNear(last, spot) || (rested && rests)))
            exposure.Draw(last, spot);
        else
            exposure.Dot(spot, 1);
        last = spot;
        rested = rests;
    }
    exposure.Develop(grading, across.channel, plane);
}

}  // namespace board
