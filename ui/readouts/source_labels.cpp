// The names of the signals, at the left inside the grid, each on its ground.

#include <algorithm>
#include <map>

#include "hardware/screen/text_drawing.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/readouts/cursors.h"
#include "ui/readouts/measurement_text.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int marksHeight = 7;  // above it lie the marks of the time

struct tLabel {
    std::string text;
    int row;
    std::uint8_t colour;
    bool isEdited;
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
        labels.push_back({GetSourceLabel(source), row, getChanLabelStyle(source), isEdited});
    }
    std::ranges::stable_partition(labels, [](const tLabel& label) { return !label.isEdited; });
    return labels;
}

void DrawLabels(View& view) {
    for (const auto& [window, area] : ShownWindows()) {
        const Rect column{view.area.left, view.area.right, std::min(area.bottom, view.area.bottom),
                          area.top + marksHeight};
        for (const tLabel& label : LabelsOf(window))
            drawLabel(label.text, label.row, column, label.colour, label.isEdited);
    }
}

// Buses have theirs in their rows. Those at the lower end make way for what cursors and measurements read.
Rect PlaceLabels(const View&) {
    const std::vector<tShownWindow> windows = ShownWindows();  // below a list, if there is one
    const int top = windows.empty() ? kGraticule.top : windows.front().area.top;
    const int free = kGraticule.bottom + 1 - MeasurementTableHeight();
    const int bottom = std::min({free, TopOfBuses(), TopOfCursorValues()}) - 1;
    return {kGraticule.left, kGraticule.left + labelWidth, bottom, top + marksHeight};
}

const cRule showsLabels = rules::Is(labels, eState::on);
View labelView{.place = PlaceLabels,
               .layer = eLayer::grid,
               .rule = &showsLabels,
               .draw = DrawLabels,
               .reads = {&zOrder,           &zoomMode,
                         &listerDisplay,    &menu,
                         &labelChan,        &chanLabel,
                         &chanOn,           &chanScale,
                         &chanOffset,       &funcOn,
                         &funcLabel,        &funcScale,
                         &funcOffset,       &wfmMemMasterState,
                         &wfmMemState,      &wfmMemLabel,
                         &wfmMemYScale,     &wfmMemYOffset,
                         &digitalState,     &digitalBitState,
                         &digitalBitLabel,  &digitalBitPosition,
                         &digitalTraceSize, &digitalBus1State,
                         &digitalBus2State, &measMode,
                         &markerMode,       &gratType,
                         &displayMeasStats, &meas1Alg,
                         &meas2Alg,         &meas3Alg,
                         &meas4Alg}};
const cViewList views{&labelView};

}  // namespace
}  // namespace orvista
