// What the cursors read: a panel at the right, their positions over the grid while their menu is shown, and small tags
// where phases and ratios begin and end.

#include <algorithm>
#include <array>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/marker/results.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;

// Shows the cursors' results in up to three forms at once. The panel lists differences, tracked
// levels or bit patterns, depending on markerMode; over the grid there are either the positions,
// while a cursor menu is open, or value boxes near the cursor lines; and tags mark the ends of a
// phase or ratio range. showsCursors is the condition they share. The texts of values go through
// ValueText, and the signs for levels out of range come from Beyond and BeyondOfDifference, so
// panel and boxes agree.
constexpr tMenuText title{"Cursors"}, hexWord{"Hex"}, binaryWord{"Binary"};
const std::string deltaSign = "\033fs2\033fd";

// A control without a valid position gives dashes instead of a number. The default of 0 digits
// equals allDigits.
std::string ValueText(const cF64Ctrl& control, int width, int font, int digits = 0) {
    return IsPosition(control.Get()) ? FormatCtrlValueToWidth(control, width, font, digits) : "- - -";
}

// --- The panel

constexpr int allDigits = 0;

// A label and, below it, the value.
class cBlocks {
public:
    explicit cBlocks(const Rect& panel) : mPanel(panel) {}

    // `beyond` stands before a value that was cut off there: "<" or ">".
    void Add(const std::string& label, const cF64Ctrl& value, int digits, eChanId source = eChanId::none,
             const std::string& beyond = {}) {
        // Each block takes 38 rows: the label in the upper 16, the value in rows 18 to 34. The
        // third block begins 2 + 2 * 38 = 78 rows below the panel's top.
        constexpr int height = 38;
        const int top = mPanel.top + 2 + mCount * height, bottom = top + 16;
        // Counts the block as well, so this has to follow the computation of `top`. The first
        // block gets no line above it.
        if (mCount++ > 0) GuiDvr().DrawHLine(mPanel.left, mPanel.right, top - 1, ink::darkEdge, kDrawingPlane);
        int x = DrawText(label, ink::text, 0, mPanel.left, bottom, plainFont, kDrawingPlane);
        if (source != eChanId::none) {
            x = DrawText("(", ink::text, 0, x, bottom, plainFont, kDrawingPlane);
            x = DrawText(SourceSymbol(source), GetChanLabelStyle(source), 0, x, bottom, plainFont, kDrawingPlane);
            x = DrawText(")", ink::text, 0, x, bottom, plainFont, kDrawingPlane);
        }
        DrawText(":", ink::text, 0, x, bottom, plainFont, kDrawingPlane);
        // The sign in front takes its width from the value, which is then formatted to what
        // remains.
        const int width = mPanel.Width() - GetTextWidth(fixedFont, beyond);
        DrawRight(beyond + ValueText(value, width, fixedFont, digits), {mPanel.left, mPanel.right, top + 34, top + 18},
                  ink::text, fixedFont);
    }

private:
    Rect mPanel;
    int mCount = 0;
};

// 1/X is a frequency only where X is a time. In XY mode it isn't, and on a spectrum X is already a
// frequency.
bool HasFrequency() {
    const bool onSpectrum = marker1Src == eChanId::f1 && funcOp[0] == eFiltType::fft;
    return timeMode != eTimeMode::xy && markerXUnits == eMarkerXUnits::seconds && !onSpectrum;
}

void DrawManual(cBlocks& blocks) {
    blocks.Add(deltaSign + "X", InChosenUnit(deltaX), allDigits);
    if (HasFrequency()) blocks.Add("1/" + deltaSign + "X", markerFreq, 5);
    if (!marker1Src.IsEmpty()) blocks.Add(deltaSign + "Y", InChosenUnit(deltaY), 6, marker1Src);
}

// Where the signal lies outside of what was captured.
std::string Beyond(int marker) {
    // The signs carry their trailing space, and BeyondOfDifference compares them with it, so both
    // functions have to change together.
    const eMeasStatus status = MarkerAnalyzerResults().Of(marker).status;
    if (status == eMeasStatus::greater || status == eMeasStatus::aboveScreen) return "> ";
    return status == eMeasStatus::less || status == eMeasStatus::belowScreen ? "< " : "";
}

