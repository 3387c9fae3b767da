/*
 * Checks that the levels, edges and crossings found in a record are those of a signal given as a
 * function of time. Typically a cRecord is made from such a function, the channel's measurement
 * source is fetched, EnsureLevels or EnsureEdgeList does the search, and the results are turned
 * back into volts and seconds for comparison. One test crosses each signal with each record
 * format; the others take up clipping, holes, thresholds, long records, runts, digital channels,
 * clamps and a halted signal path. Sources, thresholds, display settings and the digital buffer
 * are shared and outlive a record, so tests that change them set them back at the end.
 */
#include <doctest/doctest.h>

#include <numbers>
#include <random>
#include <string>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/digital_edges.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/level_crossing.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/measurement_samples.h"
#include "analysis/edges/thresholds.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/display_settings.h"
#include "runtime/os_threads.h"
#include "tests/analysis/record.h"

using namespace orvista;
using doctest::Approx;

namespace {

// A signal whose levels and crossings are known.
struct tSignal {
    const char* name;
    cRecord::tSignal volts;
    // In volts. Minimum and maximum are the extremes, base and top the levels where the signal
    // rests. They differ only for the noisy square; a signal that rests nowhere, such as the
    // triangle, has its extremes as base and top.
    double minimum, base, top, maximum;
    // Zero only skips CheckEdges: the triangles do cross their middle, but their edges are not
    // compared with anything.
    double period;  // 0: no edges
    // From the middle of the rising and the falling edge, at time 0 and half a period later, to the outer thresholds.
    double rise;
    double codeStep = 1;  // of a function
};

double Phase(double time, double period) {
    // Floor instead of a cast keeps the result from 0 up to 1 before the trigger too: a time of
    // -0.25 periods gives 0.75.
    return time / period - std::floor(time / period);
}
double Sine(double time, double period) {
    return std::sin(2 * std::numbers::pi * time / period);
}
// Steps with slopes of 8 us, of which the thresholds take 80 %.
double Trapezoid(double time, double period) {
    // std::remainder gives the signed distance to the nearest rising middle, so one formula covers
    // both halves of the slope: 2 us before it gives -0.5, 2 us after it 0.5. The falling slope is
    // handled alike, half a period later and with the sign turned.
    const double fromRise = std::remainder(time, period);
    const double fromFall = std::remainder(time - period / 2, period);
    if (std::abs(fromRise) < 4e-6) return fromRise / 4e-6;
    if (std::abs(fromFall) < 4e-6) return -fromFall / 4e-6;
    return Phase(time, period) < 0.5 ? 1 : -1;
}
double Noise(double time) {  // of one value for each time, however often it is asked for
    // The seed comes from the time in steps of 0.1 us, so a check that asks for the signal again
    // gets the very value that was recorded.
    std::minstd_rand random(static_cast<unsigned>(std::llround(time * 1e7)) + 100'000'000);
    // Neighbouring seeds give first numbers of this linear generator that lie close together.
    // Without the discarded draws, the noise would run smoothly from one sample to the next.
    random.discard(3);
    return std::normal_distribution<double>(0, 1)(random);
}

// The rise times assume outer thresholds at 10 % and 90 %, which lie 0.8 of the amplitude from the
// middle. The sine reaches that after asin(0.8) / 2 pi of its period, about 148 us; the trapezoid
// after 0.8 of 4 us, which is 3.2 us. The coarse triangle has just seven values, 0.5 V apart,
// which must not pass for levels where it rests.
const tSignal signals[] = {
    {"sine", [](double t) { return 2 * Sine(t, 1e-3); }, -2, -2, 2, 2, 1e-3,
     1e-3 * std::asin(0.8) / 2 / std::numbers::pi},
    {"trapezoid", [](double t) { return 0.5 + 2 * Trapezoid(t, 500e-6); }, -1.5, -1.5, 2.5, 2.5, 500e-6, 3.2e-6},
    {"noisy square", [](double t) { return (Phase(t, 1e-3) < 0.5 ? 1 : -1) + 0.05 * Noise(t); }, -1.2, -1, 1, 1.2, 1e-3,
     0},
    {"triangle", [](double t) { return 3 * std::abs(2 * Phase(t + 0.25e-3, 1e-3) - 1) - 1.5; }, -1.5, -1.5, 1.5, 1.5, 0,
     0},
    {"triangle of few codes, magnified",
     [](double t) { return std::round(6 * std::abs(2 * Phase(t + 0.25e-3, 1e-3) - 1)) / 2 - 1.5; }, -1.5, -1.5, 1.5,
     1.5, 0, 0, 12},
    {"flat", [](double) { return 1.0; }, 1, 1, 1, 1, 0, 0},
};

struct tVariant {
    const char* name;
    tRecordSetup setup;
};
const tVariant variants[] = {
    {"16 bits", {.format = eSampleFormat::codes16}},
    {"8 bits", {.format = eSampleFormat::codes8}},
    {"points", {.format = eSampleFormat::points}},
    {"inverted", {.format = eSampleFormat::codes16, .inverted = true}},
    {"inverted 8 bits with an offset", {.format = eSampleFormat::codes8, .range = 10, .offset = 0.7, .inverted = true}},
    {"inverted points, reference near the start", {.format = eSampleFormat::points, .refIndex = 600, .inverted = true}},
};

void CheckLevels(const tMeasSource& source, const tSignal& signal) {
    const tWaveLevels& levels = source.buffer->levels;
    // Tolerances count in codes of the record, so they follow its range and format.
    const double step = 16 * levels.mVoltsPerCode;
    // Only the noisy square has a maximum above its top. Its extremes depend on the random values,
    // so they get another 0.1 V.
    const double noise = signal.maximum > signal.top ? 0.1 : 0;
    CHECK(std::abs(source.Volts(levels.mMaxCode) - signal.maximum) <= step + noise);
    CHECK(std::abs(source.Volts(levels.mMinCode) - signal.minimum) <= step + noise);
    CHECK(std::abs(source.Volts(levels.mTopCode) - signal.top) <= 2 * step);
    CHECK(std::abs(source.Volts(levels.mBaseCode) - signal.base) <= 2 * step);
    // The middle level is in volts already, unlike the four codes above.
    CHECK(std::abs(levels.mMiddleLevel - (signal.top + signal.base) / 2) <= 2 * step);
}

void CheckEdges(const tMeasSource& source, const tSignal& signal) {
    const tWaveTime& time = source.buffer->time;
    REQUIRE(source.edgeCount == 3);
    for (int i = 0; i < 3; ++i) {
        const tSourceEdge& edge = source.edges[static_cast<std::size_t>(i)];
        // The number of half periods from the trigger: even ones rise, odd ones fall. For the
        // sine, an edge at 0.5 ms gives 1 and must fall. Before the trigger, -1 % 2 is -1 and not
        // 0, so odd edges count as falling there too.
        const double edges = std::round(time.TimeAt(edge.middle) / signal.period * 2);
        const double expected = edges * signal.period / 2;
        const double tolerance = 1.1 * time.interval + 0.02 * signal.rise;
        CHECK(source.IsRising(i) == (static_cast<int>(edges) % 2 == 0));
        CHECK(std::abs(time.TimeAt(edge.middle) - expected) <= tolerance);
        // The first and last samples belong to the outer thresholds, one rise time before and
        // after the middle. They get more tolerance because a slope such as the sine's is flatter
        // there.
        CHECK(std::abs(time.TimeAt(edge.first) - (expected - signal.rise)) <= tolerance + 0.05 * signal.rise);
        CHECK(std::abs(time.TimeAt(edge.last) - (expected + signal.rise)) <= tolerance + 0.05 * signal.rise);
    }
    // The one nearest to the trigger.
    const int selected = source.edges[static_cast<std::size_t>(source.selectedEdge)].middle;
    // Edges are half a period apart, so the nearest one can't be farther than a quarter.
    CHECK(std::abs(time.TimeAt(selected)) <= signal.period / 4);
    const int all = source.buffer->edgeStats->rising.count + source.buffer->edgeStats->falling.count;
    // The statistics cover the whole record, not just the three edges listed. Two edges per period
    // are expected, and one may be gained or lost at the ends.
    CHECK(std::abs(all - time.count * time.interval / signal.period * 2) <= 1);
    const tSampleRange cycles = GetEdgeSpan(source);
    const double periods = (cycles.end - cycles.first) * time.interval / signal.period;
    // The span must hold whole periods. What is left over is turned back into seconds, and the
    // tolerance is about twice that of one edge because both ends can be off.
    CHECK(std::abs(periods - std::round(periods)) * signal.period <= 2.1 * time.interval + 0.04 * signal.rise);
    // Whole periods alone would also be true of a single cycle, so the span must leave out little
    // more than one period of the record.
    CHECK(periods > time.count * time.interval / signal.period - 1.1);
}

}  // namespace

