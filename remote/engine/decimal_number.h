#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "remote/engine/parameters.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

class RemoteStream;

// A number as it was sent. It stays decimal until a parameter says which type it wants, so nothing is rounded twice.
struct tScpiDecimal {
    static constexpr int maxDigits = 16;
    static constexpr int maxSuffix = 13;

    bool negative = false;
    std::array<char, maxDigits> digits{};  // values 0 to 9, the first one not 0 unless all are; an integer
    int exponent = 0;                      // of ten, for that integer
    int suffixLength = 0;
    std::array<char, maxSuffix> suffixText{};  // upper case

    bool IsZero() const { return digits[0] == 0; }
    std::string_view Suffix() const { return {suffixText.data(), static_cast<std::size_t>(suffixLength)}; }
};

// Reads a number whose first symbol, a digit or ".", is taken already. Leaves the stream before the first symbol that
// doesn't belong to it.
Happening ScanDecimal(tScpiDecimal& number, int symbol, RemoteStream& stream);

// The nearest integer, halves away from zero; nothing when it isn't between the limits.
std::optional<std::int64_t> DecimalToInteger(const tScpiDecimal& number, std::int64_t low, std::int64_t high);

// The nearest double; nothing beyond the range of doubles.
std::optional<double> DecimalToDouble(const tScpiDecimal& number);

// Takes the power of ten of the number's suffix, "MV" for volts, into the exponent.
Happening MatchUnit(tScpiDecimal& number, eBaseUnits unit);

}  // namespace orvista