// Of the second level less the first. Two bounds may leave it open.
std::string BeyondOfDifference() {
    // The first level is subtracted, so its bound turns round: with Y1 "> " and Y2 exact the
    // difference is "< ". It stays "< " if Y2 is "< " as well, but with "> " on both the
    // difference could go either way and gives "? ".
    const std::string first = Beyond(0), second = Beyond(1);
    if (first.empty()) return second;
    const std::string turned = first == "> " ? "< " : "> ";
    return second.empty() || second == turned ? turned : "? ";
}

void DrawTracking(cBlocks& blocks) {
    blocks.Add(deltaSign + "X", InChosenUnit(deltaX), allDigits);
    // Without a first source there are no levels. A missing second source leaves out just Y2; the
    // difference is still shown.
    if (marker1Src.IsEmpty()) return;
    blocks.Add("Y1", InChosenUnit(marker1Y), 6, marker1Src, Beyond(0));
    if (!marker2Src.IsEmpty()) blocks.Add("Y2", InChosenUnit(marker2Y), 6, marker2Src, Beyond(1));
    blocks.Add(deltaSign + "Y", InChosenUnit(deltaY), 6, eChanId::none, BeyondOfDifference());
}

// --- Levels of patterns: those of the analog channels, then of the digital ones

constexpr int patternLine = 18;

// The order of the tests matters: an absent channel has no level at all, and one that is changing
// mustn't be read as 0 or 1.
std::string LevelSign(const tMarkerResult& result, eChanId bit) {
    if (!result.present.IsMember(bit)) return "X";
    if (result.changing.IsMember(bit)) return SymbolText("`");  // either edge
    return result.high.IsMember(bit) ? "1" : "0";
}

// Of four levels; unknown as soon as one of them changes.
std::string HexDigit(const tMarkerResult& result, const std::vector<eChanId>& bits) {
    // The first bit weighs most: levels 1, 0, 1, 1 give 11, thus "B". "X" appears only if none of
    // the bits is present; a single one is enough for a digit. More than four bits would reach
    // past the table of digits.
    int value = 0;
    bool isPresent = false;
    for (const eChanId bit : bits) {
        if (result.changing.IsMember(bit)) return "?";
        isPresent |= result.present.IsMember(bit);
        value = 2 * value + result.high.IsMember(bit);
    }
    return isPresent ? std::string(1, "0123456789ABCDEF"[value]) : "X";
}

// From the right; binary digits in the colours of their channels.
void DrawPattern(const tMarkerResult& result, const std::vector<eChanId>& bits, Rect line) {
    const std::size_t together = markerMode == eMarkerMode::patternHex ? 4 : 1;
    for (std::size_t end = bits.size(); end > 0;) {
        const std::size_t begin = (end - 1) / together * together;
        const std::vector<eChanId> group(bits.begin() + begin, bits.begin() + end);
        const std::string digit = together == 1 ? LevelSign(result, group.front()) : HexDigit(result, group);
        DrawRight(digit, line, together == 1 ? GetChanLabelStyle(group.front()) : ink::text, fixedFont);
        // `line` is a copy, so narrowing it from the right moves the next digit without touching
        // the caller's rectangle.
        line.right -= GetTextWidth(fixedFont, digit);
        end = begin;
    }
}

// The digital channels, or those of the chosen bus, highest first.
std::vector<eChanId> DigitalBits() {
    const bool isBus = kDigitalBuses.IsMember(marker1DigSrc);
    std::vector<eChanId> bits;
    // Inserting at the front turns the set's order round.
    for (const eChanId bit : isBus ? BitsOfBus(marker1DigSrc) : DigitalBitsOfModel()) bits.insert(bits.begin(), bit);
    return bits;
}

