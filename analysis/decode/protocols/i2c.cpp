/*
 * Reads I2C words, which carry flags beside a byte instead of a code. Take tests the flags in a
 * fixed order: unreadable, start, rest, and only within a frame addresses and data.
 */
#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using namespace reg::i2c;

class cI2cReader : public cPacketReader {
public:
    cI2cReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t word) const override { return !(word & (started | atRest)); }

    void Take(std::uint32_t word) override {
        const std::uint32_t byte = word & 0xFF;
        // Compared with the whole mask, since a part of its bits alone doesn't make a word
        // unreadable.
        if ((word & unreadable) == unreadable) return Put(unknown, byte);
        if (word & started) return Start();
        if (word & atRest) return Stop();
        if (!mInFrame) return;
        const int refused = word & acknowledged ? 0 : 1;  // the type behind
        if (!(word & (reads | writes))) return Put(After(i2cData, refused), byte);
        const bool isRead = word & reads, isWide = mSetup.i2cAddress == eAddrModeSelect::bits8;
        // A repeated start only changes the address's type; the frame stays open without a new
        // start packet.
        const ePacketType first =
            word & restarted ? (isRead ? i2cRestartRead : i2cRestartWrite) : (isRead ? i2cRead : i2cWrite);
        // With 8 bit addresses the direction becomes the lowest bit: 0x50 shows as 0xA1 for a
        // read, 0xA0 for a write.
        Put(After(first, refused), isWide ? byte * 2 + isRead : byte);
    }

    void Resume(std::uint32_t word) override {
        if (word & (started | atRest)) Take(word);
    }

    static ePacketType After(ePacketType type, int steps) {
        // Relies on packet_kinds.inc: the number after each of these types must belong to the same
        // item without acknowledge.
        return static_cast<ePacketType>(static_cast<int>(type) + steps);
    }
};

constexpr tListerColumn columns[] = {timeColumn,   busColumn,          {"Restart", 5}, {"Address", 6},
                                     {"Data", 24}, {"Missing Ack", 8}, {"Errors", 7}};

const cProtocolReaders i2c({{eSerialDecodeMode::i2c, {"I2C", ReadBy<cI2cReader>, {columns, 5, 2000}}}});

}  // namespace
}  // namespace orvista
