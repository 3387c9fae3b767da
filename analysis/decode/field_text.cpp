/*
 * Turns one decoded packet into a short text. The packet's type picks the form: a fixed word for
 * events and most errors, a number of fixed width for protocol fields, or a helper where the
 * number base or the compact form changes the text. Nothing is kept between calls, so the same
 * packet and form give the same text. The list splits some of these texts again, so their layout
 * matters beyond the screen.
 */
#include "analysis/decode/field_text.h"

#include <array>
#include <cstdio>
#include <string_view>

#include "analysis/decode/packet_reader.h"
#include "runtime/character_names.h"
#include "runtime/number_text.h"

namespace orvista {
namespace {

using enum ePacketType;

// The arguments go to snprintf unchecked, so their types must match the format. Text beyond 39
// characters is cut off.
template <class... Values>
std::string Format(const char* format, Values... values) {
    std::array<char, 40> text;
    std::snprintf(text.data(), text.size(), format, values...);
    return text.data();
}

// Characters have names only in ASCII with 7 to 9 bits and a low byte below 128; other values fall
// through to hex. With 9 bits the ninth one goes in front: 0x141 becomes "1" and the name of 0x41.
std::string DataText(const tPacket& packet) {
    const std::uint32_t byte = packet.value & 0xFF;
    if (packet.base == eBusBase::ascii && packet.bits >= 7 && packet.bits <= 9 && byte < 128) {
        const std::string name = CharacterName(static_cast<int>(byte));
        return packet.bits == 9 ? (packet.value & 0x100 ? "1" : "0") + name : name;
    }
    // With a width of 0 there are no binary digits to show, so hex takes over.
    if (packet.base == eBusBase::binary && packet.bits > 0) return formatBinary(packet.value, packet.bits);
    return formatHex(packet.bits, packet.value);
}

// Full form: 8 gives " DLC=8" and 12 gives " DLC=12 Dec", as only lengths above 9 could be
// mistaken for hex. The leading blank parts it from what stands before; a remote frame has " RMT"
// there.
std::string LengthText(const tPacket& packet, eFieldText form) {
    const bool isShort = packet.value <= 9;
    if (form == eFieldText::compact) return Format(isShort ? "%u" : "%02u", packet.value);
    const char* kind = packet.type == canRemoteLength ? " RMT" : "";
    return Format(isShort ? "%s DLC=%u" : "%s DLC=%02u Dec", kind, packet.value);
}

std::string SampleText(const tPacket& packet, eFieldText form) {
    const std::string channel = form == eFieldText::compact ? "" : packet.type == i2sRight ? "R: " : "L: ";
    // The value must already be sign-extended to 32 bits: 0xFFFFFFFE shows as -2.
    if (packet.base == eBusBase::decimal) return channel + Format("%+d", static_cast<std::int32_t>(packet.value));
    return packet.base == eBusBase::hex ? channel + formatHex(packet.bits, packet.value) : std::string();
}

// Bit 0 adds SUP and bit 1 SYNC; NULL appears while bit 2 is clear. So 5 gives "SUP" and 1 gives
// "SUP, NULL". The mask keeps the index inside the table.
std::string IndicatorText(std::uint32_t bits) {
    constexpr std::string_view texts[] = {"NULL", "SUP, NULL", "SYNC, NULL", "SUP, SYNC, NULL",
                                          "NORM", "SUP",       "SYNC",       "SUP, SYNC"};
    return std::string(texts[bits & 7]);
}

// The upper 5 of 16 bits are the address, the lower 11 the rest: 0x0C23 gives "01 C/S: 423" in
// hex. The list cuts this text at its first and last blank, so the address must stay in front and
// the rest at the end.
std::string CommandText(const tPacket& packet) {
    const std::uint32_t address = packet.value >> 11 & 31, rest = packet.value & 0x7FF;
    if (packet.base == eBusBase::hex) return Format("%02X C/S: %03X", address, rest);
    return packet.base == eBusBase::binary ? formatBinary(address, 5) + " C/S: " + formatBinary(rest, 11) : "";
}

std::string M1553DataText(const tPacket& packet, eFieldText form) {
    const std::string sign = form == eFieldText::full ? "D: " : "";
    if (packet.base == eBusBase::hex) return sign + Format("%04X", packet.value);
    // In other bases the whole text is empty, without the sign too.
    return packet.base == eBusBase::binary ? sign + formatBinary(packet.value & 0xFFFF, 16) : "";
}

}  // namespace

std::string getPacketText(const tPacket& packet, eFieldText form) {
    const std::uint32_t value = packet.value;
    // A byte with its marks, which the compact form leaves out.
    const auto marked = [&](const char* kind, const char* acknowledge) {
        // An I2C read of 0x50 with acknowledge gives "50Ra" in full and "50R" in compact form.
        return Format("%02X%s%s", value, kind, form == eFieldText::full ? acknowledge : "");
    };
    switch (packet.type) {
        case unknown:
            return "UNKNOWN";
        case opensInside:
            return "INIT IN";
        case opensOutside:
            return "INIT OUT";
        case closesInside:
            return "FINAL IN";
        case closesOutside:
            return "FINAL OUT";
        case aliased:
            return "ALIASED";
        case start:
            return "START";
        case stop:
            return "STOP";
        case idle:
            return "IDLE";
        // A restart has the same text as a first address.
        case i2cRead:
        case i2cRestartRead:
            return marked("R", "a");
        case i2cReadNoAck:
        case i2cRestartReadNoAck:
            return marked("R", "~a");
        case i2cWrite:
        case i2cRestartWrite:
            return marked("W", "a");
        case i2cWriteNoAck:
        case i2cRestartWriteNoAck:
            return marked("W", "~a");
        case i2cData:
            return marked("", "a");
        case i2cDataNoAck:
            return marked("", "~a");
        case data:
        case parityError:
        case uartEqual:
        case uartNotEqual:
            return DataText(packet);
        case canId:
        case flexHeaderCrc:
        case flexHeaderCrcError:
            return Format("%03X", value);
        case canExtendedId:
            return Format("%08X", value);
        case canLength:
        case canRemoteLength:
            return LengthText(packet, form);
        case canCrc:
        case canCrcError:
            return Format("%04X", value);
        case syncError:
            return "SYNC";
        case linFrameTooLong:
            return "TFM";
        case linHeaderTooLong:
            return "THM";
        case linWakeUp:
            return "WUP";
        case linChecksumError:
        case linChecksum:
        case linId:
            return Format("%02X", value);
        case linWake:
            return "WAKE";
        case canError:
        case i2sError:
            return "ERR";
        case formError:
            return "?";
        case canOverload:
            return "OVLD";
        case flexIndicators:
            // The compact form gives the bare number of the indicator bits instead of their names.
            return form == eFieldText::compact ? Format("%u", value) : IndicatorText(value);
        case flexId:
        case flexLength:
            return Format("%u", value);
        case flexCycle:
            return Format("%02u", value);
        case flexData:
            return Format("%02X", value & 0xFF);
        case flexCrc:
        case flexCrcError:
            return Format("%06X", value);
        case i2sRight:
        case i2sLeft:
            return SampleText(packet, form);
        case manchesterError:
            return "MANCH";
        case m1553Command:
        case m1553CommandParityError:
            return CommandText(packet);
        case m1553Data:
        case m1553DataParityError:
            return M1553DataText(packet, form);
        case a429Label:
            // Labels are customarily written in octal: 0xCB shows as 313.
            return Format("%03o", value);
        case a429Sdi:
        case a429Ssm:
            return formatBinary(value, 2);
        case a429Data:
            if (packet.base == eBusBase::binary) return formatBinary(value, packet.bits);
            // 19 bits fit into five hex digits; wider data gets six.
            return Format(packet.bits == 19 ? "%05X" : "%06X", value);
        case a429ParityError:
            return "PARITY";
        case a429WordError:
            return "WORD";
        case a429GapError:
            return "GAP";
    }
    // Types without a case above have no text.
    return {};
}

// A protocol that has no reader counts as off.
const char* getProtocolShortName(eSerialDecodeMode protocol) {
    const tProtocolReader* found = cProtocolReaders::Find(protocol);
    return found ? found->name : "OFF";
}

}  // namespace orvista
