// The panel that tells how the instrument acquires: mode, sample rate, and the segment or else the record's length.
// The voltmeter takes its place.

#include "settings/acquisition/acquisition_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr tMenuText title{"Acquisition"}, segment{"Segment"};

std::string ModeText() {
    constexpr tMenuText normal{"Normal"}, peak{"Peak Detect"}, high{"High Resolution"};
    switch (acqMode) {
        case eAcqMode::peakDetect:
            return MenuText(peak);
        case eAcqMode::averaging:
            return acqMode.FormatValue() + ": " + std::to_string(avgCount.Get());
        case eAcqMode::highResolution:
            return MenuText(high);
        case eAcqMode::normal:
            break;
    }
    return MenuText(normal);
}

void DrawAcquisition(View& view) {
    constexpr int lineHeight = 20;
    const Rect inner = DrawPanel(view.area, MenuText(title));
    const auto draw = [&](int number, const std::string& text) {
        const int top = inner.top + 5 + number * lineHeight;
        DrawCentred(text, {inner.left, inner.right, top + 15, top}, ink::text);
    };
    draw(0, ModeText());
    const bool hasSource = dataSampleRate > 0;
    if (hasSource) draw(1, dataSampleRate.FormatValue(readoutText, 3));
    if (segmentedState == eSegmentedMode::off) {
        if (hasSource) draw(2, acqPoints.FormatValue(readoutText, 4));
        return;
    }
    const int count = runMode == eRunMode::stopped ? acqSegments : wantedSegments;
    draw(2,
         MenuText(segment) + ": " + std::to_string(std::min(indexSegment.Get(), count)) + "/" + std::to_string(count));
}

const cRule isShown = rules::Is(dvmsState, eState::off);
View acquisitionView{.area = layout::acquisitionPanel,
                     .rule = &isShown,
                     .draw = DrawAcquisition,
                     .reads = {&acqMode, &avgCount, &dataSampleRate, &acqPoints, &segmentedState, &indexSegment,
                               &acqSegments, &wantedSegments, &runMode}};
const cViewList views{&acquisitionView};

}  // namespace
}  // namespace orvista
