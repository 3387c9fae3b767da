#pragma once

// What the decoders of the serial buses have found: a packet for each start, field, data item, error and stop, in the
// order of time. Rows on the screen, the list of packets, files and remote answers are made from these.

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "controls/enumerations/bus_base.h"
#include "controls/enumerations/serial_bus.h"

namespace orvista {

// Files and remote answers have the numbers.
enum class ePacketType : std::uint8_t {
    unknown = 0,        // couldn't be read
    opensInside = 1,    // the record begins within a frame; its value is the protocol's number
    opensOutside = 2,   // between two of them
    closesInside = 3,   // the same for its end
    closesOutside = 4,  //
    aliased = 5,        // more items than the record has room for
    start = 6,
    stop = 7,

    i2cRead = 9,  // an address. Acknowledged, and the next one not
    i2cReadNoAck = 10,
    i2cWrite = 12,
    i2cWriteNoAck = 13,
    i2cRestartRead = 15,  // the same after a repeated start
    i2cRestartReadNoAck = 16,
    i2cRestartWrite = 18,
    i2cRestartWriteNoAck = 19,
    data = 20,  // SPI, CAN, LIN and UART
    i2cData = 21,
    i2cDataNoAck = 22,

    canId = 23,
    canExtendedId = 24,
    canLength = 25,
    canRemoteLength = 26,  // of a remote frame
    canCrc = 27,
    canCrcError = 28,
    syncError = 29,  // LIN and MIL-STD-1553
    linFrameTooLong = 30,
    linHeaderTooLong = 31,
    linWakeUp = 32,
    parityError = 33,  // a LIN identifier or a UART character, with its value
    linChecksumError = 34,
    linChecksum = 35,
    linWake = 36,
    linId = 37,
    canError = 38,
    formError = 39,  // CAN and FlexRay
    canOverload = 40,

    flexIndicators = 41,  // bit 0 startup, 1 sync, 2 not a null frame
    flexId = 42,
    flexLength = 43,
    flexHeaderCrc = 44,
    flexCycle = 45,
    flexData = 46,  // the value's low byte
    flexCrc = 47,
    flexHeaderCrcError = 52,
    flexCrcError = 53,

    idle = 72,
    uartEqual = 73,     // the character that was to be marked
    uartNotEqual = 74,  // with nine bits: another one
    i2sRight = 75,
    i2sLeft = 76,

    manchesterError = 77,
    m1553Command = 78,  // or status
    m1553CommandParityError = 79,
    m1553Data = 80,
    m1553DataParityError = 81,
    i2sError = 82,

    a429Label = 83,
    a429Sdi = 84,
    a429Data = 85,
    a429ParityError = 86,
    a429Ssm = 87,
    a429WordError = 88,
    a429GapError = 89,
};

struct tPacket {
    ePacketType type = ePacketType::unknown;
    eBusBase base = eBusBase::hex;  // in which its value is shown
    bool isPoint = false;           // stands at its column; others end there
    std::uint16_t column = 0;       // of the screen
    std::uint16_t firstColumn =
        0;                   // of an item that opens a frame without a start; 0: it begins where the last one ends
    std::uint16_t bits = 0;  // SPI, UART and I2S: of the item; ARINC 429: 19 or 21 of data
    std::uint32_t value = 0;
    std::int32_t sample = 0;  // of the record, counted from the trigger
    std::int32_t length = 0;  // in samples, where it has a first column
    double time = 0;          // seconds from the trigger, for the list
};
using tPacketList = std::vector<tPacket>;

// What the screen shows of a bus. Of SPI the first line is MOSI, of UART Rx; others have one line.
struct tDecodedBus {
    eSerialDecodeMode protocol = eSerialDecodeMode::off;
    std::array<tPacketList, 2> lines;
};

// The last pass's packets of a bus, counted from 0. They stay as they are while somebody reads them; the next pass
// brings others. Never null.
std::shared_ptr<const tDecodedBus> GetDecodedBus(int bus);

}  // namespace orvista