struct tPatternLine {
    std::string label;
    std::vector<eChanId> bits;
};
// Binary digits of sixteen channels need two lines.
std::vector<tPatternLine> PatternLines() {
    // Needs at least one bit, as it looks at the first and the last.
    const auto span = [](const std::vector<eChanId>& bits) {
        return "[" + SourceSymbol(bits.front()) + "-" + SourceSymbol(bits.back()) + "]:";
    };
    // Unlike the digital bits these run from channel 1 upwards, so with four channels channel 1 is
    // the highest bit of the hex digit.
    std::vector<eChanId> analog;
    for (int n = 0; n < PlatformProfile().analogChannels; ++n) analog.push_back(eChanId::ch1 + n);
    std::vector<tPatternLine> lines{{span(analog), analog}};
    const std::vector<eChanId> digital = DigitalBits();
    const std::size_t most = markerMode == eMarkerMode::patternHex ? 16 : 8;
    // Sixteen channels make one line in hex and two of eight in binary. A bus without bits adds no
    // line, so `span` never sees an empty list here.
    for (std::size_t at = 0; at < digital.size(); at += most) {
        const std::vector<eChanId> bits(digital.begin() + at, digital.begin() + std::min(at + most, digital.size()));
        const bool isBus = kDigitalBuses.IsMember(marker1DigSrc);
        lines.push_back({isBus ? "[" + SourceSymbol(marker1DigSrc) + "]:" : span(bits), bits});
    }
    return lines;
}

void DrawPatterns(const Rect& panel) {
    const std::vector<tPatternLine> lines = PatternLines();
    int top = panel.top + 2;
    // Hands out the next line and moves `top` on, so the order of the calls is the order on the
    // screen.
    const auto next = [&] {
        const Rect line{panel.left, panel.right, top + patternLine - 3, top};
        top += patternLine;
        return line;
    };
    for (const int marker : {0, 1}) {
        const bool isHex = markerMode == eMarkerMode::patternHex;
        DrawCentred((marker == 0 ? "X1 (" : "X2 (") + MenuText(isHex ? hexWord : binaryWord) + ")", next(), ink::dim);
        const tMarkerResult result = MarkerAnalyzerResults().Of(marker);
        for (const auto& [label, bits] : lines) {
            const Rect line = next();
            DrawLeft(label, line, ink::text);
            DrawPattern(result, bits, line);
        }
        if (marker == 0) GuiDvr().DrawHLine(panel.left, panel.right, top, ink::darkEdge, kDrawingPlane);
        top += 3;
    }
}

void DrawPanel(View& view) {
    // This calls the shared DrawPanel, which takes a rectangle and a title and returns the space
    // inside the frame; the arguments tell it from this function.
    const Rect inner = DrawPanel(view.area, MenuText(title));
    cBlocks blocks(inner);
    switch (markerMode) {
        case eMarkerMode::trackWaveform:
            return DrawTracking(blocks);
        case eMarkerMode::patternBinary:
        case eMarkerMode::patternHex:
            return DrawPatterns(inner);
        // Stands for manual mode; showsCursors keeps the view away while the mode is off.
        default:
            return DrawManual(blocks);
    }
}

const cRule showsCursors = All(Is(measMode, eMeasMode::cursor), IsNot(markerMode, eMarkerMode::off));
const std::vector<Parent> cursorSettings{
    &markerMode,  &marker1Src,   &marker2Src,  &marker1X,    &marker2X,           &marker1Y,
    &marker2Y,    &deltaX,       &deltaY,      &markerFreq,  &markerXUnits,       &markerYUnits,
    &marker1XAlt, &marker2XAlt,  &marker1YAlt, &marker2YAlt, &markerDeltaXAlt,    &markerDeltaYAlt,
    &gratType,    &markerSelect, &timeMode,    &funcOp,      &transparentReadout, &marker1DigSrc};
View panelView{.area = layout::measurementPanel, .rule = &showsCursors, .draw = DrawPanel, .reads = cursorSettings};

// Of values over the grid: also where the lines are.
const std::vector<Parent> valueSettings = [] {
    // Copies cursorSettings during static initialization, so that list has to be defined earlier
    // in the same file.
    std::vector<Parent> settings = cursorSettings;
    settings.insert(settings.end(), {&mainDelay, &mainRange, &timeRef, &zoomMode, &dlydDelay, &dlydRange, &zOrder});
    return settings;
}();

// --- Positions, while the cursors' menu is shown

constexpr int positionsWidth = 330, rowHeight = 18;

// Holds a reference to the control and is meant to live just for the call that draws it.
struct tPosition {
    const char* name;
    const cF64Ctrl& value;
    eMarkerSelect one, both;
};

void DrawPosition(const tPosition& position, const Rect& field) {
    // A cursor is highlighted when it is selected alone or together with its partner.
    const bool isSelected = markerSelect == position.one || markerSelect == position.both;
    const std::string name = position.name + std::string(": ");
    const int width = field.Width() - GetTextWidth(plainFont, name);
    DrawLeft(name + ValueText(position.value, width, plainFont), field, isSelected ? colour::marker[0] : ink::text);
}

