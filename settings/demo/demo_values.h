// What the lists of demonstrations offer.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
/// How many waveforms a second the demonstration of the update rate shows.
enum class eDemoUpdateRate { full, rate50000, rate5000, rate3000, rate500, rate100 };
inline constexpr tEnumEntry demoUpdateRateValues[] = {
    {eDemoUpdateRate::full, {10050, "Max"}, "full"},
    {eDemoUpdateRate::rate50000, {10051, "50,000 wfm/s"}, "50000"},
    {eDemoUpdateRate::rate5000, {10052, "5,000 wfm/s"}, "5000"},
    {eDemoUpdateRate::rate3000, {10053, "3,000 wfm/s"}, "3000"},
    {eDemoUpdateRate::rate500, {10054, "500 wfm/s"}, "500"},
    {eDemoUpdateRate::rate100, {10055, "100 wfm/s"}, "100"},
};
constexpr tEnumTable Values(eDemoUpdateRate) {
    return demoUpdateRateValues;
}

/// The steps of the wave generator's demonstration.
enum class eWgenAutoDemo {
    sine, square, ramp, pulse, dc, noise, sinc, exponentialRise, exponentialFall, cardiac, gaussianPulse, arbitrary,
    am, fm
};
inline constexpr tEnumEntry wgenAutoDemoValues[] = {
    {eWgenAutoDemo::sine, {10056, "Sine"}, "sine"},
    {eWgenAutoDemo::square, {10057, "Square"}, "square"},
    {eWgenAutoDemo::ramp, {10058, "Ramp"}, "ramp"},
    {eWgenAutoDemo::pulse, {10059, "Pulse"}, "pulse"},
    {eWgenAutoDemo::dc, {10060, "DC"}, "dc"},
    {eWgenAutoDemo::noise, {10061, "Noise"}, "noise"},
    {eWgenAutoDemo::sinc, {10062, "Sine Cardinal"}, "sinc"},
    {eWgenAutoDemo::exponentialRise, {10063, "Exponential Rise"}, "exprise"},
    {eWgenAutoDemo::exponentialFall, {10064, "Exponential Fall"}, "expfall"},
    {eWgenAutoDemo::cardiac, {10065, "Cardiac"}, "cardiac"},
    {eWgenAutoDemo::gaussianPulse, {10066, "Gaussian Pulse"}, "gaussianpulse"},
    {eWgenAutoDemo::arbitrary, {10067, "Arbitrary"}, "arbitrary"},
    {eWgenAutoDemo::am, {10068, "AM"}, "am"},
    {eWgenAutoDemo::fm, {10069, "FM"}, "fm"},
};
constexpr tEnumTable Values(eWgenAutoDemo) {
    return wgenAutoDemoValues;
}

/// The list that the running demonstration was chosen from.
enum class eAppDemo { none, serial, advancedTrigger, advancedMath, power, voltmeter };
inline constexpr tEnumEntry appDemoValues[] = {
    {eAppDemo::none, text::none, "none"},
    {eAppDemo::serial, {10070, "Serial"}, "serial"},
    {eAppDemo::advancedTrigger, {10071, "Advanced Triggering"}, "advTrig"},
    {eAppDemo::advancedMath, {10072, "Advanced Math"}, "advMath"},
    {eAppDemo::power, {10073, "Power"}, "power"},
    {eAppDemo::voltmeter, {10074, "DVM"}, "dvm"},
};
constexpr tEnumTable Values(eAppDemo) {
    return appDemoValues;
}

enum class eAppDemoSerial { i2c, spi, uart, i2s, can, lin, flexRay, m1553, a429, dualBus, eyeTest };
inline constexpr tEnumEntry appDemoSerialValues[] = {
    {eAppDemoSerial::i2c, {10075, "I2C Demo"}, "i2c"},
    {eAppDemoSerial::spi, {10076, "SPI Demo"}, "spi"},
    {eAppDemoSerial::uart, {10077, "UART Demo"}, "uart"},
    {eAppDemoSerial::i2s, {10078, "I2S Demo"}, "i2s"},
    {eAppDemoSerial::can, {10079, "CAN Demo"}, "can"},
    {eAppDemoSerial::lin, {10080, "LIN Demo"}, "lin"},
    {eAppDemoSerial::flexRay, {10081, "FlexRay Demo"}, "fray"},
    {eAppDemoSerial::m1553, {10082, "MIL-STD 1553 Demo"}, "m1553"},
    {eAppDemoSerial::a429, {10083, "ARINC 429 Demo"}, "a429"},
    {eAppDemoSerial::dualBus, {10084, "Dual Bus Demo"}, "dualBus"},
    {eAppDemoSerial::eyeTest, {10085, "Serial Eye Test Demo"}, "serialEyeTest"},
};
constexpr tEnumTable Values(eAppDemoSerial) {
    return appDemoSerialValues;
}

