#include <doctest/doctest.h>

#include <cmath>
#include <string>

#include "hardware/acquisition/sample_readout.h"
#include "tests/acquisition/acquiring_board.h"

using namespace orvista;

namespace {

constexpr double kPi = 3.14159265358979;

// Channel c shows a sine of 0.15 V, c quarters of a period ahead of channel 1, which triggers at its rise.
std::string Sines(double frequency) {
    std::string lines;
    for (int channel = 0; channel < 4; ++channel)
        lines += "input ch" + std::to_string(channel + 1) + " sine vpp=0.3 freq=" + std::to_string(frequency) +
                 " phase=" + std::to_string(90 * channel) + "\n";
    return lines;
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
            const double frequency = 0.3 / row.scale;
            tAcquiringBoard on(model + Sines(frequency));
            AcqSetup().SetAcqMode(row.mode);
            on.SetWindow(eWindow::main, row.scale, row.delay);
            on.Program(row.sources);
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
                const double slope = 0.15 * 2 * kPi * frequency;
                double worst = 0;
                for (int i = 0; i < screen.time.count; ++i) {
                    const double volts = screen.format == eSampleFormat::codes16
                                             ? screen.scale.Volts(screen.Codes16()[i])
                                             : screen.scale.Volts(screen.Points()[i].first);
                    worst = std::max(worst, std::abs(volts - SineAt(Number(source), frequency, screen.time.TimeAt(i))));
                }
                CHECK(worst < slope * std::max(period, screen.time.interval) + 1.6 * on.voltsPerCode);

                const tWaveBuffer& memory = *GetSigWaveBuffer(source, eWaveType::memoryMain);
                REQUIRE(memory.time.count > 0);
                worst = 0;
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
                    CHECK(codes.size() == std::min<std::size_t>(11, memory.time.count - first));
                    for (std::size_t i = 0; i < codes.size(); ++i)
                        worst = std::max(worst, std::abs(memory.scale.Volts(codes[i]) -
                                                         SineAt(Number(source), frequency,
                                                                memory.time.TimeAt(first + static_cast<int>(i)))));
                }
                CHECK(worst < slope * period + 1.6 * on.voltsPerCode);
            }
        }
    }
}
