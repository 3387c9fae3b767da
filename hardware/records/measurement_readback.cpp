/*
 * Fetches the measurement copies from the ASICs' DDR memory into the arrays of the screen buffers.
 * For the main window, and for the zoom window when it is on, ReadMeasurementCopies has
 * ReadChannels bring the analog channels and ReadPods the digital ones. Both ask GetMeasCopy where
 * the copy stands and read it through a cMemoryTransfer. Bus words follow at the end, when they
 * may differ from those already read.
 */
#include "hardware/records/measurement_readback.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "hardware/records/bus_words.h"
#include "hardware/records/measurement_window.h"
#include "hardware/records/memory_reader.h"
#include "hardware/records/sample_conversion.h"

namespace orvista {
namespace {

// Two plot indexes belong to a window, the even one for a new record and the odd one for a redrawn
// one: window 1 redrawn gives 2 * 1 + 1 = 3.
ePlotIndex IndexOf(eFill fill, eWindow window) {
    return ePlotIndex(2 * static_cast<int>(Index(window)) + (fill == eFill::redrawn ? 1 : 0));
}

eWaveType TypeOf(eWindow window) {
    return window == eWindow::main ? eWaveType::screenMain : eWaveType::screenZoom;
}

// The step skips the blocks of other copies that lie between: with shift 2 it is 1 << 2 = 4, so
// one block of four is read.
void ReadCopy(eChanId source, const tMeasCopy& copy, std::span<std::byte> bytes) {
    cMemoryTransfer transfer(source, {copy.address, true, 1 << copy.shift}, bytes.size());
    transfer.Read(bytes);
}

std::span<std::uint32_t> ArrayOf(eChanId source, eWindow window, int points) {
    const std::span<std::uint32_t> array = SigWaveBufMgr().GetLaneArray(source, TypeOf(window));
    return array.first(std::min<std::size_t>(array.size(), static_cast<std::size_t>(points)));
}

void ReadChannels(eFill fill, eWindow window) {
    const auto [record, reduced] = FactorsOf(fill, eAcqKind::analog, window);
    const int points = CoveredPoints(record, reduced).count;
    if (points == 0) return;
    const std::size_t bytes = IsHighResMode(reduced.mAcqConfig) ? 2 : 4;
    // There is a choice where the points have four bytes and the record's samples are closer
    // together than the points.
    const bool hasChoice = bytes == 4 && record.Setup().HasDither() && record.mSamplePeriod < reduced.mSamplePeriod;
    for (eChanId channel : record.mSources& kAnalogSources) {
        const tMeasCopy copy = GetMeasCopy(channel, IndexOf(fill, window));
        const std::span<std::uint32_t> array = ArrayOf(channel, window, points);
        if (copy.address == 0) continue;
        // Two-byte points fill just the front half of the array: 1000 of them take 2000 of its
        // 4000 bytes.
        ReadCopy(channel, copy, std::as_writable_bytes(array).first(array.size() * bytes));
        if (hasChoice) TakeAnySample({reinterpret_cast<tWavePoint*>(array.data()), array.size()});
    }
}

// The copy has the stored pods side by side; each pod and the digital buses have arrays of their own.
void ReadPods(eFill fill, eWindow window) {
    const auto [record, reduced] = FactorsOf(fill, eAcqKind::digital, window);
    const int points = CoveredPoints(record, reduced).count;
    const tMeasCopy copy = GetMeasCopy(eChanId::d0, IndexOf(fill, window));
    if (points == 0 || copy.address == 0) return;
    const std::span<std::uint32_t> both = ArrayOf(eChanId::b1, window, points);
    const bool single = reduced.mAcqConfig == eStoreMode::onePodGlitch;
    if (!single) {
        ReadCopy(eChanId::d0, copy, std::as_writable_bytes(both));
    } else {
        std::vector<std::uint16_t> pod(both.size());
        ReadCopy(eChanId::d0, copy, std::as_writable_bytes(std::span(pod)));
        // A single pod comes as 16-bit samples and moves to the half that it has when both are
        // stored: 0x00FF of the second pod becomes 0x00FF0000. The other half is zero, and so is
        // what the other pod's array gets below.
        const int shift = record.mSources.Intersects(kPod2Bits) ? 16 : 0;
        std::transform(pod.begin(), pod.end(), both.begin(),
                       [&](std::uint16_t sample) { return std::uint32_t{sample} << shift; });
    }
    for (const auto& [first, shift] : {std::pair{eChanId::d0, 0}, {eChanId::d8, 16}}) {
        const std::span<std::uint32_t> words = SigWaveBufMgr().GetLaneArray(first, TypeOf(window));
        // The pod's array is filled with 16-bit samples, so it has room for twice as many as it
        // has words.
        const std::span pod(reinterpret_cast<std::uint16_t*>(words.data()), 2 * words.size());
        for (std::size_t i = 0; i < std::min(pod.size(), both.size()); ++i)
            pod[i] = static_cast<std::uint16_t>(both[i] >> shift);
    }
}

}  // namespace

void ReadMeasurementCopies(eFill fill) {
    const bool zoom = (fill == eFill::redrawn ? AcqSetup() : LastAcqSetup()).IsZoomOn();
    for (eWindow window : {eWindow::main, eWindow::zoom}) {
        if (window == eWindow::zoom && !zoom) break;
        ReadChannels(fill, window);
        ReadPods(fill, window);
    }
    // A record that is drawn again has the words that were read with it, but of segments another one may be shown.
    if (fill == eFill::acquired || LastAcqSetup().IsSegmented()) ReadBusWords();
}

}  // namespace orvista
