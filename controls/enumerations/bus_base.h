#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eBusBase { hex, binary, ascii, decimal };
inline constexpr tEnumEntry busBaseValues[] = {
    {eBusBase::hex, {9200, "Hex"}, "hex"},
    {eBusBase::binary, {9201, "Bin"}, "bin"},
    {eBusBase::ascii, {9202, "ASCII"}, "ascii"},
    {eBusBase::decimal, {9203, "Dec"}, "dec"},
};
constexpr tEnumTable Values(eBusBase) {
    return busBaseValues;
}
// clang-format on

}  // namespace orvista
