// How traces are drawn, kept and cleared.
#include <array>

#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/mask/mask_controls.h"
#include "settings/areas/math/math_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// One byte for each place, the front one first: the source's number + 1. There are more numbers than sources, so that
// the text is always a permutation of 1 to 127.
constexpr auto channel1InFront = [] {
    // Cleared to zero first. The loop fills only 127 of the 128 bytes, so the last stays 0 and
    // ends the text, which `zOrder` needs because it is handed a bare pointer.
    std::array<char, 128> order{};
    // The + 1 keeps 0 out of the text, where it would end it early. The highest byte is 127, which
    // still fits where char is signed.
    for (int place = 0; place < 127; ++place) order[place] = char(place + 1);
    return order;
}();

}  // namespace

// clang-format off
cEnumCtrl<ePersistMode> persistMode({
    .group = Group::disp, .index = 3, .name = "persistMode", .label = "Persist Mode",
});
// From 0.1 s to 60 s, starting at 1 s. It does not depend on persistMode; the two come together in
// configPersist.
cF64Ctrl persistTime({
    .group = Group::disp, .index = 4, .name = "persistTime", .label = "Persist Time",
    .initial = 1.0, .limits = {0.1, 60, 0.1, 0.1}, .digits = 3, .format = seconds,
});
cMntCtrl configPersist({
    .group = Group::disp, .index = 14, .name = "configPersist", .label = "Config Persist",
    .dependsOn = {&persistMode, &persistTime, &segmentedState},
});
cMntCtrl captureWfmPersist({
    .group = Group::disp, .index = 15, .name = "captureWfmPersist", .label = "Capture Wfm Persist",
});
// The form {&funcOn, 0} names entry 0 of a control that has several, so changes of other entries
// do not count here.
cEnumCtrl<eState> vectors({
    .group = Group::disp, .index = 5, .name = "vectors", .label = "Vectors", .initial = eState::on,
    .dependsOn = {&configTimeMode, &timeMode, {&funcOn, 0}},
});
// Only the setting itself. What else bears on the brightness, such as the run mode and the
// averages, is gathered in calcTraceInten.
cI32Ctrl traceInten({
    .group = Group::disp, .index = 6, .name = "traceInten", .label = "Trace Intensity",
    .initial = 50, .limits = {0, 100, 1}, .format = percents, .attributes = noLimitMessage,
});
// First in a chain: a new digitalTraceSize reaches plotBounds, then plotXConfig and plotYConfig,
// and last calcSmartSlew, which depends on both.
cMntCtrl plotBounds({
    .group = Group::disp, .index = 7, .name = "plotBounds", .label = "Plot Bounds",
    .dependsOn = {&digitalTraceSize, &configTimeMode, &timeMode},
});
// Entries 0 and 1 of funcInstall are listed one by one; a further function that affects the
// horizontal plot needs a line of its own.
cMntCtrl plotXConfig({
    .group = Group::disp, .index = 8, .name = "plotXConfig", .label = "Plot X Config",
    .dependsOn = {&vectors, &plotBounds, &acqMode, &neededChan, &indexSegment, &acqXConfig, &calcMain, &calcDlyd,
                  &deepAnalysisMode, &maskTestAutoCreate, &maskTestAutoCreateDone, {&funcInstall, 0},
                  {&funcInstall, 1}},
});
// digitalYScale stands for the pod, bus and channel states it gathers, so they need not be
// repeated here.
cMntCtrl plotYConfig({
    .group = Group::disp, .index = 9, .name = "plotYConfig", .label = "Plot Y Config",
    .dependsOn = {&vectors, &plotBounds, &acqXConfig, &acqYConfig, &chanOn, &digitalYScale, &digitalChanSelect,
                  &digitalBitPosition, {&funcOn, 0}, &configTimeMode, &trigMode},
});
cMntCtrl calcSmartSlew({
    .group = Group::disp, .index = 11, .name = "calcSmartSlew", .label = "Calc Smart Slew",
    .dependsOn = {&plotXConfig, &plotYConfig, &runMode},
});
cMntCtrl calcTraceInten({
    .group = Group::disp, .index = 12, .name = "calcTraceInten", .label = "Calc Trace Inten",
    .dependsOn = {&vectors, &traceInten, &acqMode, &avgCount, &neededChan, &realtime, &chanOn, &runMode,
                  &configTimeMode, &segmentedState, &mainScale, &dlydScale},
});
// Depending on the two undo controls makes undoing an autoscale or a default setup reach the
// clearing of the display as well.
cMntCtrl dispClear({
    .group = Group::disp, .index = 10, .name = "dispClear", .label = "Clear Display",
    .dependsOn = {&undoAutoscale, &undoDefaultSetup},
});
cMntCtrl dispClearPersist({
    .group = Group::disp, .index = 17, .name = "dispClearPersist", .label = "Clear Persistence",
});
// The initial text may be given by pointer because channel1InFront lasts as long as the program.
// The length of 128 is the size of that array with its closing zero. bringChanToFront only rotates
// the bytes, so each number stays present exactly once.
cStringCtrl zOrder({
    .group = Group::disp, .index = 16, .name = "zOrder", .label = "Z-Order",
    .initial = channel1InFront.data(), .length = 128, .bytes = true,
});
cEnumCtrl<eState> freezeWfmDispState({
    .group = Group::disp, .index = 18, .name = "freezeWfmDispState", .label = "Freeze Display State",
});
// Separate from freezeWfmDispState and without a dependsOn, so changing the state does not set
// this off through the table.
cMntCtrl freezeWfmDisp({
    .group = Group::disp, .index = 19, .name = "freezeWfmDisp", .label = "Freeze Display",
});
// clang-format on

}  // namespace orvista::ctrl