void DrawPositions(View& view) {
    constexpr int frameStyle = 1;
    const Rect& area = view.area;
    DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                  frameStyle);
    const bool hasY = markerMode == eMarkerMode::manual;
    // In manual mode X takes six tenths of the width, 198 of 330 columns, and Y the rest. In the
    // other modes PlacePositions makes the whole box 198 wide, so the X column keeps its size.
    const int middle = hasY ? area.left + area.Width() * 6 / 10 : area.right;
    // These carry just the columns; `line` fills in the rows.
    const Rect left{area.left + 5, middle - 4, 0, 0}, right{middle + 5, area.right - 4, 0, 0};
    const auto line = [&](const Rect& column, int number) {
        const int top = area.top + 2 + number * rowHeight;
        return Rect{column.left, column.right, top + rowHeight - 2, top};
    };
    DrawPosition({"X1", InChosenUnit(marker1X), eMarkerSelect::x1, eMarkerSelect::x1x2}, line(left, 0));
    DrawPosition({"X2", InChosenUnit(marker2X), eMarkerSelect::x2, eMarkerSelect::x1x2}, line(left, 1));
    if (!hasY) return;
    GuiDvr().DrawVLine(middle, area.bottom - 3, area.top + 3, ink::lightEdge, kDrawingPlane);
    DrawPosition({"Y1", InChosenUnit(marker1Y), eMarkerSelect::y1, eMarkerSelect::y1y2}, line(right, 0));
    DrawPosition({"Y2", InChosenUnit(marker2Y), eMarkerSelect::y2, eMarkerSelect::y1y2}, line(right, 1));
}

Rect PlacePositions(const View&) {
    const int width = markerMode == eMarkerMode::manual ? positionsWidth : positionsWidth * 6 / 10;
    constexpr int height = 2 * rowHeight + 4;
    return PlaceAtLowerEnd(eFloor::cursors, kGraticule.right - width + 1, kGraticule.right, height);
}

const cRule showsPositions = All(&showsCursors, IsOneOf(menu, {eMenuId::cursors, eMenuId::cursorUnits}));
View positionsView{.place = PlacePositions,
                   .layer = eLayer::table,
                   .floor = eFloor::cursors,
                   .rule = &showsPositions,
                   .draw = DrawPositions,
                   .reads = valueSettings};

// --- Values at the lower edge of the grid, each below its lines, while another menu is shown or none

struct tValueBox {
    // The control is held by pointer, not by reference, because sorting has to assign boxes to
    // each other.
    std::string label;
    const cF64Ctrl* value;
    int digits;
    int column;  // that it belongs to
    eChanId source = eChanId::none;
    std::string beyond{};
    int left = 0;
};
constexpr int boxWidth = 145, boxGap = 4;

// They make way for each other, and stay within the grid.
void Arrange(std::vector<tValueBox>& boxes) {
    constexpr int step = boxWidth + boxGap;
    // Boxes with the same column keep the order in which they were added, so the X difference
    // stays left of its inverse.
    std::ranges::stable_sort(boxes, {}, &tValueBox::column);
    int left = kGraticule.left + 1;
    // First pass, from the left: each box is centred on its column unless the one before needs the
    // room. Two boxes for column 400, clear of the edges, start at 400 - 72 = 328 and at 328 + 149
    // = 477.
    for (tValueBox& box : boxes) left = (box.left = std::max(left, box.column - boxWidth / 2)) + step;
    left = kGraticule.right - boxWidth;
    // Second pass, from the right: what was pushed past the right edge moves back and takes its
    // neighbours along. Four boxes, the most that ValueBoxes makes, need 4 * 145 + 3 * 4 = 592
    // columns.
    for (auto box = boxes.rbegin(); box != boxes.rend(); ++box) left = (box->left = std::min(left, box->left)) - step;
}

