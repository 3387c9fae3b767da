#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace orvista {

// Network addresses as the settings keep them, with the first number in the lowest byte: "192.168.1.20".
std::string AddressToText(std::uint32_t address);
std::optional<std::uint32_t> TextToAddress(std::string_view text);

constexpr int Octet(std::uint32_t address, int index) {
    return static_cast<int>(address >> 8 * index & 255);
}
constexpr std::uint32_t WithOctet(std::uint32_t address, int index, int value) {
    const std::uint32_t place = std::uint32_t{255} << 8 * index;
    return (address & ~place) | (static_cast<std::uint32_t>(value) << 8 * index & place);
}

constexpr bool IsLoopback(std::uint32_t address) {
    return Octet(address, 0) == 127;
}
// An address that a computer gave itself, since nobody else did.
constexpr bool IsLinkLocal(std::uint32_t address) {
    return Octet(address, 0) == 169 && Octet(address, 1) == 254;
}

}  // namespace orvista
