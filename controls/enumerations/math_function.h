// Operators of the math functions, and how a spectrum is computed.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eFiltType : int {
    // Being -1, it leaves 0 for `add` and the numbers after it for the other functions. An array
    // indexed by function has no place for it, so it has to be sorted out before.
    none = -1,
    add, subtract, multiply, divide,
    differentiate, integrate, fft, squareRoot, square, absolute, commonLogarithm, naturalLogarithm, exponential,
    tenToThe, lowPass, highPass, linear,
    measTrend, measLog, magnify, busTiming, busState,
    // It has the last number, 22, although the table shows it next to `multiply`, which is 2. The
    // numbers of the other functions don't depend on where the menu puts it.
    powerMultiply  // volts by amperes, which gives watts
};
// The order and the headings are those of the menu, not of the numbers. Where a sixth text is
// given, it is a shorter form, such as "Sq Root" for "Square Root" or "10^x" for "Base 10
// Exponential"; the nullptr before it only fills the fifth place, which other tables use for
// inNoMenu. `square` has a pair of texts in its second place, the name and the formula.
inline constexpr tEnumEntry filtTypeValues[] = {
    {eFiltType::none, "None", "none"},
    Heading("Operators"),
    {eFiltType::add, "Add", "add"},
    {eFiltType::subtract, "Subtract", "subtract"},
    {eFiltType::multiply, "Multiply", "multiply"},
    {eFiltType::powerMultiply, "Power (Multiply)", "powerMultiply", "PMULtiply"},
    {eFiltType::divide, "Divide", "divide"},
    Heading("Transforms"),
    {eFiltType::differentiate, "Differentiate", "differentiate", "DIFFerentiate"},
    {eFiltType::integrate, "Integrate", "integrate", nullptr, nullptr, "Integrate"},
    {eFiltType::fft, "FFT", "fft", "FFT", nullptr, "FFT"},
    {eFiltType::linear, "Ax + B", "linear", nullptr, nullptr, "Ax + B"},
    {eFiltType::square, {"Square", "x^2"}, "square", "SQUare", nullptr, "Square"},
    {eFiltType::squareRoot, "Square Root", "squareRoot", "SQRT", nullptr, "Sq Root"},
    {eFiltType::absolute, "Absolute Value", "abs", "ABSolute", nullptr, "abs"},
    {eFiltType::commonLogarithm, "Common Logarithm", "log", "LOG", nullptr, "log"},
    {eFiltType::naturalLogarithm, "Natural Logarithm", "ln", "LN", nullptr, "ln"},
    {eFiltType::exponential, "Exponential", "exp", "EXP", nullptr, "e^x"},
    {eFiltType::tenToThe, "Base 10 Exponential", "exp10", "TEN", nullptr, "10^x"},
    Heading("Filters"),
    {eFiltType::lowPass, "Low Pass Filter", "lpFilter", "LOWPass", nullptr, "LP Filter"},
    {eFiltType::highPass, "High Pass Filter", "hpFilter", "HIGHpass", nullptr, "HP Filter"},
    Heading("Visualizations"),
    {eFiltType::magnify, "Magnify", "magnify", "MAGNify", nullptr, "Magnify"},
    {eFiltType::measTrend, "Meas Trend", "measTrend", "TRENd", nullptr, "Meas Trend"},
    {eFiltType::measLog, "Meas Log", "measLog", "MLOG", nullptr, "Meas Log"},
    {eFiltType::busTiming, "Bus Timing", "plotBus", "BTIMing", nullptr, "Bus Timing"},
    {eFiltType::busState, "Bus State", "plotBusS", "BSTate", nullptr, "Bus State"},
};
constexpr tEnumTable Values(eFiltType) {
    return filtTypeValues;
}

// Windows weight the samples before the transform: the rectangular one leaves them as they are,
// the flat top favours exact amplitudes, Hanning separates near frequencies better, and
// Blackman-Harris keeps leakage low.
enum class eFftWinType { rectangular, flatTop, hanning, blackmanHarris };
inline constexpr tEnumEntry fftWinTypeValues[] = {
    {eFftWinType::rectangular, "Rectangular", "rect"},
    {eFftWinType::flatTop, "Flat Top", "flatTop"},
    {eFftWinType::hanning, "Hanning", "hanning"},
    {eFftWinType::blackmanHarris, "Blackman-Harris", "b-h", "BHARris"},
};
constexpr tEnumTable Values(eFftWinType) {
    return fftWinTypeValues;
}

// What the spectrum's vertical axis shows.
enum class eFftVertType { decibels, voltsRms };
// The first scale is logarithmic and the second linear: ten times the voltage is 20 dB more on the
// one and ten times the value on the other.
inline constexpr tEnumEntry fftVertTypeValues[] = {
    {eFftVertType::decibels, "Decibels", "decibels"},
    {eFftVertType::voltsRms, "V RMS", "vRms"},
};
constexpr tEnumTable Values(eFftVertType) {
    return fftVertTypeValues;
}

// Why a function can't be computed, as its readout says it.
enum class eMathErrorMsg { none, bandwidth, noData, noEdges, noInput };
// The sixth text is the short form, such as "!Edges" for "No Edges". `none` has one too, "na", so
// it isn't empty when there is no error.
inline constexpr tEnumEntry mathErrorMsgValues[] = {
    {eMathErrorMsg::none, "None", "none", nullptr, nullptr, "na"},
    {eMathErrorMsg::bandwidth, "BW", "bw", nullptr, nullptr, "BW"},
    {eMathErrorMsg::noData, "Data0", "data0", nullptr, nullptr, "Data0"},
    {eMathErrorMsg::noEdges, "No Edges", "noEdges", nullptr, nullptr, "!Edges"},
    {eMathErrorMsg::noInput, "No Input", "noInput", nullptr, nullptr, "!Input"},
};
constexpr tEnumTable Values(eMathErrorMsg) {
    return mathErrorMsgValues;
}
// clang-format on

}  // namespace orvista
