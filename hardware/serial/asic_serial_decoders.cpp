/*
 * Programs the serial decoders and serial triggers inside the acquisition ASICs through their
 * registers, and reads their settings and CAN counters back. MakeAsicDecoder() hands out one
 * object per unit, whose constructor fixes its block of registers and its bus output and leaves it
 * disabled. Configure() then lets the subclass turn the bus settings into register values and
 * connects the output to the routing and the trigger driver, as far as the bus needs them. I2C and
 * CAN conditions are first built as a bit pattern in the order of the wire. Apart from the CAN
 * load figures, the settings live in the registers alone, which Summary() and Registers() read
 * afresh.
 */
#include "hardware/serial/asic_serial_decoders.h"

#include <algorithm>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/serial/serial_manager.h"
#include "hardware/serial/serial_routing.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/build_variant.h"

namespace orvista {
namespace {

// How many registers one unit takes, and so also the distance to the next unit's block: the second
// I2C unit begins 8 behind serI2C1cntrl1. Each has to agree with its protocol's enumeration below.
// CAN's last enable word is number 8 + 3 = 11, which makes 12.
constexpr int i2cRegisters = 8, spiRegisters = 7, canRegisters = 12;

// Counts on from an enumerator, so the outputs of one protocol's units must have consecutive
// values.
constexpr reg::eBusOutput Nth(reg::eBusOutput first, int unit) {
    return reg::eBusOutput{static_cast<std::uint32_t>(first) + static_cast<std::uint32_t>(unit)};
}
// Here a unit may take several places in a row: with three inputs each, the third SPI unit starts
// at spiClock + 6.
constexpr reg::eDecoderInput Nth(reg::eDecoderInput first, int place) {
    return reg::eDecoderInput{static_cast<int>(first) + place};
}

}  // namespace

// The unit stays off until Configure() programs it. Within a constructor the call reaches this
// class's own SetDisabled(), not an override further down, and it needs mPlace, which is set by
// then.
cHoskarSerialDecode::cHoskarSerialDecode(int asic, int unit, tPlace place) : mAsic(asic), mUnit(unit), mPlace(place) {
    SetDisabled();
}

// Units count from 0 in the code but from 1 in the name: unit 0 of the master gives "I2C1(Master
// Hoskar)".
std::string cHoskarSerialDecode::GetName() const {
    return GetProtocolName() + std::to_string(mUnit + 1) + (mAsic == masterAsic ? "(Master Hoskar)" : "(Slave Hoskar)");
}

// Register 0 is the control register of all three protocols. The write replaces it as a whole, so
// the other settings in it are gone and Configure() has to run again before the decoder is used.
void cHoskarSerialDecode::SetDisabled() {
    Write(0, 1);
}

// The number counts within the unit's own block and isn't checked; one of mPlace.registers or more
// would land behind that block.
void cHoskarSerialDecode::Write(int number, std::uint32_t value) {
    Hoskar().WriteRef(mAsic, mPlace.first + number, value);
}

std::uint32_t cHoskarSerialDecode::Read(int number) const {
    return Hoskar().ReadRef(mAsic, mPlace.first + number);
}

// The registers are programmed first, whatever the bus is used for. An output is connected only if
// the bus decodes or this line triggers, and the caller gets its number only when there are words
// to fetch from it; a bus that merely triggers reports onlyTriggers instead.
int cHoskarSerialDecode::Configure(const tSerialBusConfig& config, int, eBusLine line) {
    SetupTrigger(config, line);
    const bool triggers = Triggers(config, line);
    if (!config.decodes && !triggers) return tDecoderOutput::none;
    const int output = SerialRouting().ConnectBus(mPlace.output);
    if (config.decodes) SerialRouting().EnableBus(output);
    if (triggers) TrigDriver().SelectSerialTrigger(output);
    return config.decodes ? output : tDecoderOutput::onlyTriggers;
}

std::string cHoskarSerialDecode::Registers() const {
    cStatusLines lines;
    for (int i = 0; i < mPlace.registers; ++i) lines.Add("%-14s: 0x%x", reg::Row(mPlace.first + i).name, Read(i));
    return lines.Text();
}

// The unit counts from 0 within one ASIC. The protocols without a decoder are named rather than
// caught by a default, so that a compiler can warn here when the enumeration grows.
std::unique_ptr<cHoskarSerialDecode> MakeAsicDecoder(eSerialDecodeMode protocol, int asic, int unit) {
    switch (protocol) {
        case eSerialDecodeMode::i2c:
            if (unit < 2) return std::make_unique<cHoskarI2cDecode>(asic, unit);
            break;
        case eSerialDecodeMode::spi:
            if (unit < 4) return std::make_unique<cHoskarSpiDecode>(asic, unit);
            break;
        case eSerialDecodeMode::can:
            if (unit < 2) return std::make_unique<cHoskarCanDecode>(asic, unit);
            break;
        case eSerialDecodeMode::off:
        case eSerialDecodeMode::lin:
        case eSerialDecodeMode::flexRay:
        case eSerialDecodeMode::uart:
        case eSerialDecodeMode::i2s:
        case eSerialDecodeMode::m1553:
        case eSerialDecodeMode::a429:
            break;
    }
    return nullptr;
}

// ---- I2C

namespace {

// The order is that of the registers in the block, since these values go to Write() and Read() as
// offsets.
enum eI2cRegister {
    i2cControl,
    i2cLaterBytes,
    i2cValueHigh,
    i2cValue,
    i2cEnableHigh,
    i2cEnable,
    i2cNext,
    i2cNextEnable
};

constexpr std::uint32_t i2cSeparateStop = 1 << 1, i2cWaitsForData = 1 << 9;

// From the start on, each byte with its acknowledge bit; the last byte is compared before it is acknowledged.
struct tI2cTrigger {
    // An untouched trigger means the start condition with nothing to compare; MakeTrigger() relies
    // on this for start.
    reg::i2c::eTrigger type = reg::i2c::eTrigger::start;
    reg::BitPattern pattern;
    // Length of the pattern in bits on the wire. It can be greater than what was put into the
    // pattern, as for a missing acknowledge.
    int bits = 0;
    std::uint32_t options = 0, laterBytes = 0, nextByte = 0, nextEnable = 0;

