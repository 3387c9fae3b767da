#pragma once

// The converter chips, one behind each ASIC. Records take their samples from an ideal converter, which costs nothing.
// The chips themselves are seen by adc_capture: 32 slices that differ, and what the chip's registers make of that.

#include <array>
#include <cstdint>
#include <vector>

#include "board/analog_front_end.h"
#include "board/board.h"
#include "board/errors.h"
#include "registers/converter_chip.h"

namespace board {

class ConverterChips : public Device {
public:
    explicit ConverterChips(Board& board);

private:
    struct Slice {
        int channel;
        double gain, zero;              // against an ideal converter's: a factor, and codes
        Time late;                      // after its turn
        std::array<float, 12> weights;  // of the raw bits
        std::array<std::uint8_t, 4096> codes;
    };
    struct Chip {
        std::array<std::vector<std::uint8_t>, reg::converter::registers> registers;  // a bit in each byte
        int selected = 0;
        std::vector<std::uint8_t> shifted;  // what has come in for that register
        std::size_t read = 0;               // what was read of it
        bool isKnown = false;               // the slices are as registers and errors say
        std::array<Slice, reg::converter::slices> slices;
    };

    void Select(Chip& chip, std::uint32_t control);
    Slice Describe(int asic, int slice) const;
    void Capture(int asic, std::uint64_t samples);

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    Errors& mErrors;
    std::vector<Chip> mChips;
    std::uint64_t mSeed = 0;
};

}  // namespace board
