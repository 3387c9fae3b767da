/*
 * Puts measurements into words: titles from a slot's definition, values from a result, each made
 * to fit a width in pixels. Room is gained in steps, with names losing words and numbers losing
 * digits, and what is still too wide is cut at the end. Titles come in two ways, as plain text
 * from FormatMeasTitleText() and drawn in the sources' colours by DrawMeasTitle(). The two value
 * functions share the search for the digits and differ in whether they look at the result's
 * status.
 */
#include "ui/readouts/measurement_text.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/number_text.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_types.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/softkeys/short_names.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"

namespace orvista {
namespace {

using namespace ctrl;

// Below this no more digits are given up; a number that is still too wide is cut as text.
constexpr int fewestDigits = 3;

// Where there is little room, "Average - Full Screen" is "Avg - FS" and "Switching Loss power" is "Loss Power".
std::string NameFor(eMeasType type, int width) {
    const tEnumEntry* entry = FindMeasType(type);
    if (!entry) return "";
    const auto isTooWide = [&](const std::string& name) { return GetTextWidth(plainFont, name) > width; };
    std::string name = MenuText(entry->text);
    if (isTooWide(name)) name = MenuText(BriefText(entry->text));
    // The order counts. "Full Screen" has to come before "Full Scr", which would turn it into
    // "FSeen". If "Avg - FS" is still too wide, the later " - " makes it "Avg FS".
    constexpr std::pair<std::string_view, std::string_view> shorter[] = {
        {"Full Screen", "FS"},  {"Full Scr", "FS"},    {"N Cycles", "Cyc"},    {"Average", "Avg"},
        {"Amplitude", "Ampl"},  {"Frequency", "Freq"}, {"Num ", ""},           {" Dual", ""},
        {" - ", " "},           {" Power", ""},        {"Power Factor", "PF"}, {"Phase Angle", "Angle"},
        {" per Cycle", "/Cyc"}, {" time", ""},         {" Ratio", ""}};
    for (const auto& [words, few] : shorter) {
        if (!isTooWide(name)) break;
        // Replaces the first place where the words occur, and leaves the name alone if they don't.
        if (const std::size_t at = name.find(words); at != name.npos) name.replace(at, words.size(), few);
    }
    FitTextToWidth(name, plainFont, width);
    return name;
}

// Digital bits are named from 0, the others from 1: index 0 is "D0", but "B1", "S1" or "R1".
std::string PlainSourceName(eChanId source) {
    if (source == eChanId::none) return "";
    const int index = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return std::to_string(index + 1);
        case eSourceKind::digitalBit:
            return "D" + std::to_string(index);
        case eSourceKind::digitalBus:
            return "B" + std::to_string(index + 1);
        case eSourceKind::serialBus:
            return "S" + std::to_string(index + 1);
        case eSourceKind::reference:
            return "R" + std::to_string(index + 1);
        case eSourceKind::function:
            // The first two functions have names of their own, and the third, index 2, is "F3".
            return index == 0 ? "M" : index == 1 ? "g(t)" : "F" + std::to_string(index + 1);
        case eSourceKind::triggerInput:
            break;
    }
    return "E";
}

// Starts with the most digits and takes one away until the text fits: from 5 it tries 5, 4 and 3.
// If the caller allows fewer than three, there is one try and then the cut.
template <class Format>
std::string WithFittingDigits(int maximumWidth, int font, int most, Format format) {
    std::string text = format(most);
    for (int digits = most - 1; digits >= fewestDigits && GetTextWidth(font, text) > maximumWidth; --digits) {
        text = format(digits);
    }
    FitTextToWidth(text, font, maximumWidth);
    return text;
}

}  // namespace

// A delay from a rising edge on channel 1 to a falling one on channel 2 ends in "(1R-2F)". Other
// types have no edge letters. The type's word is taken as it stands in the table, without
// MenuText().
std::string FormatMeasTitleText(int slot) {
    const tMeasDefinition measurement = MeasurementOf(slot);
    const bool isDelay = measurement.type == eMeasType::delay;
    const auto edge = [&](int n) {
        return !isDelay ? "" : measurement.delayEdges[static_cast<std::size_t>(n)].rising ? "R" : "F";
    };
    const tEnumEntry* type = FindMeasType(measurement.type);
    std::string text = std::string(type ? type->text.text : "") + "(" + PlainSourceName(measurement.source1) + edge(0);
    // A dual type is written with its first source alone.
    if (measurement.source2 != eChanId::none && !IsDualType(measurement.type)) {
        text += "-" + PlainSourceName(measurement.source2) + edge(1);
    }
    return text + ")";
}

namespace {

// Ratios are read as they are: 0.844.
unsigned FormOf(const tMeasResult& result) {
    return result.unit == tUnit{eBaseUnits::constant} ? readoutNumber : readoutText;
}

}  // namespace

// The value needn't be the result's own: the result just lends its resolution, unit and form. Its
// status isn't looked at, so the caller must know that the number means something.
std::string FormatMeasValue(const tMeasResult& result, double value, int maximumWidth, int font) {
    constexpr int most = 5;
    return WithFittingDigits(maximumWidth, font, most, [&](int digits) {
        return FormatNumber(value, result.resolution, digits, FormOf(result), result.unit);
    });
}

std::string FormatMeasResultText(const tMeasResult& result, int maximumWidth, int font, int mostDigits) {
    const tEnumEntry* status = FindEntry(Values(result.status), int(result.status));
    std::string prefix = status ? MenuText(status->text) : std::string();
    // From incomplete on there is no number to show, and the status word stands alone, cut to the
    // width.
    if (result.status >= eMeasStatus::incomplete) {
        FitTextToWidth(prefix, font, maximumWidth);
        return prefix;
    }
    // The prefix is part of the text that is measured, so a status word in front costs the number
    // digits.
    return WithFittingDigits(maximumWidth, font, mostDigits, [&](int digits) {
        return prefix + FormatNumber(result.value, result.resolution, digits, FormOf(result), result.unit);
    });
}

void DrawMeasTitle(int slot, const Rect& line, std::uint8_t behind) {
    const tMeasDefinition measurement = MeasurementOf(slot);
    const bool isDelay = measurement.type == eMeasType::delay;
    const auto source = [&](eChanId id, int n) {
        const char* edge =
            measurement.delayEdges[static_cast<std::size_t>(n)].rising ? "\033fsW\033fd" : "\033fsX\033fd";
        return SourceSymbol(id) + (isDelay ? edge : "");
    };
    const bool two = measurement.source2 != eChanId::none;
    // The pieces are in drawing order, each with its own colour. Without a second source two of
    // them are empty and take no room, so the loops need no special case.
    const struct {
        std::string text;
        std::uint8_t colour;
    } pieces[] = {{"(", ink::text},
                  {source(measurement.source1, 0), GetChanLabelStyle(measurement.source1)},
                  {two ? "\033fs_\033fd" : "", ink::text},
                  {two ? source(measurement.source2, 1) : "", GetChanLabelStyle(measurement.source2)},
                  {"):", ink::text}};
    int width = 0;
    for (const auto& piece : pieces) width += GetTextWidth(plainFont, piece.text);
    const std::string name = NameFor(measurement.type, line.Width() - width);
    const int y = line.bottom;
    int x = DrawText(name, ink::text, behind, line.left, y, plainFont, kDrawingPlane);
    // Each piece starts where the one before ended, beginning behind the name.
    for (const auto& piece : pieces) x = DrawText(piece.text, piece.colour, behind, x, y, plainFont, kDrawingPlane);
}

}  // namespace orvista
