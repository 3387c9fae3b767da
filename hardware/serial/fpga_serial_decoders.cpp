#include "hardware/serial/fpga_serial_decoders.h"

#include <algorithm>
#include <cmath>

#include "hardware/chips/asic_interface.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/serial/serial_routing.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"

namespace orvista {

using namespace reg::fpga;

namespace {

constexpr std::uint32_t noLineTurned = 0, lineBits = 0xFF00;  // of serialDecoderMain

std::uint32_t Word(int value) {
    return static_cast<std::uint32_t>(value);
}

void TurnLine(int line, bool inverted) {
    Fpga().ChangeReg(serialDecoderMain, reg::LineInverted(line), inverted ? reg::LineInverted(line) : noLineTurned);
}

// A signal that the bus doesn't have rests as if it were there.
std::uint32_t ConnectLine(const tBusSignal& signal, bool inverted, int comparator = ownComparator) {
    const int line = SerialRouting().AllocRoutingSlot(signal.source, comparator);
    TurnLine(line, inverted || signal.source == eChanId::none);
    return Word(line);
}

// A trigger of the ASIC in place of the decoder's.
tTrigSetup OwnTrigger(eTrigMode mode) {
    tTrigSetup setup;
    setup.mode = mode;
    setup.serialTrig = true;
    return setup;
}

// ---- The pattern trigger that they share

void StartPattern(std::uint32_t decoder, int bits, const reg::BitPattern& pattern, std::uint32_t options = 0) {
    Fpga().WriteReg(trigControl, reg::patternReset);
    for (int i = 0; i < 3; ++i) {
        Fpga().WriteReg(trigDataPhA + i, pattern.value[static_cast<std::size_t>(i)]);
        Fpga().WriteReg(trigDataEnA + i, pattern.enable[static_cast<std::size_t>(i)]);
    }
    Fpga().WriteReg(trigControl,
                    reg::patternOn | reg::patternDecoder(decoder) | reg::triggerPatternBits(Word(bits)) | options);
}

// ---- Event counters: a source for each of a group's three

constexpr int groupBits = 12, counterBits = 4;
constexpr std::uint32_t sourceMask = 7;

void CountEvents(int bus, std::uint32_t source, std::initializer_list<int> counters) {
    const int group = bus % 2 * groupBits;
    const std::uint32_t before = Fpga().ReadReg(eventCntSrc);
    for (const int counter : counters) {
        const int low = group + counter * counterBits;
        Fpga().ChangeReg(eventCntSrc, sourceMask << low, source << low);
    }
    if (Fpga().ReadReg(eventCntSrc) != before) ResetEventCounter(bus);  // what they hold are another protocol's
}

}  // namespace

tEventCounts ReadEventCounters(int bus) {
    const reg::Fpga first = bus % 2 == 0 ? grp1Cntr1Val : grp2Cntr1Val;
    return {Fpga().ReadReg(first), Fpga().ReadReg(first + 1), Fpga().ReadReg(first + 2)};
}

void ResetEventCounter(int bus) {
    for (const std::uint32_t step : {1u, 0u}) Fpga().WriteReg(bus % 2 == 0 ? eventCntrCntrl : eventCntrCntrl_2, step);
}

void StartFpgaDecoders() {
    constexpr std::uint32_t allDriven = 0xF0, allBusesReset = 0x10101010, noEvents = 0x111000;
    Fpga().WriteReg(serialDecoderMain, allDriven);
    Fpga().WriteReg(serialDecoderBusSel, allBusesReset);
    Fpga().WriteReg(eventCntSrc, noEvents);
}

// ---- What all decoders do

cPellinFpgaSerialDecode::cPellinFpgaSerialDecode(int instance, tPlace place) : mInstance(instance), mPlace(place) {
    SetDisabled(true);
}

std::string cPellinFpgaSerialDecode::GetName() const {
    return std::string(mPlace.name) + " (FPGA)" + std::to_string(mInstance + 1);
}

void cPellinFpgaSerialDecode::SetDisabled(bool disabled) {
    Fpga().ChangeReg(mPlace.control, mPlace.disabled, disabled ? mPlace.disabled : 0);
}

int cPellinFpgaSerialDecode::Configure(const tSerialBusConfig& config, int bus, eBusLine) {
    SetDisabled(true);
    Fpga().WriteReg(mPlace.control, SetupDecode(config, bus) | mPlace.disabled);
    int output = tDecoderOutput::onlyTriggers;
    if (config.decodes) {
        output = SerialRouting().ConnectBus(mPlace.decoder);
        SerialRouting().EnableBus(output);
    }
    if (config.triggers) {
        TrigDriver().SelectSerialTrigger();
        SetupTrigger(config);
    }
    SetDisabled(false);
    return output;
}

std::string cPellinFpgaSerialDecode::Summary() const {
    if ((Fpga().ReadReg(mPlace.control) & mPlace.disabled) != 0) return "Disabled\n";
    cStatusLines lines;
    lines.Add("Enabled");
    for (const tSection& section : Sections()) {
        lines.Add("%s", section.title);
        const std::uint32_t word = Fpga().ReadReg(section.control);
        for (const auto& [label, field] : section.fields) lines.Add("  %-14s: %u", label, field.Of(word));
    }
    return lines.Text();
}

std::string cPellinFpgaSerialDecode::Registers() const {
    cStatusLines lines;
    for (const reg::Fpga number : RegisterList()) lines.Add("%s: 0x%x", reg::Row(number).name, Fpga().ReadReg(number));
    return lines.Text();
}

namespace {

// ---- UART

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
    reg::Fpga At(reg::Fpga ofFirst) const { return ofFirst + Own(0, uartDivider_2 - uartDivider); }
    std::uint32_t WriteBitTime(const tUartBus& bus) const;
    static std::uint32_t TriggerWord(const tUartBus& bus);
};

// Half a clock more makes the bit's time more exact. Gives the control bit for it.
std::uint32_t cPellinFpgaUartSerialDecode::WriteBitTime(const tUartBus& bus) const {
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
            word |= triggerBits(Word(bus.dataBits - fewestBits));
            break;
        case rxData1:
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
    control |= rxLine(ConnectLine(bus.rx, restsHigh == bus.rx.inverted));
    control |= txLine(ConnectLine(bus.tx, restsHigh == bus.tx.inverted));
    if (bus.bitOrder == eBitOrder::msbFirst) control |= highestFirst;
    if (bus.parity != UartParity::none) control |= usesParity;
    if (bus.parity == UartParity::odd) control |= oddParity;
    const int first = bus.dataBits == 5 ? 5 : bus.dataBits / 2;
    control |= firstPart(Word(first)) | secondPart(Word(bus.dataBits - first));

    const bool counts = bus.burstCount > 0 && bus.trigger != UartTrigger::parityError;
    Fpga().WriteReg(At(uartTrigControl), TriggerWord(bus) | (counts ? afterIdle : 0));
    Fpga().WriteReg(At(uartByteTrig), Word(std::max(bus.burstCount - 1, 0)));
    Fpga().WriteReg(At(uartIdleCount), static_cast<std::uint32_t>(bus.idleTime * reg::fpgaDecoderClock));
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

// ---- LIN

class cPellinFpgaLinSerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaLinSerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance, {"LIN", instance == 0 ? reg::eFpgaDecoder::lin1 : reg::eFpgaDecoder::lin2,
                                             instance == 0 ? linControl : linControl_2, reg::lin::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override { return {At(linSmplDiv), At(linSmplPre), At(linControl)}; }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {
            {"rLINSrcSel", {0, 3}},     {"syncBrkSel", {4, 2}}, {"LINsyncNegEdge", {8, 1}},
            {"LINsyncPosEdge", {9, 1}}, {"LIN20En", {10, 1}},
        };
        return {{"Control:", At(linControl), control}};
    }

private:
    reg::Fpga At(reg::Fpga ofFirst) const { return ofFirst + Own(0, linControl_2 - linControl); }
};

std::uint32_t cPellinFpgaLinSerialDecode::SetupDecode(const tSerialBusConfig& config, int) {
    constexpr std::uint32_t syncsOnFall = 1 << 8;
    const tLinBus& bus = config.lin;
    const auto divider = static_cast<float>(std::lround(reg::fpgaDecoderClock / std::max(bus.bitRate, 1)) - 2);
    Fpga().WriteReg(At(linSmplDiv), static_cast<std::uint32_t>(divider));
    Fpga().WriteReg(At(linSmplPre),
                    static_cast<std::uint32_t>(divider - divider * static_cast<float>(SampleAt(bus.samplePoint))));
    return syncsOnFall | reg::lin::line(ConnectLine(bus.source, bus.source.inverted)) |
           reg::lin::breakBits(Word(static_cast<int>(bus.syncBreak))) |
           (bus.standard == LinStandard::lin2 ? reg::lin::checksumCoversId : 0);
}

void cPellinFpgaLinSerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    const tLinBus& bus = config.lin;
    const std::uint32_t decoder = reg::patternLin + Word(Instance());
    const int bytes = bus.dataBytes;
    switch (bus.trigger) {
        case LinTrigger::sync: {  // the break: longer than any byte
            constexpr double breakBits = 11.44;
            tTrigSetup setup = OwnTrigger(eTrigMode::pulseWidth);
            setup.glitchSrc = bus.source.source;
            setup.glitchPolarity = eSlope::negative;
            setup.glitchMode = eTimeQual::greaterThan;
            setup.glitchMinWidth = breakBits / bus.bitRate;
            return TrigDriver().Apply(setup);
        }
        case LinTrigger::id:
            StartPattern(decoder, reg::linIdBits, reg::LinPattern(bus.frameId));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case LinTrigger::idAndData:
            StartPattern(decoder, reg::LinPatternBits(bytes),
                         reg::LinPattern(bus.frameId,
                                         std::string_view(bus.data).substr(0, static_cast<std::size_t>(8 * bytes))));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case LinTrigger::error:
        case LinTrigger::parityError:
            return SelectExtTrigInput(Own(eExtTrigInput::linParity1, eExtTrigInput::linParity2));
        case LinTrigger::checksumError:
            return SelectExtTrigInput(Own(eExtTrigInput::linChecksum1, eExtTrigInput::linChecksum2));
    }
}

