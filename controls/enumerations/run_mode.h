/*
 * Names the states of running and stopping. The three kinds of stop aren't neighbours: stopped is
 * 0, deepStop 4 and softStop 6, so neither a test for zero nor a range picks out just these three.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eRunMode { stopped, running, single, digitize, deepStop, multipleSingle, softStop, singleDigitize };
inline constexpr tEnumEntry runModeValues[] = {
    {eRunMode::stopped, "Stopped", "stop"},
    {eRunMode::running, "Running", "run"},
    {eRunMode::single, "Single", "single"},
    {eRunMode::digitize, "Digitize", "digitize"},
    {eRunMode::deepStop, "Deep Stop", "deepStop"},
    {eRunMode::multipleSingle, "Multiple Single", "mulSingle"},
    {eRunMode::softStop, "Soft Stop", "softStop"},
    {eRunMode::singleDigitize, "Single Digitize", "singleDig"},
};
constexpr tEnumTable Values(eRunMode) {
    return runModeValues;
}
// clang-format on

}  // namespace orvista
