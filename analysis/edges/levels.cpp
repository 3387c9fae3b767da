#include "analysis/edges/levels.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "analysis/edges/measurement_source.h"
#include "analysis/edges/sample_blocks.h"
#include "analysis/edges/thresholds.h"
#include "hardware/records/hardware_histogram.h"

namespace orvista {
namespace {

bool IsWide(const tWaveBuffer& buffer) {
    return buffer.scale.centre == 32768;
}

// Bin 0 holds the holes. A reduced point counts by its code, and its extremes by themselves: 16-bit codes, of a hole
// above all others and below them.
constexpr int aboveAll = 65536, belowAll = 255;
int BinOf(std::uint8_t code) {
    return code;
}
int LowOf(std::uint8_t code) {
    return code == 0 ? aboveAll : code << 8;
}
int HighOf(std::uint8_t code) {
    return code << 8;
}
int BinOf(std::uint16_t code) {
    return code >> 8;
}
int LowOf(std::uint16_t code) {
    return code < 256 ? aboveAll : code;
}
int HighOf(std::uint16_t code) {
    return code;
}
int BinOf(const tWavePoint& point) {
    return point.first ? point.first : point.maximum;
}
int LowOf(const tWavePoint& point) {
    return (point.first | point.maximum) == 0 ? aboveAll : point.minimum << 8;
}
int HighOf(const tWavePoint& point) {
    return point.maximum << 8;
}

class cExtremes {
public:
    // Signals rest: the same bin counts again and again, which is faster when four of them take turns.
    template <class T>
    void Count(std::span<const T> samples, int first) {
        constexpr std::size_t together = 2048;
        for (std::size_t at = 0; at < samples.size(); at += together) {
            const std::span<const T> block = samples.subspan(at, std::min(together, samples.size() - at));
            std::array<std::uint8_t, together> bins;
            std::ranges::transform(block, bins.begin(), [](const T& sample) { return std::uint8_t(BinOf(sample)); });
            std::size_t i = 0;
            for (; i + 4 <= block.size(); i += 4)
                for (std::size_t k = 0; k < 4; ++k) ++mBins[k][bins[i + k]];
            for (; i < block.size(); ++i) ++mBins[0][bins[i]];
            FindExtremes(block, first + static_cast<int>(at));
        }
    }
    void Store(tWaveLevels& levels) const {
        for (std::size_t bin = 1; bin < 256; ++bin)
            levels.mHistogram[bin] = mBins[0][bin] + mBins[1][bin] + mBins[2][bin] + mBins[3][bin];
        if (mHighAt < 0) return;
        levels.mRawMin = static_cast<std::uint16_t>(mLow);
        levels.mRawMax = static_cast<std::uint16_t>(mHigh);
        levels.mRawMinIndex = mLowAt;
        levels.mRawMaxIndex = mHighAt;
    }

private:
    struct tRange {
        int low = aboveAll, high = belowAll;
    };
    template <class T>
    static tRange RangeOf(std::span<const T> block) {
        tRange range;
        for (const T& sample : block) {
            range.low = std::min(range.low, LowOf(sample));
            range.high = std::max(range.high, HighOf(sample));
        }
        return range;
    }
    // Byte by byte, as many as a register holds. With holes, which are 0, it takes the long way.
    static tRange RangeOf(std::span<const tWavePoint> block) {
        constexpr std::size_t together = 16, points = together / sizeof(tWavePoint);
        std::array<std::uint8_t, together> lows, highs{}, bytes;
        lows.fill(255);
        const std::size_t whole = block.size() / points * points;
        for (std::size_t i = 0; i < whole; i += points) {
            std::memcpy(bytes.data(), &block[i], together);
            for (std::size_t k = 0; k < together; ++k) {
                lows[k] = std::min(lows[k], bytes[k]);
                highs[k] = std::max(highs[k], bytes[k]);
            }
        }
        tRange range = RangeOf<tWavePoint>(block.subspan(whole));
        for (std::size_t k = 0; k < together && whole > 0; k += sizeof(tWavePoint)) {
            if (lows[k + 2] == 0) return RangeOf<tWavePoint>(block);
            range.low = std::min(range.low, lows[k + 2] << 8);
            range.high = std::max(range.high, highs[k + 3] << 8);
        }
        return range;
    }

    template <class T>
    void FindExtremes(std::span<const T> block, int first) {
        const auto [low, high] = RangeOf(block);
        const auto place = [&](const auto& matches) {
            return first + static_cast<int>(std::ranges::find_if(block, matches) - block.begin());
        };
        if (low < mLow) mLow = low, mLowAt = place([low = low](const T& sample) { return LowOf(sample) == low; });
        if (high > mHigh)
            mHigh = high, mHighAt = place([high = high](const T& sample) { return HighOf(sample) == high; });
    }

    std::array<std::array<std::uint32_t, 256>, 4> mBins{};
    int mLow = aboveAll, mLowAt = -1;
    int mHigh = belowAll, mHighAt = -1;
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
            extremes.Count(samples, first);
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