// ---- I2S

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
    bool isRange = false;
    switch (bus.trigger) {
        case eI2sTrigger::equal:
        case eI2sTrigger::error:
            word |= trigger(eTrigger::equal);
            break;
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
            isRange = true;
            break;
        case eI2sTrigger::outOfRange:
            word |= trigger(eTrigger::range) | differs;
            isRange = true;
            break;
        case eI2sTrigger::increasing:
            word |= trigger(eTrigger::above) | afterBelow;
            isRange = true;
            break;
        case eI2sTrigger::decreasing:
            word |= trigger(eTrigger::below) | afterAbove;
            isRange = true;
            break;
    }
    const auto bits = [&](const std::string& text) {
        reg::BitPattern pattern;
        pattern.Take(std::string_view(text).substr(0, static_cast<std::size_t>(bus.triggerWordSize)));
        return pattern;
    };
    Fpga().WriteReg(i2sTrigControl, word);
    Fpga().WriteReg(i2sTrigDataPH, bits(isRange ? bus.rangeMin : bus.value).value[0]);
    Fpga().WriteReg(i2sTrigDataEN, isRange ? bits(bus.rangeMax).value[0] : bits(bus.value).enable[0]);
}

std::uint32_t cPellinFpgaI2sSerialDecode::SetupDecode(const tSerialBusConfig& config, int) {
    using namespace reg::i2s;
    const tI2sBus& bus = config.i2s;
    const bool fromRight = bus.alignment == eI2sDataAlignment::right && bus.txWordSize > bus.rxWordSize;
    std::uint32_t control = dataLine(ConnectLine(bus.data, bus.data.inverted));
    control |= clockLine(ConnectLine(bus.clock, bus.clock.inverted == (bus.clockSlope == eSlope::positive)));
    control |= selectLine(
        ConnectLine(bus.wordSelect, bus.wordSelect.inverted == (bus.wordSelectPolarity == eI2sWsPolarity::right)));
    control |= sentBits(Word(bus.txWordSize - 1));
    control |= receivedBits(Word(fromRight ? bus.txWordSize - bus.rxWordSize : bus.rxWordSize - 1));
    if (fromRight) control |= rightJustified;
    if (bus.alignment == eI2sDataAlignment::standard) control |= oneClockLate;
    WriteTrigger(bus);
    return control;
}

