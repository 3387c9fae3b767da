/*
 * Copies the words that the bus decoders stored with the last acquisition out of the serial memory
 * and keeps them for each bus and line. ReadBusCaptures() refreshes all of them from the last
 * decode setup; BusCapture() then hands out references, whose content changes with the next
 * refresh.
 */
#include "hardware/serial/bus_captures.h"

#include <algorithm>
#include <array>

#include "hardware/records/memory_reader.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/setup/acquisition_factors.h"

namespace orvista {
namespace {

std::array<std::array<tBusCapture, 2>, serialBusSlots> captures;

// The first entry tells how many follow.
void ReadWords(int lane, std::int64_t firstSample, std::vector<tBusWord>& words) {
    // One entry more than the longest capture, for the count in front.
    const cMemoryTransfer::tPlace place{.address = static_cast<std::uint32_t>(firstSample), .serialLane = lane};
    cMemoryTransfer transfer(eChanId::ser1, place, (tBusCapture::longest + 1) * sizeof(tBusWord));
    tBusWord count;
    transfer.Read(std::as_writable_bytes(std::span(&count, 1)));
    words.resize(std::min<std::size_t>(count.word, tBusCapture::longest));
    // Fewer words may come than were announced; the rest is cut off, along with an incomplete last
    // word.
    const std::size_t came = transfer.Read(std::as_writable_bytes(std::span(words)));
    words.resize(came / sizeof(tBusWord));
}

void Read(const tDecoderOutput& output, const cDvrAcqFactors& record, tBusCapture& capture) {
    // Emptied first, so that a bus switched off shows no old words. Start and end aren't reset: a
    // period of 0 marks them as meaningless.
    capture.period = 0;
    capture.words.clear();
    if (!output.HasWords() || !record.IsOn() || record.mSamplePeriod <= 0) return;
    capture.period = record.mSamplePeriod;
    capture.start = record.mTimeLeftMem;
    capture.end = record.mTimeRightMem;
    // Time divided by period gives the sample's number: 5000 / 100 = 50.
    ReadWords(output.lane, capture.start / capture.period, capture.words);
}

}  // namespace

void ReadBusCaptures() {
    const tSerialDecodeSetup& setup = LastDecodeSetup();
    for (int bus = 0; bus < serialBusSlots; ++bus) {
        const tBusDecodeSetup& decoded = setup.buses[static_cast<std::size_t>(bus)];
        auto& [first, second] = captures[static_cast<std::size_t>(bus)];
        const tDecoderOutput none;
        const bool isOn = setup.DecodeOn(bus);
        Read(isOn ? decoded.output : none, LastAcqFactors().serial, first);
        // Only SPI has a second line; for others it is emptied.
        Read(isOn && decoded.protocol == eSerialDecodeMode::spi ? decoded.secondOutput : none, LastAcqFactors().serial,
             second);
    }
}

const tBusCapture& BusCapture(int bus, int line) {
    return captures[static_cast<std::size_t>(bus)][static_cast<std::size_t>(line)];
}

}  // namespace orvista
