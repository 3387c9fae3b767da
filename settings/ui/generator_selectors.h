#pragma once

#include "controls/enumerations/state.h"

namespace orvista {

// clang-format off
enum class eFgenHorzParam { frequency, frequencyFine, period, periodFine };
inline constexpr tEnumEntry fgenHorzParamValues[] = {
    {eFgenHorzParam::frequency, {9451, "Frequency"}, "frequency"},
    {eFgenHorzParam::frequencyFine, {9452, "Frequency Fine"}, "frequencyVern"},
    {eFgenHorzParam::period, {9453, "Period"}, "period"},
    {eFgenHorzParam::periodFine, {9454, "Period Fine"}, "periodVern"},
};
constexpr tEnumTable Values(eFgenHorzParam) {
    return fgenHorzParamValues;
}

enum class eFgenVoltParam { amplitude, highLevel, highLevelFine };
inline constexpr tEnumEntry fgenVoltParamValues[] = {
    {eFgenVoltParam::amplitude, {9455, "Amplitude"}, "amp"},
    {eFgenVoltParam::highLevel, {9456, "High-Level"}, "highLevel"},
    {eFgenVoltParam::highLevelFine, {9457, "High-Level Fine"}, "highLevelVern"},
};
constexpr tEnumTable Values(eFgenVoltParam) {
    return fgenVoltParamValues;
}

enum class eFgenOffsetParam { offset, lowLevel, lowLevelFine };
inline constexpr tEnumEntry fgenOffsetParamValues[] = {
    {eFgenOffsetParam::offset, {9458, "Offset"}, "offset"},
    {eFgenOffsetParam::lowLevel, {9459, "Low-Level"}, "lowLevel"},
    {eFgenOffsetParam::lowLevelFine, {9460, "Low-Level Fine"}, "lowLevelVern"},
};
constexpr tEnumTable Values(eFgenOffsetParam) {
    return fgenOffsetParamValues;
}

inline constexpr tEnumEntry pulseWidthFineValues[] = {
    {eState::off, {9461, "Width"}, "pulseWidth"},
    {eState::on, {9462, "Width Fine"}, "pulseWidthFine"},
};

inline constexpr tEnumEntry arbVoltFineValues[] = {
    {eState::off, {9463, "Voltage"}, "volt"},
    {eState::on, {9464, "Voltage Fine"}, "voltVern"},
};

inline constexpr tEnumEntry arbPointFineValues[] = {
    {eState::off, {9465, "Point #"}, "point"},
    {eState::on, {9466, "Point # (Fine)"}, "pointVern"},
};

inline constexpr tEnumEntry amFreqFineValues[] = {
    {eState::off, {9467, "AM Freq"}, "amFreq"},
    {eState::on, {9468, "AM Freq (Fine)"}, "amFreqFine"},
};

inline constexpr tEnumEntry fmFreqFineValues[] = {
    {eState::off, {9469, "FM Freq"}, "fmFreq"},
    {eState::on, {9470, "FM Freq (Fine)"}, "fmFreqFine"},
};

inline constexpr tEnumEntry fmDevFineValues[] = {
    {eState::off, {9471, "FM Dev"}, "fmDev"},
    {eState::on, {9472, "FM Dev (Fine)"}, "fmDevFine"},
};

inline constexpr tEnumEntry fskHopFreqFineValues[] = {
    {eState::off, {9473, "Hop Freq"}, "hopFreq"},
    {eState::on, {9474, "Hop Freq (Fine)"}, "hopFreqFine"},
};

inline constexpr tEnumEntry fskRateFineValues[] = {
    {eState::off, {9475, "FSK Rate"}, "fskRate"},
    {eState::on, {9476, "FSK Rate (Fine)"}, "fskRateFine"},
};
// clang-format on

}  // namespace orvista
