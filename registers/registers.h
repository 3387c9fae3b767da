#pragma once

// The registers of the acquisition ASIC and of the front-end FPGA by name. Drivers and board share the rows in
// asic_registers.inc and fpga_registers.inc; a new register is one line there.

#include <concepts>
#include <cstdint>
#include <optional>
#include <string_view>

namespace reg {

// An ASIC register. Families are addressed as base + plot index: reg::cx_ra_offset_main_cur + i.
enum Asic : std::uint16_t {
#define REG(name, id, offset, width, access, kind, bits) name = id,
#define MEM(name, id, offset, bytes) name = id,
#define PORT(name, id, offset) name = id,
#include "registers/asic_registers.inc"
#undef REG
#undef MEM
#undef PORT
};

template <std::integral Int>
constexpr Asic operator+(Asic base, Int index) {
    return static_cast<Asic>(static_cast<int>(base) + static_cast<int>(index));
}

constexpr int asicCount = 2131;
constexpr int firstChannelRegister = 1831;  // from here on each analog channel has its own

enum class Size : std::uint8_t { w8, w16, w32, w40 };  // w40: a byte with bits 39 to 32, then a word at offset + 1
enum class Access : std::uint8_t { rw, ro, wo };
enum class Kind : std::uint8_t { plain, live, start, memory, port };

struct AsicRow {
    const char* name;
    std::uint32_t offset;
    Size size;
    Access access;
    Kind kind;
    std::uint8_t bits;
    std::uint32_t bytes;  // of a memory
};

const AsicRow& Row(Asic id);  // ids past the end give the last row
std::optional<Asic> FindAsic(std::string_view name);

constexpr bool IsChannel(Asic id) {
    return id >= firstChannelRegister;
}
constexpr bool IsSlaveLink(Asic id) {
    return id >= fm_statusA && id <= roll_first_bucket;
}

// Places inside an ASIC's window.
constexpr std::uint32_t asicWindowBytes = 0x400000;
constexpr std::uint32_t logicBlock = 0xc000;  // the channel registers of the digital path
constexpr std::uint32_t ChannelBlock(int block) {
    return 0x8000 + 0x1000 * static_cast<std::uint32_t>(block);
}
// The slave-link registers: port 0 serves the analog path, port 1 the digital one; a write to port 2 reaches both.
constexpr std::uint32_t SlaveLinkRead(int port) {
    return port == 1 ? 0x10000 : 0x20000;
}
constexpr std::uint32_t SlaveLinkWrite(int port) {
    return port == 1 ? 0x10000 : port == 0 ? 0x20000 : 0x30000;
}

// Where an analog channel's registers stand: one ASIC has all four, of two each has a pair, of four each has one.
struct ChannelPlace {
    int asic;
    int block;
};
constexpr ChannelPlace PlaceOfChannel(int channel, int asics) {
    return asics == 1   ? ChannelPlace{0, channel}
           : asics == 4 ? ChannelPlace{channel, 0}
                        : ChannelPlace{channel / 2, channel % 2};
}

namespace fpga {

enum Fpga : std::uint8_t {
#define REG(name, number, offset, access) name = number,
#include "registers/fpga_registers.inc"
#undef REG
};

template <std::integral Int>
constexpr Fpga operator+(Fpga base, Int index) {
    return static_cast<Fpga>(static_cast<int>(base) + static_cast<int>(index));
}

constexpr int count = 185;
constexpr std::uint32_t fifoWord = 0x200000;   // the memory-data FIFO, word by word
constexpr std::uint32_t fifoBurst = 0x300000;  // the same in blocks of eight

}  // namespace fpga

using fpga::Fpga;

struct FpgaRow {
    const char* name;
    std::uint32_t offset;
    Access access;
};

const FpgaRow& Row(Fpga number);

}  // namespace reg
