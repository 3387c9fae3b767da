#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

// A field's code stands above its value of 11 bits. Two bytes of payload come in two words: the first byte with the
// three highest bits of the second, then the other five.
enum eFlexCode : std::uint32_t {
    form = 0,
    endOfFrame = 1,
    wrongHeaderCrc = 2,
    startOfFrame = 3,
    indicators = 5,
    frameId = 6,
    length = 7,
    headerCrc = 8,
    cycle = 9,
    firstByte = 10,
    secondByte = 11,
    lastFirstByte = 12,
    lastSecondByte = 13,
    frameCrc = 15,  // a byte of three; with the last one, bit 8 says that it is right
};

class cFlexRayReader : public cPacketReader {
public:
    cFlexRayReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    static std::uint32_t Code(std::uint32_t word) { return word >> 11 & 15; }
    bool BeginsInside(std::uint32_t word) const override { return Code(word) != startOfFrame && word != 0; }

    void Take(std::uint32_t word) override {
        const std::uint32_t value = word & 0x7FF;
        switch (Code(word)) {
            case form:
                return PutPoint(formError);
            case endOfFrame:
                return Stop();
            case startOfFrame:
                mTopBits.reset();
                mCrc = mCrcBytes = 0;
                return Start();
            case indicators:
                return Put(flexIndicators, value & 7);
            case frameId:
                return Put(flexId, value);
            case length:
                return Put(flexLength, value);
            case headerCrc:
                return Put(flexHeaderCrc, value);
            case wrongHeaderCrc:
                return Put(flexHeaderCrcError, value);
            case cycle:
                return Put(flexCycle, value);
            case firstByte:
            case lastFirstByte:
                mTopBits = value >> 8;
                return Put(flexData, value & 0xFF);
            case secondByte:
            case lastSecondByte:
                if (mTopBits) Put(flexData, *mTopBits << 5 | (value & 31));
                return mTopBits.reset();
            case frameCrc:
                mCrc = mCrc << 8 | (value & 0xFF);
                if (++mCrcBytes == 3) Put(value & 0x100 ? flexCrc : flexCrcError, mCrc);
                return;
            default:
                return;
        }
    }

    std::optional<std::uint32_t> mTopBits;
    std::uint32_t mCrc = 0;
    int mCrcBytes = 0;
};

constexpr tListerColumn columns[] = {timeColumn,
                                     busColumn,
                                     {"IND", 4, eListerColumn::fileOnly},
                                     {"FID", 4},
                                     {"Len", 3},
                                     {"HCRC", 4},
                                     {"CYC", 3},
                                     {"Data", 27},
                                     {"FCRC", 6},
                                     {"Errors", 5, eListerColumn::fileOnly},
                                     {"HCRC Error", 1, eListerColumn::hidden},
                                     {"FCRC Error", 1, eListerColumn::hidden}};

const cProtocolReaders flexRay({{eSerialDecodeMode::flexRay, {"Flex", ReadBy<cFlexRayReader>, {columns, 8, 1800}}}});

}  // namespace
}  // namespace orvista
