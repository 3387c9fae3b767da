/*
 * Reads the words of a CAN bus into packets for identifier, length, data, CRC and errors.
 * Identifier and CRC come in parts, which are kept until the word that completes them. A start of
 * frame or a loss of words drops unfinished parts, so that pieces of two frames are never joined.
 */
#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::can::eWord;
using reg::can::word;

class cCanReader : public cPacketReader {
public:
    cCanReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    bool BeginsInside(std::uint32_t first) const override { return first != word(startOfFrame); }

    void Take(std::uint32_t taken) override {
        using enum ePacketType;
        const std::uint32_t value = taken & 0x7FF;
        const reg::can::eWord code = word.Of(taken);
        switch (code) {
            case errorFrame:
                return PutPoint(canError, value);
            case wrongForm:
                return PutPoint(formError);
            case startOfFrame:
                mId.reset(), mCrc.reset();
                return Start();
            case overload:
                mInFrame = true;
                return PutPoint(canOverload);
            case endOfFrame:
            case endOfError:
            case endOfErrorFrame:
                return End();
            case idFirst:
                mId = value;
                mIdEnd = Sample();
                break;
            case idSecond:
            case idThird:
                // Each further part appends nine bits, up to 11 + 9 + 9 = 29: 0x123, 0x045 and
                // 0x1F0 give 0x48C8BF0. Without the first part they are dropped.
                if (mId) mId = *mId << 9 | (value & 0x1FF);
                mIdEnd = Sample();
                break;
            case length:
            case extendedLength:
                // Without its first part the record has begun within it.
                if (mId) PutAt(mIdEnd, code == length ? canId : canExtendedId, *mId);
                mId.reset();
                Put(value & reg::can::isRemote ? canRemoteLength : canLength, value & 15);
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
                // The second part of the CRC has a bit below its seven that must be set; if it's
                // clear, a form error takes the place of the CRC.
                if (!(value & 1)) return PutPoint(formError);
                // 15 bits: 0xA5 and then 0x6B give 0xA5 << 7 | 0x35 = 0x52B5. The second word's
                // code decides between right and wrong.
                if (mCrc) Put(code == crcSecond ? canCrc : canCrcError, *mCrc << 7 | (value >> 1 & 0x7F));
                mCrc.reset();
        }
    }
    void Resume(std::uint32_t taken) override {
        mId.reset(), mCrc.reset();
        const reg::can::eWord code = word.Of(taken);
        // Depends on the order of the codes in eWord; a new code there may have to be let through
        // or kept out here.
        if ((code >= startOfFrame && code <= endOfError) || code >= errorFrame) Take(taken);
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
