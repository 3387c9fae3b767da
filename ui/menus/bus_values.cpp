/*
 * Turns the numbers of serial bus settings into the text that a softkey shows, where a negative
 * address, label or hexadecimal value stands for any; As attaches such a function to a softkey.
 */
#include "ui/menus/bus_values.h"

#include <array>
#include <cstdio>

#include "runtime/character_names.h"
#include "runtime/number_text.h"

namespace orvista {
namespace {

// The format must take its width by * and then an unsigned number, in this order.
std::string Printed(const char* format, int width, int value) {
    std::array<char, 24> text{};
    std::snprintf(text.data(), text.size(), format, width, static_cast<unsigned>(value));
    return text.data();
}

}  // namespace

std::string HexOrAny(int value, int digits) {
    return value < 0 ? "0x" + std::string(static_cast<std::size_t>(digits), 'X') : Printed("0x%0*X", digits, value);
}

std::string I2cAddress(const ctrl::cCtrl& setting) {
    const auto& address = static_cast<const ctrl::cI32Ctrl&>(setting);
    // A setting that ends below 256 gets two digits, a larger one three: 90 is "0x5A" or "0x05A".
    return HexOrAny(address.Get(), address.GetLimits().max < 256 ? 2 : 3);
}

std::string A429Label(int label) {
    return label < 0 ? "XXX" : Printed("%0*o", 3, label);
}
std::string A429Label(const ctrl::cCtrl& setting) {
    return A429Label(static_cast<const ctrl::cI32Ctrl&>(setting).Get());
}

std::string CharacterText(int value, eBusBase base) {
    if (base == eBusBase::binary) return FormatBinary(static_cast<std::uint32_t>(value), 8);
    // ASCII ends at 127, so 200 has no name and becomes "0xC8".
    return base == eBusBase::ascii && value < 128 ? CharacterName(value) : HexOrAny(value, 2);
}

tSoftkey As(std::string (*text)(const ctrl::cCtrl&), tSoftkey softkey, std::vector<ctrl::Parent> reads) {
    softkey.valueText = text;
    // Replaces what the softkey had here, even when no reads are passed.
    softkey.reads = std::move(reads);
    return softkey;
}

}  // namespace orvista
