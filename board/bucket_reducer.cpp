/*
 * Reduces a stretch of an acquisition to a given number of columns, as extremes, means or pod
 * glitches, or interpolates between samples when buckets.middleSize is 0. ReducePeaks() and
 * ReduceMeans() choose the way by that size and by the record's element type. A BucketWalk deals
 * out how many samples the next column takes, so it must be asked once per column and in order.
 * Raw codes come through a CodeWindow, which may give fewer than asked, so long columns are put
 * together piece by piece. In records with parts a code of 0 means no sample.
 */
#include "board/bucket_reducer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>
#include <numeric>

#include "board/workers.h"

namespace board {

namespace {

// A window over the samples that moves forward with the reduction and stays in the first cache.
class CodeWindow {
public:
    CodeWindow(const AcquisitionRecord& record, int channel) : mRecord(record), mChannel(channel) {}

    // The codes from `sample` on; `count` is lowered to what lies in the window.
    const std::uint8_t* At(std::int64_t sample, std::size_t& count) {
        // At most size - rowLength codes are insisted on: the start is rounded down to a multiple
        // of rowLength, and that many are sure to fit behind it. More are returned if the window
        // happens to hold them. The pointer is good until the next call of At().
        const std::int64_t wanted = sample + static_cast<std::int64_t>(std::min<std::size_t>(count, size - rowLength));
        if (sample < mStart || wanted > mStart + size) {
            mStart = sample & ~std::int64_t{rowLength - 1};
            mRecord.Codes(mChannel, mStart, mCodes);
        }
        const std::size_t skip = static_cast<std::size_t>(sample - mStart);
        count = std::min(count, size - skip);
        return &mCodes[skip];
    }

    std::uint8_t Code(std::int64_t sample) {
        std::size_t one = 1;
        return *At(sample, one);
    }

    bool HasHoles() const { return !mRecord.parts.empty(); }

