#include "settings/search/packet_conditions.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <optional>

#include "controls/rows_for.h"
#include "runtime/character_names.h"
#include "runtime/number_text.h"
#include "settings/search/search_controls.h"
#include "settings/search/searched_bus.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

using tTests = std::vector<tCellTest>;

// --- What a cell can be asked

tCellTest Is(const char* column, std::string text) {
    return {{column}, [text](const std::string& cell) { return cell == text; }};
}
tCellTest Begins(const char* column, std::string pattern) {
    return {{column}, [pattern](const std::string& cell) { return BeginsWith(cell, pattern); }};
}
tCellTest HasError(std::string word = "") {
    return {{"Errors"}, [word](const std::string& cell) { return !cell.empty() && cell.find(word) != cell.npos; }};
}
tCellTest IsFilled(const char* column) {
    return {{column}, [](const std::string& cell) { return !cell.empty(); }};
}

template <class... Values>
std::string Text(const char* format, Values... values) {
    std::array<char, 16> text{};
    std::snprintf(text.data(), text.size(), format, values...);
    return text.data();
}
std::string ByteOrAny(int value) {
    return value < 0 ? "XX" : Text("%02X", unsigned(value));
}

std::optional<long long> NumberIn(const std::string& cell, eBusBase base) {
    const int radix = base == eBusBase::binary ? 2 : base == eBusBase::decimal ? 10 : 16;
    const char* first = cell.data() + (cell.starts_with('+') ? 1 : 0);
    const char* const last = cell.data() + cell.size();
    long long number = 0;
    const auto [end, error] = std::from_chars(first, last, number, radix);
    if (error != std::errc() || end != last) return {};
    return number;
}
template <class Fits>
tCellTest Number(std::vector<const char*> columns, eBusBase base, Fits fits) {
    return {std::move(columns), [=](const std::string& cell) {
                const auto number = NumberIn(cell, base);
                return number && fits(*number);
            }};
}

bool Compares(QualifierType qualifier, long long value, long long wanted) {
    switch (qualifier) {
        case QualifierType::equal:
            return value == wanted;
        case QualifierType::notEqual:
            return value != wanted;
        case QualifierType::lessThan:
            return value < wanted;
        case QualifierType::greaterThan:
            return value > wanted;
    }
    return false;
}

// --- One row for each protocol

// "50W"; with eight bits "A0W".
tCellTest I2cAddress(int bus, int address, char direction) {
    const bool isWide = i2cDecodeAddrMode.Get(bus) == eAddrModeSelect::bits8;
    return {{"Address"}, [=](const std::string& cell) {
                if (cell.empty() || (direction && cell.back() != direction)) return false;
                const auto shown = NumberIn(cell.substr(0, cell.size() - 1), eBusBase::hex);
                return shown && (address < 0 || (isWide ? *shown / 2 : *shown) == address);
            }};
}

tTests I2c(int bus) {
    using enum SerialI2CTrigType;
    const SerialI2CTrigType mode = searchI2cMode;
    std::string bytes = searchI2cData < 0 && !Compares(mode, eCompared::secondByte) ? "" : ByteOrAny(searchI2cData);
    if (Compares(mode, eCompared::secondByte)) bytes += ByteOrAny(searchI2cData2);
    switch (mode) {
        case read7:
        case read7TwoData:
            return {I2cAddress(bus, searchI2cAddr, 'R'), Begins("Data", bytes)};
        case write7:
        case write7TwoData:
            return {I2cAddress(bus, searchI2cAddr, 'W'), Begins("Data", bytes)};
        case noAck:
            return {IsFilled("Missing Ack")};
        case addressNoAck:
            return {Is("Missing Ack", "Addr"), I2cAddress(bus, searchI2cAddr, 0)};
        case restart:
            return {IsFilled("Restart")};
        case eeprom: {
            // A memory answers at 50 to 57.
            const auto isMemory = [bus](const std::string& cell) {
                for (int address = 0x50; address < 0x58; ++address)
                    if (I2cAddress(bus, address, 'R').fits(cell)) return true;
                return false;
            };
            // Any of the bytes that were read.
            const auto holds = [wanted = searchI2cData.Get(),
                                qualifier = searchI2cDataQual.Get()](const std::string& cell) {
                for (std::size_t at = 0; at < cell.size(); at += 3) {
                    const auto byte = NumberIn(cell.substr(at, 2), eBusBase::hex);
                    if (byte && (wanted < 0 || Compares(qualifier, *byte, wanted))) return true;
                }
                return false;
            };
            return {{{"Address"}, isMemory}, {{"Data"}, holds}};
        }
        case start:
        case stop:
        case notRead7:
        case notWrite7:
        case read10:
        case notRead10:
        case write10:
        case notWrite10:
            break;
    }
    return {};
}

std::string BitsOf(const std::string& digits) {
    std::string bits;
    for (const char digit : digits)
        if (const auto value = NumberIn({digit}, eBusBase::hex)) bits += FormatBinary(std::uint32_t(*value), 4);
    return bits;
}

