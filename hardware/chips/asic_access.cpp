/*
 * Carries register accesses from the drivers to the bus, through a shadow in memory that saves
 * those whose result is already known. Calls for ordinary registers check ASIC and id, find the
 * ASIC and block of a source where one is given, and end in Store or Load, which decide between
 * shadow and bus. Slave link registers, ports, memory blocks and ReadFast bypass these two. SetUp
 * has to come first: without ASICs the checks refuse access and the shadows have no entries.
 */
#include "hardware/chips/asic_access.h"

#include <algorithm>
#include <cstring>

#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

// Register values have at most 40 bits, so bit 63 is free to tell a known 0 from an entry that was
// never filled.
constexpr std::uint64_t valid = std::uint64_t{1} << 63;
constexpr int blocks = 5;
constexpr int digitalBlock = 4;
constexpr int channelRegisters = reg::asicCount - reg::firstChannelRegister;

board::Window WindowOf(int asic) {
    return asic == allAsics     ? board::Window::asicAll
           : asic == masterAsic ? board::Window::asicMaster
                                : board::Window::asicSlave;
}

board::Width WidthOf(reg::Asic id) {
    constexpr board::Width widths[] = {board::Width::byte, board::Width::half, board::Width::word, board::Width::word};
    return widths[static_cast<int>(reg::Row(id).size)];
}

// Writes and reads one register, in two accesses when it has 40 bits: the high byte comes first.
void BusWrite(board::Window window, std::uint32_t offset, reg::Asic id, std::uint64_t value) {
    if (reg::Row(id).size != reg::Size::w40)
        return board::Write(window, offset, WidthOf(id), static_cast<std::uint32_t>(value));
    // 0x123456789a goes out as the byte 0x12 at the offset and the word 0x3456789a one byte
    // further.
    board::Write(window, offset, board::Width::byte, static_cast<std::uint32_t>(value >> 32) & 0xff);
    board::Write(window, offset + 1, board::Width::word, static_cast<std::uint32_t>(value));
}

std::uint64_t BusRead(board::Window window, std::uint32_t offset, reg::Asic id) {
    if (reg::Row(id).size != reg::Size::w40) return board::Read(window, offset, WidthOf(id));
    const std::uint64_t high = board::Read(window, offset, board::Width::byte);
    return high << 32 | board::Read(window, offset + 1, board::Width::word);
}

}  // namespace

cHoskar& Hoskar() {
    static cHoskar hoskar;
    return hoskar;
}

void cHoskar::SetUp(int asics) {
    mAsics = asics;
    // The vectors are built anew because atomics can't be copied or moved, which resizing would
    // need. References into the old ones end here, so no other thread may access registers
    // meanwhile.
    mSystem = std::vector<tShadow>(static_cast<std::size_t>(asics) * reg::firstChannelRegister);
    mChannels = std::vector<tShadow>(static_cast<std::size_t>(asics) * blocks * channelRegisters);
    mOverrides.fill(std::nullopt);
    mShadowing = true;
}

// An ASIC of -1 marks a source that has no place; WriteChan and ReadChan then do nothing.
cHoskar::tPlace cHoskar::PlaceOf(eChanId source) const {
    if (kAnalogSources.IsMember(source)) {
        const reg::ChannelPlace place = reg::PlaceOfChannel(Number(source), mAsics);
        return {place.asic, place.block};
    }
    if (kSerialSources.IsMember(source)) return {HasSlave() ? slaveAsic : masterAsic, digitalBlock};
    return {kDigitalSources.IsMember(source) ? masterAsic : -1, digitalBlock};
}

// Channel registers are refused here, since WriteRef and its relatives know no block; they need
// WriteChan or ReadChan.
bool cHoskar::CanUse(const char* caller, int asic, reg::Asic id) const {
    if (!IsPresent(asic) || id >= reg::firstChannelRegister) {
        DebugPrintf("invalid hoskar or register\n");
        return false;
    }
    if (reg::IsSlaveLink(id)) {
        DebugPrintf("%s trying to access SL reg %s\n", caller, reg::Row(id).name);
        return false;
    }
    return true;
}

