// From which frequency to which a spectrum reaches, at the grid's upper right corner. All other marks are times.

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/number_rounding.h"
#include "runtime/number_text.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;

// Writes the first and last frequency of the spectrum of f1 as one text, right-aligned near the
// upper right corner of the first window shown. The ends follow from centre and span: 500 kHz and
// 200 kHz give 400 and 600 kHz. PlaceRange measures the same text that the view then draws, so
// both must go through RangeText for the box to fit.
std::string RangeText() {
    const double span = funcFftSpan[0], start = funcFftCenter[0] - span / 2;
    // The digits follow the span, by a power of ten from its hundredth: a span of 1 MHz gives
    // steps of 10 kHz.
    const double resolution = Pow10(DecadeExponentOf(span / 100));
    const auto textOf = [&](double frequency) {
        return FormatNumber(frequency, resolution, 0, readoutText, eBaseUnits::hertz);
    };
    return textOf(start) + " .. " + textOf(start + span);
}

// Below the marks of the time, in the window that has all of it.
Rect PlaceRange(const View&) {
    constexpr int height = 16, margin = 3;
    const std::vector<tShownWindow> windows = ShownWindows();
    // The list may be empty, and front() must not be called then; the whole grid stands in.
    const Rect area = windows.empty() ? kGraticule : windows.front().area;
    const int top = area.top + timeMarksHeight + 1, right = area.right - margin;
    // Both edges belong to the box, so 16 rows end at top + 15.
    return {right - GetTextWidth(plainFont, RangeText()), right, top + height - 1, top};
}

// Roll and XY leave the range out, as does any operation of the function but the spectrum.
const cRule isShown = All(Is(timeMode, eTimeMode::normal), Is(funcOn, eState::on), Is(funcOp, eFiltType::fft));

View rangeView{.place = PlaceRange,
               .layer = eLayer::grid,
               .rule = &isShown,
               .unit = 0,
               .draw =
                   [](View& view) {
                       DrawRight(RangeText(), view.area, GetChanLabelStyle(eChanId::f1), plainFont, colour::background);
                   },
               .reads = {{&funcFftSpan, 0},
                         {&funcFftCenter, 0},
                         &zoomMode,
                         &listerDisplay,
                         &pwrState,
                         &pwrAnalysisMode,
                         &pwrHarmonicsDisp}};
const cViewList views{&rangeView};

}  // namespace
}  // namespace orvista
