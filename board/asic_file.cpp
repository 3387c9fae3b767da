/*
 * Finds which register, memory or port an offset in an ASIC's window means, and keeps the values
 * behind them. Decode looks offsets below 0x40000 up in byte tables and higher ones in a sorted
 * list of areas; both are built from the register rows at the first call and never change
 * afterwards. It touches no values: a caller takes the id from the Spot and passes it to At or
 * Memory.
 */
#include "board/asic_file.h"

#include <algorithm>
#include <cstdlib>
#include <new>

namespace board {
namespace {

struct Area {
    std::uint32_t start, end;
    reg::Asic id;
    Spot::Kind kind;
};

struct Map {
    std::array<std::uint16_t, 0x10000> system{};  // id + 1 of the register that covers a byte
    std::array<std::uint16_t, 0x1000> channel{};
    std::vector<Area> areas;

    Map() {
        for (int n = 0; n < reg::asicCount; ++n) {
            const auto id = static_cast<reg::Asic>(n);
            const reg::AsicRow& row = reg::Row(id);
            if (row.kind == reg::Kind::memory || row.kind == reg::Kind::port) {
                const bool memory = row.kind == reg::Kind::memory;
                areas.push_back(
                    {row.offset, row.offset + (memory ? row.bytes : 4), id, memory ? Spot::memory : Spot::port});
                continue;
            }
            // Each byte of a register gets an entry, so an access may start inside it: four bytes
            // at 0x100 fill 0x100 to 0x103, and 0x102 gives byte 2. Entry 0 stays free for "no
            // register", hence n + 1.
            constexpr std::uint32_t bytes[] = {1, 2, 4, 5};
            for (std::uint32_t i = 0; i < bytes[static_cast<int>(row.size)]; ++i)
                (reg::IsChannel(id) ? channel[row.offset + i] : system[row.offset + i]) =
                    static_cast<std::uint16_t>(n + 1);
        }
        // Decode's binary search needs this order.
        std::sort(areas.begin(), areas.end(), [](const Area& a, const Area& b) { return a.start < b.start; });
    }
};

const Map& Registers() {
    static const Map map;
    return map;
}

Spot Register(std::uint16_t entry, Spot::Kind kind, int unit, std::uint32_t offset) {
    if (entry == 0) return {};
    const auto id = static_cast<reg::Asic>(entry - 1);
    return {kind, id, unit, offset - reg::Row(id).offset};
}

}  // namespace

Spot Decode(std::uint32_t offset) {
    const Map& map = Registers();
    // Five blocks of 0x1000 bytes share one table: 0x9014 is offset 0x14 of unit 1.
    if (offset >= 0x8000 && offset < 0xd000)
        return Register(map.channel[offset & 0xfff], Spot::channel, static_cast<int>((offset - 0x8000) >> 12),
                        offset & 0xfff);
    if (offset < 0x10000) {
        const Spot spot = Register(map.system[offset], Spot::system, 0, offset);
        return spot.kind == Spot::system && reg::IsSlaveLink(spot.id) ? Spot{} : spot;
    }
    if (offset < 0x40000) {  // address bits 16 and 17 select port 1 and port 0
        const int ports = (offset & 0x20000 ? 1 : 0) | (offset & 0x10000 ? 2 : 0);
        const Spot spot = Register(map.system[offset & 0xffff], Spot::link, ports, offset & 0xffff);
        return spot.kind == Spot::link && reg::IsSlaveLink(spot.id) ? spot : Spot{};
    }
    // This is the first area that starts after the offset, so only the one before it can hold the
    // offset; the gap behind an area's end gives nothing.
    const auto next = std::upper_bound(map.areas.begin(), map.areas.end(), offset,
                                       [](std::uint32_t at, const Area& area) { return at < area.start; });
    if (next == map.areas.begin() || offset >= (next - 1)->end) return {};
    return {(next - 1)->kind, (next - 1)->id, 0, offset - (next - 1)->start};
}

void AsicFile::Free::operator()(std::uint32_t* words) const {
    std::free(words);
}

AsicFile::AsicFile() : mMemory(reg::asicCount) {
    mDdr.reset(static_cast<std::uint32_t*>(std::calloc(ddrWords, sizeof(std::uint32_t))));
    if (!mDdr) throw std::bad_alloc();
    Clear();
}

// The DDR memory keeps its content here. Sizes are rounded up to whole words: 5 bytes become 8.
void AsicFile::Clear() {
    mSystem.assign(reg::firstChannelRegister, 0);
    for (auto& block : mChannel) block.assign(reg::asicCount - reg::firstChannelRegister, 0);
    mLink = {};
    for (int id = 0; id < reg::asicCount; ++id) {
        const reg::AsicRow& row = reg::Row(static_cast<reg::Asic>(id));
        if (row.kind == reg::Kind::memory) mMemory[id].assign((row.bytes + 3) & ~3u, 0);
    }
}

// For a slave link register the unit is the index of one port, 0 or 1, not the mask that Decode
// returns. System registers ignore it. An index out of range throws.
std::uint64_t& AsicFile::At(reg::Asic id, int unit) {
    if (reg::IsChannel(id)) return mChannel.at(unit).at(id - reg::firstChannelRegister);
    if (reg::IsSlaveLink(id)) return mLink.at(unit).at(id - reg::fm_statusA);
    return mSystem.at(id);
}

std::span<std::uint8_t> AsicFile::Memory(reg::Asic id) {
    return mMemory.at(id);
}

}  // namespace board
