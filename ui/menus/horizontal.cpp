// Time base and acquisition.

#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/input/value_entry.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// While the line above the grid tells those of the zoomed part.
std::string MainWindow() {
    // An empty text makes MenuSummary go on to its demonstration texts, so without zoom the menu
    // has nothing of its own to say.
    if (!zoomMode) return {};
    return MenuText("Main") + ": " + mainScale.FormatValue() + "  " + mainDelay.FormatValue(readoutText, 4);
}

// The three settings in summaryReads are those that MainWindow uses. A setting that is added to
// the text belongs in that list too, since ReadsOfSummaries gathers nothing else from this menu.
const cMenu horizontal({.id = eMenuId::horizontal,
                        .title = "Horizontal Menu",
                        .summary = MainWindow,
                        .summaryReads = {&zoomMode, &mainScale, &mainDelay}},
                       {{0, choice, &timeMode, "Time Mode"},
                        {1, onOff, &zoomMode, "Zoom"},
                        {2, onOff, &timeVernier, label::fine},
                        {3, choice, &timeRef, "Time Ref"}});

// IsThere drops a row whose rule fails, so position 1 of the menu below stays empty in the other
// modes.
const cRule averages = Is(acqMode, eAcqMode::averaging);

// The row for the averages names its fields because it needs turn, far down in tSoftkey.
// StepDoublingKnob takes the place of the setting's own steps there.
const cMenu acquire({.id = eMenuId::acquire, .title = "Acquire Menu"}, {{0, choice, &acqMode, "Acq Mode"},
                                                                        {.position = 1,
                                                                         .kind = number,
                                                                         .target = &avgCount,
                                                                         .label = "# Avgs",
                                                                         .rule = &averages,
                                                                         .turn = StepDoublingKnob},
                                                                        {2, onOff, &realtime, "Realtime"},
                                                                        {3, submenu, eMenuId::segments, "Segmented"}});

const cRule isSegmented = IsNot(segmentedState, eSegmentedMode::off);
// The test is a plain function, so the settings that it depends on have to be named beside it.
const cRule canAnalyze =
    When(CanAnalyzeSegments, {&runMode, &acqSegments, &neededChan, &measMode, &persistMode, &listerDisplay});

// With segmentation off only the first softkey is left. With it on, Analyze is there but stays dim
// until canAnalyze holds, because that rule is given as usable and not as rule.
const cMenu segments({.id = eMenuId::segments, .title = "Segmented Memory Menu"},
                     {{0, choice, &segmentedState, "Segmented"},
                      {1, number, &wantedSegments, "# of Segs", &isSegmented},
                      {2, number, &indexSegment, "Current Seg", &isSegmented},
                      {3, action, &analyzeSegments, "Analyze", &isSegmented, "Segments", &canAnalyze}});

}  // namespace
}  // namespace orvista
