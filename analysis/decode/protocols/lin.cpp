#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

// A field's code stands above its byte.
enum eLinCode : std::uint32_t {
    sync = 0,
    unreadable = 1,
    frameTooLong = 2,
    headerTooLong = 3,
    wakeUp = 4,
    idWithWrongParity = 5,
    wrongChecksum = 6,
    nothing = 7,
    id = 8,
    byte = 9,
    lastByte = 10,
    startOfFrame = 11,
    checksum = 12,
    wake = 13,
};
constexpr std::uint32_t busAtRest = 0x2000;

class cLinReader : public cPacketReader {
public:
    cLinReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t word) const override {
        const std::uint32_t code = word >> 8 & 15;
        return !(word & busAtRest) && code != startOfFrame && code != wakeUp;
    }

    void Take(std::uint32_t word) override {
        if (word & busAtRest) return Stop();
        const std::uint32_t value = word & 0xFF, frameId = mSetup.linParity ? value : value & 63;
        switch (word >> 8 & 15) {
            case sync:
                return PutPoint(syncError);
            case unreadable:
                mInFrame = true;
                return Put(unknown, value);
            case frameTooLong:
                return PutPoint(linFrameTooLong);
            case headerTooLong:
                return PutPoint(linHeaderTooLong);
            case wakeUp:
                return PutPoint(linWakeUp);
            case idWithWrongParity:
                return Put(parityError, frameId);
            case id:
                return Put(linId, frameId);
            case wrongChecksum:
                return Close(linChecksumError, value);
            case checksum:
                return Close(linChecksum, value);
            case wake:
                return Close(linWake, value);
            case byte:
            case lastByte:
                return Put(data, value);
            case startOfFrame:
                return Start();
            case nothing:
                return;
            default:
                return Put(unknown, value);
        }
    }
    void Close(ePacketType type, std::uint32_t value) {
        if (mInFrame) Put(type, value);
        Stop();
    }
};

constexpr tListerColumn columns[] = {timeColumn, busColumn, {"ID", 2}, {"Data", 23}, {"Checksum", 7}, {"Errors", 19}};

const cProtocolReaders lin({{eSerialDecodeMode::lin, {"LIN", ReadBy<cLinReader>, {columns, 4, 3000}}}});

}  // namespace
}  // namespace orvista
