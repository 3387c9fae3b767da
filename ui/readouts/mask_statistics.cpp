// How a mask test stands: a box at the lower end of the grid.

#include "ui/readouts/mask_statistics.h"

#include <cmath>
#include <cstdio>

#include "applications/mask_test/sigma.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/number_text.h"
#include "runtime/text_utilities.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/mask/mask_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

constexpr int lineHeight = 15, frameStyle = 1, margin = 6;

constexpr tMenuText noMask{"There is no mask. Make one with Automask, or recall one."},
    offScreen{"The mask lies beyond the screen. Nothing is compared."},
    tooNarrow{"At this time base a part of the mask is too narrow to be compared."};
constexpr tMenuText currentMask{"Current mask"}, numberOfTests{"# of Tests"}, status{"Status"}, channelWord{"Channel"};

// The offset is counted in widths of the fixed font's W, for the title and the value alike. A
// column has to end before the next one's offset: failures have 10 letters, the rate 11.
struct tColumn {
    tMenuText title;
    int letters;  // from the first one's left end
    std::string (*text)(std::uint64_t failed, std::uint64_t tested);
};
// The count needs no number of tests. Its lambda drops that argument, so that it fits the pointer
// type of the other two.
constexpr tColumn columns[] = {
    {"Failures", 0, [](std::uint64_t failed, std::uint64_t) { return FormatMaskCount(failed); }},
    {"Failure Rate", 10, FormatMaskRate},
    {"Sigma", 21, FormatMaskSigma},
};

// Gives back the x behind the text, so that the pieces of a line can be drawn one after the other.
int DrawPart(const std::string& text, int x, const Rect& line, int font = plainFont) {
    return DrawText(text, ink::text, BehindText(), x, line.bottom - 2, font, kDrawingPlane);
}

// The reasons why nothing is compared go before the name. A missing mask is asked first, by the
// vertices of region 0, whatever the reach says.
std::string DescribeMask(eMaskReach reach) {
    if (MaskRegionNumVertices.Get(0) <= 0) return MenuText(noMask);
    if (reach == eMaskReach::offScreen) return MenuText(offScreen);
    if (reach == eMaskReach::tooNarrow) return MenuText(tooNarrow);
    return MenuText(currentMask) + ": " + ForScreen(maskTitle.Get());
}

void DrawSummary(const tMaskStatistics& counts, eMaskReach reach, const Rect& line) {
    int x = DrawPart(MenuText(numberOfTests) + ": ", line.left, line);
    // Keeps room for eight bold digits, so the status doesn't move to the right while the count
    // grows. A wider count still pushes it on.
    x = std::max(DrawPart(FormatMaskCount(counts.tested), x, line, boldFont), x + 8 * GetCharWidth('0', boldFont));
    x = DrawPart("  " + MenuText(status) + ": " + MenuText(MaskStatusText(counts, reach)) + "  ", x, line);
    // No time is shown before the first test has been counted.
    if (counts.tested > 0) DrawPart(FormatMaskTime(counts.seconds), x, line, boldFont);
}

void Draw(View& view) {
    if (!transparentReadout) {
        DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                      frameStyle);
    }
    const auto line = [&](int number) {
        const int top = view.area.top + 3 + number * lineHeight;
        return Rect{view.area.left + margin, view.area.right - margin, top + lineHeight - 1, top};
    };
    // Fetched once for the whole box, so that the summary and the channel rows show the same
    // counts.
    const tMaskStatistics counts = MaskTest().Statistics();
    const eMaskReach reach = MaskTest().Reach();
    std::string title = DescribeMask(reach);
    FitTextToWidth(title, plainFont, line(0).Width());
    DrawPart(title, line(0).left, line(0));
    DrawSummary(counts, reach, line(1));

    const int letter = GetCharWidth('W', fixedFont);
    // The columns begin behind the channel's name, measured with a number in it, and two letters
    // of gap. The word is measured as it is shown, so a longer one moves the columns along.
    const int first = line(2).left + GetTextWidth(plainFont, MenuText(channelWord) + " 4") + 2 * letter;
    for (const tColumn& column : columns) DrawPart(MenuText(column.title), first + column.letters * letter, line(2));
    int row = 3;
    for (const eChanId channel : TestedChannels()) {
        // The failures are kept by the channel's index from 0, while the number of tests is shared
        // by the channels.
        const int number = IndexInKind(channel);
        DrawPart(MenuText(channelWord) + " " + std::to_string(number + 1), line(row).left, line(row));
        for (const tColumn& column : columns)
            DrawPart(column.text(counts.failed[static_cast<std::size_t>(number)], counts.tested),
                     first + column.letters * letter, line(row), fixedFont);
        ++row;
    }
}

