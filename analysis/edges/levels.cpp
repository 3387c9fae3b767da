#include "analysis/edges/levels.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <type_traits>
#include <utility>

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
// Any one of the samples: the first ones may lie in step with the signal, always on its edges.
int BinOf(const tWavePoint& point) {
    return point.any ? point.any : point.maximum;
}
int LowOf(const tWavePoint& point) {
    return (point.first | point.maximum) == 0 ? aboveAll : point.minimum << 8;
}
int HighOf(const tWavePoint& point) {
    return point.maximum << 8;
}

using tBytes = std::uint8_t __attribute__((vector_size(16)));
using tWords = std::int16_t __attribute__((vector_size(16)));  // processors sort only signed ones

class cExtremes {
public:
    template <class T>
    void Count(std::span<const T> samples, int first) {
        constexpr std::size_t together = 2048;
        for (std::size_t at = 0; at < samples.size(); at += together) {
            const std::span<const T> block = samples.subspan(at, std::min(together, samples.size() - at));
            std::array<std::uint8_t, together> bins;
            std::ranges::transform(block, bins.begin(), [](const T& sample) { return std::uint8_t(BinOf(sample)); });
            CountBins({bins.data(), block.size()});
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
    // Signals rest for most of their time. What lies in a few bins is counted bin by bin, many samples at once;
    // elsewhere four of each bin take turns, since counting in the same one again and again is slow.
    void CountBins(std::span<const std::uint8_t> bins) {
        constexpr std::size_t together = 128;
        constexpr int few = 8;
        std::size_t i = 0;
        for (; i + together <= bins.size(); i += together) {
            std::array<tBytes, together / sizeof(tBytes)> part;
            std::memcpy(&part, &bins[i], sizeof part);
            const auto [low, high] = RangeOf(part);
            if (high - low >= few) {
                for (std::size_t k = i; k < i + together; ++k) ++mBins[k % 4][bins[k]];
                continue;
            }
            for (int bin = low; bin <= high; ++bin) {
                const tBytes wanted = tBytes{} + static_cast<std::uint8_t>(bin);
                tBytes counts{};
                for (const tBytes& bytes : part) counts -= reinterpret_cast<tBytes>(bytes == wanted);
                mBins[0][static_cast<std::size_t>(bin)] += SumOf(counts);
            }
        }
        for (; i < bins.size(); ++i) ++mBins[0][bins[i]];
    }

    template <std::size_t count>
    static std::pair<int, int> RangeOf(const std::array<tBytes, count>& part) {
        tBytes low = part[0], high = part[0];
        for (const tBytes& bytes : part) low = Lower(low, bytes), high = Higher(high, bytes);
        // The complement of the upper ones goes with the lower ones from here on.
        high = ~high;
        tBytes both =
            Lower(__builtin_shufflevector(low, high, 0, 1, 2, 3, 4, 5, 6, 7, 16, 17, 18, 19, 20, 21, 22, 23),
                  __builtin_shufflevector(low, high, 8, 9, 10, 11, 12, 13, 14, 15, 24, 25, 26, 27, 28, 29, 30, 31));
        using tHalves = std::uint64_t __attribute__((vector_size(16)));
        for (const int shift : {32, 16, 8})
            both = Lower(both, reinterpret_cast<tBytes>(reinterpret_cast<tHalves>(both) >> shift));
        return {int{both[0]}, 255 - both[8]};
    }
    // Of no more than 255 in all.
    static std::uint32_t SumOf(tBytes counts) {
        std::array<std::uint64_t, 2> halves;
        std::memcpy(&halves, &counts, sizeof halves);
        return static_cast<std::uint32_t>((halves[0] + halves[1]) * 0x0101010101010101u >> 56);
    }
    template <class T>
    static T Lower(T a, T b) {
        return a < b ? a : b;
    }
    template <class T>
    static T Higher(T a, T b) {
        return a > b ? a : b;
    }

    struct tRange {
        int low = aboveAll, high = belowAll;
    };
    template <class T>
    static tRange RangeOneByOne(std::span<const T> block) {
        tRange range;
        for (const T& sample : block) {
            range.low = std::min(range.low, LowOf(sample));
            range.high = std::max(range.high, HighOf(sample));
        }
        return range;
    }
    // Place by place in a register. (Inside its caller the compiler would keep these in memory.)
    template <class tValues>
    struct tLanes {
        tValues lows, highs;
    };
    template <class tValues>
    [[gnu::noinline]] static tLanes<tValues> ExtremeLanes(const void* from, std::size_t count, tValues sign) {
        tValues lows = ~sign, highs = sign, values;
        for (std::size_t i = 0; i < count; ++i) {
            std::memcpy(&values, static_cast<const std::byte*>(from) + i * sizeof values, sizeof values);
            values ^= sign;
            lows = Lower(lows, values), highs = Higher(highs, values);
        }
        return {lows ^ sign, highs ^ sign};
    }
    // Points by their bytes. With holes, which are the lowest, it takes the long way.
    template <class T>
    static tRange RangeOf(std::span<const T> block) {
        constexpr bool areWords = std::is_same_v<T, std::uint16_t>;
        using tValues = std::conditional_t<areWords, tWords, tBytes>;
        using tSamples = std::array<T, sizeof(tValues) / sizeof(T)>;
        const tValues sign = tValues{} + std::numeric_limits<std::int16_t>::min() * areWords;
        const std::size_t together = tSamples{}.size(), count = block.size() / together;
        tRange range = RangeOneByOne(block.subspan(count * together));
        if (count == 0) return range;
        const auto [lows, highs] = ExtremeLanes(block.data(), count, sign);
        for (const T& sample : std::bit_cast<tSamples>(lows)) {
            if (LowOf(sample) == aboveAll) return RangeOneByOne(block);
            range.low = std::min(range.low, LowOf(sample));
        }
        for (const T& sample : std::bit_cast<tSamples>(highs)) range.high = std::max(range.high, HighOf(sample));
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

// A signal in step with its samples has them on a few codes, as if it rested there. But on a slope their neighbours
// are elsewhere. One of many samples has no neighbours; it comes by chance, in step with nothing.
bool RestsAt(const tWaveBuffer& buffer, int bin, int reach) {
    if (!HoldsMeans(buffer) && buffer.time.interval > 1.5 * buffer.info.sampling) return true;
    int there = 0, staying = 0, last = 0;
    ForEachAnalogBlock(buffer, [&](auto samples, int) {
        for (const auto& sample : samples) {
            const int now = BinOf(sample);
            if (now == 0) continue;
            const bool isThere = std::abs(now - bin) <= reach;
            there += isThere;
            staying += isThere && std::abs(now - last) <= 3 * reach;
            last = now;
        }
        return there < 1000;  // they tell enough
    });
    return 3 * staying > there;  // of two in a row, one has such a neighbour before it
}

// The histogram's bins where the signal rests: the fullest one of each half, if it stands out.
class cNormHist {
public:
    explicit cNormHist(const tWaveBuffer& buffer)
        : mBuffer(buffer),
          mCounts(buffer.levels.mHistogram),
          mStep(buffer.info.codeStep),
          mLow(buffer.levels.mRawMin >> 8),
          mHigh(buffer.levels.mRawMax >> 8),
          mGuard(std::max(5 * (mHigh - mLow) / 100, 4)),
          mMid(mLow + (mHigh - mLow) / 2) {}

    int FindBase() const { return FindMode(mLow, mMid - mGuard, 1); }  // -1: none stands out
    int FindTop() const { return FindMode(mHigh, mMid + mGuard, -1); }

private:
    std::uint64_t CountAt(int bin) const {
        return bin < mLow || bin > mHigh ? 0 : mCounts[static_cast<std::size_t>(bin)];
    }
    // A ramp has as many samples on each code. Where the signal rests there are several times more; where there are few
    // codes, most of all, and hardly any beside them.
    int FindMode(int from, int to, int direction) const {
        int mode = -1, bins = 0;
        std::uint64_t total = 0;
        for (int bin = from; (to - bin) * direction >= 0; bin += direction, ++bins) {
            if (mode < 0 || CountAt(bin) > CountAt(mode)) mode = bin;
            total += CountAt(bin);
        }
        const int reach = static_cast<int>(std::ceil(mStep));
        const std::uint64_t around = CountWithin(mode, reach), beside = CountWithin(mode, 3 * reach) - around;
        // A slope, or the flank of what lies in the middle, is as full on the way there.
        if (total == 0 || 2 * CountWithin((mode + mMid) / 2, reach) > around) return -1;
        const double part = static_cast<double>(around) / static_cast<double>(total), codes = bins / mStep;
        const bool isMost = part > 0.5 && codes >= 8 && 2 * beside < around;
        const bool isSure =
            part > 0.5 && !HoldsMeans(mBuffer);  // means in step with the signal lie on a few codes, too
        // A few samples of a slope lie together by chance, and as many more as are interpolated between them.
        const double samples =
            static_cast<double>(around) * std::min(1.0, mBuffer.time.interval / mBuffer.info.sampling);
        if (part <= 0.5 && samples < 10) return -1;
        return (isMost || part * codes > 10) && (isSure || RestsAt(mBuffer, mode, reach)) ? mode : -1;
    }
    std::uint64_t CountWithin(int bin, int reach) const {
        std::uint64_t count = 0;
        for (int i = bin - reach; i <= bin + reach; ++i) count += CountAt(i);
        return count;
    }

    const tWaveBuffer& mBuffer;
    const std::array<std::uint32_t, 256>& mCounts;
    const double mStep;  // of the converter, in bins
    const int mLow;
    const int mHigh;
    const int mGuard;
    const int mMid;
};

void FindTopAndBase(tWaveBuffer& buffer) {
    const cNormHist histogram(buffer);
    tWaveLevels& levels = buffer.levels;
    // The lowest bin holds what is clipped, which is its lowest code.
    const auto codeOf = [wide = IsWide(buffer)](int bin) { return bin * 256 + (wide && bin > 1 ? 128 : 0); };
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

void SetRangeFlags(tWaveLevels& levels, bool isMean) {
    constexpr int limit = 2031;
    if (levels.mMinCode < -limit) {
        levels.mLevelFlags |= minimumClipped;
        if (levels.mBaseCode == levels.mMinCode) levels.mLevelFlags |= baseClipped;
    }
    if (levels.mMaxCode > limit) {
        levels.mLevelFlags |= maximumClipped;
        if (levels.mTopCode == levels.mMaxCode) levels.mLevelFlags |= topClipped;
    }
    if (levels.mMaxCode - levels.mMinCode < (isMean ? 50 : 100)) levels.mLevelFlags |= lowSignal;  // noise
}

}  // namespace

bool HoldsMeans(const tWaveBuffer& buffer) {
    return buffer.info.mode == eAcqMode::averaging || buffer.info.mode == eAcqMode::highResolution;
}

int NoiseCodes(const tWaveBuffer& buffer) {
    return static_cast<int>((HoldsMeans(buffer) ? 16 : 32) * buffer.info.codeStep);
}

bool BuildHistogram(tWaveBuffer& buffer) {
    if (IsMemoryType(buffer.type)) return ReadHistogram(buffer, IsSigPathHaltRequested);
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
    FindTopAndBase(buffer);
    if (IsSigPathHaltRequested()) {  // before it had seen all
        levels.mLevelFlags = noLevels;
        return false;
    }
    ConvertToMeasurementCodes(levels, buffer.scale.scale < 0);
    SetRangeFlags(levels, wide && HoldsMeans(buffer));
    if (buffer.clipping & sourceClipped) levels.mLevelFlags |= madeOfClipped;
    levels.mVoltsPerCode = std::abs(buffer.scale.scale) * (wide ? 16 : 1.0 / 16);
    levels.mOffsetVolts = buffer.scale.offset;
    ComputeCodeThresholds(buffer);
    return true;
}

}  // namespace orvista
