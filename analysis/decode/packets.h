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

enum class ePacketType : std::uint8_t {
#define PACKET(name, number, ...) name = number,
#include "analysis/decode/packet_kinds.inc"
#undef PACKET
};

struct tPacket {
    ePacketType type = ePacketType::unknown;
    eBusBase base = eBusBase::hex;  // in which its value is shown
    bool isPoint = false;           // stands at its column; others end there
    std::uint16_t column = 0;       // of the screen
    std::uint16_t firstColumn = 0;  // of an item that opens a frame; 0: it begins where the last one ends
    std::uint16_t bits = 0;         // SPI, UART and I2S: of the item; ARINC 429: 19 or 21 of data
    std::uint32_t value = 0;
    std::int32_t sample = 0;  // of the record, counted from the trigger
    std::int32_t length = 0;  // in samples, where it opens a frame without a start
    double time = 0;          // seconds from the trigger
    double duration = 0;      // and its length in seconds
};
using tPacketList = std::vector<tPacket>;

// What the screen shows of a bus. Of SPI the first line is MOSI, of UART Rx; others have one line.
struct tDecodedBus {
    eSerialDecodeMode protocol = eSerialDecodeMode::off;
    std::array<tPacketList, 2> lines;
    bool isInRecord = true;  // false: the decoder was off when it was acquired, or set up for other words
};

// The last pass's packets of a bus, counted from 0. They stay as they are while somebody reads them; the next pass
// brings others. Never null.
std::shared_ptr<const tDecodedBus> GetDecodedBus(int bus);

}  // namespace orvista
