/*
 * Draws the pieces that readouts have in common: panels with a title bar, texts fitted to a line,
 * labels and the badges of sources. Texts for a line go through DrawFitted, which shortens them to
 * the room there is. DrawPanel returns the area left for the contents and DrawSourceBadge the next
 * free column, so a caller can go on from there. The width of a badge and its drawing both come
 * from SourceSymbol and have to be given the same suffix.
 */
#include "ui/readouts/readout_drawing.h"

#include <algorithm>

#include "analysis/decode/packets.h"
#include "controls/enumeration.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/run_control.h"
#include "ui/messages/message_catalogue.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"

namespace orvista {
namespace {

constexpr int badgeHeight = 16, badgeMargin = 3;

// The font escapes are part of the text, so the symbol can be joined with a suffix and measured
// and drawn as one string.
std::string InBadgeFont(int code) {
    return FontEscape(boldFont) + static_cast<char>(code) + "\033fd";
}

void DrawFitted(std::string& text, const Rect& line, Align across, std::uint8_t colour, int font,
                std::uint8_t behind = 0) {
    // This shortens the text in place, which is why DrawLeft, DrawRight and DrawCentred take their
    // text by value: the caller's string stays whole.
    FitTextToWidth(text, font, line.Width());
    DrawTextInRect(text, line, {.across = across}, colour, behind, font, kDrawingPlane);
}

}  // namespace

// The number is passed as text so that a caller can put a mark in its place, such as "-" when
// nothing is chosen.
std::string OutOf(const std::string& number, int count) {
    return number + " " + MenuText(outOf) + " " + std::to_string(count);
}

void DrawTitleBar(const std::string& title, const Rect& bar) {
    constexpr int cap = 156;
    FillRect(bar, ink::titleBand, kDrawingPlane);
    GuiDvr().DrawHLine(bar.left, bar.right, bar.top, ink::lightEdge, kDrawingPlane);
    GuiDvr().DrawHLine(bar.left, bar.right, bar.bottom, ink::lightEdge, kDrawingPlane);
    const int capWidth = GetCharWidth(cap, symbolFont);
    // Half of the spare height goes below the symbol: in a bar of 20 rows with a font 14 high, y
    // is 3 rows above the bottom.
    const int y = bar.bottom - (bar.Height() - GetFontHeight(boldFont)) / 2;
    DrawChar(cap, ink::text, 0, bar.left, y, symbolFont, kDrawingPlane);
    DrawChar(cap, ink::text, 0, bar.right - capWidth, y, symbolFont, kDrawingPlane);
    // The title gets only the room between the two caps, so a long one is shortened and doesn't
    // run over them.
    DrawCentred(title, {bar.left + capWidth, bar.right - capWidth, bar.bottom, bar.top}, ink::text, boldFont);
}

Rect DrawPanel(const Rect& rect, const std::string& title) {
    constexpr int frameStyle = 1, titleHeight = 20, margin = 6;
    DrawFramedBox(rect, false, {ink::lightEdge, ink::darkEdge, ink::face, ink::behind}, kDrawingPlane, frameStyle);
    DrawTitleBar(title, {rect.left + 3, rect.right - 2, rect.top + titleHeight + 1, rect.top + 2});
    // The contents begin two rows below the bottom of the title bar, which leaves one row free
    // between them.
    return {rect.left + margin, rect.right - margin, rect.bottom - 3, rect.top + titleHeight + 3};
}

// Transparent readouts have no filled box under them, so the text brings its own ground to stay
// readable over the grid. Otherwise the box is the ground already.
std::uint8_t BehindText() {
    return ctrl::transparentReadout ? colour::background : colour::none;
}

void DrawLeft(std::string text, const Rect& line, std::uint8_t colour, int font, std::uint8_t behind) {
    DrawFitted(text, line, Align::start, colour, font, behind);
}
void DrawRight(std::string text, const Rect& line, std::uint8_t colour, int font, std::uint8_t behind) {
    DrawFitted(text, line, Align::end, colour, font, behind);
}
void DrawCentred(std::string text, const Rect& line, std::uint8_t colour, int font) {
    DrawFitted(text, line, Align::centre, colour, font);
}

std::string SourceSymbol(eChanId source) {
    // The symbols of a kind follow one another in the font, so the index is simply added: the
    // analog channel with index 2 has 0xA1 + 2 = 0xA3, the digital one with index 5 has 0xBB + 5 =
    // 0xC0.
    constexpr int firstChannel = 0xA1, firstDigital = 0xBB, firstBus = 0xCC, firstSerial = 0xCE;
    if (source == eChanId::none) return "?";
    const int index = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return InBadgeFont(firstChannel + index);
        case eSourceKind::digitalBit:
            return InBadgeFont(firstDigital + index);
        case eSourceKind::digitalBus:
            return InBadgeFont(firstBus + index);
        case eSourceKind::serialBus:
            return InBadgeFont(firstSerial + index);
        case eSourceKind::reference:
            return "R" + std::to_string(index + 1);
        case eSourceKind::function:
            return index == 0 ? "M" : "g";
        // These sources aren't numbered but have letters of their own, which the second switch
        // finds. A source that it doesn't list gets "A".
        case eSourceKind::triggerInput:
            break;
    }
    switch (source) {
        case eChanId::ext:
            return "E";
        case eChanId::line:
            return "L";
        case eChanId::wgen:
            return "W";
        case eChanId::wgenMod:
            return "WM";
        default:
            return "A";
    }
}

