// What a menu enters: a text, with the characters that the entry knob chooses from, or the digits of a pattern.

#include "ui/items/text_field.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/text_utilities.h"
#include "settings/lan/lan_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_table.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/state/pattern_fields.h"
#include "ui/state/text_entry.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int margin = 4, rowHeight = 18;
constexpr tBoxColours frame{ink::lightEdge, ink::darkEdge, colour::background, colour::none};

// What both the field and the grid of characters depend on. Objects of a file are built from the
// top down, so the list must stay above the two views that copy it.
const std::vector<Parent> texts{&menu,
                                &networkPrintCtrlSel,
                                &newLabel,
                                &newFile,
                                &screenSaverText,
                                &hostName,
                                &networkPrintDomain,
                                &networkPrintUsername,
                                &networkPrintMaskedPwd,
                                &networkPrintAddress,
                                &remoteLogFileName,
                                &outCharSelect,
                                &keyboardEditMode};

// What the knob stands at lies on its bright colour.
std::uint8_t InkOf(bool isChosen) {
    return isChosen ? colour::background : ink::text;
}

// --- The text

void DrawField(View& view) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry) return;
    // The entry edits the password itself, but what goes on the screen is its masked text.
    const bool isPassword = entry->text == &networkPrintPwd;
    const std::string label = MenuText(entry->label) + ": ",
                      text = ForScreen((isPassword ? networkPrintMaskedPwd : *entry->text).Get());
    // Wide enough for the longest text that the entry takes, so the box keeps its size while
    // characters are entered.
    const int letter = GetCharWidth('W', fixedFont), room = entry->Capacity() * letter + 2 * margin;
    const Rect& area = view.area;
    // The box ends at the right edge of the area. If its full width would cover the label, it
    // begins after the label instead and shows a part of the text.
    const int left = std::max(area.right - room + 1, area.left + GetTextWidth(plainFont, label)),
              bottom = area.bottom - 3;
    DrawRight(label, {area.left, left - 1, area.bottom, area.top}, ink::text);
    DrawFramedBox({left, area.right, area.bottom, area.top}, true, frame, kDrawingPlane, 1);
    // Of a longer text the part that ends with the cursor.
    const int letters = (area.right - left + 1 - 2 * margin) / letter;
    // With room for 10 letters and the cursor at 12, first is 3 and the letters 3 to 12 are shown.
    // Up to cursor 9 it stays 0. The upper bound keeps substr below from throwing when the cursor
    // is far behind the end of the text.
    const int first = std::clamp(outCharSelect - letters + 1, 0, static_cast<int>(text.size()));
    const std::string shown = text.substr(static_cast<std::size_t>(first), static_cast<std::size_t>(letters));
    DrawText(shown, ink::text, 0, left + margin, bottom, fixedFont, kDrawingPlane);
    // The cursor counts from the start of the whole text, so the part that was cut off is taken
    // from it.
    DrawTextCursor(shown, outCharSelect - first, left + margin, bottom);
}

// The annotation editor is left out even when it has a character entry of its own, so the field
// doesn't open there.
const cRule entersText =
    rules::When([] { return menu != eMenuId::annotationEditor && GetCharEntryContext(menu) != nullptr; },
                {&menu, &networkPrintCtrlSel});
View field{.area = layout::menuHint, .rule = &entersText, .draw = DrawField, .reads = texts};

// --- The characters

bool IsChoosing() {
    // It isn't enough that the menu enters a text: the knob must be at the softkey that turns
    // inCharSelect. At another softkey the grid gives way to the traces.
    return SoftkeyOfEntry(int(menuEntryIn.Get())).control == &inCharSelect && GetCharEntryContext(menu);
}
const cRule isChoosing = rules::When(IsChoosing, {&menu, &menuEntryIn});

std::string SignOf(char character) {
    constexpr const char* lineEnd = "\\n";
    // A line end has no picture of its own and is written as a backslash and an n. The cells are
    // nearly two letters wide, which leaves room for both.
    return character == '\r' ? lineEnd : std::string(1, character);
}

