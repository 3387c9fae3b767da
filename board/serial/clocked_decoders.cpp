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

constexpr Time noForesight = 0;

}  // namespace

// ---- I2C

namespace {

struct I2cTrigger {
    reg::i2c::eTrigger kind;
    int bits;  // after which the pattern is compared
    BitPattern pattern;
    reg::i2c::eCompare compare;  // of the second data word
    std::uint32_t value, enable;

    bool Fits(std::uint32_t byte) const {
        switch (compare) {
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
};

class I2cWalk {
public:
    I2cWalk(const I2cTrigger& trigger, const BusLine& clock, const BusLine& data, Decoded& out)
        : mTrigger(trigger), mClock(clock), mData(data), mOut(out) {}

    void Run(Time from) {
        for (Time rise = mClock.Next(true, from), edge = mData.Next(from); rise != never || edge != never;) {
            if (edge < rise) {
                if (mClock.At(edge)) mData.At(edge) ? Stop(edge) : Start(edge);
                edge = mData.Next(edge);
            } else {
                // The rise before a stop or a repeated start is taken for a bit as well; nothing comes of that one.
                if (mIsIn) Bit(rise, mData.At(rise));
                rise = mClock.Next(true, rise);
            }
        }
    }

private:
    using eTrigger = reg::i2c::eTrigger;

    void Match(eTrigger kind, Time at) {
        if (mTrigger.kind == kind) mOut.Match(at);
    }
    void Start(Time at) {
        mOut.Word(at, reg::i2c::started);
        Match(mIsIn ? eTrigger::restart : eTrigger::start, at);
        mIsRepeated = mIsIn;
        mIsIn = mIsAddress = true;
        mIsArmed = false;
        mBitsInByte = mReceived = 0;
        mHistory = {};
    }
    void Stop(Time at) {
        if (!mIsIn) return;
        mOut.Word(at, reg::i2c::atRest);
        Match(eTrigger::stop, at);
        mIsIn = false;
    }
    void Bit(Time at, bool level) {
        mHistory.Take(level);
        const bool isSecond = mIsArmed;
        if (++mReceived == mTrigger.bits && mTrigger.pattern.Matches(mHistory)) {
            Match(eTrigger::data, at);
            mIsArmed = mTrigger.kind == eTrigger::eeprom;
        }
        if (++mBitsInByte <= 8) mByte = (mByte << 1 | (level ? 1u : 0)) & 0xFF;
        if (isSecond && mBitsInByte == 8 && mTrigger.Fits(mByte)) {
            mOut.Match(at);
            mIsArmed = false;
        }
        if (mBitsInByte == 9) EndByte(at, !level);
    }
    void EndByte(Time at, bool isAcknowledged) {
        using namespace reg::i2c;
        std::uint32_t word = mByte;
        if (mIsAddress) word = mByte >> 1 | ((mByte & 1) != 0 ? reads : writes) | (mIsRepeated ? restarted : 0);
        mOut.Word(at, word | (isAcknowledged ? acknowledged : 0));
        if (mTrigger.pattern.Matches(mHistory)) Match(eTrigger::missingAck, at);
        mIsAddress = false;
        mBitsInByte = 0;
    }

    const I2cTrigger& mTrigger;
    const BusLine &mClock, &mData;
    Decoded& mOut;
    bool mIsIn = false, mIsAddress = false, mIsRepeated = false, mIsArmed = false;
    int mBitsInByte = 0, mReceived = 0;
    std::uint32_t mByte = 0;
    BitPattern mHistory;
};

}  // namespace

DecoderModel ReadI2c(const DecoderWires& wires, int unit) {
    using namespace reg::i2c;
    const int block = 8 * unit;
    const std::uint32_t control = wires.Value(reg::serI2C1cntrl1 + block);
    if ((control & disabled) != 0) return {};
    Tap clock = wires.AsicInput(static_cast<int>(reg::eDecoderInput::i2cClock) + 2 * unit),
        data = wires.AsicInput(static_cast<int>(reg::eDecoderInput::i2cClock) + 2 * unit + 1);
    clock.inverted ^= (control & clockInverted) != 0;
    data.inverted ^= (control & dataInverted) != 0;
    const I2cTrigger setup{.kind = trigger.Of(control),
                           .bits = static_cast<int>(patternBits.Of(control)) + 1,
                           .pattern = ReadPattern(wires, reg::serI2C1trgPhMd1 + block, reg::serI2C1trgPhLd1 + block,
                                                  reg::serI2C1trgEnMd1 + block, reg::serI2C1trgEnLd1 + block),
                           .compare = compare.Of(control),
                           .value = wires.Value(reg::serI2C1trgPhd2 + block),
                           .enable = wires.Value(reg::serI2C1trgEnd2 + block)};
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        I2cWalk(setup, lines[0], lines[1], out).Run(from);
    };
    return {.taps = {clock, data}, .decode = decode, .restWord = atRest};
}

// ---- SPI

namespace {

struct SpiSetup {
    std::array<int, 2> widths;  // bits of a word's two parts; one of up to eight bits is a part
    bool isReversed;
    std::optional<Time> pause;  // in place of a chip select
    int bits;                   // after which the pattern is compared
    BitPattern pattern;
};

class SpiWalk {
public:
    SpiWalk(const SpiSetup& setup, const BusLine& clock, const BusLine& data, Decoded& out)
        : mSetup(setup), mClock(clock), mData(data), mOut(out) {}