std::vector<tValueBox> ValueBoxes() {
    const eWindow window = zoomMode ? eWindow::zoom : eWindow::main;
    const eChanId source = marker1Src.IsEmpty() ? eChanId::ch1 : marker1Src.Get();
    // Positions outside the window are held at its edges, and an invalid one counts as the left
    // edge, so there is a column for every box.
    const auto column = [&](double x) {
        return IsPosition(x) ? std::clamp(ColumnOf(x, window, source), kGraticule.left, kGraticule.right)
                             : kGraticule.left;
    };
    const int first = column(marker1X), second = column(marker2X), middle = (first + second) / 2;
    // The Y difference belongs to no column, so it goes to the side away from the middle of the
    // cursors, where it least disturbs the other boxes.
    const int farEnd = middle > (kGraticule.left + kGraticule.right) / 2 ? kGraticule.left : kGraticule.right;
    std::vector<tValueBox> boxes{{deltaSign + "X", &InChosenUnit(deltaX), allDigits, middle}};
    const bool isManual = markerMode == eMarkerMode::manual;
    if (isManual && HasFrequency()) boxes.push_back({"1/" + deltaSign + "X", &markerFreq, 5, middle});
    if (!marker1Src.IsEmpty()) {
        if (!isManual) boxes.push_back({"Y1", &InChosenUnit(marker1Y), 6, first, marker1Src, Beyond(0)});
        if (!isManual && !marker2Src.IsEmpty())
            boxes.push_back({"Y2", &InChosenUnit(marker2Y), 6, second, marker2Src, Beyond(1)});
        boxes.push_back(
            {deltaSign + "Y", &InChosenUnit(deltaY), 6, farEnd, marker1Src, isManual ? "" : BeyondOfDifference()});
    }
    Arrange(boxes);
    return boxes;
}

void DrawValueBox(const tValueBox& box, const Rect& area) {
    constexpr int frameStyle = 1, margin = 4;
    if (!transparentReadout)
        DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                      frameStyle);
    // All parts are collected before anything is drawn: the fixed ones determine the width left
    // for the value, and the total determines where the centred text starts.
    std::vector<std::pair<std::string, std::uint8_t>> parts{{box.label, ink::text}};
    if (box.source != eChanId::none) {
        parts.emplace_back("(", ink::text);
        parts.emplace_back(SourceSymbol(box.source), GetChanLabelStyle(box.source));
        parts.emplace_back(")", ink::text);
    }
    // A bound takes the place of the equals sign, as in "Y1(1) > 2 V".
    parts.emplace_back(box.beyond.empty() ? " = " : " " + box.beyond, ink::text);
    int room = area.Width() - 2 * margin;
    for (const auto& [text, ink] : parts) room -= GetTextWidth(plainFont, text);
    parts.emplace_back(ValueText(*box.value, room, plainFont, box.digits), ink::text);
    room -= GetTextWidth(plainFont, parts.back().first);

    const std::uint8_t behind = BehindText();
    // Half of the unused width goes in front. If the text is too wide it starts at the margin and
    // not left of it.
    int x = area.left + margin + std::max(room, 0) / 2;
    for (const auto& [text, ink] : parts) x = DrawText(text, ink, behind, x, area.bottom - 3, plainFont, kDrawingPlane);
}

void DrawValueBoxes(View& view) {
    for (const tValueBox& box : ValueBoxes())
        DrawValueBox(box, {box.left, box.left + boxWidth - 1, view.area.bottom, view.area.top});
}

Rect PlaceValueBoxes(const View&) {
    return PlaceAtLowerEnd(eFloor::cursors, kGraticule.left + 1, kGraticule.right - 1, rowHeight + 1);
}

// Excluding showsPositions keeps the two views on the cursors' floor from appearing together. In
// the pattern modes neither values nor Y positions apply, so just the panel tells the levels.
const cRule showsValues =
    All(&showsCursors, IsOneOf(markerMode, {eMarkerMode::manual, eMarkerMode::trackWaveform}), Not(&showsPositions));
View valuesView{.place = PlaceValueBoxes,
                .layer = eLayer::table,
                .floor = eFloor::cursors,
                .rule = &showsValues,
                .draw = DrawValueBoxes,
                .reads = valueSettings};

// --- Tags at the ends of a phase or ratio

constexpr int tagHeight = 17, tagMargin = 4;
// The order counts: `tag <= endX` tells X tags from Y tags, and each end directly follows its
// start, which PlaceTag finds as tag - 1. The last entry is the number of tags.
enum eTag { startX, endX, startY, endY, tags };

