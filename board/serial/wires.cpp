/*
 * Follows a serial decoder's input back through the routing registers to the instrument input that
 * feeds it. AsicInput and FpgaLine take a source code out of a register, LastSource resolves it
 * through the first ASIC when there is more than one, and Source turns the final code into a Tap.
 * Nothing is kept between calls, so each answer comes from the registers as they read at that
 * moment.
 */
#include "board/serial/wires.h"

namespace board {

Tap DecoderWires::Source(std::uint32_t code) const {
    if (code < 16) return {mFrontEnd.DigitalInput(static_cast<int>(code)), true};
    if (code == reg::externalInput) return {mFrontEnd.ExternalInput(), false};
    for (int channel = 0; channel < mBoard.Type().channels; ++channel)
        for (int i = 0; i < 2; ++i)
            if (code == static_cast<std::uint32_t>(reg::firstComparator + reg::ComparatorOf(channel, i)))
                return {mFrontEnd.TriggerInput(channel, i), false};
    // A code that names no input gives an empty Tap.
    return {};
}

std::optional<std::uint32_t> DecoderWires::Output(int asic, int output) const {
    if ((mBoard.Value({asic}, reg::serlOutCntrl) >> output & 1) == 0) return std::nullopt;
    // The remainder picks the field within a word and the quotient picks the register, so output
    // serialOutputsEach + 1 is the second field of the second register.
    const int place = output % reg::serialOutputsEach * reg::serialOutputBits;
    const std::uint64_t word = mBoard.Value({asic}, reg::serlOutputA + output / reg::serialOutputsEach);
    return static_cast<std::uint32_t>(word >> place & ((1u << reg::serialOutputBits) - 1));
}

// A second ASIC gets the first one's outputs in place of its digital inputs.
Tap DecoderWires::LastSource(std::uint32_t code) const {
    if (Last() == 0) return Source(code);
    const auto linked = code < reg::serialOutputs ? Output(0, static_cast<int>(code)) : std::nullopt;
    return linked ? Source(*linked) : Tap{};
}

Tap DecoderWires::AsicInput(int slot) const {
    const std::uint32_t word = Value(reg::serDecSrc1 + slot / reg::decoderInputsEach);
    const int place = slot % reg::decoderInputsEach * reg::decoderInputBits;
    return LastSource(word >> place & ((1u << reg::decoderInputBits) - 1));
}

Tap DecoderWires::FpgaLine(int line) const {
    const auto source = Output(Last(), line);
    Tap tap = source ? LastSource(*source) : Tap{};
    // Flipped, not set: an inversion that the Tap already has is cancelled.
    if ((Value(reg::fpga::serialDecoderMain) & reg::LineInverted(line)) != 0) tap.inverted = !tap.inverted;
    return tap;
}

bool PatternTrigger::Matches(const reg::BitPattern& received, int count) const {
    if (bits == 0 || count != bits) return false;
    if (!isRange) return pattern.Matches(received);
    // A range looks at the first word only, with both limits included: with limits 0x10 and 0x20
    // and enable 0xFF, a received 0x120 counts as 0x20 and matches.
    const std::uint32_t value = received.value[0] & pattern.enable[0];
    return value >= pattern.value[0] && value <= pattern.value[1];
}

PatternTrigger ReadPatternTrigger(const DecoderWires& wires, std::uint32_t decoder) {
    const std::uint32_t control = wires.Value(reg::fpga::trigControl);
    const bool isOn = (control & reg::patternOn) != 0 && (control & reg::patternReset) == 0;
    // A trigger that is held in reset or belongs to another decoder reads as one that is off: bits
    // stays 0, and Matches refuses everything.
    if (!isOn || reg::patternDecoder.Of(control) != decoder) return {};
    PatternTrigger trigger{
        static_cast<int>(reg::triggerPatternBits.Of(control)), (control & reg::patternIsRange) != 0, {}};
    for (int i = 0; i < 3; ++i) {
        trigger.pattern.value[static_cast<std::size_t>(i)] = wires.Value(reg::fpga::trigDataPhA + i);
        trigger.pattern.enable[static_cast<std::size_t>(i)] = wires.Value(reg::fpga::trigDataEnA + i);
    }
    return trigger;
}

}  // namespace board
