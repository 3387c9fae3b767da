// What the lists of demonstrations offer.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// How many waveforms a second the demonstration of the update rate shows.
enum class eDemoUpdateRate { full, rate50000, rate5000, rate3000, rate500, rate100 };
// A row holds the value, the text to show and a short text without spaces. EffDemoUpdateRate uses
// the value as an index, so a new rate needs an enumerator, a row here and an entry in its list of
// rates at the same position.
inline constexpr tEnumEntry demoUpdateRateValues[] = {
    {eDemoUpdateRate::full, "Max", "full"},
    {eDemoUpdateRate::rate50000, "50,000 wfm/s", "50000"},
    {eDemoUpdateRate::rate5000, "5,000 wfm/s", "5000"},
    {eDemoUpdateRate::rate3000, "3,000 wfm/s", "3000"},
    {eDemoUpdateRate::rate500, "500 wfm/s", "500"},
    {eDemoUpdateRate::rate100, "100 wfm/s", "100"},
};
// The parameter has no name because only its type counts: it picks the table that belongs to the
// enumeration. Each enumeration here has such an overload beside its table, and a new one needs
// its own.
constexpr tEnumTable Values(eDemoUpdateRate) {
    return demoUpdateRateValues;
}

// The steps of the wave generator's demonstration.
enum class eWgenAutoDemo {
    sine, square, ramp, pulse, dc, noise, sinc, exponentialRise, exponentialFall, cardiac, gaussianPulse, arbitrary,
    am, fm
};
// The short texts are not derived from the enumerators: exponentialRise has exprise and sinc is
// shown as Sine Cardinal. Renaming an enumerator therefore leaves both texts as they are.
inline constexpr tEnumEntry wgenAutoDemoValues[] = {
    {eWgenAutoDemo::sine, "Sine", "sine"},
    {eWgenAutoDemo::square, "Square", "square"},
    {eWgenAutoDemo::ramp, "Ramp", "ramp"},
    {eWgenAutoDemo::pulse, "Pulse", "pulse"},
    {eWgenAutoDemo::dc, "DC", "dc"},
    {eWgenAutoDemo::noise, "Noise", "noise"},
    {eWgenAutoDemo::sinc, "Sine Cardinal", "sinc"},
    {eWgenAutoDemo::exponentialRise, "Exponential Rise", "exprise"},
    {eWgenAutoDemo::exponentialFall, "Exponential Fall", "expfall"},
    {eWgenAutoDemo::cardiac, "Cardiac", "cardiac"},
    {eWgenAutoDemo::gaussianPulse, "Gaussian Pulse", "gaussianpulse"},
    {eWgenAutoDemo::arbitrary, "Arbitrary", "arbitrary"},
    {eWgenAutoDemo::am, "AM", "am"},
    {eWgenAutoDemo::fm, "FM", "fm"},
};
constexpr tEnumTable Values(eWgenAutoDemo) {
    return wgenAutoDemoValues;
}

// The list that the running demonstration was chosen from.
enum class eAppDemo { none, serial, advancedTrigger, advancedMath, power, voltmeter };
// Apart from none, each value stands for one of the lists below, such as power for eAppDemoPower.
// A new list needs a value and a row here too.
inline constexpr tEnumEntry appDemoValues[] = {
    {eAppDemo::none, text::none, "none"},
    {eAppDemo::serial, "Serial", "serial"},
    {eAppDemo::advancedTrigger, "Advanced Triggering", "advTrig"},
    {eAppDemo::advancedMath, "Advanced Math", "advMath"},
    {eAppDemo::power, "Power", "power"},
    {eAppDemo::voltmeter, "DVM", "dvm"},
};
constexpr tEnumTable Values(eAppDemo) {
    return appDemoValues;
}

enum class eAppDemoSerial { i2c, spi, uart, i2s, can, lin, flexRay, m1553, a429, dualBus, eyeTest };
// The rows are in the order of the enumerators, but some short texts differ from them: flexRay has
// fray and eyeTest has serialEyeTest. Code that looks up a text must use the one in the row.
inline constexpr tEnumEntry appDemoSerialValues[] = {
    {eAppDemoSerial::i2c, "I2C Demo", "i2c"},
    {eAppDemoSerial::spi, "SPI Demo", "spi"},
    {eAppDemoSerial::uart, "UART Demo", "uart"},
    {eAppDemoSerial::i2s, "I2S Demo", "i2s"},
    {eAppDemoSerial::can, "CAN Demo", "can"},
    {eAppDemoSerial::lin, "LIN Demo", "lin"},
    {eAppDemoSerial::flexRay, "FlexRay Demo", "fray"},
    {eAppDemoSerial::m1553, "MIL-STD 1553 Demo", "m1553"},
    {eAppDemoSerial::a429, "ARINC 429 Demo", "a429"},
    {eAppDemoSerial::dualBus, "Dual Bus Demo", "dualBus"},
    {eAppDemoSerial::eyeTest, "Serial Eye Test Demo", "serialEyeTest"},
};
constexpr tEnumTable Values(eAppDemoSerial) {
    return appDemoSerialValues;
}

