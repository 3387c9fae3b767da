// The settings that calibrate a channel's probe and find its signal.
#include "calibration/probes/borrowed_instrument.h"
#include "calibration/probes/offset_calibration.h"
#include "controls/engine.h"
#include "hardware/frontend/probe_manager.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/probe_calibration_file.h"

namespace orvista::ctrl {

namespace {

// The factor that was found, where no list leads to it. The signal stays as large as it is on the screen.
void UseFoundFactor(int unit) {
    const tProbe probe = ProbeMgr().Probe(unit);
    // A probe with a list keeps the factor that its settings choose.
    if (probe.hasList) return;
    for (cF64Ctrl* kept :
         {&chanScale[unit], &chanOffset[unit], &chanTrigLevel[unit], &chanTrigLevelHigh[unit], &chanTrigLevelLow[unit]})
        kept->Set(*kept, quiet);
    // The factor of the probe itself times that of its head: 10.1 with a head of 10 gives 101.
    chanProbeAtten[unit].Set(probe.attenuations[0] * ProbeHeadFactor(int(chanProbeHead[unit].Get())), quiet);
}

void DoProbeCal(int unit) {
    if (!IsReadyForProbes()) return;
    const cLockFrontPanel lock;
    // A probe that couldn't be demagnetized isn't calibrated, and counts as a failure like any
    // other.
    const bool done = DemagnetizeProbe(unit) && CalibrateProbe(unit);
    chanProbeCaled[unit].Set(done ? eState::on : eState::off);
    if (done) {
        // CalibrateProbe has given the instrument back by now, so the factor goes into the user's
        // own settings and not into the borrowed ones.
        UseFoundFactor(unit);
        AfterChanges([unit] { WriteProbeCalFile(unit); });
    }
    MarkCtrlList({{&chanProbeAtten, unit}, {&chanProbeConfig, unit}, {&chanOffset, unit}, {&chanYScale, unit}});
    hooks::showMessage({done ? eMessage::probeCalibrated : eMessage::probeCalFailed});
}

// Runs within the change itself, where the calibration waits for AfterChanges. MeasureProbeOffset
// returns the loan before its result is set, so the offset lands in the user's settings; without a
// signal the old offset stays.
void EffChanProbeFindSignal(cCtrl& control) {
    if (!IsReadyForProbes()) return;
    const cLockFrontPanel lock;
    if (const auto offset = MeasureProbeOffset(control.Unit()))
        chanOffset[control.Unit()].Set(*offset);
    else
        hooks::showMessage({eMessage::noSignalFound});
    chanYScale[control.Unit()].Mark();
}

}  // namespace

// clang-format off
PerChannel<cMntCtrl> chanProbeCal({
    .group = Group::chan1, .index = 5, .name = "chan#ProbeCal", .label = "Channel # Probe Cal",
    .onlyWhenSet = true,
    .onChange = [](cCtrl& control) { AfterChanges([unit = control.Unit()] { DoProbeCal(unit); }); },
});
PerChannel<cMntCtrl> chanProbeFindSignal({
    .group = Group::chan1, .index = 53, .name = "chan#ProbeFindSignal", .label = "Channel # Probe Find Signal",
    .onlyWhenSet = true, .onChange = EffChanProbeFindSignal,
});
// clang-format on

}  // namespace orvista::ctrl
