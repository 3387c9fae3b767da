/*
 * Names the serial buses and the protocols they can be decoded as. A bus has a value from 0 to 3,
 * one less than the number in its name, so it fits as an index into serialBusSlots places.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// Settings keep values for so many buses. The instrument has fewer: PlatformProfile().serialBuses.
constexpr int serialBusSlots = 4;

enum class eSerialBus { serial1, serial2, serial3, serial4 };
inline constexpr tEnumEntry serialBusValues[] = {
    {eSerialBus::serial1, "Serial 1", "serial1", nullptr, nullptr, "S1"},
    {eSerialBus::serial2, "Serial 2", "serial2", nullptr, nullptr, "S2"},
    {eSerialBus::serial3, "Serial 3", "serial3", nullptr, nullptr, "S3"},
    {eSerialBus::serial4, "Serial 4", "serial4", nullptr, nullptr, "S4"},
};
constexpr tEnumTable Values(eSerialBus) {
    return serialBusValues;
}

enum class eSerialDecodeMode { off, i2c, spi, can, lin, flexRay, uart, i2s, m1553, a429 };
// \xB2 is the superscript two of Latin-1. The I2C literal is split because a hex escape takes in
// all hex digits that follow, and C is one: unsplit, it would be read as \xB2C. The last string of
// the I2C and I2S rows spells the name in plain ASCII.
inline constexpr tEnumEntry serialDecodeModeValues[] = {
    {eSerialDecodeMode::off, text::off, "off"},
    {eSerialDecodeMode::i2c, "I\xB2" "C", "i2c", "IIC", nullptr, "I2C"},
    {eSerialDecodeMode::spi, "SPI", "spi"},
    {eSerialDecodeMode::can, "CAN", "can"},
    {eSerialDecodeMode::lin, "LIN", "lin"},
    {eSerialDecodeMode::flexRay, "FlexRay", "fray", "FLEXray"},
    {eSerialDecodeMode::uart, "UART/RS232", "uart", "UART", nullptr, "UART"},
    {eSerialDecodeMode::i2s, "I\xB2" "S", "i2s", "I2S", nullptr, "I2S"},
    {eSerialDecodeMode::m1553, "MIL-STD-1553", "mil1553", "M1553", nullptr, "MIL-1553"},
    {eSerialDecodeMode::a429, "ARINC 429", "arinc429", "A429"},
};
constexpr tEnumTable Values(eSerialDecodeMode) {
    return serialDecodeModeValues;
}
// clang-format on

}  // namespace orvista
