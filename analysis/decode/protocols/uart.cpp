/*
 * Reads one of the two UART lines that share a record word and turns its codes into characters.
 * Take keeps the first part of a character in mFirst until the second part arrives; Complete joins
 * them by bit order and lets TypeOf compare the value with the frame id. After a gap, Resume keeps
 * the place in mLostAt, and the next code that says something decides whether a character began in
 * between.
 */
#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::uart::eWord;

class cUartReader : public cPacketReader {
public:
    cUartReader(const tBusDecodeSetup& setup, const tReaderLine& line)
        : cPacketReader(setup),
          mShift(line.number == 0 ? 0 : reg::uart::txHalf),
          mSize(static_cast<std::uint32_t>(setup.uartDataBits)) {
        mBase = setup.uartBase;
        // The first part has 4 bits of 8, 3 of 7 and 4 of 9. All 5 bits of the shortest character
        // count as the first part.
        mFirstSize = mSize == 5 ? 5 : mSize / 2;
    }

private:
    using enum ePacketType;

    reg::uart::eWord Code(std::uint32_t taken) const { return reg::uart::word.Of(taken >> mShift); }
    bool IsAliased(std::uint32_t taken) const override { return Code(taken) == tooMany; }
    bool BeginsInside(std::uint32_t first) const override {
        const reg::uart::eWord code = Code(first);
        return code != atRest && code != startBit && code != nothing;
    }

    void Resume(std::uint32_t) override {
        mFirst.reset();
        mLostAt = Sample();
    }
    // Unless a start follows, a character has begun among the lost words.
    void FindStart(bool hasFirst) {
        using enum ePacketType;
        if (mInFrame) {
            PutAt(*mLostAt, stop);
            PutAt(*mLostAt, start);
            if (!hasFirst) PutAt(*mLostAt, aliased);
        }
        mInFrame = true;
    }

    void Take(std::uint32_t taken) override {
        const std::uint32_t part = reg::uart::part.Of(taken >> mShift);
        // Returning before mLostAt is reset keeps the gap pending until a code with a meaning
        // comes.
        if (Code(taken) == nothing) return;
        if (mLostAt && Code(taken) != startBit && Code(taken) != atRest) FindStart(Code(taken) == firstPart);
        mLostAt.reset();
        switch (Code(taken)) {
            case atRest:
                Put(idle);
                mInFrame = false;
                return;
            case startBit:
                mFirst.reset();
                return Start();
            case firstPart:
                mFirst = part;
                return;
            case noStopBit:
                Put(unknown);
                return Stop();
            case secondPart:
                return Complete(part, false);
            case secondWithWrongParity:
                return Complete(part, true);
            default:
                return;
        }
    }

    // With 8 bits, 0x5 first and 0xA second give 0xA5 for lsbFirst, else 0x5A. Without a first
    // part no value is put, but the frame still stops.
    void Complete(std::uint32_t second, bool isWrong) {
        if (mFirst) {
            const std::uint32_t value = mSetup.uartBitOrder == eBitOrder::lsbFirst
                                            ? *mFirst | second << mFirstSize
                                            : second | *mFirst << (mSize - mFirstSize);
            Put(isWrong ? parityError : TypeOf(value), value, mSize);
        }
        mFirst.reset();
        Stop();
    }
    ePacketType TypeOf(std::uint32_t value) const {
        if (!mSetup.uartFrameId) return data;
        // Of 9 bits the top one stays out of the comparison: 0x141 equals a frame id of 0x41. An
        // unequal value has a type of its own with 9 bits alone.
        const std::uint32_t compared = mSize == 9 ? value & 0xFF : value;
        if (compared == static_cast<std::uint32_t>(*mSetup.uartFrameId)) return uartEqual;
        return mSize == 9 ? uartNotEqual : data;
    }

    int mShift;
    std::uint32_t mSize, mFirstSize;  // in bits
    std::optional<std::uint32_t> mFirst;
    std::optional<std::int32_t> mLostAt;
};

constexpr tListerColumn columns[] = {timeColumn, busColumn, {"Rx", 9}, {"Tx", 9}, {"Errors", 34}};

// These two settings fix how the parts are joined. Base and frame id may differ, as they are
// applied during reading.
bool CanRead(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) {
    return acquired.uartDataBits == wanted.uartDataBits && acquired.uartBitOrder == wanted.uartBitOrder;
}

const cProtocolReaders uart(
    {{eSerialDecodeMode::uart,
      {.name = "UART", .make = ReadBy<cUartReader>, .list = {columns, 0, 3500}, .lines = 2, .canRead = CanRead}}});

}  // namespace
}  // namespace orvista
