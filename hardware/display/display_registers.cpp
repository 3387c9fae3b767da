#include "hardware/display/display_registers.h"

#include <algorithm>
#include <mutex>
#include <thread>

#include "board/bus.h"
#include "runtime/clocks.h"
#include "runtime/error_log.h"

namespace orvista {
namespace {

constexpr std::uint32_t kToWindow = 4;  // ddr_block_operation
constexpr std::uint32_t kToMemory = 1;
constexpr std::size_t kWindowWords = 256;
constexpr int kTransferTimeoutMs = 20;

board::Width WidthOf(reg::Asic id) {
    return reg::Row(id).size == reg::Size::w8    ? board::Width::byte
           : reg::Row(id).size == reg::Size::w16 ? board::Width::half
                                                 : board::Width::word;
}

std::mutex& WindowLock() {
    static std::mutex lock;
    return lock;
}

void Transfer(std::uint32_t address, std::size_t words, std::uint32_t operation) {
    WriteMaster(reg::ddr_block_ahb_addr, address);
    WriteMaster(reg::ddr_block_ahb_length, static_cast<std::uint32_t>(words - 1));
    WriteMaster(reg::ddr_block_operation, operation);
    if (!WaitMaster(reg::ddr_block_ahb_working, 0, 1, kTransferTimeoutMs)) reportHardwareError(eHardwareFault::ddrBusy);
}

}  // namespace

void WriteMaster(reg::Asic id, std::uint32_t value) {
    board::Write(board::Window::asicMaster, reg::Row(id).offset, WidthOf(id), value);
}

void WriteAllAsics(reg::Asic id, std::uint32_t value) {
    board::Write(board::Window::asicAll, reg::Row(id).offset, WidthOf(id), value);
}

std::uint32_t ReadMaster(reg::Asic id) {
    return board::Read(board::Window::asicMaster, reg::Row(id).offset, WidthOf(id));
}

bool WaitMaster(reg::Asic id, std::uint32_t expected, std::uint32_t mask, int timeoutMs) {
    const cDeadline deadline{std::chrono::milliseconds(timeoutMs)};
    while ((ReadMaster(id) & mask) != expected) {
        if (deadline.Expired()) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
    return true;
}

void WriteMasterPort(reg::Asic port, std::span<const std::uint32_t> words) {
    board::WritePort(board::Window::asicMaster, reg::Row(port).offset, words);
}

void WriteMasterMemory(reg::Asic memory, std::uint32_t word, std::span<const std::uint32_t> words) {
    board::WriteBlock(board::Window::asicMaster, reg::Row(memory).offset + 4 * word, words);
}

void ReadDisplayMemory(std::uint32_t address, std::span<std::uint32_t> words) {
    while (!words.empty()) {
        const auto block = words.first(std::min(words.size(), kWindowWords));
        const std::lock_guard guard(WindowLock());
        Transfer(address, block.size(), kToWindow);
        board::ReadBlock(board::Window::asicMaster, reg::Row(reg::ddr_buf_base).offset, block);
        address += static_cast<std::uint32_t>(block.size());
        words = words.subspan(block.size());
    }
}

void WriteDisplayMemory(std::uint32_t address, std::span<const std::uint32_t> words) {
    while (!words.empty()) {
        const auto block = words.first(std::min(words.size(), kWindowWords));
        const std::lock_guard guard(WindowLock());
        board::WriteBlock(board::Window::asicMaster, reg::Row(reg::ddr_buf_base).offset, block);
        Transfer(address, block.size(), kToMemory);
        address += static_cast<std::uint32_t>(block.size());
        words = words.subspan(block.size());
    }
}

}  // namespace orvista
