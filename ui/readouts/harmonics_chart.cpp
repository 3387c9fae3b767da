// The harmonics of a current as bars, with their limits as lines across them. The chosen one is framed, and stands in
// numbers above.

#include <algorithm>
#include <cmath>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/number_text.h"
#include "settings/power/power_controls.h"
#include "ui/readouts/harmonics_texts.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// The bar width is the whole place of a harmonic, with the free columns beside its bar. Five steps
// make six lines, as 0 has one too.
constexpr int barWidth = 12, legendWidth = 146, lineHeight = 19, titleHeight = 18, numbersHeight = 14, steps = 5;

// From 0 at the bottom to the table's top value.
struct tScale {
    Rect area;
    double top;
    // The result is clamped, so a value beyond the top ends at the upper edge instead of leaving
    // the chart. With a height of 101 and a top of 2, the value 0.5 lies 25 rows above the bottom.
    // The top must be above 0, as it is divided by.
    int RowOf(double value) const {
        return area.bottom - static_cast<int>(std::lround(std::clamp(value / top, 0.0, 1.0) * (area.Height() - 1)));
    }
    // Keeps a limit out of the chart's range from being drawn: RowOf would clamp it to an edge,
    // where it would look like a real limit.
    bool Holds(double value) const { return value > 0 && value <= top; }
    // Harmonics count from 1, and their places touch: the third takes the columns 24 to 35 from
    // the left edge.
    Rect Bar(int number) const {
        const int left = area.left + (number - 1) * barWidth;
        return {left, left + barWidth - 1, area.bottom, area.top};
    }
};

void DrawGrid(const tScale& scale) {
    constexpr int digits = 2;
    for (int step = 0; step <= steps; ++step) {
        // With a top of 10 the lines stand at 0, 2, 4, 6, 8 and 10.
        const double value = scale.top * step / steps;
        const int y = scale.RowOf(value);
        GuiDvr().DrawHLine(scale.area.left, scale.area.right, y, ink::lightEdge, kDrawingPlane);
        DrawRight(FormatNumber(value, scale.top / 100, digits, readoutNumber),
                  {scale.area.left - 32, scale.area.left - 3, y + 6, y - 6}, ink::dim);
    }
}

void DrawBar(const tHarmonic& harmonic, int number, const tScale& scale, bool isChosen) {
    const Rect place = scale.Bar(number);
    // Two columns stay free on each side, which leaves 8 of the 12 for the bar. The limit's line
    // crosses the whole place and so shows beside the bar too.
    const Rect bar{place.left + 2, place.right - 2, place.bottom, scale.RowOf(harmonic.value)};
    FillRect(bar, ColourOf(harmonic.status), kDrawingPlane);
    if (scale.Holds(harmonic.limit))
        GuiDvr().DrawHLine(place.left, place.right, scale.RowOf(harmonic.limit), ink::text, kDrawingPlane);
    // Drawn after bar and limit, so that the frame lies over both.
    if (isChosen) {
        for (const int x : {place.left, place.right})
            GuiDvr().DrawVLine(x, place.bottom, place.top, ink::text, kDrawingPlane);
        for (const int y : {place.top, place.bottom})
            GuiDvr().DrawHLine(place.left, place.right, y, ink::text, kDrawingPlane);
    }
    // Numbers stand below 1, 5, 10 and so on; their box is wider than the place of a bar, as the
    // neighbours have none.
    if (number == 1 || number % 5 == 0)
        DrawCentred(std::to_string(number),
                    {place.left - 4, place.right + 4, place.bottom + numbersHeight, place.bottom + 2}, ink::dim);
}

void DrawSidePanel(const tHarmonicsTable& table, const Rect& area) {
    int top = area.top + 18;
    // Reads top anew at each call, so it follows the line reached; whoever writes a line must move
    // top on afterwards.
    const auto line = [&] { return Rect{area.left, area.right, top + lineHeight - 1, top}; };
    for (const eHarmonicStatus status :
         {eHarmonicStatus::pass, eHarmonicStatus::fail, eHarmonicStatus::marginal, eHarmonicStatus::noLimit}) {
        constexpr int box = 10, inset = 4;
        DrawLeft(MenuText(NameOf(status)), line(), ink::text, boldFont);
        FillRect({area.right - box, area.right, top + inset + box, top + inset}, ColourOf(status), kDrawingPlane);
        top += lineHeight;
    }
    const std::string status = MenuText("Status"), distortion = "THD";
    // The wider of the two labels sets where the colons stand, so that the values begin below each
    // other.
    const int values = area.left + std::max(GetTextWidth(boldFont, status), GetTextWidth(boldFont, distortion));
    const auto draw = [&](const std::string& label, const std::string& value, std::uint8_t colour) {
        DrawLeft(label, line(), ink::text, boldFont);
        if (!label.empty()) DrawLeft(": ", {values, area.right, line().bottom, top}, ink::text, boldFont);
        // Without a label the value starts at the left edge: the counts get a line of their own
        // below the verdict.
        const int left = label.empty() ? area.left : values + GetTextWidth(boldFont, ": ");
        DrawLeft(value, {left, area.right, line().bottom, top}, colour, boldFont);
        top += lineHeight;
    };
    top += lineHeight / 2;
    const tVerdict verdict = VerdictOf(table);
    draw(status, verdict.text, verdict.colour);
    draw("", verdict.counts, verdict.colour);
    draw(distortion, DistortionText(table), ink::text);
}

void DrawChart(View& view) {
    const auto table = ListerPwrResults().Table();
    const int chosen = pwrHarmonicsIndex;
    DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, ink::behind}, kDrawingPlane, 0);
    // Laid out from the right: the side panel has a fixed width, and the bars take just the
    // columns they need before it.
    const int right = view.area.right - legendWidth, left = right - tHarmonicsTable::harmonics * barWidth;
    // Leaves room for the title above and the numbers below. The right edge is one column less, so
    // that the last bar ends exactly on it.
    const tScale scale{{left, right - 1, view.area.bottom - numbersHeight - 3, view.area.top + titleHeight + 4},
                       table->scale};
    const Rect title{view.area.left + 6, right, view.area.top + titleHeight, view.area.top + 2};
    DrawLeft(MenuText("Value (RMS)"), title, ink::dim);
    DrawRight(MenuText("Harmonics (n)"), title, ink::dim);
    DrawCentred(MenuText("Harmonic") + " " + table->Cell(1, chosen) + ": " + table->Cell(2, chosen) + " A", title,
                ink::text, boldFont);
    // The grid must come before the bars, which cover its lines.
    DrawGrid(scale);
    // The rows count from 0, the harmonics from 1.
    for (int number = 1; number <= tHarmonicsTable::harmonics; ++number)
        DrawBar(table->rows[static_cast<std::size_t>(number - 1)], number, scale, number == chosen);
    DrawSidePanel(*table, {right + 12, view.area.right - 8, view.area.bottom, view.area.top});
}

const cRule isShown = ShowsHarmonics(ePwrHarmonicsDisp::bar);
// The index is read so that the frame and the numbers in the title follow the choice; the results
// come with pwrBarPublish.
View chartView{.area = layout::lister,
               .layer = eLayer::grid,
               .rule = &isShown,
               .draw = DrawChart,
               .reads = {&pwrBarPublish, &pwrHarmonicsIndex}};
const cViewList views{&chartView};

}  // namespace
}  // namespace orvista
