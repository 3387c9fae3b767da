// The user's text on the picture. While it is edited, it stands in a box of the largest size.

#include "ui/readouts/annotation.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/text_utilities.h"
#include "settings/display/display_controls.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/items/text_field.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int margin = 4, lineGap = 2;
// Width sets how many characters LinesOfAnnotation puts on a line, height how many lines MostLines
// allows, so a change here also moves line breaks and the last place for the cursor.
constexpr int boxWidth = 287, boxHeight = 167;

// The names of the signals have the left edge.
Rect Place(const View&) {
    const int left = kGraticule.left + 8 + (labels ? labelWidth : 0), top = kGraticule.top + 10;
    return {left, left + boxWidth - 1, top + boxHeight - 1, top};
}

int Pitch() {
    return GetFontHeight(fixedFont) + lineGap;
}
// Only whole lines count: with a pitch of 16, (167 - 8) / 16 gives 9.
std::size_t MostLines() {
    return std::size_t((boxHeight - 2 * margin) / Pitch());
}

bool EndsLine(char c) {
    return c == '\r' || c == '\n';
}

struct tColours {
    std::uint8_t text, box;
};
tColours Colours() {
    const auto chosen = static_cast<std::uint8_t>(annotationTextColor.Get());
    switch (annotationBgMode) {
        case eAnnotationBgMode::inverted:
            return {colour::background, chosen};
        case eAnnotationBgMode::transparent:
            return {chosen, colour::transparent};
        default:
            return {chosen, colour::background};
    }
}

bool IsEdited() {
    return menu == eMenuId::annotationEditor;
}

// Without what ends it.
std::string TextOf(const tAnnotationLine& line, const std::string& text) {
    std::string shown = text.substr(std::size_t(line.first), std::size_t(line.length));
    if (!shown.empty() && EndsLine(shown.back())) shown.pop_back();
    return shown;
}

int WidestOf(const std::vector<tAnnotationLine>& lines, const std::string& text) {
    int width = 0;
    for (const tAnnotationLine& line : lines) width = std::max(width, GetTextWidth(fixedFont, TextOf(line, text)));
    return width;
}

void DrawAnnotation(View& view) {
    const Rect& box = view.area;
    const bool isEdited = IsEdited();
    std::string text = ForScreen(annotationText.Get());
    if (text.empty() && !isEdited) return;
    // One blank for each code, so positions in the text don't shift against the cursor.
    std::ranges::replace_if(
        text, [](char c) { return c == '\033' || c == '\0'; }, ' ');  // no codes of the fonts
    std::vector<tAnnotationLine> lines = LinesOfAnnotation(text);
    // The empty last line is only the cursor's place; left in, it would make the box a line too
    // tall. A text that isn't empty has at least one line besides it.
    if (!isEdited && lines.back().length == 0) lines.pop_back();
    lines.resize(std::min(lines.size(), MostLines()));
    const auto [ink, ground] = Colours();
    if (isEdited) {
        DrawFramedBox(box, true, {ink::lightEdge, ink::lightEdge, colour::background, colour::transparent},
                      kDrawingPlane, 1);
    } else {  // as large as its text
        // Three lines at a pitch of 16 make 2 * 4 + 48 = 56 rows, so bottom is top + 55.
        const int bottom = box.top + 2 * margin + Pitch() * static_cast<int>(lines.size()) - 1;
        FillRect({box.left, box.left + WidestOf(lines, text) + 2 * margin - 1, bottom, box.top}, ground, kDrawingPlane);
    }
    int y = box.top + margin;
    for (const tAnnotationLine& line : lines) {
        y += Pitch();
        const int left = box.left + margin;
        DrawText(TextOf(line, text), isEdited ? ink::text : ink, 0, left, y - lineGap, fixedFont, kDrawingPlane);
        // A place at a line's break belongs to the next line: with lines {0, 5} and {5, 3}, place
        // 5 is 0 in the second. Place 8, behind the text, lies within no line's length, so the
        // last one takes it.
        const int cursor = outCharSelect - line.first;
        const bool isLast = &line == &lines.back();
        if (isEdited && cursor >= 0 && (cursor < line.length || isLast))
            DrawTextCursor(TextOf(line, text), cursor, left, y - lineGap);
    }
}

// The editor shows the text even while its display is off.
const cRule isShown = rules::Any(rules::Is(annotationDisp, eState::on), rules::Is(menu, eMenuId::annotationEditor));
View annotationView{.place = Place,
                    .layer = eLayer::grid,
                    .rule = &isShown,
                    .draw = DrawAnnotation,
                    .reads = {&annotationText, &annotationTextColor, &annotationBgMode, &outCharSelect,
                              &keyboardEditMode, &menu, &labels}};
const cViewList views{&annotationView};

}  // namespace

// Lines end where the user ended them, else behind the last blank that fits, else where they are full.
std::vector<tAnnotationLine> LinesOfAnnotation(const std::string& text) {
    const int longest = (boxWidth - 2 * margin) / GetCharWidth('W', fixedFont), size = static_cast<int>(text.size());
    std::vector<tAnnotationLine> lines;
    int at = 0;
    // The lines follow each other without a gap, ends and blanks included, so their lengths add up
    // to the text's size.
    while (at < size) {
        int end = at;
        while (end < size && end - at < longest && !EndsLine(text[std::size_t(end)])) ++end;
        // A line's end is taken in even behind a full line, whose length is then longest + 1.
        if (end < size && EndsLine(text[std::size_t(end)])) {
            ++end;
        } else if (end < size) {
            // npos becomes -1, and a blank before `at` belongs to an earlier line; either way the
            // line is cut where it is full. With longest 6, "one two" stops at 6, finds the blank
            // at 3 and gives "one ", then "two".
            const auto blank = static_cast<int>(std::string_view(text).substr(0, std::size_t(end)).rfind(' '));
            if (blank >= at) end = blank + 1;
        }
        lines.push_back({at, end - at});
        at = end;
    }
    // "ab" and a line end give {0, 3} and {3, 0}. A full last line also calls for a new one, and
    // so does an empty text, so the result is never empty.
    const bool endsOpen = !text.empty() && !EndsLine(text.back()) && lines.back().length < longest;
    if (!endsOpen) lines.push_back({size, 0});  // where the next character will stand
    return lines;
}

int LastPlaceInAnnotation(const std::string& text) {
    std::vector<tAnnotationLine> lines = LinesOfAnnotation(text);
    if (lines.size() <= MostLines()) return static_cast<int>(text.size());
    // The place before the first line that doesn't fit: if nine fit and the tenth starts at 200,
    // this is 199.
    return lines[MostLines()].first - 1;
}

}  // namespace orvista
