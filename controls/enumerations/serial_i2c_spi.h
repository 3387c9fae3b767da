/*
 * Gives the I2C trigger conditions, and the settings for address width, SPI framing and SPI data
 * line, their menu texts and short names. An array beside each enumeration holds its rows, and an
 * overload of Conditions or Values hands that array out. The argument of such a call picks the
 * overload by its type alone; its value is not read. The arrays have static storage, so a table
 * made from one can outlive the call.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

namespace orvista {

// clang-format off
enum class SerialI2CTrigType { start, stop, read7, notRead7, write7, notWrite7, noAck, restart, read10, notRead10,
    write10, notWrite10, eeprom, addressNoAck, read7TwoData, write7TwoData };
namespace conditions {
// Rows stand in menu order, which is not the enumerators' order: noAck has the value 6 but is the
// third row. So a row must be found by its value and not by index. A condition used for triggers
// alone says trigger, one that searches share says both. Rows that end after the names, such as
// notRead7, leave use and operands to the defaults of tBusCondition.
inline constexpr tBusCondition ofI2c[] = {
    {{SerialI2CTrigType::start, "Start", "start"}, trigger},
    {{SerialI2CTrigType::stop, "Stop", "stop"}, trigger},
    {{SerialI2CTrigType::noAck, "No Ack", "noAck"}, both},
    {{SerialI2CTrigType::addressNoAck, "Addr no Ack", "addrNoAck"}, both, {address}},
    {{SerialI2CTrigType::restart, "Restart", "restart"}, both},
    {{SerialI2CTrigType::eeprom, "EEPROM", "eeprom"}, both, {data, qualifier}},
    {{SerialI2CTrigType::read7, "Read 7", "read7"}, both, {address, data}},
    {{SerialI2CTrigType::write7, "Write 7", "write7"}, both, {address, data}},
    {{SerialI2CTrigType::read7TwoData, "Read 7,2", "read7-2"}, both, {address, data, secondByte}},
    {{SerialI2CTrigType::write7TwoData, "Write 7,2", "write7-2"}, both, {address, data, secondByte}},
    {{SerialI2CTrigType::notRead7, "~Read 7", "notRead7"}},
    {{SerialI2CTrigType::notWrite7, "~Write 7", "notWrite7"}},
    {{SerialI2CTrigType::read10, "Read 10", "read10"}},
    {{SerialI2CTrigType::write10, "Write 10", "write10"}, trigger, {address, tenBits, data}},
    {{SerialI2CTrigType::notRead10, "~Read 10", "notRead10"}},
    {{SerialI2CTrigType::notWrite10, "~Write 10", "notWrite10"}},
};
}  // namespace conditions
constexpr tBusConditions Conditions(SerialI2CTrigType) {
    return conditions::ofI2c;
}

enum class eAddrModeSelect { bits7, bits8 };
inline constexpr tEnumEntry addrModeValues[] = {
    {eAddrModeSelect::bits7, "7BIT", "addr7Bit", "BIT7"},
    {eAddrModeSelect::bits8, "8BIT", "addr8Bit", "BIT8"},
};
constexpr tEnumTable Values(eAddrModeSelect) {
    return addrModeValues;
}

enum class SpiFrameType { notChipSelect, chipSelect, latch, timeout };
// Here the rows do follow the enumerators, from 0 for notChipSelect to 3 for timeout.
inline constexpr tEnumEntry spiFrameValues[] = {
    {SpiFrameType::notChipSelect, "~CS", "notCs"},
    {SpiFrameType::chipSelect, "CS", "cs"},
    {SpiFrameType::latch, "Latch", "latch"},
    {SpiFrameType::timeout, "Timeout", "timeout"},
};
constexpr tEnumTable Values(SpiFrameType) {
    return spiFrameValues;
}

enum class eSpiTrigOrSearchType { mosi, miso };
inline constexpr tEnumEntry spiTriggerValues[] = {
    {eSpiTrigOrSearchType::mosi, "MOSI Data", "mosi"},
    {eSpiTrigOrSearchType::miso, "MISO Data", "miso"},
};
constexpr tEnumTable Values(eSpiTrigOrSearchType) {
    return spiTriggerValues;
}
// clang-format on

}  // namespace orvista
