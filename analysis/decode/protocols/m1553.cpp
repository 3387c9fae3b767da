#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

// A code stands above a byte.
enum eM1553Code : std::uint32_t {
    unreadable = 0,
    wrongSync = 1,
    wrongManchester = 2,
    commandWithWrongParity = 3,  // the low byte, as in the next ones
    dataWithWrongParity = 4,
    commandLow = 5,
    dataLow = 6,
    commandHigh = 7,
    dataHigh = 8,
    commandSync = 9,
    dataSync = 10,
    idleBus = 11,
    noSync = 12,
};

class cM1553Reader : public cPacketReader {
public:
    cM1553Reader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) { mBase = setup.m1553Base; }

private:
    using enum ePacketType;

    static std::uint32_t Code(std::uint32_t word) { return word >> 8 & 15; }
    bool BeginsInside(std::uint32_t word) const override {
        const std::uint32_t code = Code(word);
        return code != commandSync && code != dataSync && code != idleBus && code != wrongSync && code != noSync;
    }

    void Take(std::uint32_t word) override {
        const std::uint32_t byte = word & 0xFF;
        switch (Code(word)) {
            case wrongSync:
            case noSync:
                return PutPoint(syncError);
            case wrongManchester:
                Put(manchesterError);
                return Stop();
            case commandWithWrongParity:
                return Complete(m1553CommandParityError, byte);
            case dataWithWrongParity:
                return Complete(m1553DataParityError, byte);
            case commandLow:
                return Complete(m1553Command, byte);
            case dataLow:
                return Complete(m1553Data, byte);
            case commandHigh:
            case dataHigh:
                mHigh = byte;
                return;
            case commandSync:
            case dataSync:
                mHigh.reset();
                return Start();
            case idleBus:
                Put(idle);
                mInFrame = false;
                return;
            default:
                return Put(unknown, byte);
        }
    }
    void Complete(ePacketType type, std::uint32_t low) {
        if (mHigh) Put(type, *mHigh << 8 | low);  // else the record has begun within the word
        mHigh.reset();
        Stop();
    }

    std::optional<std::uint32_t> mHigh;
};

constexpr tListerColumn columns[] = {timeColumn,        busColumn,    {"RTA", 5},
                                     {"Word Type", 10}, {"Data", 16}, {"Errors", 22}};

const cProtocolReaders m1553({{eSerialDecodeMode::m1553, {"1553", ReadBy<cM1553Reader>, {columns, 0, 3000}}}});

}  // namespace
}  // namespace orvista
