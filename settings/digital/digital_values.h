// Values of the digital channels' settings.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTraceSize { small, medium, large };
// The first member of a row is the value itself. The enum and its table are kept in step by hand,
// so a new size needs a row here too.
inline constexpr tEnumEntry traceSizeValues[] = {
    {eTraceSize::small, "Small", "small"},
    {eTraceSize::medium, "Medium", "medium"},
    {eTraceSize::large, "Large", "large"},
};
// Only the type of the unnamed parameter picks the overload, so any eTraceSize gives the whole
// table, and argument-dependent lookup finds it from other namespaces.
constexpr tEnumTable Values(eTraceSize) {
    return traceSizeValues;
}

enum class eDigBusId { bus1, bus2 };
// Inline, so that all sources that include this header share one array.
inline constexpr tEnumEntry digBusIdValues[] = {
    {eDigBusId::bus1, "BUS1", "b1", "BUS1"},
    {eDigBusId::bus2, "BUS2", "b2", "BUS2"},
};
constexpr tEnumTable Values(eDigBusId) {
    return digBusIdValues;
}

// A digital channel by its number: 0 is D0.
enum class eDigBitId { d0, d1, d2, d3, d4, d5, d6, d7, d8, d9, d10, d11, d12, d13, d14, d15 };
// The enumerators count from 0 without gaps, so the value of d12 is 12.
inline constexpr tEnumEntry digBitIdValues[] = {
    {eDigBitId::d0, "0", "digBitId0"},
    {eDigBitId::d1, "1", "digBitId1"},
    {eDigBitId::d2, "2", "digBitId2"},
    {eDigBitId::d3, "3", "digBitId3"},
    {eDigBitId::d4, "4", "digBitId4"},
    {eDigBitId::d5, "5", "digBitId5"},
    {eDigBitId::d6, "6", "digBitId6"},
    {eDigBitId::d7, "7", "digBitId7"},
    {eDigBitId::d8, "8", "digBitId8"},
    {eDigBitId::d9, "9", "digBitId9"},
    {eDigBitId::d10, "10", "digBitId10"},
    {eDigBitId::d11, "11", "digBitId11"},
    {eDigBitId::d12, "12", "digBitId12"},
    {eDigBitId::d13, "13", "digBitId13"},
    {eDigBitId::d14, "14", "digBitId14"},
    {eDigBitId::d15, "15", "digBitId15"},
};
constexpr tEnumTable Values(eDigBitId) {
    return digBitIdValues;
}
// clang-format on

}  // namespace orvista
