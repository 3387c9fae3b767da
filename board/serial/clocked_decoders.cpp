// Buses with a clock line: I2C, SPI, I2S.

#include <algorithm>

#include "board/serial/wires.h"

namespace board {

namespace {

using reg::BitPattern;

BitPattern ReadPattern(const DecoderWires& wires, reg::Asic high, reg::Asic low, reg::Asic highEnable,
                       reg::Asic lowEnable) {
    return {{wires.Value(low), wires.Value(high)}, {wires.Value(lowEnable), wires.Value(highEnable)}};
}

bool Compare(reg::i2c::eCompare how, std::uint32_t byte, std::uint32_t value, std::uint32_t enable) {
    switch (how) {
        case reg::i2c::eCompare::equal:
            return ((byte ^ value) & enable) == 0;
        case reg::i2c::eCompare::notEqual:
            return ((byte ^ value) & enable) != 0;
        case reg::i2c::eCompare::less:
            return byte < value;
        case reg::i2c::eCompare::greater:
            return byte >= value;
    }
    return false;
}

constexpr Time noForesight = 0;

}  // namespace

// ---- I2C

DecoderModel ReadI2c(const DecoderWires& wires, int unit) {
    using namespace reg::i2c;
    const int block = 8 * unit;
    const std::uint32_t control = wires.Value(reg::serI2C1cntrl1 + block);
    if ((control & disabled) != 0) return {};
    Tap clock = wires.AsicInput(static_cast<int>(reg::eDecoderInput::i2cClock) + 2 * unit),
        data = wires.AsicInput(static_cast<int>(reg::eDecoderInput::i2cClock) + 2 * unit + 1);
    clock.inverted ^= (control & clockInverted) != 0;
    data.inverted ^= (control & dataInverted) != 0;

    const eTrigger kind = trigger.Of(control);
    const eCompare compared = compare.Of(control);
    const int bits = static_cast<int>(patternBits.Of(control)) + 1;
    const BitPattern pattern = ReadPattern(wires, reg::serI2C1trgPhMd1 + block, reg::serI2C1trgPhLd1 + block,
                                           reg::serI2C1trgEnMd1 + block, reg::serI2C1trgEnLd1 + block);
    const std::uint32_t second = wires.Value(reg::serI2C1trgPhd2 + block),
                        secondEnable = wires.Value(reg::serI2C1trgEnd2 + block);

    const auto decode = [=](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        const BusLine &scl = lines[0], &sda = lines[1];
        bool isIn = false, isAddress = false, isRepeated = false, isArmed = false;
        int bitsInByte = 0, received = 0;
        BitPattern history;
        std::uint32_t byte = 0;
        const auto start = [&](Time at) {
            isRepeated = isIn;
            if (!isIn) out.Word(at, 0x100);
            if (kind == (isIn ? eTrigger::restart : eTrigger::start)) out.Match(at);
            isIn = isAddress = true;
            isArmed = false;
            bitsInByte = received = 0;
            history = {};
        };
        const auto stop = [&](Time at) {
            if (!isIn) return;
            out.Word(at, 0x400);
            if (kind == eTrigger::stop) out.Match(at);
            isIn = false;
        };
        const auto endByte = [&](Time at, bool isAcknowledged) {
            std::uint32_t word = byte | (isAcknowledged ? 0x800u : 0);
            if (isAddress)
                word = byte >> 1 | (isAcknowledged ? 0x800u : 0) | ((byte & 1) != 0 ? 0x1000u : 0x2000u) |
                       (isRepeated ? 0x200u : 0);
            out.Word(at, word);
            if (kind == eTrigger::missingAck && pattern.Matches(history)) out.Match(at);
            isAddress = false;
            bitsInByte = 0;
        };
        const auto takeBit = [&](Time at, bool level) {
            history.Take(level);
            ++received;
            const bool isData = isArmed;
            if (received == bits && pattern.Matches(history)) {
                if (kind == eTrigger::data) out.Match(at);
                isArmed = kind == eTrigger::eeprom;
            }
            if (++bitsInByte <= 8) byte = (byte << 1 | (level ? 1u : 0)) & 0xFF;
            if (isData && bitsInByte == 8 && Compare(compared, byte, second, secondEnable)) {
                out.Match(at);
                isArmed = false;
            }
            if (bitsInByte == 9) endByte(at, !level);
        };
        for (Time rise = scl.Next(true, from), edge = sda.Next(from); rise != never || edge != never;) {
            if (edge < rise) {
                if (scl.At(edge)) sda.At(edge) ? stop(edge) : start(edge);
                edge = sda.Next(edge);
            } else {
                // The rise before a stop or a repeated start is taken for a bit as well; nothing comes of that one.
                if (isIn) takeBit(rise, sda.At(rise));
                rise = scl.Next(true, rise);
            }
        }
    };
    return {.taps = {clock, data}, .decode = decode, .restWord = 0x400};
}

// ---- SPI

DecoderModel ReadSpi(const DecoderWires& wires, int unit) {
    using namespace reg::spi;
    const int block = 7 * unit, slot = static_cast<int>(reg::eDecoderInput::spiClock) + 3 * unit;
    const std::uint32_t control = wires.Value(reg::serSPI1cntrl1 + block),
                        framing = wires.Value(reg::serSPI1cntrl2 + block);
    if ((control & disabled) != 0) return {};
    Tap clock = wires.AsicInput(slot), data = wires.AsicInput(slot + 1), select = wires.AsicInput(slot + 2);
    clock.inverted ^= (control & clockFalls) != 0;
    data.inverted ^= (control & dataInverted) != 0;
    select.inverted ^= (control & selectedLow) != 0;

    const std::array<int, 2> widths{static_cast<int>(wordBits.Of(control)),
                                    static_cast<int>(wordBits.Of(control)) + ((control & oddWidth) != 0 ? 1 : 0)};
    const bool byPause = (framing & framedByPause) != 0, isReversed = (framing & lowestFirst) != 0;
    const int bits = static_cast<int>(reg::spi::patternBits.Of(framing)) + 1;
    const BitPattern pattern = ReadPattern(wires, reg::serSPI1trgPhM + block, reg::serSPI1trgPhL + block,
                                           reg::serSPI1trgEnM + block, reg::serSPI1trgEnL + block);
    const Time pause = FromSeconds((wires.Value(reg::serSPI1timeout + block) + 2) / pauseClock);
    if (widths[0] == 0) return {};

    const auto decode = [=](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        const BusLine &clk = lines[0], &mosi = lines[1], &cs = lines[2];
        const auto frame = [&](Time start, Time end, Time rise) {
            BitPattern history;
            std::uint32_t part = 0;
            int received = 0, count = 0;
            std::size_t which = 0;
            Time last = start;
            out.Word(start, 2 << 12);
            const auto put = [&](Time at) {
                const std::uint32_t value = isReversed ? part << (8 - count) : part;
                out.Word(at, 3u << 12 | static_cast<std::uint32_t>(count) << 8 | value);
                part = 0;
                count = 0;
                which ^= 1;
            };
            for (; rise != never && rise < end && !(byPause && rise - last > pause && rise != last);
                 rise = clk.Next(true, rise)) {
                const bool level = mosi.At(rise);
                history.Take(level);
                if (++received == bits && pattern.Matches(history)) out.Match(rise);
                part = isReversed ? part | (level ? 1u << count : 0) : part << 1 | (level ? 1u : 0);
                last = rise;
                if (++count == widths[which]) put(rise);
            }
            const Time closed = byPause ? last + pause : end;
            if (count > 0) put(last + 1);
            if (closed != never) out.Word(closed, 1 << 12);
            return rise;
        };
        if (byPause) {
            // The first clock after a pause opens a frame, just before it brings its first bit.
            Time last = from;
            for (Time rise = clk.Next(true, from); rise != never;) {
                if (rise - last <= pause) {
                    last = rise;
                    rise = clk.Next(true, rise);
                    continue;
                }
                rise = frame(rise - nanosecond, never, rise);
                last = rise == never ? rise : rise - pause - 1;
            }
            return;
        }
        for (Time start = cs.Next(true, from); start != never;) {
            const Time end = cs.Next(false, start);
            frame(start, end, clk.Next(true, start));
            start = end == never ? never : cs.Next(true, end);
        }
    };
    return {{clock, data, select}, decode, byPause ? 2 * pause : noForesight};
}

// The FPGA's own SPI trigger, on models whose only ASIC leaves that to it.
DecoderModel ReadSpiTrigger(const DecoderWires& wires) {
    using namespace reg::spitrig;
    const std::uint32_t control = wires.Value(reg::fpga::SPItrig);
    if ((control & held) != 0 || wires.Trigger() != reg::eExtTrigInput::spi) return {};
    Tap clock = wires.FpgaLine(clockLine),
        data = wires.FpgaLine((control & onSecondData) != 0 ? secondDataLine : dataLine),
        select = wires.FpgaLine(selectLine);
    clock.inverted ^= (control & clockFalls) != 0;
    data.inverted ^= (control & dataInverted) != 0;
    select.inverted ^= (control & selectedLow) != 0;
    const bool byPause = (control & framedByPause) != 0;
    const Time pause = FromSeconds(wires.Value(reg::fpga::timeoutN) / reg::fpgaDecoderClock);
    const int bits = static_cast<int>(reg::spitrig::patternBits.Of(control)) + 1;
    const BitPattern pattern{{wires.Value(reg::fpga::trigDataPhA), wires.Value(reg::fpga::trigDataPhB)},
                             {wires.Value(reg::fpga::trigDataEnA), wires.Value(reg::fpga::trigDataEnB)}};
    const auto decode = [=](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        const BusLine &clk = lines[0], &line = lines[1], &cs = lines[2];
        BitPattern history;
        int received = bits;  // what has begun before isn't compared
        Time last = from, begin = cs.Next(true, from);
        for (Time rise = clk.Next(true, from); rise != never; rise = clk.Next(true, rise)) {
            const bool isNew = byPause ? rise - last > pause : begin < rise;
            if (isNew) received = 0, history = {}, begin = cs.Next(true, rise);
            last = rise;
            if (!byPause && !cs.At(rise)) continue;
            history.Take(line.At(rise));
            if (++received == bits && pattern.Matches(history)) out.Match(rise);
        }
    };
    return {{clock, data, select}, decode, noForesight};
}

// ---- I2S

namespace {

struct I2sTrigger {
    reg::i2s::eChannel channel;
    reg::i2s::eTrigger kind;
    int bits;
    bool afterAbove, afterBelow, differs;
    std::uint32_t value, enable;

