// The results of the installed measurements: a panel at the right, and their statistics in a table over the grid.

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/number_text.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/results.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/measurement_text.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr tMenuText title{"Measurements"};

// The condition is a lambda, which doesn't tell which settings it depends on, so they are listed
// beside it. A setting that CountActiveMeas comes to depend on has to be added here too.
const cRule isMeasuring =
    rules::When([] { return CountActiveMeas() > 0; }, {&measMode, &meas1Alg, &meas2Alg, &meas3Alg, &meas4Alg});
const std::vector<Parent> measurementSettings{&meas1Alg, &meas1Src1, &meas1Src2, &meas1Src1Slope, &meas1Src2Slope,
                                              &meas2Alg, &meas2Src1, &meas2Src2, &meas2Src1Slope, &meas2Src2Slope,
                                              &meas3Alg, &meas3Src1, &meas3Src2, &meas3Src1Slope, &meas3Src2Slope,
                                              &meas4Alg, &meas4Src1, &meas4Src2, &meas4Src1Slope, &meas4Src2Slope};

// Words are narrower so.
int FontOf(const tMeasResult& result) {
    // This depends on the order of eMeasStatus: a status before incomplete gets the fixed font,
    // incomplete and those after it the plain one. Formatting and drawing have to use the same
    // font, or the text would be fitted to a width it doesn't have on the screen.
    return result.status < eMeasStatus::incomplete ? fixedFont : plainFont;
}

// With a reference clock the counter is as exact as that.
std::string ResultText(int slot, const tMeasResult& result, int width) {
    // Eight or five digits are only the upper limit; a narrow panel may leave fewer. Both
    // conditions are needed: other measurements stay at five digits even with the reference clock.
    const bool isExact = MeasurementOf(slot).type == eMeasType::counter && acqRefSignalMode == eAcqRefSignalMode::input;
    return FormatMeasResultText(result, width, FontOf(result), isExact ? 8 : 5);
}

// --- The panel

void DrawPanel(View& view) {
    constexpr int blockHeight = 38;
    const Rect inner = DrawPanel(view.area, MenuText(title));
    for (int slot = 0; slot < CountActiveMeas(); ++slot) {
        // Rect takes left, right, bottom, top. The title has rows 2 to 16 of a block and the value
        // rows 18 to 34, so with 38 rows to a block the second one begins at inner.top + 40.
        const int top = inner.top + 2 + slot * blockHeight;
        const Rect upper{inner.left, inner.right, top + 16, top + 2},
            lower{inner.left, inner.right, top + 34, top + 18};
        DrawMeasTitle(slot, upper);
        const tMeasResult& result = MeasAnalyzerResults().Slot(slot);
        DrawRight(ResultText(slot, result, inner.Width()), lower, ink::text, FontOf(result));
        // The separator belongs to the block below it, so there is none over the first block and
        // none left over under the last.
        if (slot > 0) GuiDvr().DrawHLine(inner.left, inner.right, top - 1, ink::darkEdge, kDrawingPlane);
    }
}
View panelView{.area = layout::measurementPanel, .rule = &isMeasuring, .draw = DrawPanel, .reads = measurementSettings};

// --- The table

constexpr int lineHeight = 15, frameStyle = 1;

struct tColumn {
    tMenuText title;
    int letters;  // its width
    std::string (*text)(const tMeasResult&, const tMeasStatistics&, int width);
};

// The field is a template argument, so that each instance is a plain function with the signature
// that tColumn::text asks for.
template <double tMeasStatistics::*value>
std::string Statistic(const tMeasResult& result, const tMeasStatistics& statistics, int width) {
    // The result is copied because it still supplies the unit for the formatting, while its own
    // resolution must stay as it is for the Current column.
    tMeasResult exact = result;
    exact.resolution = 0;  // a mean is finer than what it comes from
    return FormatMeasValue(exact, statistics.*value, width, fixedFont);
}
// With relativeStdDev on, the ratio is turned into percent, 0.025 into 2.5, and the column's width
// isn't used. Otherwise it is a statistic like the others, in the unit of the measurement.
std::string Deviation(const tMeasResult& result, const tMeasStatistics& statistics, int width) {
    if (!relativeStdDev) return Statistic<&tMeasStatistics::deviation>(result, statistics, width);
    return FormatNumber(100 * statistics.ratio, 0, 3, readoutText, percents);
}
// The order is that on the screen, from left to right. The current value has to stay first,
// because DrawCells recognises it by its place and treats it differently.
const tColumn columns[] = {
    {{"Current", "value"},
     11,
     [](const tMeasResult& result, const tMeasStatistics&, int width) {
         return FormatMeasResultText(result, width, FontOf(result));
     }},
    {"Mean", 10, Statistic<&tMeasStatistics::mean>},
    {"Min", 10, Statistic<&tMeasStatistics::minimum>},
    {"Max", 10, Statistic<&tMeasStatistics::maximum>},
    {"Std Dev", 10, Deviation},
    {"Count", 7,
     [](const tMeasResult&, const tMeasStatistics& statistics, int) { return std::to_string(statistics.count); }},
};

