// Several settings at once as a table over the grid, in the menus that change them: the wave generator, the reference
// waveforms, the lines of an SPI bus.

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;

// `columnGap` is part of a column's width, `pitch` is the distance from one row to the next.
constexpr int margin = 6, columnGap = 14, pitch = 19;

using tRow = std::vector<std::string>;
// Texts only; the size follows from them. There must be at least one row, and no row may have more
// cells than the first, which sets the number of columns.
struct tTable {
    std::vector<tRow> rows{};
    bool hasHead = true;     // its first row names the columns
    // Counted in `rows`, so a head takes number 0 and the first row below it is 1.
    std::size_t chosen = 0;  // row; 0: none
    bool hasBox = true;

    std::vector<int> Widths() const {
        std::vector<int> widths(rows.front().size());
        // A column is as wide as its widest text plus the gap. Texts of at most 40 and 60 give 54
        // and 74, and with both margins a table 140 wide.
        for (const tRow& row : rows)
            for (std::size_t n = 0; n < row.size(); ++n)
                widths[n] = std::max(widths[n], GetTextWidth(plainFont, row[n]) + columnGap);
        return widths;
    }
    int Width() const {
        int width = 2 * margin;
        for (const int column : Widths()) width += column;
        return width;
    }
    // Four rows give 4 * 19 + 12 = 88.
    int Height() const { return int(rows.size()) * pitch + 2 * margin; }
};

void DrawTable(const tTable& table, const Rect& area) {
    if (table.hasBox)
        DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane, 1);
    const std::uint8_t behind = table.hasBox ? colour::none : colour::background;  // keeps the traces away from texts
    const std::vector<int> widths = table.Widths();
    int top = area.top + margin;
    for (std::size_t row = 0; row < table.rows.size(); ++row, top += pitch) {
        int left = area.left + margin;
        // The step adds the width of the column just drawn and then moves on to the next, so
        // `left` and `n` stay together.
        for (std::size_t n = 0; n < table.rows[row].size(); left += widths[n++]) {
            // Edges belong to a Rect, hence the -1 at the right. The bottom is one row higher than
            // that would need, which leaves a free row between two lines.
            const Rect cell{left, left + widths[n] - 1, top + pitch - 2, top};
            // The test for 0 matters in a table without a head, where row 0 is an ordinary row and
            // must not look chosen.
            const std::uint8_t text = table.chosen > 0 && row == table.chosen ? ink::entryKnob : ink::text;
            const Align across = n == 0 ? Align::start : Align::centre;
            DrawTextInRect(table.rows[row][n], cell, {.across = across}, table.hasHead && row == 0 ? ink::dim : text,
                           behind, plainFont, kDrawingPlane);
        }
    }
}

// The function that makes the table is a template argument, so that each view gets a plain drawing
// function of its own. The table is made anew for every drawing and again for the place; both must
// come from the same function, or the box wouldn't fit its texts.
template <tTable (*table)()>
void Draw(View& view) {
    DrawTable(table(), view.area);
}

// --- Wave generator

tTable GeneratorTable() {
    constexpr std::pair<tMenuText, cCtrl*> quantities[] = {
        {"Amplitude", &fgenAmplitude},  {"Offset", &fgenOffset},       {"High-Level", &fgenHighLevel},
        {"Low-Level", &fgenLowLevel},   {"Frequency", &fgenFrequency}, {"Period", &fgenPeriod},
        {"Duty Cycle", &fgenDutyCycle}, {"Symmetry", &fgenSymmetry},   {"Pulse Width", &fgenPulseWidth},
    };
    tTable table{.hasHead = false};
    for (const auto& [name, control] : quantities) {
        // The two levels keep their rows when the signal has none, so the table doesn't change its
        // height with the kind of signal.
        const bool isLevel = control == &fgenHighLevel || control == &fgenLowLevel;
        table.rows.push_back({MenuText(name), isLevel && !FgenSignalHasLevels() ? "- - -" : control->FormatValue()});
    }
    return table;
}

const cRule presetsGenerator = IsOneOf(menu, {menus::generatorSettings, menus::generatorPresets});
// Placed from its upper left corner, so it grows to the right and downwards with its texts. A
// quantity added to the table must also be named in `reads`, which lists the controls that its
// texts come from.
View generator{.place =
                   [](const View&) {
                       const tTable table = GeneratorTable();
                       const int left = kGraticule.left + 8, top = kGraticule.top + 24;
                       return Rect{left, left + table.Width() - 1, top + table.Height() - 1, top};
                   },
               .layer = eLayer::sheet,
               .rule = &presetsGenerator,
               .draw = Draw<GeneratorTable>,
               .reads = {&fgenSignal, &fgenAmplitude, &fgenOffset, &fgenHighLevel, &fgenLowLevel, &fgenFrequency,
                         &fgenPeriod, &fgenDutyCycle, &fgenSymmetry, &fgenPulseWidth}};

// --- Reference waveforms