TEST_CASE("levels, thresholds and edges are those of the signal, whatever the format of its record") {
    for (const tVariant& variant : variants)
        for (const tSignal& signal : signals) {
            CAPTURE(variant.name);
            CAPTURE(signal.name);
            const cRecord record(variant.setup, signal.volts);
            // Has to be set before the levels are looked for, which happens just once per record
            // here.
            record.buffer.info.codeStep = signal.codeStep;
            tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
            REQUIRE(EnsureLevels(record.buffer));
            CheckLevels(source, signal);
            // True means that the search was completed, not that it found something: the flat
            // signal passes here with no edges.
            CHECK(EnsureEdgeList(source));
            if (signal.period > 0) CheckEdges(source, signal);
            if (signal.minimum == signal.maximum) CHECK(source.edgeCount == 0);

            REQUIRE(LoadMeasSamples(source));
            CHECK(source.holes == 0);
            // A stride of 777 looks at 13 of the 10,000 samples, enough to show a wrong scale,
            // sign or offset.
            for (int i = 0; i < record.buffer.time.count; i += 777)
                CHECK(std::abs(source.Volts(source.codes[static_cast<std::size_t>(i)]) -
                               signal.volts(record.buffer.time.TimeAt(i))) <= 16 * record.buffer.levels.mVoltsPerCode);
        }
}

