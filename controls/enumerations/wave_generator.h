#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eWgMode { off, generator, demo, special };
inline constexpr tEnumEntry wgModeValues[] = {
    {eWgMode::off, text::off, "off"},
    {eWgMode::generator, {9000, "WG FGEN"}, "fgen"},
    {eWgMode::demo, {9001, "WG DEMO"}, "demo"},
    {eWgMode::special, {9002, "WG MISC"}, "misc"},
};
constexpr tEnumTable Values(eWgMode) {
    return wgModeValues;
}

enum class eFgenSig { sine, square, ramp, pulse, dc, noise, sinc, exponentialRise, exponentialFall, cardiac,
    gaussianPulse, arbitrary };
inline constexpr tEnumEntry fgenSigValues[] = {
    {eFgenSig::arbitrary, {9003, "Arbitrary"}, "arbitrary"},
    separator,
    {eFgenSig::sine, {9004, "Sine"}, "sine", "SINusoid"},
    {eFgenSig::square, {9005, "Square"}, "square"},
    {eFgenSig::ramp, {9006, "Ramp"}, "ramp"},
    {eFgenSig::pulse, {9007, "Pulse"}, "pulse"},
    {eFgenSig::dc, {9008, "DC"}, "dc"},
    {eFgenSig::noise, {9009, "Noise"}, "noise"},
    {eFgenSig::sinc, {9010, "Sinc"}, "sinc"},
    {eFgenSig::exponentialRise, {9011, "Exp Rise"}, "exprise"},
    {eFgenSig::exponentialFall, {9012, "Exp Fall"}, "expfall"},
    {eFgenSig::cardiac, {9013, "Cardiac"}, "cardiac"},
    {eFgenSig::gaussianPulse, {9014, "Gaussian Pulse"}, "gaussianpulse", "GAUSsian"},
};
constexpr tEnumTable Values(eFgenSig) {
    return fgenSigValues;
}

/// The load that the output's levels are meant for.
enum class eFgenImp { highImpedance, fiftyOhm };
inline constexpr tEnumEntry fgenImpValues[] = {
    {eFgenImp::fiftyOhm, {9015, "50 Ohm"}, "50Ohm", "FIFTy"},
    {eFgenImp::highImpedance, {9016, "High-Z"}, "highImp", "ONEMeg"},
};
constexpr tEnumTable Values(eFgenImp) {
    return fgenImpValues;
}

enum class eWgenMod { am, fm, fsk };
inline constexpr tEnumEntry wgenModValues[] = {
    {eWgenMod::am, {9017, "AM"}, "am"},
    {eWgenMod::fm, {9018, "FM"}, "fm"},
    {eWgenMod::fsk, {9019, "FSK"}, "fsk"},
};
constexpr tEnumTable Values(eWgenMod) {
    return wgenModValues;
}
// clang-format on

}  // namespace orvista
