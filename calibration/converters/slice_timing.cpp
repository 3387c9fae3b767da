// The slices should sample at evenly spaced instants. Each one's samples of a sine tell its phase there, and so how
// late it is; verniers move it, four slices together or each alone.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <numbers>
#include <utility>

#include "calibration/calibration_log.h"
#include "calibration/converters/linear_equations.h"
#include "calibration/converters/sine_frequency.h"
#include "calibration/converters/slice_calibrations.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"

namespace orvista {
namespace {

constexpr std::size_t rounds = 7500;  // of all slices

// Slices of a chip that see the same channel and are compared with each other: all of them, or every second one.
struct tLane {
    int first, step;
    int Count() const { return kSlices / step; }
    int Slice(int i) const { return first + i * step; }
};

std::vector<tLane> LanesOf(const tActiveSlices& active) {
    if (!Zirra().IsFourInputChip()) return {{0, 1}};
    std::vector<tLane> lanes;
    for (const int parity : {0, 1})
        if (std::ranges::any_of(active, [parity](int slice) { return slice % 2 == parity; }))
            lanes.push_back({parity, 2});
    return lanes;
}

std::vector<std::uint8_t> SamplesOf(const tLane& lane, const std::vector<std::uint8_t>& samples) {
    std::vector<std::uint8_t> own(samples.size() / lane.step);
    for (std::size_t i = 0; i < own.size(); ++i) own[i] = samples[lane.first + i * lane.step];
    return own;
}

using tErrors = std::array<double, kSlices>;  // seconds, by slice; positive: it is late

class cTiming {
public:
    cTiming(cConverterBench& bench, std::vector<tLane> lanes) : mBench(bench), mLanes(std::move(lanes)) {}
    eCalResult Measure();
    const tErrors& Of(int chip) const { return mErrors[chip]; }

private:
    bool MeasureChip(int chip);
    void MakeBasis();

    cConverterBench& mBench;
    std::vector<tLane> mLanes;
    tChipSamples mSamples;
    double mFrequency = 0;
    bool mIsTold = false;
    std::vector<std::array<double, 2>> mBasis;  // sine and cosine of the signal's way, a round of the slices each
    tEquations<3> mNormal{};
    std::array<tErrors, 2> mErrors{};
};

eCalResult cTiming::Measure() {
    if (const auto result = mBench.Acquire(rounds * kSlices, mSamples); result != eCalResult::passed) return result;
    const tLane& lane = mLanes.front();
    const auto signal = EstimateSineFrequency(SamplesOf(lane, mSamples[0]), Zirra().SampleRate() / lane.step);
    if (!signal) {
        CalLog().Line("  FAILED! No sine to measure the slices' timing with");
        return eCalResult::failed;
    }
    mFrequency = signal->frequency;
    if (!std::exchange(mIsTold, true)) {
        CalLog().Line("Freq: %fMHz", mFrequency * 1e-6);
        CalLog().Line("QMax 0x%x    QMin 0x%x", signal->highest, signal->lowest);
        CalLog().Line("Min Per: %e    Max Per: %e", signal->shortestPeriod, signal->longestPeriod);
        CalLog().Line("Harmonic Used: %d", 1);
    }
    MakeBasis();
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip)
        if (!MeasureChip(chip)) return eCalResult::failed;
    return eCalResult::passed;
}

void cTiming::MakeBasis() {
    const double angle = 2 * std::numbers::pi * mFrequency * kSlices / Zirra().SampleRate();
    mBasis.resize(rounds);
    mNormal = {};
    for (std::size_t round = 0; round < rounds; ++round) {
        const double way = angle * static_cast<double>(round);
        mBasis[round] = {std::sin(way), std::cos(way)};
        const double terms[] = {mBasis[round][0], mBasis[round][1], 1};
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column) mNormal[row][column] += terms[row] * terms[column];
    }
}

bool cTiming::MeasureChip(int chip) {
    constexpr double weakest = 10;  // codes
    std::array<std::array<double, kSlices>, 3> sums{};
    for (std::size_t round = 0; round < rounds; ++round) {
        const std::uint8_t* codes = &mSamples[chip][round * kSlices];
        const auto [sine, cosine] = mBasis[round];
        for (int slice = 0; slice < kSlices; ++slice) {
            const double code = codes[slice];
            sums[0][slice] += code * sine;
            sums[1][slice] += code * cosine;
            sums[2][slice] += code;
        }
    }
    const double turn = 2 * std::numbers::pi * mFrequency, period = 1 / mFrequency;
    for (const tLane& lane : mLanes) {
        double previous = 0, first = 0, wrapped = 0, largest = 0, smallest = 0;
        for (int i = 0; i < lane.Count(); ++i) {
            const int slice = lane.Slice(i);
            tEquations<3> system = mNormal;
            for (int row = 0; row < 3; ++row) system[row][3] = sums[row][slice];
            if (!Solve<3>(system)) {
                CalLog().Line("Singular Matrix");
                return false;
            }
            const double sine = system[0][3], cosine = system[1][3];
            if (std::hypot(sine, cosine) < weakest) {
                CalLog().Line("  FAILED! Slice %d of Zirra %d has no signal", slice, chip);
                return false;
            }
            const double time = -std::atan2(sine, cosine) / turn;
            if (i == 0) first = time;
            if (i > 0 && time < previous) wrapped += period;
            previous = time;
            const double late = time + wrapped - first - i * lane.step / Zirra().SampleRate();
            mErrors[chip][slice] = late;
            largest = std::max(largest, late);
            smallest = std::min(smallest, late);
        }
        for (int i = 0; i < lane.Count(); ++i) mErrors[chip][lane.Slice(i)] -= (largest + smallest) / 2;
    }
    return true;
}

