#pragma once

// The instrument while its converter chips are measured: a known level or a sine stands at all inputs, and their
// samples come in the order of the slices.

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "controls/signal_sources.h"
#include "hardware/frontend/calibration_block.h"

namespace orvista {

constexpr int kSlices = 32;

// By chip; sample i is one of slice i % 32.
using tChipSamples = std::array<std::vector<std::uint8_t>, 2>;
// The mean code of each slice.
using tSliceMeans = std::array<double, kSlices>;
tSliceMeans MeansOf(std::span<const std::uint8_t> samples);

// Where slice 0 stands among the raw samples of a chip, by the numbers that the slices can give in place of samples.
// Nothing, with a line in the log, when none of the next 32 samples is its. All chips have their factors again then.
std::optional<int> FindSliceZero(int chip);

class cConverterBench {
public:
    cConverterBench();   // all channels on, at 0 V
    ~cConverterBench();  // leaves the settings changed, and the front end as they say
    cConverterBench(const cConverterBench&) = delete;
    cConverterBench& operator=(const cConverterBench&) = delete;

    static cSourceSet Channels();  // of this model
    void SwitchOn(const cSourceSet& channels);

    // 0 V or the sine, with the gain that fits. Asks FrameCal().calibrator, as the next.
    void SelectCalSignal(bool ac);
    void SetCalLevel(double volts);  // at the converters

    bool FindSlices();  // FindSliceZero for all chips: Acquire needs it
    int SliceOffset(int chip) const { return mFirst[chip]; }
    // Aborted when somebody has cancelled the calibration.
    eCalResult Acquire(std::size_t samples, tChipSamples& codes);
    using LevelUser = std::function<void(double volts, const tChipSamples& codes)>;
    // At levels from -volts to volts.
    eCalResult Sweep(double volts, int levels, std::size_t samples, const LevelUser& use);

private:
    bool mAc = false;
    std::array<int, 2> mFirst{};  // raw sample of slice 0
};

}  // namespace orvista
