/*
 * Choice lists for the generator's selectors: each row ties an enumerator to a label and to a
 * second string. Code that knows just the enum type gets its list through Values, whose unnamed
 * argument serves to pick the overload. The eState lists have no such overload, because several
 * share the one type and have to be asked for by name.
 */
#pragma once

#include "controls/enumerations/state.h"

namespace orvista {

// clang-format off
enum class eFgenHorzParam { frequency, frequencyFine, period, periodFine };
// One list chooses both quantity and step size, so a fine variant is an entry of its own right
// after its coarse one.
inline constexpr tEnumEntry fgenHorzParamValues[] = {
    {eFgenHorzParam::frequency, "Frequency", "frequency"},
    {eFgenHorzParam::frequencyFine, "Frequency Fine", "frequencyVern"},
    {eFgenHorzParam::period, "Period", "period"},
    {eFgenHorzParam::periodFine, "Period Fine", "periodVern"},
};
constexpr tEnumTable Values(eFgenHorzParam) {
    return fgenHorzParamValues;
}

// Amplitude has no fine partner here, unlike the high level.
enum class eFgenVoltParam { amplitude, highLevel, highLevelFine };
inline constexpr tEnumEntry fgenVoltParamValues[] = {
    {eFgenVoltParam::amplitude, "Amplitude", "amp"},
    {eFgenVoltParam::highLevel, "High-Level", "highLevel"},
    {eFgenVoltParam::highLevelFine, "High-Level Fine", "highLevelVern"},
};
constexpr tEnumTable Values(eFgenVoltParam) {
    return fgenVoltParamValues;
}

enum class eFgenOffsetParam { offset, lowLevel, lowLevelFine };
inline constexpr tEnumEntry fgenOffsetParamValues[] = {
    {eFgenOffsetParam::offset, "Offset", "offset"},
    {eFgenOffsetParam::lowLevel, "Low-Level", "lowLevel"},
    {eFgenOffsetParam::lowLevelFine, "Low-Level Fine", "lowLevelVern"},
};
constexpr tEnumTable Values(eFgenOffsetParam) {
    return fgenOffsetParamValues;
}

// In the eState lists off stands for the coarse step and on for the fine one, so both rows adjust
// the same quantity.
inline constexpr tEnumEntry pulseWidthFineValues[] = {
    {eState::off, "Width", "pulseWidth"},
    {eState::on, "Width Fine", "pulseWidthFine"},
};

inline constexpr tEnumEntry arbVoltFineValues[] = {
    {eState::off, "Voltage", "volt"},
    {eState::on, "Voltage Fine", "voltVern"},
};

inline constexpr tEnumEntry arbPointFineValues[] = {
    {eState::off, "Point #", "point"},
    {eState::on, "Point # (Fine)", "pointVern"},
};

inline constexpr tEnumEntry amFreqFineValues[] = {
    {eState::off, "AM Freq", "amFreq"},
    {eState::on, "AM Freq (Fine)", "amFreqFine"},
};

inline constexpr tEnumEntry fmFreqFineValues[] = {
    {eState::off, "FM Freq", "fmFreq"},
    {eState::on, "FM Freq (Fine)", "fmFreqFine"},
};

inline constexpr tEnumEntry fmDevFineValues[] = {
    {eState::off, "FM Dev", "fmDev"},
    {eState::on, "FM Dev (Fine)", "fmDevFine"},
};

// The first strings carry the unit of choice and the second ones differ per row, so neither should
// be swapped between off and on.
inline constexpr tEnumEntry fskHopFreqFineValues[] = {
    {eState::off, "Hop Freq", "hopFreq"},
    {eState::on, "Hop Freq (Fine)", "hopFreqFine"},
};

inline constexpr tEnumEntry fskRateFineValues[] = {
    {eState::off, "FSK Rate", "fskRate"},
    {eState::on, "FSK Rate (Fine)", "fskRateFine"},
};
// clang-format on

}  // namespace orvista