TEST_CASE("a sine in step with its samples rests nowhere") {
    for (int number = 0; number < 16; ++number) {
        const bool isMean = number >= 8;  // of a hundred samples
        // Whole numbers of samples per period make each period repeat the same few codes, 32 or 15
        // of them. Codes that come up so often could be mistaken for levels. The phase moves the
        // samples against the sine by sixteenths of their distance, so number 11 has 3/16.
        const double period = (isMean ? 15 : 32) * 1e-6, phase = number % 8 / 16.0;
        CAPTURE(number);
        const auto volts = [&](double t) { return 3 * Sine(t + phase * 1e-6, period) + 0.015 * Noise(t); };
        const cRecord record({.format = isMean ? eSampleFormat::codes16 : eSampleFormat::codes8,
                              .count = 640,
                              .refIndex = 320,
                              .range = 6.3,
                              .mode = isMean ? eAcqMode::highResolution : eAcqMode::normal},
                             volts);
        // Tells the search that each point is the mean of a hundred samples, or a sample of its
        // own.
        record.buffer.info.sampling = record.buffer.time.interval / (isMean ? 100 : 1);
        tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
        REQUIRE(EnsureLevels(record.buffer));
        // doctest multiplies epsilon by one plus the larger magnitude, so 0.03 allows about 0.12 V
        // at 3 V.
        CHECK(source.Volts(record.buffer.levels.mTopCode) == Approx(3).epsilon(0.03));
        CHECK(source.Volts(record.buffer.levels.mBaseCode) == Approx(-3).epsilon(0.03));
    }
}

TEST_CASE("a slope that the screen cuts off rests nowhere") {
    const cRecord record({.format = eSampleFormat::codes8}, [](double t) {
        // The part of the screen passed, from 0 to 1. The signal climbs from -0.4 V to 2 V in the
        // first 90 %, then falls by 40 * 0.1 = 4 V to -2 V at the right edge. The base must be
        // that lowest point, not the -0.4 V where the slow slope begins.
        const double part = (t + 5e-3) / 10e-3;
        return part < 0.9 ? -0.4 + 2.4 * part / 0.9 : 2 - 40 * (part - 0.9);
    });
    REQUIRE(EnsureLevels(record.buffer));
    CHECK(MeasSourceOf(eChanId::ch1, eWindow::main)->Volts(record.buffer.levels.mBaseCode) == Approx(-2).epsilon(0.03));
}

