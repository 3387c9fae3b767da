#include <algorithm>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

enum class eSpiCode : std::uint32_t { unreadable, closes, opens, data };

// Words of more than eight bits come in two parts, in the order of the wire. Bits that are sent lowest first stand at
// the top of their byte.
class cSpiReader : public cPacketReader {
public:
    cSpiReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t word) const override { return Code(word) != eSpiCode::opens; }
    static eSpiCode Code(std::uint32_t word) { return eSpiCode{word >> 12 & 7}; }

    void Take(std::uint32_t word) override {
        const std::uint32_t byte = word & 0xFF, bits = std::min(word >> 8 & 15, 8u);
        if (Code(word) == eSpiCode::unreadable) return Put(unknown, byte);
        if (Code(word) == eSpiCode::opens) {
            mValue = mBits = 0;
            return Start();
        }
        if (!mInFrame) return;
        if (bits > 0) Add(byte, bits);
        if (Code(word) != eSpiCode::closes) return;
        if (mBits > 0) Complete();
        Stop();
    }

    void Add(std::uint32_t byte, std::uint32_t bits) {
        const auto size = static_cast<std::uint32_t>(mSetup.spiWordSize);
        if (mSetup.spiBitOrder == eBitOrder::lsbFirst)
            mValue |= byte >> (8 - bits) << mBits;
        else
            mValue = mValue << bits | byte;
        mBits += bits;
        if (size <= 8 || mBits >= size) Complete();
    }

    void Complete() {
        Put(data, mValue, mBits);
        mValue = mBits = 0;
    }

    std::uint32_t mValue = 0, mBits = 0;  // of the parts that have come
};

constexpr tListerColumn columns[] = {timeColumn, busColumn, {"MOSI", 27}, {"MISO", 27}};

bool CanRead(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) {
    return acquired.spiWordSize == wanted.spiWordSize && acquired.spiBitOrder == wanted.spiBitOrder;
}

const cProtocolReaders spi({{eSerialDecodeMode::spi,
                             {.name = "SPI",
                              .make = ReadBy<cSpiReader>,
                              .list = {columns, 3, 4300},
                              .lines = 2,
                              .hasTwoDecoders = true,
                              .canRead = CanRead}}});

}  // namespace
}  // namespace orvista
