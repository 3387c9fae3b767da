// A slice gives twelve raw bits, and its tables add up what each is worth. Their weights come from its raw codes at
// known levels, by least squares. The chip shows eight bits at a time, so each level is measured twice.

#include <algorithm>
#include <array>
#include <cmath>

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
#include "calibration/converters/linear_equations.h"
#include "calibration/converters/slice_calibrations.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"

namespace orvista {
namespace {

constexpr int levels = 201, looks = 20, rawBits = 12, weights = rawBits + 1;
constexpr int fullCode = (1 << rawBits) - 1;

using tPreset = std::array<float, weights>;
constexpr tPreset lowBits{8, 16, 32, 64, 128, 256, 512, 1024, 0, 0, 0, 0, 1024};   // samples show raw bits 0 to 7
constexpr tPreset highBits{0, 0, 0, 0, 8, 16, 32, 64, 128, 256, 512, 1024, 1024};  // ... and 4 to 11

using tLooks = std::array<std::uint8_t, looks>;  // of one slice at one level
using tSweep = std::vector<std::array<std::array<tLooks, kSlices>, 2>>;
using tRawCodes = std::vector<int>;

eCalResult Take(cConverterBench& bench, const tPreset& preset, std::array<double, levels>& volts, tSweep& sweep) {
    for (auto& chip : Zirra().GetCalSet().weights)
        for (auto& slice : chip) std::copy(preset.begin(), preset.end(), slice);
    Zirra().ProgramChips();
    sweep.clear();
    return bench.Sweep(0.25 * 0.8, levels, looks * kSlices, [&](double level, const tChipSamples& samples) {
        volts[sweep.size()] = level;
        auto& chips = sweep.emplace_back();
        for (int chip = 0; chip < Zirra().ChipCount(); ++chip)
            for (int look = 0; look < looks; ++look)
                for (int slice = 0; slice < kSlices; ++slice)
                    chips[chip][slice][look] = samples[chip][look * kSlices + slice];
    });
}

// Both looks show raw bits 4 to 7. By these, the high look tells which bits stand above them.
void RebuildRawCodes(const tLooks& high, const tLooks& low, tRawCodes& codes) {
    constexpr int none = -1;
    std::array<std::array<int, 16>, 16> counts{};
    for (const int code : high) ++counts[code % 16][code / 16];
    std::array<int, 16> seen, above;
    for (int i = 0; i < 16; ++i) {
        const auto most = std::ranges::max_element(counts[i]);
        seen[i] = *most > 0 ? static_cast<int>(most - counts[i].begin()) : none;
    }
    for (int i = 0; i < 16; ++i) {
        const int left = i > 0 ? seen[i - 1] : none, right = i < 15 ? seen[i + 1] : none;
        above[i] = seen[i] != none ? seen[i] : left == none ? right : right == none ? left : none;
    }
    codes.clear();
    for (const int code : low)
        if (above[code / 16] != none) codes.push_back(code + 256 * above[code / 16]);
}

double LevelToCode(double volts) {
    return std::trunc((volts * 512 + 128) * 8 + 1024);
}

// What a slice's tables must add up to at a level, for each of its raw codes there.
void AddEquations(tEquations<weights>& system, const tRawCodes& codes, double target, int& unused) {
    for (const int code : codes) {
        if (code == 0 || code == fullCode) {
            ++unused;
            continue;
        }
        std::array<int, weights> set;
        int count = 0;
        for (int bit = 0; bit < rawBits; ++bit)
            if (code >> bit & 1) set[count++] = bit;
        set[count++] = rawBits;
        for (int i = 0; i < count; ++i) {
            for (int j = 0; j < count; ++j) system[set[i]][set[j]] += 1;
            system[set[i]][weights] += target;
        }
    }
}

struct tMeasured {
    std::array<double, levels> volts;
    tSweep high, low;
};

eCalResult TakeBoth(cConverterBench& bench, tMeasured& measured) {
    const tZirraCalSet before = Zirra().GetCalSet();
    eCalResult result = Take(bench, lowBits, measured.volts, measured.low);
    if (result == eCalResult::passed) result = Take(bench, highBits, measured.volts, measured.high);
    Zirra().GetCalSet() = before;
    return result;
}

void TellRawCodes(const tMeasured& measured, int chip, int slice) {
    tRawCodes codes;
    for (int level = 0; level < levels; ++level) {
        RebuildRawCodes(measured.high[level][chip][slice], measured.low[level][chip][slice], codes);
        CalLog().Text(" Lvl %3d", level);
        for (const int code : codes) CalLog().Text(", %04X", code);
        CalLog().Line("%s", "");
    }
}

bool SolveSlice(const tMeasured& measured, int chip, int slice, int& unused) {
    tEquations<weights> system{};
    tRawCodes codes;
    for (int level = 0; level < levels; ++level) {
        RebuildRawCodes(measured.high[level][chip][slice], measured.low[level][chip][slice], codes);
        AddEquations(system, codes, LevelToCode(measured.volts[level]), unused);
    }
    if (!Solve<weights>(system)) {
        CalLog().Line("Solving Pipeline Matrix Failed on slice %d", slice);
        TellRawCodes(measured, chip, slice);
        return false;
    }
    auto& found = Zirra().GetCalSet().weights[chip][slice];
    bool isGood = true;
    for (int i = 0; i < weights; ++i) {
        found[i] = static_cast<float>(system[i][weights]);
        isGood &= found[i] >= 0;
    }
    if (isGood) return true;
    CalLog().Line("Bad slice weight: slice %d", slice);
    for (int i = 0; i < weights; ++i) CalLog().Line("Bit %d: %f", i, double{found[i]});
    TellRawCodes(measured, chip, slice);
    return false;
}

// The tables hold numbers up to a limit, and samples up to 255 have to come out: the whole chip is shifted and
// stretched alike.
void FitTables(int chip, const tActiveSlices& active) {
    constexpr double largestConstant = 1000, fullScale = 2072;
    auto& slices = Zirra().GetCalSet().weights[chip];
    double constant = 0, sum = 1e20;
    for (const int slice : active) {
        constant = std::max<double>(constant, slices[slice][rawBits]);
        double bits = 0;
        for (int bit = 0; bit < rawBits; ++bit) bits += slices[slice][bit];
        sum = std::min(sum, bits);
    }
    if (constant > largestConstant) {
        const double shift = largestConstant - constant;
        CalLog().Line("Offset Adjustment = %f", shift);
        for (auto& slice : slices) slice[rawBits] = static_cast<float>(slice[rawBits] + shift);
        sum += shift;
    }
    if (sum < fullScale) {
        const double stretch = fullScale / sum;
        CalLog().Line("Gain Adjustment = %f", stretch);
        for (auto& slice : slices)
            for (int bit = 0; bit < rawBits; ++bit) slice[bit] = static_cast<float>(slice[bit] * stretch);
    }
}

}  // namespace

eCalResult PipelineCal(cConverterBench& bench, const tActiveSlices& active) {
    CalLog().Line("**Zirra Pipeline Cal**");
    tMeasured measured;
    bench.SelectCalSignal(false);
    if (const eCalResult result = TakeBoth(bench, measured); result != eCalResult::passed) return result;
    if (!CalProgressTick()) return eCalResult::aborted;
    bool isGood = true;
    for (int chip = 0; chip < Zirra().ChipCount(); ++chip) {
        CalLog().Line("*** Zirra %d pipeline cal ***", chip);
        int unused = 0;
        for (const int slice : active) isGood &= SolveSlice(measured, chip, slice, unused);
        CalLog().Line("# pts not used = %d", unused);
        FitTables(chip, active);
    }
    if (!isGood) return eCalResult::failed;
    Zirra().ProgramChips();
    return eCalResult::passed;
}

}  // namespace orvista
