// The names of the signals, at the left inside the grid, each on its ground.

#include <algorithm>
#include <map>
#include <utility>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/text_utilities.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int framedPitch = 15;  // closer to each other, framed names are covered

struct tLabel {
    std::string text;
    int row;
    std::uint8_t colour;
    bool isEdited, isBit;
};

// Digital channels on the same rows share one label: how many there are.
std::vector<tLabel> LabelsOf(eWindow window) {
    std::vector<tLabel> labels;
    std::map<int, std::size_t> digital;  // by row: the label, and how many channels it stands for
    std::map<int, int> counts;
    for (const eChanId source : SourcesFromBack()) {
        if (kDigitalBuses.IsMember(source) || kSerialSources.IsMember(source)) continue;
        const int row = GroundRow(source, window);
        const bool isEdited = menu == eMenuId::label && labelChan == source;
        const bool isBit = kDigitalBits.IsMember(source);
        if (isBit && ++counts[row] > 1) {
            labels[digital[row]].text = "\033fsI\033fd " + std::to_string(counts[row]);
            continue;
        }
        if (isBit) digital[row] = labels.size();
        labels.push_back({ForScreen(GetSourceLabel(source)), row, GetChanLabelStyle(source), isEdited, isBit});
    }
    std::stable_partition(labels.begin(), labels.end(), [](const tLabel& label) { return !label.isEdited; });
    return labels;
}

// Sixteen digital channels in half the height: there is room for their names, but not for frames. The marks of the time
// push the upper ones down a little.
constexpr int lowHeight = 11;

bool MakeLow(std::vector<tLabel>& labels, int top) {
    std::map<int, tLabel*> digital;  // by row
    for (tLabel& label : labels)
        if (label.isBit) digital[label.row] = &label;
    const auto isTight = [](const auto& a, const auto& b) { return b.first - a.first < framedPitch; };
    if (std::ranges::adjacent_find(digital, isTight) == digital.end()) return false;
    for (const auto& [row, label] : digital) {
        label->row = std::max(row, top + lowHeight / 2);
        top = label->row - lowHeight / 2 + lowHeight;
    }
    return true;
}

void DrawLowLabel(const tLabel& label, const Rect& column) {
    if (column.Height() < lowHeight) return;
    const int top = std::clamp(label.row - lowHeight / 2, column.top, column.bottom - lowHeight + 1);
    const int left = column.left + 1, bottom = top + lowHeight - 1;
    const int right = std::min(left + GetTextWidth(fixedFont, label.text), column.right);
    std::uint8_t ink = label.colour, ground = colour::background;
    if (label.isEdited) ink = std::exchange(ground, colour::text);
    FillRect({left, right, bottom, top}, ground, kDrawingPlane);
    constexpr int descent = 2;
    DrawText(label.text, ink, 0, left, bottom + descent, fixedFont, kDrawingPlane);
}

void DrawLabels(View& view) {
    for (const auto& [window, area] : ShownWindows()) {
        const Rect column{view.area.left, view.area.right, std::min(area.bottom, view.area.bottom),
                          area.top + timeMarksHeight};
        std::vector<tLabel> labels = LabelsOf(window);
        std::erase_if(labels, [&](const tLabel& label) { return label.isBit && label.row > column.bottom; });
        const bool areLow = MakeLow(labels, column.top);
        for (const tLabel& label : labels)
            if (areLow)
                DrawLowLabel(label, column);
            else
                DrawLabel(label.text, label.row, column, label.colour, label.isEdited);
    }
}

// Buses have theirs in their rows. Those at the lower end make way for what cursors and measurements read; digital
// channels, of which there may be many, have none there.
Rect PlaceLabels(const View&) {
    const std::vector<tShownWindow> windows = ShownWindows();  // below a list, if there is one
    const int top = windows.empty() ? kGraticule.top : windows.front().area.top;
    const int left = kGraticule.left, right = left + labelWidth;
    const int bottom = std::min(TopOfBuses(), TopOfFloors(eFloor::statistics, eFloor::texts, left, right)) - 1;
    return {left, right, bottom, top + timeMarksHeight};
}

const cRule showsLabels = rules::Is(labels, eState::on);
View labelView{.place = PlaceLabels,
               .layer = eLayer::grid,
               .floor = eFloor::texts,
               .rule = &showsLabels,
               .draw = DrawLabels,
               .reads = {&zOrder,          &zoomMode,
                         &listerDisplay,   &menu,
                         &labelChan,       &chanLabel,
                         &chanOn,          &chanScale,
                         &chanOffset,      &funcOn,
                         &funcLabel,       &funcScale,
                         &funcOffset,      &wfmMemMasterState,
                         &wfmMemState,     &wfmMemLabel,
                         &wfmMemYScale,    &wfmMemYOffset,
                         &digitalState,    &digitalBitState,
                         &digitalBitLabel, &digitalBitPosition,
                         &digitalTraceSize}};
const cViewList views{&labelView};

}  // namespace
}  // namespace orvista
