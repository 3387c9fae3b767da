#pragma once

// What hangs on the probe contacts of the channels: the resistor that tells a probe's kind, the memory of better ones,
// and the controllers in smart probes and in the current-probe module.

#include <bit>
#include <cstdint>
#include <span>

namespace reg::probe {

// --- The sense contact: a resistor to ground, read as a 10-bit code. Above the last one nothing is plugged in.
constexpr int openCode = 1020, lastCode = 1015;
constexpr double senseReference = 23700, senseSeries = 2150;  // ohms
constexpr double OhmsOf(int code) {
    return code * senseReference / (1024 - code) - senseSeries;
}
constexpr int CodeOf(double ohms) {
    const double ratio = (ohms + senseSeries) / senseReference;
    return static_cast<int>(1024 * ratio / (1 + ratio) + 0.5);
}
constexpr double interruptOhms = 0, unchangedOhms = 2200, unityOhms = 5600, tenOhms = 10e3, hundredOhms = 18e3,
                 memoryOhms = 33e3, controllerOhms = 56e3, otherFirmOhms = 120e3;

// --- I2C devices, by their write addresses, behind a multiplexer that a bit mask switches
constexpr std::uint8_t multiplexer = 0xE2, shortMemory = 0xA2, longMemory = 0xA4, controller = 0xC2, adaptor = 0x82;

// The memory's first 256 bytes; those of the long one begin at 256.
constexpr int memorySize = 256, longMemoryStart = 256;
constexpr int layoutVersion = 7, validity = 243, validityLength = 12;
constexpr char smartText[] = "Smart Probe", lcapText[] = "LCAP Probe", tesselText[] = "Tessel Probe";
struct Layout {
    int offsetLimit, b0, b1;  // floats
    int model, serial;        // texts
};
constexpr int modelLength = 17, serialLength = 10;
constexpr Layout layouts[] = {{52, 64, 68, 121, 138}, {55, 83, 87, 149, 201}};  // of versions 1 and 2

// Floats stand with their most significant byte first.
inline float FloatAt(std::span<const std::uint8_t> memory, int place) {
    std::uint32_t bits = 0;
    for (int i = 0; i < 4; ++i) bits = bits << 8 | memory[place + i];
    return std::bit_cast<float>(bits);
}
inline void PutFloat(std::span<std::uint8_t> memory, int place, double value) {
    const auto bits = std::bit_cast<std::uint32_t>(static_cast<float>(value));
    for (int i = 0; i < 4; ++i) memory[place + i] = static_cast<std::uint8_t>(bits >> (24 - 8 * i));
}
constexpr std::uint8_t SumOf(std::span<const std::uint8_t> bytes) {
    std::uint8_t sum = 0;
    for (const std::uint8_t byte : bytes) sum = static_cast<std::uint8_t>(sum + byte);
    return sum;
}

// --- The controller's registers, in the smart probe and in the current-probe module
enum : std::uint8_t {
    status = 0,
    errors = 4,
    versionMajor = 8,  // and 9: minor
    bootState = 10,    // 1: in the boot loader
    enterBoot = 11,
    latchControl = 18,
    keepControl = 19,
    controlBits = 22,    // 16 bytes
    senseResistor = 24,  // 2 bytes
    leaveBoot = 124,
    bandwidth = 151,
    range = 152,  // 1: the first output has the high gain, the second one the low gain; 0: the other way round
    loadAddress = 193,
    firmwareData = 194,  // 16 bytes
    stepErased = 196,
    stepWritten = 197,
    startApplication = 198,
    firmwareChecksum = 199,  // 0: good
    bootVersion = 200,       // 2 bytes
};
constexpr int transferSize = 16;
constexpr std::uint8_t statusError = 1, statusEvent = 2;  // a button, another sense resistor; the module: busy
constexpr std::uint8_t errorDefaults = 1, errorReading = 2, errorWriting = 4, errorFailure = 8, errorSupply = 16;
constexpr int firmwareStart = 512, firmwareEnd = 8192, firmwareStep = 32, largestFirmware = 2 * 7680;

// Data and tables of the controllers, in the long memory.
constexpr int gainImage = 0x200;

// Smart probe: gain, offset and offset gain for each of its two attenuations and four modes.
constexpr int smartImageSize = 128, smartEntries = 32, smartEntrySize = 12, keptControlBits = 0x38B7;
constexpr int smartAttenuations = 2, smartModes = 4;  // modes: difference, side A, side B, both sides' mean
constexpr std::uint8_t choiceMask = 0x07, headlight = 0x80;
constexpr std::uint8_t Choice(int attenuation, int mode) {
    return static_cast<std::uint8_t>(attenuation * smartModes + mode);
}

// Current-probe module: two gains, and the volts at the connector where the high one clamps.
constexpr int moduleImageSize = 56, highGain = 32, positiveClamp = 36, negativeClamp = 40, lowGain = 44;
// What register `senseResistor` measures for each plug-in resistor, and for none.
constexpr std::uint16_t senseThresholds[] = {100, 200, 300, 400, 500, 600, 700, 800, 900};

}  // namespace reg::probe
