/*
 * Checks what signals, acquisition records and bucket reducers answer against plain sampling of
 * the same waveforms. Signals() supplies the list that three tests run through: crossings,
 * extremes and averages are held against levels read point by point, then a record turns levels
 * into codes, then the codes are reduced to columns. Record() sets the scale the code tests rely
 * on, 128 plus 50 codes a volt on channel 1. Filters, peak detect, high resolution and edge counts
 * are compared with values worked out by hand. Times count 3200 units to the nanosecond.
 */
#include "board/signal_sources.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string>
#include <vector>

#include "board/acquisition_record.h"
#include "board/bucket_reducer.h"
#include "board/comparators.h"
#include "board/composed_signal.h"
#include "board/played_signal.h"

using namespace board;

namespace {

// A new signal has to cross its mean plus 0.11 both ways within 4000 steps, and stay between about
// -2.5 and 2.5 V, because 128 + 50 codes a volt must fit into eight bits.
struct Case {
    std::string name;
    SignalPtr signal;
    Time step;  // fine enough to see everything
};

// In codes, as a generator has it.
std::vector<float> PlayedSine() {
    // The points make up one whole period: the last stops one step short of the first, so a repeat
    // joins without a doubled point. Callers scale the peak of 509 themselves, to 1 V with 1 /
    // 509.0 or to about 1.5 V with 0.003.
    std::vector<float> points(3815);
    for (std::size_t i = 0; i < points.size(); ++i)
        points[i] = std::round(509 * std::sin(2 * 3.14159265f * static_cast<float>(i) / 3815));
    return points;
}

// A step must catch the shortest feature while 4000 of them still span enough signal. The short
// pulse lasts 0.002 of 1 us, or 6400 units, so steps of 960 land on it six or seven times, and
// 4000 of them cover 3.84 million units, more than its period of 3.2 million. The signal made of
// two sines changes over near point 1246, well inside the run.
std::vector<Case> Signals() {
    return {
        {"sine", MakeSine({.frequency = 1.37e6, .vpp = 3, .offset = 0.4, .phase = 77}), 3200},
        {"square", MakeTrapezoid({.frequency = 2.1e6, .low = -1, .high = 2, .duty = 0.3, .edge = 5e-9}), 1000},
        {"triangle", MakeTrapezoid({.frequency = 0.9e6, .edge = 1, .phase = 200}), 3200},
        {"short pulse", MakeTrapezoid({.frequency = 1e6, .low = 0, .high = 1, .duty = 0.002, .edge = 1e-9}), 960},
        {"drawn",
         MakeDrawn({{0, 0}, {1e-7, 2}, {3e-7, 2}, {3.2e-7, -1}, {5e-7, 0.5}, {8e-7, 0.6}}, 1.1e-6)->Limited(1e9), 960},
        {"played lines", MakePlayed({{{{0, 2, 2, -1, 1}}}, 320'000.4, true}, 23'552, 0.7, -0.1), 3200},
        {"played sine", MakePlayed({{{PlayedSine()}}, 900, true, 5000}, 23'552, 0.003, 0.2), 3200},
        {"played steps", MakePlayed({{{{0, 2, 2, -1, 1}, 3}, {{0.5, 0}, 4}}, 32'000, false, 77}, 23'552, -0.7), 1000},
        {"sum", MakeSum(MakeSine({.frequency = 3e6, .vpp = 0.4}), MakeTrapezoid({.frequency = 0.7e6, .edge = 50e-9})),
         1000},
        {"product", MakeProduct(MakeSine({.frequency = 8e6, .vpp = 2}), MakeSine({.frequency = 0.5e6, .offset = 1})),
         640},
        {"one after the other",
         MakeThen(MakeSine({.frequency = 2e6, .vpp = 2}), second * 1000 + 4'000'000,
                  MakeSine({.frequency = 1e6, .vpp = 2})),
         3200},
        {"paced", MakePaced(MakeSine({.frequency = 1e6, .vpp = 2}), {{3e6, 0.7}, {2e6, 3}}, 55), 2000},
        {"noise", MakeNoise(2, 0.1, 5), 100},
    };
}

}  // namespace

TEST_CASE("what signals tell about crossings, extremes and averages is what their levels show") {
    const Time start = second * 1000 + 12345;  // late enough to show what rounding would do
    for (const Case& c : Signals()) {
        CAPTURE(c.name);
        constexpr int count = 4000;
        std::vector<double> levels;
        for (int i = 0; i < count; ++i) levels.push_back(c.signal->Level(start + i * c.step));

        for (const Direction direction : {Direction::rising, Direction::falling}) {
            const double threshold = c.signal->Mean() + 0.11;
            const double sign = direction == Direction::rising ? 1 : -1;
            // Crossings found between neighbouring points go into seen, those the signal reports
            // by itself into told.
            std::vector<Time> seen, told;
            for (int i = 1; i < count; ++i)
                if (sign * levels[i - 1] < sign * threshold && sign * levels[i] >= sign * threshold)
                    seen.push_back(start + i * c.step);
            const Time end = start + (count - 1) * c.step;
            // Each search starts at the crossing found last, so NextCrossing has to answer with a
            // later time than it is given; otherwise this loop would not end.
            for (Time t = start; (t = c.signal->NextCrossing(t, threshold, direction, end)) != never;)
                told.push_back(t);
            // Without a crossing the comparison below would pass without testing anything, and
            // with unequal counts it would read past the end of told. REQUIRE leaves the test case
            // in both events.
            REQUIRE(!seen.empty());
            REQUIRE(told.size() == seen.size());
            for (std::size_t i = 0; i < seen.size(); ++i) {
                // A crossing noticed at one point happened after the point before it, so the
                // reported time may be up to one step earlier but not later.
                CHECK(told[i] <= seen[i]);
                CHECK(told[i] > seen[i] - c.step);
            }
        }
        // No signal of the list gets to 5 V, so a search over a whole second has to come back
        // empty-handed.
        CHECK(c.signal->NextCrossing(start, 5, Direction::rising, start + second) == never);

        for (const auto& [first, last] : {std::pair{0, 3999}, {100, 140}, {777, 2100}, {1500, 1503}}) {
            // Both ends belong to the range, hence the + 1 for the exclusive end that
            // minmax_element takes.
            const auto [low, high] = std::minmax_element(&levels[first], &levels[last] + 1);
            const Range range = c.signal->Extremes(start + first * c.step, start + last * c.step);
            CHECK(range.min == doctest::Approx(*low).epsilon(0.02));
            CHECK(range.max == doctest::Approx(*high).epsilon(0.02));
            double sum = 0;
            // Trapezoid rule: last - first intervals, each weighing the mean of its two end
            // points. Signals whose Period() is 0 are left out of this comparison.
            for (int i = first; i < last; ++i) sum += (levels[i] + levels[i + 1]) / 2;
            if (c.signal->Period() != 0)
                CHECK(c.signal->Average(start + first * c.step, start + last * c.step) ==
                      doctest::Approx(sum / (last - first)).epsilon(0.01));
        }

        const Chances chances(noiseRows[0][7], 10);
        for (const Time step : {c.step, c.step * 7919})  // many points a period, and less than one
            for (const Instants& times : {Instants{start, step}, {start, step, step / 10, &chances}}) {
                LevelRow row;
                // When Levels returns true, one value stands for the whole row and just entry 0 is
                // compared. The expected level is taken at times.At(k), so both sides use the same
                // instants.
                const bool constant = c.signal->Levels(times, row);
                for (int k = 0; k < rowLength; ++k)
                    CHECK(row[constant ? 0 : k] == doctest::Approx(c.signal->Level(times.At(k))).epsilon(1e-3));
            }
    }
}

TEST_CASE("a low-pass takes a sine to 0.71 at its corner and swallows pulses that are too short") {
    const SignalPtr sine = MakeSine({.frequency = 25e6, .vpp = 2})->Limited(25e6);
    CHECK(sine->Extremes(0, second).max == doctest::Approx(0.7071).epsilon(0.01));
    const SignalPtr slow = MakeSine({.frequency = 1e6, .vpp = 2})->Limited(25e6);
    CHECK(slow->Extremes(0, second).max == doctest::Approx(1).epsilon(0.001));
    // 0.002 of 1 us is a pulse of 2 ns, short against the 40 ns period of the corner frequency.
    // Its peak has to shrink below a fifth while its mean stays 0.002, since a low-pass leaves the
    // constant part alone.
    const SignalPtr pulse = MakeTrapezoid({.frequency = 1e6, .low = 0, .high = 1, .duty = 0.002})->Limited(25e6);
    CHECK(pulse->Extremes(0, second).max < 0.2);
    CHECK(pulse->Mean() == doctest::Approx(0.002).epsilon(0.01));
    // One period of 1 us spread over the 3815 points, about 839 units each. The played sine is
    // thus 1 MHz, and the corners below lie far above it, right on it and twenty times below it.
    const double point = static_cast<double>(second) / 1e6 / 3815;
    const SignalPtr played = MakePlayed({{{PlayedSine()}}, point, true}, 7.36 * nanosecond, 1 / 509.0);
    CHECK(played->Limited(25e6)->Extremes(0, second).max == doctest::Approx(1).epsilon(0.005));
    CHECK(played->Limited(1e6)->Extremes(0, second).max == doctest::Approx(0.7071).epsilon(0.01));
    CHECK(played->Limited(50e3)->Extremes(0, second).max < 0.01);
}

TEST_CASE("a high-pass takes the mean away, and what is slow, but leaves steep edges") {
    // Measures peak to peak behind a 50 kHz high-pass. It also checks that the result lies evenly
    // around zero, which shows that the offsets of 3 V and the means of the trapezoids are gone.
    const auto vpp = [](const SignalPtr& signal) {
        const Range range = signal->Above(50e3)->Extremes(0, second);
        CHECK(range.min == doctest::Approx(-range.max).epsilon(0.001));
        return range.max - range.min;
    };
    CHECK(vpp(MakeSine({.frequency = 50e3, .vpp = 2, .offset = 3})) == doctest::Approx(1.414).epsilon(0.01));
    // 1 kHz is a fiftieth of the corner, so 2 V peak to peak come down to 2 / 50 = 0.04. At the
    // corner itself, one line up, the factor is 0.707.
    CHECK(vpp(MakeSine({.frequency = 1e3, .vpp = 2, .offset = 3})) == doctest::Approx(0.04).epsilon(0.01));
    CHECK(vpp(MakeTrapezoid({.frequency = 1e3, .low = 0, .high = 2})) == doctest::Approx(2).epsilon(0.01));
    CHECK(vpp(MakeTrapezoid({.frequency = 1e3, .low = 0, .high = 2, .edge = 1})) ==
          doctest::Approx(0.04).epsilon(0.01));
    // The same played sine slowed to 50 kHz, so that it sits on the corner and must shrink like
    // the generated one.
    const double point = static_cast<double>(second) / 50e3 / 3815, steep = 7.36 * nanosecond;
    CHECK(vpp(MakePlayed({{{PlayedSine()}}, point, true}, steep, 1 / 509.0, 3)) ==
          doctest::Approx(1.414).epsilon(0.01));
    CHECK(vpp(MakePlayed({{{{0, 2}}}, 1e9, false}, steep)) == doctest::Approx(2).epsilon(0.01));
}

namespace {

// Channel 1 holds the signal at 128 + 50 codes a volt; the others stay unset. The fixed seed keeps
// the noise the same from run to run.
AcquisitionRecord Record(const SignalPtr& signal, Time period, int mode) {
    AcquisitionRecord record;
    record.trigger = second * 3 + 17;
    record.period = period;
    record.mode = mode;
    record.seed = 99;
    record.channels[1] = {signal, 128, 50, 0};
    return record;
}

}  // namespace

TEST_CASE("samples are the same however they are read, and noise moves them by one code at most") {
    for (const Case& c : Signals()) {
        CAPTURE(c.name);
        const AcquisitionRecord record = Record(c.signal, 12800, 0);
        std::vector<std::uint8_t> all(5000), part(777);
        record.Codes(1, -2500, all);
        record.Codes(1, -1201, part);
        // The second read starts 2500 - 1201 = 1299 samples after the first. Equal codes show that
        // noise belongs to a sample's position and not to the call that reads it.
        CHECK(std::equal(part.begin(), part.end(), all.begin() + 1299));
        double sum = 0;
        for (int i = 0; i < 5000; ++i) {
            const double exact = 128 + 50 * c.signal->Level(record.TimeOf(1, i - 2500));
            // Rounding to a whole code may cost 0.5 and noise one code more.
            CHECK(std::abs(all[i] - exact) <= 1.51);
            sum += all[i] - exact;
        }
        CHECK(std::abs(sum / 5000) < 0.05);  // a mean isn't bound to whole codes
        record.Codes(0, 0, part);
        CHECK(part[5] == 0);  // a channel that isn't stored has holes
    }
}

TEST_CASE("columns are the extremes of the samples that fall into them") {
    constexpr std::int64_t first = -60'001;
    for (const Case& c : Signals()) {
        CAPTURE(c.name);
        const AcquisitionRecord record = Record(c.signal, 6400, 0);
        // Has to hold all samples of the largest case: 10,000 columns of 37.35 samples are about
        // 373,500.
        std::vector<std::uint8_t> codes(400'000);
        record.Codes(1, first, codes);
        // 7 1/4 samples a column, 88 1/3, and one so wide that it doesn't fit the reducer's window. Then two that
        // several threads share.
        for (const Buckets& buckets :
             {Buckets{7, 7, 7, 0x40000000, 0x80000000, 10, 9'000}, Buckets{88, 88, 80, 0x55555555, 0, 0, 639},
              Buckets{9000, 9001, 9002, 0, 0, 3, 9}, Buckets{37, 37, 37, 0x59999999, 0x70000000, 0, 9'999},
              Buckets{90, 99, 95, 0xC0000000, 0x20000000, 4, 3'003}}) {
            std::vector<Column> columns(buckets.Count());
            ReducePeaks(record, 1, first, buckets, columns);
            // Fractions are in units of 2^-32. A column gets one sample more whenever the running
            // place passes a whole number: with a start of 0.5 and a fraction of 0.25, column 0
            // has 7 samples, column 1 reaches 1.0 and has 8, and so has every fourth after it. The
            // sums stay exact in a double.
            double place = buckets.start * 0x1p-32;
            std::size_t from = 0;
            for (int i = 0; i < buckets.Count(); ++i) {
                const std::uint32_t size = i == 0                     ? buckets.firstSize
                                           : i + 1 == buckets.Count() ? buckets.lastSize
                                                                      : buckets.middleSize;
                const double next = place + buckets.fraction * 0x1p-32;
                const std::size_t to = from + size + static_cast<std::size_t>(std::floor(next) - std::floor(place));
                const auto [low, high] = std::minmax_element(&codes[from], &codes[to]);
                const bool right = columns[i].min == *low && columns[i].max == *high &&
                                   columns[i].first == codes[from] &&
                                   std::find(&codes[from], &codes[to], columns[i].any) != &codes[to];
                // Stops at the first wrong column, as an error in the sizes would shift all that
                // follow.
                if (!right) FAIL("column ", i);
                place = next;
                from = to;
            }
            // Means are those of the samples, too, and not of the signal between them.
            std::vector<std::uint16_t> means(buckets.Count());
            ReduceMeans(record, 1, first, buckets, means);
            // Takes firstSize samples without an extra one, so start plus fraction must stay below
            // 2^32 in each of the cases above. Means carry 256 steps a code.
            const double sum = std::accumulate(codes.begin(), codes.begin() + buckets.firstSize, 0.0);
            CHECK(std::abs(means[0] - 256 * sum / buckets.firstSize) < 1);
        }
    }
}

TEST_CASE("peak detect sees a pulse between two samples, high resolution sees its mean") {
    // A pulse of 2 ns every 100 us, which reaches code 228 from a base of 128.
    const SignalPtr pulse = MakeTrapezoid({.frequency = 1e4, .low = 0, .high = 2, .duty = 2e-5, .edge = 1e-9});
    const Time period = 20 * microsecond;
    const AcquisitionRecord peak = Record(pulse, period, 2), mean = Record(pulse, period, 3);
    const Buckets one{.last = 9};
    std::vector<Column> columns(10);
    ReducePeaks(peak, 1, 0, one, columns);
    int found = 0;
    for (const Column& column : columns) found += column.max > 220 && column.min < 130;
    CHECK(found == 2);  // of ten samples of 20 us, with a pulse every 100 us
    AcquisitionRecord both = Record(MakeSine({.frequency = 1.234e6, .vpp = 4}), period, 2);
    both.channels[2] = both.channels[1];  // what is subtracted from its like must leave nothing
    std::vector<Column> equal(10);
    ReducePeaks(both, 1, 0, one, columns);
    ReducePeaks(both, 2, 0, one, equal);
    CHECK(columns == equal);
    // 2 V for 2e-5 of the time average to 4e-5 V.
    CHECK(mean.Mean(1, 0, 1000) == doctest::Approx((128 + 50 * 4e-5) * 256).epsilon(0.0001));
    const SignalPtr fast = MakeSine({.frequency = 250e6, .vpp = 4});
    const AcquisitionRecord single = Record(fast, 640, 3);  // one sample of the converter has nothing to be averaged
    for (int i = 0; i < 8; ++i)
        CHECK(std::abs(single.Mean(1, i) / 256.0 - 128 - 50 * fast->Level(single.TimeOf(1, i))) < 1.01);

    // Fewer samples than columns: what stands between two samples lies between their codes.
    const AcquisitionRecord slow = Record(MakeSine({.frequency = 1e4, .vpp = 4}), 5 * microsecond, 0);
    std::vector<Column> wide(100);
    // 0x19999999 is a tenth of a sample a column, so 100 columns span ten samples of 5 us, half a
    // period of the 10 kHz sine.
    ReducePeaks(slow, 1, 0, {0, 0, 0, 0x19999999, 0, 0, 99}, wide);
    for (int i = 0; i < 100; ++i)
        CHECK(std::abs(wide[i].min - (128 + 100 * std::sin(i * 0.1 * 0.05 * 2 * 3.14159265))) < 4);
}

TEST_CASE("edges of a long time are counted as if each had been seen") {
    for (const double frequency : {999.9, 12.3456789e6, 333e6}) {
        const Comparator input{MakeSine({.frequency = frequency, .vpp = 1}), 0.01, -0.01};
        for (Time start = 0; start < 50 * nanosecond; start += 777) {
            const EdgeCount count = CountEdges(input, start, start + 2 * second);
            // The first and the last of n edges lie n - 1 periods apart. A count that is off by
            // one would miss by a whole period, a hundred times the tolerance.
            const double periods = static_cast<double>(count.last - count.first) / second * frequency;
            CHECK(std::abs(periods - static_cast<double>(count.edges - 1)) < 0.01);
        }
    }
}
