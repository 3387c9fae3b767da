/*
 * Defines the scale, delay and range of the main and the zoomed time base. Dependencies run from
 * scale to delay to a calculation, first for the main time base and then for the zoom, since
 * calcDlyd lists calcMain. Each range hangs on its own scale alone. Controls from other source
 * files are named by address only, which matters because C++ does not fix the order in which
 * globals of different source files are constructed.
 */
#include "settings/areas/timebase/timebase_controls.h"

#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/demo/demo_controls.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/search/search_controls.h"
#include "settings/areas/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits scaleLimits{500e-12, 50, 500e-12};
// Uneven about zero: it reaches 125 us on the negative side but 500 s on the positive one.
constexpr Limits delayLimits{-125e-6, 500, 20e-12, 100e-9};

}  // namespace

// clang-format off
cF64Ctrl mainScale({
    .group = Group::time, .index = 2, .name = "mainScale", .label = "Main Scale", .initial = 100e-6,
    .limits = scaleLimits, .digits = 4, .format = secondsPerDivision,
    .dependsOn = {&timeMode, &runMode, &configTimeMode, &segmentedState, &lockSweep},
});
// Lists mainScale, while the scale does not list the delay. When both change, settle the scale
// first.
cF64Ctrl mainDelay({
    .group = Group::time, .index = 3, .name = "mainDelay", .label = "Main Delay", .limits = delayLimits, .digits = 15,
    .format = seconds,
    .dependsOn = {&timeMode, &timeRef, &configTimeMode, &segmentedState, &mainScale, &runMode, &acqMode, &neededChan,
                  &lockSweep},
});
cMntCtrl calcMain({
    .group = Group::time, .index = 4, .name = "calcMain", .label = "Calc Main",
    .dependsOn = {&configTimeMode, &timeRef, &mainScale, &mainDelay},
});
cF64Ctrl dlydScale({
    .group = Group::time, .index = 5, .name = "dlydScale", .label = "Zoom Scale", .initial = 500e-9,
    .limits = scaleLimits, .digits = 4, .format = secondsPerDivision,
    .dependsOn = {&configTimeMode, &mainScale, &searchMode, &lockSweep, &analyzeFeature, &pwrState, &pwrAnalysisMode,
                  &appDemoPower, &pwrHarmonicsDisp, &listerDisplay},
});
cF64Ctrl dlydDelay({
    .group = Group::time, .index = 6, .name = "dlydDelay", .label = "Zoom Delay", .limits = delayLimits, .digits = 15,
    .format = seconds,
    .dependsOn = {&timeMode, &configTimeMode, &segmentedState, &mainScale, &mainDelay, &dlydScale, &timeRef,
                  &searchMode, &lockSweep, &analyzeFeature, &pwrState, &pwrAnalysisMode, &appDemoPower,
                  &pwrHarmonicsDisp, &listerDisplay},
});
cMntCtrl calcDlyd({
    .group = Group::time, .index = 7, .name = "calcDlyd", .label = "Calc Zoom",
    .dependsOn = {&calcMain, &configTimeMode, &timeRef, &dlydScale, &dlydDelay},
});
// The initial value is ten times that of the scale: 100 us per division over ten divisions gives 1
// ms. Change one and the other has to follow.
cF64Ctrl mainRange({
    .group = Group::time, .index = 9, .name = "mainRange", .label = "Main Range", .initial = 1e-3,
    .limits = scaleLimits, .digits = 4, .format = seconds, .attributes = notRecalled | adjustOnly | noLimitMessage,
    .dependsOn = {&mainScale},
});
// Again ten divisions: 500 ns in dlydScale gives 5 us here.
cF64Ctrl dlydRange({
    .group = Group::time, .index = 10, .name = "dlydRange", .label = "Zoom Range", .initial = 5e-6,
    .limits = scaleLimits, .digits = 4, .format = seconds, .attributes = notRecalled | adjustOnly | noLimitMessage,
    .dependsOn = {&dlydScale},
});
// clang-format on

}  // namespace orvista::ctrl
