// Kinds of probes: what the resistor or the memory of a probe tells, or what the user chose for a probe without either.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eProbeId {
    none = 0,
    interrupt = 1,        // a smart probe pulls its contact down for a moment
    passive1 = 2, passive10, passive100,
    active = 10,
    heads = 11,           // takes several heads
    memory = 18,          // its memory tells what it is ...
    clamp = 41,           // for currents; demagnetized before it is calibrated
    longMemory = 42,      // ... and this one's
    smart = 43,           // with a button, a light and modes of its own
    currentFirst = 44,    // the two inputs of one current-probe module ...
    currentSecond = 45,
    current = 46,         // ... or one by itself
    unityGain = 51,       // scales ignore its attenuation
    supplyFault = 52,     // it can't have its supply voltage
    otherFirm = 53,       // the user tells which
    unchanged = 54,       // nothing was plugged or unplugged
    p6245 = 55, p6243, p6241, p6205, p5210, p5205, tcp202,  // from here on another firm's; the user tells which
    last = 69,
    unknown = 70
};
inline constexpr tMenuText anyProbe{"Vantrel Probe"};
inline constexpr tEnumEntry probeIdValues[] = {
    {eProbeId::none, text::none, "aProbe0", "NONE"}, {eProbeId{1}, anyProbe, "aProbe1"},
    {eProbeId{2}, anyProbe, "aProbe2"}, {eProbeId{3}, anyProbe, "aProbe3"}, {eProbeId{4}, anyProbe, "aProbe4"},
    {eProbeId{5}, anyProbe, "aProbe5"}, {eProbeId{6}, anyProbe, "aProbe6"}, {eProbeId{7}, anyProbe, "aProbe7"},
    {eProbeId{8}, anyProbe, "aProbe8"}, {eProbeId{9}, anyProbe, "aProbe9"}, {eProbeId{10}, anyProbe, "aProbe10"},
    {eProbeId{11}, anyProbe, "aProbe11"}, {eProbeId{12}, anyProbe, "aProbe12"}, {eProbeId{13}, anyProbe, "aProbe13"},
    {eProbeId{14}, anyProbe, "aProbe14"}, {eProbeId{15}, anyProbe, "aProbe15"}, {eProbeId{16}, anyProbe, "aProbe16"},
    {eProbeId{17}, anyProbe, "aProbe17"}, {eProbeId{18}, anyProbe, "aProbe18"}, {eProbeId{19}, anyProbe, "aProbe19"},
    {eProbeId{20}, anyProbe, "aProbe20"}, {eProbeId{21}, anyProbe, "aProbe21"}, {eProbeId{22}, anyProbe, "aProbe22"},
    {eProbeId{23}, anyProbe, "aProbe23"}, {eProbeId{24}, anyProbe, "aProbe24"}, {eProbeId{25}, anyProbe, "aProbe25"},
    {eProbeId{26}, anyProbe, "aProbe26"}, {eProbeId{27}, anyProbe, "aProbe27"}, {eProbeId{28}, anyProbe, "aProbe28"},
    {eProbeId{29}, anyProbe, "aProbe29"}, {eProbeId{30}, anyProbe, "aProbe30"}, {eProbeId{31}, anyProbe, "aProbe31"},
    {eProbeId{32}, anyProbe, "aProbe32"}, {eProbeId{33}, anyProbe, "aProbe33"}, {eProbeId{34}, anyProbe, "aProbe34"},
    {eProbeId{35}, anyProbe, "aProbe35"}, {eProbeId{36}, anyProbe, "aProbe36"}, {eProbeId{37}, anyProbe, "aProbe37"},
    {eProbeId{38}, anyProbe, "aProbe38"}, {eProbeId{39}, anyProbe, "aProbe39"}, {eProbeId{40}, anyProbe, "aProbe40"},
    {eProbeId{41}, anyProbe, "aProbe41"}, {eProbeId{42}, anyProbe, "aProbe42"}, {eProbeId{43}, anyProbe, "aProbe43"},
    {eProbeId{44}, anyProbe, "aProbe44"}, {eProbeId{45}, anyProbe, "aProbe45"}, {eProbeId{46}, anyProbe, "aProbe46"},
    {eProbeId{47}, anyProbe, "aProbe47"}, {eProbeId{48}, anyProbe, "aProbe48"}, {eProbeId{49}, anyProbe, "aProbe49"},
    {eProbeId{50}, anyProbe, "aProbe50"}, {eProbeId{51}, anyProbe, "aProbe51"}, {eProbeId{52}, anyProbe, "aProbe52"},
    {eProbeId{53}, anyProbe, "aProbe53"}, {eProbeId{54}, anyProbe, "aProbe54"},
    {eProbeId::p6245, "P6245", "P6245", "P6245"},
    {eProbeId::p6243, "P6243", "P6243", "P6243"},
    {eProbeId::p6241, "P6241", "P6241", "P6241"},
    {eProbeId::p6205, "P6205", "P6205", "P6205"},
    {eProbeId::p5210, "P5210", "P5210", "P5210"},
    {eProbeId::p5205, "P5205", "P5205", "P5205"},
    {eProbeId::tcp202, "TCP202", "TCP202", "TCP202"},
    {eProbeId{62}, "Other Probe 1", "aProbe62"},
    {eProbeId{63}, "Other Probe 2", "aProbe63"},
    {eProbeId{64}, "Other Probe 3", "aProbe64"},
    {eProbeId{65}, "Other Probe 4", "aProbe65"},
    {eProbeId{66}, "Other Probe 5", "aProbe66"},
    {eProbeId{67}, "Other Probe 6", "aProbe67"},
    {eProbeId{68}, "Other Probe 7", "aProbe68"},
    {eProbeId{69}, "Other Probe 8", "aProbe69"},
    {eProbeId::unknown, "? Probe", "aProbe70"},
};
constexpr tEnumTable Values(eProbeId) {
    return probeIdValues;
}
// clang-format on

}  // namespace orvista
