/*
 * Passes block transfers of display memory to ExtMemory(), addressed to the master ASIC; the
 * span's length sets the word count.
 */
#include "hardware/screen/display_registers.h"

#include "hardware/chips/asic_peripherals.h"

namespace orvista {

void ReadDisplayMemory(std::uint32_t address, std::span<std::uint32_t> words) {
    ExtMemory().Read(masterAsic, address, words);
}

void WriteDisplayMemory(std::uint32_t address, std::span<const std::uint32_t> words) {
    ExtMemory().Write(masterAsic, address, words);
}

}  // namespace orvista
