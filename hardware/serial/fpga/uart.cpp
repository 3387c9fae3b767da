/*
 * Turns a UART bus's settings into the registers of one of the FPGA's two UART decoders.
 * SetupDecode writes the bit time, the trigger word, the burst and idle counts and the event
 * sources, but only returns the control word, because the base class writes that itself while the
 * decoder is still disabled. The trigger condition is part of this set-up, so SetupTrigger has
 * just the decoder's output to select. WriteBitTime and TriggerWord do the arithmetic, and
 * Sections splits the two control words into fields for the status page.
 */
#include <algorithm>
#include <cmath>

#include "hardware/serial/fpga/decoder_parts.h"

namespace orvista {
namespace {

using namespace reg::fpga;

class cPellinFpgaUartSerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaUartSerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance,
                                  {"UART", instance == 0 ? reg::eFpgaDecoder::uart1 : reg::eFpgaDecoder::uart2,
                                   instance == 0 ? uartControl : uartControl_2, reg::uart::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig&) override {
        SelectExtTrigInput(Own(eExtTrigInput::uart1, eExtTrigInput::uart2));
    }
    std::vector<reg::Fpga> RegisterList() const override {
        return {At(uartDivider),     At(uartPreset),   At(uartControl),
                At(uartTrigControl), At(uartByteTrig), At(uartIdleCount)};
    }
    std::vector<tSection> Sections() const override;

private:
    // One offset, taken from the two dividers, serves for all registers of the second unit. It
    // holds only while both units have their registers in the same order and spacing.
    reg::Fpga At(reg::Fpga ofFirst) const { return ofFirst + Own(0, uartDivider_2 - uartDivider); }
    std::uint32_t WriteBitTime(const tUartBus& bus) const;
    static std::uint32_t TriggerWord(const tUartBus& bus);
};

// Half a clock more makes the bit's time more exact. Gives the control bit for it.
std::uint32_t cPellinFpgaUartSerialDecode::WriteBitTime(const tUartBus& bus) const {
    // Rounds the bit to the nearest half clock: 10.1 clocks become 10, 10.4 become 10.5 and 10.8
    // become 11. The preset starts the count near the middle of a bit. With 8 data bits, no parity
    // and 100.24 clocks, 100 are used; over 10 bits half the error is 1.2, cut to 1, so the preset
    // is 50 + 1 - 1 = 50.
    const double exact = reg::fpgaDecoderClock / std::max(bus.bitRate, 1);
    double clocks = std::floor(exact);
    const double rest = exact - clocks;
    const bool halfStep = rest >= 0.25 && rest <= 0.75;
    if (rest > 0.75) ++clocks;
    const double used = clocks + (halfStep ? 0.5 : 0);
    // The error grows from bit to bit; half of what it becomes by the end is taken back at the start.
    const int bits = bus.dataBits + (bus.parity == UartParity::none ? 2 : 3);
    const double correction = used == exact ? 0 : std::trunc((exact - used) / exact * bits * used * 0.5);
    Fpga().WriteReg(At(uartDivider), static_cast<std::uint32_t>(clocks) - 2);
    Fpga().WriteReg(At(uartPreset), static_cast<std::uint32_t>(std::floor(used * 0.5 + 1 - correction)));
    return halfStep ? reg::uart::halfStep : 0;
}

std::uint32_t cPellinFpgaUartSerialDecode::TriggerWord(const tUartBus& bus) {
    using namespace reg::uart;
    using enum UartTrigger;
    constexpr int fewestBits = 5, nineBits = 9;
    // This relies on the order of UartTrigger: the conditions on rx must stay before those on tx,
    // with rxDataX the last of them.
    std::uint32_t word = bus.trigger <= rxDataX ? triggersOnRx : 0;
    switch (bus.trigger) {
        case rxStart:
        case txStart:
            return word | trigger(eTrigger::start);
        case rxStop:
        case txStop:
            return word | trigger(eTrigger::stop);
        case parityError:
        case anyError:
            return word | trigger(eTrigger::parityError);
        case rxData:
        case txData:
            // The length is stored from 5 bits upward, so 8 data bits give 3 and the nine-bit
            // conditions below give 4.
            word |= triggerBits(Word(bus.dataBits - fewestBits));
            break;
        case rxData1:
        // The nine-bit conditions differ in the last bit alone: it must be high, must be low, or
        // isn't compared.
        case txData1:
            word |= triggerBits(nineBits - fewestBits) | comparesBit9 | bit9High;
            break;
        case rxData0:
        case txData0:
            word |= triggerBits(nineBits - fewestBits) | comparesBit9;
            break;
        case rxDataX:
        case txDataX:
            word |= triggerBits(nineBits - fewestBits);
            break;
    }
    int value = bus.data;
    switch (bus.dataQualifier) {
        case QualifierType::lessThan:
            word |= comparesSize;
            break;
        // The hardware knows only "less than" and its opposite. Greater than 0x41 is therefore set
        // as not less than 0x42, while for 0xFF the result is less than 0, which no byte meets.
        case QualifierType::greaterThan:  // from the next value on; none is greater than 255, and none less than 0
            word |= comparesSize | (value < 0xFF ? turnsRound : 0);
            value = value < 0xFF ? value + 1 : 0;
            break;
        case QualifierType::notEqual:
            word |= turnsRound;
            break;
        case QualifierType::equal:
            break;
    }
    return word | trigger(eTrigger::data) | triggerValue(Word(value));
}

std::uint32_t cPellinFpgaUartSerialDecode::SetupDecode(const tSerialBusConfig& config, int number) {
    using namespace reg::uart;
    const tUartBus& bus = config.uart;
    const bool restsHigh = bus.polarity == UartPolarity::idleHigh;
    std::uint32_t control = WriteBitTime(bus);
    // A line is turned if it rests low and isn't inverted, or rests high and is. The decoder thus
    // gets one resting level for either polarity.
    control |= rxLine(ConnectLine(bus.rx, restsHigh == bus.rx.inverted));
    control |= txLine(ConnectLine(bus.tx, restsHigh == bus.tx.inverted));
    if (bus.bitOrder == eBitOrder::msbFirst) control |= highestFirst;
    if (bus.parity != UartParity::none) control |= usesParity;
    if (bus.parity == UartParity::odd) control |= oddParity;
    // Five bits go into the first part alone and leave 0 for the second. Longer words are halved
    // with the odd bit in the second part, so 7 gives 3 and 4, and 9 gives 4 and 5.
    const int first = bus.dataBits == 5 ? 5 : bus.dataBits / 2;
    control |= firstPart(Word(first)) | secondPart(Word(bus.dataBits - first));

    // A burst count matters only for conditions that compare one. The register takes the count
    // less one, and both 0 and 1 are written as 0.
    const bool counts = bus.burstCount > 0 && Compares(bus.trigger, eCompared::burst);
    Fpga().WriteReg(At(uartTrigControl), TriggerWord(bus) | (counts ? afterIdle : 0));
    Fpga().WriteReg(At(uartByteTrig), Word(std::max(bus.burstCount - 1, 0)));
    Fpga().WriteReg(At(uartIdleCount), static_cast<std::uint32_t>(bus.idleTime * reg::fpgaDecoderClock));
    // All three counters of the bus's group listen to this unit. The serial manager reads them as
    // received, sent and errors, in that order.
    CountEvents(number, Word(Instance()), {0, 1, 2});
    return control;
}

std::vector<cPellinFpgaSerialDecode::tSection> cPellinFpgaUartSerialDecode::Sections() const {
    static constexpr tFieldText control[] = {
        {"reverseBits", {0, 1}}, {"markSpace", {1, 1}}, {"useParity", {2, 1}},
        {"oddParity", {3, 1}},   {"byt1Cnt", {4, 3}},   {"byt2Cnt", {8, 3}},
        {"rxSrcSel", {12, 3}},   {"txSrcSel", {16, 3}}, {"halfLsb", {20, 1}},
    };
    static constexpr tFieldText trigger[] = {
        {"trigVal", {0, 8}},    {"trigSel", {8, 2}},   {"dataLength", {12, 3}},
        {"qualBurst", {16, 1}}, {"bit9En", {17, 1}},   {"bit9Phase", {18, 1}},
        {"trigLtGt", {19, 1}},  {"trigOnGt", {20, 1}}, {"trigSrcSel", {21, 1}},
    };
    return {{"Control:", At(uartControl), control}, {"Trigger Control:", At(uartTrigControl), trigger}};
}

const cFpgaDecoders row({{eSerialDecodeMode::uart, {2, MakeBy<cPellinFpgaUartSerialDecode>}}});

}  // namespace
}  // namespace orvista