TEST_CASE("a level is where many samples lie, not a few with others interpolated between them") {
    for (const auto& [pointsPerSample, base] : {std::pair(1, -0.8), std::pair(5, -3.0)}) {
        const cRecord record(
            {.format = eSampleFormat::codes8, .count = 640, .refIndex = 320, .range = 8}, [](double t) {
                // A ramp from -3 V to 3 V with a rest between 35 % and 40 %, at -3 + 6 * 0.35 /
                // 0.95, about -0.8 V. The rest lasts 32 points. If each is a sample, it is the
                // base; at five points per sample only about six samples lie there, and the base
                // is the minimum, -3 V.
                const double part = t / 640e-6 + 0.5, begin = 0.35, end = 0.4;
                return -3 + 6 * (part < begin ? part : std::max(part - (end - begin), begin)) / (1 - (end - begin));
            });
        record.buffer.info.sampling = pointsPerSample * record.buffer.time.interval;
        CAPTURE(pointsPerSample);
        REQUIRE(EnsureLevels(record.buffer));
        CHECK(MeasSourceOf(eChanId::ch1, eWindow::main)->Volts(record.buffer.levels.mBaseCode) ==
              Approx(base).epsilon(0.05));
    }
}

TEST_CASE("clipped, small, short, empty and incomplete records say so") {
    struct tCase {
        const char* name;
        tRecordSetup setup;
        cRecord::tSignal volts;
        std::uint32_t flags;  // of those below
        int edges;
    };
    // Masks the flags compared below, so any others a search sets don't fail a case.
    constexpr std::uint32_t looked = minimumClipped | baseClipped | topClipped | maximumClipped | lowSignal | noLevels;
    const auto square = [](double high, double low) {
        return [=](double time) { return Phase(time, 1e-3) < 0.5 ? high : low; };
    };
    const tCase cases[] = {
        {"top and maximum", {}, square(7, -1), topClipped | maximumClipped, 3},
        {"only peaks",
         {},
         [](double t) {
             const double volts = Phase(t, 1e-3) < 0.5 ? 1 : -1;
             // Peaks of 7 V fill the first 10 us of each half period. They are clipped, but the
             // levels at 1 V and -1 V are not, so only the flags of the extremes are expected.
             return Phase(t, 0.5e-3) < 0.02 ? 7 * volts : volts;
         },
         minimumClipped | maximumClipped,
         3},
        {"inverted: the bottom", {.inverted = true}, square(1, -7), minimumClipped | baseClipped, 3},
        {"too small", {}, square(0.04, -0.04), lowSignal, 0},
        {"8 bits need more", {.format = eSampleFormat::codes8}, square(0.1, -0.1), lowSignal, 0},
        {"one edge", {.count = 300, .refIndex = 100}, square(1, -1), 0, 1},
        {"one sample", {.count = 1, .refIndex = 0}, square(1, -1), lowSignal, 0},
        {"empty", {.count = 0, .refIndex = 0}, square(1, -1), noLevels, 0},
        {"nothing but holes",
         {},
         [](double) { return cRecord::noSample; },
         minimumClipped | baseClipped | lowSignal,
         0},
        {"holes at the crossings and at the ends",
         {},
         [](double t) {
             // Takes out 20 us on either side of each crossing and all beyond 4.2 ms, so edges
             // have to be found from the samples around the gaps.
             const bool hole = std::abs(t) > 4.2e-3 || std::abs(std::remainder(t, 0.5e-3)) < 20e-6;
             return hole ? cRecord::noSample : Sine(t, 1e-3);
         },
         0,
         3},
    };
    for (const tCase& row : cases) {
        CAPTURE(row.name);
        const cRecord record(row.setup, row.volts);
        tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
        // Holds for the empty record and the one of holes as well: having no levels ends a search,
        // it doesn't break it off.
        CHECK(EnsureEdgeList(source));
        CHECK((record.buffer.levels.mLevelFlags & looked) == row.flags);
        CHECK(source.edgeCount == row.edges);
    }
}

