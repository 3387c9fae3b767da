#pragma once

// A packet as a short text: the same on the screen, in the list and in remote answers.

#include <string>

#include "analysis/decode/packets.h"

namespace orvista {

enum class eFieldText {
    full,     // with signs for acknowledge, channel and kind
    compact,  // where a column's title tells these
};

// Empty when the packet's number base has no text for it.
std::string getPacketText(const tPacket& packet, eFieldText form = eFieldText::full);

const char* getProtocolShortName(eSerialDecodeMode protocol);

}  // namespace orvista
