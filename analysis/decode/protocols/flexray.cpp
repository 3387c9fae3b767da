/*
 * Reads FlexRay words, most of which become one packet at once. Data and the frame's CRC need more
 * than one word: a pair of data bytes is spread over two words, and the CRC over three. A start of
 * frame clears what was collected of both, and Stop puts an end only where a frame is open.
 */
#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::flexray::eWord;
using reg::flexray::word;

class cFlexRayReader : public cPacketReader {
public:
    cFlexRayReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    // A word of 0 counts as lying between frames.
    bool BeginsInside(std::uint32_t first) const override { return word.Of(first) != startOfFrame && first != 0; }

    void Take(std::uint32_t taken) override {
        const std::uint32_t value = taken & 0x7FF;
        switch (word.Of(taken)) {
            case wrongForm:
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
                // The word holds the first byte and, above it, the top three bits of the second.
                mTopBits = value >> 8;
                return Put(flexData, value & 0xFF);
            case secondByte:
            case lastSecondByte:
                // The low five bits follow: a first word with 0x541 puts 0x41 and keeps 5, and
                // 0x13 then makes 5 << 5 | 0x13 = 0xB3. Without the top bits the byte is left out.
                if (mTopBits) Put(flexData, *mTopBits << 5 | (value & 31));
                // Used up, so that they can't serve a second word twice.
                return mTopBits.reset();
            case frameCrc:
                mCrc = mCrc << 8 | (value & 0xFF);
                // The third byte completes 24 bits, so 0x12, 0x34 and 0x56 give 0x123456. The flag
                // in that last word alone decides whether the CRC is shown as right, and further
                // bytes put nothing until a start sets the count back to 0.
                if (++mCrcBytes == 3) Put(value & reg::flexray::crcIsRight ? flexCrc : flexCrcError, mCrc);
                return;
            default:
                return;
        }
    }

    void Resume(std::uint32_t taken) override {
        mTopBits.reset();
        // Fields behind a gap can't be placed in their frame, so only its limits are taken.
        if (word.Of(taken) == startOfFrame || word.Of(taken) == endOfFrame) Take(taken);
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
