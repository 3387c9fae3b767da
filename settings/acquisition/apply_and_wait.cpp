#include "settings/acquisition/apply_and_wait.h"

#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/reference_clock.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/math/results.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

void ResolveAndApply() {
    ResolveCtrlSys();
    DvrChanges().UpdateSourceSets();
}

void SetAcqMode(eAcqMode mode, bool isRealtime, int averages) {
    acqMode.Set(mode);
    if (mode == eAcqMode::averaging) avgCount.Set(averages);
    realtime.Set(isRealtime ? eState::on : eState::off);
    autoSampleRate.Set(eState::on);
}

bool doMeas(std::chrono::nanoseconds limit) {
    doDisableSigPath();
    ResolveAndApply();
    if (!isAcqRunning()) return false;
    doEnableSigPath();
    const auto pass = WaitForSigPathPark(limit);
    doDisableSigPath();
    PublishMathResults();
    return pass == eSigPathPass::digitized || pass == eSigPathPass::singleDigitized;
}

bool SetRunMode(eRunMode mode, std::chrono::nanoseconds limit) {
    doDisableSigPath();
    runMode.Set(mode);
    AcqSetup().Changes().Mark(eChange::restart);
    const bool complete = doMeas(limit);
    runMode.Set(eRunMode::stopped);
    return complete;
}

bool ResolveApplyAndRun() {
    doDisableSigPath();
    ResolveAndApply();
    if (!IsPllLockScanIdle()) return false;
    if (!isAcqRunning()) {
        const bool isProcessed = RequestSigPathReprocess();
        PublishMathResults();
        return isProcessed;
    }
    const eRunMode before = runMode;
    runMode.Set(eRunMode::digitize);
    const bool complete = doMeas();
    runMode.Set(before == eRunMode::running ? before : eRunMode::stopped);
    return complete;
}

eCapture TurnOnCaptureSources(cSourceSet sources, std::chrono::nanoseconds limit) {
    doDisableSigPath();
    ResolveAndApply();
    if (timeMode != eTimeMode::normal || !runMode.Allows(eRunMode::digitize)) return eCapture::notPossible;
    if (sources.IsEmpty()) sources = SignalSources().displayed.Get();
    SetSourcesOn(sources.IsEmpty() ? SignalSources().available.Get() : sources);
    persistMode.Set(ePersistMode::off);
    return SetRunMode(eRunMode::digitize, limit) ? eCapture::done : eCapture::failed;
}

}  // namespace orvista::ctrl
