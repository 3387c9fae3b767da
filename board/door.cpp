/*
 * Carries bus accesses to the part of the board they are meant for. The window tells the FPGA from
 * the ASICs, and an ASIC offset is decoded into a spot: register, link, memory or port. A write
 * changes the stored value first and then runs the handlers; a read asks the handler when there is
 * one. Block and port accesses serve memories, ports and the FIFO in one go and fall back on Read
 * and Write, word by word, for the rest.
 */
#include "board/door.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "board/parts.h"

namespace board {
namespace {

using Parts = Board::Parts;

constexpr int allAsics = -1;

// The ASIC behind a window: its index, allAsics, or the number of ASICs when there is none.
int AsicOf(Window window) {
    return window == Window::asicAll ? allAsics : window == Window::asicMaster ? 0 : 1;
}

// An index beyond the ASICs on the board matches none, so a write to an absent one is simply
// dropped.
template <class Do>
void ForAsics(Parts& parts, Window window, Do act) {
    const int chosen = AsicOf(window);
    for (int asic = 0; asic < static_cast<int>(parts.asics.size()); ++asic)
        if (chosen == allAsics || chosen == asic) act(asic);
}

std::uint32_t Mask(Width width) {
    return width == Width::byte ? 0xff : width == Width::half ? 0xffff : 0xffffffff;
}

// A link spot's unit is a set of ports: bit 0 for port 0, bit 1 for port 1. A read can give only
// one of them, so 3 reads port 0 like 1 does, and 2 reads port 1.
int FirstPort(int ports) {
    return ports & 1 ? 0 : 1;
}

// A 40-bit register is read in two parts. With 0x1234567890, a word read at byte 0 gives 0x12, and
// one at byte 1 gives 0x34567890.
std::uint32_t ReadRegister(Parts& parts, int asic, const Spot& spot, Width width) {
    const reg::AsicRow& row = reg::Row(spot.id);
    if (row.access == reg::Access::wo) return 0;
    const Place place{asic, spot.kind == Spot::link ? FirstPort(spot.unit) : spot.unit};
    std::uint64_t& stored = parts.asics[asic].At(spot.id, place.unit);
    const auto& handler = parts.reads[spot.id];
    const bool wide = row.size == reg::Size::w40;
    std::uint64_t value = stored;
    // For a 40-bit register the handler runs only at the high byte. The low word comes from what
    // was stored then, so a value that moves on between the two reads doesn't fall apart.
    if (handler && (!wide || spot.byte == 0)) value = handler(place);
    if (!wide) return static_cast<std::uint32_t>(value >> (8 * spot.byte)) & Mask(width);
    if (handler) stored = value;  // the low word belongs to the high byte that was read before it
    const int shift = spot.byte == 0 ? 32 : 8 * static_cast<int>(spot.byte - 1);
    return static_cast<std::uint32_t>(value >> shift) & Mask(width);
}

void WriteRegister(Parts& parts, int asic, const Spot& spot, Width width, std::uint32_t value) {
    const reg::AsicRow& row = reg::Row(spot.id);
    if (row.access == reg::Access::ro) return;
    const bool wide = row.size == reg::Size::w40;
    const int shift = !wide            ? 8 * static_cast<int>(spot.byte)
                      : spot.byte == 0 ? 32
                                       : 8 * static_cast<int>(spot.byte - 1);
    constexpr std::uint64_t sizes[] = {0xff, 0xffff, 0xffffffff, 0xffffffffff};
    // Only bits that both the access covers and the register has are changed: a word at byte 0 of
    // a 40-bit register has the mask 0xff00000000, so the low word stays.
    const std::uint64_t mask = std::uint64_t{Mask(width)} << shift & sizes[static_cast<int>(row.size)];
    const auto store = [&](int unit) {
        std::uint64_t& stored = parts.asics[asic].At(spot.id, unit);
        stored = (stored & ~mask) | (std::uint64_t{value} << shift & mask);
        // The high byte waits until the low word is written, so handlers don't see a new half
        // beside an old one.
        if (wide && spot.byte == 0) return;
        // A copy, so that each handler gets the same value even when one before it changes the
        // register.
        const std::uint64_t written = stored;
        for (const auto& handler : parts.writes[spot.id]) handler({asic, unit}, written);
    };
    if (spot.kind != Spot::link) return store(spot.unit);
    // With both ports chosen, port 0's handlers are done before port 1 changes.
    if (spot.unit & 1) store(0);
    if (spot.unit & 2) store(1);
}

// The register's number, or -1. The table is built at the first call, with one entry for each word
// of the first 0x10000 bytes.
int FpgaAt(std::uint32_t offset) {
    static const auto numbers = [] {
        std::array<std::int16_t, 0x4000> map;
        map.fill(-1);
        for (int n = 0; n < reg::fpga::count; ++n)
            map[reg::Row(static_cast<reg::Fpga>(n)).offset / 4] = static_cast<std::int16_t>(n);
        return map;
    }();
    return offset / 4 < numbers.size() ? numbers[offset / 4] : -1;
}

// The whole range is one FIFO; where in it an access falls makes no difference.
bool IsFifo(std::uint32_t offset) {
    return offset >= reg::fpga::fifoWord && offset < reg::asicWindowBytes;
}

void ReadFifo(Parts& parts, std::span<std::uint32_t> words) {
    if (parts.fifo) return parts.fifo(words);
    std::fill(words.begin(), words.end(), 0);
}

std::uint32_t ReadFpga(Parts& parts, std::uint32_t offset) {
    if (IsFifo(offset)) {
        std::uint32_t word = 0;
        ReadFifo(parts, {&word, 1});
        return word;
    }
    const int number = FpgaAt(offset);
    if (number < 0) return 0;
    return parts.fpgaReads[number] ? parts.fpgaReads[number]() : parts.fpga[number];
}

void WriteFpga(Parts& parts, std::uint32_t offset, std::uint32_t value) {
    const int number = FpgaAt(offset);
    if (number < 0 || reg::Row(static_cast<reg::Fpga>(number)).access == reg::Access::ro) return;
    parts.fpga[number] = value;
    for (const auto& handler : parts.fpgaWrites[number]) handler(value);
}

// The part of a memory that a block access reaches.
std::span<std::uint8_t> Reached(Parts& parts, int asic, const Spot& spot, std::size_t words) {
    const std::span<std::uint8_t> memory = parts.asics[asic].Memory(spot.id);
    // Cut off at the memory's end, so callers go by the size of the result: 8 words from 16 bytes
    // before the end give 16 bytes. The spot must lie within the memory, as the subtraction is
    // unsigned.
    return memory.subspan(spot.byte, std::min(words * 4, memory.size() - spot.byte));
}

}  // namespace

std::uint32_t Door::Read(Board& board, Window window, std::uint32_t offset, Width width) {
    Parts& parts = board.Inside();
    if (window == Window::fpga) return ReadFpga(parts, offset);
    // A read through the window of all ASICs gives the first one's value.
    const int asic = std::max(AsicOf(window), 0);
    const Spot spot = Decode(offset);
    if (asic >= board.Asics() || spot.kind == Spot::nothing || spot.kind == Spot::port) return 0;
    if (spot.kind != Spot::memory) return ReadRegister(parts, asic, spot, width);
    std::uint32_t value = 0;
    const auto bytes = Reached(parts, asic, spot, 1);
    std::memcpy(&value, bytes.data(), std::min<std::size_t>(bytes.size(), 4));
    return value & Mask(width);
}

void Door::Write(Board& board, Window window, std::uint32_t offset, Width width, std::uint32_t value) {
    Parts& parts = board.Inside();
    if (window == Window::fpga) return WriteFpga(parts, offset, value);
    const Spot spot = Decode(offset);
    if (spot.kind == Spot::nothing) return;
    // WritePort comes back to Write only for spots that aren't ports, so the two can't call each
    // other for ever.
    if (spot.kind == Spot::port) return WritePort(board, window, offset, {&value, 1});
    ForAsics(parts, window, [&](int asic) {
        if (spot.kind != Spot::memory) return WriteRegister(parts, asic, spot, width, value);
        const auto bytes = Reached(parts, asic, spot, 1);
        const std::size_t count = width == Width::byte ? 1 : width == Width::half ? 2 : 4;
        std::memcpy(bytes.data(), &value, std::min(bytes.size(), count));
        for (const auto& handler : parts.writes[spot.id]) handler({asic, 0}, value);
    });
}

void Door::ReadBlock(Board& board, Window window, std::uint32_t offset, std::span<std::uint32_t> words) {
    if (window == Window::fpga && IsFifo(offset)) return ReadFifo(board.Inside(), words);
    const Spot spot = window == Window::fpga ? Spot{} : Decode(offset);
    const int asic = std::max(AsicOf(window), 0);
    if (spot.kind == Spot::memory && asic < board.Asics()) {
        // The memory may end before the block does; the words beyond it read as 0.
        std::fill(words.begin(), words.end(), 0);
        const auto bytes = Reached(board.Inside(), asic, spot, words.size());
        std::memcpy(words.data(), bytes.data(), bytes.size());
        return;
    }
    for (std::uint32_t& word : words) {
        word = Read(board, window, offset, Width::word);
        offset += 4;
    }
}

void Door::WriteBlock(Board& board, Window window, std::uint32_t offset, std::span<const std::uint32_t> words) {
    const Spot spot = window == Window::fpga ? Spot{} : Decode(offset);
    if (spot.kind == Spot::memory) {
        ForAsics(board.Inside(), window, [&](int asic) {
            const auto bytes = Reached(board.Inside(), asic, spot, words.size());
            std::memcpy(bytes.data(), words.data(), bytes.size());
            // Runs once for the whole block, with 0 as the value: a handler that needs the data
            // must take it from the memory.
            for (const auto& handler : board.Inside().writes[spot.id]) handler({asic, 0}, 0);
        });
        return;
    }
    for (const std::uint32_t word : words) {
        Write(board, window, offset, Width::word, word);
        offset += 4;
    }
}

void Door::ReadPort(Board& board, Window window, std::uint32_t offset, std::span<std::uint32_t> words) {
    if (window == Window::fpga && IsFifo(offset)) return ReadFifo(board.Inside(), words);
    // The offset stays, unlike in ReadBlock, so the same register is read again for each word.
    for (std::uint32_t& word : words) word = Read(board, window, offset, Width::word);
}

void Door::WritePort(Board& board, Window window, std::uint32_t offset, std::span<const std::uint32_t> words) {
    const Spot spot = window == Window::fpga ? Spot{} : Decode(offset);
    if (spot.kind != Spot::port) {
        for (const std::uint32_t word : words) Write(board, window, offset, Width::word, word);
        return;
    }
    const auto handler = board.Inside().ports.find(spot.id);
    if (handler == board.Inside().ports.end()) return;
    // Each chosen ASIC gets all words in one call.
    ForAsics(board.Inside(), window, [&](int asic) { handler->second(asic, words); });
}

void Door::SetGpio(Board& board, int line, bool high) {
    board.SetGpio(line, high);
    if (const auto& handler = board.Inside().gpioHandlers.at(line)) handler(high);
}

bool Door::I2cWrite(Board& board, std::uint8_t address, std::span<const std::uint8_t> bytes) {
    const auto device = board.Inside().i2c.find(address);
    // False when no device has this address, when it has no write handler, or when the handler
    // says so.
    return device != board.Inside().i2c.end() && device->second.write && device->second.write(bytes);
}

bool Door::I2cRead(Board& board, std::uint8_t address, std::uint8_t reg, std::span<std::uint8_t> bytes) {
    const auto device = board.Inside().i2c.find(address);
    return device != board.Inside().i2c.end() && device->second.read && device->second.read(reg, bytes);
}

void Door::UartWrite(Board& board, std::span<const std::uint8_t> bytes) {
    if (board.Inside().uart) board.Inside().uart(bytes);
}

std::size_t Door::UartRead(Board& board, std::span<std::uint8_t> bytes) {
    auto& waiting = board.Inside().uartToCpu;
    // What doesn't fit stays in the queue for the next call.
    const std::size_t count = std::min(bytes.size(), waiting.size());
    std::copy_n(waiting.begin(), count, bytes.begin());
    waiting.erase(waiting.begin(), waiting.begin() + static_cast<std::ptrdiff_t>(count));
    return count;
}

void Door::SetUartSpeed(Board& board, int baud) {
    board.Inside().uartSpeed = baud;
}

}  // namespace board
