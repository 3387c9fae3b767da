// Signals that the wave generator plays for training.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eDemoSig {
    // The numbers follow from the position here, starting with sine as 0, and differ from the
    // order of the table below: sineGlitch is 14 but stands fourth there. A signal inserted in the
    // middle renumbers all behind it.
    sine, sineNoisy, sinePhase, ringingPulse, ringingPulseSingle, am, updateRate, digitalBurst, mso, runt,
    transitionViolation, rfBurst, fmBurst, setupHold, sineGlitch, digitalBurstHoldoff, edgeThenEdge, fftNoise,
    fftHarmonics, can, arinc, lin, canAndLin, uart, i2c, spi, i2s, flexRay, m1553, m1553Dual,
    powerAcInput, powerSwitchingLoss, powerOutputRipple, powerInrush, powerTurnOn, powerTurnOff, powerTransient, psrr,
    powerModulation, dvmVoltage, dvmFrequencyHigh, dvmFrequencyLow
};
// The rows stand in the order of the menu, grouped by separators, which take up places of their
// own. A row's index therefore says nothing about its signal, and a row has to be looked up by its
// value. Every enumerator has one row, also those marked with inNoMenu, so that their names can
// still be found. Texts to display needn't be unique: both DVM frequencies read "DVM Frequency"
// and differ only in the names behind it.
inline constexpr tEnumEntry demoSignalValues[] = {
    {eDemoSig::sine, "Sine", "sine"},
    {eDemoSig::sineNoisy, "Noisy Sine", "sineNoisy", "NOISy"},
    {eDemoSig::sinePhase, "Phase Shifted Sine", "sinePhase", "PHASe"},
    {eDemoSig::sineGlitch, "Sine with Glitch", "sineGlitch", "SGLitch"},
    {eDemoSig::am, "Amplitude Modulated Sine Wave", "am"},
    {eDemoSig::rfBurst, "RF Burst", "rfBurst"},
    {eDemoSig::fmBurst, "FM Burst", "fmBurst"},
    {eDemoSig::fftHarmonics, "Sine with Harmonic Distortion", "fftHarmonics"},
    {eDemoSig::fftNoise, "Square with Sinusoidal Noise Coupling", "fftNoise"},
    separator,
    {eDemoSig::ringingPulse, "Repetitive Pulse with Ringing", "ringingPulse"},
    {eDemoSig::ringingPulseSingle, "Single-Shot Pulse with Ringing", "ringingPulseSingle", "SINGle"},
    separator,
    {eDemoSig::updateRate, "Clock with Infrequent Glitch", "updateRate"},
    {eDemoSig::runt, "Runt Pulses", "runt"},
    {eDemoSig::transitionViolation, "Edge Transition Violation Signal", "transViolation", "TRANsition"},
    {eDemoSig::setupHold, "Setup & Hold Violation Signal", "setAndHold", "SHOLd"},
    {eDemoSig::mso, "Analog & Digital Signals", "mso"},
    {eDemoSig::digitalBurstHoldoff, "Digital Burst", "digitalBurstHoldoff", "HOLDoff"},
    {eDemoSig::digitalBurst, "Digital Burst with Infrequent Glitch", "digitalBurst"},
    {eDemoSig::edgeThenEdge, "Edge then Edge", "edgeThenEdge"},
    separator,
    {eDemoSig::i2c, "I2C", "i2c"},
    {eDemoSig::uart, "RS232/UART", "uart"},
    {eDemoSig::spi, "SPI", "spi"},  // rewritten where the demo connectors carry another pair of lines
    {eDemoSig::i2s, "I2S", "i2s"},
    {eDemoSig::can, "CAN", "can"},
    {eDemoSig::lin, "LIN", "lin"},
    {eDemoSig::canAndLin, "CAN & LIN", "canAndLin", "CANLin"},
    {eDemoSig::flexRay, "FlexRay", "fray", "FLEXray"},
    {eDemoSig::arinc, "ARINC 429", "arinc"},
    {eDemoSig::m1553, "Mil-1553", "m1553", "M1553"},
    {eDemoSig::m1553Dual, "Mil-1553 Dual", "m1553Dual", "MDUal"},
    separator,
    {eDemoSig::powerAcInput, "AC Input", "pwrAcInput", "ACINput"},
    {eDemoSig::powerSwitchingLoss, "Switching Loss", "pwrSwitchLoss", "SWITching"},
    {eDemoSig::powerOutputRipple, "Output Ripple", "pwrOutputRipple", "RIPPle"},
    {eDemoSig::powerInrush, "Inrush Current", "pwrInrush", "INRush"},
    {eDemoSig::powerTurnOn, "Turn On", "pwrTurnOn", "TON"},
    {eDemoSig::powerTurnOff, "Turn Off", "pwrTurnOff", "TOFF"},
    {eDemoSig::powerTransient, "Transient", "pwrTransient", "PTRansient"},
    {eDemoSig::psrr, "PSRR", "psrr"},
    // Guided demonstrations choose these.
    {eDemoSig::powerModulation, "Modulation", "pwrModulation", "MODulation", &inNoMenu},
    {eDemoSig::dvmVoltage, "DVM Voltage", "dvmVoltage", "DVMVoltage", &inNoMenu},
    {eDemoSig::dvmFrequencyHigh, "DVM Frequency", "dvmFrequencyHigh", "DVMHigh", &inNoMenu},
    {eDemoSig::dvmFrequencyLow, "DVM Frequency", "dvmFrequencyLow", "DVMLow", &inNoMenu},
};
// The argument only selects the overload, so any value of the type will do, such as eDemoSig{}. As
// it lives in the namespace of the enumeration, generic code finds it by argument-dependent lookup
// without naming the table.
constexpr tEnumTable Values(eDemoSig) {
    return demoSignalValues;
}

// Signals for tests in production and for the check of probes.
enum class eMiscSig { sineOnDemoLug, sineOnBothLugs, probeCheckHigh, probeCheckZero };
// Both levels of the probe check show the same text, "Probe Comp". Only the third and fourth texts
// tell them apart, so a choice can't be recovered from what is displayed.
inline constexpr tEnumEntry miscSignalValues[] = {
    {eMiscSig::sineOnDemoLug, "Sine on demo lug (OF)", "sineOnDemoLug", "DEMO"},
    {eMiscSig::sineOnBothLugs, "Sine on both lugs", "sineOnBothLugs", "BOTH"},
    {eMiscSig::probeCheckHigh, "Probe Comp", "probeCheckHigh", "HIGH"},
    {eMiscSig::probeCheckZero, "Probe Comp", "probeCheckZero", "ZERO"},
};
// A separate type from eDemoSig, with its own table: the number 0 means sineOnDemoLug here and
// sine there, so the type has to be kept along with a number.
constexpr tEnumTable Values(eMiscSig) {
    return miscSignalValues;
}
// clang-format on

}  // namespace orvista
