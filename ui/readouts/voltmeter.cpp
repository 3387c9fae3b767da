// The voltmeter: its value in large digits in place of the acquisition's panel, and with its menu a readout of its own
// over the grid, with the value on a scale and the frequency.

#include "ui/readouts/voltmeter.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <utility>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/voltmeter_reading.h"
#include "settings/channel/channel_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// The question mark in a title has a meaning: DrawValue looks for it and then takes the warning
// colour.
constexpr tMenuText panelTitle{"DVM"}, clipped{"Clipped"}, bandwidth{"BW Limit?"}, frequencyWord{"Frequency"};
constexpr double slowest = 20, fastest = 100e3;  // Hz, of signals whose RMS values are right

// The unit comes from the source that is set now, not from the reading, which carries no unit of
// its own here.
tUnit UnitOf(const tVoltmeterReading& reading) {
    return reading.mode == eDvmModes::frequency ? tUnit{eBaseUnits::hertz} : chanUnits[Number(dvmSrc)].Get();
}

bool IsRms(eDvmModes mode) {
    return mode == eDvmModes::acRms || mode == eDvmModes::dcRms;
}
// Without a measured frequency there is no warning. At 15 Hz an RMS mode warns and the plain DC
// mode doesn't; exactly 20 Hz still counts as right.
bool IsTooSlow(const tVoltmeterReading& reading) {
    return IsRms(reading.mode) && reading.hasFrequency && reading.frequency < slowest;
}
bool IsTooFast(const tVoltmeterReading& reading) {
    return IsRms(reading.mode) && reading.hasFrequency && reading.frequency > fastest;
}

// --- Large digits of seven bars

constexpr int barLength = 12, barWidth = 4;
// A digit is 19 columns wide, as its right bars start at 15 and are 4 wide, so this pitch leaves 4
// columns between two digits.
constexpr int digitHeight = 35, digitPitch = 23, signWidth = 12, pointWidth = 6;

// The place is relative to the digit's upper left corner, and y counts from 1. A bar that lies is
// barLength wide and barWidth high, an upright one the other way round.
struct tBar {
    int x, y;  // of its lowest row
    bool lies;
};
// In the order of the characters in a pattern: top, upper right, lower right, bottom, lower left,
// upper left, middle. DrawDigits also relies on the middle one being last, to put the minus sign
// at its height.
constexpr tBar bars[] = {{4, 4, true},   {15, 16, false}, {15, 31, false}, {4, 35, true},
                         {0, 31, false}, {0, 16, false},  {4, 20, true}};
// The index is the digit itself. The pattern for 1 lights the second and third bars, which are the
// two at the right.
constexpr const char* lit[] = {"1111110", "0110000", "1101101", "1111001", "0110011",
                               "1011011", "1011111", "1110000", "1111111", "1111011"};
constexpr const char* dash = "0000001";

// Paints the lit bars and leaves the rest untouched, so whatever was there before has to be
// cleared by the caller.
void DrawDigit(const char* pattern, int x, int top) {
    for (int i = 0; i < 7; ++i) {
        if (pattern[i] == '0') continue;
        // The bottom bar has y = 35 and so ends at top + 34, the last of the digit's 35 rows.
        const int left = x + bars[i].x, bottom = top + bars[i].y - 1;
        const int width = bars[i].lies ? barLength : barWidth, height = bars[i].lies ? barWidth : barLength;
        FillRect({left, left + width - 1, bottom, bottom - height + 1}, ink::text, kDrawingPlane);
    }
}

