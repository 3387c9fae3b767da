#include <algorithm>

#include "board/serial/wires.h"
#include "registers/bus_frames.h"

namespace board {

namespace {

using reg::can::eTrigger;
using reg::can::eWord;

struct CanSetup {
    Time bit, late;  // how long a bit takes, and how long before its end it is sampled
    eTrigger trigger;
    int position;  // the bit that completes the pattern; the start bit is number 0
    reg::BitPattern pattern;
};

// Walks over the frames of a line that is 1 at rest.
class CanWalk {
public:
    CanWalk(const CanSetup& setup, const BusLine& line, Decoded& out) : mSetup(setup), mLine(line), mOut(out) {}

    void Run(Time from) {
        for (Time start = mLine.AfterRest(from, mSetup.bit * 21 / 2); start != never;) {
            Time free = Frame(start);
            start = mLine.Next(false, free);
            // What begins before the third bit of rest is no frame.
            while (start != never && start - free < mSetup.bit * 9 / 4) {
                Put(start, eWord::overload);
                mOut.Count(start, eBusEvent::second);
                if (mSetup.trigger == eTrigger::overload) mOut.Match(start + mSetup.bit / 2);
                free = Rest(start);
                Put(free, eWord::endOfFrame);
                mOut.busy.push_back({start, free});
                start = mLine.Next(false, free);
            }
        }
    }

private:
    // Half a bit before the end of the next eight ones at rest.
    Time Rest(Time from) const {
        const Time length = 8 * mSetup.bit - mSetup.bit / 2;
        Time rise = mLine.At(from) ? from : mLine.Next(true, from);
        while (rise != never) {
            const Time fall = mLine.Next(false, rise);
            if (fall == never || fall - rise >= length) return rise + length;
            rise = mLine.Next(true, fall);
        }
        return never - 1;
    }

    bool Raw() {
        const Time before = mSample;
        mSample = mStart + mSetup.bit - mSetup.late;
        const Time fall = mLine.Next(false, before);
        if (fall <= mSample && fall > mStart - mSetup.bit / 2) mSample = (mStart = fall) + mSetup.bit - mSetup.late;
        mStart += mSetup.bit;
        return mLine.At(mSample);
    }
    bool Stuffed() {
        const bool level = Raw();
        mRun = level == mLast ? mRun + 1 : 1;
        mLast = level;
        if (mRun == 6) mHasFailed = true;
        return level;
    }
    bool Bit() {
        if (mHasFailed) return true;
        if (mRun == 5) Stuffed();
        if (mHasFailed) return true;
        const bool level = Stuffed();
        mHistory.Take(level);
        mCrc.Take(level);
        if (++mNumber == mSetup.position && mSetup.trigger == eTrigger::data && mSetup.pattern.Matches(mHistory))
            mOut.Match(mSample);
        return level;
    }
    std::uint32_t Bits(int count) {
        std::uint32_t bits = 0;
        while (count-- > 0) bits = bits << 1 | (Bit() ? 1u : 0);
        return bits;
    }
    void Put(Time at, eWord word, std::uint32_t value = 0) { mOut.Word(at, reg::can::word(word) | value); }
    void PutField(eWord word, std::uint32_t value) {
        if (!mHasFailed) Put(mSample, word, value);
    }