// The verniers of one kind: four slices share a major one, each has a minor one.
struct tVernierKind {
    const char* name;
    double step;
    int slicesApart;  // that share one
    int lowest, highest;
};
constexpr tVernierKind majorKind{"Major", 1.05e-10 / 32, 8, -16, 15},
    minorKind{"Minor", 2.6e-11 / 64, kSlices, -32, 31};

// Takes away by how much slices are late, in the middle of those that share a vernier. Of two ways to round, the one
// that moves the verniers less far from zero.
void MoveLane(const tVernierKind& kind, const tLane& lane, const tErrors& late, tI32* verniers) {
    std::vector<double> middles;
    for (int vernier = lane.first; vernier < kind.slicesApart; vernier += lane.step) {
        double largest = late[vernier], smallest = largest;
        for (int slice = vernier; slice < kSlices; slice += kind.slicesApart) {
            largest = std::max(largest, late[slice]);
            smallest = std::min(smallest, late[slice]);
        }
        middles.push_back((largest + smallest) / 2);
    }
    const auto [smallest, largest] = std::ranges::minmax(middles);
    const double centre = kind.slicesApart == kSlices ? 0 : (smallest + largest) / 2;
    std::vector<int> best, moved(middles.size());
    int least = std::numeric_limits<int>::max();
    for (const double rounding : {0.25, 0.75}) {
        int farthest = 0;
        for (std::size_t i = 0; i < moved.size(); ++i) {
            const double steps = std::floor(-(middles[i] - centre) / kind.step + rounding);
            moved[i] = verniers[lane.Slice(static_cast<int>(i))] + static_cast<int>(steps);
            farthest = std::max(farthest, moved[i] < 0 ? -moved[i] - 1 : moved[i]);
        }
        if (farthest >= least) continue;
        least = farthest;
        best = moved;
    }
    for (std::size_t i = 0; i < best.size(); ++i) verniers[lane.Slice(static_cast<int>(i))] = best[i];
}

// False when one would have to go beyond its range. It keeps that number; the chip takes the nearest one.
bool MoveChip(const tVernierKind& kind, int pass, int chip, const std::vector<tLane>& lanes, const tErrors& late) {
    tZirraCalSet& set = Zirra().GetCalSet();
    const std::span<tI32> verniers(kind.slicesApart == kSlices ? set.minorVernier[chip] : set.majorVernier[chip],
                                   static_cast<std::size_t>(kind.slicesApart));
    const std::vector<tI32> before(verniers.begin(), verniers.end());
    for (const tLane& lane : lanes) MoveLane(kind, lane, late, verniers.data());
    int way = 0, largest = verniers[0], smallest = verniers[0];
    for (std::size_t i = 0; i < verniers.size(); ++i) {
        way += std::abs(verniers[i] - before[i]);
        largest = std::max<int>(largest, verniers[i]);
        smallest = std::min<int>(smallest, verniers[i]);
    }
    const bool isInRange = smallest >= kind.lowest && largest <= kind.highest;
    if (!isInRange) CalLog().Line("  %s Timing Vernier is clipped", kind.name);
    CalLog().Text("%sPass %d | ", kind.name, pass);
    if (!Zirra().IsFourInputChip()) CalLog().Text("ZirraId %d | ", chip);
    CalLog().Line("Deltas %d | Max Dac %*d | Min Dac %*d", way, kind.slicesApart == kSlices ? 3 : 2, largest,
                  kind.slicesApart == kSlices ? 3 : 2, smallest);
    return isInRange;
}

}  // namespace

eCalResult TimingCal(cConverterBench& bench, const tActiveSlices& active) {
    constexpr int passes = 3;
    CalLog().Line(Zirra().IsFourInputChip() ? "**Zirra4 Timing Cal**" : "**Zirra Timing Cal**");
    const std::vector<tLane> lanes = LanesOf(active);
    cTiming timing(bench, lanes);
    bench.SelectCalSignal(true);
    Zirra().ProgramChips();
    for (const tVernierKind& kind : {majorKind, minorKind}) {
        bool isInRange = true;
        for (int pass = 1; pass <= passes && isInRange; ++pass) {
            if (const eCalResult result = timing.Measure(); result != eCalResult::passed) return result;
            for (int chip = 0; chip < Zirra().ChipCount(); ++chip)
                isInRange &= MoveChip(kind, pass, chip, lanes, timing.Of(chip));
            Zirra().ProgramChips();
        }
    }
    return eCalResult::passed;
}

}  // namespace orvista