// ---- MIL-STD-1553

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

// ---- ARINC 429

class cPellinFpgaA429SerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaA429SerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance,
                                  {"A429", instance == 0 ? reg::eFpgaDecoder::a429First : reg::eFpgaDecoder::a429Second,
                                   instance == 0 ? a429cntrl : a429cntrl_2, reg::a429::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override {
        return {At(a429cntrl), At(a429Time1), At(a429Time2),   At(a429Time3),
                At(a429Time4), At(a429TimeE), At(a429TimeIdle)};
    }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {{"hInSel", {0, 3}}, {"lInSel", {4, 3}}, {"trigSel", {8, 3}}};
        return {{"Control:", At(a429cntrl), control}};
    }

private:
    reg::Fpga At(reg::Fpga ofFirst) const { return ofFirst + Own(0, a429cntrl_2 - a429cntrl); }
    static std::string BitsBehindLabel(const tA429Bus& bus);
};

std::uint32_t cPellinFpgaA429SerialDecode::SetupDecode(const tSerialBusConfig& config, int number) {
    using namespace reg::a429;
    const tA429Bus& bus = config.a429;
    const double bit = reg::fpgaDecoderClock / std::max(bus.bitRate, 1);
    constexpr std::pair<reg::Fpga, double> times[] = {{a429Time1, 0.28}, {a429Time2, 0.72}, {a429Time3, 0.85},
                                                      {a429Time4, 1.15}, {a429TimeE, 1.05}, {a429TimeIdle, 3.5}};
    constexpr double rounding = 1e-6;
    for (const auto& [time, part] : times)
        Fpga().WriteReg(At(time), static_cast<std::uint32_t>(std::floor(part * bit + rounding)));

    // Line B alone shows the bus upside down.
    const bool turned = bus.signal == eA429SigType::lineB;
    std::uint32_t high = ConnectLine(bus.source, bus.source.inverted != turned, 0);
    std::uint32_t low = ConnectLine(bus.source, bus.source.inverted != turned, 1);
    if (turned) std::swap(high, low);
    std::uint32_t control = highLine(high) | lowLine(low);
    switch (bus.trigger) {
        case eA429Trigger::wordStop:
            control |= trigger(eTrigger::stop);
            break;
        case eA429Trigger::parityError:
            control |= trigger(eTrigger::parityError);
            break;
        case eA429Trigger::wordError:
            control |= trigger(eTrigger::wordError);
            break;
        case eA429Trigger::gapError:
            control |= trigger(eTrigger::gapError);
            break;
        case eA429Trigger::wordOrGapError:
            control |= trigger(eTrigger::wordOrGapError);
            break;
        case eA429Trigger::allErrors:
            control |= trigger(eTrigger::anyError);
            break;
        default:
            control |= trigger(eTrigger::start);
            break;
    }
    constexpr std::uint32_t firstSource = 6;
    CountEvents(number, firstSource + Word(Instance()), {0, 2});
    return control;
}