std::uint32_t cHoskar::OffsetOf(tPlace place, reg::Asic id) const {
    const std::uint32_t offset = reg::Row(id).offset;
    return reg::IsChannel(id) ? reg::ChannelBlock(place.block) + offset : offset;
}

// The ASIC must be a real one: allAsics would index past the end. For channel registers the
// entries run by ASIC, then block, then id, so block 2 of the slave is row 1 * 5 + 2 = 7.
cHoskar::tShadow& cHoskar::Shadow(tPlace place, reg::Asic id) {
    if (!reg::IsChannel(id)) return mSystem[place.asic * reg::firstChannelRegister + id];
    return mChannels[(place.asic * blocks + place.block) * channelRegisters + id - reg::firstChannelRegister];
}

void cHoskar::Store(tPlace place, reg::Asic id, std::uint64_t value) {
    // Replaced before the shadow is touched, so that reads return the value that the chip really
    // got.
    if (mOverrides[id]) value = *mOverrides[id];
    if (mShadowing) {
        // All ASICs count as one only when the value stands in each of them.
        const bool everywhere = place.asic == allAsics;
        const bool skip = reg::Row(id).kind != reg::Kind::live;
        bool unchanged = true;
        // The &= doesn't stop at the first difference, so each ASIC's entry takes the new value.
        // If only the slave's differed, the write still goes to all.
        for (int asic = everywhere ? 0 : place.asic; asic < (everywhere ? mAsics : place.asic + 1); ++asic)
            unchanged &= Shadow({asic, place.block}, id).exchange(value | valid) == (value | valid);
        if (unchanged && skip) return;
    }
    BusWrite(WindowOf(place.asic), OffsetOf(place, id), id, value);
}

// Reading all ASICs means reading the master. A write-only register that was not written yet gives
// 0.
std::uint64_t cHoskar::Load(tPlace place, reg::Asic id) {
    if (place.asic == allAsics) place.asic = masterAsic;
    const reg::AsicRow& row = reg::Row(id);
    tShadow& shadow = Shadow(place, id);
    const std::uint64_t kept = shadow;
    // What can't be read back is known from its last write only.
    if (row.access == reg::Access::wo) return kept & ~valid;
    if (mShadowing && row.kind != reg::Kind::live && (kept & valid)) return kept & ~valid;
    const std::uint64_t value = BusRead(WindowOf(place.asic), OffsetOf(place, id), id);
    if (mShadowing) shadow = value | valid;
    return value;
}

void cHoskar::WriteRef(int asic, reg::Asic id, std::uint32_t value) {
    if (CanUse("WriteRef", asic, id)) Store({asic, 0}, id, value);
}

std::uint32_t cHoskar::ReadRef(int asic, reg::Asic id) {
    return CanUse("ReadRef", asic, id) ? static_cast<std::uint32_t>(Load({asic, 0}, id)) : 0;
}

void cHoskar::WriteRef40(int asic, reg::Asic id, std::uint64_t value) {
    const reg::AsicRow& row = reg::Row(id);
    if (row.size != reg::Size::w40 || row.access == reg::Access::ro || !CanUse("WriteRef40", asic, id)) return;
    // Bits above the 40th are dropped, or they could reach the valid flag.
    Store({asic, 0}, id, value & 0xffffffffff);
}

std::uint64_t cHoskar::ReadRef40(int asic, reg::Asic id) {
    return reg::Row(id).size == reg::Size::w40 && CanUse("ReadRef40", asic, id) ? Load({asic, 0}, id) : 0;
}

// Each ASIC is read and written by itself, so that bits outside the mask may differ between them.
// With 0xf0 in the register, mask 0x0f and value 0x35 give 0xf5. The two steps are not atomic
// together.
void cHoskar::ChangeRef(int asic, reg::Asic id, std::uint32_t mask, std::uint32_t value) {
    if (!CanUse("ChangeRef", asic, id)) return;
    for (int each = 0; each < mAsics; ++each)
        if (asic == allAsics || asic == each) WriteRef(each, id, (ReadRef(each, id) & ~mask) | (value & mask));
}

