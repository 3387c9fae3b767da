/*
 * Moves words between display memory and the caller through a window of 256 words. The two
 * directions mirror each other: a read lets the hardware fill the window before copying it out, a
 * write fills the window before starting the hardware. The lock is taken anew for each block, so
 * another thread's block may come between two blocks of a long transfer.
 */
#include "hardware/display/display_registers.h"

#include <algorithm>
#include <mutex>

#include "runtime/error_log.h"

namespace orvista {
namespace {

constexpr std::uint32_t kToWindow = 4;  // ddr_block_operation
constexpr std::uint32_t kToMemory = 1;
constexpr std::size_t kWindowWords = 256;
constexpr int kTransferLimitMs = 20;

std::mutex gWindowLock;

void Transfer(std::uint32_t address, std::size_t words, std::uint32_t operation) {
    WriteMaster(reg::ddr_block_ahb_addr, address);
    // The register takes the count less one, 255 for a full window. Zero words would wrap; the
    // callers' loops exclude that.
    WriteMaster(reg::ddr_block_ahb_length, static_cast<std::uint32_t>(words - 1));
    WriteMaster(reg::ddr_block_operation, operation);
    if (!WaitMaster(reg::ddr_block_ahb_working, 0, 1, kTransferLimitMs)) reportHardwareError(eHardwareFault::ddrBusy);
}

}  // namespace

void ReadDisplayMemory(std::uint32_t address, std::span<std::uint32_t> words) {
    while (!words.empty()) {
        // 600 words go as 256, 256 and 88, and the address advances in words, not bytes.
        const auto block = words.first(std::min(words.size(), kWindowWords));
        const std::lock_guard guard(gWindowLock);
        Transfer(address, block.size(), kToWindow);
        Hoskar().ReadBlock(masterAsic, reg::ddr_buf_base, block);
        address += static_cast<std::uint32_t>(block.size());
        words = words.subspan(block.size());
    }
}

void WriteDisplayMemory(std::uint32_t address, std::span<const std::uint32_t> words) {
    while (!words.empty()) {
        const auto block = words.first(std::min(words.size(), kWindowWords));
        const std::lock_guard guard(gWindowLock);
        Hoskar().WriteBlock(masterAsic, reg::ddr_buf_base, block);
        Transfer(address, block.size(), kToMemory);
        address += static_cast<std::uint32_t>(block.size());
        words = words.subspan(block.size());
    }
}

}  // namespace orvista
