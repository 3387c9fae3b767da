/*
 * Checks the math functions against plain formulas worked out sample by sample. A cRecord fills a
 * source from a function of time, Compute runs one function on f1 and returns its report with a
 * view of f1's buffer, and VoltsAt reads the sources back, so that the rounding of their codes is
 * part of the expected value. Buffers, function setups and the receiver of reports are shared, so
 * tests put back what they change. The later tests also compute on the signal path's thread and in
 * a running instrument.
 */
#include <doctest/doctest.h>

#include <numbers>
#include <random>

#include "analysis/core/analysis_results.h"
#include "analysis/math/math_pass.h"
#include "analysis/math/measurement_trend.h"
#include "hardware/records/run_state.h"
#include "hardware/setup/display_settings.h"
#include "hardware/setup/horizontal_axis.h"
#include "tests/acquisition/running_instrument.h"
#include "tests/analysis/record.h"

using namespace orvista;
using namespace std::chrono_literals;
using doctest::Approx;

namespace {

// Stands for a place without a sample. It is not a number and so equals nothing, itself included;
// the tests look for it with isnan.
constexpr double kHole = cRecord::noSample;
constexpr double kPi = std::numbers::pi;

// Holds the wave buffers for one test. It is declared first so that it is destroyed last, after
// the records that use the buffers.
struct tArrays {
    tArrays() { SigWaveBufMgr().Allocate(65536, 65536, 65536, 4800); }
    ~tArrays() { SigWaveBufMgr().Release(); }
};

// Receives math reports while it exists and keeps the last one. Its destructor leaves no receiver
// installed, not the one before it, so a test with a cReports of its own must not call Compute,
// which makes another.
class cReports : public cAnalysisResults {
public:
    cReports() { Install<cAnalysisResults>(this); }
    ~cReports() override { Install<cAnalysisResults>(nullptr); }
    void ReportMathResults(const tMathReport& report) override { last = report; }
    tMathReport last;
};

// The report is a copy, but the record is f1's shared buffer itself. Read a result's samples
// before the next computation, which overwrites them; the report stays valid.
struct tComputed {
    tMathReport report;
    const tWaveBuffer& record = *GetSigWaveBuffer(eChanId::f1, eWaveType::screenMain);

    double At(int i) const {
        // Results are 16-bit codes, and code 0 is kept for a hole.
        const std::uint16_t code = record.Codes16()[static_cast<std::size_t>(i)];
        return code == 0 ? kHole : record.scale.Volts(code);
    }
    // Takes the nearest sample and checks no bounds, so the time has to lie within the record.
    double AtTime(double time) const { return At(static_cast<int>(std::lround(record.time.IndexAt(time)))); }
};

// Runs one function on f1 with the sources as they are now, and asks for a scale whatever the
// setup says. The function is off again on return, but its samples stay in the buffer for the
// caller to read.
tComputed Compute(tMathSetup setup) {
    cReports reports;
    setup.chooseScale = true;
    SetupMath(eChanId::f1, setup);
    ComputeMath();
    SetupMath(eChanId::f1, {});
    return {reports.last};
}

// A source's samples in volts, read the plain way.
double VoltsAt(const tWaveBuffer& source, int i) {
    const auto at = static_cast<std::size_t>(i);
    if (source.format != eSampleFormat::points) {
        // The scale's centre tells the width of the codes: 128 is the middle of 8 bits.
        const int code = source.scale.centre == 128 ? source.Codes8()[at] : source.Codes16()[at];
        return code == 0 ? kHole : source.scale.Volts(code);
    }
    return source.scale.Volts(source.Points()[at].first);
}

// A formula that returns kHole says that the result must have a hole there. Divisors and
// logarithms use `half` as their limit, since a smaller value can't be told from zero.
struct tRow {
    eFiltType op;
    bool twoSources;
    std::function<double(double a, double b, double half)> formula;  // half a step of the source's converter
};

}  // namespace

