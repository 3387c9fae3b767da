/*
 * Puts the words of a 1553 bus record together into list entries. Take follows the codes in the
 * order a transfer has them: a sync starts a frame, a high byte waits in mHigh, and the low byte
 * completes the value and stops the frame. Parity errors end a value in the same way but under
 * another type. Resume begins anew after a gap, when the waiting byte can't be relied on.
 */
#include <optional>

#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::m1553::eWord;
using reg::m1553::word;

class cM1553Reader : public cPacketReader {
public:
    cM1553Reader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) { mBase = setup.m1553Base; }

private:
    using enum ePacketType;

    // The five codes left out are syncs, sync errors and rest; with another code first, the record
    // starts in the middle of a word.
    bool BeginsInside(std::uint32_t first) const override {
        const reg::m1553::eWord code = word.Of(first);
        return code != commandSync && code != dataSync && code != atRest && code != wrongSync && code != noSync;
    }

    void Take(std::uint32_t taken) override {
        const std::uint32_t byte = taken & 0xFF;
        switch (word.Of(taken)) {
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
                // A high byte left over from a word that broke off must not join the low byte of
                // this one.
                mHigh.reset();
                return Start();
            case atRest:
                Put(idle);
                mInFrame = false;
                return;
            default:
                return Put(unknown, byte);
        }
    }
    // A high byte right after the gap is dropped, so the low byte behind it puts no value and just
    // stops the frame.
    void Resume(std::uint32_t taken) override {
        mHigh.reset();
        if (word.Of(taken) != commandHigh && word.Of(taken) != dataHigh) Take(taken);
    }
    // With 0x12 waiting in mHigh and 0x34 as the low byte, the value is 0x1234.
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
