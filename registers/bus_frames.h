#pragma once

// Traffic of serial buses, written as frames: "123:DE.AD" on CAN, "50w:01+50r:12" on I2C. The encoder makes of a frame
// what its lines do; checksums, parity and stuff bits come by themselves. What the board's `bus` line and the demo
// signals send is written this way.

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace reg {

enum class eBus { i2c, spi, can, lin, uart, i2s, flexRay, m1553, a429 };

struct BusKind {
    const char* name;
    std::array<const char*, 4> lines;  // null behind the last one
    const char* frames;                // examples of the notation
    double rate;                       // usual bits a second
    double low, high;                  // usual volts
    bool threeLevels;                  // rests in the middle
    int shortestGap;                   // bits of rest that a frame needs behind it
};
std::span<const BusKind> BusKinds();  // in the order of eBus
inline const BusKind& KindOf(eBus bus) {
    return BusKinds()[static_cast<std::size_t>(bus)];
}

enum class eParity { none, even, odd };
enum class eAlignment { i2s, left, right };  // of an I2S word to its word select

struct BusFormat {
    eBus bus = eBus::i2c;
    double rate = 0;           // bits a second; 0: the usual ones
    int width = 8;             // of a word: UART 5 to 9, SPI 4 to 16, I2S 4 to 32
    bool turnsOrder = false;   // the bits of words: UART sends the lowest one first, SPI the highest
    bool fallingEdge = false;  // SPI: when data is valid
    eParity parity = eParity::none;
    eAlignment alignment = eAlignment::i2s;
    int linStandard = 1;  // 2: the checksum covers the identifier, too
    bool channelB = false;
};

// The levels of all lines for some quarters of a bit: 0 and 1, on buses with three levels -1, 0 and 1.
using BusLevels = std::array<std::int8_t, 4>;
struct BusStep {
    int quarters;
    BusLevels levels;
    bool operator==(const BusStep&) const = default;
};
struct EncodedFrame {
    std::vector<BusStep> steps;  // from rest to rest
    int longestGap = -1;         // quarters; not negative: the next frame is to come so early
};

// Throws std::invalid_argument with the reason when the text isn't a frame of this bus.
EncodedFrame EncodeFrame(const BusFormat& format, std::string_view text);
BusLevels LevelsAtRest(const BusFormat& format);

// Checksums as the buses send them: bit after bit, the highest first.
struct Crc {
    int width;
    std::uint32_t polynomial;
    std::uint32_t value;

    constexpr void Take(bool bit) {
        const bool top = (value >> (width - 1) & 1) != 0;
        value = (value << 1 ^ (top != bit ? polynomial : 0)) & ((1u << width) - 1);
    }
    constexpr void Take(std::uint32_t bits, int count) {
        while (count-- > 0) Take((bits >> count & 1) != 0);
    }
};
constexpr Crc canCrc{15, 0x4599, 0};
constexpr Crc flexRayHeaderCrc{11, 0x385, 0x1A};
constexpr Crc FlexRayFrameCrc(bool channelB) {
    return {24, 0x5D6DCB, channelB ? 0xABCDEFu : 0xFEDCBAu};
}

// A LIN identifier with its two parity bits.
constexpr std::uint8_t LinProtected(int id) {
    const auto bit = [id](int n) { return id >> n & 1; };
    return static_cast<std::uint8_t>((id & 63) | (bit(0) ^ bit(1) ^ bit(2) ^ bit(4)) << 6 |
                                     ((bit(1) ^ bit(3) ^ bit(4) ^ bit(5)) ^ 1) << 7);
}
// Over the data, in the second standard over the protected identifier as well; 60 and 61 are always as in the first.
std::uint8_t LinChecksum(std::uint8_t protectedId, std::span<const std::uint8_t> data, int standard);

}  // namespace reg
