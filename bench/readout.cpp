// How fast the drivers read a finished acquisition: the copies for the measurements, and whole records.

#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

#include <chrono>
#include <cstdio>
#include <functional>

#include "hardware/records/deep_reader.h"
#include "hardware/records/hardware_histogram.h"
#include "hardware/records/sample_readout.h"
#include "runtime/debug_output.h"
#include "tests/acquisition/acquiring_board.h"

using namespace orvista;

namespace {

// Acquires four signals on a simulated board and times four ways of getting at the data: a whole
// new acquisition with its copies, full records, records grouped to 1000 points, and histograms.
// The helper named each runs one reader over the four memory buffers and takes the best of ten
// rounds. The board must be programmed and have acquired once before these buffers are read.
double Milliseconds(const std::function<void()>& work) {
    double best = 1e9;
    for (int i = 0; i < 10; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best * 1e3;
}

}  // namespace

int main() {
    doctest::Context context;
    // Lets REQUIRE work outside a test case; with no handler set, a failure ends the program.
    context.setAsDefaultForAssertsOutOfTestCases();
    SetDebugOutputs(0);
    tAcquiringBoard on(
        "input ch1 square freq=5000 vpp=0.3\ninput ch2 sine freq=1e4 vpp=0.3\n"
        "input ch3 triangle freq=1e3 vpp=0.3\ninput ch4 noise vpp=0.3\n");
    on.SetWindow(eWindow::main, 80e-6);
    on.Program(kAnalogSources);
    REQUIRE(on.Acquire(1e-2));
    // Each run includes the acquisition itself, so this figure is not reading time alone.
    const double copies = Milliseconds([&] { REQUIRE(on.Acquire(1e-2)); });
    // The count of channel 1 sizes the one vector into which all four channels are read in turn.
    const int count = GetSigWaveBuffer(eChanId::ch1, eWaveType::memoryMain)->time.count;
    std::vector<std::uint8_t> codes(static_cast<std::size_t>(count));
    const auto each = [](const std::function<void(tWaveBuffer&)>& work) {
        return Milliseconds([&] {
            for (eChanId channel : kAnalogSources) work(*GetSigWaveBuffer(channel, eWaveType::memoryMain));
        });
    };
    const double whole = each([&](auto& buffer) { ReadSamples(buffer, 0, std::as_writable_bytes(std::span(codes))); });
    // The group size rounds down: 65,536 samples would give 65 to a group.
    const double reduced = each([](auto& buffer) { ReadGrouped(buffer, static_cast<std::size_t>(buffer.time.count) / 1000, 0, 1000); });
    const double counted = each([](auto& buffer) { ReadHistogram(buffer); });
    std::printf("4 channels of %d samples\n", count);
    std::printf("acquired, reduced and their copies read  %6.2f ms\n", copies);
    // Four bytes per sample position over milliseconds, scaled to MB/s: a million samples in 10 ms
    // give 400.
    std::printf("whole records read                       %6.2f ms (%.0f MB/s)\n", whole, 4e-3 * count / whole);
    std::printf("reduced to 1000 points while read        %6.2f ms\n", reduced);
    std::printf("histograms                               %6.2f ms\n", counted);
}
