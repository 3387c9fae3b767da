/*
 * Lists the values that the cursor settings can take and pairs each with its texts. Every
 * enumeration has a table of entries and an overload of Values that returns it, chosen by the type
 * of the unnamed argument alone. Since an entry names its enumerator, the order of a table need
 * not follow the enumeration.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eMarkerMode { off, manual, trackWaveform, patternBinary, patternHex, measurement };
// Measurement is the last enumerator but the fourth entry, so a position in this table must not be
// used as the mode's number.
inline constexpr tEnumEntry markerModeValues[] = {
    {eMarkerMode::off, text::off, "off"},
    {eMarkerMode::manual, "Manual", "manual"},
    {eMarkerMode::trackWaveform, "Track Wfm", "trackWfm"},
    {eMarkerMode::measurement, "Measure", "meas"},
    {eMarkerMode::patternBinary, "Pattern Binary", "patBin"},
    {eMarkerMode::patternHex, "Pattern Hex", "patHex"},
};
constexpr tEnumTable Values(eMarkerMode) {
    return markerModeValues;
}

// Which cursor the knob moves.
enum class eMarkerSelect { x1, x2, x1x2, y1, y2, y1y2 };
// The first text is empty in every entry; only the second tells them apart.
inline constexpr tEnumEntry markerSelectValues[] = {
    {eMarkerSelect::x1, text::empty, "x1"},
    {eMarkerSelect::x2, text::empty, "x2"},
    {eMarkerSelect::x1x2, text::empty, "x1x2"},
    {eMarkerSelect::y1, text::empty, "y1"},
    {eMarkerSelect::y2, text::empty, "y2"},
    {eMarkerSelect::y1y2, text::empty, "y1y2"},
};
constexpr tEnumTable Values(eMarkerSelect) {
    return markerSelectValues;
}

enum class eMarkerXUnits { seconds, phase, ratio, hertz };
// Hertz stands second here, though its enumerator is the last.
inline constexpr tEnumEntry markerXUnitsValues[] = {
    {eMarkerXUnits::seconds, "Seconds", "seconds"},
    {eMarkerXUnits::hertz, "Hz", "hz"},
    {eMarkerXUnits::phase, "Phase", "phase"},
    {eMarkerXUnits::ratio, "Ratio", "ratio"},
};
constexpr tEnumTable Values(eMarkerXUnits) {
    return markerXUnitsValues;
}

enum class eMarkerYUnits { base, ratio };
inline constexpr tEnumEntry markerYUnitsValues[] = {
    {eMarkerYUnits::base, "Base", "base"},
    {eMarkerYUnits::ratio, "Ratio", "ratio"},
};
constexpr tEnumTable Values(eMarkerYUnits) {
    return markerYUnitsValues;
}
// clang-format on

}  // namespace orvista
