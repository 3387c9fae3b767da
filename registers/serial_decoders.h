#pragma once

// The serial decoders: those of the ASIC for I2C, SPI and CAN, those of the FPGA for the other buses; their inputs,
// what they trigger on, and the words that they store. Each block's registers have their names and ids in the tables.

#include <array>
#include <concepts>
#include <cstdint>
#include <string_view>

#include "registers/bit_field.h"

namespace reg {

// A pattern that a decoder compares with the bits that it has received, or those bits. The newest one is the lowest;
// each word holds 32 of them, the first word the newest.
struct BitPattern {
    std::array<std::uint32_t, 4> value{}, enable{};

    template <std::same_as<bool> Bool>  // a text is none
    constexpr void Take(Bool bit, bool isCompared = true) {
        for (std::size_t i = value.size() - 1; i > 0; --i) {
            value[i] = value[i] << 1 | value[i - 1] >> 31;
            enable[i] = enable[i] << 1 | enable[i - 1] >> 31;
        }
        value[0] = value[0] << 1 | (bit ? 1u : 0);
        enable[0] = enable[0] << 1 | (isCompared ? 1u : 0);
    }
    constexpr void TakeHighestFirst(std::uint32_t bits, int count, bool isCompared = true) {
        while (count-- > 0) Take((bits >> count & 1) != 0 && isCompared, isCompared);
    }
    constexpr void TakeLowestFirst(std::uint32_t bits, int count, bool isCompared = true) {
        for (; count-- > 0; bits >>= 1) Take((bits & 1) != 0 && isCompared, isCompared);
    }
    // '1', '0', and anything else for a bit that doesn't matter.
    constexpr void Take(std::string_view text) {
        for (const char c : text) Take(c == '1', c == '1' || c == '0');
    }
    constexpr void TakeBackwards(std::string_view text) {
        for (std::size_t i = text.size(); i-- > 0;) Take(text.substr(i, 1));
    }