enum class eAppDemoTrig { runt, riseTime, pulseWidth, edgeThenEdge, nthEdge, setupHold1, setupHold2 };
inline constexpr tEnumEntry appDemoTrigValues[] = {
    {eAppDemoTrig::runt, {10086, "Positive Runt Triggering Demo"}, "posRunt"},
    {eAppDemoTrig::riseTime, {10087, "Rise Time Triggering Demo"}, "rise"},
    {eAppDemoTrig::pulseWidth, {10088, "Pulse Width Triggering Demo"}, "pw"},
    {eAppDemoTrig::edgeThenEdge, {10089, "Edge-then-Edge Triggering Demo"}, "ete"},
    {eAppDemoTrig::nthEdge, {10090, "Nth Edge Triggering Demo"}, "nthEdge"},
    {eAppDemoTrig::setupHold1, {10091, "Setup & Hold Triggering Demo (Step 1/2)"}, "setAndHold1"},
    {eAppDemoTrig::setupHold2, {10092, "Setup & Hold Triggering Demo (Step 2/2)"}, "setAndHold2"},
};
constexpr tEnumTable Values(eAppDemoTrig) {
    return appDemoTrigValues;
}

enum class eAppDemoMath { fft, integrate, absolute, lowPass, measurementTrend, busChart };
inline constexpr tEnumEntry appDemoMathValues[] = {
    {eAppDemoMath::fft, {10093, "Math: FFT Demo"}, "fft"},
    {eAppDemoMath::integrate, {10094, "Math: Integrate Demo"}, "integrate"},
    {eAppDemoMath::absolute, {10095, "Math: Absolute Demo"}, "abs"},
    {eAppDemoMath::lowPass, {10096, "Math: Low Pass Filter"}, "lpf"},
    {eAppDemoMath::measurementTrend, {10097, "Math: Measurement Trends Demo"}, "measTrend"},
    {eAppDemoMath::busChart, {10098, "Math: Logic Bus Chart Demo"}, "busChart"},
};
constexpr tEnumTable Values(eAppDemoMath) {
    return appDemoMathValues;
}

enum class eAppDemoPower {
    advisory, powerQuality, harmonics, inrush, switchingLoss, slewRate, modulation, outputRipple, turnOn, turnOff,
    transient, psrr
};
inline constexpr tEnumEntry appDemoPowerValues[] = {
    {eAppDemoPower::advisory, {10099, "Advisory"}, "advisory"},
    {eAppDemoPower::psrr, {10100, "PSRR Demo"}, "psrr"},
    {eAppDemoPower::switchingLoss, {10101, "Switching Loss Demo"}, "switchingLoss"},
    {eAppDemoPower::slewRate, {10102, "Slew Rate Demo"}, "slewRate"},
    {eAppDemoPower::harmonics, {10103, "Current Harmonics Demo"}, "harmonics"},
    {eAppDemoPower::outputRipple, {10104, "Output Ripple Demo"}, "outputRipple"},
    {eAppDemoPower::powerQuality, {10105, "Power Quality Demo"}, "powerQuality"},
    {eAppDemoPower::modulation, {10106, "Power Modulation Demo"}, "powerModulation"},
    {eAppDemoPower::turnOn, {10107, "Turn-on Demo"}, "turnOn"},
    {eAppDemoPower::turnOff, {10108, "Turn-off Demo"}, "turnOff"},
    {eAppDemoPower::transient, {10109, "Transient Demo"}, "transient"},
    {eAppDemoPower::inrush, {10110, "Inrush Demo"}, "inrush"},
};
constexpr tEnumTable Values(eAppDemoPower) {
    return appDemoPowerValues;
}

enum class eAppDemoDvm { autoRange, dc };
inline constexpr tEnumEntry appDemoDvmValues[] = {
    {eAppDemoDvm::dc, {10111, "DVM: DC Demo"}, "dcDemo"},
    {eAppDemoDvm::autoRange, {10112, "DVM: Auto Range"}, "autoRangeDemo"},
};
constexpr tEnumTable Values(eAppDemoDvm) {
    return appDemoDvmValues;
}
// clang-format on

}  // namespace orvista