tTests Spi(int) {
    const int bits = 4 * DigitsOfSpiWord();
    const std::string pattern = searchSpiBitData.Get().substr(0, std::size_t(searchSpiWordCnt * bits));
    const char* const line = searchSpiMode == eSearchSpiMode::miso ? "MISO" : "MOSI";
    return {{{line}, [=](const std::string& cell) { return BeginsWith(BitsOf(cell), pattern); }}};
}

// So many bytes as digits. What is open at their end needn't be there.
std::string Bytes(const cStringCtrl& digits, int count) {
    const std::string bytes = digits.Get().substr(0, std::size_t(2 * count));
    return bytes.substr(0, bytes.find_last_not_of('X') + 1);
}

tTests Can(int) {
    using enum CanTrigger;
    const std::string lowestFirst = searchCanAddr.Get().substr(0, std::size_t(searchCanAddrLength.Get()));
    const std::string wanted(lowestFirst.rbegin(), lowestFirst.rend());
    const auto isWanted = [wanted](const std::string& cell) {
        return cell.size() == wanted.size() && BeginsWith(cell, wanted);
    };
    const tCellTest hasId{{"ID"}, isWanted};
    switch (searchCanMode) {
        case id:
            return {hasId};
        case dataFrame:
            return {hasId, Is("Type", "Data")};
        case remoteFrame:
            return {hasId, Is("Type", "RMT")};
        case idAndData:
            return {hasId, Is("Type", "Data"), Is("DLC", std::to_string(searchCanDataLength.Get())),
                    Begins("Data", Bytes(searchCanData, searchCanDataLength))};
        case error:
            return {HasError("Fr")};
        case overload:
            return {Is("Type", "OVLD")};
        case startOfFrame:
        case allErrors:
        case ackError:
            break;
    }
    return {HasError()};
}

tCellTest HasLinId(int bus) {
    const bool withParity = linParityState.Get(bus) == eState::on;
    const int wanted = searchLinFrameId;
    return Number({"ID"}, eBusBase::hex,
                  [=](long long shown) { return wanted < 0 || (withParity ? shown & 0x3F : shown) == wanted; });
}

tTests Lin(int bus) {
    using enum LinTrigger;
    switch (searchLinMode) {
        case id:
            return {HasLinId(bus)};
        case idAndData:
            return {HasLinId(bus), Begins("Data", Bytes(searchLinData, searchLinDataLength))};
        case error:
        case sync:
        case parityError:
        case checksumError:
            break;
    }
    return {HasError()};
}

tTests FlexRay(int) {
    using enum eSearchFrayMode;
    const tCellTest hasId =
        searchFrayFrameId == 0 ? IsFilled("FID") : Is("FID", std::to_string(searchFrayFrameId.Get()));
    const tCellTest isInCycle = searchFrayCycNum < 0 ? hasId : Is("CYC", Text("%02d", searchFrayCycNum.Get()));
    switch (searchFrayMode) {
        case frameId:
            return {hasId};
        case cycleNumber:
            return {hasId, isInCycle};
        case data:
            return {hasId, isInCycle, Begins("Data", Bytes(searchFrayData, searchFrayDataLength))};
        case headerCrc:
            return {IsFilled("HCRC Error")};
        case frameCrc:
            return {IsFilled("FCRC Error")};
        case allErrors:
            break;
    }
    return {HasError()};
}

// A character as it is shown: a ninth bit stands before it.
std::optional<int> CharacterIn(const std::string& cell, eBusBase base, int bits) {
    if (base == eBusBase::ascii) {
        const bool hasNinth = bits == 9 && cell.size() > 1;
        const int code = CharacterCalled(hasNinth ? cell.substr(1) : cell);
        if (code >= 0) return hasNinth && cell[0] == '1' ? code | 0x100 : code;
    }
    const auto number = NumberIn(cell, base == eBusBase::binary ? base : eBusBase::hex);
    return number ? std::optional(int(*number)) : std::nullopt;
}

tTests Uart(int bus) {
    using enum UartTrigger;
    const UartTrigger mode = searchUartMode;
    if (!Compares(mode, eCompared::data)) return {HasError(mode == parityError ? "Parity" : "")};
    const int ninth = mode == rxData1 || mode == txData1 ? 1 : mode == rxData0 || mode == txData0 ? 0 : -1;
    const char* const line = mode < txStart ? "Rx" : "Tx";
    const auto holds = [=, base = uartBase.Get(bus), bits = uartDataLength.Get(bus), wanted = searchUartData.Get(),
                        qualifier = searchUartDataQual.Get()](const std::string& cell) {
        const auto character = CharacterIn(cell, base, bits);
        return character && (ninth < 0 || *character >> 8 == ninth) && Compares(qualifier, *character & 0xFF, wanted);
    };
    return {{{line}, holds}};
}

