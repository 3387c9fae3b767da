/*
 * Feeds hand-made decoder words to the protocol readers and compares the packets they yield,
 * written as one line of text, with the frames the words stand for. Decode makes a reader for a
 * protocol and line, shows it the first word through Begin, then reads all the words in order and
 * joins the packets' texts: < and > for start and stop, brackets for the rest, and .. where the
 * record opens or closes inside a frame. A table of cases drives it, with optional changes to the
 * bus setup. A second table leaves the readers out and checks GetPacketText on packets filled in
 * by hand.
 */
#include <doctest/doctest.h>

#include "analysis/decode/packet_kinds.h"
#include "analysis/decode/packet_reader.h"

using namespace orvista;

namespace {

// All packets of a line as their texts, those that are nothing but a mark in brackets.
std::string Decode(eSerialDecodeMode protocol, const std::vector<std::uint32_t>& words,
                   void (*adjust)(tBusDecodeSetup&) = nullptr, int line = 0, eFieldText form = eFieldText::full) {
    tBusDecodeSetup setup;
    setup.protocol = protocol;
    if (adjust) adjust(setup);
    const auto reader = cProtocolReaders::Find(protocol)->make(setup, {line, 1e-6});
    // Begin sees the first word before any is read, which is how a record that opens in mid-frame
    // gets its leading dots: 0x8AA for I2C does, 0x400 does not. The loop below reads the same
    // word again as data. The list must not be empty, since front() of an empty vector is
    // undefined.
    reader->Begin(words.front());
    std::string text = reader->IsInFrame() ? ".. " : "";
    tPacketList packets;
    std::int32_t sample = 0;
    // The words lie ten samples apart, the first at sample 10. A word need not add a packet of its
    // own: 0x3629 and 0x363C together give the one packet [A7C].
    for (const std::uint32_t word : words) reader->Read({sample += 10, word}, packets);
    for (const tPacket& packet : packets) {
        using enum ePacketType;
        // The blank after a stop separates frames, so an expected string whose last packet is a
        // stop ends with a blank too.
        if (packet.type == start)
            text += "<";
        else if (packet.type == stop)
            text += "> ";
        else
            text += "[" + GetPacketText(packet, form) + (packet.isPoint ? "!]" : "]");
    }
    return text + (reader->IsInFrame() ? " .." : "");
}

}  // namespace

