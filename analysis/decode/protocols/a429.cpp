/*
 * Reads ARINC 429 words: label, SDI, data in two parts, SSM and parity. A label opens the frame
 * and forgets the fields of the one before; the word with the SSM closes it. Which fields become
 * packets of their own, and which are joined to the data, depends on the format in the setup, so
 * data may have to wait for later words.
 */
#include <cmath>
#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::a429::eWord;
using reg::a429::word;

class cA429Reader : public cPacketReader {
public:
    cA429Reader(const tBusDecodeSetup& setup, const tReaderLine& line) : cPacketReader(setup) {
        mBase = setup.a429Base;
        // Samples for one bit: at 100000 bits a second and 8 ns a sample, 1250.
        const double samples = 1.0 / setup.a429BitRate / line.interval;
        mBit = static_cast<std::int32_t>(std::lround(std::min(samples, 1e9)));
    }

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t first) const override {
        return word.Of(first) != label && word.Of(first) < wrongLength;
    }

    void Take(std::uint32_t taken) override {
        const std::uint32_t value = taken & 0x7FF;
        switch (word.Of(taken)) {
            case label:
                mSdi.reset(), mData.reset();
                mInFrame = true;
                Put(a429Label, value & 0xFF);
                // The label has eight bits and its word comes half a bit before the last one ends,
                // so the frame began 7.5 bits earlier: 9375 samples at 1250 for a bit.
                return OpenAt(Sample() - 15 * mBit / 2);  // a bit's pulse ends in its middle
            case sdi:
                mSdi = value & 3;
                if (mSetup.a429Format == eA429Format::labelSdiDataSsm) Put(a429Sdi, *mSdi);
                return;
            case dataLow:
                mLow = value & 0xFF;
                return;
            case dataHigh:
                if (!mLow) return;
                // Eight low bits and eleven high ones make 19: 0x34 and 0x512 give 0x51234.
                mData = *mLow | value << 8;
                mLow.reset();
                if (mSetup.a429Format == eA429Format::labelSdiDataSsm) Put(a429Data, *mData, 19);
                if (mSetup.a429Format == eA429Format::labelDataSsm && mSdi) Put(a429Data, *mData << 2 | *mSdi, 21);
                return;
            case ssm:
            case ssmWithWrongParity:
                if (mSetup.a429Format != eA429Format::labelData)
                    Put(a429Ssm, value & 3);
                else if (mData && mSdi)
                    Put(a429Data, (value & 3) << 21 | *mData << 2 | *mSdi, 23);
                return Close(word.Of(taken) == ssm);
            case wrongLength:
                Put(a429WordError);
                mInFrame = false;
                return;
            case wrongGap:
                return PutPoint(a429GapError);
            default:
                return;
        }
    }
    void Resume(std::uint32_t taken) override {
        // Otherwise a high part behind the gap could be joined to a low part from before it.
        mLow.reset();
        if (word.Of(taken) == label || word.Of(taken) >= reg::a429::eWord::ssm) Take(taken);
    }
    // The parity bit follows.
    void Close(bool isRight) {
        // Put directly and not through Stop, so the end shows even when no frame was open.
        PutAt(Sample() + mBit, isRight ? stop : a429ParityError);
        mInFrame = false;
    }

    std::int32_t mBit;  // in samples
    std::optional<std::uint32_t> mSdi, mLow, mData;
};

constexpr tListerColumn columns[] = {timeColumn,   busColumn,  {"Label", 3},  {"SDI", 3},
                                     {"Data", 25}, {"SSM", 3}, {"Errors", 19}};

const cProtocolReaders a429({{eSerialDecodeMode::a429, {"429", ReadBy<cA429Reader>, {columns, 0, 2600}}}});

}  // namespace
}  // namespace orvista