// From the highest bit to the lowest, as the format divides them.
std::string cPellinFpgaA429SerialDecode::BitsBehindLabel(const tA429Bus& bus) {
    constexpr std::size_t bits = reg::a429WordBits - reg::a429LabelBits, pair = 2;
    std::string text = bus.data;
    text.resize(bits, 'X');
    const auto put = [&](std::size_t place, std::string part) {
        part.resize(pair, 'X');
        text.replace(place, pair, part);
    };
    if (bus.format == eA429Format::labelSdiDataSsm) put(0, bus.sdi);
    if (bus.format != eA429Format::labelData) put(bits - pair, bus.ssm);
    return {text.rbegin(), text.rend()};
}

void cPellinFpgaA429SerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    const tA429Bus& bus = config.a429;
    const std::uint32_t decoder = reg::patternA429 + Word(Instance());
    switch (bus.trigger) {
        case eA429Trigger::label:
            StartPattern(decoder, reg::a429LabelBits, reg::A429Pattern(bus.label));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case eA429Trigger::labelRange:
            StartPattern(decoder, reg::a429LabelBits, reg::A429Range(bus.labelMin, bus.labelMax), reg::patternIsRange);
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case eA429Trigger::labelAndBits:
            StartPattern(decoder, reg::a429WordBits, reg::A429Pattern(bus.label, BitsBehindLabel(bus)));
            return SelectExtTrigInput(eExtTrigInput::serialPattern);
        case eA429Trigger::allBits:
        case eA429Trigger::all0Bits:
        case eA429Trigger::all1Bits: {  // any bit will do: the edges by which they begin, one at random
            const bool turned = bus.signal == eA429SigType::lineB;
            tTrigSetup setup = OwnTrigger(eTrigMode::anyEdge);
            setup.orData[static_cast<std::size_t>(Number(bus.source.source))] = 'O';
            setup.orPulses = bus.trigger == eA429Trigger::allBits                ? eOrPulses::both
                             : (bus.trigger == eA429Trigger::all1Bits) != turned ? eOrPulses::high
                                                                                 : eOrPulses::low;
            TrigDriver().Apply(setup);
            constexpr std::uint32_t averagePeriod = 1250;
            return Fpga().WriteReg(varFreq_trig, averagePeriod);
        }
        default:
            return SelectExtTrigInput(Own(eExtTrigInput::a429First, eExtTrigInput::a429Second));
    }
}

