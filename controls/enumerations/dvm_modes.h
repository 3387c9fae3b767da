#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// What the voltmeter measures.
enum class eDvmModes { acRms, dc, dcRms, frequency };
inline constexpr tEnumEntry dvmModeValues[] = {
    {eDvmModes::acRms, "AC RMS", "acRms"},
    {eDvmModes::dc, "DC", "dc"},
    {eDvmModes::dcRms, "DC RMS", "dcRms"},
    {eDvmModes::frequency, "Frequency", "freq", "FREQuency"},
};
constexpr tEnumTable Values(eDvmModes) {
    return dvmModeValues;
}
// clang-format on

}  // namespace orvista