    void RunSelected(const BusLine& select, Time from) {
        for (Time start = select.Next(true, from); start != never;) {
            const Time end = select.Next(false, start);
            Frame(start, end, mClock.Next(true, start));
            start = end == never ? never : select.Next(true, end);
        }
    }
    // The first clock after a pause opens a frame, just before it brings its first bit.
    void RunPaused(Time from) {
        Time last = from;
        for (Time rise = mClock.Next(true, from); rise != never;) {
            if (rise - last <= *mSetup.pause) {
                last = rise;
                rise = mClock.Next(true, rise);
                continue;
            }
            rise = Frame(rise - nanosecond, never, rise);
            last = rise == never ? rise : rise - *mSetup.pause - 1;
        }
    }

private:
    using eWord = reg::spi::eWord;

    // Gives the first clock behind it.
    Time Frame(Time start, Time end, Time rise) {
        BitPattern history;
        int received = 0;
        Time last = start;
        mPart = 0, mCount = 0, mWhich = 0;
        mOut.Word(start, reg::spi::word(eWord::opens));
        const auto isOver = [&] { return mSetup.pause && rise - last > *mSetup.pause && rise != last; };
        for (; rise != never && rise < end && !isOver(); rise = mClock.Next(true, rise)) {
            const std::uint32_t bit = mData.At(rise) ? 1 : 0;
            history.Take(bit != 0);
            if (++received == mSetup.bits && mSetup.pattern.Matches(history)) mOut.Match(rise);
            mPart = mSetup.isReversed ? mPart | bit << mCount : mPart << 1 | bit;
            last = rise;
            if (++mCount == mSetup.widths[mWhich]) PutPart(rise);
        }
        const Time closed = mSetup.pause ? last + *mSetup.pause : end;
        if (mCount > 0) PutPart(last + 1);
        if (closed != never) mOut.Word(closed, reg::spi::word(eWord::closes));
        return rise;
    }
    void PutPart(Time at) {
        const std::uint32_t value = mSetup.isReversed ? mPart << (8 - mCount) : mPart;
        mOut.Word(at, reg::spi::word(eWord::bits) | reg::spi::bitsInWord(static_cast<std::uint32_t>(mCount)) | value);
        mPart = 0, mCount = 0, mWhich ^= 1;
    }

    const SpiSetup& mSetup;
    const BusLine &mClock, &mData;
    Decoded& mOut;
    std::uint32_t mPart = 0;  // of the word, with its bits and its place
    int mCount = 0;
    std::size_t mWhich = 0;
};

}  // namespace

DecoderModel ReadSpi(const DecoderWires& wires, int unit) {
    using namespace reg::spi;
    const int block = 7 * unit, slot = static_cast<int>(reg::eDecoderInput::spiClock) + 3 * unit;
    const std::uint32_t control = wires.Value(reg::serSPI1cntrl1 + block),
                        framing = wires.Value(reg::serSPI1cntrl2 + block);
    const int width = static_cast<int>(wordBits.Of(control));
    if ((control & disabled) != 0 || width == 0) return {};
    Tap clock = wires.AsicInput(slot), data = wires.AsicInput(slot + 1), select = wires.AsicInput(slot + 2);
    clock.inverted ^= (control & clockFalls) != 0;
    data.inverted ^= (control & dataInverted) != 0;
    select.inverted ^= (control & selectedLow) != 0;

    SpiSetup setup{.widths = {width, width + ((control & oddWidth) != 0 ? 1 : 0)},
                   .isReversed = (framing & lowestFirst) != 0,
                   .pause = {},
                   .bits = static_cast<int>(reg::spi::patternBits.Of(framing)) + 1,
                   .pattern = ReadPattern(wires, reg::serSPI1trgPhM + block, reg::serSPI1trgPhL + block,
                                          reg::serSPI1trgEnM + block, reg::serSPI1trgEnL + block)};
    if ((framing & framedByPause) != 0)
        setup.pause = FromSeconds((wires.Value(reg::serSPI1timeout + block) + 2) / pauseClock);
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        SpiWalk walk(setup, lines[0], lines[1], out);
        setup.pause ? walk.RunPaused(from) : walk.RunSelected(lines[2], from);
    };
    return {{clock, data, select}, decode, setup.pause ? 2 * *setup.pause : noForesight};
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
                out.Word(at, word(isLeft ? eWord::leftPart : eWord::rightPart) |
                                 reg::i2s::part(static_cast<std::uint32_t>(place / 8)) |
                                 bitsInPart(static_cast<std::uint32_t>(count)) | part);
                part = 0;
            }
            const bool isChannel = trigger.channel == eChannel::either || (trigger.channel == eChannel::left) == isLeft;
            if (triggers && place + 1 == trigger.bits && isChannel && trigger.Fires(sample, isArmed[isLeft]))
                out.Match(at);
        };
        const auto end = [&](Time last) {
            const Time fall = clock.Next(false, last);  // half a clock later
            if (clocks >= 0 && fall != never) {
                const eWord complete = isLeft ? eWord::leftComplete : eWord::rightComplete;
                out.Word(fall, word(clocks < sent ? eWord::wrongClocks : complete));
            }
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