enum class eAppDemoTrig { runt, riseTime, pulseWidth, edgeThenEdge, nthEdge, setupHold1, setupHold2 };
// Setup and hold takes two values, one for each step, and the shown text numbers them. They stand
// next to each other, so that step 2 follows step 1 in the list.
inline constexpr tEnumEntry appDemoTrigValues[] = {
    {eAppDemoTrig::runt, "Positive Runt Triggering Demo", "posRunt"},
    {eAppDemoTrig::riseTime, "Rise Time Triggering Demo", "rise"},
    {eAppDemoTrig::pulseWidth, "Pulse Width Triggering Demo", "pw"},
    {eAppDemoTrig::edgeThenEdge, "Edge-then-Edge Triggering Demo", "ete"},
    {eAppDemoTrig::nthEdge, "Nth Edge Triggering Demo", "nthEdge"},
    {eAppDemoTrig::setupHold1, "Setup & Hold Triggering Demo (Step 1/2)", "setAndHold1"},
    {eAppDemoTrig::setupHold2, "Setup & Hold Triggering Demo (Step 2/2)", "setAndHold2"},
};
constexpr tEnumTable Values(eAppDemoTrig) {
    return appDemoTrigValues;
}

enum class eAppDemoMath { fft, integrate, absolute, lowPass, measurementTrend, busChart };
// The short texts are abbreviated here as well: absolute has abs, lowPass has lpf and
// measurementTrend has measTrend.
inline constexpr tEnumEntry appDemoMathValues[] = {
    {eAppDemoMath::fft, "Math: FFT Demo", "fft"},
    {eAppDemoMath::integrate, "Math: Integrate Demo", "integrate"},
    {eAppDemoMath::absolute, "Math: Absolute Demo", "abs"},
    {eAppDemoMath::lowPass, "Math: Low Pass Filter", "lpf"},
    {eAppDemoMath::measurementTrend, "Math: Measurement Trends Demo", "measTrend"},
    {eAppDemoMath::busChart, "Math: Logic Bus Chart Demo", "busChart"},
};
constexpr tEnumTable Values(eAppDemoMath) {
    return appDemoMathValues;
}

enum class eAppDemoPower {
    advisory, powerQuality, harmonics, inrush, switchingLoss, slewRate, modulation, outputRipple, turnOn, turnOff,
    transient, psrr
};
// The rows are not in the order of the enumerators: switchingLoss is the second row but has the
// value 4. A row therefore has to be found by its value and not by using the value as an index.
// Moving a row changes the list without changing any value.
inline constexpr tEnumEntry appDemoPowerValues[] = {
    {eAppDemoPower::advisory, "Advisory", "advisory"},
    {eAppDemoPower::switchingLoss, "Switching Loss Demo", "switchingLoss"},
    {eAppDemoPower::slewRate, "Slew Rate Demo", "slewRate"},
    {eAppDemoPower::harmonics, "Current Harmonics Demo", "harmonics"},
    {eAppDemoPower::outputRipple, "Output Ripple Demo", "outputRipple"},
    {eAppDemoPower::powerQuality, "Power Quality Demo", "powerQuality"},
    {eAppDemoPower::modulation, "Power Modulation Demo", "powerModulation"},
    {eAppDemoPower::turnOn, "Turn-on Demo", "turnOn"},
    {eAppDemoPower::turnOff, "Turn-off Demo", "turnOff"},
    {eAppDemoPower::transient, "Transient Demo", "transient"},
    {eAppDemoPower::inrush, "Inrush Demo", "inrush"},
    {eAppDemoPower::psrr, "PSRR Demo", "psrr"},  // takes half a minute: nobody should pass it on the way to another
};
constexpr tEnumTable Values(eAppDemoPower) {
    return appDemoPowerValues;
}

enum class eAppDemoDvm { autoRange, dc };
// Here too the rows differ from the enumerators: dc comes first in the list, although autoRange
// has the value 0. A setting that starts from zero would thus not start with the first row.
inline constexpr tEnumEntry appDemoDvmValues[] = {
    {eAppDemoDvm::dc, "DVM: DC Demo", "dcDemo"},
    {eAppDemoDvm::autoRange, "DVM: Auto Range", "autoRangeDemo"},
};
constexpr tEnumTable Values(eAppDemoDvm) {
    return appDemoDvmValues;
}
// clang-format on

}  // namespace orvista
