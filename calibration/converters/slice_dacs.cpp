// Each slice has two small converters of its own. They bring its gain to the mean of its chip, and its zero to the
// middle of the others.

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "calibration/calibration_log.h"
#include "calibration/converters/slice_calibrations.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"

namespace orvista {
namespace {

constexpr int lowest = -8, highest = 7;
// A gain step is thus worth 1/64, and a zero step about 1.75 output codes, as zeroCodes is about
// 0.57.
constexpr double gainCodes = 64,
                 zeroCodes = 1600 / 11.0 / 255;  // of the converters: for a gain of 1, for an output code

struct tResponse {
    double gain, zero;  // against an ideal slice; mean output code
};
using tResponses = std::array<std::array<tResponse, kSlices>, 2>;

// The root of the summed squares, not divided by the number of values. That cancels out where two
// deviations over equally many levels are divided by each other.
double Deviation(std::span<const double> values) {
    double sum = 0, squares = 0;
    for (const double value : values) sum += value;
    for (const double value : values) squares += std::pow(value - sum / static_cast<double>(values.size()), 2);
    return std::sqrt(squares);
}

// Sweeps seven levels and reduces each slice to two numbers. For a slice that gives gain * ideal +
// constant, the ratio of the deviations is just the gain, whatever the constant. The zero is the
// mean over all levels, which are meant to lie evenly around 0 V.
eCalResult Measure(cConverterBench& bench, tResponses& responses) {
    constexpr int levels = 7;
    // For a whole chip, which leaves 1000 for each slice at a level.
    constexpr std::size_t samples = 32000;
    std::array<double, levels> ideal;
    std::array<std::array<std::array<double, levels>, kSlices>, 2> codes{};
    int level = 0;
    const eCalResult result = bench.Sweep(0.2, levels, samples, [&](double volts, const tChipSamples& taken) {
        // 510 codes per volt puts the ends of the sweep at -102 and 102, so an ideal slice stays
        // within the 256 codes.
        ideal[level] = volts * 510;
        for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
            const tSliceMeans means = MeansOf(taken[chip]);
            for (int slice = 0; slice < kSlices; ++slice) codes[chip][slice][level] = means[slice];
        }
        ++level;
    });
    if (result == eCalResult::failed) CalLog().Line("Error: Acq Failed");
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip)
        for (int slice = 0; slice < kSlices; ++slice) {
            const auto& measured = codes[chip][slice];
            double sum = 0;
            for (const double code : measured) sum += code;
            responses[chip][slice] = {Deviation(measured) / Deviation(ideal), sum / levels};
        }
    return result;
}

// Moves converters, and tells how far.
class cMoves {
public:
    explicit cMoves(const char* kind, const char* chipBelow = "Zirra") : mKind(kind), mChipBelow(chipBelow) {}
    // Tests the range before it writes, so a refused move leaves this converter as it was. Those
    // moved earlier in the round keep their new values in the set of factors, though the chips
    // haven't been programmed with them.
    bool Move(int chip, int slice, tI32& dac, int step) {
        const int moved = dac + step;
        if (moved < lowest || moved > highest) {
            const bool isBelow = moved < lowest;
            CalLog().Line("%s %d, %s Dac %d out of Range %s", isBelow ? mChipBelow : "Zirra", chip, mKind, slice,
                          isBelow ? "Low" : "High");
            return false;
        }
        dac = moved;
        mSum += std::abs(step);
        mLargest = std::max(mLargest, moved);
        mSmallest = std::min(mSmallest, moved);
        return true;
    }
    void Tell() const { CalLog().Line("Deltas %d | Max %d | Min %d", mSum, mLargest, mSmallest); }

private:
    const char *mKind, *mChipBelow;  // the latter: how the log names the chip then
    // They start at the opposite ends, so that the first move replaces both.
    int mSum = 0, mLargest = lowest, mSmallest = highest;
};

