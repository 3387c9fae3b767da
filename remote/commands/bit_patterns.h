#pragma once

#include <string>
#include <string_view>

#include "remote/engine/parameters.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

// Bit patterns as programs write them: a state for each bit, "01X0", or after "0x" a digit for four of them, "0x1X". X
// leaves a bit open, and $ leaves it as it was set before.

std::string InCapitals(std::string_view text);
bool ConsistsOf(std::string_view text, std::string_view characters);

// Writes a pattern over a field with a state for each bit, from its end; what is left over at its start becomes 0.
// "Invalid string data" for anything else, with the field as it was. Longer patterns lose their start.
Happening PutPattern(std::string_view text, std::string& field);
Happening PutBinaryPattern(std::string_view text, std::string& field);
Happening PutHexPattern(std::string_view text, std::string& field);

// A whole number may also come as a text, "0x50", or as a list of bits, "(@0,2:3)".
inline constexpr Parameter numberOrBits{.number = eNumber::integer32, .string = true, .expression = true};
Happening ReadBits(const tScpiParam& parameter, int& value);
// ... and where any value is possible, "0xXX" stands for that: -1.
Happening ReadBitsOrAny(const tScpiParam& parameter, int& value);

}  // namespace orvista
