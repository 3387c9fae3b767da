#pragma once

// What the FPGA shifts to a channel's preamp (fe_chan1_control and its neighbours): one of the chip's eight registers,
// 12 bits with its number in the lowest ones, and above them the byte of the relays.

#include <cstdint>

namespace reg {

constexpr int relayByte = 12;  // its place in the word

struct ChipField {
    int chipRegister, low, width;
};
namespace preamp {

// A as its two bits give it (0: 1, 1: 1/6, 2: 2, 3: 1/3), B (1.6) and C (2.6) on or off.
constexpr ChipField stageA{0, 10, 2}, stageB{0, 9, 1}, stageC{0, 6, 1};
constexpr struct {
    int a, b, c;
} gainStages[16] = {{2, 1, 1}, {2, 0, 1}, {0, 1, 1}, {2, 1, 0}, {0, 0, 1}, {2, 0, 0}, {0, 1, 0}, {3, 1, 1},
                    {0, 0, 0}, {3, 0, 1}, {1, 1, 1}, {3, 1, 0}, {1, 0, 1}, {3, 0, 0}, {1, 1, 0}, {1, 0, 0}};

constexpr ChipField triggerCoupling{0, 4, 2}, auxiliaryInput{0, 7, 1}, directInput{0, 8, 1};
constexpr ChipField limitsTrigger{2, 3, 1}, limitsSignal{2, 4, 1}, peaking{2, 6, 6};
constexpr ChipField rejectsHighFrequencies{3, 3, 1}, flatness{3, 4, 8};
constexpr ChipField vernier{4, 4, 8};  // the gain is 1 + code / 255

// The two comparators of the trigger path
constexpr ChipField ComparatorOn(int comparator) {
    return {5 + comparator, 3, 1};
}
constexpr ChipField FineLevel(int comparator) {
    return {5 + comparator, 4, 8};
}
constexpr ChipField CoarseLevel(int comparator) {
    return {1, comparator == 0 ? 4 : 8, 4};
}
constexpr ChipField comparatorOutput{7, 3, 3}, hysteresis{7, 6, 6};

// The relays' byte. HA, 5E and RC move latching relays; 5A goes with the divider's.
constexpr std::uint8_t offsetRange = 0x03, relay5A = 0x08, relayRC = 0x10, relay5E = 0x20, dcCoupling = 0x40,
                       relayHA = 0x80;

}  // namespace preamp

// ext_aux_mode: the external input
constexpr std::uint32_t externalNoiseReject = 1, externalHfReject = 2, externalLfReject = 4, externalDc = 8,
                        externalToSensitive = 16, externalToNormal = 32;

// ... and what the lug for probes gives: its signal, or a level behind a resistor
constexpr std::uint32_t lugShift = 6, lugMask = 3 << lugShift;
enum class Lug : std::uint32_t { signal, ground, level, highLevel };
struct LugLevel {
    double volts, ohms;
};
constexpr LugLevel lugLevels[] = {{0, 0}, {0, 0}, {2.5, 280}, {5, 1000}};

// ... and what the output at the rear carries: an eAuxOutSel
constexpr std::uint32_t rearOutputShift = 8, rearOutputMask = 15 << rearOutputShift;

}  // namespace reg