    constexpr bool Matches(const BitPattern& received) const {
        for (std::size_t i = 0; i < value.size(); ++i)
            if (((received.value[i] ^ value[i]) & enable[i]) != 0) return false;
        return true;
    }
};

// ---- Where the decoders get their signals from, and who may store and trigger

// serDecSrc1 to 9: three inputs a register, 5 bits each, in this order
enum class eDecoderInput {
    i2cClock = 0,  // and data; the second decoder's follow
    spiClock = 4,  // data and chip select; the other three decoders' follow
    can = 16,
    count = 27,
};
// What an input or output selector takes: 0 to 15 the digital inputs, set while the pin is BELOW its threshold; from 16
// on the comparators, above their level (firstComparator + ComparatorOf); the external input. On the second ASIC 0 to 7
// are the first one's serial outputs.
constexpr int decoderInputBits = 5, decoderInputsEach = 3, serialOutputBits = 6, serialOutputsEach = 2;
constexpr int serialOutputs = 8;  // serlOutputA to D; a bit in serlOutCntrl for each that is on

// serBusOutSelA and B: which decoder is on each of four buses
enum class eBusOutput : std::uint32_t { i2c1 = 0, can1 = 6, spi1 = 13, none = 17, fpgaBus1 = 28 };
constexpr Field<std::uint32_t> BusOutput(int bus) {  // in the register of two buses
    return {bus % 2 * 5, 5};
}

// logic_store_config: which buses are stored. One or two lanes that carry a bus each, or all four.
constexpr Field<> serialLanes{4, 2};  // 0: none, 3: lane b is bus b
constexpr Field<> busOfLane0{6, 2}, busOfLane1{8, 2};

// serialDecoderMain: a bit for each FPGA input line (the serial outputs of the last ASIC) that is turned over
constexpr std::uint32_t LineInverted(int line) {
    return 1u << (8 + line);
}
// serialDecoderBusSel: which FPGA decoder is on each of four buses
enum class eFpgaDecoder : std::uint32_t {
    uart1 = 0,
    i2s = 1,
    lin1 = 2,
    uart2 = 3,
    lin2 = 4,
    m1553First = 5,
    m1553Second = 6,
    flexRay1 = 7,
    flexRay2 = 8,
    a429First = 9,
    a429Second = 10,
};
constexpr Field<eFpgaDecoder> FpgaBusDecoder(int bus) {
    return {8 * bus, 4};
}
constexpr std::uint32_t FpgaBusReset(int bus) {
    return 1u << (8 * bus + 4);
}

// ---- Decoders of the ASIC

namespace i2c {  // serI2C1cntrl1
constexpr std::uint32_t disabled = 1, clockInverted = 1 << 2, dataInverted = 1 << 3;
enum class eTrigger : std::uint32_t { start, stop, restart, data, missingAck, eeprom };
enum class eCompare : std::uint32_t { equal, notEqual, less, greater };  // of the second data word
constexpr Field<eTrigger> trigger{4, 3};
constexpr Field<eCompare> compare{7, 2};
constexpr Field<> patternBits{10, 6};  // less 1
}  // namespace i2c

namespace spi {  // serSPI1cntrl1, then serSPI1cntrl2
constexpr std::uint32_t disabled = 1, clockFalls = 1 << 2, selectedLow = 1 << 3, dataInverted = 1 << 4,
                        oddWidth = 1 << 5;
constexpr Field<> wordBits{6, 4};  // half of them from 9 on
constexpr Field<> patternBits{6, 6};
constexpr std::uint32_t framedByPause = 1 << 12, lowestFirst = 1 << 13;
constexpr double pauseClock = 2e8;  // serSPI1timeout counts it, less 2
}  // namespace spi

namespace can {  // serCAN1cntrl1
constexpr std::uint32_t disabled = 1, inverted = 1 << 1, resetsEvents = 1 << 6, countsEvents = 1 << 7,
                        resetsLoad = 1 << 8, countsLoad = 1 << 9;
enum class eTrigger : std::uint32_t {
    start,
    data,
    allErrors,
    ackErrors,
    unknown,
    overload,
    errorFrame,
    crcError,
    sampleClock,
    stuffBit,
    stuffError,
    dataAckError,
};
constexpr Field<eTrigger> trigger{12, 4};
constexpr double clock = 2e8;
}  // namespace can

// ---- Decoders of the FPGA; they count a clock of 100 MHz

constexpr double fpgaDecoderClock = 1e8;

namespace uart {  // uartControl, then uartTrigControl
constexpr std::uint32_t highestFirst = 1, usesParity = 1 << 2, oddParity = 1 << 3, halfStep = 1 << 20,
                        disabled = 1 << 21;
constexpr Field<> firstPart{4, 3}, secondPart{8, 3};  // data bits of the two parts of a character
constexpr Field<> rxLine{12, 3}, txLine{16, 3};
enum class eTrigger : std::uint32_t { start, stop, parityError, data };
constexpr Field<> triggerValue{0, 8};
constexpr Field<eTrigger> trigger{8, 2};
constexpr Field<> triggerBits{12, 3};  // less 5
constexpr std::uint32_t afterIdle = 1 << 16, comparesBit9 = 1 << 17, bit9High = 1 << 18, triggersOnRx = 1 << 21;
// Whether the value is compared by size, and whether the answer is turned round: equal, different, below, at least.
constexpr std::uint32_t comparesSize = 1 << 19, turnsRound = 1 << 20;
}  // namespace uart

namespace lin {  // linControl
constexpr std::uint32_t checksumCoversId = 1 << 10, disabled = 1 << 11;
constexpr Field<> line{0, 3}, breakBits{4, 2};  // 11 and more
}  // namespace lin

namespace i2s {  // i2sControl, then i2sTrigControl
constexpr Field<> dataLine{0, 3}, clockLine{4, 3}, selectLine{8, 3};
constexpr Field<> sentBits{12, 6};      // less 1
constexpr Field<> receivedBits{20, 5};  // less 1; right-justified: how many of the sent bits come before them
constexpr std::uint32_t rightJustified = 1 << 28, oneClockLate = 1 << 29, disabled = 1 << 30;
enum class eChannel : std::uint32_t { right, left, either };
enum class eTrigger : std::uint32_t { equal, above, below, range };
constexpr Field<eChannel> channel{0, 2};
constexpr Field<eTrigger> trigger{4, 2};
constexpr Field<> triggerBits{8, 5};  // less 1
// Above and below: only after a sample on the other side. Equal and range: turned round.
constexpr std::uint32_t afterAbove = 1 << 16, afterBelow = 1 << 17, differs = 1 << 18;
// i2sTrigDataPH and i2sTrigDataEN: a pattern and its enable bits, the last bit lowest; for ranges, rising and falling
// samples the lower and the upper end.
}  // namespace i2s

// The two buses with three levels have a line that is high above the upper threshold, and one that is high above the
// lower one: both high is +, both low -, anything else rest.

namespace m1553 {  // mil1553
enum class eTrigger : std::uint32_t {
    commandStart,
    dataStart,
    commandStop,
    dataStop,
    parityError,
    syncError,
    manchester
};
constexpr Field<> highLine{0, 3}, lowLine{4, 3};
constexpr Field<eTrigger> trigger{8, 3};
constexpr std::uint32_t disabled = 1 << 24;
}  // namespace m1553

namespace a429 {  // a429cntrl
enum class eTrigger : std::uint32_t { start, stop, parityError, wordError, gapError, wordOrGapError, anyError };
constexpr Field<> highLine{0, 3}, lowLine{4, 3};
constexpr Field<eTrigger> trigger{8, 3};
constexpr std::uint32_t disabled = 1 << 12;
}  // namespace a429

namespace flexray {  // FlexD1, then FlexMisc
constexpr Field<> divider{0, 6}, line{16, 3};
constexpr std::uint32_t channelB = 1 << 20, disabled = 1 << 28;
enum class eError : std::uint32_t { header, frame, any };
constexpr Field<eError> error{0, 2};
constexpr std::uint32_t onlyInSlot = 1 << 4, triggersOnFrame = 1 << 8, secondDecoder = 1 << 12, onByteStart = 1 << 16;
}  // namespace flexray

// ---- The FPGA's pattern trigger, shared by its decoders and SPI

// trigControl: so many bits from a frame's start on have to come; then they are compared with trigDataPhA to C, of
// which A holds the newest.
constexpr Field<> triggerPatternBits{0, 8};
constexpr std::uint32_t patternOn = 1 << 8, patternReset = 1 << 9, patternIsRange = 1 << 16;
constexpr Field<> patternDecoder{12, 3};  // the first one of each kind, then the second
constexpr std::uint32_t patternLin = 0, pattern1553 = 2, patternFlexRay = 4, patternA429 = 6;

// LIN: the identifier from its lowest bit on. With data its two parity bits follow, and before each byte a place for a
// stop bit. `data` has 8 characters a byte, the highest bit first. An identifier of -1 is any.
constexpr int linIdBits = 6;
constexpr int LinPatternBits(int bytes) {
    return 8 + 9 * bytes;
}
constexpr BitPattern LinPattern(int id) {
    BitPattern pattern;
    pattern.TakeLowestFirst(static_cast<std::uint32_t>(id), linIdBits, id >= 0);
    return pattern;
}
constexpr BitPattern LinPattern(int id, std::string_view data) {
    BitPattern pattern = LinPattern(id);
    pattern.Take("XX");
    for (; data.size() >= 8; data.remove_prefix(8)) {
        pattern.Take("X");
        pattern.TakeBackwards(data.substr(0, 8));
    }
    return pattern;
}

// MIL-STD-1553: the terminal's address (-1: any), and the other eleven bits, the highest first.
constexpr BitPattern M1553Pattern(int terminal, std::string_view others = "") {
    BitPattern pattern;
    pattern.TakeHighestFirst(static_cast<std::uint32_t>(terminal), 5, terminal >= 0);
    pattern.Take(others);
    return pattern;
}

// ARINC 429: a label (-1: any), and the word without its parity: 23 characters from the highest bit (SSM) to the lowest
// (SDI). A range has its lower end in A and its upper end in B.
constexpr int a429LabelBits = 8, a429WordBits = 31;
constexpr BitPattern A429Pattern(int label, std::string_view others = "") {
    BitPattern pattern;
    pattern.TakeHighestFirst(static_cast<std::uint32_t>(label), a429LabelBits, label >= 0);
    pattern.TakeBackwards(others);
    return pattern;
}
constexpr BitPattern A429Range(int lowest, int highest) {
    BitPattern pattern;
    pattern.value = {static_cast<std::uint32_t>(lowest), static_cast<std::uint32_t>(highest)};
    pattern.enable = {0xFF, 0xFF};
    return pattern;
}

// FlexRay: the header of a frame as it is sent. Of the indicators bit 0 tells a startup frame, 1 a sync frame, 2 one
// that isn't a null frame. Identifier -1: any. The cycles base, base + repetition, ...; a repetition of 1: all.
constexpr int flexRayHeaderBits = 40;
constexpr std::uint32_t flexRayStartup = 1, flexRaySync = 2, flexRayNotNull = 4;
constexpr BitPattern FlexRayPattern(std::uint32_t indicators, std::uint32_t indicatorMask, int id, int cycleBase,
                                    int repetition) {
    BitPattern pattern;
    pattern.Take("XX");
    for (int bit = 2; bit >= 0; --bit)
        pattern.TakeHighestFirst(indicators >> bit & 1, 1, (indicatorMask >> bit & 1) != 0);
    pattern.TakeHighestFirst(static_cast<std::uint32_t>(id), 11, id >= 0);
    pattern.Take("XXXXXXX");
    pattern.Take("XXXXXXXXXXX");
    const auto compared = static_cast<std::uint32_t>(repetition - 1);
    for (int bit = 5; bit >= 0; --bit)
        pattern.TakeHighestFirst(static_cast<std::uint32_t>(cycleBase) >> bit & 1, 1, (compared >> bit & 1) != 0);
    return pattern;
}

// SPItrig; the pattern stands in A and B in the order of the wire.
namespace spitrig {
constexpr Field<> patternBits{0, 6};  // less 1
constexpr std::uint32_t clockFalls = 1 << 8, dataInverted = 1 << 9, selectedLow = 1 << 10, held = 1 << 16;
constexpr std::uint32_t framedByPause = 1 << 12;  // of timeoutN clocks, in place of a chip select
constexpr std::uint32_t onSecondData = 1 << 11;
constexpr int clockLine = 0, dataLine = 1, secondDataLine = 2, selectLine = 3;  // serial outputs of the last ASIC
}  // namespace spitrig

// ---- What the decoders store

// A transfer of a lane (memptr_read_config, memory_access.h) brings these, from the sample on that its address tells.
// The first one has their number in place of a word.
struct SerialEntry {
    std::int32_t sample;  // from the trigger on, in the time step of the digital store path
    std::uint32_t word;
};
constexpr std::uint32_t serialWordsLost = 1 << 16;  // two or more words in one time step have become this one
constexpr std::uint32_t mostSerialEntries = 1'000'000;

// Their words: what has come, above its value. Fields that are longer than a value come in parts.

namespace i2c {  // the low byte is an address or data
constexpr std::uint32_t started = 0x100, restarted = 0x200, atRest = 0x400, acknowledged = 0x800, reads = 0x1000,
                        writes = 0x2000, unreadable = 0xC000;  // restarted: an address behind a repeated start
}  // namespace i2c

namespace spi {  // words of more than eight bits come in two parts; bits that are sent lowest first stand at the top
enum class eWord : std::uint32_t { unreadable, closes, opens, bits };
constexpr Field<eWord> word{12, 3};
constexpr Field<> bitsInWord{8, 4};
}  // namespace spi

namespace can {
enum class eWord : std::uint32_t {
    wrongForm,
    startOfFrame,
    overload,
    endOfFrame,
    endOfError,
    idFirst,
    idSecond,  // nine bits more, as the third part
    idThird,
    length,
    extendedLength,
    byte,
    lastByte,
    crcFirst,
    crcSecond,  // seven bits and a 1
    wrongCrcFirst,
    wrongCrcSecond,
    errorFrame,
    endOfErrorFrame,
};
constexpr Field<eWord> word{11, 5};
constexpr std::uint32_t isRemote = 0x40;  // with a length
}  // namespace can

namespace lin {
enum class eWord : std::uint32_t {
    wrongSync,
    unreadable,
    frameTooLong,
    headerTooLong,
    wakeUp,
    idWithWrongParity,
    wrongChecksum,
    nothing,
    id,
    byte,
    lastByte,
    startOfFrame,
    checksum,
    wake,
    atRest = 32,
};
constexpr Field<eWord> word{8, 6};
}  // namespace lin

namespace uart {  // a half for each line, Rx in the low one; a character comes in two parts
enum class eWord : std::uint32_t {
    atRest,
    startBit,
    firstPart,
    noStopBit,
    secondPart,
    nothing,
    tooMany,
    secondWithWrongParity,
};
constexpr Field<eWord> word{5, 3};
constexpr Field<> part{0, 5};
constexpr int txHalf = 16;
}  // namespace uart

namespace i2s {  // samples come in parts of up to eight bits, the more significant ones first
enum class eWord : std::uint32_t {
    unreadable,
    rightPart,
    rightLastPart,
    leftPart,
    leftLastPart,
    rightComplete,
    leftComplete,
    wrongClocks,
};
constexpr Field<eWord> word{13, 3};
constexpr Field<> part{8, 2}, bitsInPart{10, 3};  // 0: eight
}  // namespace i2s

namespace m1553 {
enum class eWord : std::uint32_t {
    unreadable,
    wrongSync,
    wrongManchester,
    commandWithWrongParity,  // the low byte, as in the next ones
    dataWithWrongParity,
    commandLow,
    dataLow,
    commandHigh,
    dataHigh,
    commandSync,
    dataSync,
    atRest,
    noSync,
};
constexpr Field<eWord> word{8, 4};
}  // namespace m1553

namespace a429 {
enum class eWord : std::uint32_t {
    label,
    sdi,
    dataLow,
    dataHigh,  // the other 11 bits
    ssm,
    ssmWithWrongParity,
    wrongLength,
    wrongGap,
};
constexpr Field<eWord> word{11, 4};
}  // namespace a429

// Two bytes of payload come in two words: the first byte with the three highest bits of the second, then the other
// five.
namespace flexray {
enum class eWord : std::uint32_t {
    wrongForm,
    endOfFrame,
    wrongHeaderCrc,
    startOfFrame,
    indicators = 5,
    frameId,
    length,
    headerCrc,
    cycle,
    firstByte,
    secondByte,
    lastFirstByte,
    lastSecondByte,
    frameCrc = 15,  // a byte of three
};
constexpr Field<eWord> word{11, 4};
constexpr std::uint32_t crcIsRight = 0x100;  // with its last byte
}  // namespace flexray

}  // namespace reg
