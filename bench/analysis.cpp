// The analysis of one acquisition: four channels, each measured in four ways. And the same numbers of a million
// samples, beside numpy, which computes them with the same steps in whole arrays.

#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "analysis/core/analyzer.h"
#include "analysis/edges/measurement_source.h"
#include "analysis/math/math_pass.h"
#include "tests/analysis/record.h"

using namespace orvista;

namespace {

// Times math functions and sets of four measurements over records filled from one synthetic
// signal, then has Python time comparable steps in numpy. TellMath goes first with two records of
// its own; main then measures four channels in three sample formats, and last a single record of a
// million samples. Records are built before the clock starts, so filling them adds nothing to the
// figures. Each figure is the shortest of several runs, which leaves out those the system
// disturbed.
template <class Work>
double Milliseconds(int runs, const Work& work) {
    double best = 1e9;
    for (int i = 0; i < runs; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best =
            std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

// A 1 kHz square between -1 and 1 with a ripple of 0.1. std::fmod keeps the sign of its argument,
// so 1 s, a thousand whole periods, is added to keep the phase right before zero: at -0.1 ms it
// gives 0.9 ms, the low half.
double Signal(double time) {
    return (std::fmod(time + 1, 1e-3) < 0.5e-3 ? 1 : -1) + 0.1 * std::sin(time * 1e6);
}

// The command in main puts this text between single quotes, so it must not contain one. The codes
// reach 1.1 * 6400 to either side of 32768, from 25728 to 39808, and so fit 16 bits.
constexpr const char* numpy = R"(
import time, numpy as np
t = (np.arange(1000000) - 500000) * 1e-7
s = (np.where(np.fmod(t + 1, 1e-3) < 0.5e-3, 1, -1) + 0.1 * np.sin(t * 1e6)) * 6400 + 32768
s = s.astype(np.uint16)
def work():
    bins = np.bincount(s >> 8, minlength=256)
    low, high = np.argmin(s), np.argmax(s)
    base, top = np.argmax(bins[:128]) * 256, (128 + np.argmax(bins[128:])) * 256
    span = top - base
    side = np.where(s >= base + 0.9 * span, 1, np.where(s < base + 0.1 * span, -1, 0))
    side = side[side != 0]
    edges = np.flatnonzero(np.diff(side))
    volts = (s.astype(np.float64) - 32768) / 6400
    return len(edges), s[high] - s[low], np.mean(volts), np.sqrt(np.mean(volts * volts))
best = 1e9
for i in range(10):
    start = time.perf_counter(); work(); best = min(best, time.perf_counter() - start)
print("numpy, a million samples: %.2f ms" % (best * 1000))
)";

}  // namespace

void TellMath() {
    SigWaveBufMgr().Allocate(65'536, 65'536, 65'536, 4800);
    const auto setup = [&](eChanId source) {
        return tRecordSetup{.source = source, .format = eSampleFormat::codes8, .count = 65'536, .refIndex = 32'768};
    };
    const cRecord records[]{{setup(eChanId::ch1), Signal}, {setup(eChanId::ch2), Signal}};
    for (const tEnumEntry& entry : filtTypeValues) {
        const auto op = static_cast<eFiltType>(entry.value);
        if (!entry.IsValue() || op == eFiltType::none || op == eFiltType::busTiming || op == eFiltType::busState) continue;
        SetupMath(eChanId::f1, {.op = op, .source2 = eChanId::ch2, .lowPassCutoff = 1e4, .highPassCutoff = 1e4});
        std::printf("function %-14s of 65,536 samples: %.2f ms\n", entry.keyword, Milliseconds(50, ComputeMath));
    }
    // Puts a default setup on f1, so that the last function does not stay set while main measures.
    SetupMath(eChanId::f1, {});
}

int main() {
    TellMath();
    constexpr std::array types{eMeasType::frequency, eMeasType::peakToPeak, eMeasType::averageScreen,
                               eMeasType::rmsDcScreen};
    const auto measure = [&](eChanId source) {
        // Reset once for the four types, not before each, so a later measurement may use what an
        // earlier one left in the buffer.
        GetSigWaveBuffer(source, eWaveType::screenMain)->ResetAnalysis();
        for (const eMeasType type : types) {
            const tMeasDefinition definition{.type = type, .source1 = source};
            tMeasResult result;
            result.definition = &definition;
            if (Analyzer().DoMeasurement(result) != eMeasStatus::ok) std::puts("a measurement failed");
        }
    };
    for (const auto& [format, name] : {std::pair{eSampleFormat::codes8, "8 bits"},
                                       {eSampleFormat::codes16, "16 bits"},
                                       {eSampleFormat::points, "points"}}) {
        const auto setup = [&](int channel) {
            return tRecordSetup{
                .source = eChanId::ch1 + channel, .format = format, .count = 65'536, .refIndex = 32'768};
        };
        const cRecord records[]{{setup(0), Signal}, {setup(1), Signal}, {setup(2), Signal}, {setup(3), Signal}};
        const double time = Milliseconds(20, [&] {
            for (int i = 0; i < 4; ++i) measure(eChanId::ch1 + i);
        });
        std::printf("four channels of 65,536 samples (%s), four measurements each: %.2f ms\n", name, time);
    }
    // Runs from -50 ms to 50 ms, a hundred periods of the square, on the same time axis as t in
    // the script.
    const cRecord record({.count = 1'000'000, .refIndex = 500'000, .interval = 1e-7}, Signal);
    std::printf("a million samples, four measurements: %.2f ms\n", Milliseconds(10, [&] { measure(eChanId::ch1); }));
    // The child process writes to the same output. Without the flush, lines still buffered for a
    // pipe or file would come after those of numpy.
    std::fflush(stdout);
    if (std::system(("/usr/bin/python3 -c '" + std::string(numpy) + "'").c_str()) != 0) std::puts("no numpy to compare with");
}