// Its place doesn't move with sign and unit. Returns the x behind it.
int DrawDigits(const std::string& text, int left, int top, std::uint8_t unitColour, std::uint8_t behind) {
    // The room for a sign is left free even without one. With left = 0, "1.25" puts its digits at
    // 12, 42 and 65 and the point at 35, and the unit starts at 88; "-1.25" differs by the bar at
    // the left and nothing else.
    int x = left + signWidth;
    std::size_t at = 0;
    // Runs up to the first character that is no sign, point or digit. What is left from there on
    // is the unit, which is written in the plain font on the digits' lowest row.
    for (; at < text.size(); ++at) {
        const char sign = text[at];
        const int middle = top + bars[6].y - 1, bottom = top + digitHeight - 1;
        if (sign == '-') {
            // x stays where it is, since the sign has its own room to the left of the digits.
            FillRect({left, left + signWidth - 5, middle, middle - barWidth + 1}, ink::text, kDrawingPlane);
        } else if (sign == '.') {
            FillRect({x, x + barWidth - 1, bottom, bottom - barWidth + 1}, ink::text, kDrawingPlane);
            x += pointWidth + 1;
        } else if (std::isdigit(static_cast<unsigned char>(sign)) != 0) {
            DrawDigit(lit[sign - '0'], x, top);
            x += digitPitch;
        } else {
            break;
        }
    }
    return DrawText(text.substr(at), unitColour, behind, x, top + digitHeight - 1, plainFont, kDrawingPlane);
}

void DrawDashes(int left, int top) {
    for (int i = 0; i < 3; ++i) DrawDigit(dash, left + signWidth + i * digitPitch, top);
}

// The value with its unit, and beside it, above the unit, what it is.
void DrawValue(const tVoltmeterReading& reading, const Rect& line, const std::string& title, std::uint8_t behind = 0) {
    // Digits paint no background of their own, so with a background colour the last value has to
    // be wiped first. Zero means that the caller has already painted the area.
    if (behind != 0) {
        // That is 12 + 3 * 23 + 6 = 87, and with both edges counted 88 columns: as far as three
        // digits and a point reach in DrawDigits.
        constexpr int digits = 3, width = signWidth + digits * digitPitch + pointWidth;
        FillRect({line.left, line.left + width, line.top + digitHeight, line.top - 1}, behind, kDrawingPlane);
    }
    const bool isFrequency = reading.mode == eDvmModes::frequency;
    if (const auto value = reading.Shown()) {
        // A frequency has a resolution of its own; the other modes share the one of the measured
        // value.
        const double resolution = isFrequency ? reading.frequencyResolution : reading.resolution;
        DrawDigits(FormatNumber(*value, resolution, 3, readoutText, UnitOf(reading)), line.left, line.top,
                   GetChanLabelStyle(dvmSrc), behind);
    } else {
        DrawDashes(line.left, line.top);
    }
    const bool warns = title.find('?') != title.npos;
    DrawRight(title, {line.left, line.right, line.top + GetFontHeight(plainFont) - 1, line.top},
              warns ? colour::marker[0] : ink::text, plainFont, behind);
}

// --- The panel

std::string ShortTitle(const tVoltmeterReading& reading) {
    // Clipping comes first, as it overrides what the mode or the frequency would tell.
    if (reading.status == eVoltmeterStatus::clipped) return MenuText(clipped);
    // The unit normally follows the digits. Dashes have none, so the title names it until there is
    // a value.
    if (reading.mode == eDvmModes::frequency) return reading.Shown() ? "" : "Hz";
    if (IsTooSlow(reading) || IsTooFast(reading)) return "?";
    return reading.mode == eDvmModes::acRms ? "AC" : "DC";
}

void DrawPanel(View& view) {
    // This is the overload that takes an area and a title; it gives back the room inside, in which
    // the digits are then centred by height.
    const Rect inner = DrawPanel(view.area, MenuText(panelTitle));
    const int top = inner.top + (inner.Height() - digitHeight) / 2;
    // Taken once, so that the digits and the title beside them come from the same reading.
    const tVoltmeterReading reading = VoltmeterReading();
    DrawValue(reading, {inner.left, inner.right, top + digitHeight - 1, top}, ShortTitle(reading));
}

// --- The readout of its own

constexpr int scaleWidth = 160, markWidth = 13, markHeight = 7, tickHeight = 5;