int LetterWidth() {
    return GetCharWidth('W', fixedFont);
}
int ColumnsWidth() {
    // The letters add up to 58, so with letters 8 pixels wide the columns take 464 pixels. The
    // rest of a line is left for the measurement's name.
    int letters = 0;
    for (const tColumn& column : columns) letters += column.letters;
    return letters * LetterWidth();
}

void DrawCells(const Rect& line, const tMeasResult& result) {
    // A length of exactly 2001 selects the statistics in `all`; any other length selects those in
    // `recent`.
    const tMeasStatistics& statistics = statisticsLength == 2001 ? result.all : result.recent;
    // Right edges are inclusive, hence the + 1: with line.right at 600 and 464 pixels of columns x
    // starts at 137, and the last column ends at 137 + 464 - 1 = 600.
    int x = line.right - ColumnsWidth() + 1;
    // A piece of the grid right before a number would be its minus.
    if (transparentReadout) FillRect({x, line.right, line.bottom, line.top}, colour::background, kDrawingPlane);
    for (const tColumn& column : columns) {
        const int width = column.letters * LetterWidth();
        const bool isCurrent = &column == &columns[0];
        // The current value is shown even before there are statistics. The other cells, Count
        // among them, stay empty until something has been counted.
        if (isCurrent || statistics.count > 0) {
            // The text is fitted to one letter less than its column but aligned to the column's
            // right edge, which keeps a gap between neighbouring numbers.
            DrawRight(column.text(result, statistics, width - LetterWidth()), {x, x + width - 1, line.bottom, line.top},
                      ink::text, isCurrent ? FontOf(result) : fixedFont);
        }
        // This moves on for an empty cell as well, or the later columns would slip to the left.
        x += width;
    }
}

// The columns are placed by the same arithmetic as in DrawCells. Change both together, or the
// headings no longer stand over their numbers.
void DrawTitles(const Rect& line) {
    DrawLeft(MenuText({"Measure", "heading"}), line, ink::dim, plainFont, BehindText());
    int x = line.right - ColumnsWidth() + 1;
    for (const tColumn& column : columns) {
        const int width = column.letters * LetterWidth();
        DrawRight(MenuText(column.title), {x, x + width - 1, line.bottom, line.top}, ink::dim, plainFont, BehindText());
        x += width;
    }
}

void DrawTable(View& view) {
    if (!transparentReadout) {
        DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                      frameStyle);
    }
    const auto line = [&](int number) {
        const int top = view.area.top + 3 + number * lineHeight;
        return Rect{view.area.left + 6, view.area.right - 6, top + lineHeight - 1, top};
    };
    DrawTitles(line(0));
    for (int slot = 0; slot < CountActiveMeas(); ++slot) {
        const Rect row = line(slot + 1);
        DrawMeasTitle(slot, {row.left, row.right - ColumnsWidth(), row.bottom, row.top}, BehindText());
        DrawCells(row, MeasAnalyzerResults().Slot(slot));
    }
}

// One line more than there are measurements, and 3 rows each above and below: two measurements
// take 3 * 15 + 6 = 51 rows.
int TableHeight() {
    return (CountActiveMeas() + 1) * lineHeight + 6;
}
Rect PlaceTable(const View&) {
    return PlaceAtLowerEnd(eFloor::statistics, kGraticule.left, kGraticule.right, TableHeight());
}

const cRule showsStatistics = rules::All(&isMeasuring, rules::Is(displayMeasStats, eState::on));
// This copies measurementSettings while the program starts. Objects of one file are initialised in
// the order they are written, so it has to stay below that list.
const std::vector<Parent> tableSettings = [] {
    std::vector<Parent> settings = measurementSettings;
    settings.insert(settings.end(), {&transparentReadout, &relativeStdDev, &statisticsLength, &zOrder});
    return settings;
}();
View tableView{.place = PlaceTable,
               .layer = eLayer::table,
               .floor = eFloor::statistics,
               .rule = &showsStatistics,
               .draw = DrawTable,
               .reads = tableSettings};

const cViewList views{&panelView, &tableView};

}  // namespace
}  // namespace orvista