struct tGrid {
    int cell = 0, columns = 0, rows = 0;
};
tGrid GridOf(const tCharEntryContext& entry, int room) {
    const int cell = 2 * GetCharWidth('W', fixedFont) - 2, count = int(entry.characters.size());
    // At least one character goes in a line, however narrow the room is, which also keeps the
    // division below from dividing by zero.
    const int most = std::max((room - 2 * margin) / cell, 1), rows = (count + most - 1) / most;
    // Spreads the characters evenly instead of filling the lines. For 50 characters with room for
    // 20 there are 3 rows, and (50 + 2) / 3 = 17 columns: lines of 17, 17 and 16 instead of 20, 20
    // and 10.
    return {cell, (count + rows - 1) / rows, rows};
}

Rect PlaceGrid(const View&) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry) return {};
    const Rect& line = layout::messageLine;  // messages stand below
    const tGrid grid = GridOf(*entry, line.Width());
    // Centred over the message line, and just as wide as the columns need.
    const int width = grid.columns * grid.cell + 2 * margin, left = (line.left + line.right - width) / 2;
    return {left, left + width - 1, line.top - 1, line.top - grid.rows * rowHeight - 2 * margin};
}

void DrawGrid(View& view) {
    const tCharEntryContext* entry = GetCharEntryContext(menu);
    if (!entry) return;
    const Rect& area = view.area;
    DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane, 1);
    // From the same room as in PlaceGrid, or the cells wouldn't agree with the area that was made
    // for them.
    const tGrid grid = GridOf(*entry, layout::messageLine.Width());
    for (int n = 0; n < int(entry->characters.size()); ++n) {
        // Row by row: with 17 columns, character 20 lies in column 3 of row 1.
        const int left = area.left + margin + n % grid.columns * grid.cell;
        const int top = area.top + margin + n / grid.columns * rowHeight;
        const Rect cell{left, left + grid.cell - 1, top + rowHeight - 1, top};
        const bool isChosen = n == inCharSelect;
        // The fill comes before the character, which is then drawn on it in the background's
        // colour.
        if (isChosen) FillRect(cell, ink::entryKnob, kDrawingPlane);
        DrawTextInRect(SignOf(entry->characters[std::size_t(n)]), cell, {}, InkOf(isChosen), 0, fixedFont,
                       kDrawingPlane);
    }
}

std::vector<Parent> ReadsOfGrid() {
    // A copy, so that turning the knob concerns the grid and not the field.
    std::vector<Parent> reads = texts;
    reads.emplace_back(&inCharSelect);
    return reads;
}
View grid{.place = PlaceGrid, .layer = eLayer::popUp, .rule = &isChoosing, .draw = DrawGrid, .reads = ReadsOfGrid()};

// --- The pattern

// Digits in groups, from the right. Where they don't fit beside the title, they lie in several lines over the grid.
class cPatternLayout {
public:
    // The first group may be short, and mMissing counts the places that stay free in it. 10 digits
    // in fours leave 2 free and make 3 groups. When the digits divide evenly, the outer remainder
    // turns 4 into 0, so there is no empty group in front.
    explicit cPatternLayout(const tEditedPattern& pattern)
        : mGrouped(pattern.grouped),
          mMissing((mGrouped - int(pattern.digits.size()) % mGrouped) % mGrouped),
          mGroups((int(pattern.digits.size()) + mMissing) / mGrouped) {
        for (mPerLine = mGroups; !Fits(Lines() == 1 ? layout::menuHint : layout::messageLine);)
            mPerLine = (mGroups + Lines()) / (Lines() + 1);
    }

    // Rounded up: 9 groups with 5 in a line take 2 lines.
    int Lines() const { return (mGroups + mPerLine - 1) / mPerLine; }
    // A group is counted with the gap behind it, and the last one's gap is taken off again.
    int Width() const { return mPerLine * (mGrouped * Digit() + gap) - gap + 2 * margin; }
    Rect Cell(const Rect& area, int digit) const {
        // The free places count too. Of 10 digits in fours, digit 0 is at place 2 of group 0, and
        // digit 2 begins group 1.
        const int place = digit + mMissing, group = place / mGrouped;
        const int left =
            area.left + margin + place % mGrouped * Digit() + group % mPerLine * (mGrouped * Digit() + gap);
        // A single line takes the height of the menu's hint as it is; the margin belongs to the
        // box of several lines.
        const int top = area.top + (Lines() > 1 ? margin : 0) + group / mPerLine * rowHeight;
        return {left, left + Digit() - 1, top + rowHeight - 1, top};
    }

private:
    static constexpr int gap = 4;
    static int Digit() { return GetCharWidth('W', fixedFont); }
    bool Fits(const Rect& area) const { return Width() <= area.Width() || mPerLine == 1; }

