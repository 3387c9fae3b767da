#pragma once

// From the words of a decoder to packets: one reader for each line of a bus, which sees its words one after the other.
// Each protocol has a file of its own in protocols/, with its reader, the columns of its list, and a row:
//
//     const cProtocolReaders can({{eSerialDecodeMode::can, {"CAN", ReadBy<cCanReader>, {columns, 6, 2000}}}});

#include <cstdint>
#include <memory>

#include "analysis/decode/lister_columns.h"
#include "analysis/decode/packets.h"
#include "controls/rows_for.h"
#include "hardware/records/bus_words.h"
#include "hardware/serial/decode_setup.h"

namespace orvista {

class cPacketReader {
public:
    explicit cPacketReader(const tBusDecodeSetup& setup) : mSetup(setup) {}
    virtual ~cPacketReader() = default;
    cPacketReader(const cPacketReader&) = delete;
    cPacketReader& operator=(const cPacketReader&) = delete;

    // Before the first word of a record, which tells whether the record begins within a frame.
    void Begin(std::uint32_t firstWord) { mInFrame = BeginsInside(firstWord); }
    // Appends what the word completes; columns and times aren't set.
    void Read(const tBusWord& word, tPacketList& packets);
    bool IsInFrame() const { return mInFrame; }
    // At the next word's sample, or where the record ends.
    virtual bool IsInFrameAt(std::int32_t) const { return mInFrame; }

protected:
    virtual bool BeginsInside(std::uint32_t firstWord) const = 0;
    virtual void Take(std::uint32_t word) = 0;
    virtual bool IsAliased(std::uint32_t word) const { return (word & reg::serialWordsLost) != 0; }
    // Words are missing before this one. What was unfinished is forgotten; the word itself only counts where it begins
    // or ends a frame.
    virtual void Resume(std::uint32_t word) = 0;

    // Flags that a frame begins or ends; a stop outside of frames is none.
    void Start();
    void Stop(std::uint32_t bits = 0);
    void Put(ePacketType type, std::uint32_t value = 0, std::uint32_t bits = 0);
    void PutAt(std::int32_t sample, ePacketType type, std::uint32_t value = 0, std::uint32_t bits = 0);
    void PutPoint(ePacketType type, std::uint32_t value = 0);  // an error or mark, which has no length
    void OpenAt(std::int32_t sample);  // the last packet opens a frame that has no start, and begins there
    std::int32_t Sample() const { return mSample; }

    const tBusDecodeSetup& mSetup;
    bool mInFrame = false;
    eBusBase mBase = eBusBase::hex;  // of the packets

private:
    tPacketList* mPackets = nullptr;
    std::int32_t mSample = 0;
};

// What a reader is told of its line.
struct tReaderLine {
    int number = 0;          // 1: MISO of SPI, Tx of UART
    double interval = 8e-9;  // seconds from one sample to the next
    std::int32_t first = 0;  // sample of the record
};

struct tProtocolReader {
    const char* name;  // in short
    std::unique_ptr<cPacketReader> (*make)(const tBusDecodeSetup& setup, const tReaderLine& line);
    tListerColumns list;
    int lines = 1;                // that are read on their own
    bool hasTwoDecoders = false;  // one for each line
    // Whether words that were stored with other settings can be read with these; null: always.
    bool (*canRead)(const tBusDecodeSetup& acquired, const tBusDecodeSetup& wanted) = nullptr;
};
using cProtocolReaders = cRowsFor<eSerialDecodeMode, tProtocolReader>;

template <class Reader>
std::unique_ptr<cPacketReader> ReadBy(const tBusDecodeSetup& setup, const tReaderLine& line) {
    return std::make_unique<Reader>(setup, line);
}

int LinesOf(eSerialDecodeMode protocol);
const char* GetProtocolShortName(eSerialDecodeMode protocol);

}  // namespace orvista
