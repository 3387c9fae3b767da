/*
 * Turns a decoded packet into readable text and looks up what is fixed for its type. The rows of
 * packet_kinds.inc become a constant table, and a second table leads from a type's number to its
 * row. KindOf goes through both; GetPacketText then takes the row's text, either a printf format
 * for the value or a function that chooses by the packet's base, bits or type and the form asked
 * for.
 */
#include "analysis/decode/packet_kinds.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string_view>

#include "runtime/character_names.h"
#include "runtime/number_text.h"

namespace orvista {
namespace {

template <class... Values>
std::string Format(const char* format, Values... values) {
    // Room for 39 characters and the closing null; snprintf cuts off what is longer.
    std::array<char, 40> text;
    std::snprintf(text.data(), text.size(), format, values...);
    return text.data();
}

std::string DataText(const tPacket& packet, eFieldText) {
    const std::uint32_t byte = packet.value & 0xFF;
    // A ninth bit goes in front of the name: 0x141 with 9 bits gives "1" and the name of 0x41.
    // Bytes from 128 on have no name here and end up as hex.
    if (packet.base == eBusBase::ascii && packet.bits >= 7 && packet.bits <= 9 && byte < 128) {
        const std::string name = CharacterName(static_cast<int>(byte));
        return packet.bits == 9 ? (packet.value & 0x100 ? "1" : "0") + name : name;
    }
    if (packet.base == eBusBase::binary && packet.bits > 0) return FormatBinary(packet.value, packet.bits);
    return FormatHex(packet.bits, packet.value);
}

std::string ByteText(const tPacket& packet, eFieldText) {
    return Format("%02X", packet.value & 0xFF);
}

std::string TwoBitsText(const tPacket& packet, eFieldText) {
    return FormatBinary(packet.value, 2);
}

std::string LengthText(const tPacket& packet, eFieldText form) {
    const bool isShort = packet.value <= 9;
    if (form == eFieldText::compact) return Format(isShort ? "%u" : "%02u", packet.value);
    const char* kind = packet.type == ePacketType::canRemoteLength ? " RMT" : "";
    return Format(isShort ? "%s DLC=%u" : "%s DLC=%02u Dec", kind, packet.value);
}

std::string SampleText(const tPacket& packet, eFieldText form) {
    const std::string channel = form == eFieldText::compact ? "" : packet.type == ePacketType::i2sRight ? "R: " : "L: ";
    if (packet.base == eBusBase::decimal) return channel + Format("%+d", static_cast<std::int32_t>(packet.value));
    return packet.base == eBusBase::hex ? channel + FormatHex(packet.bits, packet.value) : std::string();
}

std::string IndicatorText(const tPacket& packet, eFieldText form) {
    // Bit 0 adds SUP, bit 1 SYNC, and a clear bit 2 NULL: 3 gives "SUP, SYNC, NULL", 5 gives
    // "SUP".
    constexpr std::string_view texts[] = {"NULL", "SUP, NULL", "SYNC, NULL", "SUP, SYNC, NULL",
                                          "NORM", "SUP",       "SYNC",       "SUP, SYNC"};
    return form == eFieldText::compact ? Format("%u", packet.value) : std::string(texts[packet.value & 7]);
}

std::string CommandText(const tPacket& packet, eFieldText) {
    // The upper five of 16 bits, then the lower eleven: 0x0C21 gives address 1 and rest 0x421.
    const std::uint32_t address = packet.value >> 11 & 31, rest = packet.value & 0x7FF;
    if (packet.base == eBusBase::hex) return Format("%02X C/S: %03X", address, rest);
    return packet.base == eBusBase::binary ? FormatBinary(address, 5) + " C/S: " + FormatBinary(rest, 11) : "";
}

std::string M1553DataText(const tPacket& packet, eFieldText form) {
    const std::string sign = form == eFieldText::full ? "D: " : "";
    if (packet.base == eBusBase::hex) return sign + Format("%04X", packet.value);
    return packet.base == eBusBase::binary ? sign + FormatBinary(packet.value & 0xFFFF, 16) : "";
}

std::string A429DataText(const tPacket& packet, eFieldText) {
    if (packet.base == eBusBase::binary) return FormatBinary(packet.value, packet.bits);
    // 19 bits fill five hex digits at most; 21 and 23 bits need six.
    return Format(packet.bits == 19 ? "%05X" : "%06X", packet.value);
}

constexpr tPacketKind kinds[] = {
#define PACKET(name, number, role, text, column, error, ...) \
    {ePacketType::name, ePacketRole::role, text, column, ePacketError::error, {__VA_ARGS__}},
#include "analysis/decode/packet_kinds.inc"
#undef PACKET
};

constexpr auto places = [] {
    std::array<std::uint8_t, 256> found{};  // 0, unknown, for numbers that aren't used
    // The rows may stand in any order behind the first, which must remain the one for unknown
    // numbers.
    for (std::size_t i = 0; i < std::size(kinds); ++i)
        found[static_cast<std::size_t>(kinds[i].type)] = static_cast<std::uint8_t>(i);
    return found;
}();

}  // namespace

const tPacketKind& KindOf(ePacketType type) {
    // Needs no range check: the type is one byte wide, and places has an entry for each of its 256
    // values.
    return kinds[places[static_cast<std::size_t>(type)]];
}

std::string GetPacketText(const tPacket& packet, eFieldText form) {
    const tPacketKind::tText& text = KindOf(packet.type).text;
    if (text.make) return text.make(packet, form);
    std::string made = Format(text.format, packet.value);
    // A bar in the format parts the value from what only the full form shows: "1F|x" would become
    // "1F" when compact and "1Fx" in full.
    if (const std::size_t end = made.find('|'); end != made.npos)
        form == eFieldText::compact ? made.erase(end) : made.erase(end, 1);
    return made;
}

}  // namespace orvista
