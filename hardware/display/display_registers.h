#pragma once

// How the display drivers reach the display controller in the acquisition ASICs.

#include <cstdint>
#include <span>

#include "hardware/registers/registers.h"

namespace orvista {

void WriteMaster(reg::Asic id, std::uint32_t value);
void WriteAllAsics(reg::Asic id, std::uint32_t value);
std::uint32_t ReadMaster(reg::Asic id);
bool WaitMaster(reg::Asic id, std::uint32_t expected, std::uint32_t mask, int timeoutMs);

void WriteMasterPort(reg::Asic port, std::span<const std::uint32_t> words);
void WriteMasterMemory(reg::Asic memory, std::uint32_t word, std::span<const std::uint32_t> words);

// Words of the master's DDR memory. Both hold the lock of the one transfer window until the data are copied.
void ReadDisplayMemory(std::uint32_t address, std::span<std::uint32_t> words);
void WriteDisplayMemory(std::uint32_t address, std::span<const std::uint32_t> words);

}  // namespace orvista
