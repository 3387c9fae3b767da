/*
 * Reads LIN words, each of which gives its packets at once, with nothing kept from one to the next
 * but whether a frame is open. Checksums and wake words end the frame through Close, a bus at rest
 * through Stop. Errors of timing and sync are points that leave the frame as it was.
 */
#include "analysis/decode/packet_reader.h"

namespace orvista {
namespace {

using enum reg::lin::eWord;
using reg::lin::word;

class cLinReader : public cPacketReader {
public:
    cLinReader(const tBusDecodeSetup& setup, const tReaderLine&) : cPacketReader(setup) {}

private:
    using enum ePacketType;

    bool BeginsInside(std::uint32_t first) const override {
        const reg::lin::eWord code = word.Of(first);
        return code != atRest && code != startOfFrame && code != wakeUp;
    }

    void Take(std::uint32_t taken) override {
        // The two upper bits of the identifier's byte are its parity: 0xC1 shows as 0xC1 with
        // parity and as 0x01 without.
        const std::uint32_t value = taken & 0xFF, frameId = mSetup.linParity ? value : value & 63;
        switch (word.Of(taken)) {
            case atRest:
                return Stop();
            case wrongSync:
                return PutPoint(syncError);
            case unreadable:
                // Opens a frame even without a start, so that a later stop has one to end.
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
                // Codes that aren't listed show up as unknown instead of vanishing.
                return Put(unknown, value);
        }
    }
    void Resume(std::uint32_t taken) override {
        const reg::lin::eWord code = word.Of(taken);
        // What begins or ends a frame is picked by the order of the codes in eWord, so codes from
        // checksum on all pass.
        if (code == startOfFrame || code == wrongChecksum || code >= checksum) Take(taken);
    }
    void Close(ePacketType type, std::uint32_t value) {
        // Has to come before Stop, which clears mInFrame. Outside of a frame neither the value nor
        // a stop is put.
        if (mInFrame) Put(type, value);
        Stop();
    }
};

constexpr tListerColumn columns[] = {timeColumn, busColumn, {"ID", 2}, {"Data", 23}, {"Checksum", 7}, {"Errors", 19}};

const cProtocolReaders lin({{eSerialDecodeMode::lin, {"LIN", ReadBy<cLinReader>, {columns, 4, 3000}}}});

}  // namespace
}  // namespace orvista
