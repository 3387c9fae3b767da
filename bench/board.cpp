// How fast the simulated board hands out samples and reduces them.

#include <chrono>
#include <cmath>
#include <cstdio>
#include <functional>
#include <numbers>
#include <vector>

#include "board/acquisition_record.h"
#include "board/bucket_reducer.h"
#include "board/played_signal.h"

namespace {

using namespace board;

// Times three things for each signal shape: reading a million 8-bit codes from each of four
// channels, plainly copying as many bytes, and reducing one channel to 65,536 columns. Measure
// builds a record whose channels all share the given signal, and prints one line from the best of
// ten runs. No samples are stored beforehand; the record is asked for them by position. main goes
// from periodic shapes and noise to drawn points and played tables, some of them also dithered.
double Seconds(const std::function<void()>& work) {
    double best = 1e9;
    for (int i = 0; i < 10; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

AcquisitionRecord Record(const SignalPtr& signal, bool dithered) {
    AcquisitionRecord record;
    record.trigger = FromSeconds(1);
    record.period = 3200;  // 1 GSa/s
    record.dithered = dithered;
    for (ChannelRecipe& channel : record.channels) channel = {signal, 128, 100, 0};
    return record;
}

void Measure(const char* name, const SignalPtr& signal, bool dithered = false) {
    const AcquisitionRecord record = Record(signal, dithered);
    // The size of this vector decides how many codes a read asks for. The four channels overwrite
    // one another in it.
    std::vector<std::uint8_t> codes(1'000'000);
    const double read = Seconds([&] {
        for (int channel = 0; channel < 4; ++channel) record.Codes(channel, -500'000, codes);
    });
    // Allocated before the timing, so the copy is measured without the cost of new memory.
    std::vector<std::uint8_t> other(codes);
    const double copy = Seconds([&] {
        for (int channel = 0; channel < 4; ++channel) std::copy(codes.begin(), codes.end(), other.begin());
    });
    // 38 samples in each of 65,536 columns make 2,490,368, near the 2.5 Mpts of the printed line.
    // The vector below has one column more than last, which counts from zero.
    const Buckets buckets{.firstSize = 38, .middleSize = 38, .lastSize = 38, .fraction = 0x25800000, .last = 65535};
    std::vector<Column> columns(65536);
    const double reduce = Seconds([&] { ReducePeaks(record, 0, -1'250'000, buckets, columns); });
    // Four channels of a million one-byte codes are 4 MB, so 4 / read is in MB/s: 2 ms gives 2000.
    std::printf(
        "%-16s 4 x 1 Mpts in %5.2f ms (%4.0f MB/s; a copy takes %4.2f ms), 2.5 Mpts to 65536 columns: %5.0f a second\n",
        name, read * 1e3, 4 / read, copy * 1e3, 1 / reduce);
}

}  // namespace

int main() {
    // At 1 GSa/s a period of 5 kHz takes 200,000 samples and one of 20 MHz only 50, so the two
    // frequencies set long smooth stretches against frequent edges.
    Measure("square 5 kHz", MakeTrapezoid({.frequency = 5e3, .low = -1, .high = 1}));
    Measure("sine 5 kHz", MakeSine({.frequency = 5e3, .vpp = 2}));
    Measure("sine 20 MHz", MakeSine({.frequency = 20e6, .vpp = 2}));
    Measure("square 20 MHz", MakeTrapezoid({.frequency = 20e6, .low = -1, .high = 1}));
    Measure("dithered sine", MakeSine({.frequency = 20e6, .vpp = 2}), true);
    Measure("dithered square", MakeTrapezoid({.frequency = 5e3, .low = -1, .high = 1}), true);
    // An edge of 0.5 ms is half the period, so the two ramps fill it and the trapezoid becomes a
    // triangle.
    Measure("triangle 1 kHz", MakeTrapezoid({.frequency = 1e3, .low = -1, .high = 1, .edge = 5e-4}));
    Measure("noise", MakeNoise(1, 0, 7));
    // A byte on a serial line, and steps that settle.
    const std::vector<Point> bits{{0, 3},      {100e-6, 3},    {100.01e-6, 0}, {117e-6, 0},   {117.01e-6, 3},
                                  {126e-6, 3}, {126.01e-6, 0}, {180e-6, 0},    {180.01e-6, 3}};
    std::vector<Point> settling;
    for (int i = 0; i < 1000; ++i) settling.push_back({i * 1e-6, std::exp(-i / 100.0)});
    for (const bool dithered : {false, true}) {
        Measure(dithered ? "dithered bits" : "bits", MakeDrawn(bits, 250e-6), dithered);
        Measure(dithered ? "dithered steps" : "steps", MakeDrawn(settling, 1e-3), dithered);
    }
    // What the wave generator plays from its memory.
    constexpr int points = 3815;
    PlayedTable table{{{std::vector<float>(points), 1}}, 0, true};
    // One whole sine period. Point 3815 would equal point 0 and is left out, so that a repeat does
    // not play it twice.
    for (int i = 0; i < points; ++i)
        table.runs[0].points[i] = static_cast<float>(std::sin(2 * std::numbers::pi * i / points));
    for (const double frequency : {5e3, 20e6}) {
        // One pass of the table lasts one period: at 5 kHz, 200 us / 3815 is about 52 ns a point,
        // at 20 MHz about 13 ps.
        table.pointTime = static_cast<double>(second) / frequency / points;
        Measure(frequency < 1e6 ? "played 5 kHz" : "played 20 MHz", MakePlayed(table, 7.36 * nanosecond));
    }
    // A clock with pauses.
    PlayedTable clock{{{{0, 1}, 8}, {{1}, 20}}, 5e-6 * static_cast<double>(second), false};
    for (const bool dithered : {false, true})
        Measure(dithered ? "dithered clock" : "played clock", MakePlayed(clock, 7.36 * nanosecond), dithered);
}
