#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class SerialI2CTrigType { start, stop, read7, notRead7, write7, notWrite7, noAck, restart, read10, notRead10,
    write10, notWrite10, eeprom, addressNoAck, read7TwoData, write7TwoData };
inline constexpr tEnumEntry i2cTriggerValues[] = {
    {SerialI2CTrigType::start, {9663, "Start"}, "start"},
    {SerialI2CTrigType::stop, {9664, "Stop"}, "stop"},
    {SerialI2CTrigType::noAck, {9665, "No Ack"}, "noAck"},
    {SerialI2CTrigType::addressNoAck, {9666, "Addr no Ack"}, "addrNoAck"},
    {SerialI2CTrigType::restart, {9667, "Restart"}, "restart"},
    {SerialI2CTrigType::eeprom, {9668, "EEPROM"}, "eeprom"},
    {SerialI2CTrigType::read7, {9669, "Read 7"}, "read7"},
    {SerialI2CTrigType::write7, {9670, "Write 7"}, "write7"},
    {SerialI2CTrigType::read7TwoData, {9671, "Read 7,2"}, "read7-2"},
    {SerialI2CTrigType::write7TwoData, {9672, "Write 7,2"}, "write7-2"},
    {SerialI2CTrigType::notRead7, {9673, "~Read 7"}, "notRead7"},
    {SerialI2CTrigType::notWrite7, {9674, "~Write 7"}, "notWrite7"},
    {SerialI2CTrigType::read10, {9675, "Read 10"}, "read10"},
    {SerialI2CTrigType::write10, {9676, "Write 10"}, "write10"},
    {SerialI2CTrigType::notRead10, {9677, "~Read 10"}, "notRead10"},
    {SerialI2CTrigType::notWrite10, {9678, "~Write 10"}, "notWrite10"},
};
constexpr tEnumTable Values(SerialI2CTrigType) {
    return i2cTriggerValues;
}

enum class eAddrModeSelect { bits7, bits8 };
inline constexpr tEnumEntry addrModeValues[] = {
    {eAddrModeSelect::bits7, {9679, "7BIT"}, "addr7Bit", "BIT7"},
    {eAddrModeSelect::bits8, {9680, "8BIT"}, "addr8Bit", "BIT8"},
};
constexpr tEnumTable Values(eAddrModeSelect) {
    return addrModeValues;
}

enum class SpiFrameType { notChipSelect, chipSelect, latch, timeout };
inline constexpr tEnumEntry spiFrameValues[] = {
    {SpiFrameType::notChipSelect, {9681, "~CS"}, "notCs"},
    {SpiFrameType::chipSelect, {9682, "CS"}, "cs"},
    {SpiFrameType::latch, {9683, "Latch"}, "latch"},
    {SpiFrameType::timeout, {9684, "Timeout"}, "timeout"},
};
constexpr tEnumTable Values(SpiFrameType) {
    return spiFrameValues;
}

enum class eSpiTrigOrSearchType { mosi, miso };
inline constexpr tEnumEntry spiTriggerValues[] = {
    {eSpiTrigOrSearchType::mosi, {9685, "MOSI Data"}, "mosi"},
    {eSpiTrigOrSearchType::miso, {9686, "MISO Data"}, "miso"},
};
constexpr tEnumTable Values(eSpiTrigOrSearchType) {
    return spiTriggerValues;
}
// clang-format on

}  // namespace orvista