TEST_CASE("new thresholds take effect on the record that is there, also outside of it") {
    // The shift by half a sample keeps samples off the thresholds: on the rising slope, sample k
    // after the trigger has 0.5 k + 0.25 volts.
    const cRecord record({}, [](double time) { return 2 * Trapezoid(time + 0.5e-6, 1e-3); });
    tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
    const auto findEdge = [&](const tMeasThresholds& thresholds) {
        SetThresholds(eChanId::ch1, thresholds);
        CHECK(EnsureEdgeList(source));
        // With too few edges the count itself is returned, so 0 below means none at all.
        if (source.edgeCount < 3) return source.edgeCount;
        const tSourceEdge& edge = source.edges[static_cast<std::size_t>(source.selectedEdge)];
        CHECK(source.IsRising(source.selectedEdge));
        // Packs the width between the outer thresholds and the place of the middle into one
        // number. Thresholds at 30, 75 and 80 % are -0.8, 1 and 1.2 V, first reached at samples
        // -2, 2 and 2: 100 * 4 + 2 = 402.
        return 100 * (edge.last - edge.first) + edge.middle - record.buffer.time.refIndex;
    };
    CHECK(findEdge({}) == 600);
    CHECK(findEdge({eThresholdDef::percent, 0.3, 0.75, 0.8}) == 402);
    CHECK(findEdge({eThresholdDef::absolute, -1.1, -0.9, 1.1}) == 398);  // volts, 0.5 V a sample
    CHECK(!ThresholdsOutsideSignal(source));
    // The signal ends at 2 V, so nothing crosses. The levels are still set as asked, which the
    // checks below rely on.
    CHECK(findEdge({eThresholdDef::absolute, 2.5, 2.6, 3}) == 0);
    CHECK(ThresholdsOutsideSignal(source));
    CHECK(record.buffer.levels.mLowerLevel == 2.5);
    CHECK(record.buffer.levels.mUpperLevel == 3);
    // Thresholds belong to the channel, not to the record, and would carry over into later tests.
    SetThresholds(eChanId::ch1, {});
}

TEST_CASE("a long record keeps its count of edges, and finds those around any sample") {
    const cRecord record({.count = 60'000, .refIndex = 100}, [](double time) {
        // One period, between 40 and 40.02 ms, is high for 4 samples instead of 10. It lies away
        // from the references below, so only the statistics of the whole record can show it.
        const bool isNarrow = time > 0.04 && time < 0.04002;
        return Phase(time + 0.5e-6, 20e-6) < (isNarrow ? 0.2 : 0.5) ? 1 : -1;
    });
    tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
    // The references go back and forth so that edges must be found anew in both directions. -1 is
    // no sample, which is why the check uses Reference() and not the number passed.
    for (const int reference : {-1, 59'000, 30'004, 1000, 12}) {
        CAPTURE(reference);
        source.SetReference(reference);
        CHECK(EnsureEdgeList(source));
        REQUIRE(source.edgeCount == 3);
        // Edges lie 10 samples apart. For reference 12, the rise at sample 0 can't be seen, so the
        // three are at 10, 20 and 30, and the middle one is 8 away.
        CHECK(std::abs(source.edges[1].middle - source.Reference()) <= 10);
        CHECK(source.edges[2].middle - source.edges[0].middle == 20);
    }
    // 60,000 samples hold 3000 periods, but the first begins high at sample 0, without a rise
    // before it.
    CHECK(record.buffer.edgeStats->rising.count == 2999);
    CHECK(record.buffer.edgeStats->positive.count == 2999);
    CHECK(record.buffer.edgeStats->shortest.Width() == 4);
    source.SetReference(-1);
}

TEST_CASE("runts are kept apart from edges") {
    // Up, down, half way up and back, up, half way down and back.
    const cRecord record({.count = 600, .refIndex = 0}, [](double time) {
        constexpr double steps[] = {-1, 1, -1, 0.3, -1, 1, -0.3, 1};
        // The small addend keeps a quotient such as 2.9999999 from falling into the step before;
        // the limit of 7 holds the last value to the end.
        return steps[std::min(static_cast<int>(time / 70e-6 + 1e-9), 7)];
    });
    tMeasDb& edges = *record.buffer.edges;
    for (const eEdgeFilter filter : {eEdgeFilter::partial, eEdgeFilter::complete}) {
        edges.SetFilter(filter);
        // The filter applies while the edges are collected, so they are built again after each
        // change.
        BuildEdgeDb(record.buffer, 0);
        std::string found;
        for (int i = 0; i < edges.Count(); ++i) {
            const tMeasEdge& edge = edges.GetEntry(i);
            // Each edge becomes the number of the step it leads into, with its direction. Steps 3
            // and 6 cross the middle but stop at 0.3 V and -0.3 V, so they and the ways back are
            // partial; 1, 2 and 5 go the whole way.
            found += std::to_string(std::lround(edge.Time() / 70e-6)) + (edge.rising ? "+ " : "- ");
        }
        CHECK(found == (filter == eEdgeFilter::partial ? "3+ 4- 6- 7+ " : "1+ 2- 5+ "));
    }
}