tTests I2s(int bus) {
    using enum eI2sTrigger;
    const eI2sTrigger mode = searchI2sMode;
    if (mode == error) return {HasError()};
    const eBusBase base = i2sDecodeBase.Get(bus);
    const int bits = searchI2sTrigWordSize, wanted = BitStringToInt(searchI2sData, bits);
    const int lowest = searchI2sRangeMinDecimal, highest = searchI2sRangeMaxDecimal;
    std::vector<const char*> channels;
    if (searchI2sAudioChan != eI2sAudioChan::right) channels.push_back("Left Channel");
    if (searchI2sAudioChan != eI2sAudioChan::left) channels.push_back("Right Channel");
    return {Number(channels, base, [=](long long shown) {
        const long long full = 1LL << bits, value = base == eBusBase::hex && shown >= full / 2 ? shown - full : shown;
        const bool isInside = lowest <= value && value <= highest;
        switch (mode) {
            case equal:
                return value == wanted;
            case notEqual:
                return value != wanted;
            case lessThan:
                return value < wanted;
            case greaterThan:
                return value > wanted;
            case inRange:
                return isInside;
            case outOfRange:
            case increasing:
            case decreasing:
            case error:
                break;
        }
        return !isInside;
    })};
}

int ValueOf(const std::string& bits) {
    int value = 0;
    for (const char bit : bits) value = 2 * value + (bit == '1');
    return value;
}
// Of a part of a pattern whose lowest bit comes first.
int ValueOf(const cStringCtrl& lowestFirst, int first, int last) {
    const std::string bits = lowestFirst.Get().substr(std::size_t(first), std::size_t(last - first + 1));
    return ValueOf({bits.rbegin(), bits.rend()});
}
tCellTest Equals(const char* column, eBusBase base, int wanted) {
    return Number({column}, base, [wanted](long long value) { return value == wanted; });
}

tTests M1553(int bus) {
    using enum eM1553Trigger;
    const eBusBase base = m1553Base.Get(bus);
    const tCellTest isCommand = Is("Word Type", "Cmd/Status"), hasAddress = Equals("RTA", base, searchM1553Rta);
    switch (searchM1553Mode) {
        case dataStart:
            return {Is("Word Type", "Data")};
        case commandStart:
            return {isCommand};
        case rta:
            return {isCommand, hasAddress};
        case rtaAndBits:
            return {isCommand, hasAddress, Equals("Data", base, ValueOf(searchM1553Data.Get()))};
        case parityError:
            return {HasError("Parity")};
        case syncError:
            return {HasError("SYNC")};
        case dataStop:
        case commandStop:
        case manchesterError:
            break;
    }
    return {HasError("Manchester")};
}

tTests A429(int bus) {
    using enum eA429Trigger;
    const eA429Format format = a429Format.Get(bus);
    const tCellTest hasLabel =
        searchA429Label < 0 ? IsFilled("Label") : Is("Label", Text("%03o", unsigned(searchA429Label.Get())));
    switch (searchA429Mode) {
        case label:
            return {hasLabel};
        case labelAndBits: {
            const tBitRange bits = DataBitsOf(format);
            const cSet<eA429SelToDef> fields = FieldsOf(format);
            tTests tests{hasLabel, Equals("Data", a429Base.Get(bus), ValueOf(searchA429Data, bits.first, bits.last))};
            if (fields.IsMember(eA429SelToDef::sdi))
                tests.push_back(Equals("SDI", eBusBase::binary, ValueOf(searchA429Sdi, 0, 1)));
            if (fields.IsMember(eA429SelToDef::ssm))
                tests.push_back(Equals("SSM", eBusBase::binary, ValueOf(searchA429Ssm, 0, 1)));
            return tests;
        }
        case parityError:
            return {HasError("Parity")};
        case wordError:
            return {HasError("Word")};
        case gapError:
            return {HasError("Gap")};
        case wordOrGapError:
            return {{{"Errors"}, [](const std::string& cell) {
                         return cell.find("Word") != cell.npos || cell.find("Gap") != cell.npos;
                     }}};
        case wordStart:
        case wordStop:
        case labelRange:
        case allErrors:
        case allBits:
        case all0Bits:
        case all1Bits:
            break;
    }
    return {HasError()};
}

struct tPacketTests {
    tTests (*make)(int bus);
};
using cPacketTests = cRowsFor<eSerialDecodeMode, tPacketTests>;
const cPacketTests tests({{eSerialDecodeMode::i2c, {I2c}},
                          {eSerialDecodeMode::spi, {Spi}},
                          {eSerialDecodeMode::can, {Can}},
                          {eSerialDecodeMode::lin, {Lin}},
                          {eSerialDecodeMode::flexRay, {FlexRay}},
                          {eSerialDecodeMode::uart, {Uart}},
                          {eSerialDecodeMode::i2s, {I2s}},
                          {eSerialDecodeMode::m1553, {M1553}},
                          {eSerialDecodeMode::a429, {A429}}});

}  // namespace

tPacketSearch PacketsOn(int bus) {
    const tPacketTests* const ofProtocol = cPacketTests::Find(serialDecodeMode.Get(bus));
    return ofProtocol ? tPacketSearch{bus, ofProtocol->make(bus)} : tPacketSearch{};
}

}  // namespace orvista::ctrl
