// How traces are drawn and cleared. The signal path programs all plots by itself when it goes on after a change; the
// actions without routines only tell other settings that something about them has changed.
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/display_controller.h"
#include "hardware/screen/plots.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/display_settings.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/display/drawing_order.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// Between two points of an XY picture lies nothing that a step could show.
void AdjVectors(cCtrl&) {
    vectors.AllowAll();
    if (timeMode == eTimeMode::xy) vectors.Forbid(eState::off);
}

void EffVectors(cCtrl&) {
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.vectors = bool(vectors); });
}

void EffTraceInten(cCtrl&) {
    ChangeDisplaySettings([](tDisplaySettings& settings) { settings.traceIntensity = float(traceInten); });
}

// A stopped instrument shows nothing then; a running one begins anew, also its averages and statistics.
void EffDispClear(cCtrl&) {
    HaltSigPath();
    AcqSetup().Changes().Mark(eChange::restart);
    DispDvr().ClearDisplay(false);
    PlotDriver().ClearPlots();
    Analyzer().ClearAnalysis(true);
    acqSegments.Set(0);
}

// The next press, or any change of the picture, releases it.
void EffFreezeWfmDisp(cCtrl&) {
    const bool on = !FrameMgr().IsHoldActive();
    if (on && !IsAcqRunning()) return hooks::showMessage({eMessage::freezeNotPossible});
    if (!FrameMgr().SetHold(on)) hooks::showMessage({eMessage::pictureNotFrozen});
}

}  // namespace

// clang-format off
cEnumCtrl<eState> vectors({
    .group = Group::disp, .index = 5, .name = "vectors", .label = "Vectors", .initial = eState::on,
    .dependsOn = {&configTimeMode, &timeMode, {&funcOn, 0}},
    .adjustLimits = AdjVectors, .onChange = EffVectors,
});
cI32Ctrl traceInten({
    .group = Group::disp, .index = 6, .name = "traceInten", .label = "Trace Intensity",
    .initial = 50, .limits = {0, 100, 1}, .format = percents, .attributes = noLimitMessage,
    .onChange = EffTraceInten,
});
cMntCtrl plotBounds({
    .group = Group::disp, .index = 7, .name = "plotBounds", .label = "Plot Bounds",
    .dependsOn = {&digitalTraceSize, &configTimeMode, &timeMode},
});
cMntCtrl plotXConfig({
    .group = Group::disp, .index = 8, .name = "plotXConfig", .label = "Plot X Config",
    .dependsOn = {&vectors, &plotBounds, &acqMode, &neededChan, &indexSegment, &acqXConfig, &calcMain, &calcDlyd,
                  &deepAnalysisMode, &maskTestAutoCreate, &maskTestAutoCreateDone, {&funcInstall, 0},
                  {&funcInstall, 1}},
});
cMntCtrl plotYConfig({
    .group = Group::disp, .index = 9, .name = "plotYConfig", .label = "Plot Y Config",
    .dependsOn = {&vectors, &plotBounds, &acqXConfig, &acqYConfig, &chanOn, &digitalYScale, &digitalChanSelect,
                  &digitalBitPosition, &funcOn, &wfmMemMasterState, &wfmMemState, &configTimeMode, &trigMode},
    .onChange = PassDrawOrder,
});
cMntCtrl dispClear({
    .group = Group::disp, .index = 10, .name = "dispClear", .label = "Clear Display",
    .dependsOn = {&undoAutoscale, &undoDefaultSetup},
    .onChange = EffDispClear,
});
cMntCtrl freezeWfmDisp({
    .group = Group::disp, .index = 19, .name = "freezeWfmDisp", .label = "Freeze Display",
    .onChange = EffFreezeWfmDisp,
});
// clang-format on

}  // namespace orvista::ctrl
