/*
 * Fetches samples of the last acquisition straight from acquisition memory. ReadSamples limits the
 * request to what the buffer has, finds the record of the source's kind and passes on the sample's
 * number within that record. ReadMemory turns this into a place in the memory ring; digital
 * sources go through ReadPods first, which rearranges the pods when the buffer wants others than
 * were stored. Byte counts come back up the same way and end as a number of samples.
 */
#include "hardware/records/sample_readout.h"

#include <algorithm>
#include <cstring>

#include "hardware/records/acquisition_rows.h"
#include "hardware/records/memory_reader.h"
#include "hardware/records/sample_conversion.h"

namespace orvista {
namespace {

// Whatever is neither an analog nor a serial channel counts as digital.
eAcqKind RecordKind(eChanId source) {
    if (kAnalogSources.IsMember(source)) return eAcqKind::analog;
    return kSerialSources.IsMember(source) ? eAcqKind::serial : eAcqKind::digital;
}

// Reads the elements of one time step after the other, from a sample of the record on.
std::size_t ReadMemory(const cDvrAcqFactors& record, eChanId source, std::int64_t sample, int elementBytes,
                       std::span<std::byte> bytes) {
    const cAcqMemControl& memory = MemoryOf(record.Kind());
    const std::int64_t ring = memory.RingBytes(record);
    // Sample 0 is the record's left edge, so its distance from the trigger is added. With an edge
    // 5000 ticks before the point that is counted from and a period of 10, sample 20 is number
    // -480.
    const std::int64_t fromTrigger = sample + (record.mTimeLeftMem - record.CountedFrom()) / record.mSamplePeriod;
    const std::int64_t place = (memory.TriggerAddress(source) + fromTrigger * elementBytes) % ring;
    // Places before the ring's start wrap to its end: -860 in a ring of 4096 is 3236.
    const auto address = static_cast<std::uint32_t>(place < 0 ? place + ring : place);
    return cMemoryTransfer(source, {address}, bytes.size()).Read(bytes);
}

// Both pods lie side by side; a buffer may want one of them, or both when only one was stored.
std::size_t ReadPods(const cDvrAcqFactors& record, const tWaveBuffer& buffer, std::int64_t sample,
                     std::span<std::byte> bytes) {
    const int stored = ChannelsSharing(record.mAcqConfig);
    const int podBytes = ConfigFactor(record.mAcqConfig) / stored;
    const int wanted = BytesPerSample(buffer.format) / podBytes;
    // With the same number of pods on both sides the layouts agree and no detour is needed.
    if (stored == wanted) return ReadMemory(record, buffer.source, sample, podBytes * stored, bytes);

    const std::size_t count = bytes.size() / (podBytes * wanted);
    std::vector<std::byte> steps(count * podBytes * stored);
    const std::size_t came = ReadMemory(record, buffer.source, sample, podBytes * stored, steps) / (podBytes * stored);
    // A single stored pod is known from the record's sources. When both were stored, the buffer's
    // source decides which one is wanted.
    const bool second = stored == 1 ? record.mSources.Intersects(kPod2Bits) : kPod2Bits.IsMember(buffer.source);
    // The pod that wasn't stored must read as 0, as must steps that don't come.
    std::memset(bytes.data(), 0, bytes.size());
    // With pods of 2 bytes, step 3 of a lone second pod goes from byte 6 to byte 14. Taking the
    // second of two stored pods goes the other way, from 14 to 6.
    for (std::size_t i = 0; i < came; ++i)
        std::memcpy(&bytes[(i * wanted + (stored == 1 && second ? 1 : 0)) * podBytes],
                    &steps[(i * stored + (stored == 2 && second ? 1 : 0)) * podBytes], podBytes);
    // The caller divides by its own sample size, so the count is given in bytes of the buffer's
    // layout, not of the stored one.
    return came * podBytes * wanted;
}

}  // namespace

std::size_t ReadSamples(const tWaveBuffer& buffer, std::int64_t first, std::span<std::byte> bytes) {
    if (!IsMemoryType(buffer.type) || !buffer.HasSamples() || first < 0 || first >= buffer.time.count) return 0;
    const int sampleBytes = BytesPerSample(buffer.format);
    // Both the room and the rest of the buffer limit the count: from sample 990 of 1000, room for
    // 50 gives 10.
    const std::size_t count = std::min(bytes.size() / sampleBytes, static_cast<std::size_t>(buffer.time.count - first));
    const std::span<std::byte> wanted = bytes.first(count * sampleBytes);
    const cDvrAcqFactors& record = LastAcqFactors().Of(RecordKind(buffer.source));
    if (!record.IsOn()) return 0;
    const std::int64_t sample = buffer.time.first + first;
    const std::size_t came = record.Kind() == eAcqKind::digital
                                 ? ReadPods(record, buffer, sample, wanted)
                                 : ReadMemory(record, buffer.source, sample, sampleBytes, wanted);
    // Only the points that came are changed; the rest of the caller's bytes hold no samples.
    if (buffer.format == eSampleFormat::points && record.Setup().HasDither())
        TakeAnySample({reinterpret_cast<tWavePoint*>(wanted.data()), came / sampleBytes});
    return came / sampleBytes;
}

}  // namespace orvista
