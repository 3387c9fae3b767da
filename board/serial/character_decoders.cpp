// Buses that send characters, each with a start bit: LIN and UART.

#include <algorithm>
#include <cmath>

#include "board/serial/wires.h"
#include "registers/bus_frames.h"

namespace board {

// ---- LIN

namespace {

struct LinSetup {
    Time bit, late;
    int breakBits, standard;
    bool triggersOnParity, triggersOnChecksum;
    PatternTrigger pattern;
};

// The line is 1 at rest.
class LinWalk {
public:
    LinWalk(const LinSetup& setup, const BusLine& line, Decoded& out) : mSetup(setup), mLine(line), mOut(out) {}

    void Run(Time from) {
        for (Time fall = mLine.Next(false, from); fall != never;) {
            const Time rise = mLine.Next(true, fall);
            if (rise == never) return;
            if (IsBreak(fall, rise)) {
                fall = Frame(fall, rise);
                continue;
            }
            if (rise - fall > 5 * mSetup.bit) Put(fall, eWord::wakeUp);
            fall = mLine.Next(false, rise);
        }
    }

private:
    using eWord = reg::lin::eWord;
    static constexpr int pause = 14;  // bits: so long a rest ends a frame

    void Put(Time at, eWord word, std::uint32_t value = 0) { mOut.Word(at, reg::lin::word(word) | value); }
    bool IsBreak(Time fall, Time rise) const { return rise - fall > mSetup.bit * (4 * mSetup.breakBits - 1) / 4; }
    Time Sample(Time start, int place) const { return start + (place + 1) * mSetup.bit - mSetup.late; }

    // The next character's start; never when a pause or another frame comes before it.
    Time Next(Time after, int longest = pause) const {
        const Time fall = mLine.Next(false, after);
        const bool isNear = fall != never && fall - after < longest * mSetup.bit;
        return isNear && !IsBreak(fall, mLine.Next(true, fall)) ? fall : never;
    }
    // `take` gets each bit with the time at which it is read.
    template <class Take>
    std::uint8_t Character(Time start, Take take) {
        unsigned byte = 0;
        for (int place = 0; place < 8; ++place) {
            const Time at = Sample(start, place + 1);
            const bool level = mLine.At(at);
            byte |= (level ? 1u : 0) << place;
            take(level, at);
        }
        return static_cast<std::uint8_t>(byte);
    }

    Time Frame(Time start, Time rise) {
        Put(start, eWord::startOfFrame);
        const auto stop = [&](Time character) { return Sample(character, 9); };
        const auto ignore = [](bool, Time) {};
        const auto over = [&](Time last) {
            Put(last + mSetup.bit * 3 / 4, eWord::atRest);
            return mLine.Next(false, last);
        };
        const Time sync = Next(rise, 2 * pause);
        if (sync == never) return over(rise);
        if (Character(sync, ignore) != 0x55) Put(stop(sync), eWord::wrongSync);
        const Time header = Next(stop(sync));
        if (header == never) return over(stop(sync));

        reg::BitPattern history;
        int received = 0;
        const auto compare = [&](bool level, Time at) {
            history.Take(level);
            if (mSetup.pattern.Matches(history, ++received)) mOut.Match(at);
        };
        const std::uint8_t id = Character(header, compare);
        const bool isRight = id == reg::LinProtected(id & 63);
        Time last = stop(header);
        Put(last, isRight ? eWord::id : eWord::idWithWrongParity, id);
        if (!isRight && mSetup.triggersOnParity) mOut.Match(Sample(header, 8));
        constexpr double mostTime = 1.4, headerBits = 34;
        const auto bits = [&](Time until) {
            return static_cast<double>(until - start) / static_cast<double>(mSetup.bit);
        };
        if (bits(last) > mostTime * headerBits) Put(last + mSetup.bit / 2, eWord::headerTooLong);

        std::vector<std::uint8_t> bytes;
        std::vector<Time> starts;
        for (Time next = Next(last); next != never && mLine.At(stop(next)); next = Next(last)) {
            starts.push_back(next);
            bytes.push_back(Character(next, ignore));
            last = stop(next);
        }
        if (bytes.empty()) return over(last);
        const std::uint8_t sum = bytes.back();
        bytes.pop_back();
        for (std::size_t i = 0; i < bytes.size(); ++i) {
            compare(true, starts[i]);
            Character(starts[i], compare);
            Put(stop(starts[i]), eWord::byte, bytes[i]);
        }
        if (bits(last) > mostTime * (headerBits + 10 * static_cast<double>(starts.size())))
            Put(starts.back() + mSetup.bit, eWord::frameTooLong);
        const bool isSum = sum == reg::LinChecksum(id, bytes, mSetup.standard);
        Put(last, isSum ? eWord::checksum : eWord::wrongChecksum, sum);
        if (!isSum && mSetup.triggersOnChecksum) mOut.Match(Sample(starts.back(), 8));
        return mLine.Next(false, last);
    }

