// Signals that the wave generator plays for training.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eDemoSig {
    sine, sineNoisy, sinePhase, ringingPulse, ringingPulseSingle, am, updateRate, digitalBurst, mso, runt,
    transitionViolation, rfBurst, fmBurst, setupHold, sineGlitch, digitalBurstHoldoff, edgeThenEdge, fftNoise,
    fftHarmonics, can, arinc, lin, canAndLin, uart, i2c, spi, i2s, flexRay, m1553, m1553Dual,
    powerAcInput, powerSwitchingLoss, powerOutputRipple, powerInrush, powerTurnOn, powerTurnOff, powerTransient, psrr,
    powerModulation, dvmVoltage, dvmFrequencyHigh, dvmFrequencyLow
};
inline constexpr tEnumEntry demoSignalValues[] = {
    {eDemoSig::sine, {10000, "Sine"}, "sine"},
    {eDemoSig::sineNoisy, {10001, "Noisy Sine"}, "sineNoisy", "NOISy"},
    {eDemoSig::sinePhase, {10002, "Phase Shifted Sine"}, "sinePhase", "PHASe"},
    {eDemoSig::sineGlitch, {10003, "Sine with Glitch"}, "sineGlitch", "SGLitch"},
    {eDemoSig::am, {10004, "Amplitude Modulated Sine Wave"}, "am"},
    {eDemoSig::rfBurst, {10005, "RF Burst"}, "rfBurst"},
    {eDemoSig::fmBurst, {10006, "FM Burst"}, "fmBurst"},
    {eDemoSig::fftHarmonics, {10007, "Sine with Harmonic Distortion"}, "fftHarmonics"},
    {eDemoSig::fftNoise, {10008, "Square with Sinusoidal Noise Coupling"}, "fftNoise"},
    separator,
    {eDemoSig::ringingPulse, {10009, "Repetitive Pulse with Ringing"}, "ringingPulse"},
    {eDemoSig::ringingPulseSingle, {10010, "Single-Shot Pulse with Ringing"}, "ringingPulseSingle", "SINGle"},
    separator,
    {eDemoSig::updateRate, {10011, "Clock with Infrequent Glitch"}, "updateRate"},
    {eDemoSig::runt, {10012, "Runt Pulses"}, "runt"},
    {eDemoSig::transitionViolation, {10013, "Edge Transition Violation Signal"}, "transViolation", "TRANsition"},
    {eDemoSig::setupHold, {10014, "Setup & Hold Violation Signal"}, "setAndHold", "SHOLd"},
    {eDemoSig::mso, {10015, "Analog & Digital Signals"}, "mso"},
    {eDemoSig::digitalBurstHoldoff, {10016, "Digital Burst"}, "digitalBurstHoldoff", "HOLDoff"},
    {eDemoSig::digitalBurst, {10017, "Digital Burst with Infrequent Glitch"}, "digitalBurst"},
    {eDemoSig::edgeThenEdge, {10018, "Edge then Edge"}, "edgeThenEdge"},
    separator,
    {eDemoSig::i2c, {10019, "I2C"}, "i2c"},
    {eDemoSig::uart, {10020, "RS232/UART"}, "uart"},
    {eDemoSig::spi, {2457, "SPI"}, "spi"},  // rewritten where the demo connectors carry another pair of lines
    {eDemoSig::i2s, {10021, "I2S"}, "i2s"},
    {eDemoSig::can, {10022, "CAN"}, "can"},
    {eDemoSig::lin, {10023, "LIN"}, "lin"},
    {eDemoSig::canAndLin, {10024, "CAN & LIN"}, "canAndLin", "CANLin"},
    {eDemoSig::flexRay, {10025, "FlexRay"}, "fray", "FLEXray"},
    {eDemoSig::arinc, {10026, "ARINC 429"}, "arinc"},
    {eDemoSig::m1553, {10027, "Mil-1553"}, "m1553", "M1553"},
    {eDemoSig::m1553Dual, {10028, "Mil-1553 Dual"}, "m1553Dual", "MDUal"},
    separator,
    {eDemoSig::powerAcInput, {10029, "AC Input"}, "pwrAcInput", "ACINput"},
    {eDemoSig::powerSwitchingLoss, {10030, "Switching Loss"}, "pwrSwitchLoss", "SWITching"},
    {eDemoSig::powerOutputRipple, {10031, "Output Ripple"}, "pwrOutputRipple", "RIPPle"},
    {eDemoSig::powerInrush, {10032, "Inrush Current"}, "pwrInrush", "INRush"},
    {eDemoSig::powerTurnOn, {10033, "Turn On"}, "pwrTurnOn", "TON"},
    {eDemoSig::powerTurnOff, {10034, "Turn Off"}, "pwrTurnOff", "TOFF"},
    {eDemoSig::powerTransient, {10035, "Transient"}, "pwrTransient", "PTRansient"},
    {eDemoSig::psrr, {10036, "PSRR"}, "psrr"},
    // Guided demonstrations choose these.
    {eDemoSig::powerModulation, {10037, "Modulation"}, "pwrModulation", "MODulation", 0, &inNoMenu},
    {eDemoSig::dvmVoltage, {10038, "DVM Voltage"}, "dvmVoltage", "DVMVoltage", 0, &inNoMenu},
    {eDemoSig::dvmFrequencyHigh, {10039, "DVM Frequency"}, "dvmFrequencyHigh", "DVMHigh", 0, &inNoMenu},
    {eDemoSig::dvmFrequencyLow, {10039, "DVM Frequency"}, "dvmFrequencyLow", "DVMLow", 0, &inNoMenu},
};
constexpr tEnumTable Values(eDemoSig) {
    return demoSignalValues;
}

/// Signals for tests in production and for the check of probes.
enum class eMiscSig { sineOnDemoLug, sineOnBothLugs, probeCheckHigh, probeCheckZero };
inline constexpr tEnumEntry miscSignalValues[] = {
    {eMiscSig::sineOnDemoLug, {10040, "Sine on demo lug (OF)"}, "sineOnDemoLug", "DEMO"},
    {eMiscSig::sineOnBothLugs, {10041, "Sine on both lugs"}, "sineOnBothLugs", "BOTH"},
    {eMiscSig::probeCheckHigh, {10042, "Probe Comp"}, "probeCheckHigh", "HIGH"},
    {eMiscSig::probeCheckZero, {10042, "Probe Comp"}, "probeCheckZero", "ZERO"},
};
constexpr tEnumTable Values(eMiscSig) {
    return miscSignalValues;
}
// clang-format on

}  // namespace orvista
