// How the lines of an SPI or I2S bus work together, as it is set up: in the menus that set it up.

#include <string>
#include <string_view>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int half = 11, rowHeight = 24, margin = 6, nameWidth = 52;  // half: of a clock's period
// Eleven periods fit across the picture: eight SPI bits from half 3 to 19, or an I2S half word
// from 2 to 18, with some idle line on both sides.
constexpr int halves = 22, rows = 3;

Rect Place(const View&) {
    // 52 + 242 + 12 + 1 = 307 pixels. Both edges of the rectangle belong to it, so the last 1
    // makes the right margin, counted from X(halves), as wide as the left one.
    constexpr int width = nameWidth + halves * half + 2 * margin + 1, right = layout::messageLine.right;
    return PlaceAtLowerEnd(eFloor::settings, right - width + 1, right, rows * rowHeight + 2 * margin,
                           layout::messageLine.top - 1);
}
// X, Y and through them the drawing helpers work from it, so Draw has to set it before it calls
// them.
Rect area;  // while it is drawn

// A place counts halves of a period: X(0) lies 58 pixels from the left edge, X(22) 300.
int X(int place) {
    return area.left + margin + nameWidth + place * half;
}
// The screen counts downwards, so a high level has the smaller y: 4 below the top of its row,
// against 19 for a low one.
int Y(int row, bool isHigh) {
    return area.top + margin + row * rowHeight + (isHigh ? 4 : rowHeight - 5);
}

void DrawName(const char* name, int row) {
    DrawLeft(name, {area.left + margin, X(0) - 4, Y(row, false) + 2, Y(row, true) - 2}, ink::text);
}

// "0110": a level for each half of a period.
void DrawLine(int row, std::string_view levels) {
    for (int place = 0; place < int(levels.size()); ++place) {
        const bool isHigh = levels[std::size_t(place)] == '1';
        // The first place has nothing before it and counts as unchanged, so no edge is drawn at
        // the start. "0110" gets its edges at X(1) and X(3).
        const bool wasHigh = place > 0 ? levels[std::size_t(place) - 1] == '1' : isHigh;
        GuiDvr().DrawHLine(X(place), X(place + 1), Y(row, isHigh), ink::value, kDrawingPlane);
        if (isHigh != wasHigh) GuiDvr().DrawVLine(X(place), Y(row, false), Y(row, true), ink::value, kDrawingPlane);
    }
}

// A word: its bits from the highest one on, each two halves long.
void DrawWord(int row, int place, int bits, const char* first, const char* last) {
    const int top = Y(row, true), bottom = Y(row, false);
    for (int bit = 0; bit < bits; ++bit) {
        // One pixel is left free on either side, so that neighbouring bits stay apart.
        const int left = X(place + 2 * bit) + 1, right = X(place + 2 * bit + 2) - 1;
        // The level lines end 2 pixels before the sides, and the sides 2 before the levels, which
        // leaves the corners of the cell open.
        GuiDvr().DrawHLine(left + 2, right - 2, top, ink::value, kDrawingPlane);
        GuiDvr().DrawHLine(left + 2, right - 2, bottom, ink::value, kDrawingPlane);
        for (const int x : {left, right}) GuiDvr().DrawVLine(x, bottom - 2, top + 2, ink::value, kDrawingPlane);
        // The bits between the first and the last stay empty. With a single bit, first wins.
        const char* text = bit == 0 ? first : bit == bits - 1 ? last : "";
        DrawCentred(text, {left, right, bottom - 1, top + 1}, ink::text);
    }
}

// The edge at which the bits are taken.
void MarkEdge(int row, int place, bool isRising) {
    // A triangle of four lines, 1, 3, 5 and 7 pixels wide, that begins at the middle of the edge.
    // For a rising edge the wider lines go downwards, so its tip points up; for a falling one they
    // go upwards.
    for (int step = 0; step < 4; ++step) {
        const int y = (Y(row, true) + Y(row, false)) / 2 + (isRising ? step : -step);
        GuiDvr().DrawHLine(X(place) - step, X(place) + step, y, ink::entryKnob, kDrawingPlane);
    }
}

std::string Inverted(std::string levels) {
    for (char& level : levels) level = level == '1' ? '0' : '1';
    return levels;
}