TEST_CASE("single crossings of a level") {
    const cRecord record({.format = eSampleFormat::codes8},
                         [](double t) { return 2 * Sine(t, 1e-3) + 0.03 * Noise(t); });
    tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
    REQUIRE(EnsureLevels(record.buffer));
    REQUIRE(LoadMeasSamples(source));
    // The record begins with a rising crossing of 0 V at its first sample, which can't be seen.
    const std::pair<int, double> crossings[] = {{1, 1e-3}, {4, 4e-3}, {-1, 0.5e-3}, {-3, 2.5e-3}};
    for (const auto& [number, time] : crossings) {
        CAPTURE(number);
        // The noise moves a crossing: the sine climbs about 0.0126 V per sample at 0 V, so 15
        // samples allow some 0.19 V.
        CHECK(std::abs(FindNthLevelCrossing(source, number, 0) - time / 1e-6) < 15);
    }
    // Ten periods, but only nine rises can be seen.
    CHECK(FindNthLevelCrossing(source, 10, 0) == kNoCrossing);
    CHECK(FindNthLevelCrossing(source, 0, 0) == kNoCrossing);
    CHECK(FindNthLevelCrossing(source, 1, record.buffer.levels.mMaxCode) == kNoCrossing);

    // Holes at the ends are cut away; those between samples are filled along a straight line. From
    // 300 to -3 there are three steps of -101, which gives 199 and 98.
    std::vector<std::int16_t> codes{kHoleCode, 100, kHoleCode, 300, kHoleCode, kHoleCode, -3, kHoleCode};
    const std::span<std::int16_t> filled = FillSampleHoles(codes);
    constexpr std::int16_t expected[] = {100, 200, 300, 199, 98, -3};
    CHECK(std::ranges::equal(filled, expected));
}

TEST_CASE("digital channels") {
    // A clock of 20 samples on D1; one pulse on D2 that is shorter than a sample.
    tWaveBuffer& buffer = *GetSigWaveBuffer(eChanId::d0, eWaveType::screenMain);
    // The buffer is shared, so it is kept and put back at the end, before the words it points to
    // are gone.
    const tWaveBuffer before = buffer;
    std::vector<std::uint16_t> words(1000);
    for (int i = 0; i < 1000; ++i)
        words[static_cast<std::size_t>(i)] = static_cast<std::uint16_t>((i / 10 % 2) << 2 | (i == 700 ? 3 : 0) << 4);
    words[0] = words[1] = 0xAAAA;  // no data
    buffer.format = eSampleFormat::bits;
    buffer.time = {0, 1e-6, 505, 1000, 0, 999, 1000};
    buffer.data = reinterpret_cast<std::byte*>(words.data());
    buffer.ResetAnalysis();
    buffer.flags.Set(eWaveFlag::filled);

    tMeasSource& clock = *MeasSourceOf(eChanId::d1, eWindow::main);
    CHECK(EnsureEdgeList(clock));
    REQUIRE(clock.edgeCount == 3);
    CHECK(clock.edges[1].middle == 500);
    CHECK(clock.edges[2].middle == 510);
    CHECK(clock.firstRising);
    // 500 and 510 are equally far from the reference, 505; the earlier one is selected.
    CHECK(clock.selectedEdge == 1);
    CHECK(FindNthDigitalEdge(clock, 3) == 50);
    CHECK(FindNthDigitalEdge(clock, -2) == 40);
    // The clock rises 50 times, last at 990.
    CHECK(FindNthDigitalEdge(clock, 51) == kNoCrossing);

    tMeasSource& pulse = *MeasSourceOf(eChanId::d2, eWindow::main);
    CHECK(EnsureEdgeList(pulse));
    REQUIRE(pulse.edgeCount == 2);
    // The pulse begins and ends within one sample, so both its edges lie there.
    CHECK(pulse.edges[0].middle == 700);
    CHECK(pulse.edges[1].middle == 700);
    CHECK(pulse.firstRising);
    tMeasSource& quiet = *MeasSourceOf(eChanId::d3, eWindow::main);
    CHECK(EnsureEdgeList(quiet));
    CHECK(quiet.edgeCount == 0);
    // Kept past the copy below, so that the count of fills goes on and doesn't step back to the
    // saved number.
    const std::uint32_t fills = buffer.fills;
    buffer = before;
    buffer.fills = fills + 1;
}

