#pragma once

// The display controller lives in the acquisition ASICs: the master draws and mixes, each plots its own channels.

#include <chrono>
#include <cstdint>
#include <span>

#include "hardware/chips/asic_access.h"

namespace orvista {

inline void WriteMaster(reg::Asic id, std::uint32_t value) {
    Hoskar().WriteRef(masterAsic, id, value);
}
inline void WriteAllAsics(reg::Asic id, std::uint32_t value) {
    Hoskar().WriteRef(allAsics, id, value);
}
inline std::uint32_t ReadMaster(reg::Asic id) {
    return Hoskar().ReadRef(masterAsic, id);
}
inline void WriteSlave(reg::Asic id, std::uint32_t value) {
    if (Hoskar().HasSlave()) Hoskar().WriteRef(slaveAsic, id, value);
}
inline bool WaitMaster(reg::Asic id, std::uint32_t expected, std::uint32_t mask, int limitMs) {
    return Hoskar().WaitRef(masterAsic, id, expected, mask, std::chrono::milliseconds(limitMs));
}

// 32-bit words of the master's DDR memory, which holds planes, traces and print buffer. Everybody who uses the one
// transfer window goes through here: its lock is held until the data are out of it.
void ReadDisplayMemory(std::uint32_t address, std::span<std::uint32_t> words);
void WriteDisplayMemory(std::uint32_t address, std::span<const std::uint32_t> words);

}  // namespace orvista
