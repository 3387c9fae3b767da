/*
 * Turns the written form of a bus frame into the levels of the bus's lines over time. EncodeFrame
 * makes a Text, which reads the characters from the front and throws on the first that doesn't
 * fit, and a Writer, which starts from the levels at rest and collects steps. The encoder for the
 * bus reads the frame first, ends the reading with Fault, and only then sends bits, adding
 * checksums, parity and stuff bits. A fault named behind '!' bends one chosen part of an otherwise
 * regular frame.
 */
#include "registers/bus_frames.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <optional>
#include <stdexcept>
#include <string>

namespace reg {

namespace {

// Durations are whole quarters of a bit, which lets I2C change its data in the middle of the
// clock's low half.
constexpr int bit = 4, half = 2;  // quarters

// KindOf uses the eBus value as an index, so a row in the wrong place gives another bus's name and
// rates without an error. The examples of the notation also end each message from Text::Refuse.
constexpr BusKind kinds[] = {
    {"i2c", {"scl", "sda"}, "50w:A5.01 50r:12 50w:01+50r:12 79w:23.A5 50w!adr 50w:01!nak", 100e3, 0, 3.3, false, 1},
    {"spi", {"clk", "mosi", "miso", "cs"}, "A5.01/FF.7E 06 /FF", 1e6, 0, 3.3, false, 1},
    {"can", {"line"}, "123:DE.AD 18DA00F1x:01 123:r4 123:01!crc (!stuff !form !ack !ovl)", 125e3, 0, 3.3, false, 3},
    {"lin", {"line"}, "21:01.02 21 wake 21:01!par (!sum !sync !late)", 19200, 0, 3.3, false, 1},
    {"uart", {"rx", "tx"}, "48.69 t48.69 48!par (!stop)", 19200, 0, 3.3, false, 0},
    {"i2s", {"sclk", "ws", "sdata"}, "-5/17 -5/17!bits", 1e6, 0, 3.3, false, 0},
    {"flexray", {"line"}, "17:3:DE.AD 17:3nsu:DE.AD wake 17:3:01.02!hcrc (!fcrc)", 10e6, -1, 1, true, 11},
    {"m1553", {"line"}, "c0843 d1234 c0843+d1234 d1234!par (!sync !man)", 1e6, -3, 3, true, 2},
    {"a429", {"line"}, "115:2:6ABCD:3 115:2:6ABCD:3!par (!bits !gap)", 100e3, -10, 10, true, 4},
};

// A frame's text, read from its start.
class Text {
public:
    // Cuts the fault off first, so the encoders see only the frame: "123:01!crc" leaves "123:01"
    // to read and "crc" as the fault. A '!' with nothing behind it is refused. The views point
    // into the caller's text, which has to outlive this object.
    Text(std::string_view text, const BusKind& kind) : mAll(text), mRest(text), mKind(kind) {
        const std::size_t mark = text.find('!');
        if (mark == std::string_view::npos) return;
        mFault = text.substr(mark + 1);
        mRest = text.substr(0, mark);
        if (mFault.empty()) Refuse();
    }

    [[noreturn]] void Refuse(const std::string& reason = "") const {
        throw std::invalid_argument("'" + std::string(mAll) + "' is no frame of " + mKind.name +
                                    (reason.empty() ? "" : ": " + reason) + ". Frames are " + mKind.frames);
    }

    // Steps over the character only when it is next, which makes it fit for optional marks; at the
    // end of the text it gives false.
    bool Takes(char c) {
        const bool is = !mRest.empty() && mRest.front() == c;
        if (is) mRest.remove_prefix(1);
        return is;
    }
    void Need(char c) {
        if (!Takes(c)) Refuse();
    }
    bool Is(std::string_view word) const { return mRest == word; }

    long Number(int base, long lowest, long highest) {
        long value = 0;
        // Reading stops at the first character that is no digit of the base and leaves it for the
        // next call: "50w" in hexadecimal gives 0x50 and leaves "w". No digits, or a number too
        // large for a long, counts as a fault.
        const auto [end, fault] = std::from_chars(mRest.data(), mRest.data() + mRest.size(), value, base);
        if (fault != std::errc()) Refuse();
        if (value < lowest || value > highest) Refuse("a value is out of its range");
        mRest.remove_prefix(static_cast<std::size_t>(end - mRest.data()));
        return value;
    }
    std::uint32_t Hex(std::uint32_t highest) { return static_cast<std::uint32_t>(Number(16, 0, highest)); }