TEST_CASE("samples at a clamp's limits are left out") {
    ChangeDisplaySettings([](tDisplaySettings& settings) {
        settings.clamps[0] = {-0.1, 0.1, true};
        // The clamp's limits are at the instrument's input; tenfold attenuation makes them -1 V
        // and 1 V of the signal.
        settings.probeAttenuation[0] = 10;
    });
    for (const tVariant& variant : variants) {
        CAPTURE(variant.name);
        const cRecord record(variant.setup, [](double t) { return std::clamp(2 * Sine(t, 1e-3), -1.0, 1.0); });
        CHECK(ClipClampedSamples(record.buffer));
        // The second call changes nothing, since the record is marked as looked at.
        CHECK(!ClipClampedSamples(record.buffer));
        CHECK(record.buffer.clipping == (clampsLooked | clampedHigh | clampedLow));
        tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
        REQUIRE(LoadMeasSamples(source));
        // 2 sin x is beyond 1 V from 30 to 150 degrees, and likewise below -1 V, together two
        // thirds of each period.
        CHECK(source.holes / 10'000.0 == Approx(2.0 / 3).epsilon(0.1));
        REQUIRE(EnsureLevels(record.buffer));
        CHECK(source.Volts(record.buffer.levels.mMaxCode) == Approx(0.9).epsilon(0.06));
        CHECK(source.Volts(record.buffer.levels.mMinCode) == Approx(-0.9).epsilon(0.06));
    }
    ChangeDisplaySettings([](tDisplaySettings& settings) {
        settings.clamps[0] = {};
        settings.probeAttenuation[0] = 1;
    });
}

TEST_CASE("when the signal path is halted, long searches give up and leave nothing half done") {
    // Static, so that the pass routine can set it without a capture.
    static bool found;
    StartSigPathThread();
    const cRecord record({}, [](double time) { return Sine(time, 1e-3); });
    SetPassRoutine([] {
        WaitForSigPathHalt();
        found = EnsureEdgeList(*MeasSourceOf(eChanId::ch1, eWindow::main));
        return eSigPathPass::ended;
    });
    // Starts as true so that only a search that gave up can make it false. The pass, once
    // released, waits for the halt before it searches, so the request is already there when the
    // search begins.
    found = true;
    ReleaseSigPath();
    HaltSigPath();
    CHECK(!found);
    CHECK((record.buffer.levels.mLevelFlags & noLevels) != 0);
    CHECK(record.buffer.edges->IsEmpty());
    // Afterwards everything is found.
    tMeasSource& source = *MeasSourceOf(eChanId::ch1, eWindow::main);
    CHECK(EnsureEdgeList(source));
    CHECK(source.edgeCount == 3);
    EndSigPathThread();
}

TEST_CASE("the frequency of a sine fit is the one with the least residual") {
    const auto residualAt = [](double frequency) {
        const double off = frequency - 1000;
        // The residual and its slope; the least is 0.5, at 1000 Hz.
        return tSineResidual{3 * off * off + 0.5, 6 * off};
    };
    for (const double start : {990.0, 1000.0, 1004.0})
        CHECK(RefineFrequency(residualAt, 1000, 1e-5, start) == Approx(0.5).epsilon(1e-6));
    // Rounding to whole codes leaves a mean square error of 1/12, and 256 codes are 8 bits.
    CHECK(EffectiveBits(256, 1.0 / 12) == Approx(8));  // only rounding is left of a full-scale sine
    // No residual at all gives 0 rather than infinity.
    CHECK(EffectiveBits(256, 0) == 0);
}