    const LinSetup& mSetup;
    const BusLine& mLine;
    Decoded& mOut;
};

}  // namespace

DecoderModel ReadLin(const DecoderWires& wires, int unit) {
    using enum reg::eExtTrigInput;
    const int block = unit == 0 ? 0 : reg::fpga::linControl_2 - reg::fpga::linControl;
    const std::uint32_t control = wires.Value(reg::fpga::linControl + block);
    if ((control & reg::lin::disabled) != 0) return {};
    const auto clocks = [&](reg::Fpga id, std::uint32_t more) {
        return FromSeconds((wires.Value(id + block) + more) / reg::fpgaDecoderClock);
    };
    const bool byPattern = wires.Trigger() == serialPattern;
    const Time bit = clocks(reg::fpga::linSmplDiv, 2);
    const LinSetup setup{
        bit,
        std::min(clocks(reg::fpga::linSmplPre, 0), bit - 1),
        11 + static_cast<int>(reg::lin::breakBits.Of(control)),
        (control & reg::lin::checksumCoversId) != 0 ? 2 : 1,
        wires.Trigger() == (unit == 0 ? linParity1 : linParity2),
        wires.Trigger() == (unit == 0 ? linChecksum1 : linChecksum2),
        byPattern ? ReadPatternTrigger(wires, reg::patternLin + static_cast<std::uint32_t>(unit)) : PatternTrigger{}};
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        LinWalk(setup, lines[0], out).Run(from);
    };
    return {{wires.FpgaLine(static_cast<int>(reg::lin::line.Of(control)))}, decode, 32 * setup.bit, setup.bit};
}

// ---- UART

namespace {

struct UartSetup {
    double bit;   // ticks
    Time preset;  // from the start bit's edge to where it is read
    int first, second;
    bool isReversed, hasParity, isOdd;

    bool triggers, triggersOnRx;
    reg::uart::eTrigger trigger;
    int comparedBits;
    std::uint32_t value;
    bool comparesSize, turnsRound, comparesBit9, bit9High;
    bool afterIdle;
    std::uint32_t character;  // after the idle time; 0 is the first one
    Time idle;

    int Bits() const { return first + second; }
    bool Fits(std::uint32_t data) const {
        if (comparesBit9 && ((data >> 8 & 1) != 0) != bit9High) return false;
        const std::uint32_t compared = comparesBit9 || comparedBits > 8 ? data & 0xFF : data;
        return (comparesSize ? compared < value : compared == value) != turnsRound;
    }
};

// The characters of one line.
class UartWalk {
public:
    UartWalk(const UartSetup& setup, const BusLine& line, bool isRx, Decoded& out)
        : mSetup(setup), mLine(line), mIsRx(isRx), mOut(out) {}

    void Run(Time from) {
        // Whoever comes into the middle waits for a character's length of rest.
        Time last = from, start = mLine.AfterRest(from, static_cast<Time>(mSetup.bit * (mSetup.Bits() + 2)));
        if (start == never) start = mLine.Next(false, from);
        while (start != never) {
            if (start - last >= mSetup.idle) mNumber = 0;
            const bool hasStop = Character(start, last);
            const Time rest = hasStop ? last : mLine.Next(true, last);
            const bool isBreak = !hasStop && mData == 0 && rest != never;
            if (isBreak) Put(rest, eWord::atRest);
            start = rest == never ? never : mLine.Next(false, rest);
            ++mNumber;
        }
    }

private:
    using eWord = reg::uart::eWord;
    using eTrigger = reg::uart::eTrigger;

    void Put(Time at, eWord word, std::uint32_t part = 0) {
        const std::uint32_t own = reg::uart::word(word) | part, other = reg::uart::word(eWord::nothing);
        mOut.Word(at, mIsRx ? own | other << reg::uart::txHalf : own << reg::uart::txHalf | other);
    }
    void Match(eTrigger kind, Time at) {
        const bool isLine = mSetup.trigger == eTrigger::parityError || mSetup.triggersOnRx == mIsRx;
        const bool isTurn = !mSetup.afterIdle || mNumber == mSetup.character;
        if (mSetup.triggers && isLine && mSetup.trigger == kind && isTurn) mOut.Match(at);
    }

