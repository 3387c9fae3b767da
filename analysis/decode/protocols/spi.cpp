/*
 * Collects the bits of an SPI line into words of the size set up and puts them into the list. Take
 * opens and closes frames, Add joins the parts in the set bit order, and Complete puts the value
 * and clears the collection. A word longer than 8 bits comes in several parts, so a gap in the
 * record leaves it torn, and parts are then skipped until the next frame opens.
 */
#include <algorithm>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using reg::spi::eWord, reg::spi::word;

class cSpiReader : public cPacketReader {
public:
    cSpiReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t first) const override { return word.Of(first) != eWord::opens; }

    void Take(std::uint32_t taken) override {
        // More than 8 would make 8 - bits in Add wrap around, as both are unsigned.
        const std::uint32_t byte = taken & 0xFF, bits = std::min(reg::spi::bitsInWord.Of(taken), 8u);
        const eWord code = word.Of(taken);
        if (code == eWord::unreadable) return Put(unknown, byte);
        if (code == eWord::opens) {
            mValue = mBits = 0;
            mIsTorn = false;
            return Start();
        }
        if (!mInFrame) return;
        if (bits > 0) Add(byte, bits);
        if (code != eWord::closes) return;
        // A frame may close before a word is full; what has come is put with its real number of
        // bits.
        if (mBits > 0) Complete();
        Stop();
    }

    void Resume(std::uint32_t taken) override {
        mValue = mBits = 0;
        mIsTorn = mSetup.spiWordSize > 8;
        if (word.Of(taken) != eWord::bits) Take(taken);
    }

    // With lsbFirst the new bits lie at the top of the byte: 3 bits in 0xA0 are 101, and behind 8
    // earlier bits they add 0x500. Otherwise they lie at the bottom, and the earlier ones move up.
    void Add(std::uint32_t byte, std::uint32_t bits) {
        if (mIsTorn) return;
        const auto size = static_cast<std::uint32_t>(mSetup.spiWordSize);
        if (mSetup.spiBitOrder == eBitOrder::lsbFirst)
            mValue |= byte >> (8 - bits) << mBits;
        else
            mValue = mValue << bits | byte;
        mBits += bits;
        // Up to a word size of 8 a part is a word of its own, even when it has fewer bits.
        if (size <= 8 || mBits >= size) Complete();
    }

    void Complete() {
        Put(data, mValue, mBits);
        mValue = mBits = 0;
    }

    std::uint32_t mValue = 0, mBits = 0;  // of the parts that have come
    bool mIsTorn = false;                 // nobody knows any more which part comes next
};

constexpr tListerColumn columns[] = {timeColumn, busColumn, {"MOSI", 27}, {"MISO", 27}, {"Errors", 7}};

// Add needs both settings to put the parts together, so a record taken with others can't be read.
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
