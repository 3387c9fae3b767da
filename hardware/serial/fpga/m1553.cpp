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

std::uint32_t cPellinFpgaM1553SerialDecode::SetupDecode(const tSerialBusConfig& config, int) {
    using enum reg::m1553::eTrigger;
    constexpr reg::m1553::eTrigger triggers[] = {dataStart,   dataStop,  commandStart, commandStop,
                                                 parityError, syncError, manchester};
    const tM1553Bus& bus = config.m1553;
    const auto place = static_cast<std::size_t>(bus.trigger);
    return reg::m1553::highLine(ConnectLine(bus.source, bus.source.inverted, 0)) |
           reg::m1553::lowLine(ConnectLine(bus.source, bus.source.inverted, 1)) |
           (place < std::size(triggers) ? reg::m1553::trigger(triggers[place]) : 0);
}

void cPellinFpgaM1553SerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    constexpr int addressBits = 5, wordBits = 16;
    const tM1553Bus& bus = config.m1553;
    if (bus.trigger != eM1553Trigger::rta && bus.trigger != eM1553Trigger::rtaAndBits)
        return SelectExtTrigInput(Own(eExtTrigInput::m1553First, eExtTrigInput::m1553Second));
    const bool whole = bus.trigger == eM1553Trigger::rtaAndBits;
    const std::string_view others = std::string_view(bus.data).substr(0, wordBits - addressBits);
    StartPattern(reg::pattern1553 + Word(Instance()), whole ? wordBits : addressBits,
                 reg::M1553Pattern(bus.rta, whole ? others : ""));
    SelectExtTrigInput(eExtTrigInput::serialPattern);
}

const cFpgaDecoders row({{eSerialDecodeMode::m1553, {2, MakeBy<cPellinFpgaM1553SerialDecode>}}});

}  // namespace
}  // namespace orvista