TEST_CASE("functions of points equal their formulas, at a scale that shows them well") {
    const tArrays arrays;
    const double nothing = 0;
    const std::vector<tRow> rows{
        {eFiltType::add, true, [](double a, double b, double) { return a + b; }},
        {eFiltType::subtract, true, [](double a, double b, double) { return a - b; }},
        {eFiltType::multiply, true, [](double a, double b, double) { return a * b; }},
        {eFiltType::divide, true, [](double a, double b, double half) { return std::abs(b) < half ? kHole : a / b; }},
        {eFiltType::squareRoot, false, [](double a, double, double) { return a < 0 ? kHole : std::sqrt(a); }},
        {eFiltType::square, false, [](double a, double, double) { return a * a; }},
        {eFiltType::absolute, false, [](double a, double, double) { return std::abs(a); }},
        {eFiltType::commonLogarithm, false,
         [](double a, double, double half) { return a < half ? kHole : std::log10(a); }},
        {eFiltType::naturalLogarithm, false,
         [](double a, double, double half) { return a < half ? kHole : std::log(a); }},
        {eFiltType::exponential, false, [](double a, double, double) { return std::exp(a); }},
        {eFiltType::tenToThe, false, [](double a, double, double) { return std::pow(10, a); }},
        {eFiltType::linear, false, [](double a, double, double) { return 3 * a - 20; }},
        {eFiltType::magnify, false, [](double a, double, double) { return a; }},
    };
    struct tSources {
        const char* name;
        tRecordSetup first, second;
    };
    const std::vector<tSources> sources{
        {"8 bits, one inverted, the other one shorter and with another scale",
         {.format = eSampleFormat::codes8, .offset = 0.13, .inverted = true},
         {.format = eSampleFormat::codes8, .count = 9'000, .range = 16, .offset = 100}},
        {"points",
         {.format = eSampleFormat::points, .offset = 0.51},
         {.format = eSampleFormat::points, .range = 4, .offset = 0.003}},
        {"averages with holes", {.offset = -1, .mode = eAcqMode::averaging}, {.offset = 0.01}},
    };
    for (const tSources& of : sources) {
        // The pair that names no format is the one with holes.
        const bool holes = of.first.format == eSampleFormat::codes16;
        // One second is added because fmod takes the sign of its first argument and times before
        // the trigger are negative. The holes then fill the first 10 us of each 100 us.
        const cRecord first(of.first, [&](double time) {
            return holes && std::fmod(time + 1, 1e-4) < 1e-5 ? kHole : 2 * std::sin(2 * kPi * 1000 * time) + 0.3;
        });
        tRecordSetup setup = of.second;
        setup.source = eChanId::ch2;
        // Swings about the source's own offset to stay within its range: 98.5 to 101.5 V for the
        // offset of 100.
        const cRecord second(setup, [&](double time) { return setup.offset + 1.5 * std::cos(2 * kPi * 700 * time); });
        for (const tRow& row : rows) {
            INFO(of.name, ", ", static_cast<int>(row.op));
            // Gain and offset are those in the formula of the linear function, 3 * a - 20. The
            // other functions get them too, and their formulas leave them out.
            const tComputed result = Compute({.op = row.op, .source2 = eChanId::ch2, .gain = 3, .offset = -20});
            REQUIRE(result.report.error == eMathErrorMsg::none);
            REQUIRE(result.report.chosen);
            const double range = result.report.chosen->range, reference = result.report.chosen->reference;
            double worst = 0, low = HUGE_VAL, high = -HUGE_VAL;
            int wrongHoles = 0;
            // With two sources it is the second that divides, so its step counts. An inverted
            // source has a negative scale, hence the absolute value.
            const double half = std::abs((row.twoSources ? second : first).buffer.scale.scale) / 2;
            for (int i = 0; i < first.buffer.time.count; ++i) {
                // A function of two sources ends where the shorter one does: with 9000 samples in
                // the second, holes are expected from index 9000 on.
                const bool covered = !row.twoSources || i < second.buffer.time.count;
                const double b = row.twoSources && covered ? VoltsAt(second.buffer, i) : nothing;
                const double expected = covered ? row.formula(VoltsAt(first.buffer, i), b, half) : kHole;
                const double found = result.At(i);
                // Adds one where just one of the two is a hole, so both a missing and an invented
                // sample count.
                wrongHoles += std::isnan(expected) != std::isnan(found);
                if (std::isnan(expected)) continue;
                worst = std::max(worst, std::abs(found - expected));
                low = std::min(low, expected), high = std::max(high, expected);
            }
            CHECK(wrongHoles == 0);
            // Two of the 65536 codes across the range are allowed for rounding.
            CHECK(worst <= 2 * range / 65536);
            CHECK(low > reference - range / 2);
            CHECK(high < reference + range / 2);
            // The chosen scale must use more than a third of the range, besides holding every
            // value. As low and high start at the infinities, a result of nothing but holes fails
            // here.
            CHECK(high - low > range / 3);
        }
    }
}

TEST_CASE("slope and integral") {
    const tArrays arrays;
    const cRecord source({.count = 4000, .refIndex = 2000, .offset = 0.7, .inverted = true},
                         [](double time) { return 2 * std::sin(2 * kPi * 700 * time) + 0.5; });
    const double interval = source.buffer.time.interval;
    const auto volts = [&](int i) { return VoltsAt(source.buffer, i); };
    const tComputed slope = Compute({.op = eFiltType::differentiate});
    double worst = 0;
    for (int i = 4; i < 3996; ++i) {
        // On a straight line of slope s the sum is 2 * 4 + 8 = 16 intervals times s, hence the
        // divisor. It needs four samples on each side, so indexes 3 and 3996 of the 4000 are
        // holes.
        const double expected = (2 * (volts(i + 2) - volts(i - 2)) + volts(i + 4) - volts(i - 4)) / (16 * interval);
        worst = std::max(worst, std::abs(slope.At(i) - expected));
    }
    CHECK(worst <= 2 * slope.report.chosen->range / 65536);
    // The slope of 2 sin(wt) at its zero is 2w, about 8796 V/s. The source's offset has no part in
    // it.
    CHECK(slope.AtTime(0) == Approx(2 * 2 * kPi * 700).epsilon(0.02));
    CHECK((std::isnan(slope.At(3)) && std::isnan(slope.At(3996))));

    // The correction takes off the sine's mean of 0.5 V, which would otherwise make the sum climb
    // all the way through the record.
    const tComputed integral = Compute({.op = eFiltType::integrate, .offsetCorrection = -0.5});
    std::vector<double> sums;
    double sum = 0;
    for (int i = 0; i < 4000; ++i) sums.push_back(sum += (volts(i) - 0.5) * interval);
    // The result is centred: the middle between the lowest and the highest sum counts as zero.
    const auto [low, high] = std::ranges::minmax(sums);
    worst = 0;
    for (int i = 0; i < 4000; ++i)
        worst = std::max(worst, std::abs(integral.At(i) - (sums[static_cast<std::size_t>(i)] - (low + high) / 2)));
    CHECK(worst <= 2 * integral.report.chosen->range / 65536);
    // A half wave has the area 2A/w, here 4 / 4398 or about 0.00091 Vs, and that is the integral's
    // full swing.
    CHECK(high - low == Approx(2 * 2 / (2 * kPi * 700)).epsilon(0.02));
}

TEST_CASE("a sine's peak in the spectrum") {
    const tArrays arrays;
    // 32768 points of 1 us give steps of about 30.5 Hz. The sine is a whole number of steps, 4321
    // or about 131.9 kHz, so its peak falls on a line of the spectrum and no window lowers it by
    // lying between two.
    constexpr double step = 1 / (32768 * 1e-6), frequency = 4321 * step, amplitude = 2;
    cDvrXAxis& axis = TimeDriver().GetSourceDriver(eChanId::f1, eWindow::main);
    // The axis is shared with other tests; this copy is assigned back at the end.
    const cDvrXAxis before = axis;
    axis.SetFrequency(true);
    // A width of 500 kHz about 250 kHz shows the spectrum from 0 to half the sample rate.
    axis.SetFullScale(500e3);
    axis.SetDelay(250e3);
    axis.SetReference(0.5);
    axis.Apply();
    // The first samples are holes, which must not disturb the level of the peak.
    const cRecord source({.offset = 1}, [=](double time) {
        return time < -4.98e-3 ? kHole : 1 + amplitude * std::sin(2 * kPi * frequency * time);
    });
    for (const eFftWinType window :
         {eFftWinType::rectangular, eFftWinType::flatTop, eFftWinType::hanning, eFftWinType::blackmanHarris}) {
        const auto peak = [&](eFftVertType vertical, eBaseUnits unit) {
            const tComputed result =
                Compute({.op = eFiltType::fft, .unit = unit, .fftWindow = window, .fftVertical = vertical});
            CHECK(result.report.frequencyStep == Approx(step));
            int highest = 0;
            for (int i = 0; i < result.record.time.count; ++i)
                if (result.At(i) > result.At(highest)) highest = i;
            // The axis is in hertz now, so TimeAt gives a frequency.
            CHECK(std::abs(result.record.time.TimeAt(highest) - frequency) <= 2 * step);
            const double range = result.report.chosen->range, top = result.report.chosen->reference + range / 2;
            CHECK(result.At(highest) < top);
            // In decibels the peak has to lie in the top eighth of the range; in volts it is
            // enough to be above the bottom third.
            CHECK(result.At(highest) > top - range * (vertical == eFftVertType::decibels ? 1.0 / 8 : 2.0 / 3));
            return result.At(highest);
        };
        const double level = 20 * std::log10(amplitude / std::sqrt(2));
        CHECK(std::abs(peak(eFftVertType::decibels, eBaseUnits::dBV) - level) < 0.05);
        // 0 dBm is 1 mW, which in 50 ohms is 0.2236 V RMS or -13.01 dBV. The amplitude of 2 V is
        // 3.01 dBV and so 16.02 dBm.
        CHECK(std::abs(peak(eFftVertType::decibels, eBaseUnits::dBm) - level - 13.01) < 0.05);
        CHECK(std::abs(20 * std::log10(peak(eFftVertType::voltsRms, eBaseUnits::volt)) - level) < 0.05);
    }
    axis = before;
}

TEST_CASE("filters") {
    const tArrays arrays;
    // The RMS value about the mean, so the 0.3 V that a low pass lets through doesn't count. A
    // single hole would make it not a number and fail the check.
    const auto deviation = [](const tComputed& result) {
        double sum = 0, squares = 0;
        const int count = result.record.time.count;
        for (int i = 0; i < count; ++i) sum += result.At(i), squares += result.At(i) * result.At(i);
        return std::sqrt(squares / count - sum * sum / count / count);
    };
    for (const double cutoff : {2000.0, 20'000.0}) {
        const cRecord sine({.offset = 0.3}, [=](double time) { return 0.3 + 2 * std::sin(2 * kPi * cutoff * time); });
        for (const eFiltType op : {eFiltType::lowPass, eFiltType::highPass}) {
            const tMathSetup setup{.op = op, .lowPassCutoff = cutoff, .highPassCutoff = cutoff};
            // Unfiltered, a sine of amplitude 2 has an RMS value of the root of 2. Either filter
            // lets about 0.708 of it through at its cutoff, which is -3 dB.
            const double gain = 20 * std::log10(deviation(Compute(setup)) / std::sqrt(2));
            CHECK(std::abs(gain + 3.0) < 0.1);
        }
    }
    const cRecord edge({.offset = 1}, [](double time) { return time < 0 ? 0.0 : 2.0; });
    const tComputed smooth = Compute({.op = eFiltType::lowPass, .lowPassCutoff = 5000});
    // Halfway up at time 0 means that the filter doesn't delay the edge. After 0.2 ms, one period
    // of 5 kHz, it has settled.
    CHECK(smooth.AtTime(0) == Approx(1).epsilon(0.05));
    CHECK(smooth.AtTime(2e-4) == Approx(2).epsilon(0.01));
    // Cutoffs this low are refused for such a record, with an error of their own.
    CHECK(Compute({.op = eFiltType::lowPass, .lowPassCutoff = 200}).report.error == eMathErrorMsg::bandwidth);
    CHECK(Compute({.op = eFiltType::highPass, .highPassCutoff = 100}).report.error == eMathErrorMsg::bandwidth);
}

TEST_CASE("a trend has the measurement of each cycle") {
    const tArrays arrays;
    // Periods of 100, 110, 120... us.
    const auto startOf = [](int cycle) { return -4.95e-3 + cycle * 100e-6 + cycle * (cycle - 1) / 2 * 10e-6; };
    const cRecord source({}, [&](double time) {
        if (time < startOf(0)) return -1.0;
        int cycle = 0;
        while (startOf(cycle + 1) <= time) ++cycle;
        // The place within the cycle, from 0 to 1. High for the first 0.3 of it, the signal has a
        // duty cycle of 30 % however long the cycle is.
        const double place = (time - startOf(cycle)) / (startOf(cycle + 1) - startOf(cycle));
        return place < 0.3 ? 1.5 : -1.0;
    });
    const tComputed duty =
        Compute({.op = eFiltType::measTrend, .unit = eBaseUnits::percent, .trend = eMeasType::dutyCycle});
    REQUIRE(duty.report.error == eMathErrorMsg::none);
    for (int cycle = 2; cycle < 30; ++cycle)
        CHECK(duty.AtTime((startOf(cycle) + startOf(cycle + 1)) / 2) == Approx(30).epsilon(0.02));
    const tComputed period =
        Compute({.op = eFiltType::measTrend, .unit = eBaseUnits::second, .trend = eMeasType::period});
    // Read near the start and near the end of a cycle, the trend shows the same period: it holds
    // its value through the cycle and doesn't slope towards the next.
    for (int cycle = 2; cycle < 30; ++cycle)
        for (const double part : {0.1, 0.9}) {
            const double time = startOf(cycle) + part * (startOf(cycle + 1) - startOf(cycle));
            CHECK(period.AtTime(time) == Approx(100e-6 + cycle * 10e-6).epsilon(0.02));
        }
    const cRecord flat({}, [](double) { return 1.0; });
    CHECK(Compute({.op = eFiltType::measTrend}).report.error == eMathErrorMsg::noEdges);
}

TEST_CASE("a log takes a result of each acquisition") {
    const tArrays arrays;
    // The log is kept apart from the function and survives Compute turning f1 off, so it is
    // emptied before and after this test.
    ClearMeasurementLog();
    const tMathSetup setup{.op = eFiltType::measLog, .range = 8, .trend = eMeasType::averageScreen, .logLength = 100};
    for (const double level : {0.5, 1.0, 1.5}) {
        const cRecord source({}, [=](double) { return level; });
        // Announces a new acquisition. The first Compute uses this up and adds an entry; the
        // second finds no new one and must add nothing.
        RunState().Set(eRunFlag::logIncrement);
        Compute(setup);
        const tComputed redrawn = Compute(setup);  // the same acquisition again
        // The levels go up in halves, so twice the level is the number of entries so far: 1, 2 and
        // 3.
        REQUIRE(redrawn.record.time.count == std::lround(2 * level));
        CHECK(redrawn.At(redrawn.record.time.count - 1) == Approx(level).epsilon(1e-3));
        CHECK(redrawn.At(0) == Approx(0.5).epsilon(1e-3));
        // The 100 entries share the 10 ms of the screen, 0.1 ms for each.
        CHECK(redrawn.record.time.interval == Approx(10e-3 / 100));
    }
    ClearMeasurementLog();
}

TEST_CASE("in equivalent time the scale is chosen until the record is full") {
    const tArrays arrays;
    LastAcqFactors().analog.mAcqConfig = eStoreMode::oneRepetitive;
    cReports reports;
    SetupMath(eChanId::f1, {.op = eFiltType::magnify, .chooseScale = true});
    // Gives the source a new peak and returns the range chosen for it, or 0 if none was. While not
    // full, the record has holes up to time 0, and a choice made then must be marked as one for
    // now.
    const auto rangeOf = [&](double peak, bool isFull) {
        const cRecord source({}, [=](double time) { return time > 0 ? peak : isFull ? -peak : kHole; });
        // The receiver keeps the last report, so an old choice would otherwise pass for a new one.
        reports.last.chosen.reset();
        ComputeMath();
        const auto& chosen = reports.last.chosen;
        CHECK((!chosen || chosen->isForNow == !isFull));
        return chosen ? chosen->range : 0;
    };
    CHECK(rangeOf(0.1, false) < 0.2);
    // The full record gets a final choice, which fulfils the wish. The smaller signal after it
    // therefore changes nothing, and the range is 0.
    CHECK(rangeOf(1, true) >= 2);
    CHECK(rangeOf(0.1, true) == 0);
    LastAcqFactors().analog.mAcqConfig = eStoreMode::none;
    SetupMath(eChanId::f1, {});
}

TEST_CASE("a halt leaves the last picture, and the wish for a scale") {
    const tArrays arrays;
    StartSigPathThread();
    const cRecord source({}, [](double time) { return std::sin(2 * kPi * 1000 * time); });
    const tWaveBuffer& record = *GetSigWaveBuffer(eChanId::f1, eWaveType::screenMain);
    cReports reports;
    SetupMath(eChanId::f1, {.op = eFiltType::square, .range = 100, .chooseScale = true});
    // Runs on the signal path's thread. It waits until a halt is asked for, so ComputeMath starts
    // with the halt pending and has to give up.
    SetPassRoutine([] {
        WaitForSigPathHalt();
        ComputeMath();
        return eSigPathPass::ended;
    });
    ReleaseSigPath();
    HaltSigPath();
    // The function that was cut short marks its record as fixed and reports no scale.
    CHECK(record.flags.Has(eWaveFlag::fixed));
    CHECK(!reports.last.chosen);
    // With no halt in the way the same setup is computed to its end. The squared sine goes from 0
    // to 1 and gets a range of 1.6 in place of the 100 it was set up with.
    ComputeMath();
    CHECK(!record.flags.Has(eWaveFlag::fixed));
    CHECK(record.HasSamples());
    REQUIRE(reports.last.chosen);
    CHECK(reports.last.chosen->range == 1.6);
    EndSigPathThread();
    SetupMath(eChanId::f1, {});
}

TEST_CASE("charts of a bus show its numbers") {
    const tArrays arrays;
    constexpr int count = 4000;
    // D0 to D3 count up every 100 samples; D8 is a clock that rises in the middle of each number. Inputs take two
    // samples to change, and D15 runs on its own.
    std::vector<std::uint32_t> words(count);
    std::vector<std::uint16_t> clocks(count);
    // Each input has two bits in a word: its level, and above that whether it is changing. Number
    // 2 after number 1 gives 0b1110: D0 low, D1 high, both changing.
    const auto bits = [](int number, int before) {
        std::uint32_t word = 0;
        for (int bit = 0; bit < 4; ++bit)
            word |= static_cast<std::uint32_t>((number >> bit & 1) | ((number ^ before) >> bit & 1) << 1) << 2 * bit;
        return word;
    };
    for (int i = 0; i < count; ++i) {
        // In the first two samples of a number the inputs still change from the one before; the
        // very first number has none. Adding 15 modulo 16 steps back by one and stays positive, so
        // 0 follows 15.
        const int number = i / 100 % 16, before = i % 100 < 2 && i >= 100 ? (i / 100 + 15) % 16 : number;
        // The two top bits are those of D15, high and changing all the time. It isn't among the
        // bus members, so it must not affect the number.
        words[static_cast<std::size_t>(i)] = bits(number, before) | 0xC0000000;
        const int place = i % 100;
        // The clock is high in the second half of each 100 samples, and marked as changing for two
        // samples at 0 and at 50.
        clocks[static_cast<std::size_t>(i)] = static_cast<std::uint16_t>((place >= 50) | (place % 50 < 2 ? 2 : 0));
    }
    // The buffer points straight into the vector and owns nothing, so the vectors have to live
    // until the filled flags are cleared at the end. A later change to a vector is also seen by
    // the next computation.
    const auto place = [](eChanId source, eSampleFormat format, void* data) {
        tWaveBuffer& buffer = *GetSigWaveBuffer(source, eWaveType::screenMain);
        buffer.format = format;
        buffer.time = {0, 1e-6, 0, count, 0, count - 1, count};
        buffer.data = static_cast<std::byte*>(data);
        buffer.ResetAnalysis();
        buffer.flags.Set(eWaveFlag::filled);
    };
    place(eChanId::b1, eSampleFormat::podWords, words.data());
    place(eChanId::d8, eSampleFormat::bits, clocks.data());
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.busMembers = {0b1111, 0}; });

    tMathSetup setup{.op = eFiltType::busTiming,
                     .source1 = eChanId::b1,
                     .busOrigin = 5,
                     .busIncrement = 0.1,
                     .busClock = eChanId::d8};
    const tComputed timing = Compute(setup);
    // A number shows as 5 + 0.1 times itself: sample 150 has number 1, sample 1599 has 15 and so
    // 6.5, and at 1602 the count has wrapped to 0.
    CHECK(timing.At(150) == Approx(5.1).epsilon(1e-3));
    CHECK(timing.At(1600 - 1) == Approx(6.5).epsilon(1e-3));
    CHECK(timing.At(1600 + 1) == Approx(6.5).epsilon(1e-3));  // still changing
    CHECK(timing.At(1600 + 2) == Approx(5).epsilon(1e-3));

    setup.op = eFiltType::busState;
    const tComputed rising = Compute(setup);
    // The chart can't begin before the first rising edge of the clock, at 50 us.
    CHECK(rising.record.time.Start() == Approx(50e-6));
    // The bus went to 1 at 100 us, but the chart holds the number read at the last edge until the
    // clock rises at 150 us.
    CHECK(rising.AtTime(149e-6) == Approx(5).epsilon(1e-3));
    CHECK(rising.AtTime(152e-6) == Approx(5.1).epsilon(1e-3));
    setup.busSlope = eSlope::negative;  // together with the next number: the one from before counts
    // The clock falls at 300 us, just as 2 becomes 3. The number 2 is taken, which gives 5.2.
    CHECK(Compute(setup).AtTime(350e-6) == Approx(5.2).epsilon(1e-3));
    // A clock that stays high has no edge to read the bus at.
    std::ranges::fill(clocks, 1);
    CHECK(Compute(setup).report.error == eMathErrorMsg::noEdges);
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.busMembers = {}; });
    for (const eChanId source : {eChanId::b1, eChanId::d8})
        GetSigWaveBuffer(source, eWaveType::screenMain)->flags.Clear(eWaveFlag::filled);
}