TEST_CASE("The words of each protocol's decoder become the frames that were sent") {
    using enum eSerialDecodeMode;
    struct {
        const char* what;
        eSerialDecodeMode protocol;
        // Values can be spread over words. With twelve-bit SPI, 0x29 and 0x3C hold six bits each,
        // and 0x29 << 6 | 0x3C is 0xA7C. The CAN checksum has eight bits in one word and seven in
        // the next: 0x5B << 7 | 0x2A is 0x2DAA. In FlexRay, the 5 beside 0xDE holds the top three
        // bits of the following byte: 5 << 5 | 0x0D is 0xAD.
        std::vector<std::uint32_t> words;
        // The same words can read differently under another setup. The ARINC 429 data 0x6ABCD with
        // SDI 2 becomes 0x6ABCD << 2 | 2, or 1AAF36, once the SDI belongs to the data, and 7AAF36
        // when SSM 3 is put on top as 3 << 21. The label is octal: 0x4D is 115.
        const char* packets;
        // Null keeps the default setup. As a plain function pointer it takes only lambdas without
        // captures.
        void (*adjust)(tBusDecodeSetup&) = nullptr;
        int line = 0;
    } const cases[] = {
        {"write, then read after a repeated start",
         i2c,
         {0x400, 0x100, 0x2850, 0x801, 0x1A50, 0x812, 0x0FF, 0x400},
         "<[50Wa][01a][50Ra][12a][FF~a]> "},
        {"an address of eight bits that nobody acknowledges",
         i2c,
         {0x400, 0x100, 0x1050, 0x400},
         "<[A1R~a]> ",
         [](tBusDecodeSetup& bus) { bus.i2cAddress = eAddrModeSelect::bits8; }},
        {"a record that begins and ends within frames", i2c, {0x8AA, 0x400, 0x100, 0x2822}, ".. [AAa]> <[22Wa] .."},
        {"more than the record has room for", i2c, {0x400, 0x100, 0x10000, 0x400}, "<[ALIASED]> "},
        {"bytes", spi, {0x2000, 0x38A5, 0x3801, 0x1000}, "<[A5][01]> "},
        {"twelve bits come in two parts, and one word is cut",
         spi,
         {0x2000, 0x3629, 0x363C, 0x360F, 0x1000},
         "<[A7C][0F]> ",
         [](tBusDecodeSetup& bus) { bus.spiWordSize = 12; }},
        {"the lowest bit first: the top bits count",
         spi,
         {0x2000, 0x3680, 0x1000},
         "<[20]> ",
         [](tBusDecodeSetup& bus) { bus.spiWordSize = 6, bus.spiBitOrder = eBitOrder::lsbFirst; }},
        {"data",
         can,
         {0x0800, 0x2800 | 0x123, 0x4002, 0x50DE, 0x50AD, 0x6000 | 0x5B, 0x6800 | 0x2A << 1 | 1, 0x1800},
         "<[123][ DLC=2][DE][AD][2DAA]> "},
        {"a remote frame with 29 bits, and a wrong checksum",
         can,
         {0x0800, 0x2800 | 0x18DA00F1 >> 18, 0x3000 | (0x18DA00F1 >> 9 & 0x1FF), 0x3800 | (0x18DA00F1 & 0x1FF), 0x484C,
          0x7000 | 0x12, 0x7800 | 0x34 << 1 | 1, 0x8000, 0x8800},
         "<[18DA00F1][ RMT DLC=12 Dec][0934][ERR!]> "},
        {"a form error, and an overload frame",
         can,
         {0x0800, 0x0000, 0x8000, 0x8800, 0x1000, 0x1800},
         "<[?!][ERR!]> [OVLD!]> "},
        {"the rest of a frame", can, {0x3801, 0x4001, 0x5011, 0x1800}, ".. [ DLC=1][11]> "},
        {"data",
         lin,
         {0xB00, 0x861, 0x901, 0x902, 0xC9B},
         "<[21][01][02][9B]> ",
         [](tBusDecodeSetup& bus) { bus.linParity = false; }},
        {"with parity", lin, {0xB00, 0x861, 0x2000}, "<[61]> "},
        {"errors",
         lin,
         {0x400, 0xB00, 0x000, 0x561, 0x900, 0x612, 0x300, 0x200},
         "[WUP!]<[SYNC!][61][00][12]> [THM!][TFM!]"},
        {"Rx", uart, {0xA00020, 0xA00048, 0xA00084}, "<[48]> "},
        {"Tx", uart, {0x2000A0, 0x4800A0, 0x8400A0}, "<[48]> ", nullptr, 1},
        {"highest bit first, nine bits, the one that begins a frame",
         uart,
         {0x20, 0x4A, 0x81, 0x20, 0x42, 0x81},
         "<[1A]> <[0A]> ",
         [](tBusDecodeSetup& bus) {
             // With nine bits in ASCII, the ninth is written as a digit before the character: 1A
             // is an A with that bit set, 0A an A without it.
             bus.uartBitOrder = eBitOrder::msbFirst, bus.uartDataBits = 9, bus.uartBase = eBusBase::ascii;
         }},
        {"errors", uart, {0x20, 0x48, 0xE4, 0x20, 0x48, 0x60, 0x00, 0xC0}, "<[48]> <[UNKNOWN]> [IDLE][ALIASED]"},
        {"both channels, signed", i2s, {0x60FB, 0xC000, 0x2011, 0xA000}, ".. [L: -5]> [R: +17]> "},
        {"sixteen bits into twenty, and a clock too few",
         i2s,
         {0x2012, 0x2134, 0xA000, 0xE000},
         ".. [R: 12340]> [ERR!]",
         [](tBusDecodeSetup& bus) { bus.i2sTxWordSize = 16, bus.i2sRxWordSize = 20, bus.i2sBase = eBusBase::hex; }},
        {"a frame",
         flexRay,
         {0x1800, 0x2804, 0x3011, 0x3801, 0x4123, 0x4803, 0x50DE | 5 << 8, 0x580D, 0x78AB, 0x78CD, 0x79EF, 0x0800},
         "<[NORM][17][1][123][03][DE][AD][ABCDEF]> "},
        {"errors", flexRay, {0x1800, 0x1123, 0x0000, 0x7801, 0x7802, 0x7803, 0x0800}, "<[123][?!][010203]> "},
        {"command and data",
         m1553,
         {0x900, 0x708, 0x543, 0xA00, 0x812, 0x634, 0xB00},
         "<[01 C/S: 043]> <[D: 1234]> [IDLE]"},
        {"errors", m1553, {0x900, 0x708, 0x343, 0x100, 0xA00, 0x200}, "<[01 C/S: 043]> [SYNC!]<[MANCH]> "},
        {"all fields", a429, {0x4D, 0x802, 0x10CD, 0x1800 | 0x6AB, 0x2003}, "[115][10][6ABCD][11]> "},
        {"SDI belongs to the data, and parity is wrong",
         a429,
         {0x4D, 0x802, 0x10CD, 0x1800 | 0x6AB, 0x2803},
         "[115][1AAF36][11][PARITY]",
         [](tBusDecodeSetup& bus) { bus.a429Format = eA429Format::labelDataSsm; }},
        {"label and data, then errors",
         a429,
         {0x4D, 0x802, 0x10CD, 0x1800 | 0x6AB, 0x2003, 0x4D, 0x3000, 0x3800},
         "[115][7AAF36]> [115][WORD][GAP!]",
         [](tBusDecodeSetup& bus) { bus.a429Format = eA429Format::labelData; }},
    };
    for (const auto& one : cases) {
        // Titles such as "data" and "errors" occur under several protocols, so a failure needs the
        // protocol's name as well.
        CAPTURE(GetProtocolShortName(one.protocol));
        CAPTURE(one.what);
        CHECK(Decode(one.protocol, one.words, one.adjust, one.line) == one.packets);
    }
}