Rect Place(const View&) {
    // Three lines stand above the channels and 6 pixels are added for the edges: two tested
    // channels give 5 * 15 + 6 = 81.
    const int height = (3 + static_cast<int>(TestedChannels().Count())) * lineHeight + 6;
    return PlaceAtLowerEnd(eFloor::maskTest, kGraticule.left, kGraticule.right, height);
}

const cRule isShown = rules::All(rules::Is(maskTestState, eState::on), rules::Is(maskTestShowStats, eState::on));
// The counts grow without a change of a control, hence the period. The controls under reads also
// decide how many channels are tested, and with that the height.
View statisticsView{.place = Place,
                    .layer = eLayer::grid,
                    .floor = eFloor::maskTest,
                    .rule = &isShown,
                    .draw = Draw,
                    .reads = {&maskTitle, &MaskRegionNumVertices, &maskTestAllChans, &maskTestSrc, &chanOn,
                              &transparentReadout, &maskTestResetStats},
                    .manage = {.mode = eViewMode::periodic, .period = 200ms}};
const cViewList views{&statisticsView};

// Texts of more than 39 characters are cut. A format with one number leaves the second argument
// unused, which printf allows.
std::string Print(const char* format, double first, double second = 0) {
    char text[40];
    std::snprintf(text, sizeof text, format, first, second);
    return text;
}

}  // namespace

std::string FormatMaskCount(std::uint64_t count) {
    // Below a million the count surely fits into the 32 bits that FormatGroupedInteger() is given.
    // From there on it goes through FormatNumber() as a floating-point number.
    if (count < 1'000'000) return FormatGroupedInteger(static_cast<std::uint32_t>(count));
    return FormatNumber(static_cast<double>(count), 1, 6, readoutText);
}

std::string FormatMaskRate(std::uint64_t failed, std::uint64_t tested) {
    // Without tests the rate is 0, not a division by zero. The counts become floating point before
    // they are divided, so 3 of 12,000 gives 0.0250% and not 0.
    return Print("%.4f%%", tested == 0 ? 0 : 100 * static_cast<double>(failed) / static_cast<double>(tested));
}

std::string FormatMaskSigma(std::uint64_t failed, std::uint64_t tested) {
    return Print("%.1f:%.1f", SigmaOf(failed, tested), BestSigma(tested));
}

std::string FormatMaskTime(double seconds) {
    if (seconds >= 360'000) return ">99:59:59";
    // Rounded to tenths before it is split, so that a carry reaches the minutes: 59.96 s are 600
    // tenths and read "00:01:00.0". 3661.5 s are 36615 tenths and read "01:01:01.5". From 100
    // hours on the hours would need a third digit, which the line above catches.
    const auto tenths = static_cast<unsigned>(std::lround(seconds * 10));
    char text[24];
    std::snprintf(text, sizeof text, "%02u:%02u:%02u.%1u", tenths / 36000, tenths / 600 % 60, tenths / 10 % 60,
                  tenths % 10);
    return text;
}

const char* MaskStatusText(const tMaskStatistics& counts, eMaskReach reach) {
    // A failure counts even if the mask's reach has changed since. Passing needs both: at least
    // one test, and a mask that is compared as a whole.
    if (counts.HasFailures()) return "Failing";
    return counts.tested == 0 || reach != eMaskReach::whole ? "Untested" : "Passing";
}

// Without a source the set is empty. The box then has just its three upper lines, and no channel
// rows.
cSourceSet TestedChannels() {
    if (maskTestAllChans) return SignalSources().displayed.Get() & kAnalogSources;
    return maskTestSrc.IsEmpty() ? cSourceSet{} : cSourceSet{maskTestSrc.Get()};
}

}  // namespace orvista