TEST_CASE("a running instrument computes functions with each record, a stopped one anew with the last") {
    tInstrument instrument;
    cReports reports;
    instrument.board.Run("input ch1 sine freq=5000 vpp=2");
    instrument.board.Run("input ch2 sine freq=5000 vpp=1");
    // The signal path is halted before the source sets and the channel's range are altered.
    HaltSigPath();
    for (cSharedSourceSet* set : {&SignalSources().displayed, &SignalSources().needed})
        set->Set({eChanId::ch1, eChanId::ch2, eChanId::f1});
    ChanFrontEnd(eChanId::ch2).mRange = 8 * 0.5;
    const auto worstOf = [&](double (*formula)(double, double)) {
        // Unlike Compute this starts nothing: it reads what the instrument last left in f1's
        // buffer.
        const tComputed result;
        double worst = 0;
        for (int i = 0; i < result.record.time.count; ++i) {
            const double a = VoltsAt(*GetSigWaveBuffer(eChanId::ch1, eWaveType::screenMain), i);
            const double b = VoltsAt(*GetSigWaveBuffer(eChanId::ch2, eWaveType::screenMain), i);
            worst = std::max(worst, std::abs(result.At(i) - formula(a, b)) / result.record.scale.scale);
        }
        // The worst error in steps of f1's scale. A record that is too short counts as infinitely
        // wrong, so an empty one can't pass.
        return result.record.time.count > 1000 ? worst : HUGE_VAL;  // in codes
    };
    SetupMath(eChanId::f1, {.op = eFiltType::subtract, .source2 = eChanId::ch2, .chooseScale = true});
    instrument.SetRunMode(eRunMode::running);
    for (int i = 0; i < 3; ++i) REQUIRE(WaitForSigPathUpdate(5s));
    instrument.SetRunMode(eRunMode::stopped);
    // Computes again from the last record, so that f1 and both channels belong to the same
    // acquisition when they are compared.
    REQUIRE(RequestSigPathReprocess());
    CHECK(worstOf([](double a, double b) { return a - b; }) <= 1);
    CHECK(!reports.last.chosen);  // that was with the first record
    CHECK(GetShownPoints(eChanId::f1) == GetShownPoints(eChanId::ch1));

    SetupMath(eChanId::f2, {.op = eFiltType::multiply, .source2 = eChanId::ch2, .range = 4});
    // f1 takes f2 as its source, so within one pass f2 has to be computed before f1 for the
    // product to arrive.
    SetupMath(eChanId::f1, {.op = eFiltType::magnify, .source1 = eChanId::f2, .range = 4});
    REQUIRE(RequestSigPathReprocess());
    CHECK(worstOf([](double a, double b) { return a * b; }) <= 1);
    SetupMath(eChanId::f1, {});
    SetupMath(eChanId::f2, {});
}

TEST_CASE("what can't be computed says why, and the wish for a scale stays") {
    const tArrays arrays;
    {
        // No sample has a root, so there is nothing to choose a scale from and the record stays
        // without samples.
        const cRecord below({}, [](double) { return -1.0; });
        const tComputed root = Compute({.op = eFiltType::squareRoot});
        CHECK(root.report.error == eMathErrorMsg::noData);
        CHECK(!root.report.chosen);
        CHECK(!root.record.HasSamples());
    }
    // No record is made for ch2 in this test. A missing source is told apart from a result that is
    // all holes.
    CHECK(Compute({.op = eFiltType::add, .source2 = eChanId::ch2}).report.error == eMathErrorMsg::noInput);
}
