/*
 * Gives screen buffers that hold few samples finer points, for the main window and the zoom alike.
 * RefineShortRecords picks the buffers; averaged analog sources take the computed record, the
 * others group the samples of the matching memory buffer. Both ways end in SetTime, which fits the
 * time base to the new points. What was read from memory stays in a map until ForgetShortRecords.
 */
#include "hardware/records/short_records.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "hardware/records/computed_record.h"
#include "hardware/records/deep_reader.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_fill.h"

namespace orvista {
namespace {

constexpr int kMostPoints = cDvrAcqFactors::kMeasDepthLimit, kEnough = 10'000;

// What was read of a buffer: who turns the time base of a stopped record reads it once.
struct tKept {
    int segment = 0, first = 0, count = 0;
    std::vector<std::byte> points;
};
std::map<const tWaveBuffer*, tKept> kept;

void SetTime(tWaveBuffer& shown, double start, double interval, int count) {
    // The window keeps its width in seconds, so 1000 samples at 4 ns become 4000 at 1 ns. This has
    // to be worked out before the old interval is overwritten; 2e9 caps it ahead of the integer
    // conversion.
    const double window = shown.time.screenSamples * shown.time.interval / interval;
    shown.time = MakeTime(start, interval, 0, count - 1, static_cast<std::int64_t>(std::min(window, 2e9)));
    if (shown.type == eWaveType::screenMain) SetShownPoints(shown.source, count);
}

// An average isn't in acquisition memory, but its points are kept.
void ReadAverage(tWaveBuffer& shown, eWindow window) {
    const cDvrAcqFactors* record =
        ComputedRecord(window == eWindow::main ? ePlotIndex::mainLast : ePlotIndex::zoomLast);
    if (!record || static_cast<int>(record->mDepth) <= shown.time.count) return;
    const std::span<std::uint32_t> room = SigWaveBufMgr().GetLaneArray(shown.source, shown.type);
    ReadComputedRecord(shown.source, *record, room);
    SetTime(shown, ToSeconds(record->mTimeLeftMem), record->mInterval, static_cast<int>(record->mDepth));
    const cDvrXAxis& axis = TimeDriver().Window(window);
    ClipWaveToWindow(shown, {axis.LeftEdge(), axis.RightEdge()});
}

void Refine(tWaveBuffer& shown, const tWaveBuffer& memory) {
    // The group size is rounded up, so count never exceeds kMostPoints. Were the limit 1000, 2500
    // samples would make groups of 3 and 833 points, and the one sample left over is dropped.
    const int size = (memory.time.count + kMostPoints - 1) / kMostPoints, count = memory.time.count / size;
    tKept& known = kept[&memory];
    // A new entry has count 0, so it never matches a buffer with samples.
    if (known.segment != memory.info.segment || known.first != memory.time.first || known.count != memory.time.count)
        known = {memory.info.segment, memory.time.first, memory.time.count,
                 ReadAsPoints(memory, static_cast<std::size_t>(size), static_cast<std::size_t>(count))};
    const std::vector<std::byte>& points = known.points;
    const auto came = static_cast<int>(points.size()) / BytesPerSample(shown.format);
    if (came <= shown.time.count) return;
    std::memcpy(shown.data, points.data(), points.size());
    SetTime(shown, memory.time.Start() + TimeInGroup(memory, size), memory.time.interval * size, came);
}

}  // namespace

// The next record may have the same segment, first and count, so Refine can't tell by itself that
// its points are old.
void ForgetShortRecords() {
    kept.clear();
}

void RefineShortRecords() {
    for (const eChanId source : kAnalogSources | cSourceSet{eChanId::d0, eChanId::d8}) {
        for (const eWindow window : {eWindow::main, eWindow::zoom}) {
            const bool main = window == eWindow::main;
            tWaveBuffer& shown = *GetSigWaveBuffer(source, main ? eWaveType::screenMain : eWaveType::screenZoom);
            const tWaveBuffer& memory = *GetSigWaveBuffer(source, main ? eWaveType::memoryMain : eWaveType::memoryZoom);
            if (IsSigPathHaltRequested()) return;
            if (!shown.HasSamples() || !memory.HasSamples()) continue;
            // A window of 4000 samples is refined below 2000 points, one of 50000 below 10000.
            if (shown.time.count >= std::min(kEnough, shown.time.screenSamples / 2)) continue;
            if (shown.info.mode == eAcqMode::averaging && KindOf(source) == eSourceKind::analog)
                ReadAverage(shown, window);
            else if (memory.time.count > shown.time.count &&
                     (shown.format == eSampleFormat::codes16) == (memory.format == eSampleFormat::codes16))
                Refine(shown, memory);
        }
    }
}

}  // namespace orvista
