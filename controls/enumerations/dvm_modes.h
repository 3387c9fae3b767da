#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// What the voltmeter measures.
enum class eDvmModes { acRms, dc, dcRms, frequency };
inline constexpr tEnumEntry dvmModeValues[] = {
    {eDvmModes::acRms, {7606, "ACRMS"}, "acRms"},
    {eDvmModes::dc, {7607, "DC"}, "dc"},
    {eDvmModes::dcRms, {7608, "DCRMS"}, "dcRms"},
    {eDvmModes::frequency, {7609, "Frequency"}, "freq", "FREQuency"},
};
constexpr tEnumTable Values(eDvmModes) {
    return dvmModeValues;
}
// clang-format on

}  // namespace orvista
