/*
 * Shows a list of choices in a box above a softkey and tells which of its lines lies at a point.
 * OpenChoicePopup stores what is wanted and gives the view to the view manager. Rows gathers the
 * lines anew for each use, Lay works out the box and the part of the list that fits, and
 * ForShownRows walks that part for drawing and for finding a line alike, so both see the same
 * places. The stored list and the scroll position are shared under the screen lock, which must
 * allow nesting, since functions here take it again while they hold it.
 */
#include "ui/softkeys/choice_popup.h"

#include <algorithm>
#include <numeric>

#include "controls/menu_texts/common.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "ui/items/text_field.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/softkeys/softkey_row.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr int font = 0, titleFont = 2, symbolFont = 3;
constexpr int frameStyle = 2;
constexpr int tailHeight = 9;
constexpr int rowGap = 4;
constexpr int markWidth = 19, boxWidth = 20, sideMargin = 8;
constexpr int arrowHeight = 12;  // of the signs above and below a list that scrolls
// In the order left, right, bottom, top. It bounds the width of a list and the height at which it
// starts to scroll.
constexpr Rect room{2, 797, 440, 22};

// The list that is open, under the lock of all drawing.
tChoicePopup popup;
// The scroll position of the last drawing. FirstShown starts from it, so the list moves no further
// than the current choice demands.
std::size_t firstShown = 0;

std::vector<tListLine> Choices(const ctrl::cEnumBaseCtrl& control) {
    std::vector<tListLine> rows;
    for (const ctrl::tChoice& choice : control.Choices()) {
        const int value = choice.entry->value;
        // An entry that is no value is a line if it has the separator's number, otherwise a
        // heading.
        const auto kind = choice.entry->IsValue()              ? tListLine::value
                          : value == tEnumEntry::separatorLine ? tListLine::separator
                                                               : tListLine::heading;
        // The current choice stays even if it can't be chosen now, and so do headings and
        // separators.
        if (popup.onlyPossible && kind == tListLine::value && !choice.allowed && !choice.current) continue;
        const std::string name = kind == tListLine::value && popup.text ? popup.text(value) : "";
        rows.push_back(
            {kind, name.empty() ? MenuText(choice.entry->text) : name, value, choice.allowed, choice.current});
    }
    return rows;
}

std::vector<tListLine> Rows() {
    // Null for a setting that is no enumeration; such a list depends on `lines`, which goes first
    // in any case.
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(popup.control);
    std::vector<tListLine> rows = popup.lines ? popup.lines() : choice ? Choices(*choice) : std::vector<tListLine>();
    // The result is never empty. FirstShown needs that, as it takes the size less one, which would
    // wrap round for an empty list.
    if (rows.empty()) rows.push_back({.text = MenuText(text::none), .allowed = false});
    return rows;
}

int Height(const tListLine& row) {
    constexpr int headingHeight = 23;
    if (row.kind == tListLine::separator) return 1;
    return row.kind == tListLine::heading ? headingHeight : GetFontHeight(font) + 3;
}

// The box doesn't include the tail below it. The rows shown run from `first` up to but not
// including `end`.
struct tListLayout {
    Rect box;
    std::size_t first = 0, end = 0;  // of the rows that are shown
    bool scrolls = false;
};

int TitleHeight() {
    return GetFontHeight(titleFont) + 5;
}

int DetailWidth(const tListLine& row) {
    return row.detail.empty() ? 0 : GetTextWidth(font, row.detail) + 2 * sideMargin;
}

// At least as wide as a softkey and at most as wide as the room. Texts that don't fit are
// shortened when they are drawn.
int BoxWidth(const std::vector<tListLine>& rows) {
    int text = GetTextWidth(titleFont, popup.title()) + 2 * sideMargin;
    for (const tListLine& row : rows) {
        const int width = GetTextWidth(font, row.text) + DetailWidth(row) + markWidth +
                          (popup.isChecked ? boxWidth : 0) + 2 * sideMargin;
        text = std::max(text, width);
    }
    return std::clamp(text, layout::Softkey(0).Width(), room.Width());
}

