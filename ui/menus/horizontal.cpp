// Time base and acquisition.

#include "settings/acquisition/acquisition_controls.h"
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
    if (!zoomMode) return {};
    return MenuText({7112, "Main"}) + ": " + mainScale.FormatValue() + "  " + mainDelay.FormatValue(readoutText, 4);
}

const cMenu horizontal({.id = eMenuId::horizontal,
                        .title = {2703, "Horizontal Menu"},
                        .summary = MainWindow,
                        .summaryReads = {&zoomMode, &mainScale, &mainDelay}},
                       {{0, choice, &timeMode, {2704, "Time Mode"}},
                        {1, onOff, &zoomMode, {2705, "Zoom"}},
                        {2, onOff, &timeVernier, label::fine},
                        {3, choice, &timeRef, {2706, "Time Ref"}}});

const cRule averages = Is(acqMode, eAcqMode::averaging);

const cMenu acquire({.id = eMenuId::acquire, .title = {2707, "Acquire Menu"}},
                    {{0, choice, &acqMode, {2708, "Acq Mode"}},
                     {.position = 1,
                      .kind = number,
                      .target = &avgCount,
                      .label = {258, "# Avgs"},
                      .rule = &averages,
                      .turn = stepDoublingKnob},
                     {2, onOff, &realtime, {259, "Realtime"}},
                     {3, submenu, eMenuId::segments, {261, "Segmented"}}});

const cRule isSegmented = IsNot(segmentedState, eSegmentedMode::off);

const cMenu segments({.id = eMenuId::segments, .title = {2709, "Segmented Memory Menu"}, .rule = &notYet},
                     {{0, choice, &segmentedState, {261, "Segmented"}},
                      {1, number, &wantedSegments, {2710, "# of Segs"}, &isSegmented},
                      {2, number, &indexSegment, {2711, "Current Seg"}, &isSegmented},
                      {3, action, &analyzeSegments, {2712, "Analyze"}, &isSegmented, {2694, "Segments"}}});

}  // namespace
}  // namespace orvista
