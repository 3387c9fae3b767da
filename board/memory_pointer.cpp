/*
 * Plays the engines that move memory to the core through the FIFO. Writing a byte count makes
 * Start read the engine's other registers and asks FindSource for a function that yields bytes
 * from an offset on. Each FIFO read then goes through Read, which calls that function and moves
 * the transfer forward. The FIFO status and the bytes left are worked out from the same mTransfer,
 * so a new start on one engine ends the transfer of another. Address, configuration and decimation
 * must be set before the count, because later writes to them don't reach a running transfer.
 */
#include "board/memory_pointer.h"

#include <algorithm>
#include <cstring>

#include "registers/memory_access.h"

namespace board {

namespace {

const Attach<MemoryPointer> attach;

// The engine's registers, counted from its first one; both kinds of engine have them in this order.
constexpr int bytesLeft = 1, readConfig = 2, take = 3, skip = 4, firstAddress = 5, ddrRowStep = 9;

// A value that would reach past the end is left out whole: two bytes at place 3 of 4 aren't
// written. Copying by memcpy puts no demand on the alignment of the place.
template <class Value>
void Store(std::span<std::uint8_t> bytes, std::size_t place, Value value) {
    if (place + sizeof value <= bytes.size()) std::memcpy(&bytes[place], &value, sizeof value);
}

}  // namespace

MemoryPointer::MemoryPointer(Board& board)
    : mBoard(board), mAcquisition(board.Get<Acquisition>()), mCopies(board.Get<MeasurementCopies>()) {
    for (const reg::Asic engine : {reg::memptr_num_bytes, reg::cx_memptr_num_bytes}) {
        board.OnWrite(engine, [this, engine](Place place, std::uint64_t bytes) {
            // An analog engine whose place has no channel starts nothing and leaves the running
            // transfer alone.
            if (engine == reg::cx_memptr_num_bytes && mBoard.ChannelAt(place) < 0) return;
            Start(engine, place, static_cast<std::size_t>(bytes));
        });
        board.OnRead(engine + bytesLeft, [this, engine](Place place) { return BytesLeft(engine, place); });
    }
    board.OnFifo([this](std::span<std::uint32_t> words) { Read(words); });
    // Words waiting, at most 1023, so 5000 read as 1023. The empty flag is 1024, one more than the
    // highest count, so the two can't be confused.
    board.OnRead(reg::fpga::memdata_status, [this]() -> std::uint32_t {
        constexpr std::size_t most = 1023;
        constexpr std::uint32_t empty = 1 << 10;
        const std::size_t words = mTransfer.Words() - mTransfer.taken;
        return words == 0 ? empty : static_cast<std::uint32_t>(std::min(words, most));
    });
    // The offset is wrapped into the first ring: with a length of 800 an offset of 1000 gives the
    // ring's start + 200. Without a record the answer is 0.
    const auto first = [this](Place place, int plot) -> std::uint64_t {
        const auto record = mAcquisition.Last();
        if (!record) return 0;
        const Ring& ring = record->analogRings[place.asic][0];
        return ring.start + mBoard.Value(place, reg::cx_ra_offset_main_cur + plot) % ring.length;
    };
    board.OnRead(reg::cx_first_rdr_read_addr_main, [first](Place place) { return first(place, mainCurrent); });
    board.OnRead(reg::cx_first_rdr_read_addr_dlyd, [first](Place place) { return first(place, delayedCurrent); });
}

void MemoryPointer::Start(reg::Asic registers, Place place, std::size_t bytes) {
    // Done before the count is looked at, so that writing 0 ends a transfer.
    mTransfer = {};
    if (bytes == 0) return;
    mTransfer.registers = registers;
    mTransfer.place = place;
    mTransfer.bytes = bytes;
    // Decimation needs a real count to take and something to skip; otherwise the defaults of 1 and
    // 0 stay, which also keep the later divisions by take away from zero. With pod glitches both
    // counts double: take 2, skip 6 becomes 4 and 12.
    const std::uint64_t taken = mBoard.Value(place, registers + take), skipped = mBoard.Value(place, registers + skip);
    if (taken != reg::pointerTakesAll && taken != 0 && skipped != 0) {
        const auto record = mAcquisition.Last();
        const bool wide = record && FormatOf(record->logic.mode).element == Element::podGlitch;
        mTransfer.take = taken * (wide ? 2 : 1);
        mTransfer.skip = skipped * (wide ? 2 : 1);
    }
    mTransfer.source = FindSource(registers, place);
}

// The order of the checks matters. Serial data has its own flag and comes first. A measurement
// copy stands at an address of DDR or sample memory, so it must be looked for before either is
// read in the plain way. The result may be null, which Read turns into zeros.
MemoryPointer::Source MemoryPointer::FindSource(reg::Asic registers, Place place) {
    const std::uint64_t address = mBoard.Value(place, registers + firstAddress);
    const auto config = static_cast<std::uint32_t>(mBoard.Value(place, registers + readConfig));
    const bool ddr = (config & reg::pointerReadsDdr) != 0;
    // The lowest two bits choose the lane, and the address is taken as a signed sample number, so
    // that it can lie before the trigger.
    if ((config & reg::pointerReadsSerial) != 0)
        return SerialWords(static_cast<int>(config & 3), static_cast<std::int32_t>(address));
    mAcquisition.Update();  // a copy may have become due
    const auto copy = mCopies.Find(place.asic, ddr, static_cast<std::uint32_t>(address));
    // The function holds its own share of the bytes, which keeps MeasurementCopies from reusing
    // the buffer for another copy during the transfer.
    if (copy.bytes)
        return [copy](std::size_t offset, std::span<std::uint8_t> bytes) {
            const std::size_t start = std::min(copy.offset + offset, copy.bytes->size());
            const std::size_t count = std::min(bytes.size(), copy.bytes->size() - start);
            std::copy_n(copy.bytes->begin() + static_cast<std::ptrdiff_t>(start), count, bytes.begin());
        };
    if (ddr) return Memory(place.asic, address, static_cast<int>(mBoard.Value(place, registers + ddrRowStep)));
    if (registers == reg::cx_memptr_num_bytes)
        return Samples(mBoard.ChannelAt(place), place.asic, static_cast<std::int64_t>(address));
    return LogicSamples(place.asic, static_cast<std::int64_t>(address));
}

// One channel alone: an address counts its elements, not those of its neighbours.
MemoryPointer::Source MemoryPointer::Samples(int channel, int asic, std::int64_t address) {
    const auto record = mAcquisition.Last();
    if (!record) return nullptr;
    const StoreFormat format = FormatOf(record->analog.mode);
    const auto& rings = record->analogRings[asic];
    // An address outside the first ring is taken to be in the second, without a further check.
    const Ring& ring = rings[rings[0].Holds(static_cast<std::uint32_t>(address)) ? 0 : 1];
    const std::int64_t first = record->Sample(record->analog, ring, address, format.elementBytes);
    // The record is held by the function, so a newer acquisition doesn't change or free what this
    // transfer reads.
    return [record, channel, format, first](std::size_t offset, std::span<std::uint8_t> bytes) {
        const AcquisitionRecord& analog = record->analog;
        const std::int64_t start = first + static_cast<std::int64_t>(offset / format.elementBytes);
        // Codes are fetched in one call for the whole span, peaks and means one element at a time.
        if (format.element == Element::code) {
            analog.Codes(channel, start, bytes);
        } else {
            std::int64_t sample = start;
            for (std::size_t place = 0; place < bytes.size(); place += format.elementBytes, ++sample) {
                if (format.element == Element::peak) Store(bytes, place, analog.Peak(channel, sample));
                if (format.element == Element::mean) Store(bytes, place, analog.Mean(channel, sample));
            }
        }
        if (record->IsWhole(analog)) return;
        // A record that isn't whole has times at which nothing was stored, and their bytes are
        // cleared one by one. With two bytes to an element, bytes 6 and 7 both belong to sample
        // start + 3.
        for (std::size_t place = 0; place < bytes.size(); ++place)
            if (!record->IsStored(analog, analog.TimeOf(channel, start + std::int64_t(place / format.elementBytes))))
                bytes[place] = 0;
    };
}

// All stored pods, one beside the other.
MemoryPointer::Source MemoryPointer::LogicSamples(int asic, std::int64_t address) {
    const auto record = mAcquisition.Last();
    // Logic samples are found on ASIC 0 alone.
    if (!record || asic != 0) return nullptr;
    const StoreFormat format = FormatOf(record->logic.mode);
    if (format.element != Element::pod && format.element != Element::podGlitch) return nullptr;
    const auto& rings = record->logicRings[asic];
    const Ring& ring = rings[rings[0].Holds(static_cast<std::uint32_t>(address)) ? 0 : 1];
    const std::int64_t first = record->Sample(record->logic, ring, address, format.stepBytes);
    return [record, format, first](std::size_t offset, std::span<std::uint8_t> bytes) {
        // Pods take turns within a sample. With a step of 4 bytes and elements of 2 there are two
        // pods: offset 12 is element 6, so sample first + 3 of pod 0, and element 7 is the same
        // sample of pod 1.
        const int pods = format.stepBytes / format.elementBytes;
        std::size_t element = offset / format.elementBytes;
        for (std::size_t place = 0; place < bytes.size(); place += format.elementBytes, ++element) {
            const std::int64_t sample = first + static_cast<std::int64_t>(element) / pods;
            // When one pod is stored, its number can't be told from the place. It is the second if
            // the first bit has no signal.
            const int pod = pods == 1 && !record->logic.bits[0].signal ? 1 : static_cast<int>(element) % pods;
            if (format.element == Element::pod) Store(bytes, place, record->logic.Pod(pod, sample));
            if (format.element == Element::podGlitch) Store(bytes, place, record->logic.PodGlitch(pod, sample));
        }
    };
}

// What a serial decoder has stored, from a sample on.
MemoryPointer::Source MemoryPointer::SerialWords(int lane, std::int32_t first) {
    const auto record = mAcquisition.Last();
    if (!record) return nullptr;
    // The end is counted in sample periods from the trigger; below, it is cut to the time up to
    // which the logic record reaches.
    const Time trigger = record->logic.trigger, end = trigger + (record->logic.end) * record->logic.period;
    // Collected once at the start and shared by copies of the function, so reads at different
    // offsets see the same list.
    const auto entries = std::make_shared<const std::vector<reg::SerialEntry>>(
        record->serial.Entries(lane, trigger, first, std::min(end, record->logic.until)));
    return [entries](std::size_t offset, std::span<std::uint8_t> bytes) {
        // Past the last entry count becomes 0 and the whole span is filled with zeros.
        const std::size_t size = entries->size() * sizeof(reg::SerialEntry), start = std::min(offset, size);
        const std::size_t count = std::min(bytes.size(), size - start);
        std::memcpy(bytes.data(), reinterpret_cast<const std::uint8_t*>(entries->data()) + start, count);
        std::fill(bytes.begin() + static_cast<std::ptrdiff_t>(count), bytes.end(), std::uint8_t{0});
    };
}

// Blocks of 64 bytes, `spread` blocks apart.
MemoryPointer::Source MemoryPointer::Memory(int asic, std::size_t address, int spread) {
    // A view and no copy: the bytes are those that the memory holds when the core reads them.
    const std::span<const std::uint32_t> words = mBoard.Ddr(asic);
    return [words, address, spread](std::size_t offset, std::span<std::uint8_t> bytes) {
        constexpr std::size_t block = 64;
        for (std::size_t i = 0; i < bytes.size(); ++i) {
            // Counted from the start of the address's block. Address 70, offset 60 and spread 4
            // give place 6 + 60 = 66, so byte 64 + 64 * 4 + 2 = 322: word 80, shifted by 16 bits.
            // A spread below 1 counts as 1, and places past the memory's end read as 0.
            const std::size_t place = address % block + offset + i;
            const std::size_t at = address / block * block +
                                   place / block * block * static_cast<std::size_t>(std::max(1, spread)) +
                                   place % block;
            bytes[i] = at / 4 < words.size() ? static_cast<std::uint8_t>(words[at / 4] >> (at % 4 * 8)) : 0;
        }
    };
}

void MemoryPointer::Read(std::span<std::uint32_t> words) {
    const std::span<std::uint8_t> bytes(reinterpret_cast<std::uint8_t*>(words.data()), words.size_bytes());
    // No more than the transfer still has is served; what the core reads beyond it is 0. Without a
    // source the whole span is 0, yet the words count as taken, so that the transfer still comes
    // to its end.
    const std::size_t left = (mTransfer.Words() - mTransfer.taken) * 4, count = std::min(left, bytes.size());
    std::fill(bytes.begin() + static_cast<std::ptrdiff_t>(mTransfer.source ? count : 0), bytes.end(), std::uint8_t{0});
    if (mTransfer.source && mTransfer.skip == 0) {
        mTransfer.source(mTransfer.taken * 4, bytes.first(count));
    } else if (mTransfer.source) {
        // Take 2 and skip 6 make a period of 8. After 3 words, 12 bytes are out, so memory is read
        // from 12 / 2 * 8 = 48 on, and byte 13 comes from 6 * 8 + 1, which is place 1 of the
        // buffer.
        const std::size_t period = mTransfer.take + mTransfer.skip;
        // Whole periods of memory, out of which the wanted bytes are picked.
        const std::size_t first = mTransfer.taken * 4 / mTransfer.take * period & ~std::size_t{3};
        // The two extra periods are for reads that start or end inside one. Start and length are
        // rounded to four because a source expects multiples of it.
        std::vector<std::uint8_t> memory(((count / mTransfer.take + 2) * period + 3) & ~std::size_t{3});
        mTransfer.source(first, memory);
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t byte = mTransfer.taken * 4 + i;
            bytes[i] = memory[byte / mTransfer.take * period + byte % mTransfer.take - first];
        }
    }
    mTransfer.taken += count / 4;
}

// Counts memory and not delivered bytes: with take 2 and skip 6, 3 words read stand for 12 * 8 / 2
// = 48. Engines other than the running one answer 0.
std::uint64_t MemoryPointer::BytesLeft(reg::Asic registers, Place place) const {
    if (mTransfer.registers != registers || !(mTransfer.place == place) || mTransfer.bytes == 0) return 0;
    const std::size_t read = mTransfer.taken * 4 * (mTransfer.take + mTransfer.skip) / mTransfer.take;
    // Words are rounded up, so a transfer of 6 bytes delivers 8; the minimum keeps the difference
    // from wrapping.
    return mTransfer.bytes - std::min(mTransfer.bytes, read);
}

}  // namespace board
