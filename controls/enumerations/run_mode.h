#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eRunMode { stopped, running, single, digitize, deepStop, multipleSingle, softStop, singleDigitize };
inline constexpr tEnumEntry runModeValues[] = {
    {eRunMode::stopped, {3400, "Stopped"}, "stop"},
    {eRunMode::running, {3401, "Running"}, "run"},
    {eRunMode::single, {3402, "Single"}, "single"},
    {eRunMode::digitize, {3403, "Digitize"}, "digitize"},
    {eRunMode::deepStop, {3404, "Deep Stop"}, "deepStop"},
    {eRunMode::multipleSingle, {3405, "Multiple Single"}, "mulSingle"},
    {eRunMode::softStop, {3406, "Soft Stop"}, "softStop"},
    {eRunMode::singleDigitize, {3407, "Single Digitize"}, "singleDig"},
};
constexpr tEnumTable Values(eRunMode) {
    return runModeValues;
}
// clang-format on

}  // namespace orvista
