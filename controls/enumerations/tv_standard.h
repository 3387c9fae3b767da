/*
 * Lists the video standards and the line or field choices of a TV trigger. Both tables arrange
 * their rows for the menu, and Values finds the table from the enumeration's type, so callers need
 * not know the array names.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTvStandard { ntsc, pal, secam, generic, palM, p480at60, p567at50, p720at50, p720at60, p1080at24,
    p1080at25, p1080at30, p1080at50, p1080at60, i1080at50, i1080at60 };
// PAL-M is shown beside PAL although its value, 4, comes after generic. In the names with numbers,
// p means progressive and i interlaced, followed by the rate: 1080i/50 is i1080at50. The last word
// of these rows starts with the letter, "I1080_50", where the short name starts with a digit,
// "1080i50".
inline constexpr tEnumEntry tvStandardValues[] = {
    {eTvStandard::ntsc, "NTSC", "ntsc"},
    {eTvStandard::pal, "PAL", "pal"},
    {eTvStandard::palM, "PAL-M", "pal-m"},
    {eTvStandard::secam, "SECAM", "secam"},
    {eTvStandard::generic, "Generic", "generic"},
    {eTvStandard::p480at60, "480p/60", "480p60", "P480_60"},
    {eTvStandard::p567at50, "567p/50", "567p50", "P567_50"},
    {eTvStandard::p720at50, "720p/50", "720p50", "P720_50"},
    {eTvStandard::p720at60, "720p/60", "720p60", "P720_60"},
    {eTvStandard::p1080at24, "1080p/24", "1080p24", "P1080_24"},
    {eTvStandard::p1080at25, "1080p/25", "1080p25", "P1080_25"},
    {eTvStandard::p1080at30, "1080p/30", "1080p30", "P1080_30"},
    {eTvStandard::p1080at50, "1080p/50", "1080p50", "P1080_50"},
    {eTvStandard::p1080at60, "1080p/60", "1080p60", "P1080_60"},
    {eTvStandard::i1080at50, "1080i/50", "1080i50", "I1080_50"},
    {eTvStandard::i1080at60, "1080i/60", "1080i60", "I1080_60"},
};
constexpr tEnumTable Values(eTvStandard) {
    return tvStandardValues;
}

enum class eTvMode { field1, field2, allFields, vertical, allLines, lineField1, lineField2, lineAlternate,
    lineVertical, line };
// The row for line stands before its field variants, though line is the last enumerator with the
// value 9. The lineVertical row reads "Count:Vrt" on the screen and "lineVrt" as a short name, so
// a search for one spelling misses the other.
inline constexpr tEnumEntry tvModeValues[] = {
    {eTvMode::field1, "Field1", "field1"},
    {eTvMode::field2, "Field2", "field2"},
    {eTvMode::allFields, "All Fields", "allFields"},
    {eTvMode::vertical, "Vertical", "vertical"},
    {eTvMode::allLines, "All Lines", "allLines"},
    {eTvMode::line, "Line", "line"},
    {eTvMode::lineField1, "Line:Fld1", "lineField1"},
    {eTvMode::lineField2, "Line:Fld2", "lineField2"},
    {eTvMode::lineAlternate, "Line:Alt", "lineAlt", "LINEALT"},
    {eTvMode::lineVertical, "Count:Vrt", "lineVrt", "LINEVRT"},
};
constexpr tEnumTable Values(eTvMode) {
    return tvModeValues;
}
// clang-format on

}  // namespace orvista
