#include "runtime/lan/network_address.h"

#include <arpa/inet.h>

namespace orvista {

std::string AddressToText(std::uint32_t address) {
    char text[INET_ADDRSTRLEN] = "";
    const in_addr bytes{address};
    inet_ntop(AF_INET, &bytes, text, sizeof text);
    return text;
}

std::optional<std::uint32_t> TextToAddress(std::string_view text) {
    in_addr bytes{};
    if (inet_pton(AF_INET, std::string(text).c_str(), &bytes) != 1) return std::nullopt;
    return bytes.s_addr;
}

}  // namespace orvista
