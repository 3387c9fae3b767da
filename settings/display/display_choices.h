#pragma once

#include "controls/enumeration.h"
#include "controls/enumerations/color.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eGratType { full, millivolts, ire, logX, logBoth };
inline constexpr tEnumEntry gratTypeValues[] = {
    {eGratType::full, {7810, "Full"}, "full"},
    {eGratType::millivolts, {7811, "mV"}, "mv"},
    {eGratType::ire, {7812, "IRE"}, "ire"},
    {eGratType::logX, {7813, "X log"}, "xLog"},
    {eGratType::logBoth, {7814, "Full log"}, "fullLog", "FLOG"},
};
constexpr tEnumTable Values(eGratType) {
    return gratTypeValues;
}

enum class eBacklightLevel { high, low };
inline constexpr tEnumEntry backlightLevelValues[] = {
    {eBacklightLevel::high, {7815, "High"}, "high"},
    {eBacklightLevel::low, {7816, "Low"}, "low"},
};
constexpr tEnumTable Values(eBacklightLevel) {
    return backlightLevelValues;
}

enum class ePersistMode { off, infinite, variable };
inline constexpr tEnumEntry persistModeValues[] = {
    {ePersistMode::off, text::off, "off", "MINimum"},
    {ePersistMode::infinite, {7817, "Infinite"}, "infinite"},
    {ePersistMode::variable, {7818, "Variable"}, "variable"},
};
constexpr tEnumTable Values(ePersistMode) {
    return persistModeValues;
}

/// Which serial buses' packets are listed.
enum class eListerDisp { off, serial1, serial2, serial3, serial4, all };
inline constexpr tEnumEntry listerDispValues[] = {
    {eListerDisp::off, text::off, "off"},
    {eListerDisp::serial1, {7819, "Serial 1"}, "serial1", "SBUS1"},
    {eListerDisp::serial2, {7820, "Serial 2"}, "serial2", "SBUS2"},
    {eListerDisp::serial3, {7821, "Serial 3"}, "serial3", "SBUS3"},
    {eListerDisp::serial4, {7822, "Serial 4"}, "serial4", "SBUS4"},
    {eListerDisp::all, {7823, "All"}, "all"},
};
constexpr tEnumTable Values(eListerDisp) {
    return listerDispValues;
}

enum class eAnnotationBgMode { solid, inverted, transparent };
inline constexpr tEnumEntry annotationBgModeValues[] = {
    {eAnnotationBgMode::solid, {7824, "Solid"}, "solid"},
    {eAnnotationBgMode::inverted, {7825, "Inverted"}, "inverted"},
    {eAnnotationBgMode::transparent, {7826, "Transparent"}, "transparent"},
};
constexpr tEnumTable Values(eAnnotationBgMode) {
    return annotationBgModeValues;
}

/// The colours that an annotation can have.
inline constexpr tEnumEntry annotationColorValues[] = {
    {eColor::channel1, {7827, "Ch 1"}, "ch1"},
    {eColor::channel2, {7828, "Ch 2"}, "ch2"},
    {eColor::channel3, {7829, "Ch 3"}, "ch3"},
    {eColor::channel4, {7830, "Ch 4"}, "ch4"},
    {eColor::digital, {7831, "Digital"}, "digital"},
    {eColor::math, {7832, "Math"}, "math"},
    {eColor::reference, {7833, "Ref"}, "ref"},
    {eColor::marker, {7834, "Marker"}, "marker"},
    {eColor::text, {7835, "White"}, "white"},
    {eColor::warning, {7836, "Red"}, "red"},
};
// clang-format on

}  // namespace orvista
