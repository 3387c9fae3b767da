/*
 * Holds what the readers of all protocols share: handing each word to the protocol's Take or
 * Resume, and appending packets to the caller's list. Read sets the list and the sample first, so
 * the Put methods only work during a call of it.
 */
#include "analysis/decode/packet_reader.h"

namespace orvista {

void cPacketReader::Read(const tBusWord& word, tPacketList& packets) {
    mPackets = &packets;
    mSample = word.sample;
    // After a loss the word goes to Resume instead of Take, behind a packet that marks the gap.
    if (!IsAliased(word.word)) return Take(word.word);
    Put(ePacketType::aliased);
    Resume(word.word);
}

void cPacketReader::Start() {
    PutPoint(ePacketType::start);
    mInFrame = true;
}

void cPacketReader::Stop(std::uint32_t bits) {
    if (mInFrame) Put(ePacketType::stop, 0, bits);
    mInFrame = false;
}

void cPacketReader::Put(ePacketType type, std::uint32_t value, std::uint32_t bits) {
    PutAt(mSample, type, value, bits);
}

void cPacketReader::PutAt(std::int32_t sample, ePacketType type, std::uint32_t value, std::uint32_t bits) {
    mPackets->push_back(
        {.type = type, .base = mBase, .bits = static_cast<std::uint16_t>(bits), .value = value, .sample = sample});
}

void cPacketReader::OpenAt(std::int32_t sample) {
    // Changes the packet put last, so call it right after Put: one at sample 500 opened at 420
    // gets length 80.
    mPackets->back().length = mPackets->back().sample - sample;
}

void cPacketReader::PutPoint(ePacketType type, std::uint32_t value) {
    Put(type, value);
    mPackets->back().isPoint = true;
}

int LinesOf(eSerialDecodeMode protocol) {
    const tProtocolReader* found = cProtocolReaders::Find(protocol);
    return found ? found->lines : 1;
}

const char* GetProtocolShortName(eSerialDecodeMode protocol) {
    const tProtocolReader* found = cProtocolReaders::Find(protocol);
    return found ? found->name : "OFF";
}

}  // namespace orvista
