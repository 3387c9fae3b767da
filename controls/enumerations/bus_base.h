/*
 * Pairs the bases in which a bus value can be written with their texts; Values selects the table
 * by the argument's type alone.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eBusBase { hex, binary, ascii, decimal };
inline constexpr tEnumEntry busBaseValues[] = {
    {eBusBase::hex, "Hex", "hex"},
    {eBusBase::binary, "Bin", "bin"},
    {eBusBase::ascii, "ASCII", "ascii"},
    {eBusBase::decimal, "Dec", "dec"},
};
constexpr tEnumTable Values(eBusBase) {
    return busBaseValues;
}
// clang-format on

}  // namespace orvista
