/*
 * Decodes FlexRay frames from a single line and reads the settings for it from registers.
 * ReadFlexRay packs the settings into a model whose decode function runs a FlexRayWalk over the
 * line. Run looks for a rest and a frame start, Read collects the bytes into mBytes, and Frame and
 * Header then report words, events and matches from them. As Read finishes first, a match can be
 * placed at a byte that came before the field that decides about it.
 */
#include <algorithm>

#include "board/serial/wires.h"
#include "registers/bus_frames.h"

namespace board {

namespace {

using reg::flexray::eWord;

struct FlexRaySetup {
    Time bit;
    bool channelB;
    PatternTrigger pattern;
    bool onByteStart, inOneSlot;
    std::uint32_t slot;
    bool onHeaderError, onFrameError;
};

// The line is 1 at rest.
class FlexRayWalk {
public:
    FlexRayWalk(const FlexRaySetup& setup, const BusLine& line, Decoded& out) : mSetup(setup), mLine(line), mOut(out) {}

    void Run(Time from) {
        // The rest asked for is 9 bit times high; the fall that ends it may begin a frame.
        const Time bit = mSetup.bit;
        for (Time fall = mLine.AfterRest(from, 9 * bit); fall != never;) {
            // A transmission starts low for some bits, then comes high the first byte's start.
            const Time rise = mLine.Next(true, fall), first = rise == never ? never : mLine.Next(false, rise);
            if (first == never) return;
            // Low for more than 2.5 and less than 16 bits, then high for about two: the frame
            // start bit and the high half of the first byte's start. At 100 ns a bit, that high
            // must last between 150 and 250 ns.
            const bool isStart = rise - fall > 5 * bit / 2 && rise - fall < 16 * bit;
            if (isStart && first - rise > 3 * bit / 2 && first - rise < 5 * bit / 2)
                fall = Frame(fall, first);
            else
                fall = first;
        }
    }

private:
    struct Byte {
        Time start;  // the edge before its first bit, a bit earlier
        std::uint32_t value;
    };
    void Put(Time at, eWord word, std::uint32_t value = 0) { mOut.Word(at, reg::flexray::word(word) | value); }
    // The middle of a bit, counted from the edge of its byte; place 0 is the first data bit and
    // place 8 the bit after the last. With bits of 100 ns and an edge at 1000 ns, place 0 is at
    // 1150 ns and place 7 at 1850 ns.
    Time At(std::size_t byte, int place) const {
        return mBytes[byte].start + (place + 1) * mSetup.bit + mSetup.bit / 2;
    }

    // Up to the end sequence, or to what breaks the frame off; that is where the search goes on.
    bool Read(Time edge, Time& end) {
        mBytes.clear();
        for (;;) {
            mBytes.push_back({edge, 0});
            std::uint32_t value = 0;
            for (int place = 0; place < 8; ++place)
                value = value << 1 | (mLine.At(At(mBytes.size() - 1, place)) ? 1u : 0);
            mBytes.back().value = value;
            const Time after = At(mBytes.size() - 1, 8);
            end = after + mSetup.bit;
            // Low after the eighth bit is the end sequence, which is complete when the line is
            // high one bit later. High there leads to another byte.
            if (!mLine.At(after)) return mLine.At(end);
            // Each byte is timed from its own falling edge, so a difference in bit rate doesn't
            // add up over the frame. The edge is due half a bit after the sample; more than a
            // whole bit breaks the frame off.
            edge = mLine.Next(false, after);
            if (edge == never || edge - after > mSetup.bit) return false;
        }
    }

    Time Frame(Time start, Time edge) {
        constexpr std::size_t header = 5, trailer = 3;
        Time end = 0;
        const bool isClosed = Read(edge, end);
        Put(start, eWord::startOfFrame);
        if (mBytes.size() >= header) Header();
        // The upper seven bits of the third byte count pairs of bytes: 0x08 there gives 4 pairs,
        // or 8 bytes.
        const std::size_t payload = mBytes.size() >= header ? 2 * (mBytes[2].value >> 1) : 0;
        const bool isWhole = isClosed && mBytes.size() == header + payload + trailer;
        // A broken frame shows the pairs that did arrive, so the length it announces must not be
        // trusted as an index.
        const std::size_t shown = std::min(payload, mBytes.size() > header ? mBytes.size() - header : 0);
        for (std::size_t i = 0; i + 1 < shown; i += 2) {
            const std::uint32_t first = mBytes[header + i].value, second = mBytes[header + i + 1].value;
            // The first word takes three bits of the second byte along, and so is placed at that
            // byte's third bit; the other five follow at its last. Bytes 0xA5 and 0xC3 give 0x6A5
            // and 0x03.
            Put(At(header + i + 1, 2), eWord::firstByte, first | second >> 5 << 8);
            Put(At(header + i + 1, 7), eWord::secondByte, second & 0x1F);
        }
        if (isWhole) {
            // The CRC runs over header and payload, and its start value depends on the channel.
            reg::Crc crc = reg::FlexRayFrameCrc(mSetup.channelB);
            for (std::size_t i = 0; i < header + payload; ++i) crc.Take(mBytes[i].value, 8);
            std::uint32_t sent = 0;
            for (std::size_t i = header + payload; i < mBytes.size(); ++i) sent = sent << 8 | mBytes[i].value;
            const bool isRight = sent == crc.value;
            for (std::size_t i = 0; i < trailer; ++i)
                Put(At(header + payload + i, 7), eWord::frameCrc,
                    mBytes[header + payload + i].value | (i + 1 == trailer && isRight ? reg::flexray::crcIsRight : 0));
            if (!isRight && mSetup.onFrameError) mOut.Match(At(mBytes.size() - 1, 7));
            mOut.Count(end, eBusEvent::frame);
        } else {
            // Half a bit before the end, so that it comes ahead of the end of frame word.
            Put(end - mSetup.bit / 2, eWord::wrongForm);
        }
        Put(end, eWord::endOfFrame);
        return mLine.AfterRest(end, 9 * mSetup.bit);
    }

