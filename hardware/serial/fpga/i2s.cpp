/*
 * Sets up the FPGA's single I2S decoder and its trigger on the value of a word. SetupDecode
 * connects the three lines, puts word sizes and alignment into the control word and has
 * WriteTrigger fill the trigger registers. SetupTrigger is left with choosing the decoder as the
 * trigger's input, and relies on SetupDecode for the condition.
 */
#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

class cPellinFpgaI2sSerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaI2sSerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance, {"I2S", reg::eFpgaDecoder::i2s, i2sControl, reg::i2s::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig&) override { SelectExtTrigInput(eExtTrigInput::i2s); }
    std::vector<reg::Fpga> RegisterList() const override {
        return {i2sControl, i2sTrigControl, i2sTrigDataPH, i2sTrigDataEN};
    }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {
            {"rI2SdataSel", {0, 3}}, {"rI2SckSel", {4, 3}}, {"rI2SlrSel", {8, 3}}, {"xmitVal", {12, 6}},
            {"rcvrVal", {20, 5}},    {"RJmode", {28, 1}},   {"I2Stype", {29, 1}},
        };
        static constexpr tFieldText trigger[] = {
            {"trigLorR", {0, 2}}, {"I2StrigSel", {4, 2}}, {"trigCount", {8, 5}},
            {"ltchGT", {16, 1}},  {"ltchLT", {17, 1}},    {"I2StrigNEQ", {18, 1}},
        };
        return {{"Control:", i2sControl, control}, {"Trigger:", i2sTrigControl, trigger}};
    }

private:
    static void WriteTrigger(const tI2sBus& bus);
};

void cPellinFpgaI2sSerialDecode::WriteTrigger(const tI2sBus& bus) {
    using namespace reg::i2s;
    // The field holds the size less one, 15 for 16 bits, so the size has to be at least 1.
    std::uint32_t word = triggerBits(Word(bus.triggerWordSize - 1));
    switch (bus.channel) {
        case eI2sAudioChan::either:
            word |= channel(eChannel::either);
            break;
        case eI2sAudioChan::right:
            word |= channel(eChannel::right);
            break;
        case eI2sAudioChan::left:
            word |= channel(eChannel::left);
            break;
    }
    const bool isRange = Compares(bus.trigger, eCompared::range);
    switch (bus.trigger) {
        case eI2sTrigger::equal:
        case eI2sTrigger::error:
            word |= trigger(eTrigger::equal);
            break;
        // differs turns a comparison round: equal becomes not equal, and a range becomes what lies
        // outside it.
        case eI2sTrigger::notEqual:
            word |= trigger(eTrigger::equal) | differs;
            break;
        case eI2sTrigger::lessThan:
            word |= trigger(eTrigger::below);
            break;
        case eI2sTrigger::greaterThan:
            word |= trigger(eTrigger::above);
            break;
        case eI2sTrigger::inRange:
            word |= trigger(eTrigger::range);
            break;
        case eI2sTrigger::outOfRange:
            word |= trigger(eTrigger::range) | differs;
            break;
        // A rise is a word above the value after one below it; decreasing mirrors this.
        case eI2sTrigger::increasing:
            word |= trigger(eTrigger::above) | afterBelow;
            break;
        case eI2sTrigger::decreasing:
            word |= trigger(eTrigger::below) | afterAbove;
            break;
    }
    // Takes no more characters than the trigger's word has bits, as the setting may hold more.
    const auto bits = [&](const std::string& text) {
        reg::BitPattern pattern;
        pattern.Take(std::string_view(text).substr(0, static_cast<std::size_t>(bus.triggerWordSize)));
        return pattern;
    };
    Fpga().WriteReg(i2sTrigControl, word);
    Fpga().WriteReg(i2sTrigDataPH, bits(isRange ? bus.rangeMin : bus.value).value[0]);
    // This register has two uses. For a range it holds the upper bound, with the lower one in
    // i2sTrigDataPH, which leaves no mask for X bits. Otherwise it is the mask that says which
    // bits of the value count.
    Fpga().WriteReg(i2sTrigDataEN, isRange ? bits(bus.rangeMax).value[0] : bits(bus.value).enable[0]);
}

std::uint32_t cPellinFpgaI2sSerialDecode::SetupDecode(const tSerialBusConfig& config, int) {
    using namespace reg::i2s;
    const tI2sBus& bus = config.i2s;
    // Right-aligned words have bits ahead of them only if more are sent than received; with equal
    // sizes they are read like the others.
    const bool fromRight = bus.alignment == eI2sDataAlignment::right && bus.txWordSize > bus.rxWordSize;
    std::uint32_t control = dataLine(ConnectLine(bus.data, bus.data.inverted));
    // Turned over if just one of the two holds, an inverted channel or a falling clock. A plain
    // channel with a positive slope gives false == true and stays as it is.
    control |= clockLine(ConnectLine(bus.clock, bus.clock.inverted == (bus.clockSlope == eSlope::positive)));
    // By the same rule a plain channel is turned over for the polarity left, but not for right.
    control |= selectLine(
        ConnectLine(bus.wordSelect, bus.wordSelect.inverted == (bus.wordSelectPolarity == eI2sWsPolarity::right)));
    control |= sentBits(Word(bus.txWordSize - 1));
    // With rightJustified the field counts the bits ahead of the word, otherwise it is the word
    // size less one. For 24 bits sent and 16 received that is 24 - 16 = 8 from the right, else 15.
    control |= receivedBits(Word(fromRight ? bus.txWordSize - bus.rxWordSize : bus.rxWordSize - 1));
    if (fromRight) control |= rightJustified;
    // Standard I2S sends the first bit one clock after word select changes.
    if (bus.alignment == eI2sDataAlignment::standard) control |= oneClockLate;
    WriteTrigger(bus);
    return control;
}

const cFpgaDecoders row({{eSerialDecodeMode::i2s, {1, MakeBy<cPellinFpgaI2sSerialDecode>}}});

}  // namespace
}  // namespace orvista
