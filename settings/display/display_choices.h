/*
 * Holds choices for the look of the screen, each as an enum, a constexpr table that pairs its
 * values with texts, and a Values overload that picks the table by the enum's type. The annotation
 * colours are a table without an overload: they belong to eColor, an enum of another header, so
 * annotationTextColor names that table itself.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/enumerations/color.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eGratType { full, millivolts, ire, logX, logBoth };
// All five types have a row, but gratType leaves logBoth out of its offered list, and AdjGratType
// narrows the others further.
inline constexpr tEnumEntry gratTypeValues[] = {
    {eGratType::full, "Full", "full"},
    {eGratType::millivolts, "mV", "mv"},
    {eGratType::ire, "IRE", "ire"},
    {eGratType::logX, "X log", "xLog"},
    {eGratType::logBoth, "Full log", "fullLog", "FLOG"},
};
constexpr tEnumTable Values(eGratType) {
    return gratTypeValues;
}

enum class eBacklightLevel { high, low };
inline constexpr tEnumEntry backlightLevelValues[] = {
    {eBacklightLevel::high, "High", "high"},
    {eBacklightLevel::low, "Low", "low"},
};
constexpr tEnumTable Values(eBacklightLevel) {
    return backlightLevelValues;
}

// Persistence counts as on for infinite and variable alike; the fade is enabled for variable
// alone.
enum class ePersistMode { off, infinite, variable };
inline constexpr tEnumEntry persistModeValues[] = {
    {ePersistMode::off, text::off, "off", "MINimum"},
    {ePersistMode::infinite, "Infinite", "infinite"},
    {ePersistMode::variable, "Variable", "variable"},
};
constexpr tEnumTable Values(ePersistMode) {
    return persistModeValues;
}

// Which serial buses' packets are listed.
enum class eListerDisp { off, serial1, serial2, serial3, serial4, all };
// The serial values must stay adjacent and in bus order, since the lister's code converts between
// them and a bus index by adding or subtracting serial1.
inline constexpr tEnumEntry listerDispValues[] = {
    {eListerDisp::off, text::off, "off"},
    {eListerDisp::serial1, "Serial 1", "serial1", "SBUS1"},
    {eListerDisp::serial2, "Serial 2", "serial2", "SBUS2"},
    {eListerDisp::serial3, "Serial 3", "serial3", "SBUS3"},
    {eListerDisp::serial4, "Serial 4", "serial4", "SBUS4"},
    {eListerDisp::all, "All", "all"},
};
constexpr tEnumTable Values(eListerDisp) {
    return listerDispValues;
}

enum class eAnnotationBgMode { solid, inverted, transparent };
inline constexpr tEnumEntry annotationBgModeValues[] = {
    {eAnnotationBgMode::solid, "Solid", "solid"},
    {eAnnotationBgMode::inverted, "Inverted", "inverted"},
    {eAnnotationBgMode::transparent, "Transparent", "transparent"},
};
constexpr tEnumTable Values(eAnnotationBgMode) {
    return annotationBgModeValues;
}

// The colours that an annotation can have.
inline constexpr tEnumEntry annotationColorValues[] = {
    {eColor::channel1, "Ch 1", "ch1"},
    {eColor::channel2, "Ch 2", "ch2"},
    {eColor::channel3, "Ch 3", "ch3"},
    {eColor::channel4, "Ch 4", "ch4"},
    {eColor::digital, "Digital", "digital"},
    {eColor::math, "Math", "math"},
    {eColor::reference, "Ref", "ref"},
    {eColor::marker, "Marker", "marker"},
    {eColor::text, "White", "white"},
    {eColor::warning, "Red", "red"},
};
// clang-format on

}  // namespace orvista