// An empty text means that there is nothing to explain: the acquisition is running, or the bus is
// in the record. The decoded bus is looked up only when the acquisition has stopped.
std::string ReasonForNoPackets(int bus) {
    return ctrl::IsAcqRunning() || GetDecodedBus(bus)->isInRecord ? "" : GetLocalText(eMessage::busNotInRecord);
}

int SourceBadgeWidth(eChanId source, const std::string& suffix) {
    // A text 20 pixels wide gives 26 with its margins. One of 5 would give 11 and is raised to 13,
    // so that narrow symbols still get a proper box.
    return std::max(13, GetTextWidth(boldFont, SourceSymbol(source) + suffix) + 2 * badgeMargin);
}

void DrawLabel(const std::string& text, int row, const Rect& column, std::uint8_t colour, bool isEdited) {
    constexpr int height = 17, margin = 3;
    // The height is tested for the clamp below too: in a column lower than the label its upper
    // limit would be less than its lower one, which std::clamp doesn't allow.
    if (text.empty() || column.Height() < height) return;
    const int width = GetTextWidth(fixedFont, text) + 2 * margin;
    // The label is centred on its row but kept within the column: for row 2 in a column that
    // starts at 0, 2 - 8 = -6 becomes 0.
    const int top = std::clamp(row - height / 2, column.top, column.bottom - height + 1);
    const Rect box{column.left + 1, std::min(column.left + width, column.right), top + height - 1, top};
    // While it is edited, the label changes to a ground in the text colour with its letters in the
    // background colour.
    const std::uint8_t ground = isEdited ? colour::text : colour::background;
    DrawFramedBox(box, false, {colour, colour, ground, colour::transparent}, kDrawingPlane, 0);
    DrawText(text, isEdited ? colour::background : colour, 0, box.left + margin, box.bottom - 1, fixedFont,
             kDrawingPlane);
}

int DrawSourceBadge(eChanId source, int left, int bottom, bool isOn, const std::string& suffix) {
    // A source that is off keeps its badge at the same size, only with a dim edge and symbol, so
    // its neighbours don't move when it is switched.
    const std::uint8_t colour = isOn ? GetChanLabelStyle(source) : ink::behind;
    const Rect box{left, left + SourceBadgeWidth(source, suffix) - 1, bottom, bottom - badgeHeight + 1};
    const std::uint8_t edge = isOn ? colour : ink::dim;
    DrawFramedBox(box, false, {edge, edge, colour, ink::behind}, kDrawingPlane, 1);
    DrawTextInRect(SourceSymbol(source) + suffix, box, {}, isOn ? colour::background : ink::dim, 0, boldFont,
                   kDrawingPlane);
    // Right edges are inclusive, so this is the first column after the badge, where the next one
    // can begin.
    return box.right + 1;
}

}  // namespace orvista
