/*
 * Sets up the FPGA's two MIL-STD-1553 decoders and their triggers. The base class sets the order:
 * its Configure takes the control word from SetupDecode, calls SetupTrigger if the bus triggers,
 * and enables the decoder last. A trigger that compares no address comes from the decoder's own
 * output, while one that does goes through the pattern trigger shared by the FPGA's decoders. Own
 * picks the register and the trigger input of the first or second instance.
 */
#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

class cPellinFpgaM1553SerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaM1553SerialDecode(int instance)
        : cPellinFpgaSerialDecode(
              instance, {"1553", instance == 0 ? reg::eFpgaDecoder::m1553First : reg::eFpgaDecoder::m1553Second,
                         instance == 0 ? mil1553 : mil1553_2, reg::m1553::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override { return {Own(mil1553, mil1553_2)}; }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {
            {"hInSel", {0, 3}}, {"lInSel", {4, 3}}, {"trigSel", {8, 3}}, {"trigRT", {12, 5}}, {"frameSel", {20, 1}},
        };
        return {{"Control:", Own(mil1553, mil1553_2), control}};
    }
};

// rta and rtaAndBits have no counterpart among the decoder's events, so they give commandStart
// like the plain condition.
reg::m1553::eTrigger DecoderTrigger(eM1553Trigger condition) {
    using enum reg::m1553::eTrigger;
    switch (condition) {
        case eM1553Trigger::dataStop:
            return dataStop;
        case eM1553Trigger::dataStart:
            return dataStart;
        case eM1553Trigger::commandStop:
            return commandStop;
        case eM1553Trigger::parityError:
            return parityError;
        case eM1553Trigger::syncError:
            return syncError;
        case eM1553Trigger::manchesterError:
            return manchester;
        case eM1553Trigger::commandStart:
        case eM1553Trigger::rta:
        case eM1553Trigger::rtaAndBits:
            break;
    }
    return commandStart;
}

std::uint32_t cPellinFpgaM1553SerialDecode::SetupDecode(const tSerialBusConfig& config, int) {
    const tM1553Bus& bus = config.m1553;
    // One source takes two lines, through comparator 0 for the high line and comparator 1 for the
    // low one, and both are turned alike.
    return reg::m1553::highLine(ConnectLine(bus.source, bus.source.inverted, 0)) |
           reg::m1553::lowLine(ConnectLine(bus.source, bus.source.inverted, 1)) |
           reg::m1553::trigger(DecoderTrigger(bus.trigger));
}

void cPellinFpgaM1553SerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    constexpr int addressBits = 5, wordBits = 16;
    const tM1553Bus& bus = config.m1553;
    if (!Compares(bus.trigger, eCompared::address))
        return SelectExtTrigInput(Own(eExtTrigInput::m1553First, eExtTrigInput::m1553Second));
    // The address alone makes a pattern of 5 bits. With data all 16 are compared, so at most 16 -
    // 5 = 11 characters of the data pattern are used and a longer string is cut there.
    const bool whole = Compares(bus.trigger, eCompared::data);
    const std::string_view others = std::string_view(bus.data).substr(0, wordBits - addressBits);
    StartPattern(reg::pattern1553 + Word(Instance()), whole ? wordBits : addressBits,
                 reg::M1553Pattern(bus.rta, whole ? others : ""));
    SelectExtTrigInput(eExtTrigInput::serialPattern);
}

const cFpgaDecoders row({{eSerialDecodeMode::m1553, {2, MakeBy<cPellinFpgaM1553SerialDecode>}}});

}  // namespace
}  // namespace orvista