void DrawSpi() {
    constexpr int frames = 4, bits = 8, start = 3;
    // The setting holds two choices in one number: the rest by 4 is the frame type, and values
    // from 4 on take the rising edge. So 5 is frame type 1 with the rising edge.
    const auto frame = SpiFrameType(int(spiCfgSel.Get()) % frames);
    const bool isRising = int(spiCfgSel.Get()) >= frames;
    std::string clock(halves, '0'), selected(halves, '1');
    // Pulses at the halves 3, 5 and so on to 17, so a bit's edge is where its pulse begins.
    for (int bit = 0; bit < bits; ++bit) clock[std::size_t(start + 2 * bit)] = '1';
    // Low from half 1 up to and including 18: a period before the first edge at X(3), and a period
    // after the last one at X(17).
    for (int place = start - 2; place < start + 2 * bits; ++place) selected[std::size_t(place)] = '0';
    DrawName("CLK", 0);
    // Inverted, the clock rests high and falls at the very places where it rose, so the marks
    // below need no other places.
    DrawLine(0, isRising ? clock : Inverted(clock));
    for (int bit = 0; bit < bits; ++bit) MarkEdge(0, start + 2 * bit, isRising);
    DrawName("DATA", 1);
    // The word begins half a period before the first edge, which puts the edges in the middle of
    // the bits: bit 0 goes from X(2) to X(4), its edge is at X(3).
    DrawWord(1, start - 1, bits, "7", "0");
    if (frame == SpiFrameType::timeout) {
        DrawName("Idle", 2);
        // There is no select line with a timeout. The pauses are marked instead, from X(0) to X(2)
        // and from X(19) to the end.
        for (const int end : {start - 1, start + 2 * bits})
            GuiDvr().DrawHLine(end == start - 1 ? X(0) : X(end), end == start - 1 ? X(end) : X(halves), Y(2, false),
                               ink::entryKnob, kDrawingPlane);
        return;
    }
    DrawName(frame == SpiFrameType::notChipSelect ? "~CS" : "CS", 2);
    DrawLine(2, frame == SpiFrameType::notChipSelect ? selected : Inverted(selected));
}

void DrawI2s() {
    constexpr int alignments = 3, bits = 4, change = 2, next = change + 16;
    const int picture = int(i2sCfgId.Get());
    // The number holds three choices: the rest by 3 is the alignment, odd groups of three have the
    // right channel low, and values below 6 take the rising edge. So 4 is alignment 1, right low,
    // rising; 7 is alignment 1, left low, falling.
    const auto alignment = eI2sDataAlignment(picture % alignments);
    const bool rightIsLow = picture / alignments % 2 != 0, isRising = picture < 2 * alignments;
    std::string clock, word(halves, '0');
    for (int place = 0; place < halves; ++place) {
        // For a rising edge the odd halves are high, for a falling one the even halves. Either way
        // the edge that counts lies at an odd place.
        clock += place % 2 == int(isRising) ? '1' : '0';
        if (place < change || place >= next) word[std::size_t(place)] = '1';
    }
    DrawName("SCLK", 0);
    DrawLine(0, clock);
    DrawName("WS", 1);
    DrawLine(1, word);
    // The name stands in the low part, from X(2) to X(18).
    DrawCentred(rightIsLow ? "Right" : "Left", {X(change), X(next), Y(1, false) - 1, Y(1, true) - 1}, ink::text);
    // I2S begins a period after the change; the others at it, or so that the word ends with the next one.
    const int first = alignment == eI2sDataAlignment::standard ? change + 2
                      : alignment == eI2sDataAlignment::left   ? change
                                                               : next - 2 * bits;
    // Bits begin at even places and are taken half a period later. For the standard alignment
    // first is 4, so the marks stand at 5, 7, 9 and 11.
    for (int bit = 0; bit < bits; ++bit) MarkEdge(0, first + 2 * bit + 1, isRising);
    DrawName("SDATA", 2);
    DrawWord(2, first, bits, "M", "L");
}

// Whatever isn't one of the two I2S menus counts as SPI. That holds because isShown lets the
// picture appear in the six menus of the two buses alone, so a new I2S menu has to be added here
// as well as there.
bool IsSpi() {
    return menu != eMenuId::i2sSignals && menu != menus::i2sBus;
}
void Draw(View& view) {
    area = view.area;
    DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane, 1);
    IsSpi() ? DrawSpi() : DrawI2s();
}

const cRule isShown = rules::IsOneOf(
    menu, {eMenuId::spiSignals, menus::spiClock, menus::spiSelect, menus::spiBus, eMenuId::i2sSignals, menus::i2sBus});
// The two settings decide what is drawn, and menu decides which of the two pictures it is.
View picture{.place = Place,
             .layer = eLayer::popUp,
             .floor = eFloor::settings,
             .rule = &isShown,
             .draw = Draw,
             .reads = {&spiCfgSel, &i2sCfgId, &menu}};
const cViewList views{&picture};

}  // namespace
}  // namespace orvista