    std::int64_t Signed(std::uint32_t word) const {
        const int unused = 64 - bits;
        return static_cast<std::int64_t>(static_cast<std::uint64_t>(word) << unused) >> unused;
    }
    // `isArmed` belongs to the channel: whether a sample on the other side has come.
    bool Fires(std::uint32_t sample, bool& isArmed) const {
        const std::int64_t x = Signed(sample), low = Signed(value), high = Signed(enable);
        const auto crossing = [&](bool arms, bool fires) {
            const bool was = isArmed;
            isArmed = arms || (isArmed && !fires);
            return was && fires;
        };
        switch (kind) {
            case reg::i2s::eTrigger::equal:
                return (((sample ^ value) & enable) == 0) != differs;
            case reg::i2s::eTrigger::above:
                return afterBelow ? crossing(x <= low, x >= high) : x > low;
            case reg::i2s::eTrigger::below:
                return afterAbove ? crossing(x >= high, x <= low) : x < low;
            case reg::i2s::eTrigger::range:
                return (x >= low && x <= high) != differs;
        }
        return false;
    }
};

}  // namespace

DecoderModel ReadI2s(const DecoderWires& wires) {
    using namespace reg::i2s;
    const std::uint32_t control = wires.Value(reg::fpga::i2sControl), how = wires.Value(reg::fpga::i2sTrigControl);
    if ((control & disabled) != 0) return {};
    const auto line = [&](reg::Field<> field) { return wires.FpgaLine(static_cast<int>(field.Of(control))); };
    const bool isLate = (control & oneClockLate) != 0, isRight = (control & rightJustified) != 0;
    const int sent = static_cast<int>(sentBits.Of(control)) + 1, other = static_cast<int>(receivedBits.Of(control));
    const int skipped = isRight ? other : 0, wanted = isRight ? sent - other : std::min(sent, other + 1);
    const bool triggers = wires.Trigger() == reg::eExtTrigInput::i2s;
    const I2sTrigger trigger{channel.Of(how),
                             reg::i2s::trigger.Of(how),
                             static_cast<int>(triggerBits.Of(how)) + 1,
                             (how & afterAbove) != 0,
                             (how & afterBelow) != 0,
                             (how & differs) != 0,
                             wires.Value(reg::fpga::i2sTrigDataPH),
                             wires.Value(reg::fpga::i2sTrigDataEN)};

    const auto decode = [=](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        const BusLine &data = lines[0], &clock = lines[1], &select = lines[2];
        std::array<bool, 2> isArmed{};
        int clocks = -1;  // of this sample; -1: its start wasn't seen
        std::uint32_t part = 0, sample = 0;
        bool isLeft = false;
        const auto take = [&](Time at) {
            const int place = clocks++ - skipped;
            if (place < 0 || place >= wanted) return;
            const std::uint32_t level = data.At(at) ? 1 : 0;
            part = part << 1 | level;
            sample = sample << 1 | level;
            const int count = place % 8 + 1;
            if (count == 8 || place + 1 == wanted) {
                out.Word(at, (isLeft ? 3u : 1u) << 13 | static_cast<std::uint32_t>(place / 8) << 8 |
                                 static_cast<std::uint32_t>(count & 7) << 10 | part);
                part = 0;
            }
            const bool isChannel = trigger.channel == eChannel::either || (trigger.channel == eChannel::left) == isLeft;
            if (triggers && place + 1 == trigger.bits && isChannel && trigger.Fires(sample, isArmed[isLeft]))
                out.Match(at);
        };
        const auto end = [&](Time last) {
            const Time fall = clock.Next(false, last);  // half a clock later
            if (clocks >= 0 && fall != never) out.Word(fall, (clocks < sent ? 7u : isLeft ? 6u : 5u) << 13);
        };
        bool was = select.At(from);
        Time last = from;
        for (Time rise = clock.Next(true, from); rise != never; last = rise, rise = clock.Next(true, rise)) {
            const bool is = select.At(rise);
            const bool changes = is != was;
            was = is;
            if (changes && isLate) {  // this bit still belongs to the sample before
                if (clocks >= 0) take(rise);
                end(rise);
            } else if (changes) {
                end(last);
            }
            if (changes) clocks = 0, part = sample = 0, isLeft = is;
            if (clocks >= 0 && !(changes && isLate)) take(rise);
        }
    };
    return {{line(dataLine), line(clockLine), line(selectLine)}, decode, noForesight};
}

}  // namespace board
