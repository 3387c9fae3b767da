#pragma once

// What the kinds of packets are (packet_kinds.inc): for the screen, the list, files and remote answers.

#include <string>

#include "analysis/decode/packets.h"

namespace orvista {

enum class ePacketRole { plain, unread, address, extra, data, other, indicators, error };

// In the order in which a row of the list names them.
enum class ePacketError {
    crc,
    form,
    frame,
    rxParity,
    txParity,
    unknownRx,
    unknownTx,
    parity,
    checksum,
    sync,
    wup,
    thm,
    tfm,
    manchester,
    word,
    gap,
    samples,
    none,
};

enum class eFieldText {
    full,     // with signs for acknowledge, channel and kind
    compact,  // where a column's title tells these
};

struct tPacketKind {
    struct tText {
        constexpr tText(const char* valueFormat) : format(valueFormat) {}
        constexpr tText(std::string (*function)(const tPacket&, eFieldText)) : make(function) {}
        const char* format = nullptr;
        std::string (*make)(const tPacket&, eFieldText) = nullptr;
    };
    struct tNote {
        const char *column, *text;
    };

    ePacketType type;
    ePacketRole role;
    tText text;
    const char* column;  // "": none
    ePacketError error;
    tNote notes[2];  // null behind the last one
};
const tPacketKind& KindOf(ePacketType type);

// Empty when the packet's number base has no text for it.
std::string GetPacketText(const tPacket& packet, eFieldText form = eFieldText::full);

}  // namespace orvista
