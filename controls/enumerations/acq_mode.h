/*
 * Names four modes and gives menus, setup files and remote commands their words for each.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eAcqMode { normal, peakDetect, averaging, highResolution };
// Averaging is saved as `2,"avg"`; on recall a known word outranks the number.
inline constexpr tEnumEntry acqModeValues[] = {
    {eAcqMode::normal, "Normal", "normal"},
    {eAcqMode::peakDetect, "Peak Det", "peak"},
    {eAcqMode::averaging, "Averaging", "avg", "AVERage"},
    {eAcqMode::highResolution, "High Res", "highRes", "HIREsolution"},
};
constexpr tEnumTable Values(eAcqMode) {
    return acqModeValues;
}
// clang-format on

}  // namespace orvista
