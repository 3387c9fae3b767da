/*
 * Collects the parts of I2S samples until a word says that the left or right one is complete, then
 * puts its value and a stop. There are no start packets: mStart remembers where the last sample
 * ended, and the value or error is opened there. Receiver and sender may have different word
 * sizes, which Value evens out.
 */
#include <algorithm>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::i2s::eWord;
using reg::i2s::bitsInPart, reg::i2s::part, reg::i2s::word;

class cI2sReader : public cPacketReader {
public:
    cI2sReader(const tBusDecodeSetup& setup, const tReaderLine& line)
        : cPacketReader(setup),
          mSize(static_cast<std::uint32_t>(setup.i2sRxWordSize)),
          mSent(static_cast<std::uint32_t>(setup.i2sTxWordSize)),
          mStart(line.first) {
        mBase = setup.i2sBase;
    }

    // One follows the other while the clock runs.
    bool IsInFrameAt(std::int32_t sample) const override { return mInFrame || sample - mStart <= mLength; }

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t first) const override {
        return word.Of(first) != unreadable && word.Of(first) != wrongClocks;
    }

    void Take(std::uint32_t taken) override {
        const reg::i2s::eWord code = word.Of(taken);
        switch (code) {
            case rightPart:
            case rightLastPart:
            case leftPart:
            case leftLastPart: {
                // A count of 0 stands for a full 8 bits. The first part is the highest: 0xAB with
                // count 0, then 0xC with count 4, make 0xABC and 12 bits.
                const std::uint32_t count = bitsInPart.Of(taken), bits = count == 0 ? 8 : count;
                if (part.Of(taken) == 0) mValue = mBits = 0;
                mValue = mValue << bits | (taken & 0xFF & ((1u << bits) - 1));
                mBits += bits;
                mInFrame = true;
                return;
            }
            case rightComplete:
            case leftComplete:
                // With parts missing no value is put, but the stop still is.
                if (mBits == std::min(mSize, mSent)) {
                    Put(code == rightComplete ? i2sRight : i2sLeft, Value(), mSize);
                    OpenAt(mStart);
                }
                // Stop puts nothing outside of a frame, and after a loss there may be none.
                mInFrame = true;
                // Both sizes travel in the stop's bits, the sender's in the upper byte: 24 and 16
                // give 0x1018.
                Stop(mSize | mSent << 8);
                return BeginSample();
            default:
                PutPoint(i2sError);
                OpenAt(mStart);
                return BeginSample();
        }
    }
    void Resume(std::uint32_t taken) override {
        mValue = mBits = 0;
        if (word.Of(taken) >= rightComplete) return Take(taken);
        // A later part is useless without the first, so reading waits for the next sample.
        if (part.Of(taken) != 0) return;
        Stop();  // the sample before
        mStart = Sample();
        Take(taken);
    }
    void BeginSample() {
        mValue = mBits = 0;
        // Must come before mStart moves on. IsInFrameAt uses this length to bridge the time until
        // the next sample's first part.
        mLength = Sample() - mStart;
        mStart = Sample();
    }

    // As wide as the receiver's words. What the sender doesn't fill is below it.
    std::uint32_t Value() const {
        std::uint32_t value = mValue;
        if (mSize > mSent) value <<= mSize - mSent;
        if (mBase != eBusBase::decimal || mSize >= 32) return value;
        const std::uint32_t sign = 1u << (mSize - 1);
        // Extends the sign to 32 bits: with 16 bits, 0xABC0 becomes 0x2BC0 and then 0xFFFFABC0,
        // which is -21568 as a signed number.
        return (value ^ sign) - sign;
    }

    std::uint32_t mSize, mSent;
    std::uint32_t mValue = 0, mBits = 0;  // of the parts that have come
    std::int32_t mStart, mLength = 0;     // of this sample, and of the last one
};

constexpr tListerColumn columns[] = {
    timeColumn, busColumn, {"Left Channel", 11}, {"Right Channel", 11}, {"Errors", 30}};

bool CanRead(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) {
    // The sizes decide how many bits complete a sample; the number base only matters for display
    // and may differ.
    return acquired.i2sTxWordSize == wanted.i2sTxWordSize && acquired.i2sRxWordSize == wanted.i2sRxWordSize;
}

const cProtocolReaders i2s(
    {{eSerialDecodeMode::i2s,
      {.name = "I2S", .make = ReadBy<cI2sReader>, .list = {columns, 0, 3500}, .canRead = CanRead}}});

}  // namespace
}  // namespace orvista
