/*
 * Translates character codes from 0 to 127 into names and back, with both directions sharing one
 * table, so that a name from one function is read back by the other.
 */
#include "runtime/character_names.h"

#include <algorithm>

namespace orvista {
namespace {

// The position is the code, from NUL at 0 to SP at 32, so the order must stay.
constexpr std::string_view controlNames[] = {
    "NUL", "SOH", "STX", "ETX", "EOT", "ENQ", "ACK", "BEL", "BS", "HT",  "LF",  "VT", "FF", "CR", "SO", "SI", "DLE",
    "DC1", "DC2", "DC3", "DC4", "NAK", "SYN", "ETB", "CAN", "EM", "SUB", "ESC", "FS", "GS", "RS", "US", "SP",
};
constexpr int del = 127;

}  // namespace

std::string CharacterName(int code) {
    if (code < static_cast<int>(std::size(controlNames))) return std::string(controlNames[code]);
    return code == del ? "DEL" : std::string(1, static_cast<char>(code));
}

int CharacterCalled(std::string_view name) {
    const auto* const found = std::ranges::find(controlNames, name);
    if (found != std::end(controlNames)) return static_cast<int>(found - controlNames);
    if (name == "DEL") return del;
    // A blank itself gives -1, as 32 is called SP.
    return name.size() == 1 && name[0] > ' ' && name[0] < del ? name[0] : -1;
}

}  // namespace orvista