void cHoskar::WriteChan(eChanId source, reg::Asic id, std::uint32_t value) {
    const tPlace place = PlaceOf(source);
    // Ids are often sums of a register and an index, so the range is checked before the id is used
    // for a table lookup.
    if (place.asic < 0 || place.asic >= mAsics || id >= reg::asicCount) return;
    if (!reg::IsChannel(id) && !CanUse("WriteChan", place.asic, id)) return;
    Store(place, id, value);
}

std::uint32_t cHoskar::ReadChan(eChanId source, reg::Asic id) {
    const tPlace place = PlaceOf(source);
    if (place.asic < 0 || place.asic >= mAsics || id >= reg::asicCount) return 0;
    if (!reg::IsChannel(id) && !CanUse("ReadChan", place.asic, id)) return 0;
    return static_cast<std::uint32_t>(Load(place, id));
}

void cHoskar::WriteAllChans(reg::Asic id, std::uint32_t value) {
    if (!reg::IsChannel(id)) return WriteRef(allAsics, id, value);
    // Reaches the blocks of the analog channels only, not the digital one; channels whose ASIC
    // isn't there are passed over in WriteChan.
    for (const eChanId channel : kAnalogSources) WriteChan(channel, id, value);
}

void cHoskar::WriteSlReg(int asic, int port, reg::Asic id, std::uint32_t value) {
    if (!reg::IsSlaveLink(id) || !IsPresent(asic) || port < 0 || port > 2) return;
    BusWrite(WindowOf(asic), reg::SlaveLinkWrite(port) + reg::Row(id).offset, id, value);
}

std::uint32_t cHoskar::ReadSlReg(int asic, int port, reg::Asic id) {
    if (!reg::IsSlaveLink(id) || !IsPresent(asic) || port < 0 || port > 2) return 0;
    return static_cast<std::uint32_t>(BusRead(WindowOf(asic), reg::SlaveLinkRead(port) + reg::Row(id).offset, id));
}

// The expected value must lie within the mask, or no look can match. The first 20 looks in the
// loop follow each other at once, later ones every 100 us, unless sleep asks for 8 ms.
template <class Read>
bool cHoskar::Poll(Read read, std::uint32_t expected, std::uint32_t mask, std::chrono::milliseconds limit, bool sleep) {
    using namespace std::chrono_literals;
    constexpr int quickLooks = 20;  // most answers are there at once
    if ((read() & mask) == expected) return true;
    const cDeadline deadline(limit);
    for (int looks = 0; !deadline.Expired(); ++looks) {
        if (sleep)
            Os::Sleep(8ms);
        else if (looks >= quickLooks)
            Os::Sleep(100us);
        if ((read() & mask) == expected) return true;
        if (Os::StopRequested()) break;
    }
    // One more look after the deadline or a stop request, because the answer may have come while
    // the thread was asleep.
    return (read() & mask) == expected;
}

// Meant for live registers: others are answered from the shadow after the first read, so a change
// in the chip would go unnoticed while shadowing is on.
bool cHoskar::WaitRef(int asic, reg::Asic id, std::uint32_t expected, std::uint32_t mask,
                      std::chrono::milliseconds limit, bool sleep) {
    if (!CanUse("WaitRef", asic, id) || reg::Row(id).access == reg::Access::wo) return false;
    return Poll([&] { return ReadRef(asic, id); }, expected, mask, limit, sleep);
}

bool cHoskar::WaitMasterFast(reg::Asic id, std::uint32_t expected, std::uint32_t mask,
                             std::chrono::milliseconds limit) {
    std::uint32_t last = 0;
    // The lambda keeps each value it reads, so that the message below can show the last one.
    if (Poll([&] { return last = ReadFast(id); }, expected, mask, limit, false)) return true;
    DebugPrintf("cHoskar::WaitMasterFast Failed Register %s:\n", reg::Row(id).name);
    DebugPrintf("Mask: 0x%x  Value: 0x%x  Last Read Value: 0x%x\n", mask, expected, last);
    return false;
}

