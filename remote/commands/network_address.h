#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace orvista {

// Network addresses as the settings keep them, with the first number in the lowest byte: "192.168.1.20".
std::string AddressToText(std::uint32_t address);
std::optional<std::uint32_t> TextToAddress(std::string_view text);

// "Unset" until the factory gives it one.
std::string MacAddress();

}  // namespace orvista
