#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// What the auxiliary output on the rear carries. A sealed instrument offers no debug signals.
enum class eAuxOutSel {
    triggerOutput, triggerSource, triggerDividedBy8, mask, generatorSync,
    debug0V, debug5V, debugAdc, debugMasterClock, debugInterfaceClock
};
inline constexpr tEnumEntry auxOutSelValues[] = {
    {eAuxOutSel::triggerOutput, {7400, "Trig Output"}, "trigOut", "TOUTput"},
    {eAuxOutSel::triggerSource, {7401, "Trig Source"}, "trigSrc", "TSOurce"},
    {eAuxOutSel::triggerDividedBy8, {7402, "Trig Div 8"}, "trigSrcDiv8", "TDIVided"},
    {eAuxOutSel::mask, {7403, "Mask"}, "mask"},
    {eAuxOutSel::generatorSync, {7404, "Wavegenerator Sync"}, "waveGen"},
    {eAuxOutSel::debug0V, {7405, "Dbg 0V"}, "dbg0V"},
    {eAuxOutSel::debug5V, {7406, "Dbg 5V"}, "dbg5V"},
    {eAuxOutSel::debugAdc, {7407, "Dbg Adc"}, "dbgAdc", "DBGAdc"},
    {eAuxOutSel::debugMasterClock, {7408, "Dbg MClk"}, "dbgMClk"},
    {eAuxOutSel::debugInterfaceClock, {7409, "Dbg IClk"}, "dbgIClk", "DBGIclk"},
};
constexpr tEnumTable Values(eAuxOutSel) {
    return auxOutSelValues;
}
// clang-format on

}  // namespace orvista
