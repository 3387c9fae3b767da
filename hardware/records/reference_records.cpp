/*
 * Keeps four reference waveforms as 16-bit codes and lays them into the waveform buffers of the
 * main and the zoom window. CopyRecord makes a record from a signal or from another reference, and
 * SetReferenceRecord stores it and calls PlaceReference. That one describes the stored record
 * through WholeReference, shifted by the skew, and cuts each window's part out of it. The memories
 * are shared state without a lock, so callers must not overlap.
 */
#include "hardware/records/reference_records.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "hardware/records/waveform_fill.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/debug_output.h"

namespace orvista {
namespace {

struct tMemory {
    tReferenceRecord record;
    double skew = 0;
};

// The memories are made at the first call and live until the program ends, so references and data
// pointers into them outlast the call.
tMemory& MemoryOf(eChanId reference) {
    static std::array<tMemory, 4> memories;
    return memories[static_cast<std::size_t>(IndexInKind(reference))];
}

// All of them, also beyond the screen: what was clipped is still known by its code.
std::vector<std::uint16_t> CodesOf(const tWaveBuffer& wave) {
    std::vector<std::uint16_t> codes(static_cast<std::size_t>(wave.time.count));
    // An 8-bit code moves to the high byte, so the middle code 128 becomes 32768, the reference
    // code that CopyRecord stores.
    const auto widen = [](int code) { return static_cast<std::uint16_t>(code * 256); };
    if (wave.format == eSampleFormat::points)
        std::ranges::transform(wave.Points(), codes.begin(), widen, &tWavePoint::first);
    else if (wave.format == eSampleFormat::codes8)
        std::ranges::transform(wave.Codes8(), codes.begin(), widen);
    else
        std::ranges::copy(wave.Codes16(), codes.begin());
    // Negating modulo 65536 mirrors a code around 32768: 0x9000 becomes 0x7000. This belongs
    // together with the absolute scale in CopyRecord; one without the other would turn the signal
    // upside down.
    if (wave.scale.scale < 0)  // inverted: codes fall while the signal rises
        for (std::uint16_t& code : codes) code = static_cast<std::uint16_t>(-code);
    return codes;
}

}  // namespace

tReferenceRecord CopyRecord(eChanId source) {
    if (KindOf(source) == eSourceKind::reference) {
        tReferenceRecord copy = MemoryOf(source).record;
        // The skew becomes part of the copy's time, because SetReferenceRecord places the copy
        // with a skew of 0. Without this it would jump back to where the original signal lay.
        copy.time.refTime += MemoryOf(source).skew;
        return copy;
    }
    const tSigSource* original = GetSigSourceRecord(source);
    const tWaveBuffer* wave = GetSigWaveBuffer(source, eWaveType::screenMain);
    // The empty record has no codes. Stored by SetReferenceRecord, it removes the reference.
    if (!original || !wave || !wave->HasSamples() || !wave->data) return {};
    // Codes that were multiplied by 256 need a step that is 256 times smaller. At 0.01 a code, 144
    // lies 16 codes or 0.16 above the middle; widened it lies 4096 codes above, again 0.16.
    const double toWide = BytesPerSample(wave->format) == 2 ? 1 : 256;
    return {.xUnit = original->xUnit,
            .yUnit = original->yUnit,
            .info = wave->info,
            .time = wave->time,
            .scale = {wave->scale.offset, std::abs(wave->scale.scale) / toWide, 32768},
            .codes = CodesOf(*wave),
            .isOfClipped = (wave->clipping & sourceClipped) != 0,
            .isFaster = IsFasterThanPoints(*wave)};
}

const tReferenceRecord& ReferenceRecord(eChanId reference) {
    return MemoryOf(reference).record;
}

void SetReferenceRecord(eChanId reference, tReferenceRecord record) {
    tMemory& memory = MemoryOf(reference);
    memory.record = std::move(record);
    tSigSource& source = *GetSigSourceRecord(reference);
    source.xUnit = memory.record.xUnit;
    source.yUnit = memory.record.yUnit;
    // The record and its units must be in place first, since this rebuilds both window buffers
    // from the memory. A skew from the former record is dropped.
    PlaceReference(reference, 0);
}

tWaveBuffer WholeReference(eChanId reference) {
    tMemory& memory = MemoryOf(reference);
    // The main window's buffer only lends the fields that aren't set below, such as source and
    // type.
    tWaveBuffer whole = *GetSigWaveBuffer(reference, eWaveType::screenMain);
    whole.format = eSampleFormat::computed;
    whole.info = memory.record.info;
    whole.scale = memory.record.scale;
    whole.time = memory.record.time;
    // The skew is added to the returned copy, not to the memory. So placing the reference again
    // and again doesn't add it up.
    whole.time.refTime += memory.skew;
    whole.time.count = static_cast<int>(memory.record.codes.size());
    // No codes are copied: the buffer points into the memory's vector, which stays the owner.
    whole.data = reinterpret_cast<std::byte*>(memory.record.codes.data());
    whole.clipping = (memory.record.isOfClipped ? sourceClipped : 0u) | (memory.record.isFaster ? sourceFaster : 0u);
    whole.flags = {};
    whole.flags.Put(eWaveFlag::filled, memory.record.HasSamples());
    return whole;
}

void PlaceReference(eChanId reference, double skew) {
    // This must come before WholeReference, which adds the stored skew. The new value replaces the
    // old one.
    MemoryOf(reference).skew = skew;
    const tWaveBuffer whole = WholeReference(reference);
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        const cDvrXAxis& axis = TimeDriver().GetSourceDriver(reference, window);
        tWaveBuffer& buffer = *GetSigWaveBuffer(reference, window == eWindow::main ? eWaveType::screenMain  //
                                                                                   : eWaveType::screenZoom);
        PrepareWindowedCopy(buffer, whole, {axis.LeftEdge(), axis.RightEdge()});
        if (window == eWindow::main) SetShownPoints(reference, buffer.HasSamples() ? buffer.time.count : 0);
    }
}

// Compares codes only, not scale or time, and a 0 also comes back when there is nothing to
// compare. Points that only the longer side has count as different: 1000 against 990 points start
// with 10 differences.
int CompareWaveBuffers(eChanId channel, eChanId reference) {
    const tWaveBuffer* wave = GetSigWaveBuffer(channel, eWaveType::screenMain);
    if (!wave || !wave->data || KindOf(reference) != eSourceKind::reference) return 0;
    const std::vector<std::uint16_t> codes = CodesOf(*wave), &others = ReferenceRecord(reference).codes;
    const std::size_t both = std::min(codes.size(), others.size());
    int differences = static_cast<int>(std::max(codes.size(), others.size()) - both);
    for (std::size_t i = 0; i < both; ++i) differences += codes[i] != others[i];
    if (differences)
        DebugPrintf("Wave data compare result in %i of %i data point differences \n", differences, wave->time.count);
    return differences;
}

}  // namespace orvista
