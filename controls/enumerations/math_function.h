// Operators of the math functions, and how a spectrum is computed.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eFiltType : int {
    none = -1,
    add, subtract, multiply, divide,
    differentiate, integrate, fft, squareRoot, square, absolute, commonLogarithm, naturalLogarithm, exponential,
    tenToThe, lowPass, highPass, linear,
    measTrend, measLog, magnify, busTiming, busState,
    powerMultiply  // volts by amperes, which gives watts
};
inline constexpr tEnumEntry filtTypeValues[] = {
    {eFiltType::none, {5200, "None"}, "none"},
    Heading({5201, "Operators"}),
    {eFiltType::add, {5202, "Add"}, "add"},
    {eFiltType::subtract, {5203, "Subtract"}, "subtract"},
    {eFiltType::multiply, {5204, "Multiply"}, "multiply"},
    {eFiltType::powerMultiply, {5205, "Power (Multiply)"}, "powerMultiply", "PMULtiply"},
    {eFiltType::divide, {5206, "Divide"}, "divide"},
    Heading({5207, "Transforms"}),
    {eFiltType::differentiate, {5208, "Differentiate"}, "differentiate", "DIFFerentiate"},
    {eFiltType::integrate, {5209, "Integrate"}, "integrate", nullptr, 0, nullptr, "Integrate"},
    {eFiltType::fft, {5210, "FFT"}, "fft", "FFT", 0, nullptr, "FFT"},
    {eFiltType::linear, {5211, "Ax + B"}, "linear", nullptr, 0, nullptr, "Ax + B"},
    {eFiltType::square, {5212, "Square"}, "square", "SQUare", 0, nullptr, "Square"},
    {eFiltType::squareRoot, {5213, "Square Root"}, "squareRoot", "SQRT", 0, nullptr, "Sq Root"},
    {eFiltType::absolute, {5214, "Absolute Value"}, "abs", "ABSolute", 0, nullptr, "abs"},
    {eFiltType::commonLogarithm, {5215, "Common Logarithm"}, "log", "LOG", 0, nullptr, "log"},
    {eFiltType::naturalLogarithm, {5216, "Natural Logarithm"}, "ln", "LN", 0, nullptr, "ln"},
    {eFiltType::exponential, {5217, "Exponential"}, "exp", "EXP", 0, nullptr, "e^x"},
    {eFiltType::tenToThe, {5218, "Base 10 Exponential"}, "exp10", "TEN", 0, nullptr, "10^x"},
    Heading({5219, "Filters"}),
    {eFiltType::lowPass, {5220, "Low Pass Filter"}, "lpFilter", "LOWPass", 0, nullptr, "LP Filter"},
    {eFiltType::highPass, {5221, "High Pass Filter"}, "hpFilter", "HIGHpass", 0, nullptr, "HP Filter"},
    Heading({5222, "Visualizations"}),
    {eFiltType::magnify, {5223, "Magnify"}, "magnify", "MAGNify", 0, nullptr, "Magnify"},
    {eFiltType::measTrend, {5224, "Meas Trend"}, "measTrend", "TRENd", 0, nullptr, "Meas Trend"},
    {eFiltType::measLog, {5225, "Meas Log"}, "measLog", "MLOG", 0, nullptr, "Meas Log"},
    {eFiltType::busTiming, {5226, "Bus Timing"}, "plotBus", "BTIMing", 0, nullptr, "Bus Timing"},
    {eFiltType::busState, {5227, "Bus State"}, "plotBusS", "BSTate", 0, nullptr, "Bus State"},
};
constexpr tEnumTable Values(eFiltType) {
    return filtTypeValues;
}

enum class eFftWinType { rectangular, flatTop, hanning, blackmanHarris };
inline constexpr tEnumEntry fftWinTypeValues[] = {
    {eFftWinType::rectangular, {5228, "Rectangular"}, "rect"},
    {eFftWinType::flatTop, {5229, "Flat Top"}, "flatTop"},
    {eFftWinType::hanning, {5230, "Hanning"}, "hanning"},
    {eFftWinType::blackmanHarris, {5231, "Blackman-Harris"}, "b-h", "BHARris"},
};
constexpr tEnumTable Values(eFftWinType) {
    return fftWinTypeValues;
}

/// What the spectrum's vertical axis shows.
enum class eFftVertType { decibels, voltsRms };
inline constexpr tEnumEntry fftVertTypeValues[] = {
    {eFftVertType::decibels, {5232, "Decibels"}, "decibels"},
    {eFftVertType::voltsRms, {5233, "V RMS"}, "vRms"},
};
constexpr tEnumTable Values(eFftVertType) {
    return fftVertTypeValues;
}

/// Why a function can't be computed, as its readout says it.
enum class eMathErrorMsg { none, bandwidth, noData, noEdges, noInput };
inline constexpr tEnumEntry mathErrorMsgValues[] = {
    {eMathErrorMsg::none, {5234, "None"}, "none", nullptr, 0, nullptr, "na"},
    {eMathErrorMsg::bandwidth, {5235, "BW"}, "bw", nullptr, 0, nullptr, "BW"},
    {eMathErrorMsg::noData, {5236, "Data0"}, "data0", nullptr, 0, nullptr, "Data0"},
    {eMathErrorMsg::noEdges, {5237, "No Edges"}, "noEdges", nullptr, 0, nullptr, "!Edges"},
    {eMathErrorMsg::noInput, {5238, "No Input"}, "noInput", nullptr, 0, nullptr, "!Input"},
};
constexpr tEnumTable Values(eMathErrorMsg) {
    return mathErrorMsgValues;
}
// clang-format on

}  // namespace orvista