    // "DE.AD", at least one.
    std::vector<std::uint32_t> Words(int bits, std::size_t most) {
        std::vector<std::uint32_t> words;
        do {
            // The mask limits a word to its width, 0xFF for 8 bits; the width has to stay below
            // 32. A dot at the end is refused, because Hex then finds no digits.
            words.push_back(Hex((1u << bits) - 1));
        } while (Takes('.'));
        if (words.size() > most) Refuse("it is too long");
        return words;
    }

    // To ask for when the frame is read: one of these, or none.
    std::string_view Fault(std::initializer_list<std::string_view> known) {
        // Characters left over mean that the frame wasn't understood to its end, so each encoder
        // relies on this call to refuse them.
        if (!mRest.empty()) Refuse();
        if (!mFault.empty() && std::ranges::find(known, mFault) == known.end())
            Refuse("it doesn't know the fault '" + std::string(mFault) + "'");
        return mFault;
    }

private:
    std::string_view mAll, mRest, mFault;
    const BusKind& mKind;
};

// Keeps the present level of each line. Set changes a level without letting time pass; Hold lets
// time pass with the levels as they are, so several Set calls before one Hold change lines at the
// same moment.
class Writer {
public:
    explicit Writer(const BusLevels& rest) : mLevels(rest) {}