    void Header() {
        std::uint64_t bits = 0;
        for (std::size_t i = 0; i < 5; ++i) bits = bits << 8 | mBytes[i].value;
        // Fields are counted from the lowest of the 40 header bits. First bytes 0x38 and 0x05 give
        // indicators 7 and frame id 5.
        const auto field = [bits](int low, int width) {
            return static_cast<std::uint32_t>(bits >> low & ((1u << width) - 1));
        };
        const std::uint32_t indicators = field(35, 3), id = field(24, 11), length = field(17, 7), sent = field(6, 11);
        reg::Crc crc = reg::flexRayHeaderCrc;
        // The header CRC covers 20 bits in the order sent: sync, startup, then id and length. The
        // null frame indicator is left out.
        crc.Take(indicators >> 1 & 1);
        crc.Take((indicators & 1) != 0);
        crc.Take(id << 7 | length, 18);
        const bool isRight = crc.value == sent;
        // Each word is placed at the last bit of its field, when a receiver would know it.
        Put(At(0, 4), eWord::indicators, indicators);
        Put(At(1, 7), eWord::frameId, id);
        Put(At(2, 6), eWord::length, length);
        Put(At(4, 1), isRight ? eWord::headerCrc : eWord::wrongHeaderCrc, sent);
        Put(At(4, 7), eWord::cycle, field(0, 6));

        if ((indicators & reg::flexRayNotNull) == 0) mOut.Count(At(4, 7), eBusEvent::second);
        if ((indicators & reg::flexRaySync) != 0) mOut.Count(At(4, 7), eBusEvent::third);
        if (!isRight && mSetup.onHeaderError) mOut.Match(At(4, 1));
        reg::BitPattern history;
        history.TakeHighestFirst(static_cast<std::uint32_t>(bits >> 32), 8);
        history.TakeHighestFirst(static_cast<std::uint32_t>(bits), 32);
        if (mSetup.pattern.Matches(history, reg::flexRayHeaderBits)) mOut.Match(At(4, 7));
        // All bytes of the frame match at their starting edge, those of the header too, although
        // the slot is known only from the id.
        if (mSetup.onByteStart && (!mSetup.inOneSlot || mSetup.slot == id))
            for (const Byte& byte : mBytes) mOut.Match(byte.start);
    }

    const FlexRaySetup& mSetup;
    const BusLine& mLine;
    Decoded& mOut;
    std::vector<Byte> mBytes;
};

// The dividers stand for the three rates.
double RateOf(std::uint32_t divider) {
    return divider >= 40 ? 2.5e6 : divider >= 20 ? 5e6 : 10e6;
}

}  // namespace

DecoderModel ReadFlexRay(const DecoderWires& wires, int unit) {
    using namespace reg::flexray;
    const std::uint32_t control = wires.Value(reg::fpga::FlexD1 + unit), misc = wires.Value(reg::fpga::FlexMisc);
    if ((control & disabled) != 0) return {};
    const reg::eExtTrigInput wanted = wires.Trigger();
    const bool onFrame = wanted == reg::eExtTrigInput::flexRayFrame && (misc & triggersOnFrame) != 0 &&
                         ((misc & secondDecoder) != 0) == (unit == 1);
    const bool onByte = onFrame && (misc & onByteStart) != 0;
    const bool onError = wanted == (unit == 0 ? reg::eExtTrigInput::flexRayError1 : reg::eExtTrigInput::flexRayError2);
    const eError which = error.Of(misc);
    // The values go in by position and five of them are bool, so their order must follow
    // FlexRaySetup. An error choice of `frame` shuts out header errors and the other way round;
    // another choice lets both through.
    const FlexRaySetup setup{FromSeconds(1 / RateOf(divider.Of(control))),
                             (control & channelB) != 0,
                             onFrame && !onByte
                                 ? ReadPatternTrigger(wires, reg::patternFlexRay + static_cast<std::uint32_t>(unit))
                                 : PatternTrigger{},
                             onByte,
                             (misc & onlyInSlot) != 0,
                             wires.Value(reg::fpga::FlexBSSslot),
                             onError && which != eError::frame,
                             onError && which != eError::header};
    // The setup is copied, because this function outlives ReadFlexRay; the walk itself just refers
    // to it during the call.
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        FlexRayWalk(setup, lines[0], out).Run(from);
    };
    // A frame is judged when it is over: up to 262 bytes.
    constexpr int longest = 2700;
    // 262 bytes of 10 bits make 2620, and 2700 leaves room for the start and end. At 10 Mbit/s
    // that is a foresight of 270 us.
    return {{wires.FpgaLine(static_cast<int>(line.Of(control)))}, decode, longest * setup.bit, setup.bit};
}

}  // namespace board