// ---- FlexRay

struct tFlexRayTimes {
    std::uint32_t divider, preset;
    std::uint32_t timeout, shortest, longest;  // in clocks
    double bit;
};
tFlexRayTimes TimesOf(BitRateSelect rate) {
    const double bit = 1.0 / BitsPerSecond(rate);
    switch (rate) {
        case BitRateSelect::b2_5M:
            return {46, 20, 1920, 449, 498, bit};
        case BitRateSelect::b5M:
            return {22, 10, 960, 221, 247, bit};
        default:
            return {10, 5, 480, 108, 122, bit};
    }
}

class cPellinFpgaFraySerialDecode : public cPellinFpgaSerialDecode {
public:
    explicit cPellinFpgaFraySerialDecode(int instance)
        : cPellinFpgaSerialDecode(instance,
                                  {"FlexRay", instance == 0 ? reg::eFpgaDecoder::flexRay1 : reg::eFpgaDecoder::flexRay2,
                                   instance == 0 ? FlexD1 : FlexD2, reg::flexray::disabled}) {}

protected:
    std::uint32_t SetupDecode(const tSerialBusConfig& config, int bus) override;
    void SetupTrigger(const tSerialBusConfig& config) override;
    std::vector<reg::Fpga> RegisterList() const override {
        return {Own(FlexD1, FlexD2), timeoutN, timeoutRst, FlexRangeL, FlexRangeH, FlexBSSslot, FlexMisc};
    }
    std::vector<tSection> Sections() const override {
        static constexpr tFieldText control[] = {
            {"flexDiv", {0, 6}}, {"flexPre", {8, 6}}, {"srcSel", {16, 3}}, {"chanBmode", {20, 1}}, {"altLsb", {24, 1}},
        };
        static constexpr tFieldText misc[] = {
            {"crcErrorTrigSel", {0, 2}}, {"BSSonSlot", {4, 1}}, {"doBSStrig", {8, 1}},
            {"BSSsrcSel", {12, 1}},      {"BSSmdm", {16, 1}},
        };
        return {{"Control:", Own(FlexD1, FlexD2), control}, {"Misc:", FlexMisc, misc}};
    }

private:
    void TriggerOnFrame(const tFlexRayBus& bus) const;
    static void TriggerOnPulse(const tFlexRayBus& bus);
};

std::uint32_t cPellinFpgaFraySerialDecode::SetupDecode(const tSerialBusConfig& config, int number) {
    constexpr reg::Field<> preset{8, 6};
    constexpr std::uint32_t firstSource = 2;
    const tFlexRayBus& bus = config.flexRay;
    const tFlexRayTimes times = TimesOf(bus.bitRate);
    CountEvents(number, firstSource + Word(Instance()), {0, 1, 2});
    return reg::flexray::divider(times.divider) | preset(times.preset) |
           reg::flexray::line(ConnectLine(bus.source, bus.source.inverted)) |
           (bus.channel == eFrayChan::b ? reg::flexray::channelB : 0);
}

