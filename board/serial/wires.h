#pragma once

// The way from the instrument's inputs to its serial decoders, and each decoder's settings as its registers have them.

#include "board/analog_front_end.h"
#include "board/serial/decoding.h"
#include "registers/serial_decoders.h"
#include "registers/trigger_network.h"

namespace board {

class DecoderWires {
public:
    DecoderWires(const Board& board, AnalogFrontEnd& frontEnd) : mBoard(board), mFrontEnd(frontEnd) {}

    // The decoders of the last ASIC are the ones that are used.
    Tap AsicInput(int slot) const;
    Tap FpgaLine(int line) const;  // turned over as serialDecoderMain wants it

    std::uint32_t Value(reg::Asic id) const { return static_cast<std::uint32_t>(mBoard.Value({Last()}, id)); }
    std::uint32_t Value(reg::Fpga id) const { return mBoard.Value(id); }
    reg::eExtTrigInput Trigger() const { return static_cast<reg::eExtTrigInput>(Value(reg::fpga::line_trigger_mode)); }

private:
    int Last() const { return mBoard.Asics() - 1; }
    std::optional<std::uint32_t> Output(int asic, int output) const;  // its source, when it is on
    Tap Source(std::uint32_t code) const;
    Tap LastSource(std::uint32_t code) const;

    const Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
};

// The FPGA's pattern trigger, as far as it belongs to this decoder.
struct PatternTrigger {
    int bits = 0;  // 0: it isn't on
    bool isRange = false;
    reg::BitPattern pattern;

    bool Matches(const reg::BitPattern& received, int count) const;
};
PatternTrigger ReadPatternTrigger(const DecoderWires& wires, std::uint32_t decoder);

// With the unit counted from 0.
DecoderModel ReadI2c(const DecoderWires& wires, int unit);
DecoderModel ReadSpi(const DecoderWires& wires, int unit);
DecoderModel ReadSpiTrigger(const DecoderWires& wires);
DecoderModel ReadCan(const DecoderWires& wires, int unit);
DecoderModel ReadLin(const DecoderWires& wires, int unit);
DecoderModel ReadUart(const DecoderWires& wires, int unit);
DecoderModel ReadI2s(const DecoderWires& wires);
DecoderModel ReadFlexRay(const DecoderWires& wires, int unit);
DecoderModel Read1553(const DecoderWires& wires, int unit);
DecoderModel ReadA429(const DecoderWires& wires, int unit);

}  // namespace board