std::string TagText(int tag) {
    const bool isPhase = tag <= endX && markerXUnits == eMarkerXUnits::phase;
    const bool isStart = tag == startX || tag == startY;
    return isPhase ? (isStart ? "0\260" : "360\260") : (isStart ? "0%" : "100%");
}
Rect TagAt(int left, int top, int tag) {
    return {left, left + GetTextWidth(plainFont, TagText(tag)) + 2 * tagMargin - 1, top + tagHeight - 1, top};
}

// At its column below the grid's upper edge, or at its row before the right edge, between what else is read there.
Rect FreeTagPlace(int tag) {
    const Rect area = AreaOf(eWindow::main);
    const int width = TagAt(0, 0, tag).Width();
    if (tag <= endX) {
        const int column = ColumnOf(tag == startX ? markerXRatioStart : markerXRatioEnd, eWindow::main);
        // Centred on the column, but held between the grid's left and right edges.
        return TagAt(std::clamp(column - width / 2, area.left, area.right - width + 1), area.top + 16, tag);
    }
    const eChanId source = marker1Src.IsEmpty() ? eChanId::ch1 : marker1Src.Get();
    const int row = RowOfLevel(source, tag == startY ? markerYRatioStart : markerYRatioEnd, eWindow::main);
    constexpr int rangeHeight = 18;  // of a spectrum
    const int left = area.right - width + 1, highest = area.top + timeMarksHeight + rangeHeight;
    // `end` is the first row that is no longer free, hence the + 1 on the grid's bottom, which
    // still belongs to it.
    const int end = std::min(area.bottom + 1, TopOfFloors(eFloor::statistics, eFloor::texts, left, area.right));
    // The upper limit is applied last and wins where the room is too small for both. A tag for row
    // 200 starts at 200 - 8 = 192 if nothing restricts it.
    return TagAt(left, std::max(highest, std::min(row - tagHeight / 2, end - tagHeight)), tag);
}

// Where two tags would meet, the second one makes way.
Rect PlaceTag(const View& view) {
    const int tag = view.unit;
    Rect place = FreeTagPlace(tag);
    // Start tags keep their place, so the end tag can work out its partner's position afresh
    // instead of asking the other view.
    if (tag == startX || tag == startY) return place;
    const Rect first = FreeTagPlace(tag - 1);
    if (!IntersectRect(first, place)) return place;
    // An X tag moves below its partner with four rows between them, a Y tag to the left of it with
    // three columns between.
    return tag == endX ? TagAt(place.left, first.bottom + 5, tag)
                       : TagAt(first.left - 3 - place.Width(), place.top, tag);
}

void DrawTag(View& view) {
    FillRect(view.area, ink::face, kDrawingPlane);
    DrawTextInRect(TagText(view.unit), view.area, {}, ink::text, 0, plainFont, kDrawingPlane);
}

const cRule hasTagsX = All(&showsCursors, IsOneOf(markerXUnits, {eMarkerXUnits::phase, eMarkerXUnits::ratio}));
const cRule hasTagsY = All(&showsCursors, Is(markerYUnits, eMarkerYUnits::ratio));
// The tag's number travels in `unit`, from which PlaceTag and DrawTag read it. Scale and offset
// are watched for every channel, since marker1Src may name any of them.
View MakeTagView(int tag) {
    return {.place = PlaceTag,
            .layer = eLayer::grid,
            .floor = tag <= endX ? eFloor::none : eFloor::texts,
            .rule = tag <= endX ? &hasTagsX : &hasTagsY,
            .unit = tag,
            .draw = DrawTag,
            .reads = {&markerXRatioStart,
                      &markerXRatioEnd,
                      &markerYRatioStart,
                      &markerYRatioEnd,
                      &marker1Src,
                      {&chanScale, everyUnit},
                      {&chanOffset, everyUnit},
                      &mainDelay,
                      &mainRange,
                      &timeRef,
                      &zoomMode}};
}
// In the order of eTag. The list below refers to this array through a span and doesn't own the
// views.
View tagViews[tags] = {MakeTagView(startX), MakeTagView(endX), MakeTagView(startY), MakeTagView(endY)};

const cViewList tagList{std::span<View>(tagViews)};
const cViewList views{&panelView, &positionsView, &valuesView};

}  // namespace
}  // namespace orvista