void cPellinFpgaFraySerialDecode::TriggerOnFrame(const tFlexRayBus& bus) const {
    struct tKind {
        std::uint32_t mask, value;
    };
    const tKind kind = [&]() -> tKind {
        constexpr std::uint32_t startup = reg::flexRayStartup, sync = reg::flexRaySync, notNull = reg::flexRayNotNull;
        switch (bus.frameType) {
            case eFrayFrame::startup:
                return {startup, startup};
            case eFrayFrame::null:
                return {notNull, 0};
            case eFrayFrame::sync:
                return {sync, sync};
            case eFrayFrame::normal:
                return {startup | sync | notNull, notNull};
            case eFrayFrame::notStartup:
                return {startup, 0};
            case eFrayFrame::notNull:
                return {notNull, notNull};
            case eFrayFrame::notSync:
                return {sync, 0};
            default:
                return {0, 0};
        }
    }();
    const int id = bus.slotId > 0 ? bus.slotId : anyValue;
    StartPattern(reg::patternFlexRay + Word(Instance()), reg::flexRayHeaderBits,
                 reg::FlexRayPattern(kind.value, kind.mask, id, bus.cycleBase, std::max(bus.cycleRepetition, 1)));
}

// Pulses that are longer than any in a frame, or a start sequence.
void cPellinFpgaFraySerialDecode::TriggerOnPulse(const tFlexRayBus& bus) {
    const double bit = TimesOf(bus.bitRate).bit;
    tTrigSetup setup = OwnTrigger(eTrigMode::pulseWidth);
    setup.glitchSrc = bus.source.source;
    setup.glitchPolarity = eSlope::negative;
    if (bus.event == eFrayEvent::wakeUp) {
        setup.glitchMode = eTimeQual::greaterThan;
        setup.glitchMinWidth = 5.5e-6;
    } else if (bus.event == eFrayEvent::tss) {
        setup.glitchMode = eTimeQual::inRange;
        setup.glitchRangeMinWidth = 10.5 * bit;
        setup.glitchRangeMaxWidth = 12.5 * bit;
    } else {  // the end of a frame: no byte stays high for so long
        setup.mode = eTrigMode::pattern;
        setup.patnQual = ePatternQual::timeout;
        setup.patnPattern[static_cast<std::size_t>(Number(bus.source.source))] = '1';
        setup.glitchMinWidth = 9.5 * bit;
    }
    TrigDriver().Apply(setup);
}

void cPellinFpgaFraySerialDecode::SetupTrigger(const tSerialBusConfig& config) {
    using namespace reg::flexray;
    const tFlexRayBus& bus = config.flexRay;
    const tFlexRayTimes times = TimesOf(bus.bitRate);
    Fpga().WriteReg(timeoutN, times.timeout);
    Fpga().WriteReg(FlexRangeL, times.shortest);
    Fpga().WriteReg(FlexRangeH, times.longest);
    for (const std::uint32_t step : {1u, 0u}) Fpga().WriteReg(timeoutRst, step);

    const std::uint32_t own = Instance() == 0 ? 0 : secondDecoder;
    std::uint32_t misc = 0;
    if (bus.trigger == eFrayTrigger::error) {
        misc = error(bus.error == eFrayError::headerCrc  ? eError::header
                     : bus.error == eFrayError::frameCrc ? eError::frame
                                                         : eError::any);
        SelectExtTrigInput(Own(eExtTrigInput::flexRayError1, eExtTrigInput::flexRayError2));
    } else if (bus.trigger != eFrayTrigger::event) {
        misc = triggersOnFrame | own;
        TriggerOnFrame(bus);
        SelectExtTrigInput(eExtTrigInput::flexRayFrame);
    } else if (bus.event == eFrayEvent::bss) {
        Fpga().WriteReg(FlexBSSslot, Word(bus.bssSlot));
        misc = triggersOnFrame | onByteStart | own | (bus.bssSlot != 0 ? onlyInSlot : 0);
        SelectExtTrigInput(eExtTrigInput::flexRayFrame);
    } else {
        TriggerOnPulse(bus);
    }
    Fpga().WriteReg(FlexMisc, misc);
}

}  // namespace