bool MoveGains(const tActiveSlices& active, const tResponses& responses, const std::array<double, 2>& targets) {
    cMoves moves("Gain");
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip)
        for (const int slice : active) {
            const double away = responses[chip][slice].gain - targets[chip];
            tI32& dac = Zirra().GetCalSet().slices[chip][slice].gainDac;
            // Rounds to the nearest step, against the deviation: a gain 0.05 too high gives
            // floor(-3.2 + 0.5) = -3.
            if (!moves.Move(chip, slice, dac, static_cast<int>(std::floor(-gainCodes * away + 0.5)))) return false;
        }
    moves.Tell();
    return true;
}

// Neighbours have a common middle only while they see the same channel.
bool MoveZeros(const tActiveSlices& active, const tResponses& responses) {
    // While a chip serves two channels, even and odd slices see different ones, and a common
    // target would mix the channels' own offsets into the slices' zeros.
    const int kinds = Zirra().IsShared() ? 2 : 1;
    cMoves moves("Offset", kinds == 1 ? "Zirra" : "ZirraId");
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
        std::array<double, 2> targets;
        for (int kind = 0; kind < kinds; ++kind) {
            double largest = -1e9, smallest = 1e9;
            for (const int slice : active) {
                if (slice % kinds != kind) continue;
                largest = std::max(largest, responses[chip][slice].zero);
                smallest = std::min(smallest, responses[chip][slice].zero);
            }
            // The middle between the extremes, not the mean, makes the longest moves up and down
            // equally long, which suits the narrow range of the converters. For zeros from 120 to
            // 130 it is 125, and the slice at 130 moves by -floor(5 * 0.57 + 0.5) = -3. A kind
            // without active slices gets 0, which no slice reads.
            targets[kind] = (largest + smallest) / 2;
        }
        for (const int slice : active) {
            const double target = targets[slice % kinds], away = responses[chip][slice].zero - target;
            tI32& dac = Zirra().GetCalSet().slices[chip][slice].offsetDac;
            if (moves.Move(chip, slice, dac, -static_cast<int>(std::floor(away * zeroCodes + 0.5)))) continue;
            CalLog().Line("  targetOffset%s = %f", kinds == 1 ? "" : slice % 2 == 0 ? " Even" : " Odd", target);
            for (const int other : active) CalLog().Line("  Dac %d: %f", other, responses[chip][other].zero);
            return false;
        }
    }
    moves.Tell();
    return true;
}

}  // namespace

// Trims the gains in three rounds and then the zeros in two, each round measuring anew and moving
// the converters by what is still missing. The steps add to the values already in the set of
// factors, so a new run goes on from the last one.
eCalResult DacCal(cConverterBench& bench, const tActiveSlices& active) {
    constexpr int gainRounds = 3, zeroRounds = 2;
    CalLog().Line("**Zirra Dac Cal**");
    // The steps are relative to the values in the set, so the chips must hold just these when the
    // first round measures.
    Zirra().ProgramChips();
    tResponses responses;
    std::array<double, 2> targets{};
    for (int round = 1; round <= gainRounds; ++round) {
        CalLog().Line("Gain Dac Iteration %d: ", round);
        if (const eCalResult result = Measure(bench, responses); result != eCalResult::passed) return result;
        // The targets stay those of the first round. Later rounds then close in on a fixed gain
        // instead of following a mean that their own moves shift.
        if (round == 1)
            for (int chip = 0; chip < Zirra().ChipCount(); ++chip)
                for (const int slice : active)
                    targets[chip] += responses[chip][slice].gain / static_cast<double>(active.size());
        if (!MoveGains(active, responses, targets)) return eCalResult::failed;
        Zirra().ProgramChips();
    }
    for (int round = 1; round <= zeroRounds; ++round) {
        CalLog().Line("Offset Dac Iteration %d: ", round);
        if (const eCalResult result = Measure(bench, responses); result != eCalResult::passed) return result;
        if (!MoveZeros(active, responses)) return eCalResult::failed;
        // Needed before the next round measures, and after the last one to leave the chips with
        // the final values.
        Zirra().ProgramChips();
    }
    return eCalResult::passed;
}

}  // namespace orvista
