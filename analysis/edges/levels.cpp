#include "analysis/edges/levels.h"

#include <algorithm>
#include <cmath>

#include "analysis/edges/measurement_source.h"
#include "analysis/edges/sample_blocks.h"
#include "analysis/edges/thresholds.h"
#include "hardware/records/hardware_histogram.h"

namespace orvista {
namespace {

bool IsWide(const tWaveBuffer& buffer) {
    return buffer.scale.centre == 32768;
}

// In 16-bit codes. A reduced point counts by its code, and its extremes by themselves.
struct tSpan {
    int code;
    int low;
    int high;
};
tSpan SpanOf(std::uint8_t code) {
    return {code << 8, code << 8, code << 8};
}
tSpan SpanOf(std::uint16_t code) {
    return {code, code, code};
}
tSpan SpanOf(const tWavePoint& point) {
    return {(point.first ? point.first : point.maximum) << 8, point.minimum << 8, point.maximum << 8};
}

class cExtremes {
public:
    template <class T>
    void Count(std::span<const T> samples, int first, std::array<std::uint32_t, 256>& bins) {
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const tSpan span = SpanOf(samples[i]);
            if (span.code < 256) continue;  // a hole
            ++bins[static_cast<std::size_t>(span.code >> 8)];
            if (span.low < mLow) mLow = span.low, mLowAt = first + static_cast<int>(i);
            if (span.high > mHigh) mHigh = span.high, mHighAt = first + static_cast<int>(i);
        }
    }
    void Store(tWaveLevels& levels) const {
        if (mHighAt < 0) return;
        levels.mRawMin = static_cast<std::uint16_t>(mLow);
        levels.mRawMax = static_cast<std::uint16_t>(mHigh);
        levels.mRawMinIndex = mLowAt;
        levels.mRawMaxIndex = mHighAt;
    }

private:
    int mLow = 65536, mLowAt = -1;
    int mHigh = -1, mHighAt = -1;
};

// The histogram's bins where the signal rests: the fullest one of each half, if it stands out.
class cNormHist {
public:
    explicit cNormHist(const tWaveLevels& levels)
        : mCounts(levels.mHistogram),
          mLow(levels.mRawMin >> 8),
          mHigh(levels.mRawMax >> 8),
          mGuard(std::max(5 * (mHigh - mLow) / 100, 4)),
          mMid(mLow + (mHigh - mLow) / 2) {}

    int FindBase() const { return FindMode(mLow, mMid - mGuard, 1); }  // -1: none stands out
    int FindTop() const { return FindMode(mHigh, mMid + mGuard, -1); }

private:
    std::uint64_t CountAt(int bin) const {
        return bin < mLow || bin > mHigh ? 0 : mCounts[static_cast<std::size_t>(bin)];
    }
    int FindMode(int from, int to, int step) const {
        int mode = -1, bins = 0;
        std::uint64_t total = 0;
        for (int bin = from; (to - bin) * step >= 0; bin += step, ++bins) {
            if (mode < 0 || CountAt(bin) > CountAt(mode)) mode = bin;
            total += CountAt(bin);
        }
        const std::uint64_t around = CountAt(mode - 1) + CountAt(mode) + CountAt(mode + 1);
        return total > 0 && around * static_cast<std::uint64_t>(bins) > 10 * total ? mode : -1;
    }

    const std::array<std::uint32_t, 256>& mCounts;
    const int mLow;
    const int mHigh;
    const int mGuard;
    const int mMid;
};

void FindTopAndBase(tWaveLevels& levels, bool wide) {
    const cNormHist histogram(levels);
    // The lowest bin holds what is clipped, which is its lowest code.
    const auto codeOf = [wide](int bin) { return bin * 256 + (wide && bin > 1 ? 128 : 0); };
    levels.mLevelFlags = 0;
    levels.mRawBase = levels.mRawMin;
    levels.mRawTop = levels.mRawMax;
    if (const int base = histogram.FindBase(); base >= 0) {
        levels.mRawBase = static_cast<std::uint16_t>(std::max<int>(codeOf(base), levels.mRawMin));
        levels.mLevelFlags |= baseIsMode;
    }
    if (const int top = histogram.FindTop(); top >= 0) {
        levels.mRawTop = static_cast<std::uint16_t>(std::min<int>(codeOf(top), levels.mRawMax));
        levels.mLevelFlags |= topIsMode;
    }
}

void ConvertToMeasurementCodes(tWaveLevels& levels, bool inverted) {
    if (levels.mHistCount == 0) {  // all of them holes
        levels.mMinCode = levels.mMaxCode = levels.mBaseCode = levels.mTopCode = kHoleCode;
        return;
    }
    const auto convert = [inverted](std::uint16_t raw) {
        return static_cast<std::int16_t>(inverted ? 2048 - (raw >> 4) : (raw >> 4) - 2048);
    };
    levels.mMinCode = convert(inverted ? levels.mRawMax : levels.mRawMin);
    levels.mMaxCode = convert(inverted ? levels.mRawMin : levels.mRawMax);
    levels.mBaseCode = convert(inverted ? levels.mRawTop : levels.mRawBase);
    levels.mTopCode = convert(inverted ? levels.mRawBase : levels.mRawTop);
    levels.mMinIndex = inverted ? levels.mRawMaxIndex : levels.mRawMinIndex;
    levels.mMaxIndex = inverted ? levels.mRawMinIndex : levels.mRawMaxIndex;
}

void SetRangeFlags(tWaveLevels& levels, bool wide) {
    constexpr int limit = 2031;
    if (levels.mMinCode < -limit) {
        levels.mLevelFlags |= minimumClipped;
        if (levels.mBaseCode == levels.mMinCode) levels.mLevelFlags |= baseClipped;
    }
    if (levels.mMaxCode > limit) {
        levels.mLevelFlags |= maximumClipped;
        if (levels.mTopCode == levels.mMaxCode) levels.mLevelFlags |= topClipped;
    }
    if (levels.mMaxCode - levels.mMinCode < (wide ? 50 : 100)) levels.mLevelFlags |= lowSignal;
}

}  // namespace

bool BuildHistogram(tWaveBuffer& buffer) {
    if (IsMemoryType(buffer.type)) return ReadHistogram(buffer, IsSigPathHalted);
    tWaveLevels& levels = buffer.levels;
    levels.mHistogram.fill(0);
    levels.mRawMin = levels.mRawMax = 0;
    levels.mHistValid = false;
    cExtremes extremes;
    if (!buffer.HasSamples() || !ForEachAnalogBlock(buffer, [&](auto samples, int first) {
            extremes.Count(samples, first, levels.mHistogram);
            return true;
        }))
        return false;
    extremes.Store(levels);
    levels.mHistCount = 0;
    for (const std::uint32_t count : levels.mHistogram) levels.mHistCount += count;
    return levels.mHistValid = true;
}

bool EnsureLevels(tWaveBuffer& buffer) {
    tWaveLevels& levels = buffer.levels;
    if (!(levels.mLevelFlags & noLevels)) return true;
    if (!levels.mHistValid && !BuildHistogram(buffer)) return false;
    const bool wide = IsWide(buffer);
    FindTopAndBase(levels, wide);
    ConvertToMeasurementCodes(levels, buffer.scale.scale < 0);
    SetRangeFlags(levels, wide);
    levels.mVoltsPerCode = std::abs(buffer.scale.scale) * (wide ? 16 : 1.0 / 16);
    levels.mOffsetVolts = buffer.scale.offset;
    ComputeCodeThresholds(buffer);
    return true;
}

}  // namespace orvista