std::string Title(const tVoltmeterReading& reading) {
    if (reading.status == eVoltmeterStatus::clipped) return MenuText(clipped);
    if (IsTooSlow(reading)) return "< " + MenuText(bandwidth);
    if (IsTooFast(reading)) return "> " + MenuText(bandwidth);
    return dvmMode.FormatValue();
}

// An arrow's point or a mark's: rows or columns that get shorter.
void DrawArrow(int x, int middle, int direction) {
    // The columns shrink from 13 pixels to 1 while they move away from x, so the point lies 6
    // columns further in the given direction.
    for (int i = 0; i <= markWidth / 2; ++i) {
        const int half = markWidth / 2 - i;
        GuiDvr().DrawVLine(x + direction * i, middle + half, middle - half, colour::text, kDrawingPlane);
    }
}

// Where the last values lay, and a mark at the present one. What lies beside the scale is told by an arrow.
void DrawRange(const tVoltmeterReading& reading, const tVoltmeterScale& scale, int left, int bottom) {
    if (reading.status == eVoltmeterStatus::noReading || !reading.least || !reading.most) return;
    // On a scale from 0 to 4 the value 1 falls on left + 40. The value 10 would be at 2.5 times
    // the width and is held at left + 176, still beyond the end, which is how the arrows below
    // know of it. The ends of the scale must differ, as their distance is the divisor.
    const auto columnOf = [&](double value) {
        const double part = (value - scale.left) / (scale.right - scale.left);
        return left + static_cast<int>(std::lround(std::clamp(part, -0.1, 1.1) * scaleWidth));
    };
    const auto onScale = [&](int column) { return std::clamp(column, left, left + scaleWidth); };
    const auto [first, last] = std::pair(columnOf(*reading.least), columnOf(*reading.most));
    const int top = bottom - markHeight + 1, middle = (top + bottom) / 2;
    // Both ends are included, so a bar remains even if the least and the most value are the same.
    FillRect({onScale(first), onScale(last), bottom, top}, colour::text, kDrawingPlane);
    if (first < left) DrawArrow(left - 4, middle, -1);
    if (last > left + scaleWidth) DrawArrow(left + scaleWidth + 4, middle, 1);

    const int value = onScale(columnOf(reading.value));
    GuiDvr().DrawVLine(value, bottom, top, ink::value, kDrawingPlane);
    // The rows grow from 1 to 13 pixels upwards, so the mark stands on its point above the bar. It
    // uses the clamped column and stays at the end of the scale when the value lies beside it.
    for (int i = 0; i <= markWidth / 2; ++i)
        GuiDvr().DrawHLine(value - i, value + i, top - 1 - i, ink::value, kDrawingPlane);
}

void DrawScale(const tVoltmeterReading& reading, const tVoltmeterScale& scale, int left, int bottom) {
    const bool isAlternating = reading.mode == eDvmModes::acRms;
    // Five ticks stand 40 pixels apart, nine stand 20 apart. The labels go to both ends, and with
    // three of them to the middle as well.
    const int ticks = isAlternating ? 5 : 9, labels = isAlternating ? 2 : 3;
    for (int i = 0; i < ticks; ++i)
        GuiDvr().DrawVLine(left + i * scaleWidth / (ticks - 1), bottom, bottom - tickHeight + 1, colour::text,
                           kDrawingPlane);
    const double resolution = chanRange[Number(dvmSrc)].GetLimits().Step();
    // Moves a label half a digit to the left, so that a single digit stands centred below its
    // tick.
    const int halfDigit = GetCharWidth('0', plainFont) / 2, row = bottom + GetFontHeight(plainFont) + 2;
    for (int i = 0; i < labels; ++i) {
        // A scale from -4 to 4 with three labels gives the parts 0, 0.5 and 1, and so the values
        // -4, 0 and 4.
        const double part = static_cast<double>(i) / (labels - 1),
                     value = scale.left + part * (scale.right - scale.left);
        const std::string text =
            isAlternating && i == 0 ? "0" : FormatNumber(value, resolution, 3, readoutText, UnitOf(reading));
        DrawText(text, colour::text, BehindText(), left + static_cast<int>(part * scaleWidth) - halfDigit, row,
                 plainFont, kDrawingPlane);
    }
    // The ticks take five rows, and one more stays free between them and the bar.
    DrawRange(reading, scale, left, bottom - tickHeight - 1);
}

