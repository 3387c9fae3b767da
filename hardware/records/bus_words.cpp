/*
 * Copies the words of every bus line out of acquisition memory and keeps the latest list of each.
 * ReadBusWords() builds a new list per line and replaces the old pointer under the lock;
 * GetBusWords() copies the pointer under the same lock. A list isn't changed once it is stored, so
 * a caller can go through it without locking while newer ones arrive.
 */
#include "hardware/records/bus_words.h"

#include <algorithm>
#include <array>
#include <mutex>

#include "hardware/records/memory_reader.h"
#include "hardware/setup/acquisition_factors.h"

namespace orvista {
namespace {

constexpr int buses = 4, lines = 2;

struct tLastWords {
    std::mutex lock;
    std::array<std::array<std::shared_ptr<const tBusWords>, lines>, buses> words;
};
tLastWords& LastWords() {
    static tLastWords last;
    return last;
}

std::shared_ptr<const tBusWords> Read(const cDvrAcqFactors& record, eChanId source, int lane) {
    auto result = std::make_shared<tBusWords>();
    // The empty result keeps interval 0, which marks it as not acquired. The test of the period
    // also guards the division below.
    if (lane == tSerialLanes::none || !record.IsOn() || record.mSamplePeriod <= 0) return result;
    result->interval = record.mInterval;
    // Negative if the record starts before the point it is counted from: 1000 ticks earlier at 10
    // ticks a sample gives -100. With 500 samples `end` is 400, one past the last.
    result->first = static_cast<std::int32_t>((record.mTimeLeftMem - record.CountedFrom()) / record.mSamplePeriod);
    result->end = result->first + static_cast<std::int32_t>(record.mSamples);

    // One entry more than the most words, for the head that stands before them.
    constexpr std::size_t all = (reg::mostSerialEntries + 1) * sizeof(tBusWord);
    cMemoryTransfer transfer(source, {.address = static_cast<std::uint32_t>(result->first), .lane = lane}, all);
    tBusWord head{};  // tells how many follow
    transfer.Read(std::as_writable_bytes(std::span(&head, 1)));
    // The count comes from memory, so it is limited before it sizes the list and the second read,
    // which continues behind the head.
    result->words.resize(std::min(head.word, reg::mostSerialEntries));
    transfer.Read(std::as_writable_bytes(std::span(result->words)));
    // Words are in order of their samples, so all from the first one at or past the end can go.
    const auto behind = std::find_if(result->words.begin(), result->words.end(),
                                     [&](const tBusWord& word) { return word.sample >= result->end; });
    result->words.erase(behind, result->words.end());
    return result;
}

}  // namespace

std::shared_ptr<const tBusWords> GetBusWords(int bus, int line) {
    static const auto none = std::make_shared<const tBusWords>();
    if (bus < 0 || bus >= buses || line < 0 || line >= lines) return none;
    tLastWords& last = LastWords();
    const std::scoped_lock hold(last.lock);
    const auto& words = last.words[static_cast<std::size_t>(bus)][static_cast<std::size_t>(line)];
    return words ? words : none;
}

void ReadBusWords() {
    const cDvrAcqFactors& record = LastAcqFactors().serial;
    for (int bus = 0; bus < buses; ++bus)
        for (int line = 0; line < lines; ++line) {
            const auto place = static_cast<std::size_t>(bus), which = static_cast<std::size_t>(line);
            const eChanId source = eChanId::ser1 + bus;
            // A source that wasn't acquired gets no lane, so an empty list replaces its words from
            // earlier records.
            const int lane =
                record.mSources.IsMember(source) ? record.Lanes().laneOf[place][which] : tSerialLanes::none;
            // Reading happens before the lock is taken, so callers of GetBusWords() wait for a
            // pointer at most, not for the transfer.
            std::shared_ptr<const tBusWords> words = Read(record, source, lane);
            tLastWords& last = LastWords();
            const std::scoped_lock hold(last.lock);
            last.words[place][which] = std::move(words);
        }
}

}  // namespace orvista
