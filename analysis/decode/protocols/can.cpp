#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

// A field's code stands above its value of 11 bits.
enum eCanCode : std::uint32_t {
    form = 0,
    startOfFrame = 1,
    overload = 2,
    endOfFrame = 3,
    endOfError = 4,
    idFirst = 5,
    idSecond = 6,  // nine bits more, as the third part
    idThird = 7,
    length = 8,
    extendedLength = 9,
    byte = 10,
    lastByte = 11,
    crcFirst = 12,
    crcSecond = 13,  // seven bits and a 1
    wrongCrcFirst = 14,
    wrongCrcSecond = 15,
};
constexpr std::uint32_t errorBit = 0x8000;

class cCanReader : public cPacketReader {
public:
    cCanReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    bool BeginsInside(std::uint32_t word) const override { return word != startOfFrame << 11; }

    void Take(std::uint32_t word) override {
        using enum ePacketType;
        const std::uint32_t value = word & 0x7FF, code = word >> 11 & 15;
        if (word & errorBit) return code & 1 ? End() : PutPoint(canError, value);
        switch (code) {
            case form:
                return PutPoint(formError);
            case startOfFrame:
                mId.reset(), mCrc.reset();
                return Start();
            case overload:
                mInFrame = true;
                return PutPoint(canOverload);
            case endOfFrame:
            case endOfError:
                return End();
            case idFirst:
                mId = value;
                mIdEnd = Sample();
                break;
            case idSecond:
            case idThird:
                if (mId) mId = *mId << 9 | (value & 0x1FF);
                mIdEnd = Sample();
                break;
            case length:
            case extendedLength:
                // Without its first part the record has begun within it.
                if (mId) PutAt(mIdEnd, code == length ? canId : canExtendedId, *mId);
                mId.reset();
                Put(value & 0x40 ? canRemoteLength : canLength, value & 15);
                break;
            case byte:
            case lastByte:
                Put(data, value & 0xFF);
                break;
            case crcFirst:
            case wrongCrcFirst:
                mCrc = value & 0xFF;
                break;
            default:
                if (!(value & 1)) return PutPoint(formError);
                if (mCrc) Put(code == crcSecond ? canCrc : canCrcError, *mCrc << 7 | (value >> 1 & 0x7F));
                mCrc.reset();
        }
    }
    void End() {
        mInFrame = true;  // of an error frame behind a start that the record lacks
        Stop();
    }

    std::optional<std::uint32_t> mId, mCrc;
    std::int32_t mIdEnd = 0;
};

constexpr tListerColumn columns[] = {timeColumn, busColumn,    {"ID", 8},  {"Type", 4},
                                     {"DLC", 3}, {"Data", 23}, {"CRC", 4}, {"Errors", 7}};

const cProtocolReaders can({{eSerialDecodeMode::can, {"CAN", ReadBy<cCanReader>, {columns, 6, 2000}}}});

}  // namespace
}  // namespace orvista
