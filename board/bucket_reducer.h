#pragma once

// Samples to columns. The plotter, the measurement copy and the mask test share it, so each checks the others.

#include <cstdint>
#include <span>
#include <vector>

#include "board/acquisition_record.h"
#include "board/code_vectors.h"

namespace board {

// As the bucket registers tell it, with the wide size already divided out.
struct Buckets {
    std::uint32_t firstSize = 1, middleSize = 1, lastSize = 1;  // samples; a middle size of 0 interpolates
    std::uint32_t fraction = 0;                                 // 2^32 = one sample more in a bucket
    std::uint32_t start = 0;                                    // the fraction that the first bucket begins with
    int first = 0, last = -1;                                   // bucket numbers, both inclusive
    bool filtered = false;                                      // interpolates by sin(x)/x, not by straight lines

    int Count() const { return last >= first ? last - first + 1 : 0; }
    bool operator==(const Buckets&) const = default;
};

// Hands out the buckets of a geometry one after the other.
class BucketWalk {
public:
    explicit BucketWalk(const Buckets& buckets) : mBuckets(buckets), mFraction(buckets.start) {}

    // Samples in the next bucket.
    std::uint32_t Next() {
        const std::uint32_t more = Carry();
        const int number = mBuckets.first + mNext++;
        const std::uint32_t size = number == mBuckets.first  ? mBuckets.firstSize
                                   : number == mBuckets.last ? mBuckets.lastSize
                                                             : mBuckets.middleSize;
        return size + more;
    }

    // For those whose buckets all have the same size: what the next one has beyond it.
    std::uint32_t Carry() {
        const std::uint32_t before = mFraction;
        mFraction += mBuckets.fraction;
        return mFraction < before;
    }

    // Leaves out the next `count` buckets; gives their samples.
    std::int64_t Skip(int count) {
        if (count <= 0) return 0;
        const std::int64_t first = Next();  // the only one of another size, but for the last
        const std::uint64_t fraction =
            mFraction + std::uint64_t{mBuckets.fraction} * static_cast<std::uint64_t>(count - 1);
        mFraction = static_cast<std::uint32_t>(fraction);
        mNext += count - 1;
        return first + std::int64_t{mBuckets.middleSize} * (count - 1) + static_cast<std::int64_t>(fraction >> 32);
    }

private:
    Buckets mBuckets;
    std::uint32_t mFraction;
    int mNext = 0;
};

// Reduces a channel's samples from `first` on, one result for each bucket.
void ReducePeaks(const AcquisitionRecord& record, int channel, std::int64_t first, const Buckets& buckets,
                 std::span<Column> columns);
// The extremes alone, of stored codes: column i goes from bounds[i] to just before bounds[i + 1].
void ReduceExtremes(const AcquisitionRecord& record, int channel, std::span<const std::int64_t> bounds,
                    std::span<CodeRange> columns);
void ReduceMeans(const AcquisitionRecord& record, int channel, std::int64_t first, const Buckets& buckets,
                 std::span<std::uint16_t> columns);

// The same for finished points; 0 marks a hole.
void ReduceMeans(std::span<const std::uint16_t> points, const Buckets& buckets, std::span<std::uint16_t> columns);

// Eight digital inputs, two bits each: the level of the first sample, and "toggled" above it. The results stand
// `stride` apart, from `offset` on.
void ReducePod(const AcquisitionRecord& record, int pod, std::int64_t first, const Buckets& buckets, std::size_t stride,
               std::span<std::uint16_t> columns, std::size_t offset);

// The value between the eighth sample and the ninth one, by sin(x)/x.
double Between(std::span<const std::uint8_t, 16> samples, double part);

// A second reduction, of points to columns. Empty buckets repeat the point they stand in.
void ReducePoints(std::span<const Column> points, const Buckets& buckets, std::span<Column> columns);

}  // namespace board
