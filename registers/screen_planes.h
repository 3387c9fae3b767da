#pragma once

// The display controller and the engine that draws in its planes: what starts them, and where pictures lie in the
// master's DDR memory (in words of 32 bits).

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// The GUI planes have a byte a pixel, the first in the highest byte of a word.
constexpr std::uint32_t wordsPerScreenLine = 4096;
constexpr std::uint32_t PlaneLine(int plane, int y) {
    return wordsPerScreenLine * static_cast<std::uint32_t>(y) + 256 * static_cast<std::uint32_t>(plane);
}
// The stored trace has a bit a pixel for each line of the graticule, the bytes of its words the other way round.
constexpr std::uint32_t StoredTraceLine(int lineOfGraticule) {
    return wordsPerScreenLine * static_cast<std::uint32_t>(lineOfGraticule) + 0x840;
}

// font_operation, font_source_sel and font_status
enum eDrawingOperation : std::uint32_t { takeData = 1, fillBox = 2, copyPlane = 3 };
constexpr std::uint32_t bytesFromPort = 0, bitsFromPort = 16;
constexpr std::uint32_t engineReady = 1;
constexpr Field<> freeWords{1, 6};

// print_config: the composed screen goes to hardcopy_dram_addr, two pixels a word, the first in its low half.
constexpr std::uint32_t printBusy = 1, printScreen = 2;

// pixmem_config: the stored trace
constexpr std::uint32_t storedTraceShown = 1, storeTrace = 8;

// autostore_config: plots that are collected behind the live one
constexpr std::uint32_t collectOnce = 1, collectAll = 2, showCollected = 4;
constexpr std::uint32_t eraseCollected = 0x20;  // reads 1 until done

// twinkle_fade_config
constexpr std::uint32_t fadeHeld = 4, fadeOn = 8;

// Marker lines: v1_config and t1_config, and the register of each pair with the first and last pixel of both.
struct MarkerLayout {
    Field<int> position, length;  // of the pattern, less one
    Field<int> colour;
    std::uint32_t on;
    Field<int> first, last;
};
constexpr MarkerLayout lyingMarker{{0, 10}, {10, 5}, {15, 2}, 1 << 17, {0, 11}, {11, 11}};
constexpr MarkerLayout standingMarker{{0, 11}, {11, 5}, {16, 2}, 1 << 18, {0, 10}, {10, 10}};

}  // namespace reg