// How many rows from `first` on fit.
std::size_t EndOfShown(const std::vector<tListLine>& rows, std::size_t first, int height) {
    std::size_t end = first;
    for (int used = 0; end < rows.size(); ++end) {
        // A gap is counted after every row, also after the last, and the limit is one gap higher
        // to make up for it: two rows of 20 need 20 + 4 + 20 = 44, are counted as 48 and fit a
        // height of 44.
        used += Height(rows[end]) + rowGap;
        if (used > height + rowGap) break;
    }
    // At least one row counts as shown, however low the room. The search in FirstShown ends
    // because of that, at the latest when it reaches the current row.
    return std::max(end, first + 1);
}

// The current choice stays in view, with the heading above it.
std::size_t FirstShown(const std::vector<tListLine>& rows, int height) {
    const auto found = std::find_if(rows.begin(), rows.end(), [](const tListLine& row) { return row.current; });
    // Without a current choice the first row takes its part, and the list goes back to its start.
    const std::size_t current = found == rows.end() ? 0 : static_cast<std::size_t>(found - rows.begin());
    // The list may have become shorter since it was last drawn.
    std::size_t first = std::min(firstShown, rows.size() - 1);
    // Upwards it moves to the current row, or to a heading right above it. The first loop then
    // moves down until the current row is in view, and the second goes back as long as the end of
    // the list still fits, so that no room stays empty below the last row.
    if (current < first) first = current > 0 && rows[current - 1].kind == tListLine::heading ? current - 1 : current;
    while (EndOfShown(rows, first, height) <= current) ++first;
    while (first > 0 && EndOfShown(rows, first - 1, height) == rows.size()) --first;
    return first;
}

// What the menu tells beside its title, or what is being entered there, stays legible.
int Foot(int right) {
    const bool coversEntry = right >= layout::menuHint.left && EvaluateAvailRule(&hasEntryField);
    const Rect summary = MenuSummaryPlace();
    const bool coversSummary = !summary.empty() && right >= summary.left;
    // The tail hangs below the box and is taken off here. With nothing to cover, the box ends at
    // 440 - 9 = 431.
    return (coversEntry || coversSummary ? layout::menuHint.top - 1 : room.bottom) - tailHeight;
}

tListLayout Lay(const std::vector<tListLine>& rows) {
    const Rect softkey = layout::Softkey(popup.position);
    const int width = BoxWidth(rows);
    // Lists of the softkeys further right are aligned with the softkey's right edge and grow to
    // the left. The others start at its left edge and are pushed back if they would leave the
    // room.
    const bool growsLeft = popup.position > 3;
    const int left = growsLeft ? softkey.right - width + 1 : std::min(softkey.left, room.right - width + 1);
    const int bottom = Foot(left + width - 1);
    // Starts one gap below zero, as there is one gap fewer than rows: three rows of 20 give -4 + 3
    // * 24 = 68.
    const int full = std::accumulate(rows.begin(), rows.end(), -rowGap,
                                     [](int sum, const tListLine& row) { return sum + Height(row) + rowGap; });
    const int mostRows = bottom - room.top + 1 - TitleHeight() - 8;
    tListLayout list;
    list.scrolls = full > mostRows;
    // A list that scrolls gives up a strip at its top and one at its bottom for the arrows,
    // whether or not there is more in that direction.
    const int listHeight = list.scrolls ? mostRows - 2 * arrowHeight : full;
    list.first = list.scrolls ? FirstShown(rows, listHeight) : 0;
    list.end = EndOfShown(rows, list.first, listHeight);
    // A scrolling list takes the full height, so the box keeps its size while the rows move.
    const int height = list.scrolls ? bottom - room.top + 1 : TitleHeight() + full + 8;
    list.box = {left, left + width - 1, bottom, bottom - height + 1};
    return list;
}

// Where it would cover a part of the menu's title, that disappears as a whole.
bool HidesTitle(const Rect& box) {
    const Rect title = MenuTitlePlace();
    return box.left <= title.right && box.bottom >= title.top;
}