    static constexpr int size = 4096;

private:
    const AcquisitionRecord& mRecord;
    int mChannel;
    // So far beyond any real sample that the first At() must load, yet mStart + size doesn't
    // overflow.
    std::int64_t mStart = std::int64_t{1} << 62;
    alignas(64) std::array<std::uint8_t, size> mCodes;
};

// One of a column's samples; the choice has no period that a signal could meet.
std::uint32_t Choose(std::size_t column, std::uint32_t count) {
    // Column and count alone decide, so the same input gives the same choice each time. The last
    // step scales a 32-bit number to 0 ... count - 1 without a division: 0x80000000, half of the
    // range, gives 5 for a count of 10.
    std::uint32_t mixed = static_cast<std::uint32_t>(column) * 2654435761u;
    mixed = (mixed ^ mixed >> 15) * 2246822519u;
    return static_cast<std::uint32_t>((std::uint64_t{mixed ^ mixed >> 13} * count) >> 32);
}

// Columns from `begin` to just before `end`, whose samples begin with `first`.
struct Stretch {
    std::size_t begin, end;
    // `first` and `walk` must both stand at column `begin`; ReduceCodes() brings them there with
    // Skip().
    std::int64_t first;
    BucketWalk walk;
};

// One sample a column, as fast time bases have it.
void SpreadCodes(CodeWindow& window, Stretch part, std::span<Column> columns) {
    for (std::size_t i = part.begin; i < part.end;) {
        std::size_t count = part.end - i;
        const std::uint8_t* codes = window.At(part.first, count);
        part.first += static_cast<std::int64_t>(count);
        for (std::size_t k = 0; k < count; ++k) {
            // The multiplication puts the code into all four bytes of a Column, 0x7F becoming
            // 0x7F7F7F7F, so byte order doesn't matter.
            const std::uint32_t all = codes[k] * 0x01010101u;
            std::memcpy(&columns[i + k], &all, sizeof all);
        }
        i += count;
    }
}

// Columns of a few samples each: two runs of 2^n samples cover one, and the extremes of all runs are made at once.
void ReduceFewCodes(CodeWindow& window, Stretch part, std::uint32_t size, std::span<Column> columns) {
    // For 5 samples a column the run is 4. One run starts with the column and one ends with it.
    // With a sixth sample they begin at 0 and 2 and still cover it, since size + 1 is at most
    // twice the run.
    const std::size_t run = std::bit_floor(size);
    std::array<std::uint8_t, CodeWindow::size> lows, highs;
    for (std::size_t i = part.begin; i < part.end;) {
        std::size_t count = CodeWindow::size, at = 0;
        const std::uint8_t* codes = window.At(part.first, count);
        ExtremesOfRuns(codes, count, run, lows.data(), highs.data());
        // Reckons with one extra sample in each column, so that none reaches past the loaded
        // codes: 4096 codes are enough for 682 columns of 5 or 6.
        for (const std::size_t end = std::min(part.end, i + count / (size + 1)); i < end; ++i) {
            const std::uint32_t samples = size + part.walk.Carry();
            const std::size_t last = at + samples - run;
            columns[i] = {codes[at + Choose(i, samples)], codes[at], std::min(lows[at], lows[last]),
                          std::max(highs[at], highs[last])};
            at += samples;
        }
        part.first += static_cast<std::int64_t>(at);
    }
}

void ReduceManyCodes(CodeWindow& window, Stretch part, std::span<Column> columns) {
    std::int64_t& first = part.first;
    for (std::size_t i = part.begin; i < part.end; ++i) {
        const std::uint32_t size = std::max<std::uint32_t>(part.walk.Next(), 1);
        const std::uint32_t other = Choose(i, size);
        std::size_t within = size;
        if (const std::uint8_t* codes = window.At(first, within); within == size) {  // nearly always
            const CodeRange range = ExtremeCodes(codes, size);
            columns[i] = {codes[other], codes[0], range.min, range.max};
            first += size;
            continue;
        }
        // Reached when the window can't give the whole column at once, as with 10000 samples
        // against a window of 4096. The extremes are then merged piece by piece.
        CodeRange range;
        std::uint8_t any = 0, start = 0;
        for (std::uint32_t done = 0; done < size;) {
            std::size_t count = size - done;
            const std::uint8_t* codes = window.At(first + done, count);
            if (done == 0) start = codes[0];
            // True for just one piece. Before it the difference is too large, and after it the
            // unsigned subtraction wraps to a huge number: with other = 5000, done = 4096 gives
            // 904 and done = 8192 wraps.
            if (other - done < count) any = codes[other - done];
            const CodeRange part = ExtremeCodes(codes, count);
            range = {std::min(range.min, part.min), std::max(range.max, part.max)};
            done += static_cast<std::uint32_t>(count);
        }
        columns[i] = {any, start, range.min, range.max};
        first += size;
    }
}

void ReduceCodes(const AcquisitionRecord& record, int channel, std::int64_t first, const Buckets& buckets,
                 std::span<Column> columns) {
    static_assert(sizeof(Column) == 4);
    const auto reduce = [&](std::size_t begin, std::size_t end) {
        // Each call has a window of its own, as At() changes it and the parts may run side by
        // side.
        CodeWindow window(record, channel);
        Stretch part{begin, end, first, BucketWalk(buckets)};
        part.first += part.walk.Skip(static_cast<int>(begin));
        const bool areEqual = buckets.firstSize == buckets.middleSize && buckets.lastSize == buckets.middleSize;
        if (areEqual && buckets.middleSize == 1 && buckets.fraction == 0) return SpreadCodes(window, part, columns);
        if (areEqual && buckets.middleSize < 64) return ReduceFewCodes(window, part, buckets.middleSize, columns);
        ReduceManyCodes(window, part, columns);
    };
    constexpr std::uint64_t worthSharing = 1'000'000;  // samples
    constexpr std::size_t parts = 4;
    const std::uint64_t samples = std::uint64_t{buckets.middleSize} * columns.size();
    // 1000 columns of 1000 samples are just enough to share. With a first size of 0 the reduction
    // runs from column 0 in one go, because the one sample that an empty column takes anyway
    // shifts the columns after it.
    if (samples < worthSharing || buckets.firstSize == 0) return reduce(0, columns.size());
    SideBySide(parts, [&](int part) {
        const std::size_t i = static_cast<std::size_t>(part);
        // Neighbouring parts share a bound, so no column is left out or written twice: 10 columns
        // split at 0, 2, 5, 7 and 10.
        reduce(columns.size() * i / parts, columns.size() * (i + 1) / parts);
    });
}

// Of a record that many acquisitions fill: places without a sample don't count.
void ReduceSparseCodes(CodeWindow& window, std::int64_t first, const Buckets& buckets, std::span<Column> columns) {
    BucketWalk walk(buckets);
    for (Column& column : columns) {
        column = {0, 0, 0, 0};
        for (std::uint32_t left = std::max<std::uint32_t>(walk.Next(), 1); left > 0; --left) {
            const std::uint8_t code = window.Code(first++);
            // The first sample found fills all four fields, as min must not start from the 0 that
            // marks a hole. A column of nothing but holes stays 0.
            if (column.first == 0) column = {code, code, code, code};
            if (code != 0) column.min = std::min(column.min, code), column.max = std::max(column.max, code);
        }
    }
}

std::uint16_t MeanOfCodes(CodeWindow& window, std::int64_t first, std::uint32_t size) {
    std::uint64_t sum = 0, holes = 0;
    for (std::uint32_t done = 0; done < size;) {
        std::size_t count = size - done;
        const std::uint8_t* codes = window.At(first + done, count);
        sum = std::accumulate(codes, codes + count, sum);
        if (window.HasHoles()) holes += static_cast<std::uint64_t>(std::count(codes, codes + count, 0));
        done += static_cast<std::uint32_t>(count);
    }
    // Holes add 0 to the sum, so only the divisor needs correcting; the 1 avoids a division by
    // zero when there are only holes. The result is in 1/256 code: 100 and 101 give 25728, which
    // is 100.5.
    const std::uint64_t samples = std::max<std::uint64_t>(size - holes, 1);
    return static_cast<std::uint16_t>((sum * 256 + samples / 2) / samples);
}

// The value between two samples by sin(x)/x over eight on each side.
template <typename Sample>
double Filter(std::int64_t number, double part, Sample sample) {
    constexpr int reach = 8;
    constexpr double pi = std::numbers::pi;
    // On a sample itself the term for k = 0 would divide by a distance of 0.
    if (part < 1e-6) return sample(number);
    // sin(pi * (part - k)) differs from sin(pi * part) only in sign, so one sine serves all 16
    // weights.
    const double wave = std::sin(pi * part) / pi;
    double sum = 0, weights = 0;
    for (int k = 1 - reach; k <= reach; ++k) {
        const double distance = part - k, window = 1 - distance * distance / (reach * reach);
        const double weight = (k % 2 == 0 ? wave : -wave) / distance * window * window;
        sum += weight * sample(number + k);
        weights += weight;
    }
    // Dividing by the sum of the weights lets a constant signal come out unchanged, though the sum
    // is cut off after eight samples on each side.
    return sum / weights;
}

// Fewer samples than columns. `unit` is the value of one code.
template <typename Value, typename Sample>
void Interpolate(std::int64_t first, const Buckets& buckets, std::span<Value> columns, double unit, Sample sample) {
    // A fixed-point position: whole samples in the upper 32 bits, the part between two in the
    // lower. A fraction of 0x40000000 thus makes four columns from one sample.
    std::uint64_t place = buckets.start;
    for (Value& column : columns) {
        const std::int64_t number = first + static_cast<std::int64_t>(place >> 32);
        const double part = static_cast<double>(place & 0xFFFFFFFF) * 0x1p-32;
        place += buckets.fraction;
        double value = 0;
        if (buckets.filtered) {
            value = Filter(number, part, sample);
        } else if (const double before = sample(number), after = sample(number + 1); before != 0 && after != 0) {
            value = before + (after - before) * part;
        } else {
            column = 0;  // beside a hole
            continue;
        }
        // The filter can overshoot its samples, so the value is held between the lowest and
        // highest code; adding 0.5 rounds it.
        column = static_cast<Value>(std::clamp(value, unit * lowestCode, unit * highestCode) + 0.5);
    }
}

}  // namespace

double Between(std::span<const std::uint8_t, 16> samples, double part) {
    // Filter() reads from 7 samples before its number to 8 after it, so number 7 uses exactly the
    // 16 given. The place meant lies between samples[7] and samples[8].
    return Filter(7, part, [&](std::int64_t number) -> double { return samples[static_cast<std::size_t>(number)]; });
}

void ReducePeaks(const AcquisitionRecord& record, int channel, std::int64_t first, const Buckets& buckets,
                 std::span<Column> columns) {
    const Element element = FormatOf(record.mode).element;
    if (!record.channels[channel].signal) return std::fill(columns.begin(), columns.end(), Column{0, 0, 0, 0}), void();
    CodeWindow window(record, channel);
    if (buckets.middleSize == 0) {
        std::vector<std::uint8_t> codes(columns.size());
        Interpolate<std::uint8_t>(first, buckets, codes, 1, [&](std::int64_t sample) -> double {
            return element == Element::code ? window.Code(sample) : record.Mean(channel, sample) / 256.0;
        });
        std::transform(codes.begin(), codes.end(), columns.begin(), [](auto c) { return Column{c, c, c, c}; });
    } else if (!record.parts.empty()) {
        ReduceSparseCodes(window, first, buckets, columns);
    } else if (element == Element::code) {
        ReduceCodes(record, channel, first, buckets, columns);
    } else {
        BucketWalk walk(buckets);
        for (Column& column : columns) {
            const std::uint32_t size = std::max<std::uint32_t>(walk.Next(), 1);
            if (element == Element::peak) {
                column = record.Peak(channel, first, size);
            } else {
                const std::uint8_t code = static_cast<std::uint8_t>((record.Mean(channel, first, size) + 128) >> 8);
                column = {code, code, code, code};
            }
            first += size;
        }
    }
}

void ReduceExtremes(const AcquisitionRecord& record, int channel, std::span<const std::int64_t> bounds,
                    std::span<CodeRange> columns) {
    CodeWindow window(record, channel);
    for (std::size_t i = 0; i < columns.size(); ++i) {
        CodeRange range;
        // `bounds` needs one entry more than `columns`. Two equal bounds leave the column with the
        // range that a new CodeRange has.
        for (std::int64_t sample = bounds[i]; sample < bounds[i + 1];) {
            std::size_t count = static_cast<std::size_t>(bounds[i + 1] - sample);
            const std::uint8_t* codes = window.At(sample, count);
            const CodeRange part = ExtremeCodes(codes, count);
            range = {std::min(range.min, part.min), std::max(range.max, part.max)};
            sample += static_cast<std::int64_t>(count);
        }
        columns[i] = range;
    }
}

void ReduceMeans(const AcquisitionRecord& record, int channel, std::int64_t first, const Buckets& buckets,
                 std::span<std::uint16_t> columns) {
    if (!record.channels[channel].signal) return std::fill(columns.begin(), columns.end(), 0), void();
    const bool codes = FormatOf(record.mode).element == Element::code;
    CodeWindow window(record, channel);
    if (buckets.middleSize == 0) {
        Interpolate(first, buckets, columns, 256, [&](std::int64_t sample) -> double {
            return codes ? window.Code(sample) * 256.0 : record.Mean(channel, sample);
        });
        return;
    }
    BucketWalk walk(buckets);
    for (std::uint16_t& column : columns) {
        const std::uint32_t size = std::max<std::uint32_t>(walk.Next(), 1);
        column = codes ? MeanOfCodes(window, first, size) : record.Mean(channel, first, size);
        first += size;
    }
}

void ReduceMeans(std::span<const std::uint16_t> points, const Buckets& buckets, std::span<std::uint16_t> columns) {
    if (points.empty()) return std::fill(columns.begin(), columns.end(), 0), void();
    const auto last = static_cast<std::int64_t>(points.size()) - 1;
    if (buckets.middleSize == 0) {
        Interpolate(0, buckets, columns, 256, [&](std::int64_t sample) -> double {
            // The filter also asks for points before the first and after the last; they repeat the
            // edge.
            return points[static_cast<std::size_t>(std::clamp<std::int64_t>(sample, 0, last))];
        });
        return;
    }
    BucketWalk walk(buckets);
    std::size_t place = 0;
    for (std::uint16_t& column : columns) {
        const std::size_t size = std::max<std::uint32_t>(walk.Next(), 1);
        const std::size_t end = std::min(place + size, points.size());
        std::uint64_t sum = 0, count = 0;
        for (; place < end; ++place) {
            sum += points[place];
            // A point of 0 counts as missing: 512, 0 and 768 give 640. Columns beyond the last
            // point get 0.
            count += points[place] != 0;
        }
        column = count == 0 ? 0 : static_cast<std::uint16_t>((sum + count / 2) / count);
    }
}

void ReducePod(const AcquisitionRecord& record, int pod, std::int64_t first, const Buckets& buckets, std::size_t stride,
               std::span<std::uint16_t> columns, std::size_t offset) {
    BucketWalk walk(buckets);
    // Writes the columns offset, offset + stride and so on and leaves those between alone; the
    // walk steps once for each column written. `stride` must not be 0, or the loop wouldn't end.
    for (std::size_t i = offset; i < columns.size(); i += stride) {
        const std::uint32_t size = walk.Next();
        columns[i] = record.PodGlitch(pod, first, std::max<std::uint32_t>(size, 1));
        // Adds the size as dealt, without the minimum of 1, so an empty column shows the sample
        // that the next one starts with.
        first += size;
    }
}

void ReducePoints(std::span<const Column> points, const Buckets& buckets, std::span<Column> columns) {
    if (points.empty()) return std::fill(columns.begin(), columns.end(), Column{0, 0, 0, 0}), void();
    BucketWalk walk(buckets);
    std::size_t place = 0;
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const std::uint32_t size = walk.Next();
        // Columns past the end repeat the last point, and the count below can't drop under 1.
        const std::size_t from = std::min(place, points.size() - 1);
        const std::size_t count = std::min<std::size_t>(std::max<std::uint32_t>(size, 1), points.size() - from);
        Column column = points[from];
        column.any = points[from + Choose(i, static_cast<std::uint32_t>(count))].any;
        for (const Column& point : points.subspan(from, count)) {
            column.min = std::min(column.min, point.min);
            column.max = std::max(column.max, point.max);
        }
        columns[i] = column;
        place += size;
    }
}

}  // namespace board
