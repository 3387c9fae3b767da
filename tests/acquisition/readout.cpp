/*
 * Acquires known signals on a simulated board and compares what comes back in the screen and
 * memory buffers with what the signals must look like. A test sets its windows, programs the
 * drivers and acquires, and then looks at the buffers directly or through the readers that return
 * samples, groups of samples or a histogram. Tolerances for voltages come from how far the signal
 * can move in one sample interval and from the size of a code. The last tests leave voltages aside
 * and check the maps that assign samples to points and points to screen columns.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "board/bucket_reducer.h"
#include "hardware/records/deep_reader.h"
#include "hardware/records/hardware_histogram.h"
#include "hardware/records/sample_readout.h"
#include "tests/acquisition/acquiring_board.h"

using namespace orvista;

namespace {

constexpr double kPi = 3.14159265358979;

// Channel c shows a sine of 0.15 V, c quarters of a period ahead of channel 1, which triggers at its rise.
std::string Sines(double frequency) {
    std::string lines;
    // to_string writes six digits after the point, enough for the 0.3 Hz of the slowest test row.
    // The 90 degrees per channel are what the expected values add as kPi / 2.
    for (int channel = 0; channel < 4; ++channel)
        lines += "input ch" + std::to_string(channel + 1) + " sine vpp=0.3 freq=" + std::to_string(frequency) +
                 " phase=" + std::to_string(90 * channel) + "\n";
    return lines;
}

// The largest difference between what the screen buffer says and the signal.
double WorstPoint(const tWaveBuffer& buffer, int channel, double frequency) {
    // An empty buffer gives 0, which looks like a perfect match, so callers check the number of
    // points as well. Of a point that holds several codes, the first one is compared.
    double worst = 0;
    for (int i = 0; i < buffer.time.count; ++i) {
        const double code = buffer.format == eSampleFormat::codes16 ? buffer.Codes16()[i] : buffer.Points()[i].first;
        const double expected = 0.15 * std::sin(2 * kPi * frequency * buffer.time.TimeAt(i) + channel * kPi / 2);
        worst = std::max(worst, std::abs(buffer.scale.Volts(code) - expected));
    }
    return worst;
}

double SineAt(int channel, double frequency, double time) {
    return 0.15 * std::sin(2 * kPi * frequency * time + channel * kPi / 2);
}

}  // namespace

TEST_CASE("a record is read back as it was, as points and as samples") {
    const struct {
        double scale;
        cSourceSet sources;
        eAcqMode mode;
        double delay;
    } rows[] = {
        {10e-9, {eChanId::ch1}, eAcqMode::normal, 0},
        {10e-9, kAnalogSources, eAcqMode::normal, 30e-9},
        {1e-6, kAnalogSources, eAcqMode::normal, 0},
        {20e-6, {eChanId::ch1, eChanId::ch4}, eAcqMode::normal, -300e-6},
        {1e-3, {eChanId::ch1}, eAcqMode::normal, 2e-3},
        {1e-3, kAnalogSources, eAcqMode::peakDetect, 0},
        {1e-3, kAnalogSources, eAcqMode::highResolution, 0},
        {10e-9, kAnalogSources, eAcqMode::peakDetect, 0},
        {10e-9, kAnalogSources, eAcqMode::highResolution, 0},
        {1, kAnalogSources, eAcqMode::normal, 0},
        {1, {eChanId::ch1}, eAcqMode::peakDetect, 0},
    };
    for (const char* model : {"", "model entry\n"}) {
        for (const auto& row : rows) {
            CAPTURE(std::string(model));
            CAPTURE(row.scale);
            CAPTURE(row.mode);
            CAPTURE(row.sources.Count());
            // Three periods on a screen of ten divisions, whatever the time base.
            const double frequency = 0.3 / row.scale;
            tAcquiringBoard on(model + Sines(frequency));
            AcqSetup().SetAcqMode(row.mode);
            on.SetWindow(eWindow::main, row.scale, row.delay);
            on.Program(row.sources);
            // Fifty divisions are five screens: enough to fill the part before the trigger, to
            // wait up to 3.3 divisions for the next rise and to record the rest. A delay to either
            // side adds twice its own length.
            REQUIRE(on.Acquire(50 * row.scale + 2 * std::abs(row.delay) + 1e-5));
            for (eChanId source : row.sources) {
                CAPTURE(Number(source));
                const tWaveBuffer& screen = *GetSigWaveBuffer(source, eWaveType::screenMain);
                REQUIRE(screen.flags.Has(eWaveFlag::usable));
                CHECK(screen.time.count >= 640);
                CHECK(screen.time.count == screen.time.screenSamples);
                CHECK(screen.time.Start() == doctest::Approx(row.delay - 5 * row.scale));
                // One sample interval is allowed on each side, and one code.
                const double period = AcqFactors().analog.mInterval;
                // The steepest rise of a sine is its amplitude times 2 pi f. At 1 us per division
                // that is about 283'000 V/s, or 0.11 mV in 400 ps, so there the 1.6 codes, 3.4 mV,
                // make up nearly all of the tolerance.
                const double slope = 0.15 * 2 * kPi * frequency;
                CHECK(WorstPoint(screen, Number(source), frequency) <
                      slope * std::max(period, screen.time.interval) + 1.6 * on.voltsPerCode);

                const tWaveBuffer& memory = *GetSigWaveBuffer(source, eWaveType::memoryMain);
                REQUIRE(memory.time.count > 0);
                double worst = 0;
                // Samples are taken at places spread over the whole record. The lower bound of 1
                // keeps the loop moving when there are fewer than ten samples.
                const int step = std::max(memory.time.count / 10, 1);
                for (int first = 0; first < memory.time.count; first += step) {
                    std::vector<double> codes;
                    const auto read = [&](auto samples, auto code) {
                        for (const auto& sample : samples) codes.push_back(code(sample));
                    };
                    if (memory.format == eSampleFormat::codes8)
                        read(ReadSamples<std::uint8_t>(memory, first, 11), [](auto s) { return s; });
                    else if (memory.format == eSampleFormat::codes16)
                        read(ReadSamples<std::uint16_t>(memory, first, 11), [](auto s) { return s; });
                    else
                        read(ReadSamples<tWavePoint>(memory, first, 11), [](auto s) { return s.first; });
                    // A read across the end is cut short: of 45 samples, the read that starts at
                    // 40 returns 5.
                    CHECK(codes.size() == std::min<std::size_t>(11, memory.time.count - first));
                    for (std::size_t i = 0; i < codes.size(); ++i)
                        worst = std::max(worst, std::abs(memory.scale.Volts(codes[i]) -
                                                         SineAt(Number(source), frequency,
                                                                memory.time.TimeAt(first + static_cast<int>(i)))));
                }
                // Each sample has its exact time; a peak or a mean stands for all of its interval.
                CHECK(worst < (row.mode == eAcqMode::normal ? 0 : slope * period) + 1.6 * on.voltsPerCode);
            }
        }
    }
}

TEST_CASE("a stopped record is measured anew in the windows as they are now") {
    constexpr double frequency = 2e6;
    tAcquiringBoard on(Sines(frequency));
    on.SetWindow(eWindow::main, 1e-6);
    on.Program(kAnalogSources);
    REQUIRE(on.Acquire(1e-3));
    // The samples stay as they are from here on: Program calculates for the new windows, and
    // Redraw measures the old record again.
    AcqSetup().SetRunMode(eRunMode::stopped);
    AcqSetup().SetZoom(true);
    // The record runs from -5 us to 5 us with 25000 samples of 400 ps. In the second row the
    // window is -2 us to 8 us, of which 7 us are recorded: 17500 samples. In the third it is 70 us
    // wide, and the 10 us of the record become 5000 points of 2 ns. A zoom window of 130 ns has
    // 325 samples, fewer than the 640 points it is drawn with.
    const struct {
        double scale, delay, zoomScale, zoomDelay;
        int points, zoomPoints;
        double start;
    } rows[] = {
        {1e-6, 0, 100e-9, 2e-6, 25000, 2500, -5e-6},
        {1e-6, 3e-6, 13e-9, 0, 17500, 640, -2e-6},    // moved: the record ends inside of the window
        {7e-6, 0, 1e-9, 4.995e-6, 5000, 640, -5e-6},  // the record stands in its middle
    };
    for (const auto& row : rows) {
        CAPTURE(row.scale);
        CAPTURE(row.zoomScale);
        on.SetWindow(eWindow::main, row.scale, row.delay);
        on.SetWindow(eWindow::zoom, row.zoomScale, row.zoomDelay);
        on.Program(kAnalogSources);
        REQUIRE(on.Redraw());
        for (eChanId source : kAnalogSources) {
            CAPTURE(Number(source));
            const tWaveBuffer& screen = *GetSigWaveBuffer(source, eWaveType::screenMain);
            const tWaveBuffer& zoom = *GetSigWaveBuffer(source, eWaveType::screenZoom);
            CHECK(screen.time.count == row.points);
            CHECK(screen.time.Start() == doctest::Approx(row.start));
            CHECK(zoom.time.count == row.zoomPoints);
            // In 400 ps the sine moves by up to 0.75 mV, about a third of a code. That has to do
            // even where points are 2 ns apart, so a point must show the signal at its own time
            // and not somewhere in its interval.
            const double sampleStep = 0.15 * 2 * kPi * frequency * 400e-12;
            CHECK(WorstPoint(screen, Number(source), frequency) < sampleStep + 1.6 * on.voltsPerCode);
            CHECK(WorstPoint(zoom, Number(source), frequency) < sampleStep + 1.6 * on.voltsPerCode);
        }
    }
}

TEST_CASE("digital channels are read back beside an analog one") {
    // D0 to D15 show bits of a counter that starts at the trigger's edge: each one half as fast as the one before.
    constexpr double fastest = 8e6;
    std::string lines = "input ch1 square freq=1000 vpp=0.3\n";
    for (int bit = 0; bit < 16; ++bit)
        lines += "input d" + std::to_string(bit) + " square freq=" + std::to_string(fastest / (1 << bit)) + " vpp=3\n";
    tAcquiringBoard on(lines);
    // The calls below share one board, so the bits change from both groups of eight to the lower
    // one alone and then to the upper one alone. Channel 1 goes along in each, as the trigger is
    // its rising edge.
    const auto check = [&](cSourceSet bits) {
        on.SetWindow(eWindow::main, 10e-6);
        on.Program(bits | cSourceSet{eChanId::ch1});
        REQUIRE(on.Acquire(1e-2));
        const tWaveBuffer& both = *GetSigWaveBuffer(eChanId::b1, eWaveType::screenMain);
        for (eChanId bit : bits) {
            CAPTURE(Number(bit));
            // On the screen the channels of a group lie two bits apart in a 16-bit word, in memory
            // one bit apart in a byte. D9 is the second of its group, so it is read at bit 2 here
            // and at bit 1 there.
            const int channel = IndexInKind(bit), place = 2 * (channel % 8);
            const tWaveBuffer& screen = *GetSigWaveBuffer(bit, eWaveType::screenMain);
            const tWaveBuffer& memory = *GetSigWaveBuffer(bit, eWaveType::memoryMain);
            REQUIRE(screen.format == eSampleFormat::bits);
            REQUIRE(memory.format == eSampleFormat::levels);
            const auto samples = ReadSamples<std::uint8_t>(memory, 0, static_cast<std::size_t>(memory.time.count));
            CHECK(samples.size() == static_cast<std::size_t>(memory.time.count));
            const auto edges = [](int count, auto level) {
                int found = 0;
                for (int i = 1; i < count; ++i) found += level(i) != level(i - 1);
                return found;
            };
            // 100 us show 800 periods of D0.
            const int expected = 1600 >> channel;
            // D9 is left with 1600 >> 9 = 3 edges. One that falls on the border of the window may
            // be seen or not, hence the tolerance.
            CHECK(std::abs(edges(screen.time.count, [&](int i) { return screen.Codes16()[i] >> place & 1; }) -
                           expected) <= 1);
            CHECK(std::abs(edges(memory.time.count, [&](int i) { return samples[i] >> (channel % 8) & 1; }) -
                           expected) <= 1);
            // The buffer of b1 holds both groups side by side, D0 to D7 in the lower 16 bits of a
            // word and D8 to D15 in the upper ones, so D9 is found after a shift by 16.
            for (int i = 0; i < both.time.count; i += 777)
                CHECK((both.Words()[i] >> (channel / 8 * 16) & 0xffff) == screen.Codes16()[i]);
        }
    };
    check({eChanId::d0, eChanId::d3, eChanId::d9});
    check({eChanId::d2});
    check({eChanId::d10});
}

TEST_CASE("a long record is reduced while it is read") {
    constexpr double frequency = 1e4;
    tAcquiringBoard on(Sines(frequency));
    on.SetWindow(eWindow::main, 50e-6);
    on.Program({eChanId::ch1, eChanId::ch3});
    REQUIRE(on.Acquire(1e-2));
    tWaveBuffer& record = *GetSigWaveBuffer(eChanId::ch1, eWaveType::memoryMain);
    REQUIRE(record.time.count == 2'500'000);
    const auto whole = ReadSamples<std::uint8_t>(record, 0, 2'500'000);

    // Groups 10 to 997 come back, 988 of them, though more are asked for. Group 997 ends at sample
    // 2'498'992, and the 1008 samples after it don't fill another group of 2504.
    const std::vector<std::byte> picked = ReadGrouped(record, 2504, 10, 1000);  // the last group is shorter
    REQUIRE(picked.size() == 998 - 10);
    // The last group is represented by its first sample, unlike the peaks and means of the other
    // modes.
    CHECK(std::to_integer<unsigned>(picked.back()) == whole[997 * 2504]);

    REQUIRE(ReadHistogram(record));
    CHECK(record.levels.mHistCount == 2'500'000);
    CHECK(record.levels.mHistogram[200] == static_cast<unsigned>(std::count(whole.begin(), whole.end(), 200)));
    // The samples are whole codes of 8 bits, while the raw maximum is kept in 1/256 of a code.
    CHECK(record.levels.mRawMax == *std::max_element(whole.begin(), whole.end()) * 256);
    CHECK(whole[static_cast<std::size_t>(record.levels.mRawMaxIndex)] * 256 == record.levels.mRawMax);
}

TEST_CASE("fewer points keep peaks and means") {
    // A pulse of 100 ns once in 200 us; a point stands for 4 us.
    tAcquiringBoard on("input ch1 pulse freq=5000 vpp=0.3 width=100e-9\ninput ch2 noise vpp=0.1\n");
    for (const eAcqMode mode : {eAcqMode::peakDetect, eAcqMode::highResolution}) {
        AcqSetup().SetAcqMode(mode);
        on.SetWindow(eWindow::main, 1e-3);
        on.Program({eChanId::ch1, eChanId::ch2});
        REQUIRE(on.Acquire(1e-1));
        for (const eWaveType type : {eWaveType::screenMain, eWaveType::memoryMain}) {
            CAPTURE(int(type));
            const bool isPeak = mode == eAcqMode::peakDetect;
            const tWaveBuffer& record = *GetSigWaveBuffer(isPeak ? eChanId::ch1 : eChanId::ch2, type);
            const std::size_t size = static_cast<std::size_t>(record.time.count) / 2500;
            const std::vector<std::byte> read = ReadGrouped(record, size, 0, 2500),
                                         all = ReadGrouped(record, 1, 0, 2500 * size);
            if (isPeak) {
                REQUIRE(record.format == eSampleFormat::points);
                // ReadGrouped returns bare bytes whose layout follows the record's format, which
                // is why the format is required first. The span looks into that vector and owns
                // nothing.
                const std::span points(reinterpret_cast<const tWavePoint*>(read.data()),
                                       read.size() / sizeof(tWavePoint));
                REQUIRE(points.size() == 2500);
                const auto isHigh = [&](const tWavePoint& point) { return record.scale.Volts(point.maximum) > 0; };
                // A screen of 10 ms holds 50 pulses, each far shorter than a point, so picking one
                // sample out of each group would miss pulses. One more or one fewer comes from a
                // pulse on a border.
                CHECK(std::abs(std::ranges::count_if(points, isHigh) - 50) <= 1);
                continue;
            }
            REQUIRE(record.format == eSampleFormat::codes16);
            const std::span means(reinterpret_cast<const std::uint16_t*>(read.data()), read.size() / 2);
            const std::span samples(reinterpret_cast<const std::uint16_t*>(all.data()), all.size() / 2);
            REQUIRE(means.size() == 2500);
            for (std::size_t i = 0; i < means.size(); ++i) {
                double sum = 0;
                for (const std::uint16_t sample : samples.subspan(i * size, size)) sum += sample;
                // Half a code is what rounding to the nearest whole code may leave. The channel
                // carries noise, so a single sample taken in place of the mean would stand out.
                CHECK(std::abs(means[i] - sum / static_cast<double>(size)) <= 0.5);
            }
        }
    }
    AcqSetup().SetAcqMode(eAcqMode::normal);
}

TEST_CASE("a rolling record ends now") {
    constexpr double frequency = 0.7;
    tAcquiringBoard on(Sines(frequency));
    AcqSetup().SetTimeMode(eTimeMode::roll);
    cDvrXAxis& axis = TimeDriver().Main();
    // With the reference at 1, time 0 is the right border, and the screen runs from -1 s to 0.
    // SetWindow leaves the reference alone but applies it, so it has to be set before.
    axis.SetReference(1);
    on.SetWindow(eWindow::main, 0.1);
    on.Program(kAnalogSources);
    REQUIRE(on.Acquire(2));
    // No trigger ties the sine to time 0 here: its phase counts from the start of the board's
    // clock, so the expected values need that clock. It has stood still since Acquire.
    const double now = [&] {
        const auto lock = board::Lock();
        return static_cast<double>(on->Now()) / board::second;
    }();
    const tWaveBuffer& screen = *GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain);
    CHECK(screen.time.Start() == doctest::Approx(-1));
    CHECK(screen.time.End() == doctest::Approx(0));
    for (int i = 0; i < screen.time.count; i += 100) {
        const double expected = 0.15 * std::sin(2 * kPi * frequency * (now + screen.time.TimeAt(i)));
        CHECK(std::abs(screen.scale.Volts(screen.Points()[i].first) - expected) < 2 * on.voltsPerCode);
    }
    // The board's destructor leaves the reference and the time mode as they are, so they are set
    // back by hand.
    axis.SetReference(0.5);
    AcqSetup().SetTimeMode(eTimeMode::normal);
}

TEST_CASE("every point of a window goes into the column of its time") {
    tAcquiringBoard on("");
    const struct {
        double scale, delay;  // of the window on a record of 10 us
    } rows[] = {{1e-6, 0}, {1.3e-6, 0}, {7e-6, 0}, {1e-6, 4.1e-6}, {1e-6, -7.77e-6}, {20e-9, 0}};
    on.SetWindow(eWindow::main, 1e-6);
    on.Program(kAnalogSources);
    REQUIRE(on.Acquire(1e-3));
    for (const auto& row : rows) {
        CAPTURE(row.scale);
        on.SetWindow(eWindow::main, row.scale, row.delay);
        CalculateFactors(kAnalogSources);
        const tPlotXMap samples = SampleMap(eAcqKind::analog, ePlotIndex::mainLast), points = MapPoints(samples);
        REQUIRE(points.IsValid());
        // The first map puts samples into points and the second puts points into columns; the walk
        // then tells how many points each column takes.
        board::BucketWalk walk({points.firstSize, points.samplesPerBucket, points.lastSize, points.fraction,
                                points.starts[0].fraction, points.firstBucket, points.lastBucket});
        int point = samples.firstBucket;
        // If a window has 25000 points, column 0 takes points 0 to 39 and column 1 takes 40 to 78,
        // since 39 * 640 / 25000 is just below 1 and 79 * 640 / 25000 just above 2.
        for (int column = points.firstBucket; column <= points.lastBucket; ++column)
            for (std::uint32_t size = walk.Next(); size > 0; --size, ++point)
                CHECK(point * 640LL / samples.columns == column);
        // The columns together have taken each point of the record once, with none left over.
        CHECK(point == samples.lastBucket + 1);
    }
}

TEST_CASE("a fine record that is much shorter than a column lies in it, however slow the window is") {
    tAcquiringBoard on("");
    on.SetWindow(eWindow::main, 5e-10);
    on.Program(kAnalogSources);
    REQUIRE(on.Acquire(1e-3));
    // A copy, so that the factors of the last acquisition stay as they are. Depth and interval
    // change by the same factor, which keeps the record's length in time.
    cDvrAcqFactors record = LastAcqFactors().analog;
    record.mDepth *= 320;  // finer than any: the points of averages lie close, too
    record.mSamplePeriod /= 320;
    for (const double scale : {1e-3, 5.0, 50.0}) {
        CAPTURE(scale);
        on.SetWindow(eWindow::main, scale);
        CalculateFactors(kAnalogSources);
        const tPlotXMap map =
            MapSamples(ePlotIndex::mainLast, record, AcqFactors().Plot(eAcqKind::analog, ePlotIndex::mainLast));
        REQUIRE(map.Count() == 2);  // the trigger lies between them
        // The two columns share all samples between them, give or take two for rounding.
        CHECK(std::abs(std::int64_t{map.firstSize} + map.lastSize - std::int64_t{record.mDepth}) <= 2);
    }
}

TEST_CASE("where points are hardly wider than samples, none of them takes two in the middle of the window") {
    tAcquiringBoard on("");
    on.SetWindow(eWindow::main, 1e-5);
    AcqSetup().SetSegmented(eSegmentedMode::on);
    for (const bool dither : {false, true})
        for (const int segments : {700, 900, 1000}) {
            CAPTURE(segments);
            AcqSetup().SetDither(dither);
            AcqSetup().SetSegmentCount(segments);
            CalculateFactors(kAnalogSources);
            const tPlotXMap map = SampleMap(eAcqKind::analog, ePlotIndex::main);
            REQUIRE(map.samplesPerBucket == 1);
            // Without a fraction no point would take two samples, and the distance below would be
            // a division by 0.
            REQUIRE(map.fraction != 0);
            // With 1.01 samples per point, one point in 100 takes two, and none may do so within
            // 49 points of the middle.
            const double between = 1 / (map.SamplesPerBucket() - 1);  // points from one that takes two to the next
            for (const tPlotXMap::tStart& start : map.starts) {
                // The whole sizes are all 1, so a 2 can come from the fraction alone. Next has to
                // be called once for each point, as the walk carries the fraction on from one to
                // the next.
                board::BucketWalk walk({1, 1, 1, map.fraction, start.fraction, map.firstBucket, map.lastBucket});
                for (int point = map.firstBucket; point <= map.lastBucket; ++point)
                    if (walk.Next() > 1) CHECK(std::abs(point - map.columns / 2) > 0.49 * between);
            }
        }
    // Dither and segments are shared settings that the board's destructor doesn't set back.
    AcqSetup().SetDither(false);
    AcqSetup().SetSegmentCount(1);
    AcqSetup().SetSegmented(eSegmentedMode::off);
}