Rect Place(const View&) {
    const Rect box = Lay(Rows()).box;
    const Rect area{box.left, box.right, box.bottom + tailHeight, box.top};
    // DrawPopup also paints over the menu's title in this case, so the view's place has to span
    // its columns too.
    if (!HidesTitle(box)) return area;
    const Rect title = MenuTitlePlace();
    return {std::min(area.left, title.left), std::max(area.right, title.right), area.bottom, area.top};
}

// Points at the softkey.
void DrawTail(const Rect& box) {
    const Rect softkey = layout::Softkey(popup.position);
    const int centre = (softkey.left + softkey.right) / 2;
    cGuiDvr& gui = GuiDvr();
    // Starts on the box's own bottom row and breaks its frame open there, which is why the tail is
    // drawn after the frame. The width goes from 19 pixels to 1, and the last row is the bottom
    // that Place reckons with.
    for (int row = 0; row <= tailHeight; ++row) {
        const int half = tailHeight - row, y = box.bottom + row;
        gui.DrawHLine(centre - half, centre + half, y, ink::face, kDrawingPlane);
        gui.DrawPixel(centre - half, y, ink::lightEdge, kDrawingPlane);
        gui.DrawPixel(centre + half, y, ink::darkEdge, kDrawingPlane);
    }
}

bool IsListOfSignals() {
    const auto* choice = dynamic_cast<const ctrl::cEnumBaseCtrl*>(popup.control);
    // Compares the address of the table, not its contents: a setting counts as a list of signals
    // if it uses the very table of eChanId. TextColour relies on this before it takes a row's
    // number for a channel.
    return choice && choice->Table().data() == Values(eChanId{}).data();
}

std::uint8_t TextColour(const tListLine& row) {
    // A line that can't be chosen is dim even if its signal has a colour.
    if (!row.allowed) return ink::dim;
    if (!IsListOfSignals()) return ink::text;
    const std::uint8_t colour = GetChanLabelStyle(eChanId{row.number});
    return colour == colour::none ? ink::text : colour;
}

void DrawRow(const tListLine& row, const Rect& line) {
    if (row.kind == tListLine::separator) return GuiDvr().FillRect(line, ink::lightEdge, kDrawingPlane);
    if (row.kind == tListLine::heading) {
        const Rect band{line.left, line.right, line.bottom - 2, line.top + 2};
        FillRect(band, ink::titleBand, kDrawingPlane);
        DrawTextInRect(row.text, band, {}, ink::text, 0, titleFont, kDrawingPlane);
        return;
    }
    if (row.current) {
        DrawFramedBox(line, true, {ink::lightEdge, ink::darkEdge, ink::chosen, ink::face}, kDrawingPlane, 1);
        DrawText(popup.isChecked ? "M" : "3", ink::value, 0, line.left + 3, line.bottom - 3, symbolFont, kDrawingPlane);
    }
    int x = line.left + markWidth;
    if (popup.isChecked) {
        // A row may have no state at all. It then gets no box, but its text is still moved to the
        // right, to stay in line with the others.
        if (const auto checked = popup.isChecked(row.number)) DrawCheckBox(x, line.bottom - 1, *checked, row.allowed);
        x += boxWidth;
    }
    std::string text = row.text;
    // The detail keeps its full width, and the row's text is shortened to what remains.
    FitTextToWidth(text, font, line.right - x - 1 - DetailWidth(row));
    DrawText(text, TextColour(row), 0, x, line.bottom - 2, font, kDrawingPlane);
    if (!row.detail.empty())
        DrawText(row.detail, ink::dim, 0, line.right - sideMargin / 2 - GetTextWidth(font, row.detail), line.bottom - 2,
                 font, kDrawingPlane);
}

template <class Use>
void ForShownRows(const std::vector<tListLine>& rows, const tListLayout& list, Use use) {
    // The rows start below the title, and in a scrolling list below the strip of the upper arrow
    // too.
    int y = list.box.top + TitleHeight() + 2 + (list.scrolls ? arrowHeight : 0);
    for (std::size_t row = list.first; row < list.end; ++row) {
        const int height = Height(rows[row]);
        use(rows[row], Rect{list.box.left + 4, list.box.right - 4, y + height - 1, y});
        y += height + rowGap;
    }
}

