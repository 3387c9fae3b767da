/*
 * Paints a front panel into the drawing plane and tells which keys, knobs and lamps this
 * instrument has. A table of sections fixes the arrangement: each section is stacked under the one
 * before it in its column, and parts that the used panel layout lacks are left out so that the
 * rest close up. The colours come from the caller's `stateOf` and `isLit`, which are called while
 * drawing and must both be set. The lists of tokens and of fitted lamps use the same test of what
 * is fitted.
 */
#include "ui/views/panel_picture.h"

#include <algorithm>

#include "hardware/panel/panel_keys.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"

namespace orvista {
namespace {

// Drawn as a knob with `key` as its push, or as a plain key if there is no knob or it isn't
// fitted.
struct tPart {
    const char* label;
    eToken key;  // or the push of a knob
    eToken knob = TOK_INVALID;
};
struct tSection {
    // From 0 to 2, as it indexes the three running heights in DrawPanelPicture.
    int column;
    const char* title;
    std::vector<tPart> parts;
};

// The order here is the order on the screen: parts fill rows of four from the left, and sections
// of one column follow each other downwards. Labels may repeat, because parts are told apart by
// token.
const std::vector<tSection>& Sections() {
    static const std::vector<tSection> sections = {
        {0,
         "Run Control",
         {{"Run/Stop", HK_RUN_STOP}, {"Single", HK_SINGLE}, {"Auto", HK_AUTOSCALE}, {"Default", HK_DFLT_SETUP}}},
        {0,
         "Vertical",
         {{"V/div 1", PK_CH1VOLT, HKNB_CH1VOLT},
          {"V/div 2", PK_CH2VOLT, HKNB_CH2VOLT},
          {"V/div 3", PK_CH3VOLT, HKNB_CH3VOLT},
          {"V/div 4", PK_CH4VOLT, HKNB_CH4VOLT},
          {"1", HK_CH1MODE},
          {"2", HK_CH2MODE},
          {"3", HK_CH3MODE},
          {"4", HK_CH4MODE},
          {"Pos 1", PK_CH1POS, HKNB_CH1POS},
          {"Pos 2", PK_CH2POS, HKNB_CH2POS},
          {"Pos 3", PK_CH3POS, HKNB_CH3POS},
          {"Pos 4", PK_CH4POS, HKNB_CH4POS}}},
        {0,
         "Tools",
         {{"Save", HK_SAVE_RECALL}, {"Print", HK_PRINT}, {"Utility", HK_UTILITY}, {"Quick", HK_QUICK_ACTION}}},
        {1,
         "Horizontal",
         {{"Time/div", PK_TIMESDIV, HKNB_TIMESDIV},
          {"Horiz", HK_HORIZONTAL},
          {"Zoom", HK_ZOOM},
          {"Position", PK_TIMEPOS, HKNB_TIMEPOS},
          {"Search", HK_SEARCH},
          {"Navigate", HK_NAVIGATE},
          {"Back", HK_NAV_LEFT},
          {"Stop", HK_NAV_STOP},
          {"Forward", HK_NAV_RIGHT}}},
        {1,
         "Trigger",
         {{"Level", PK_TRIG_LEVEL, HKNB_TRIG_LEVEL},
          {"Trigger", HK_TRIGGER},
          {"Mode", HK_MODE_CPLG},
          {"Force", HK_FORCE_TRIG}}},
        {1,
         "Waveform",
         {{"Acquire", HK_ACQUIRE}, {"Display", HK_DISPLAY}, {"Clear", HK_CLEAR_DISP}, {"Gen", HK_WAVEGEN}}},
        {2,
         "Entry",
         {{"Entry", PK_ENTRY, HKNB_ENTRY},
          {"Back", HK_MENU_OFF},
          {"Help", HK_HELP},
          {"Intensity", HK_WFM_INTENSITY},
          {"Intensity", PK_WFM_INTENSITY, HKNB_WFM_INTENSITY}}},
        {2,
         "Measure",
         {{"Cursors", PK_CURSORS_SEL, HKNB_CURSORS},
          {"Cursors", HK_CURSORS},
          {"Meas", HK_MEASURE},
          {"Analyze", HK_ANALYZE}}},
        {2,
         "More Sources",
         {{"Scale", PK_MUX_SCALE, HKNB_MUX_SCALE},
          {"Digital", HK_DIGMODE},
          {"Math", HK_MATH},
          {"Ref", HK_REF_WFM},
          {"Position", PK_MUX_POS, HKNB_MUX_POS},
          {"Label", HK_LABEL},
          {"Serial", HK_SERIAL_DECODE}}},
    };
    return sections;
}

// A token stands here once for each of its lamps, and LampsOf keeps this order, so it is also that
// from left to right. A knob's lamps are listed under its push. Those of the analog channels lie
// two apart: channel 3's key has lampCh1 + 4.
constexpr std::pair<eToken, eLamp> lampPlaces[] = {
    {PK_CH1VOLT, lampCh1Knobs},
    {PK_CH2VOLT, eLamp(lampCh1Knobs + 2)},
    {PK_CH3VOLT, eLamp(lampCh1Knobs + 4)},
    {PK_CH4VOLT, eLamp(lampCh1Knobs + 6)},
    {HK_CH1MODE, lampCh1},
    {HK_CH2MODE, eLamp(lampCh1 + 2)},
    {HK_CH3MODE, eLamp(lampCh1 + 4)},
    {HK_CH4MODE, eLamp(lampCh1 + 6)},
    {HK_DIGMODE, lampDigital},
    {HK_DIGMODE, eLamp(9)},
    {HK_DIGMODE, eLamp(10)},
    {HK_ANALYZE, eLamp(11)},
    {HK_ANALYZE, lampAnalyze},
    {HK_MATH, lampMath},
    {HK_SINGLE, lampSingle},
    {HK_RUN_STOP, lampStopped},
    {HK_RUN_STOP, lampRunning},
    {HK_SEARCH, lampSearch},
    {HK_ZOOM, lampZoom},
    {HK_WFM_INTENSITY, lampWfmIntensity},
    {HK_WAVEGEN, lampWaveGen},
    {HK_SERIAL_DECODE, eLamp(21)},
    {HK_SERIAL_DECODE, lampSerial},
    {HK_REF_WFM, lampReference},
    {PK_MUX_SCALE, lampMuxSerial},
    {PK_MUX_SCALE, lampMuxDigital},
    {PK_MUX_SCALE, lampMuxMath},
    {PK_MUX_SCALE, lampMuxReference},
};

// A model with two channels has the keyboard of four, without what belongs to the others.
bool IsOfMissingChannel(eToken token) {
    // Each family is taken as four tokens in a row, one for each channel. With two channels, first
    // + 2 and first + 3 are missing; with four the range is empty.
    constexpr eToken firstOfEach[] = {HK_CH1MODE, PK_CH1POS, PK_CH1VOLT, HKNB_CH1POS, HKNB_CH1VOLT};
    return std::ranges::any_of(firstOfEach, [&](eToken first) {
        return token >= first + PlatformProfile().analogChannels && token < first + 4;
    });
}

// TOK_INVALID counts as not fitted, which is how a part without a knob comes out as a key.
bool IsFitted(eToken token) {
    const tPanelLayout& panel = UsedPanelLayout();
    const auto has = [&](const auto& tokens) { return std::ranges::find(tokens, token) != tokens.end(); };
    return token != TOK_INVALID && (has(panel.keys) || has(panel.knobs)) && !IsOfMissingChannel(token);
}

// --- Drawing

constexpr int left = 10, columnWidth = 262, cellWidth = 64, cellHeight = 60, titleHeight = 20, top = 46;
constexpr tBoxColours BoxOf(std::uint8_t face) {
    return {ink::lightEdge, ink::darkEdge, face, colour::background};
}

// Of a knob, the colour alone tells the direction, since DrawKnob gives both of its turns the same
// one.
std::uint8_t FaceOf(ePanelPart state) {
    switch (state) {
        case ePanelPart::unused:
            return ink::face;
        case ePanelPart::down:
        case ePanelPart::turnedRight:
            return colour::channel[0];
        case ePanelPart::turnedLeft:
            return colour::channel[2];
        case ePanelPart::used:
            return colour::channel[1];
    }
    return ink::face;
}

void DrawFace(const Rect& rect, const tPanelPicture& picture, eToken token, const std::string& label) {
    const ePanelPart state = picture.stateOf(token);
    DrawFramedBox(rect, state == ePanelPart::down, BoxOf(FaceOf(state)), kDrawingPlane, 1);
    DrawCentred(label, rect, state == ePanelPart::unused ? ink::text : colour::background);
}

void DrawLamps(const tPanelPicture& picture, eToken token, int x, int y) {
    constexpr int size = 6;
    for (const eLamp lamp : LampsOf(token)) {
        const Rect spot{x, x + size - 1, y + size - 1, y};
        FillRect(spot, picture.isLit(lamp) ? colour::channel[0] : ink::dim, kDrawingPlane);
        x += size + 3;
    }
}

// Its turns lie on both sides of its push.
void DrawKnob(const tPanelPicture& picture, const tPart& part, const Rect& cell) {
    // The cell is 60 pixels wide: the turns take 16 at each end and the push the 26 between them,
    // with one pixel free on either side. From x, these are x to x + 15, x + 17 to x + 42 and x +
    // 44 to x + 59.
    constexpr int side = 16, labelHeight = 18;
    const int faceTop = cell.top + labelHeight;
    const std::uint8_t turned = FaceOf(picture.stateOf(part.knob));
    const std::uint8_t sign = picture.stateOf(part.knob) == ePanelPart::unused ? ink::text : colour::background;
    DrawCentred(part.label, {cell.left, cell.right, faceTop - 1, cell.top}, ink::text);
    const auto drawTurn = [&](const char* label, int faceLeft) {
        const Rect face{faceLeft, faceLeft + side - 1, cell.bottom, faceTop};
        DrawFramedBox(face, false, BoxOf(turned), kDrawingPlane, 1);
        DrawCentred(label, face, sign);
    };
    drawTurn("<", cell.left);
    drawTurn(">", cell.right - side + 1);
    if (IsFitted(part.key))
        DrawFace({cell.left + side + 1, cell.right - side - 1, cell.bottom, faceTop}, picture, part.key, "");
}

void DrawPart(const tPanelPicture& picture, const tPart& part, int x, int y) {
    const Rect cell{x, x + cellWidth - 5, y + cellHeight - 6, y + 9};
    if (IsFitted(part.knob)) {
        DrawKnob(picture, part, cell);
    } else {
        DrawFace({cell.left, cell.right, cell.bottom, cell.top + 14}, picture, part.key, part.label);
    }
    // The lamps lie above what they belong to: for a knob over its label, at y + 2; for a plain
    // key, whose label is inside its face, at y + 15, as the face starts at y + 23.
    DrawLamps(picture, part.key, cell.left + 2, IsFitted(part.knob) ? y + 2 : cell.top + 6);
}

// Where the next section of this column begins.
int DrawSection(const tPanelPicture& picture, const tSection& section, int y) {
    const int x = left + section.column * columnWidth;
    DrawLeft(section.title, {x, x + columnWidth - 10, y + titleHeight - 1, y}, ink::value, boldFont);
    y += titleHeight;
    int n = 0;
    for (const tPart& part : section.parts) {
        // Counting only what is drawn closes the gaps. A knob still counts if its push isn't
        // fitted.
        if (!IsFitted(part.key) && !IsFitted(part.knob)) continue;
        DrawPart(picture, part, x + n % 4 * cellWidth, y + n / 4 * cellHeight);
        ++n;
    }
    // Rounds up to whole rows: 9 parts take 3, so with its title and margin such a section is 20 +
    // 3 * 60 + 4 = 204 pixels high. Without parts, the title still takes its 24.
    return y + (n + 3) / 4 * cellHeight + 4;
}

}  // namespace

void DrawPanelPicture(const tPanelPicture& picture) {
    FillRect(kScreen, colour::background, kDrawingPlane);
    DrawLeft(picture.title, {left, kScreenWidth - 1, 21, 2}, colour::text, boldFont);
    DrawLeft(picture.prompt, {left, kScreenWidth - 1, 41, 22}, ink::value);
    // With all parts fitted each column ends at 418, the middle one as 46 + 204 + 84 + 84.
    int next[3] = {top, top, top};
    for (const tSection& section : Sections())
        next[section.column] = DrawSection(picture, section, next[section.column]);
    for (int n = 0; n < 6; ++n) {
        const Rect softkey = layout::Softkey(n);
        DrawFace({softkey.left, softkey.right, softkey.bottom, softkey.top + 10}, picture, SOFTKEY1 + n,
                 "Softkey " + std::to_string(n + 1));
    }
    const int x = left + 2 * columnWidth;
    // The button has no token, so its state comes in a flag of its own. Its place depends on where
    // the third column ended.
    const Rect protection{x, x + 2 * cellWidth - 5, next[2] + 30, next[2] + 4};
    DrawFramedBox(protection, false, BoxOf(FaceOf(picture.isButtonUsed ? ePanelPart::used : ePanelPart::unused)),
                  kDrawingPlane, 1);
    DrawCentred("Cal Protect", protection, picture.isButtonUsed ? colour::background : ink::text);
}

std::vector<eToken> PanelTokens() {
    std::vector<eToken> tokens;
    // Ends at the first number that isn't a panel token, so these must run on from 0 without a
    // gap.
    for (int token = 0; IsPanelToken(token); ++token)
        if (IsFitted(eToken(token))) tokens.push_back(eToken(token));
    return tokens;
}

std::vector<eLamp> LampsOf(eToken token) {
    std::vector<eLamp> lamps;
    for (const auto& [place, lamp] : lampPlaces)
        if (place == token && UsedPanelLayout().lamps[lamp].IsFitted()) lamps.push_back(lamp);
    return lamps;
}

// Collected by place, the lamps come in the order of their tokens; sorting brings them into that
// of their numbers. A lamp whose key isn't fitted is left out, even if the layout has the lamp.
std::vector<eLamp> FittedLamps() {
    std::vector<eLamp> lamps;
    for (const eToken token : PanelTokens())
        for (const eLamp lamp : LampsOf(token)) lamps.push_back(lamp);
    std::ranges::sort(lamps);
    return lamps;
}

}  // namespace orvista
