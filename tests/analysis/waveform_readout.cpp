/*
 * Checks that codes read out of a record, converted with the readout's own scale, give back the
 * signal. One case sweeps formats, inversion and numbers of points over computed records; the
 * other digitizes on a running instrument and reads extremes and digital pods. A readout is first
 * prepared, which fills in its format, scaling and number of points, and then read in ranges.
 */
#include "analysis/core/waveform_readout.h"

#include <doctest/doctest.h>

#include <cstring>

#include "tests/acquisition/running_instrument.h"
#include "tests/analysis/record.h"

using namespace orvista;

namespace {

// As a remote client computes them.
std::vector<double> Volts(const tDataReadout& readout, int first, int count) {
    const std::vector<std::byte> data = ReadReadoutData(readout, first, count);
    const std::size_t width = readout.format == eReadoutFormat::codes16 ? 2 : 1;
    std::vector<double> volts;
    for (std::size_t i = 0; i < data.size(); i += width) {
        // Cleared because a one-byte code fills only part of it.
        std::uint16_t code = 0;
        std::memcpy(&code, &data[i], width);
        volts.push_back((code - readout.yReference) * readout.yIncrement + readout.yOrigin);
    }
    return volts;
}

}  // namespace

TEST_CASE("a readout gives the signal's volts and times, whatever the record is like") {
    const auto signal = [](double time) { return 1.5 * std::sin(time * 3000) + 0.5; };
    // The average of the sine over an interval is the sine times sin(x) / x, with x = 3000 *
    // length / 2. The 16-bit readout averages the samples it merges, while the other formats are
    // compared with the signal itself.
    const auto mean = [](double time, double length) {  // around it
        return 1.5 * std::sin(time * 3000) * std::sin(length * 1500) / (length * 1500) + 0.5;
    };
    for (const eSampleFormat format : {eSampleFormat::codes8, eSampleFormat::codes16, eSampleFormat::points})
        for (const bool inverted : {false, true})
            for (const int points : {0, 3000, 7}) {
                const cRecord record({.format = format, .offset = 0.2, .inverted = inverted}, signal);
                tDataReadout readout{.source = eChanId::ch1, .points = points};
                REQUIRE(PrepareDataReadout(readout));
                // 0 asks for the whole record. 3000 doesn't divide 10,000 evenly, so it becomes
                // 2500 points of four samples; 7 points of 1428 samples reach 9996.
                CHECK(readout.points == (points == 0 ? 10'000 : points == 7 ? 7 : 2500));
                CHECK(readout.points * readout.decimation > 9990);  // all of the record
                // Starts at point 2 but asks for the full number, so the range runs past the end
                // and must come back two points short.
                const std::vector<double> volts = Volts(readout, 2, readout.points);
                REQUIRE(volts.size() == static_cast<std::size_t>(readout.points) - 2);
                for (std::size_t i = 0; i < volts.size(); i += 3) {
                    const double time = readout.xOrigin + static_cast<double>(i + 2) * readout.xIncrement;
                    const double expected =
                        format == eSampleFormat::codes16 ? mean(time, readout.xIncrement) : signal(time);
                    CHECK(std::abs(volts[i] - expected) <= readout.yIncrement);
                }
            }
    tDataReadout nothing{.source = eChanId::ch4};
    CHECK(!PrepareDataReadout(nothing));
    CHECK(ReadReadoutData(nothing, 0, 10).empty());
}

TEST_CASE("extremes, pods, and the record in acquisition memory") {
    tInstrument instrument;
    instrument.board.Run("input ch1 pulse freq=5000 vpp=2 width=20e-9");
    instrument.board.Run("input d1 square freq=5000 vpp=3 offset=1.5");
    HaltSigPath();
    SignalSources().needed.Set({eChanId::ch1, eChanId::d1});
    // The pulses last 20 ns in a record of 10 ms; peak detection keeps such short extremes.
    AcqSetup().SetAcqMode(eAcqMode::peakDetect);
    instrument.SetWindow(eWindow::main, 1e-3);
    instrument.SetRunMode(eRunMode::digitize);
    REQUIRE(WaitForPark(std::chrono::seconds(5)) == eSigPathPass::digitized);

    tDataReadout peaks{.source = eChanId::ch1, .extremes = true};
    REQUIRE(PrepareDataReadout(peaks));
    CHECK(peaks.valuesPerPoint == 2);
    const std::vector<double> volts = Volts(peaks, 0, peaks.points);
    int pulses = 0;
    // Each point gives two values, so steps of two compare the same extreme of neighbouring
    // points. A change from below to above zero is one pulse: 10 ms at 5 kHz have 50.
    for (std::size_t i = 3; i < volts.size(); i += 2) pulses += volts[i] > 0 && volts[i - 2] < 0;
    CHECK(std::abs(pulses - 50) <= 1);

    for (const ePointsMode mode : {ePointsMode::normal, ePointsMode::raw}) {
        tDataReadout pod{.source = eChanId::d0, .mode = mode};
        REQUIRE(PrepareDataReadout(pod));
        CHECK(IsMemoryType(pod.record->type) == (mode == ePointsMode::raw));
        CHECK(pod.points * pod.xIncrement == doctest::Approx(10e-3).epsilon(0.01));
        int high = 0;
        const std::vector<std::byte> levels = ReadReadoutData(pod, 0, pod.points);
        REQUIRE(levels.size() == static_cast<std::size_t>(pod.points));
        // The pod is asked for by d0 but its bytes hold the other inputs too; bit 1 is d1, a
        // square wave that is high half the time.
        for (const std::byte level : levels) high += (level & std::byte{2}) != std::byte{0};
        CHECK(high == doctest::Approx(pod.points / 2).epsilon(0.02));
    }
}