// The sign is drawn in any case, but pale if there is nothing more in its direction.
void DrawArrow(const char* sign, bool isMore, const Rect& box, int y) {
    const int x = (box.left + box.right - GetTextWidth(symbolFont, sign)) / 2;
    DrawText(sign, isMore ? ink::text : ink::lightEdge, 0, x, y, symbolFont, kDrawingPlane);
}

void DrawPopup(View&) {
    const std::vector<tListLine> rows = Rows();
    const tListLayout list = Lay(rows);
    const Rect& box = list.box;
    // Kept for the next layout, and for LineOfChoicePopup, which has to start from what is on the
    // screen.
    firstShown = list.first;
    // Comes before the box, which may overlap the title's place and would otherwise be painted
    // over.
    if (HidesTitle(box)) FillRect(MenuTitlePlace(), ink::behind, kDrawingPlane);
    DrawFramedBox(box, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::none}, kDrawingPlane, frameStyle);
    DrawTail(box);
    std::string title = popup.title();
    FitTextToWidth(title, titleFont, box.Width() - 2 * sideMargin);
    const Rect titleLine{box.left, box.right, box.top + TitleHeight(), box.top + 3};
    DrawTextInRect(title, titleLine, {}, ink::text, 0, titleFont, kDrawingPlane);
    if (list.scrolls) {
        DrawArrow("J", list.first > 0, box, titleLine.bottom + arrowHeight - 1);
        DrawArrow("K", list.end < rows.size(), box, box.bottom - 3);
    }
    ForShownRows(rows, list, DrawRow);
}

View popupView{
    .place = Place, .layer = eLayer::popUp, .draw = DrawPopup, .manage = {.mode = eViewMode::popUp, .period = 5s}};
const cViewList views{&popupView};

}  // namespace

void OpenChoicePopup(const tChoicePopup& wanted) {
    const std::scoped_lock lock(ScreenMgrLock());
    if (!wanted.control) return;
    // A list that is already open for this control keeps its contents and its scroll position; the
    // rest of `wanted` is then ignored. Adding the view again below is what lets it stay longer.
    if (!IsChoicePopupOpen(wanted.control)) {
        popup = wanted;
        firstShown = 0;
        SmSetViewReads(popupView, {wanted.control});
    }
    AddManagedView(popupView);
}

void CloseChoicePopup() {
    RemoveManagedView(popupView);
}

void KeepChoicePopup(bool (*isThere)(const ctrl::cCtrl* control, int position)) {
    const std::scoped_lock lock(ScreenMgrLock());
    // The stored list outlives its view, so this is also asked when none is open, with the last
    // control, or with null if there has been none.
    if (!isThere(popup.control, popup.position)) CloseChoicePopup();
}

bool IsChoicePopupOpen(const ctrl::cCtrl* control) {
    const std::scoped_lock lock(ScreenMgrLock());
    // The stored control alone doesn't tell, as it isn't cleared on closing; the view has to be up
    // as well.
    return IsViewManaged(popupView) && (!control || control == popup.control);
}

std::optional<tListLine> LineOfChoicePopup(int x, int y) {
    const std::scoped_lock lock(ScreenMgrLock());
    if (!IsViewManaged(popupView)) return {};
    const std::vector<tListLine> rows = Rows();
    const tListLayout list = Lay(rows);
    const Rect& box = list.box;
    if (x < box.left || x > box.right || y < box.top || y > box.bottom) return {};
    // Stands for a point in the box that meets no row: an answer that can't be chosen, unlike the
    // empty one for a point outside.
    tListLine found{.allowed = false};  // its title
    ForShownRows(rows, list, [&](const tListLine& row, const Rect& place) {
        if (y >= place.top - rowGap / 2 && y < place.bottom + rowGap / 2) found = row;
    });
    return found;
}

}  // namespace orvista