std::unique_ptr<cPellinFpgaSerialDecode> MakeFpgaDecoder(eSerialDecodeMode protocol, int instance) {
    if (instance < 0 || instance > 1) return nullptr;
    switch (protocol) {
        case eSerialDecodeMode::lin:
            return std::make_unique<cPellinFpgaLinSerialDecode>(instance);
        case eSerialDecodeMode::flexRay:
            return std::make_unique<cPellinFpgaFraySerialDecode>(instance);
        case eSerialDecodeMode::uart:
            return std::make_unique<cPellinFpgaUartSerialDecode>(instance);
        case eSerialDecodeMode::i2s:
            return instance == 0 ? std::make_unique<cPellinFpgaI2sSerialDecode>(instance) : nullptr;
        case eSerialDecodeMode::m1553:
            return std::make_unique<cPellinFpgaM1553SerialDecode>(instance);
        case eSerialDecodeMode::a429:
            return std::make_unique<cPellinFpgaA429SerialDecode>(instance);
        default:
            return nullptr;
    }
}

// ---- SPI

void SetupFpgaSpiTrigger(const tSpiBus& bus) {
    using namespace reg::spitrig;
    const bool onMiso = bus.trigger == eSpiTrigOrSearchType::miso;
    const bool byPause = bus.frame == SpiFrameType::timeout;
    Fpga().WriteReg(SPItrig, held);
    SerialRouting().SetSerialOutputSource(bus.clock.source, clockLine);
    SerialRouting().SetSerialOutputSource(bus.mosi.source, dataLine);
    SerialRouting().SetSerialOutputSource(bus.miso.source, secondDataLine);
    SerialRouting().SetSerialOutputSource(byPause ? eChanId::none : bus.chipSelect.source, selectLine);
    for (int line = 0; line < fpgaSpiLines; ++line) TurnLine(line, false);

    const int length = std::clamp(bus.dataLength, 1, 64);
    std::uint32_t word = patternBits(Word(length - 1));
    if (bus.clock.inverted == (bus.clockSlope == eSlope::positive)) word |= clockFalls;
    if (onMiso) word |= onSecondData;
    if ((onMiso ? bus.miso : bus.mosi).inverted) word |= dataInverted;
    if (bus.chipSelect.inverted != (bus.frame == SpiFrameType::notChipSelect)) word |= selectedLow;
    if (byPause) {
        word |= framedByPause;
        Fpga().WriteReg(timeoutN, static_cast<std::uint32_t>(std::max(bus.timeout * reg::fpgaDecoderClock, 1.0)));
    }
    reg::BitPattern pattern;
    pattern.Take(std::string_view(bus.data).substr(0, static_cast<std::size_t>(length)));
    for (int i = 0; i < 2; ++i) {
        Fpga().WriteReg(trigDataPhA + i, pattern.value[static_cast<std::size_t>(i)]);
        Fpga().WriteReg(trigDataEnA + i, pattern.enable[static_cast<std::size_t>(i)]);
    }
    TrigDriver().SelectSerialTrigger();
    SelectExtTrigInput(eExtTrigInput::spi);
    Fpga().WriteReg(SPItrig, word);
}

// ---- The routing page

std::string FpgaSerialPage() {
    constexpr const char* names[] = {"UART",   "I2S",     "LIN",       "UART2", "LIN2",  "1553",
                                     "1553 2", "FlexRay", "FlexRay 2", "A429",  "A429 2"};
    const std::uint32_t lines = Fpga().ReadReg(serialDecoderMain), buses = Fpga().ReadReg(serialDecoderBusSel);
    cStatusLines page;
    page.Add("FPGA Serial");
    page.Add("serial decode drive   : 0x%x", lines & 0xFF);
    page.Add("input phase selection : 0x%x", (lines & lineBits) >> 8);
    for (int bus = 0; bus < 4; ++bus) {
        const auto decoder = static_cast<std::size_t>(reg::FpgaBusDecoder(bus).Of(buses));
        page.Add("bus%d select = %s%s", bus + 1, decoder < std::size(names) ? names[decoder] : "Unknown",
                 buses & reg::FpgaBusReset(bus) ? " In Reset" : "");
    }
    for (const reg::Fpga number : {serialDecoderMain, serialDecoderBusSel, eventCntSrc})
        page.Add("%s: 0x%x", reg::Row(number).name, Fpga().ReadReg(number));
    return page.Text();
}

}  // namespace orvista