tTable ReferenceTable() {
    tTable table{.rows = {{"", MenuText("Loaded"), MenuText("Scale"), MenuText("Offset"), MenuText("Skew")}},
                 .chosen = std::size_t(wfmMemSel.Get()) + 1,
                 .hasBox = transparentReadout == eState::off};
    for (int n = 0; n < PlatformProfile().referenceMemories; ++n)
        table.rows.push_back({"R" + std::to_string(n + 1) + ":", wfmMemLoaded[n].FormatValue(),
                              wfmMemYScale[n].FormatValue(), wfmMemYOffset[n].FormatValue(),
                              wfmMemXSkew[n].FormatValue()});
    return table;
}

// Needs the info switch, the master switch and one of the two menus together.
const cRule hasReferences = All(Is(wfmMemInfoEnable, eState::on), Is(wfmMemMasterState, eState::on),
                                IsOneOf(menu, {eMenuId::reference, menus::referenceSettings}));
View references{.place =
                    [](const View&) {
                        const tTable table = ReferenceTable();
                        const int left = kGraticule.left + 8;
                        // The height decides the place: the table starts above the message line
                        // and is lifted over lower floors and buses. Since it has a floor itself,
                        // readouts of higher floors can make way for it in turn.
                        return PlaceAtLowerEnd(eFloor::settings, left, left + table.Width() - 1, table.Height(),
                                               layout::messageLine.top - 1);
                    },
                .layer = eLayer::sheet,
                .floor = eFloor::settings,
                .rule = &hasReferences,
                .draw = Draw<ReferenceTable>,
                .reads = {&wfmMemSel, &wfmMemLoaded, &wfmMemYScale, &wfmMemYOffset, &wfmMemXSkew, &transparentReadout}};

// --- SPI

std::string GetTrigLevelText(eChanId source) {
    const cEnumCtrl<eLogicFamily>* const families[] = {&digitalPod0LogicFamily, &digitalPod1LogicFamily};
    for (int pod = 0; pod < 2; ++pod) {
        // Each pod has eight channels in a row: for d10 the first turn tests d0 to d7 and fails,
        // the second tests d8 to d15 and matches.
        const bool isOfPod = source >= eChanId::d0 + 8 * pod && source <= eChanId::d7 + 8 * pod;
        // A pod set to a logic family shows the family instead of a voltage. With a user level the
        // search goes on to the level below.
        if (isOfPod && *families[pod] != eLogicFamily::user) return families[pod]->FormatValue();
    }
    const cF64Ctrl* level = TrigLevelOf(source);
    // A source without a level of its own shows that of the first analog channel, so the cell is
    // never read through a null pointer.
    return (level ? *level : chanTrigLevel[0]).FormatValue(readoutText, 3);
}

tTable SpiTable() {
    const auto line = [](const tMenuText& name, const cEnumCtrl<eChanId>& source) {
        return tRow{MenuText(name) + " :", source.FormatValue(), GetTrigLevelText(source)};
    };
    tTable table{.rows = {{"", MenuText("Source"), MenuText("Threshold")},
                          line("Clock", spiClkSrc),
                          line("MOSI", spiMosiSrc),
                          line("MISO", spiMisoSrc)}};
    // The comparison relies on the order of SpiFrameType: chipSelect and the types before it have
    // a threshold. A type inserted there would get one too.
    const bool isTime = spiFrame == SpiFrameType::timeout, hasLevel = spiFrame <= SpiFrameType::chipSelect;
    // The row's name is the kind of framing itself. For a timeout the second cell holds the time
    // instead of a source.
    table.rows.push_back({spiFrame.FormatValue() + " :", isTime ? spiTimeout.FormatValue() : spiFrameSrc.FormatValue(),
                          hasLevel ? GetTrigLevelText(spiFrameSrc) : ""});
    return table;
}

const cRule showsSpiLines =
    All(Is(spiSummaryEnable, eState::on), IsOneOf(menu, {menus::spiSignals, menus::spiClock, menus::spiMosi,
                                                         menus::spiMiso, menus::spiSelect, menus::spiBus}));
// Placed from its right edge, so longer texts move the left edge: with the right edge at 600 and a
// width of 200 it starts at 401.
View spi{.place =
             [](const View&) {
                 const tTable table = SpiTable();
                 const int right = kGraticule.right - 8, top = kGraticule.top + 24;
                 return Rect{right - table.Width() + 1, right, top + table.Height() - 1, top};
             },
         .layer = eLayer::sheet,
         .rule = &showsSpiLines,
         .draw = Draw<SpiTable>,
         .reads = {&spiClkSrc, &spiMosiSrc, &spiMisoSrc, &spiFrameSrc, &spiFrame, &spiTimeout, &chanTrigLevel,
                   &digitalPod0LogicFamily, &digitalPod1LogicFamily, &digitalPod0UserLevel, &digitalPod1UserLevel}};

const cViewList views{&generator, &references, &spi};

}  // namespace
}  // namespace orvista