void DrawReadout(View& view) {
    constexpr int frameStyle = 1, margin = 8;
    // The transparent fill also removes what was drawn here before; the texts then get their
    // background from BehindText.
    if (transparentReadout) {
        FillRect(view.area, colour::transparent, kDrawingPlane);
    } else {
        DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                      frameStyle);
    }
    const tVoltmeterReading reading = VoltmeterReading();
    const Rect inner{view.area.left + margin, view.area.right - margin, view.area.bottom - 4, view.area.top + 6};
    DrawValue(reading, inner, Title(reading), BehindText());
    // In Frequency mode both ends of the scale would be 0, which DrawRange can't divide by.
    if (dvmMode != eDvmModes::frequency) {
        const int unit = Number(dvmSrc);
        // The scale spans four divisions to each side of the offset: with an offset of 1 V and 0.5
        // V per division it goes from -1 V to 3 V.
        const double centre = chanOffset[unit], half = 4 * chanScale[unit];
        // The shift to the right leaves room for half of the mark at the left end. The ticks end
        // 60 rows below the top, which puts the mark at rows 41 to 47, clear of the digits that
        // end at row 34.
        DrawScale(reading, ScaleOfVoltmeter(dvmMode, centre - half, centre + half), inner.left + markWidth / 2 + 1,
                  inner.top + digitHeight + 3 * markHeight + 4);
    }
    const auto frequency = reading.ShownFrequency();
    const std::string text =
        frequency ? FormatNumber(*frequency, reading.frequencyResolution, 5, readoutText, eBaseUnits::hertz) : "---";
    DrawText(MenuText(frequencyWord) + ": " + text, colour::text, BehindText(), inner.left, inner.bottom, plainFont,
             kDrawingPlane);
}

const cRule isOn = rules::Is(dvmsState, eState::on);
const cRule isInMenu =
    rules::All(&isOn, rules::Is(menu, eMenuId::analyze), rules::Is(analyzeFeature, eAnalyzeFeature::voltmeter));

View panelView{.area = layout::acquisitionPanel,
               .rule = &isOn,
               .draw = DrawPanel,
               .reads = {&dvmPublish, &dvmMode, &dvmSrc, &chanUnits}};
// Scale and offset of the channels are read here but not by the panel, as they set the ends of the
// scale in DrawReadout.
View readoutView{.area = layout::voltmeter,
                 .layer = eLayer::popUp,
                 .rule = &isInMenu,
                 .draw = DrawReadout,
                 .reads = {&dvmPublish, &dvmMode, &dvmSrc, &chanUnits, &chanScale, &chanOffset, &transparentReadout}};
const cViewList views{&panelView, &readoutView};

}  // namespace

// For a screen from -1 to 3, DC gives -1 to 3, AC RMS gives 0 to 2, half the span, and DC RMS
// gives 0 to 3, since an RMS value is never negative.
tVoltmeterScale ScaleOfVoltmeter(eDvmModes mode, double bottom, double top) {
    const double most = std::max(std::abs(bottom), std::abs(top));
    if (mode == eDvmModes::acRms) return {0, (top - bottom) / 2};
    if (mode == eDvmModes::dc || (mode == eDvmModes::dcRms && bottom >= 0 && top >= 0)) return {bottom, top};
    if (mode != eDvmModes::dcRms) return {};
    // With the whole screen below zero the magnitudes count: -5 to -1 becomes 1 to 5, so the ends
    // are swapped as well as negated. If zero is in view, the scale starts there and goes to the
    // larger magnitude.
    return bottom < 0 && top < 0 ? tVoltmeterScale{-top, -bottom} : tVoltmeterScale{0, most};
}

}  // namespace orvista