TEST_CASE("A packet's text follows the number base") {
    using enum ePacketType;
    struct {
        // The value is split or replaced according to type and base. The 1553 command 0x0843 falls
        // into its top five bits, 00001, and the other eleven, 00001000011. In ASCII, 0x0D has a
        // name, while 0xC1 is beyond the seven-bit characters and stays hexadecimal.
        tPacket packet;
        const char* full;
        // The compact form drops labels, as when "R: -5" becomes "-5", and gives the FlexRay
        // indicators as their number instead of a name.
        const char* compact;
    } const cases[] = {
        {{.type = data, .base = eBusBase::ascii, .bits = 8, .value = 0x41}, "A", "A"},
        {{.type = data, .base = eBusBase::ascii, .bits = 8, .value = 0x0D}, "CR", "CR"},
        {{.type = data, .base = eBusBase::ascii, .bits = 8, .value = 0xC1}, "C1", "C1"},
        {{.type = data, .base = eBusBase::ascii, .bits = 9, .value = 0x141}, "1A", "1A"},
        {{.type = data, .base = eBusBase::binary, .bits = 5, .value = 0x13}, "10011", "10011"},
        {{.type = canLength, .value = 12}, " DLC=12 Dec", "12"},
        {{.type = m1553Command, .base = eBusBase::binary, .value = 0x0843},
         "00001 C/S: 00001000011",
         "00001 C/S: 00001000011"},
        {{.type = i2sRight, .base = eBusBase::decimal, .bits = 16, .value = static_cast<std::uint32_t>(-5)},
         "R: -5",
         "-5"},
        {{.type = i2sRight, .base = eBusBase::binary, .bits = 16, .value = 5}, "", ""},
        {{.type = flexIndicators, .value = 6}, "SYNC", "6"},
    };
    for (const auto& [packet, full, compact] : cases) {
        CHECK(GetPacketText(packet) == full);
        CHECK(GetPacketText(packet, eFieldText::compact) == compact);
    }
}
