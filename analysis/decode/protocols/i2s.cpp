#include <algorithm>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

// Samples come in parts of up to eight bits, the more significant ones first.
enum eI2sCode : std::uint32_t {
    fault = 0,
    rightPart = 1,
    rightLastPart = 2,
    leftPart = 3,
    leftLastPart = 4,
    rightComplete = 5,
    leftComplete = 6,
    clockFault = 7,
};

class cI2sReader : public cPacketReader {
public:
    cI2sReader(const tBusDecodeSetup& setup, const tReaderLine&)
        : cPacketReader(setup),
          mSize(static_cast<std::uint32_t>(setup.i2sRxWordSize)),
          mSent(static_cast<std::uint32_t>(setup.i2sTxWordSize)) {
        mBase = setup.i2sBase;
    }

private:
    using enum ePacketType;

    static std::uint32_t Code(std::uint32_t word) { return word >> 13 & 7; }
    bool BeginsInside(std::uint32_t word) const override {
        const std::uint32_t code = Code(word), part = word >> 8 & 3;
        return code != fault && code != clockFault && !(code <= leftLastPart && part == 0);
    }

    void Take(std::uint32_t word) override {
        const std::uint32_t code = Code(word);
        switch (code) {
            case rightPart:
            case rightLastPart:
            case leftPart:
            case leftLastPart: {
                const std::uint32_t count = word >> 10 & 7, bits = count == 0 ? 8 : count;
                if ((word >> 8 & 3) == 0) mValue = mBits = 0;
                mValue = mValue << bits | (word & 0xFF & ((1u << bits) - 1));
                mBits += bits;
                mInFrame = true;
                return;
            }
            case rightComplete:
            case leftComplete:
                if (mBits == std::min(mSize, mSent)) Put(code == rightComplete ? i2sRight : i2sLeft, Value(), mSize);
                mValue = mBits = 0;
                mInFrame = true;
                return Stop(mSize | mSent << 8);
            default:
                mValue = mBits = 0;
                return PutPoint(i2sError);
        }
    }

    // As wide as the receiver's words. What the sender doesn't fill is below it.
    std::uint32_t Value() const {
        std::uint32_t value = mValue;
        if (mSize > mSent) value <<= mSize - mSent;
        if (mBase != eBusBase::decimal || mSize >= 32) return value;
        const std::uint32_t sign = 1u << (mSize - 1);
        return (value ^ sign) - sign;
    }

    std::uint32_t mSize, mSent;
    std::uint32_t mValue = 0, mBits = 0;  // of the parts that have come
};

constexpr tListerColumn columns[] = {
    timeColumn, busColumn, {"Left Channel", 11}, {"Right Channel", 11}, {"Errors", 30}};

bool CanRead(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) {
    return acquired.i2sTxWordSize == wanted.i2sTxWordSize && acquired.i2sRxWordSize == wanted.i2sRxWordSize;
}

const cProtocolReaders i2s(
    {{eSerialDecodeMode::i2s,
      {.name = "I2S", .make = ReadBy<cI2sReader>, .list = {columns, 0, 3500}, .canRead = CanRead}}});

}  // namespace
}  // namespace orvista
