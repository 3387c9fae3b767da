#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eAcqMode { normal, peakDetect, averaging, highResolution };
inline constexpr tEnumEntry acqModeValues[] = {
    {eAcqMode::normal, {7600, "Normal"}, "normal"},
    {eAcqMode::peakDetect, {7601, "Peak Det"}, "peak"},
    {eAcqMode::averaging, {7602, "Averaging"}, "avg", "AVERage"},
    {eAcqMode::highResolution, {7603, "High Res"}, "highRes", "HIREsolution"},
};
constexpr tEnumTable Values(eAcqMode) {
    return acqModeValues;
}
// clang-format on

}  // namespace orvista