std::uint32_t cHoskar::ReadFast(reg::Asic id) {
    return board::Read(board::Window::asicMaster, reg::Row(id).offset, WidthOf(id));
}

void cHoskar::WritePort(int asic, reg::Asic id, std::span<const std::uint32_t> values) {
    if (IsPresent(asic)) board::WritePort(WindowOf(asic), reg::Row(id).offset, values);
}

void cHoskar::WriteBlock(int asic, reg::Asic id, std::span<const std::uint32_t> words, std::uint32_t offset) {
    if (IsPresent(asic)) board::WriteBlock(WindowOf(asic), reg::Row(id).offset + offset, words);
}

void cHoskar::WriteBlock(int asic, reg::Asic id, std::span<const std::uint8_t> bytes, std::uint32_t offset) {
    // Rounded up to whole words: 5 bytes take 2 words, of which the last 3 bytes stay zero.
    std::vector<std::uint32_t> words((bytes.size() + 3) / 4);
    if (!words.empty()) std::memcpy(words.data(), bytes.data(), bytes.size());
    WriteBlock(asic, id, words, offset);
}

void cHoskar::ReadBlock(int asic, reg::Asic id, std::span<std::uint32_t> words, std::uint32_t offset) {
    // Cleared first, so that the caller gets zeros rather than old contents when the ASIC isn't
    // present.
    std::fill(words.begin(), words.end(), 0);
    if (IsPresent(asic)) board::ReadBlock(WindowOf(asic), reg::Row(id).offset + offset, words);
}

void cHoskar::Invalidate(int asic, reg::Asic id) {
    for (int each = 0; each < mAsics; ++each) {
        if (asic != allAsics && asic != each) continue;
        // For a register outside the channel blocks Shadow ignores the block and the same entry is
        // cleared again. A write-only register reads as 0 afterwards, until its next write.
        for (int block = 0; block < blocks; ++block) Shadow({each, block}, id) = 0;
    }
}

void cHoskar::InvalidateAll() {
    for (tShadow& shadow : mSystem) shadow = 0;
    for (tShadow& shadow : mChannels) shadow = 0;
}

bool cHoskar::IsValid(reg::Asic id) const {
    // Shadow returns a reference that can be changed, hence the cast; nothing is modified here.
    auto* self = const_cast<cHoskar*>(this);
    for (int asic = 0; asic < mAsics; ++asic)
        for (int block = 0; block < blocks; ++block)
            if (self->Shadow({asic, block}, id) & valid) return true;
    return false;
}

void cHoskar::SetShadowing(bool on) {
    // While shadowing was off, writes passed the entries by, so they may be outdated and must not
    // be used again.
    if (on && !mShadowing) InvalidateAll();
    mShadowing = on;
}

void cHoskar::Override(reg::Asic id, std::uint32_t value) {
    // Nothing is written yet: the value takes effect with the next Store to this register and
    // lasts until SetUp. An id out of range throws.
    mOverrides.at(id) = value;
}

void cHoskar::ResetToDefaults() {
    for (int n = 0; n < reg::asicCount; ++n) {
        const auto id = static_cast<reg::Asic>(n);
        const reg::AsicRow& row = reg::Row(id);
        const bool isNamed = std::strncmp(row.name, "reserved_", 9) != 0;
        // A register that was read counts as valid too and is left alone.
        if (!isNamed || row.kind != reg::Kind::plain || row.access == reg::Access::ro || IsValid(id)) continue;
        // A register of 12 bits gets 4095. The shift is done in 64 bits because there are
        // registers of 40.
        const std::uint64_t ones = (std::uint64_t{1} << row.bits) - 1;
        // Store is called directly, as WriteRef would cut a 40-bit value to 32.
        if (reg::IsChannel(id))
            WriteAllChans(id, static_cast<std::uint32_t>(ones));
        else
            Store({allAsics, 0}, id, ones);
    }
}

}  // namespace orvista
