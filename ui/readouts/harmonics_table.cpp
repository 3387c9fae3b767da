// The harmonics of a current beside their limits, above the zoomed waveforms: a row for each.

#include <algorithm>
#include <cstdio>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/power/power_controls.h"
#include "ui/readouts/harmonics_texts.h"
#include "ui/readouts/list_frame.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Columns lie as wide as their texts ask for.
constexpr int lefts[] = {12, 112, 252, 392, 520, 646};
// The status is the last column; it is drawn apart from the others because it takes its colour
// from the result.
constexpr int statusColumn = tHarmonicsTable::columns;

void DrawCell(const std::string& text, int column, const Rect& row, std::uint8_t colour) {
    // Columns count from 1, and each ends just before the next begins: column 2 goes from 112 to
    // 251. So lefts needs one entry more than there are columns, the last being only an end.
    DrawListCell(text, row.left + lefts[column - 1], row.left + lefts[column] - 1, row, colour);
}

void DrawHarmonic(const tHarmonicsTable& table, int number, const Rect& row, bool isChosen) {
    for (int column = 1; column < statusColumn; ++column) DrawCell(table.Cell(column, number), column, row, ink::text);
    const eHarmonicStatus status = table.rows[static_cast<std::size_t>(number - 1)].status;
    DrawCell(MenuText(NameOf(status)), statusColumn, row, ColourOf(status));
    if (isChosen) cListFrame::DrawChosenSign(row, ink::text);
}

// Writes from left to right. Each call of draw gives back where its text ended, and the next text
// uses that to keep clear of it.
void DrawSummary(const tHarmonicsTable& table, const Rect& line) {
    const bool hasFactor = pwrHarmonicsStd == ePwrHarmonicsStd::classC;
    // With the factor the verdict stands 96 from the left text and the distortion 329, otherwise
    // 126 and 359.
    const int status = hasFactor ? 96 : 126, distortion = status + 233;  // the factor needs the room
    constexpr int gap = 16;
    const auto draw = [&](int x, const std::string& text, std::uint8_t colour = ink::text) {
        return DrawText(text, colour, 0, x, line.bottom, fixedFont, kDrawingPlane);
    };
    const int left = line.left + 4;
    draw(left, pwrHarmonicsStd.FormatValue(readoutText));
    const tVerdict verdict = VerdictOf(table);
    const int end =
        draw(draw(left + status, MenuText("Status") + ": "), verdict.text + " " + verdict.counts, verdict.colour);
    // Keeps to its column unless the verdict is too long. With left at 10 and the factor shown
    // that column is 339; a verdict ending at 350 moves it to 366.
    const int right = draw(std::max(left + distortion, end + gap), "THD: " + DistortionText(table));
    if (!hasFactor) return;
    // Stays for a factor above 1; others are written with three digits, 0.95 as "0.950".
    char text[16] = ">1.0";
    if (table.powerFactor <= 1) std::snprintf(text, sizeof text, "%.3f", table.powerFactor);
    draw(right + gap, MenuText("Power Factor") + ": " + text);
}

void DrawTable(View& view) {
    const auto table = ListerPwrResults().Table();
    const tListSelection selection = ListerPwrResults().Selection();
    const cListFrame frame(view.area, selection.top, tHarmonicsTable::harmonics);
    for (int column = 1; column <= statusColumn; ++column)
        DrawCell(MenuText(tHarmonicsTable::Title(column)), column, frame.Header(), ink::text);
    for (int i = 0; i < tListSelection::visibleRows; ++i) {
        // The selection's top is a harmonic's number, from 1. It must leave a full page below it,
        // since each number is used to index the table's rows.
        const int number = selection.top + i;
        DrawHarmonic(*table, number, frame.Row(i), number == selection.selected);
    }
    DrawSummary(*table, frame.Last());
}

const cRule isShown = ShowsHarmonics(ePwrHarmonicsDisp::table);
// The standard is read too, as it is named in the summary and decides whether the power factor
// stands there.
View harmonicsView{.area = layout::lister,
                   .layer = eLayer::grid,
                   .rule = &isShown,
                   .draw = DrawTable,
                   .reads = {&pwrListerPublish, &pwrHarmonicsIndex, &pwrHarmonicsStd}};
const cViewList views{&harmonicsView};

}  // namespace
}  // namespace orvista
