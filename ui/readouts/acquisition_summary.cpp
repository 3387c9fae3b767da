// The panel that tells how the instrument acquires: mode, sample rate, also that of digital channels beside analog
// ones, and the segment or else the record's length. The voltmeter takes its place.

#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr tMenuText title{"Acquisition"}, segment{"Segment"}, digital{"Digital"};

// Averaging adds its count to the mode's formatted value. `normal` leaves the switch for the last
// return, where a value without a case would end too.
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

std::string SegmentText() {
    // When stopped, the total is the acquired segments, otherwise the wanted ones. The index is
    // capped at that total: index 30 with 25 segments reads 25/25.
    const int count = runMode == eRunMode::stopped ? acqSegments : wantedSegments;
    return MenuText(segment) + ": " + std::to_string(std::min(indexSegment.Get(), count)) + "/" + std::to_string(count);
}

// Gives three lines, or four with the digital rate. Empty strings hold the place of values that
// can't be shown, so the others keep their rows.
std::vector<std::string> Lines() {
    const bool hasSource = dataSampleRate > 0, isSegmented = segmentedState != eSegmentedMode::off;
    const bool hasAnalog = !(SignalSources().displayed.Get() & kAnalogSources).IsEmpty();
    std::vector<std::string> lines{ModeText(), hasSource ? dataSampleRate.FormatValue(readoutText, 3) : ""};
    if (digitalSampleRate > 0 && hasAnalog)
        lines.push_back(MenuText(digital) + ": " + digitalSampleRate.FormatValue(readoutText, 3));
    // Segments win over the record's length, and need no sample rate to be shown.
    lines.push_back(isSegmented ? SegmentText() : hasSource ? acqPoints.FormatValue(readoutText, 4) : "");
    return lines;
}

void DrawAcquisition(View& view) {
    const Rect inner = DrawPanel(view.area, MenuText(title));
    const std::vector<std::string> lines = Lines();
    // Four lines are set closer: three start at 5, 25 and 45, four at 2, 20, 38 and 56, so the
    // last ones end at 60 and 71 below inner.top.
    const int pitch = lines.size() > 3 ? 18 : 20;
    int top = inner.top + (lines.size() > 3 ? 2 : 5);
    for (const std::string& line : lines) {
        DrawCentred(line, {inner.left, inner.right, top + 15, top}, ink::text);
        top += pitch;
    }
}

const cRule isShown = rules::Is(dvmsState, eState::off);
// `reads` holds the controls behind ModeText, SegmentText and Lines; a new one used there belongs
// here as well.
View acquisitionView{.area = layout::acquisitionPanel,
                     .rule = &isShown,
                     .draw = DrawAcquisition,
                     .reads = {&acqMode, &avgCount, &dataSampleRate, &digitalSampleRate, &chanOn, &acqPoints,
                               &segmentedState, &indexSegment, &acqSegments, &wantedSegments, &runMode}};
const cViewList views{&acquisitionView};

}  // namespace
}  // namespace orvista