    // Gives half a bit before the end of the frame, or of the error frame that cuts it off.
    Time Frame(Time start) {
        mFrame = mStart = start;
        mSample = start - 1;
        mRun = 0;
        mLast = true;
        mNumber = -1;
        mHasFailed = false;
        mHistory = {};
        mCrc = reg::canCrc;
        Put(start, eWord::startOfFrame);
        if (mSetup.trigger == eTrigger::start) mOut.Match(start);

        Bit();
        const std::uint32_t id = Bits(11);
        const auto putId = [&, at = mSample] {
            if (!mHasFailed) Put(at, eWord::idFirst, id);
        };
        bool isRemote = Bit();
        const bool isExtended = Bit();
        if (isExtended) {
            putId();
            PutField(eWord::idSecond, Bits(9));
            PutField(eWord::idThird, Bits(9));
            isRemote = Bit();
            Bits(2);
        } else {
            Bit();
            putId();
        }
        const std::uint32_t length = Bits(4);
        PutField(isExtended ? eWord::extendedLength : eWord::length, length | (isRemote ? reg::can::isRemote : 0));
        for (std::uint32_t i = 0; !isRemote && i < std::min(length, 8u); ++i) PutField(eWord::byte, Bits(8));
        const std::uint32_t expected = mCrc.value, high = Bits(8), afterHigh = 7;
        const Time highAt = mSample;
        const std::uint32_t crc = high << afterHigh | Bits(afterHigh);
        if (!mHasFailed && mRun == 5) Stuffed();
        if (mHasFailed) {
            mOut.Count(mSample, eBusEvent::stuffError);
            if (mSetup.trigger == eTrigger::stuffError) mOut.Match(mSample);
            return Fail(true);
        }
        const bool isWrong = crc != expected;
        Put(highAt, isWrong ? eWord::wrongCrcFirst : eWord::crcFirst, high);
        Put(mSample, isWrong ? eWord::wrongCrcSecond : eWord::crcSecond, (crc & 0x7F) << 1 | 1);

        if (!Raw()) return FailForm();
        if (isWrong && (mSetup.trigger == eTrigger::crcError || mSetup.trigger == eTrigger::allErrors))
            mOut.Match(mSample);
        const bool isUnanswered = Raw();
        if (isUnanswered) {
            mOut.Count(mSample, eBusEvent::ackError);
            if (mSetup.trigger == eTrigger::ackErrors || mSetup.trigger == eTrigger::allErrors) mOut.Match(mSample);
        }
        for (int i = 0; i < 8; ++i)
            if (!Raw()) return isWrong || isUnanswered ? Fail(false) : FailForm();
        Put(mSample, eWord::endOfFrame);
        mOut.Count(mSample, eBusEvent::frame);
        mOut.busy.push_back({start, mStart});
        return mStart - mSetup.bit / 2;
    }

    Time FailForm() {
        Put(mSample, eWord::wrongForm);
        return Fail(true);
    }

    // An error frame: six bits or more at 0, then eight at rest.
    Time Fail(bool isNews) {
        const Time at = mSample, end = Rest(at);
        Put(at + mSetup.bit / 2, eWord::errorFrame);
        Put(end, eWord::endOfErrorFrame);
        if (isNews && mSetup.trigger == eTrigger::allErrors) mOut.Match(at);
        const Time fall = mLine.At(at) ? mLine.Next(false, at) : at, flag = at + 5 * mSetup.bit;
        if (fall != never && mLine.Next(true, fall) - fall > 4 * mSetup.bit) {
            mOut.Count(flag, eBusEvent::third);
            if (mSetup.trigger == eTrigger::errorFrame) mOut.Match(flag);
        }
        mOut.busy.push_back({mFrame, end});
        return end;
    }

    const CanSetup& mSetup;
    const BusLine& mLine;
    Decoded& mOut;
    Time mFrame = 0, mStart = 0, mSample = 0;  // starts of the frame and its next bit, and where the last one was read
    int mRun = 0, mNumber = 0;
    bool mLast = true, mHasFailed = false;
    reg::BitPattern mHistory;
    reg::Crc mCrc = reg::canCrc;
};

}  // namespace

DecoderModel ReadCan(const DecoderWires& wires, int unit) {
    using namespace reg::can;
    const int block = 12 * unit;
    const std::uint32_t control = wires.Value(reg::serCAN1cntrl1 + block);
    if ((control & disabled) != 0) return {};
    Tap line = wires.AsicInput(static_cast<int>(reg::eDecoderInput::can) + unit);
    line.inverted ^= (control & inverted) != 0;
    const auto clocks = [&](reg::Asic id, std::uint32_t more) {
        return FromSeconds((wires.Value(id + block) + more) / reg::can::clock);
    };
    const Time bit = clocks(reg::serCAN1div, 2);
    CanSetup setup{bit,
                   std::min(clocks(reg::serCAN1pre, 0), bit - 1),
                   reg::can::trigger.Of(control),
                   static_cast<int>(wires.Value(reg::serCAN1cntrl2 + block)),
                   {}};
    for (int i = 0; i < 4; ++i) {
        setup.pattern.value[static_cast<std::size_t>(i)] = wires.Value(reg::serCAN1trgPhA + block + i);
        setup.pattern.enable[static_cast<std::size_t>(i)] = wires.Value(reg::serCAN1trgEnA + block + i);
    }
    const auto decode = [setup](std::span<const BusLine> lines, Time from, Time, Decoded& out) {
        CanWalk(setup, lines[0], out).Run(from);
    };
    return {{line}, decode, 32 * setup.bit, setup.bit};
}

}  // namespace board
