#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// What the auxiliary output on the rear carries. A sealed instrument offers no debug signals.
enum class eAuxOutSel {
    triggerOutput, triggerSource, triggerDividedBy8, mask, generatorSync,
    debug0V, debug5V, debugAdc, debugMasterClock, debugInterfaceClock
};
inline constexpr tEnumEntry auxOutSelValues[] = {
    {eAuxOutSel::triggerOutput, "Trig Output", "trigOut", "TOUTput"},
    {eAuxOutSel::triggerSource, "Trig Source", "trigSrc", "TSOurce"},
    {eAuxOutSel::triggerDividedBy8, "Trig Div 8", "trigSrcDiv8", "TDIVided"},
    {eAuxOutSel::mask, "Mask", "mask"},
    {eAuxOutSel::generatorSync, "Wavegenerator Sync", "waveGen"},
    {eAuxOutSel::debug0V, "Dbg 0V", "dbg0V"},
    {eAuxOutSel::debug5V, "Dbg 5V", "dbg5V"},
    {eAuxOutSel::debugAdc, "Dbg Adc", "dbgAdc", "DBGAdc"},
    {eAuxOutSel::debugMasterClock, "Dbg MClk", "dbgMClk"},
    {eAuxOutSel::debugInterfaceClock, "Dbg IClk", "dbgIClk", "DBGIclk"},
};
constexpr tEnumTable Values(eAuxOutSel) {
    return auxOutSelValues;
}
// clang-format on

}  // namespace orvista
