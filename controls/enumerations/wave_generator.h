/*
 * Holds the choices of the waveform generator: its mode, the signal, the load its levels refer to
 * and the kind of modulation. Each enumeration has a table that Values returns for its type. Rows
 * follow the menu, so their order and the enumerators' numbers can differ.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eWgMode { off, generator, demo, special };
inline constexpr tEnumEntry wgModeValues[] = {
    {eWgMode::off, text::off, "off"},
    {eWgMode::generator, "WG FGEN", "fgen"},
    {eWgMode::demo, "WG DEMO", "demo"},
    {eWgMode::special, "WG MISC", "misc"},
};
constexpr tEnumTable Values(eWgMode) {
    return wgModeValues;
}

enum class eFgenSig { sine, square, ramp, pulse, dc, noise, sinc, exponentialRise, exponentialFall, cardiac,
    gaussianPulse, arbitrary };
// Arbitrary comes first, set apart by a separator, but is the last enumerator with the value 11.
// The separator also takes an element, which makes 13 elements for 12 signals.
inline constexpr tEnumEntry fgenSigValues[] = {
    {eFgenSig::arbitrary, "Arbitrary", "arbitrary"},
    separator,
    {eFgenSig::sine, "Sine", "sine", "SINusoid"},
    {eFgenSig::square, "Square", "square"},
    {eFgenSig::ramp, "Ramp", "ramp"},
    {eFgenSig::pulse, "Pulse", "pulse"},
    {eFgenSig::dc, "DC", "dc"},
    {eFgenSig::noise, "Noise", "noise"},
    {eFgenSig::sinc, "Sinc", "sinc"},
    {eFgenSig::exponentialRise, "Exp Rise", "exprise"},
    {eFgenSig::exponentialFall, "Exp Fall", "expfall"},
    {eFgenSig::cardiac, "Cardiac", "cardiac"},
    {eFgenSig::gaussianPulse, "Gaussian Pulse", "gaussianpulse", "GAUSsian"},
};
constexpr tEnumTable Values(eFgenSig) {
    return fgenSigValues;
}

// The load that the output's levels are meant for.
enum class eFgenImp { highImpedance, fiftyOhm };
// The high impedance row is "High-Z" on the screen but "ONEMeg" in its last word. It has the value
// 0 although it is shown second.
inline constexpr tEnumEntry fgenImpValues[] = {
    {eFgenImp::fiftyOhm, "50 Ohm", "50Ohm", "FIFTy"},
    {eFgenImp::highImpedance, "High-Z", "highImp", "ONEMeg"},
};
constexpr tEnumTable Values(eFgenImp) {
    return fgenImpValues;
}

enum class eWgenMod { am, fm, fsk };
inline constexpr tEnumEntry wgenModValues[] = {
    {eWgenMod::am, "AM", "am"},
    {eWgenMod::fm, "FM", "fm"},
    {eWgenMod::fsk, "FSK", "fsk"},
};
constexpr tEnumTable Values(eWgenMod) {
    return wgenModValues;
}
// clang-format on

}  // namespace orvista