    // Gives whether it has a stop bit, and where that is read.
    bool Character(Time start, Time& end) {
        const auto at = [&](int place) { return start + mSetup.preset + std::llround(place * mSetup.bit); };
        Put(start, eWord::startBit);
        Match(eTrigger::start, start);
        std::uint32_t parts[2] = {};
        bool isOdd = false;
        mData = 0;
        for (int place = 0; place < mSetup.Bits(); ++place) {
            const bool level = mLine.At(at(place + 1));
            const std::uint32_t bit = level ? 1 : 0;
            isOdd ^= level;
            std::uint32_t& part = parts[place < mSetup.first ? 0 : 1];
            const int inPart = place < mSetup.first ? place : place - mSetup.first;
            part = mSetup.isReversed ? part << 1 | bit : part | bit << inPart;
            mData = mSetup.isReversed ? mData << 1 | bit : mData | bit << place;
            if (place + 1 == mSetup.first) Put(at(place + 1), eWord::firstPart, part);
        }
        if (mSetup.Fits(mData)) Match(eTrigger::data, at(mSetup.Bits()));
        int stop = mSetup.Bits() + 1;
        bool isWrong = false;
        if (mSetup.hasParity) {
            isWrong = (mLine.At(at(stop)) != isOdd) != mSetup.isOdd;
            if (isWrong) Match(eTrigger::parityError, at(stop));
            ++stop;
        }
        end = at(stop);
        const bool hasStop = mLine.At(end);
        if (hasStop) Match(eTrigger::stop, end);
        if (hasStop)
            Put(end, isWrong ? eWord::secondWithWrongParity : eWord::secondPart, parts[1]);
        else
            Put(end, eWord::noStopBit);
        mOut.Count(end, mIsRx ? eBusEvent::frame : eBusEvent::second);
        if (isWrong || !hasStop) mOut.Count(end, eBusEvent::third);
        return hasStop;
    }

    const UartSetup& mSetup;
    const BusLine& mLine;
    bool mIsRx;
    Decoded& mOut;
    std::uint32_t mNumber = 0;  // of the character, counted from the last long pause on
    std::uint32_t mData = 0;
};

}  // namespace

DecoderModel ReadUart(const DecoderWires& wires, int unit) {
    using namespace reg::uart;
    const int block = unit == 0 ? 0 : reg::fpga::uartDivider_2 - reg::fpga::uartDivider;
    const std::uint32_t control = wires.Value(reg::fpga::uartControl + block),
                        how = wires.Value(reg::fpga::uartTrigControl + block);
    if ((control & disabled) != 0) return {};
    constexpr double clock = static_cast<double>(second) / reg::fpgaDecoderClock;
    const double half = (control & halfStep) != 0 ? 0.5 : 0;
    const UartSetup setup{
        (wires.Value(reg::fpga::uartDivider + block) + 2 + half) * clock,
        static_cast<Time>(wires.Value(reg::fpga::uartPreset + block) * clock),
        static_cast<int>(firstPart.Of(control)),
        static_cast<int>(secondPart.Of(control)),
        (control & highestFirst) != 0,
        (control & usesParity) != 0,
        (control & oddParity) != 0,
        wires.Trigger() == (unit == 0 ? reg::eExtTrigInput::uart1 : reg::eExtTrigInput::uart2),
        (how & triggersOnRx) != 0,
        trigger.Of(how),
        static_cast<int>(triggerBits.Of(how)) + 5,
        triggerValue.Of(how),
        (how & comparesSize) != 0,
        (how & turnsRound) != 0,
        (how & comparesBit9) != 0,
        (how & bit9High) != 0,
        (how & afterIdle) != 0,
        wires.Value(reg::fpga::uartByteTrig + block),
        FromSeconds(wires.Value(reg::fpga::uartIdleCount + block) / reg::fpgaDecoderClock),
    };

    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        UartWalk(setup, lines[0], true, out).Run(from);
        UartWalk(setup, lines[1], false, out).Run(from);
    };
    const auto bit = static_cast<Time>(setup.bit);
    return {.taps = {wires.FpgaLine(static_cast<int>(rxLine.Of(control))),
                     wires.FpgaLine(static_cast<int>(txLine.Of(control)))},
            .decode = decode,
            .foresight = 16 * bit,
            .bit = bit,
            .hasHalves = true,
            .past = setup.afterIdle ? setup.idle : 0};
}

}  // namespace board