    // The constructor computes mMissing from mGrouped, and mGroups from both. Members are
    // initialised in the order in which they are declared here, so that order has to stay.
    int mGrouped, mMissing, mGroups, mPerLine = 1;
};

Rect PlacePattern(const View&) {
    const auto pattern = EditedPattern();
    if (!pattern) return {};
    // Placing and drawing each work out the layout from the pattern, so both get the same lines as
    // long as they see the same digits.
    const cPatternLayout lay(*pattern);
    const Rect &hint = layout::menuHint, &line = layout::messageLine;
    // One line goes beside the title, ending at the right edge of the hint. More lines go in a
    // centred box above the message line, 18 pixels for each and 8 for the margins.
    if (lay.Lines() == 1) return {hint.right - lay.Width() + 1, hint.right, hint.bottom, hint.top};
    const int left = (line.left + line.right - lay.Width()) / 2;
    return {left, left + lay.Width() - 1, line.top - 1, line.top - lay.Lines() * rowHeight - 2 * margin};
}

void DrawPattern(View& view) {
    const auto pattern = EditedPattern();
    if (!pattern) return;
    const cPatternLayout lay(*pattern);
    DrawFramedBox(view.area, true, {ink::lightEdge, ink::darkEdge, colour::background, colour::transparent},
                  kDrawingPlane, 1);
    for (int digit = 0; digit < int(pattern->digits.size()); ++digit) {
        const Rect cell = lay.Cell(view.area, digit);
        const bool isChosen = digit == pattern->chosen;
        if (isChosen) FillRect(cell, ink::entryKnob, kDrawingPlane);
        // Digit by digit, as the chosen one has another colour and the groups have gaps between
        // them.
        DrawText(pattern->digits.substr(std::size_t(digit), 1), InkOf(isChosen), 0, cell.left, cell.bottom - 2,
                 fixedFont, kDrawingPlane);
    }
}

const cRule entersPattern = rules::When([] { return EditedPattern().has_value(); }, {&menu});
View pattern{.place = PlacePattern,
             .layer = eLayer::popUp,
             .rule = &entersPattern,
             .draw = DrawPattern,
             .reads = PatternValues()};
const cViewList views{&field, &grid, &pattern};

}  // namespace

// The grid of characters isn't among them, as it lies over the traces and leaves the place beside
// the title alone.
const cRule hasEntryField = rules::Any(&entersText, &entersPattern, &showsActivity);

void UpdateEntryField() {
    // The pattern's rule names just the menu it depends on, so a change of softkeys within one
    // menu has to be told through this call.
    SmUpdateView(pattern);
}

void DrawTextCursor(const std::string& text, int cursor, int left, int bottom) {
    // A cursor before the text counts as 0, one behind it as the place after the last character.
    const auto place = std::min(std::size_t(std::max(cursor, 0)), text.size());
    const int x = left + GetTextWidth(fixedFont, text.substr(0, place)), top = bottom - GetFontHeight(fixedFont) + 1;
    // The bar is 2 pixels wide, the second one at the character's left edge. At the edge of the
    // screen it is cut to what is there.
    if (keyboardEditMode == eKbEditMode::insert)
        return FillRect({std::max(x - 1, 0), x, bottom, top}, ink::entryKnob, kDrawingPlane);
    // The block covers the character that was drawn before, so that is drawn once more on top in
    // the background's colour. Behind the end of the text a space takes its place.
    const std::string character(1, place < text.size() ? text[place] : ' ');
    FillRect({x, x + GetCharWidth('W', fixedFont) - 1, bottom, top}, ink::entryKnob, kDrawingPlane);
    DrawText(character, InkOf(true), 0, x, bottom, fixedFont, kDrawingPlane);
}

}  // namespace orvista