    void Set(int line, int level) { mLevels[static_cast<std::size_t>(line)] = static_cast<std::int8_t>(level); }
    void Hold(int quarters) {
        if (quarters <= 0) return;
        // Equal neighbours become one step: two zero bits in a row give one step of 8 quarters. A
        // step therefore stands for a change of level, not for a bit.
        if (!mSteps.empty() && mSteps.back().levels == mLevels)
            mSteps.back().quarters += quarters;
        else
            mSteps.push_back({quarters, mLevels});
    }
    void Put(int line, int level, int quarters = bit) {
        Set(line, level);
        Hold(quarters);
    }
    // Moves the steps out, so it is to be called once, at the end.
    std::vector<BusStep> Take() { return std::move(mSteps); }

private:
    BusLevels mLevels;
    std::vector<BusStep> mSteps;
};

bool Bit(std::uint32_t word, int place) {
    return (word >> place & 1) != 0;
}

// ---- I2C

void EncodeI2c(Writer& out, Text& text) {
    enum { scl, sda };
    struct Part {
        std::uint32_t address;
        bool isRead;
        std::vector<std::uint32_t> bytes;
    };
    std::vector<Part> parts;
    do {
        // Braces evaluate from left to right, so the address is read before the 'r' behind it.
        Part part{text.Hex(0x7F), text.Takes('r'), {}};
        if (!part.isRead) text.Need('w');
        if (text.Takes(':')) part.bytes = text.Words(8, 4096);
        parts.push_back(std::move(part));
    } while (text.Takes('+'));
    const std::string_view fault = text.Fault({"adr", "nak"});

    // Ends with the clock high, which the start conditions and the stop below rely on.
    const auto put = [&](bool level) {  // data changes while the clock is low
        out.Put(scl, 0, 1);
        out.Put(sda, level, 1);
        out.Put(scl, 1, half);
    };
    const auto byte = [&](std::uint32_t value, bool isAcknowledged) {
        for (int place = 7; place >= 0; --place) put(Bit(value, place));
        // The ninth bit: low acknowledges.
        put(!isAcknowledged);
    };
    for (const Part& part : parts) {
        // Brings both lines high again, so that the fall of the data line that follows is a
        // repeated start.
        if (&part != &parts.front()) put(true);
        out.Put(sda, 0, half);
        const bool isLast = &part == &parts.back();
        // Address 50 with a read goes out as A1. A "nak" falls on the last data byte, or on the
        // address when the last part has none.
        byte(part.address << 1 | (part.isRead ? 1u : 0),
             !(isLast && (fault == "adr" || (fault == "nak" && part.bytes.empty()))));
        // Compares places, not values, so an earlier byte of the same value stays acknowledged.
        for (const std::uint32_t& value : part.bytes)
            byte(value, !(isLast && fault == "nak" && &value == &part.bytes.back()));
    }
    // Leaves the data low under a high clock; the return to rest then makes the stop condition.
    put(false);
}

// ---- SPI

void EncodeSpi(Writer& out, Text& text, const BusFormat& format) {
    enum { clk, mosi, miso, cs };
    std::vector<std::uint32_t> sent, received;
    // Words before the slash go out on mosi, those behind it on miso; a slash at the start means
    // miso alone.
    if (!text.Takes('/')) {
        sent = text.Words(format.width, 4096);
        if (text.Takes('/')) received = text.Words(format.width, 4096);
    } else {
        received = text.Words(format.width, 4096);
    }
    text.Fault({});
    // The shorter side is filled with zeros: "A5.01/FF" receives FF and 00.
    sent.resize(std::max(sent.size(), received.size()));
    received.resize(sent.size());

    // Has to agree with the clock level in LevelsAtRest, or a false edge would come with the first
    // step.
    const int idle = format.fallingEdge ? 1 : 0;
    out.Put(cs, 0, half);
    for (std::size_t word = 0; word < sent.size(); ++word)
        for (int i = 0; i < format.width; ++i) {
            const int place = format.turnsOrder ? i : format.width - 1 - i;
            // Data changes while the clock is at its idle level and is valid at the edge away from
            // it: rising, or falling with fallingEdge.
            out.Set(mosi, Bit(sent[word], place));
            out.Set(miso, Bit(received[word], place));
            out.Put(clk, idle, half);
            out.Put(clk, !idle, half);
        }
    out.Put(clk, idle, half);
}

// ---- CAN

void EncodeCan(Writer& out, Text& text) {
    const std::uint32_t id = text.Hex(0x1FFFFFFF);
    const bool isExtended = text.Takes('x');
    // Identifiers above 7FF don't fit the 11 bits of a base frame. A smaller one may carry the x,
    // too, and is then sent as extended.
    if (!isExtended && id > 0x7FF) text.Refuse("identifiers from 800 on end with an x");
    std::vector<std::uint32_t> data;
    bool isRemote = false;
    std::uint32_t length = 0;
    if (text.Takes(':')) {
        isRemote = text.Takes('r');
        if (!isRemote) data = text.Words(8, 8);
        length = isRemote ? text.Hex(8) : static_cast<std::uint32_t>(data.size());
    }
    const std::string_view fault = text.Fault({"crc", "stuff", "form", "ack", "ovl"});

    Crc crc = canCrc;
    int run = 0, last = -1;
    // Sends a bit as it is but goes on counting equal levels, since stuffed relies on the run.
    const auto plain = [&](int level) {
        run = level == last ? run + 1 : 1;
        last = level;
        out.Put(0, level);
    };
    const auto stuffed = [&](std::uint32_t bits, int count) {
        while (count-- > 0) {
            plain(Bit(bits, count));
            // After five equal bits the opposite one is put in, and it starts a run of its own:
            // 00000 is sent as 000001.
            if (run == 5) plain(!last);
        }
    };
    // The checksum takes the bits before stuffing, so stuff bits never enter it.
    const auto put = [&](std::uint32_t bits, int count) {
        crc.Take(bits, count);
        stuffed(bits, count);
    };
    const auto flag = [&] {  // an error or overload frame
        out.Put(0, 0, 6 * bit);
        out.Put(0, 1, 8 * bit);
    };

    put(0, 1);
    if (isExtended) {
        // The upper 11 bits, two ones, then the lower 18: 18DA00F1 is split into 636 and 200F1.
        put(id >> 18, 11);
        put(3, 2);
        put(id & 0x3FFFF, 18);
        put(isRemote, 1);
        put(0, 2);
    } else {
        put(id, 11);
        put(isRemote, 1);
        put(0, 2);
    }
    put(length, 4);
    for (const std::uint32_t byte : data) put(byte, 8);
    // Stuffing leaves no run above four here, so repeating the last level up to six breaks the
    // rule, and the error frame follows.
    if (fault == "stuff") {
        while (run < 6) plain(last);
        return flag();
    }
    stuffed(fault == "crc" ? crc.value ^ 1 : crc.value, crc.width);
    // From the delimiter behind the checksum on, bits go out without stuffing.
    plain(fault != "form");
    if (fault == "form") return flag();
    // A 0 in this slot is the receivers' acknowledgement.
    plain(fault == "ack");
    if (fault == "ack") return flag();
    plain(1);
    // The error frame for a wrong checksum waits until the bit behind the acknowledgement.
    if (fault == "crc") return flag();
    out.Put(0, 1, 7 * bit);
    if (fault == "ovl") flag();
}

// ---- LIN

void EncodeLin(Writer& out, Text& text, const BusFormat& format) {
    if (text.Is("wake")) {
        out.Put(0, 0, 8 * bit);
        return out.Put(0, 1);
    }
    const int id = static_cast<int>(text.Hex(63));
    std::vector<std::uint8_t> data;
    if (text.Takes(':'))
        for (const std::uint32_t byte : text.Words(8, 8)) data.push_back(static_cast<std::uint8_t>(byte));
    const std::string_view fault = text.Fault({"par", "sum", "sync", "late"});

    const int pause = fault == "late" ? 8 * bit : 0;
    // A start bit, the lowest bit first, then a stop bit that "late" makes 8 bits longer.
    const auto byte = [&](std::uint32_t value) {
        out.Put(0, 0);
        for (int place = 0; place < 8; ++place) out.Put(0, Bit(value, place));
        out.Put(0, 1, bit + pause);
    };
    out.Put(0, 0, 14 * bit);
    out.Put(0, 1, bit + 2 * pause);
    byte(fault == "sync" ? 0x5D : 0x55);
    const std::uint8_t right = LinProtected(id);
    // Identifier 21 becomes 61 with its parity bits; the fault flips the top one and sends E1.
    byte(fault == "par" ? right ^ 0x80u : right);
    // Without data only the header is sent, as when no one answers.
    if (data.empty()) return;
    for (const std::uint8_t value : data) byte(value);
    // Uses the right identifier even when a wrong one was sent, so "par" leaves the checksum
    // correct.
    const std::uint8_t sum = LinChecksum(right, data, format.linStandard);
    byte(fault == "sum" ? sum ^ 1u : sum);
}

// ---- UART

void EncodeUart(Writer& out, Text& text, const BusFormat& format) {
    const int line = text.Takes('t') ? 1 : 0;
    const std::vector<std::uint32_t> words = text.Words(format.width, 4096);
    const std::string_view fault = text.Fault({"par", "stop"});
    if (fault == "par" && format.parity == eParity::none) text.Refuse("this line has no parity");
    for (const std::uint32_t& word : words) {
        // A fault hits the last word only.
        const bool isWrong = &word == &words.back() && !fault.empty();
        bool odd = false;
        out.Put(line, 0);
        for (int i = 0; i < format.width; ++i) {
            const bool level = Bit(word, format.turnsOrder ? format.width - 1 - i : i);
            odd ^= level;
            out.Put(line, level);
        }
        // With even parity the bit is 1 when the word has an odd number of ones. 48 has two, so it
        // gets 0, and 1 with odd parity.
        if (format.parity != eParity::none)
            out.Put(line, (odd == (format.parity == eParity::even)) != (isWrong && fault == "par"));
        out.Put(line, !(isWrong && fault == "stop"));
    }
    // Brings the line back to rest after the stop bit that was held low.
    if (fault == "stop") out.Put(line, 1);
}

// ---- I2S

// A clock too few cuts the second sample's last bit.
void EncodeI2s(Writer& out, Text& text, const BusFormat& format) {
    enum { sclk, ws, sdata };
    // For a width of 8 the samples run from -128 to 127.
    const long highest = (1L << (format.width - 1)) - 1;
    const long left = text.Number(10, -highest - 1, highest);
    text.Need('/');
    const long right = text.Number(10, -highest - 1, highest);
    const bool isShort = text.Fault({"bits"}) == "bits";

    const int clocks = 2 * format.width - (isShort ? 1 : 0);
    for (int i = 0; i < clocks; ++i) {
        // In the I2S alignment the word select moves one clock ahead of the data. With 8 bits it
        // rises at clock 7, during the left word's last bit, and falls at clock 15 for the next
        // frame.
        const int next = format.alignment == eAlignment::i2s ? (i + 1) % clocks : i;
        out.Set(ws, next >= format.width);
        const long sample = i < format.width ? left : right;
        out.Set(sdata, static_cast<int>(sample >> (format.width - 1 - i % format.width) & 1));
        out.Put(sclk, 0, half);
        out.Put(sclk, 1, half);
    }
}

// ---- FlexRay

void EncodeFlexRay(Writer& out, Text& text, const BusFormat& format) {
    if (text.Is("wake")) {
        constexpr double low = 6e-6;
        const double rate = format.rate > 0 ? format.rate : KindOf(eBus::flexRay).rate;
        // The low phase is fixed in time, so its length in bits depends on the rate: 240 quarters
        // at 10 Mbit/s.
        return out.Put(0, -1, static_cast<int>(low * rate * bit + 0.5));
    }
    const auto id = static_cast<std::uint32_t>(text.Number(10, 1, 2047));
    text.Need(':');
    const auto cycle = static_cast<std::uint32_t>(text.Number(10, 0, 63));
    const bool isNull = text.Takes('n');
    const std::uint32_t isSync = text.Takes('s'), isStartup = text.Takes('u');
    std::vector<std::uint32_t> bytes;
    if (text.Takes(':')) bytes = text.Words(8, 254);
    // The header gives the length in words of two bytes; 254 bytes make 127, the most its 7 bits
    // hold.
    if (bytes.size() % 2 != 0) text.Refuse("it has an even number of bytes");
    const std::string_view fault = text.Fault({"hcrc", "fcrc"});

    const auto words = static_cast<std::uint32_t>(bytes.size() / 2);
    Crc header = flexRayHeaderCrc;
    header.Take(isSync << 19 | isStartup << 18 | id << 7 | words, 20);
    // Changed before the header is put together, so the frame's checksum covers the wrong value
    // and stays right itself.
    if (fault == "hcrc") header.value ^= 1;
    // Five bytes: the flags on top, then 11 bits of identifier, 7 of length, 11 of checksum and 6
    // of cycle.
    const std::uint64_t start = std::uint64_t{!isNull} << 37 | std::uint64_t{isSync} << 36 |
                                std::uint64_t{isStartup} << 35 | std::uint64_t{id} << 24 | words << 17 |
                                header.value << 6 | cycle;
    Crc frame = FlexRayFrameCrc(format.channelB);
    // Each byte is led in by a high and a low bit, which no checksum covers.
    const auto byte = [&](std::uint32_t value) {
        out.Put(0, 1);
        out.Put(0, -1);
        for (int place = 7; place >= 0; --place) out.Put(0, Bit(value, place) ? 1 : -1);
    };
    const auto covered = [&](std::uint32_t value) {
        frame.Take(value, 8);
        byte(value);
    };
    out.Put(0, -1, 11 * bit);
    out.Put(0, 1);
    for (int place = 32; place >= 0; place -= 8) covered(static_cast<std::uint32_t>(start >> place & 0xFF));
    for (const std::uint32_t value : bytes) covered(value);
    if (fault == "fcrc") frame.value ^= 1;
    for (int place = 16; place >= 0; place -= 8) byte(frame.value >> place & 0xFF);
    out.Put(0, -1);
    out.Put(0, 1);
}

// ---- MIL-STD-1553

void Encode1553(Writer& out, Text& text) {
    struct Word {
        bool isCommand;
        std::uint32_t value;
    };
    std::vector<Word> words;
    do {
        const bool isCommand = text.Takes('c');
        // The marks c and d are hexadecimal digits as well, so they have to be taken before the
        // number is read.
        if (!isCommand) text.Need('d');
        words.push_back({isCommand, text.Hex(0xFFFF)});
    } while (text.Takes('+'));
    const std::string_view fault = text.Fault({"par", "sync", "man"});
    for (const Word& word : words) {
        const bool isWrong = &word == &words.back();
        // The fault moves the sync's middle edge half a bit forward; the whole stays 3 bits long.
        const int first = word.isCommand ? 1 : -1, early = isWrong && fault == "sync" ? half : 0;
        out.Put(0, first, 3 * half - early);
        out.Put(0, -first, 3 * half + early);
        // Starting from true gives odd parity: 0843 has four ones, so the parity bit is 1.
        bool parity = !(isWrong && fault == "par");
        const auto put = [&](bool level) {
            parity ^= level;
            out.Put(0, level ? 1 : -1, half);
            out.Put(0, level ? -1 : 1, half);
        };
        for (int place = 15; place >= 0; --place) {
            // Holds one level through the whole bit, so the edge in its middle is absent.
            if (isWrong && fault == "man" && place == 7)
                out.Put(0, Bit(word.value, place) ? 1 : -1);
            else
                put(Bit(word.value, place));
        }
        put(parity);
    }
}

// ---- ARINC 429

int EncodeA429(Writer& out, Text& text) {
    const auto label = static_cast<std::uint32_t>(text.Number(8, 0, 0377));
    text.Need(':');
    const std::uint32_t sdi = text.Hex(3);
    text.Need(':');
    const std::uint32_t data = text.Hex(0x7FFFF);
    text.Need(':');
    const std::uint32_t ssm = text.Hex(3);
    const std::string_view fault = text.Fault({"par", "bits", "gap"});

    bool parity = fault != "par";
    const auto put = [&](bool level) {
        parity ^= level;
        out.Put(0, level ? 1 : -1, half);
        out.Put(0, 0, half);
    };
    // The label goes out highest bit first, the other fields lowest first. With parity that makes
    // 8 + 23 + 1 = 32 bits, and "bits" drops the last.
    for (int place = 7; place >= 0; --place) put(Bit(label, place));
    const std::uint32_t others = ssm << 21 | data << 2 | sdi;
    for (int place = 0; place < 23; ++place) put(Bit(others, place));
    if (fault != "bits") put(parity);
    // Two bits of rest are fewer than the four that the kinds table asks for; -1 sets no limit.
    return fault == "gap" ? 2 * bit : -1;
}

}  // namespace

std::span<const BusKind> BusKinds() {
    return kinds;
}

// The encoders don't send these levels at the end themselves; the return to them finishes a frame,
// as with the I2C stop or the rise of the SPI select.
BusLevels LevelsAtRest(const BusFormat& format) {
    switch (format.bus) {
        case eBus::i2c:
        case eBus::uart:
            return {1, 1};
        case eBus::spi:
            return {static_cast<std::int8_t>(format.fallingEdge), 0, 0, 1};
        case eBus::can:
        case eBus::lin:
            return {1};
        case eBus::i2s:
        case eBus::flexRay:
        case eBus::m1553:
        case eBus::a429:
            break;
    }
    return {};
}

EncodedFrame EncodeFrame(const BusFormat& format, std::string_view frame) {
    Text text(frame, KindOf(format.bus));
    Writer out(LevelsAtRest(format));
    int longestGap = -1;
    switch (format.bus) {
        case eBus::i2c:
            EncodeI2c(out, text);
            break;
        case eBus::spi:
            EncodeSpi(out, text, format);
            break;
        case eBus::can:
            EncodeCan(out, text);
            break;
        case eBus::lin:
            EncodeLin(out, text, format);
            break;
        case eBus::uart:
            EncodeUart(out, text, format);
            break;
        case eBus::i2s:
            EncodeI2s(out, text, format);
            break;
        case eBus::flexRay:
            EncodeFlexRay(out, text, format);
            break;
        case eBus::m1553:
            Encode1553(out, text);
            break;
        case eBus::a429:
            longestGap = EncodeA429(out, text);
            break;
    }
    return {out.Take(), longestGap};
}

std::uint8_t LinChecksum(std::uint8_t protectedId, std::span<const std::uint8_t> data, int standard) {
    const int id = protectedId & 63;
    unsigned sum = standard == 2 && id != 60 && id != 61 ? protectedId : 0;
    for (const std::uint8_t byte : data) {
        sum += byte;
        // Taking off FF adds the carry back in: F0 and 20 make 110, then 11, and the inverted
        // result is EE.
        if (sum > 0xFF) sum -= 0xFF;
    }
    return static_cast<std::uint8_t>(~sum);
}

}  // namespace reg
