/*
 * Fits the scope to the calibration signal and measures times and levels on it for the calibration
 * steps. Both setups go through a fit that measures top and base with a rough scale, then sets up
 * again around the middle it has found. Results come through Measure, which also asks whether
 * somebody has cancelled and remembers it, so later calls return at once. A caller runs one of the
 * setups before it relies on the levels.
 */
#include "calibration/times/time_bench.h"

#include "calibration/calibration_steps.h"
#include "controls/engine.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/generator/calibrator.h"
#include "hardware/records/signal_path.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/known_triggers.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {

using namespace ctrl;

void cTimeBench::SetupCalScope(double range) {
    constexpr int records = 8;
    HaltSigPath();
    const eImpedance impedance = PlatformProfile().HasFiftyOhm() ? eImpedance::fiftyOhm : eImpedance::oneMegohm;
    for (int i = 0; i < PlatformProfile().analogChannels; ++i) {
        chanBwLimit[i].Set(eBwLimit::off);
        chanCoupling[i].Set(eCoupling::dc);
        chanImpedance[i].Set(impedance);
        // A skew left in the control would shift the times that are to be measured.
        chanSkew[i].Set(0);
        chanInvert[i].Set(eState::off);
        SetChanScaleOffset(eChanId::ch1 + i, mScale, mLevel);
    }
    SetupTimebase(range, -0.1 * range, eTimeRef::center);
    SetupEdgeTrigger(eChanId::ch1, eSlope::positive, mLevel);
    trigCoup.Set(eCoupling::dc);
    trigHfRej.Set(eBwLimit::off);
    trigNRej.Set(eNRejLimit::off);
    SetAcqMode(eAcqMode::averaging, true, records);
    runMode.Set(eRunMode::running);
    ResolveAndApply();
    Settling().WaitMilliseconds(20);
}

bool cTimeBench::FitToSignal() {
    cCtrlEngineOperator::Get().RecallDefault(false);
    mScale = 0.8;
    mLevel = 0.3;
    StartCalSquare({.frequency = 1e6, .width = 50e-9});
    // Ten periods on the screen for top and base, with the rough scale and level from above.
    SetupCalScope(10e-6);
    const auto top = Measure({.type = eMeasType::top});
    if (!top) return Fail("FAILED!  Top meas failed to return good value"), false;
    CalLog().Line("    Top       : %f", *top);
    const auto base = Measure({.type = eMeasType::base});
    if (!base) return Fail("FAILED!  Base meas failed to return good value"), false;
    CalLog().Line("    Base      : %f", *base);
    mTop = *top;
    mBase = *base;
    mLevel = (mTop + mBase) / 2;
    // The signal takes three quarters of the screen: a top of 0.6 V and a base of 0 V give a scale
    // of 0.8 V and a level of 0.3 V. SetupCalScope reads both, so they have to be set before it.
    mScale = (mTop - mBase) * 4 / 3;
    SetupCalScope(100e-9);
    return true;
}

bool cTimeBench::SetupVertical() {
    if (!FitToSignal()) return false;
    CalLog().Line("  Final Trig Lvl : %f", mLevel);
    CalLog().Line("  Final Scale    : %f", mScale);
    return true;
}

bool cTimeBench::SetupForDelays() {
    CalLog().Line("--- Vertical Settings ---");
    if (!FitToSignal()) return false;
    CalLog().Line("  Final Scale : %f", mScale);
    CalLog().Line("  Final Offset (POS_SLOPE): %f", mLevel);
    CalLog().Line("  Final Offset (NEG_SLOPE): %f", mLevel);
    // The fit used pulses of 50 ns. Now each level lasts half a period, so one edge stands alone
    // on the 50 ns screen.
    StartCalSquare({.frequency = 1e6, .width = 500e-9});
    SetupTimebase(50e-9, 0, eTimeRef::center);
    return true;
}

// Each call moves the progress on, and a cancel is noticed only here.
std::optional<double> cTimeBench::Measure(const tMeasDefinition& definition) {
    mIsCancelled = mIsCancelled || !CalProgressTick();
    if (mIsCancelled) return {};
    acqXConfig.Mark();  // with the factors that were found until now
    const auto result = InstallMeasurement(definition);
    if (!result || result->status != eMeasStatus::ok) return {};
    return result->value;
}

std::optional<double> cTimeBench::MeasureTVolt(eSlope edge) {
    return Measure({.type = eMeasType::timeAtValue, .level = mLevel, .crossing = edge == eSlope::negative ? -1 : 1});
}

eCalResult cTimeBench::Fail(const char* reason) const {
    if (!mIsCancelled) CalLog().Line("%s", reason);
    return WhyNot();
}

}  // namespace orvista
