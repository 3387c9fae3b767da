/*
 * Drives counter units that count periods of an input and ticks of a reference clock, and makes a
 * frequency of the ratio. A unit goes through configuring, arming, stopping and a status check
 * before ComputeFrequency. Start does this on a timer, where one tick closes the gate and later
 * ones poll for the result; MeasureSignal does it while its caller waits. These two use different
 * units and so have a lock each, while the step-by-step methods take none.
 */
#include "hardware/meters/frequency_counter.h"

#include <algorithm>
#include <chrono>

#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/trigger_source_table.h"
#include "runtime/clocks.h"
#include "runtime/platform_profile.h"

namespace orvista {

using namespace reg;

namespace {

// Control and count registers lie three apart from unit to unit, status registers one apart: the
// meter, unit 2, has its control at freq_cntr1 + 6.
reg::Asic ControlReg(eCounterUnit unit) {
    return reg::freq_cntr1 + 3 * static_cast<int>(unit);
}

// The external and auxiliary inputs share a code. A source that is neither analog nor one of these
// has to be digital.
int InputCode(eChanId source) {
    if (kAnalogSources.IsMember(source)) return CounterInputOfComparator(ScopeInputOf(source, 0));
    if (source == eChanId::ext || source == eChanId::aux) return counterExternal;
    return BitOfDigital(source);
}

double ReferenceClock() {
    return PlatformProfile().sampleRate > 4.5e9 ? 156.25e6 : 125e6;
}

}  // namespace

cHoskarCounterDriver& CounterDriver() {
    static cHoskarCounterDriver driver;
    return driver;
}

void cHoskarCounterDriver::Start(eChanId source, double seconds) {
    // Half the measurement in ms, at least 1: for 1 s, the tick after 500 ms closes the gate and
    // the next one reads the result.
    const auto period = std::chrono::milliseconds(std::max(static_cast<int>(static_cast<float>(seconds) * 500.0f), 1));
    mTimer.Stop();
    const std::scoped_lock hold(mLock);
    mUpdatePeriodMs = static_cast<std::uint32_t>(period.count());
    ConfigureSource(eCounterUnit::background, source);
    mValid = false;
    mGateOpen = true;
    mGateOpened = ReadPerfCounter();
    ArmUnit(eCounterUnit::background);
    mTimer.SetPeriod(period);
    mTimer.Restart();
}

void cHoskarCounterDriver::Stop() {
    // Called without mLock, since Update takes it: to hold it while waiting for a tick under way
    // would block both.
    mTimer.End();
}

void cHoskarCounterDriver::Update() {
    const std::scoped_lock hold(mLock);
    if (mGateOpen) {
        // A tick of the measurement before this one may still come after the start.
        if (ReadPerfCounter() - mGateOpened < std::int64_t{mUpdatePeriodMs} * 500'000) return;
        StopUnit(eCounterUnit::background);
        mGateOpen = false;
        return;
    }
    if (mValid) return;
    switch (ReadStatus(eCounterUnit::background)) {
        case eCounterStatus::complete:
            ComputeFrequency(eCounterUnit::background, mFrequency, mResolution);
            break;
        case eCounterStatus::idle:
        case eCounterStatus::noSignal:
            mFrequency = -1;
            break;
        default:
            // Not finished yet, so the timer goes on and the next tick looks again.
            return;
    }
    mValid = true;
    mTimer.Stop();
}

cHoskarCounterDriver::eResult cHoskarCounterDriver::GetResult(double& frequency, double& resolution) const {
    const std::scoped_lock hold(mLock);
    frequency = mFrequency;
    resolution = mResolution;
    // While the result is pending, both values are still those of the measurement before, or 0.
    return !mValid ? pending : mFrequency < 0 ? noSignal : measured;
}

std::uint32_t cHoskarCounterDriver::GetUpdatePeriodMs() const {
    const std::scoped_lock hold(mLock);
    return mUpdatePeriodMs;
}

eCounterStatus cHoskarCounterDriver::MeasureSignal(double& frequency, int signal, double gateSeconds) {
    constexpr eCounterUnit unit = eCounterUnit::internal;
    const std::scoped_lock hold(mInternalLock);
    StopUnit(unit);
    Hoskar().WriteRef(masterAsic, ControlReg(unit),
                      countsPeriods | counterRestart | counterInput(firstCounterSignal + signal));
    ArmUnit(unit);
    Settling().Wait(gateSeconds);
    StopUnit(unit);
    // The gate closes after the period under way, so the second wait lets that one finish. If it
    // doesn't, the status isn't complete and the frequency stays 0.
    Settling().Wait(gateSeconds);
    const eCounterStatus status = ReadStatus(unit);
    frequency = 0;
    double resolution;
    if (status == eCounterStatus::complete) ComputeFrequency(unit, frequency, resolution);
    return status;
}

double cHoskarCounterDriver::MeasureInternal(double gateSeconds) {
    double frequency = 0;
    MeasureSignal(frequency, triggerSignal, gateSeconds);
    return frequency;
}

void cHoskarCounterDriver::ConfigureSource(eCounterUnit unit, eChanId source) {
    const eTrigUser user = eTrigUser::counter1 + static_cast<int>(unit);
    TrigSources().MaskTrigSources(user);
    TrigSources().UseSource(user, source);
    TrigSources().WriteTrigSources();
    StopUnit(unit);
    // The value lacks the gate bit, so nothing is counted until ArmUnit.
    Hoskar().WriteRef(masterAsic, ControlReg(unit), countsPeriods | counterInput(InputCode(source)));
}

void cHoskarCounterDriver::ArmUnit(eCounterUnit unit) {
    // The restart bit is cleared in a write of its own before the gate opens. The gate should be
    // closed by then, or the second write doesn't change its bit.
    const std::uint32_t control = Hoskar().ReadRef(masterAsic, ControlReg(unit)) & ~counterRestart;
    Hoskar().WriteRef(masterAsic, ControlReg(unit), control);
    Hoskar().WriteRef(masterAsic, ControlReg(unit), control | counterGate);
}

void cHoskarCounterDriver::StopUnit(eCounterUnit unit) {
    Hoskar().ChangeRef(masterAsic, ControlReg(unit), counterGate, 0);
}

eCounterStatus cHoskarCounterDriver::ReadStatus(eCounterUnit unit) const {
    return counterStatus.Of(Hoskar().ReadRef(masterAsic, reg::status_cntr1 + static_cast<int>(unit)));
}

std::uint32_t cHoskarCounterDriver::ReadTriggerCount(eCounterUnit unit) const {
    return Hoskar().ReadRef(masterAsic, reg::trg_count_cntr1 + 3 * static_cast<int>(unit));
}

void cHoskarCounterDriver::ComputeFrequency(eCounterUnit unit, double& frequency, double& resolution) const {
    constexpr double countsUnsure = 20, bestRatio = 1e-7;
    const double periods = ReadTriggerCount(unit);
    const double time = Hoskar().ReadRef(masterAsic, reg::ref_count_cntr1 + 3 * static_cast<int>(unit));
    frequency = periods > 0 && time > 0 ? periods / time * ReferenceClock() : 0;
    // 1000 periods in 12.5 million ticks of 125 MHz are 10 kHz, unsure by 20 / 12.5e6 of that,
    // 0.016 Hz. From 200 million ticks on the ratio stays at 1e-7. With a count of 0, resolution
    // isn't written and keeps the caller's value.
    if (frequency > 0) resolution = frequency * std::max(countsUnsure / time, bestRatio);
}

}  // namespace orvista