    // A negative value stands for any byte: its eight bits still take their places, but aren't
    // compared. The acknowledge bit is low when the byte was acknowledged, hence the false.
    void Byte(int value, bool isAcknowledged = true) {
        pattern.TakeHighestFirst(static_cast<std::uint32_t>(value), 8, value >= 0);
        if (isAcknowledged) pattern.Take(false);
        bits += isAcknowledged ? 9 : 8;
    }
    // Its address, the direction, and as many bytes as the condition compares.
    void Transfer(const tI2cBus& bus, bool isRead) {
        type = reg::i2c::eTrigger::data;
        const auto address = static_cast<std::uint32_t>(bus.address);
        // With ten bits the address is spread over two bytes. 0x2A5 gives 11110, then 10 (0x2A5 >>
        // 8 = 2), direction and acknowledge, and then 0xA5 as a byte of its own.
        const bool isKnown = bus.address >= 0, isLong = Compares(bus.trigger, eCompared::tenBits);
        if (isLong) pattern.Take("11110");  // no short address begins so; the two highest bits follow
        pattern.TakeHighestFirst(isLong ? address >> 8 : address, isLong ? 2 : 7, isKnown);
        pattern.Take(isRead);
        pattern.Take(false);
        bits += 9;
        if (isLong) Byte(isKnown ? bus.address & 0xFF : anyValue);
        const bool hasSecond = Compares(bus.trigger, eCompared::secondByte);
        // The first data byte needs its acknowledge bit only if another byte follows. A seven-bit
        // address with one data byte makes 9 + 8 = 17 bits, with two 9 + 9 + 8 = 26.
        Byte(bus.firstData, hasSecond);
        if (hasSecond) Byte(bus.secondData, false);
    }
};

// An EEPROM sends its byte after a read address that begins with 1010.
void CompareLaterByte(tI2cTrigger& trigger, int data, QualifierType qualifier) {
    using enum reg::i2c::eCompare;
    constexpr std::uint32_t byteBits = 8;
    trigger.options |= i2cWaitsForData;
    // Set before the return below, because a read with any data still has to wait for its byte;
    // only the comparison is left out, as nextEnable stays 0.
    trigger.laterBytes = byteBits - 1;
    if (data < 0) return;
    trigger.nextByte = static_cast<std::uint32_t>(data);
    trigger.nextEnable = 0xFF;
    switch (qualifier) {
        case QualifierType::lessThan:
            trigger.options |= reg::i2c::compare(less);
            break;
        // The hardware's "greater" includes the value itself: greater than 0x41 is programmed as
        // greater with 0x42. For 0xFF that would overflow the byte, so it becomes less than 0,
        // which never matches.
        case QualifierType::greaterThan:  // from the next value on; none is greater than 255, and none less than 0
            trigger.options |= reg::i2c::compare(data < 0xFF ? greater : less);
            trigger.nextByte = data < 0xFF ? trigger.nextByte + 1 : 0;
            break;
        case QualifierType::notEqual:
            trigger.options |= reg::i2c::compare(notEqual);
            break;
        // Equal is code 0 of the compare field, so there is no option to set.
        case QualifierType::equal:
            break;
    }
}

// Turns the condition into type, pattern and length. Conditions that aren't offered end up as a
// plain start condition, like start itself.
tI2cTrigger MakeTrigger(const tI2cBus& bus) {
    using enum SerialI2CTrigType;
    using eType = reg::i2c::eTrigger;
    tI2cTrigger trigger;
    switch (bus.trigger) {
        case stop:
            trigger.type = eType::stop;
            break;
        case restart:
            trigger.type = eType::restart;
            break;
        case read7:
        case read7TwoData:
            trigger.Transfer(bus, true);
            break;
        case write7:
        case write7TwoData:
        case write10:
            trigger.Transfer(bus, false);
            break;
        case noAck:
            trigger.type = eType::missingAck;
            // Only the last of the nine bits counts, the acknowledge left high; the eight before
            // it may be anything.
            trigger.pattern.Take(true);
            trigger.bits = 9;
            break;
        case addressNoAck:
            trigger.type = eType::data;
            trigger.pattern.TakeHighestFirst(static_cast<std::uint32_t>(bus.address), 7, bus.address >= 0);
            // Behind the seven address bits the direction may be either, and the acknowledge has
            // to be missing.
            trigger.pattern.Take("X1");
            trigger.bits = 9;
            break;
        case eeprom:
            trigger.type = eType::eeprom;
            // The fixed 1010, three address bits of any value, 1 for reading and 0 for the
            // acknowledge: nine bits. The data byte comes later and is compared through registers
            // of its own.
            trigger.pattern.Take("1010XXX10");
            trigger.bits = 9;
            CompareLaterByte(trigger, bus.firstData, bus.dataQualifier);
            break;
        case start:
            break;
        case notRead7:
        case notWrite7:
        case read10:
        case notRead10:
        case notWrite10:  // aren't offered
            break;
    }
    return trigger;
}

}  // namespace

cHoskarI2cDecode::cHoskarI2cDecode(int asic, int unit)
    : cHoskarSerialDecode(asic, unit,
                          {reg::serI2C1cntrl1 + i2cRegisters * unit, i2cRegisters, Nth(reg::eBusOutput::i2c1, unit)}) {}

void cHoskarI2cDecode::SetupTrigger(const tSerialBusConfig& config, eBusLine) {
    const tI2cBus& bus = config.i2c;
    // Each unit has two neighbouring inputs, clock and then data, so unit 1 takes places 2 and 3.
    const reg::eDecoderInput inputs = Nth(reg::eDecoderInput::i2cClock, 2 * Unit());
    SerialRouting().RouteTriggerSource(bus.clock.source, inputs);
    SerialRouting().RouteTriggerSource(bus.data.source, inputs, 1);

    const tI2cTrigger trigger = MakeTrigger(bus);
    // Built from nothing instead of from the register's old value, so no setting of an earlier bus
    // survives and the disabled state ends with this write.
    std::uint32_t control = i2cSeparateStop | trigger.options | reg::i2c::trigger(trigger.type);
    if (bus.clock.inverted) control |= reg::i2c::clockInverted;
    if (bus.data.inverted) control |= reg::i2c::dataInverted;
    // The field holds the length less one: 17 bits are written as 16, and Summary() adds the one
    // again. Without a pattern the field stays 0.
    if (trigger.bits > 0) control |= reg::i2c::patternBits(static_cast<std::uint32_t>(trigger.bits - 1));
    Write(i2cControl, control);
    Write(i2cLaterBytes, trigger.laterBytes);
    // The pattern is taken from its lowest word alone, so the high words are cleared to keep an
    // old value from being compared.
    Write(i2cValueHigh, 0);
    Write(i2cValue, trigger.pattern.value[0]);
    Write(i2cEnableHigh, 0);
    Write(i2cEnable, trigger.pattern.enable[0]);
    Write(i2cNext, trigger.nextByte);
    Write(i2cNextEnable, trigger.nextEnable);
}

std::string cHoskarI2cDecode::Summary() const {
    // Both lists are indexed by the codes read from the register and have to follow the order of
    // reg::i2c::eTrigger and reg::i2c::eCompare.
    constexpr const char* types[] = {"Start", "Stop", "Restart", "Data", "Missing Ack", "Eeprom", "Unused", "Unused"};
    constexpr const char* compares[] = {"==", "!=", "<", ">"};
    const std::uint32_t control = Read(i2cControl);
    cStatusLines lines;
    lines.Add("%s", control & reg::i2c::disabled ? "Disabled" : "Running");
    lines.Add("Stop Message : %s", control & i2cSeparateStop ? "separate" : "data embedded");
    lines.Add("Clock        : %s", control & reg::i2c::clockInverted ? "Inverted" : "Normal");
    lines.Add("Data         : %s", control & reg::i2c::dataInverted ? "Inverted" : "Normal");
    lines.Add("Trigger Type : %s", types[static_cast<int>(reg::i2c::trigger.Of(control))]);
    lines.Add("Data is      : %s", compares[static_cast<int>(reg::i2c::compare.Of(control))]);
    lines.Add("rI2CseqDly   : %d", (control & i2cWaitsForData) != 0);
    lines.Add("Data Length  : %u", reg::i2c::patternBits.Of(control) + 1);
    return lines.Text();
}

// ---- SPI

namespace {

enum eSpiRegister { spiControl, spiPattern, spiValueHigh, spiValue, spiEnableHigh, spiEnable, spiTimeout };

constexpr std::uint32_t spiSendsAtOnce = 1 << 1;
// Two words of 32 bits each, for the value as for the enable bits.
constexpr int mostPatternBits = 64;

}  // namespace

bool AsicTriggersOnSpi() {
    // With a slave ASIC the build variant doesn't matter; with the master alone it decides.
    return Hoskar().HasSlave() || !BuildVariant().fpgaTriggersOnSpi;
}

cHoskarSpiDecode::cHoskarSpiDecode(int asic, int unit)
    : cHoskarSerialDecode(asic, unit,
                          {reg::serSPI1cntrl1 + spiRegisters * unit, spiRegisters, Nth(reg::eBusOutput::spi1, unit)}) {}

// Both data lines of a bus can be decoded, each by a unit of its own, but only one may trigger:
// the second line for a MISO condition, the first for all others.
bool cHoskarSpiDecode::Triggers(const tSerialBusConfig& config, eBusLine line) const {
    const bool isMiso = config.spi.trigger == eSpiTrigOrSearchType::miso;
    return config.triggers && AsicTriggersOnSpi() && isMiso == (line == eBusLine::second);
}

void cHoskarSpiDecode::SetupTrigger(const tSerialBusConfig& config, eBusLine line) {
    const tSpiBus& bus = config.spi;
    const tBusSignal& data = line == eBusLine::second ? bus.miso : bus.mosi;
    // Three inputs for each unit, in the order clock, data, chip select. Unit 2 begins at place 6.
    const reg::eDecoderInput inputs = Nth(reg::eDecoderInput::spiClock, 3 * Unit());
    const bool framedByPause = bus.frame == SpiFrameType::timeout;
    SerialRouting().RouteTriggerSource(bus.clock.source, inputs);
    SerialRouting().RouteTriggerSource(data.source, inputs, 1);
    // When a pause separates the frames, the select input is disconnected, so that no earlier
    // source stays on it.
    SerialRouting().RouteTriggerSource(framedByPause ? eChanId::none : bus.chipSelect.source, inputs, 2);

    constexpr int wholeWord = 8;  // longer ones come in two parts
    // The field takes the size of one part. 16 bits are 2 x 8; 9 bits give 9 / 2 = 4, and the odd
    // width flag below accounts for the ninth. Up to 8 bits the word stays whole.
    const int part = bus.wordSize > wholeWord ? bus.wordSize / 2 : bus.wordSize;
    std::uint32_t control = spiSendsAtOnce | reg::spi::wordBits(static_cast<std::uint32_t>(part));
    if (bus.wordSize > wholeWord && bus.wordSize % 2 == 1) control |= reg::spi::oddWidth;
    // Inverting the clock swaps its edges. A normal clock with positive slope gives false == true,
    // so the rising edge; inverting either one of the two gives the falling edge, inverting both
    // the rising one again.
    if (bus.clock.inverted == (bus.clockSlope == eSlope::positive)) control |= reg::spi::clockFalls;
    // Here two inversions cancel as well: an inverted select signal framed by "not chip select" is
    // active high.
    if (bus.chipSelect.inverted != (bus.frame == SpiFrameType::notChipSelect)) control |= reg::spi::selectedLow;
    if (data.inverted) control |= reg::spi::dataInverted;

    // The register holds the length less one, so a length of 0 has to be raised to 1 or it would
    // wrap; 64 is stored as 63.
    const int length = std::clamp(bus.dataLength, 1, mostPatternBits);
    std::uint32_t pattern = reg::spi::patternBits(static_cast<std::uint32_t>(length - 1));
    if (bus.bitOrder == eBitOrder::lsbFirst) pattern |= reg::spi::lowestFirst;
    if (framedByPause) pattern |= reg::spi::framedByPause;

    // This asks for the bus, not for Triggers(): the unit on the other data line gets the pattern
    // too, but Configure() doesn't select it as trigger. Without a trigger the pattern registers
    // keep their old content.
    if (config.triggers) {
        reg::BitPattern bits;
        bits.Take(std::string_view(bus.data).substr(0, static_cast<std::size_t>(length)));
        Write(spiValueHigh, bits.value[1]);
        Write(spiValue, bits.value[0]);
        Write(spiEnableHigh, bits.enable[1]);
        Write(spiEnable, bits.enable[0]);
    }
    Write(spiControl, control);
    Write(spiPattern, pattern);
    // The pause is counted in cycles of pauseClock, less two: 100 cycles are written as 98. The
    // lower limit matters for very short pauses, as converting a negative double to an unsigned
    // number is undefined.
    Write(spiTimeout,
          framedByPause ? static_cast<std::uint32_t>(std::max(bus.timeout * reg::spi::pauseClock - 2, 0.0)) : 0);
}

std::string cHoskarSpiDecode::Summary() const {
    const std::uint32_t control = Read(spiControl), pattern = Read(spiPattern);
    cStatusLines lines;
    lines.Add("%s", control & reg::spi::disabled ? "Disabled" : "Running");
    lines.Add("Decode Mode    : %s", control & spiSendsAtOnce ? "send at once" : "wait one clock");
    lines.Add("Clock Edge     : %s", control & reg::spi::clockFalls ? "Falling" : "Rising");
    lines.Add("Chip Select    : %s", control & reg::spi::selectedLow ? "Low" : "High");
    lines.Add("Data           : %s", control & reg::spi::dataInverted ? "Inverted" : "Normal");
    lines.Add("Odd Data Width : %d", (control & reg::spi::oddWidth) != 0);
    lines.Add("Data Length    : %u", reg::spi::wordBits.Of(control));
    lines.Add("Offset         : %u", pattern & 0x3F);
    lines.Add("Trigger Length : %u", reg::spi::patternBits.Of(pattern) + 1);
    lines.Add("Framed By      : %s", pattern & reg::spi::framedByPause ? "Timer" : "Chip Select");
    lines.Add("Bit Order      : %s", pattern & reg::spi::lowestFirst ? "LSB first" : "MSB first");
    return lines.Text();
}

// ---- CAN

namespace {

// Value and enable bits take four registers each, 4 to 7 and 8 to 11; only the first of each has a
// name.
enum eCanRegister { canControl, canBits, canDivider, canPreset, canValue, canEnable = 8 };

constexpr std::uint32_t canResyncs = 1 << 3, canOnTx = 1 << 5, canTriggersAtOnce = 1 << 11;
constexpr int standardIdBits = 11;

// Behind the identifier: whether it was a remote frame, whether the longer form follows, and what is reserved.
struct tCanTrigger {
    reg::can::eTrigger type = reg::can::eTrigger::start;
    reg::BitPattern pattern;
    int bits = 0;
};

// The identifier's text has its lowest bit first, while the wire carries the highest first, so it
// is taken backwards. The standard form makes 11 + 2 = 13 bits. Any other length is treated as
// extended: for 29 the upper 11 bits come from place 18 on, then two ones, the lower 18 and the
// remote bit, 29 + 3 = 32 in all.
void TakeIdentifier(tCanTrigger& trigger, const tCanBus& bus, std::string_view remote) {
    const std::string id = bus.id.substr(0, static_cast<std::size_t>(bus.idLength));
    if (bus.idLength == standardIdBits) {
        trigger.pattern.TakeBackwards(id);
        trigger.pattern.Take(remote);
        trigger.pattern.Take("0");
        trigger.bits = standardIdBits + 2;
    } else {
        const std::size_t lower = static_cast<std::size_t>(bus.idLength - standardIdBits);
        // substr() throws when it starts behind the end of the text; a short identifier gives an
        // empty upper part instead.
        trigger.pattern.TakeBackwards(std::string_view(id).substr(std::min(lower, id.size())));
        trigger.pattern.Take("11");
        trigger.pattern.TakeBackwards(std::string_view(id).substr(0, lower));
        trigger.pattern.Take(remote);
        trigger.bits = bus.idLength + 3;
    }
}

tCanTrigger MakeTrigger(const tCanBus& bus) {
    using enum reg::can::eTrigger;
    tCanTrigger trigger;
    switch (bus.trigger) {
        case CanTrigger::remoteFrame:
        case CanTrigger::dataFrame:
        case CanTrigger::id:
            trigger.type = data;
            // For the identifier alone, remote and data frames both match.
            TakeIdentifier(trigger, bus,
                           bus.trigger == CanTrigger::id            ? "X"
                           : bus.trigger == CanTrigger::remoteFrame ? "1"
                                                                    : "0");
            break;
        case CanTrigger::idAndData: {
            trigger.type = data;
            TakeIdentifier(trigger, bus, "0");
            // The number of data bytes is part of the pattern, so frames of another length don't
            // match. A standard identifier with two bytes makes 13 + 1 + 4 + 16 = 34 bits; the
            // extended one with eight makes 32 + 2 + 4 + 64 = 102, which is why four words are
            // needed.
            const int reserved = bus.idLength == standardIdBits ? 1 : 2, lengthBits = 4, dataBits = 8 * bus.dataBytes;
            trigger.pattern.Take(std::string_view("XX").substr(0, static_cast<std::size_t>(reserved)));
            trigger.pattern.TakeHighestFirst(static_cast<std::uint32_t>(bus.dataBytes), lengthBits);
            trigger.pattern.Take(std::string_view(bus.data).substr(0, static_cast<std::size_t>(dataBits)));
            trigger.bits += reserved + lengthBits + dataBits;
            break;
        }
        case CanTrigger::startOfFrame:
            break;
        case CanTrigger::error:
            trigger.type = errorFrame;
            break;
        case CanTrigger::allErrors:
            trigger.type = allErrors;
            break;
        case CanTrigger::ackError:
            trigger.type = ackErrors;
            break;
        case CanTrigger::overload:
            trigger.type = overload;
            break;
    }
    return trigger;
}

}  // namespace

cHoskarCanDecode::cHoskarCanDecode(int asic, int unit)
    : cHoskarSerialDecode(asic, unit,
                          {reg::serCAN1cntrl1 + canRegisters * unit, canRegisters, Nth(reg::eBusOutput::can1, unit)}) {}

void cHoskarCanDecode::SetupTrigger(const tSerialBusConfig& config, eBusLine) {
    const tCanBus& bus = config.can;
    SerialRouting().RouteTriggerSource(bus.source.source, reg::eDecoderInput::can, Unit());

    const tCanTrigger trigger = MakeTrigger(bus);
    // These two rest low.
    const bool restsLow = bus.signal == SerialSignal::canHigh || bus.signal == SerialSignal::canHighMinusLow;
    std::uint32_t control = canResyncs | canTriggersAtOnce | reg::can::countsEvents | reg::can::countsLoad |
                            reg::can::trigger(trigger.type);
    // The decoder expects a signal that rests high. One that rests low has to be turned over,
    // unless the source is inverted already.
    if (restsLow != bus.source.inverted) control |= reg::can::inverted;
    if (bus.signal == SerialSignal::tx) control |= canOnTx;
    // Clock cycles in one bit, rounded down; the lower limit of 1 keeps a bit rate of 0 from
    // dividing by zero. The rate may be at most half the clock, as period - 2 mustn't go below
    // zero.
    const int period = static_cast<int>(reg::can::clock) / std::max(bus.bitRate, 1);
    const auto divider = static_cast<float>(period - 2);
    Write(canControl, control);
    // Unlike the I2C and SPI fields, this one takes the length itself, not one less.
    Write(canBits, static_cast<std::uint32_t>(trigger.bits));
    Write(canDivider, static_cast<std::uint32_t>(period - 2));
    // What remains of the bit behind the sample point. With a period of 200 the divider is 198,
    // and a sample point at 0.75 gives 198 - 148.5 = 49.5, written as 49.
    Write(canPreset, static_cast<std::uint32_t>(divider - divider * static_cast<float>(SampleAt(bus.samplePoint))));
    for (int i = 0; i < 4; ++i) {
        Write(canValue + i, trigger.pattern.value[static_cast<std::size_t>(i)]);
        Write(canEnable + i, trigger.pattern.enable[static_cast<std::size_t>(i)]);
    }
}

// Takes the distance between the two units' error counters for all the others, so every counter
// must be laid out with that same distance.
reg::Asic cHoskarCanDecode::Counter(reg::Asic ofFirst) const {
    constexpr int counters = reg::CANerrCnt2 - reg::CANerrCnt1;
    return ofFirst + counters * Unit();
}

// Raises both reset bits and releases them again, since counters held in reset wouldn't count. The
// other control bits stay as they are. Clearing mTotal makes ReadBusLoad() show the running
// counters until the next reading is taken.
void cHoskarCanDecode::ResetCounters() {
    constexpr std::uint32_t resets = reg::can::resetsEvents | reg::can::resetsLoad;
    const std::uint32_t control = Read(canControl) & ~resets;
    Write(canControl, control | resets);
    Write(canControl, control);
    mTotal = mIdle = 0;
    mLoadTaken = tClock::now();
}

// The order has to be that of the fields in tCanCounts: frames, overloads, errors.
tCanCounts cHoskarCanDecode::ReadCounters() const {
    const auto read = [this](reg::Asic ofFirst) { return Hoskar().ReadRef(Asic(), Counter(ofFirst)); };
    return {read(reg::CANframeCnt1), read(reg::CANovrldCnt1), read(reg::CANerrCnt1)};
}

// Takes a new reading every 335 ms, or sooner when the hardware reports its counters as done, and
// returns the last one in between. Calling it often is therefore cheap and gives steady figures.
tCanLoad cHoskarCanDecode::ReadBusLoad() {
    using namespace std::chrono_literals;
    using namespace reg::can;
    const auto read = [this](reg::Asic ofFirst) { return Hoskar().ReadRef(Asic(), Counter(ofFirst)); };
    const bool full = read(reg::CANldCntrDone1) != 0;
    const tClock::time_point now = tClock::now();
    // The first ones count until there are others.
    if (!full && now - mLoadTaken < 335ms)
        return mTotal > 0 ? tCanLoad{mTotal, mIdle} : tCanLoad{read(reg::CANldTotal1), read(reg::CANldIdle1)};
    // Counting stops before the two counters are read, so that total and idle belong to the same
    // span. They are then reset while stopped, and the last write ends the reset and starts them
    // together.
    const std::uint32_t control = Read(canControl) & ~(resetsLoad | countsLoad);
    Write(canControl, control);
    mTotal = read(reg::CANldTotal1);
    mIdle = read(reg::CANldIdle1);
    Write(canControl, control | resetsLoad);
    Write(canControl, control | countsLoad);
    mLoadTaken = now;
    return {mTotal, mIdle};
}

std::string cHoskarCanDecode::Summary() const {
    // The place in the list is the code of the trigger field, so the unused codes need an entry as
    // well.
    constexpr const char* types[] = {"Start of frame",
                                     "Data (content)",
                                     "All errors",
                                     "All ack errors",
                                     "Unknown condition",
                                     "Overload frame start",
                                     "Active error frame",
                                     "CRC error",
                                     "Sample clock",
                                     "Stuff bit",
                                     "Stuff error",
                                     "Data qualified ack error",
                                     "Unused",
                                     "Unused",
                                     "Unused",
                                     "Unused"};
    const std::uint32_t control = Read(canControl);
    const auto yes = [control](std::uint32_t bit) { return control & bit ? "Yes" : "No"; };
    cStatusLines lines;
    lines.Add("%s", control & reg::can::disabled ? "Disabled" : "Running");
    lines.Add("Inverted Signal      : %s", yes(reg::can::inverted));
    lines.Add("Resync On Neg Trans  : %s", yes(canResyncs));
    lines.Add("Resync On Pos Trans  : %s", yes(1 << 4));
    lines.Add("Probed Bus           : %s", control & canOnTx ? "Tx" : "Rx, Diff, CAN-H or CAN-L");
    lines.Add("Event Counters Reset : %s", yes(reg::can::resetsEvents));
    lines.Add("Event Counters Run   : %s", yes(reg::can::countsEvents));
    lines.Add("Load Counters Reset  : %s", yes(reg::can::resetsLoad));
    lines.Add("Load Counters Run    : %s", yes(reg::can::countsLoad));
    lines.Add("Triggers At          : %s", control & canTriggersAtOnce ? "trigger point" : "end of frame");
    lines.Add("Trigger Type         : %s", types[static_cast<int>(reg::can::trigger.Of(control))]);
    lines.Add("Trigger Bit          : %u", Read(canBits));
    return lines.Text();
}

}  // namespace orvista
