/*
 * Turns the two register lists into tables that are checked while compiling, and looks up rows by
 * number or, for the ASIC, by name. The ASIC's list may leave out ids: MakeAsicTable gives these
 * placeholder rows, and Asics() adds their names on its first call. The FPGA's list must be
 * complete and in order, as its rows are indexed directly.
 */
#include "registers/registers.h"

#include <algorithm>
#include <array>
#include <string>
#include <unordered_map>
#include <utility>

namespace reg {
namespace {

using AsicTable = std::array<AsicRow, asicCount>;

// The address space that a row takes, for the overlap check. A port takes four bytes although its
// row says w8; a size other than w8, w16 and w32 counts as five.
constexpr std::uint32_t Bytes(const AsicRow& row) {
    if (row.kind == Kind::memory) return row.bytes;
    if (row.kind == Kind::port) return 4;
    return row.size == Size::w8 ? 1 : row.size == Size::w16 ? 2 : row.size == Size::w32 ? 4 : 5;
}

struct Line {
    int id;
    AsicRow row;
};

constexpr Line lines[] = {
#define REG(name, id, offset, width, access, kind, bits) \
    {id, {#name, offset, Size::width, Access::access, Kind::kind, bits, 0}},
#define MEM(name, id, offset, bytes) {id, {#name, offset, Size::w8, Access::rw, Kind::memory, 8, bytes}},
#define PORT(name, id, offset) {id, {#name, offset, Size::w8, Access::rw, Kind::port, 8, 0}},
#include "registers/asic_registers.inc"
#undef REG
#undef MEM
#undef PORT
};

// Places an id that has no line of its own, four bytes apart: the first channel register would get
// 0xb40, the next one 0xb44. The overlap checks cover these places too.
constexpr std::uint32_t FreeOffset(int id) {
    return id < firstChannelRegister ? 0x4000 + 4 * id : 0xb40 + 4 * (id - firstChannelRegister);
}

constexpr AsicTable MakeAsicTable() {
    AsicTable table{};
    for (int id = 0; id < asicCount; ++id)
        table[id] = {nullptr, FreeOffset(id), Size::w32, Access::rw, Kind::plain, 32, 0};
    // Must follow the placeholders, which it overwrites. Of two lines with one id the later would
    // win silently, hence IdsAreUnique.
    for (const Line& line : lines) table[line.id] = line.row;
    return table;
}

constexpr bool IdsAreUnique() {
    std::array<bool, asicCount> taken{};
    for (const Line& line : lines) {
        if (line.id < 0 || line.id >= asicCount || taken[line.id]) return false;
        taken[line.id] = true;
    }
    return true;
}

// No two registers of a range overlap, and none reaches into the next block.
constexpr bool OffsetsAreUnique(const AsicTable& table, int first, int last, std::uint32_t end) {
    // Each span runs from a row's first byte to the one after its last. Once they are sorted by
    // start, comparing neighbours is enough. A w32 at 0x10 ends at 0x14: the next row may start at
    // 0x14, but not at 0x12.
    std::array<std::pair<std::uint32_t, std::uint32_t>, asicCount> spans{};
    int count = 0;
    for (int id = first; id <= last; ++id) spans[count++] = {table[id].offset, table[id].offset + Bytes(table[id])};
    std::sort(spans.begin(), spans.begin() + count);
    for (int i = 1; i < count; ++i)
        if (spans[i].first < spans[i - 1].second) return false;
    // Without overlaps the last span also ends last. The range must hold at least one id, or count
    // - 1 would be negative.
    return spans[count - 1].second <= end;
}

constexpr AsicTable plainTable = MakeAsicTable();
static_assert(IdsAreUnique(), "two lines of asic_registers.inc have one id");
static_assert(OffsetsAreUnique(plainTable, 0, firstChannelRegister - 1, asicWindowBytes), "system registers overlap");
static_assert(OffsetsAreUnique(plainTable, firstChannelRegister, asicCount - 1, 0x1000), "channel registers overlap");

const AsicTable& Asics() {
    static const AsicTable table = [] {
        // Static because the rows keep pointers into it after the lambda returns. Sixteen
        // characters hold "reserved_", up to six digits and the closing zero.
        static std::array<char[16], asicCount> reserved;
        AsicTable named = plainTable;
        for (int id = 0; id < asicCount; ++id) {
            if (named[id].name) continue;
            const std::string name = "reserved_" + std::to_string(id);
            std::copy_n(name.c_str(), name.size() + 1, reserved[id]);
            named[id].name = reserved[id];
        }
        return named;
    }();
    return table;
}

constexpr std::array<FpgaRow, fpga::count> fpgas = {{
#define REG(name, number, offset, access) {#name, offset, Access::access},
#include "registers/fpga_registers.inc"
#undef REG
}};

constexpr int fpgaNumbers[] = {
#define REG(name, number, offset, access) number,
#include "registers/fpga_registers.inc"
#undef REG
};

// Row(Fpga) uses the number as index, so number i must stand at place i, without gaps. Offsets
// must rise strictly, which also rules out duplicates.
constexpr bool FpgaRowsInOrder() {
    for (int i = 0; i < fpga::count; ++i)
        if (fpgaNumbers[i] != i || (i > 0 && fpgas[i].offset <= fpgas[i - 1].offset)) return false;
    return std::size(fpgaNumbers) == fpga::count;
}
static_assert(FpgaRowsInOrder(), "fpga_registers.inc must be in order of number and offset");

}  // namespace

// An id past the end gives the last row instead of an error.
const AsicRow& Row(Asic id) {
    return Asics()[std::min<int>(id, asicCount - 1)];
}

std::optional<Asic> FindAsic(std::string_view name) {
    // Uses Asics() and not plainTable, whose placeholders have null names that can't become a
    // string_view. The keys only point to the names, which Asics() keeps.
    static const auto ids = [] {
        std::unordered_map<std::string_view, Asic> map;
        for (int id = 0; id < asicCount; ++id) map.emplace(Asics()[id].name, static_cast<Asic>(id));
        return map;
    }();
    const auto found = ids.find(name);
    return found == ids.end() ? std::nullopt : std::optional(found->second);
}

const FpgaRow& Row(Fpga number) {
    return fpgas[std::min<int>(number, fpga::count - 1)];
}

}  // namespace reg
