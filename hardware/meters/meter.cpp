/*
 * Runs a voltmeter and a counter on one source, both serviced by a timer. A tick moves the
 * counter's gate along, tells the voltmeter whether a count has ended, and signals an event when
 * the voltmeter reports something. cMeter calls both under its lock, so cCntr has none of its own.
 * A source other than none means that they are running.
 */
#include "hardware/meters/meter.h"

#include <utility>

#include "hardware/chips/settling_manager.h"
#include "runtime/os_sync.h"
#include "runtime/services.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using reg::eCounterStatus;

// These limits are numbers of service calls, so they hold as times only if Service comes once per
// servicePeriod.
constexpr int gate = 160ms / servicePeriod, longestCount = 20s / servicePeriod;
constexpr double gateDelay = 500;  // us, until the status tells of a gate's change
constexpr eCounterUnit unit = eCounterUnit::meter;

const cServiceEntry service({
    .place = eService::hardware,
    .name = "meters",
    .after = "acquisition hardware",
    .start = [](std::string&) { return true; },
    .stop = [] { Meter().ShutDown(); },
});

}  // namespace

// --- Counter

void cCntr::Start(eChanId source) {
    CounterDriver().ConfigureSource(unit, source);
    mFrequency = mResolution = 0;
    mIsFresh = false;
    OpenGate();
}

void cCntr::Stop() {
    CounterDriver().StopUnit(unit);
}

eCounterStatus cCntr::OpenGate() {
    mGateLeft = mSilenceLeft = gate;
    mCounting = 0;
    CounterDriver().ArmUnit(unit);
    Settling().WaitMicroseconds(gateDelay);
    return CounterDriver().ReadStatus(unit);
}

eCounterStatus cCntr::CloseGate() {
    CounterDriver().StopUnit(unit);
    Settling().WaitMicroseconds(gateDelay);
    return CounterDriver().ReadStatus(unit);
}

bool cCntr::Update() {
    // The counts are read before the gate opens for the next measurement.
    CounterDriver().ComputeFrequency(unit, mFrequency, mResolution);
    mIsFresh = true;
    OpenGate();
    return true;
}

bool cCntr::Service() {
    eCounterStatus status = CounterDriver().ReadStatus(unit);
    if (status == eCounterStatus::counting) {
        mSilenceLeft = gate;
        // This is 0 once per gate and negative afterwards, so the gate isn't closed again while
        // the last period runs out.
        if (--mGateLeft == 0) status = CloseGate();
        // The period that it waits for may never end.
        if (status == eCounterStatus::counting && ++mCounting > longestCount) {
            // Gives this count up and begins another. The voltmeter still gets its true, with the
            // frequency as it was.
            CloseGate();
            OpenGate();
            return true;
        }
    }
    if (status == eCounterStatus::complete) return Update();
    if (status == eCounterStatus::idle) return OpenGate(), false;
    // What remains is silence: after as many silent calls as a gate lasts, true lets the voltmeter
    // go on without a count.
    if (status == eCounterStatus::counting || --mSilenceLeft > 0) return false;
    mSilenceLeft = gate;
    return true;
}

bool cCntr::TakeFresh() {
    return std::exchange(mIsFresh, false);
}

// --- Both

cMeter& Meter() {
    static cMeter meter;
    return meter;
}

void cMeter::Start(eChanId source) {
    const std::scoped_lock hold(mLock);
    // A second Start changes nothing, even for another source; Stop has to come first.
    if (mSource != eChanId::none) return;
    mSource = source;
    mVoltmeter.Start(source);
    mCounter.Start(source);
    mTimer.Restart();
}

void cMeter::Stop() {
    const std::scoped_lock hold(mLock);
    if (std::exchange(mSource, eChanId::none) == eChanId::none) return;
    mTimer.Stop();
    mCounter.Stop();
    mVoltmeter.Stop();
}

// The timer ends without the lock: it waits for a service that is under way.
void cMeter::ShutDown() {
    Stop();
    mTimer.End();
}

eChanId cMeter::Source() const {
    const std::scoped_lock hold(mLock);
    return mSource;
}

void cMeter::Clear() {
    const std::scoped_lock hold(mLock);
    mVoltmeter.Clear();
}

void cMeter::Service() {
    const std::scoped_lock hold(mLock);
    // A tick may still arrive after Stop has released the lock.
    if (mSource == eChanId::none) return;
    const bool isCounted = mCounter.Service();
    if (mVoltmeter.Service(isCounted, mCounter.Frequency())) Os::SignalEvent(Os::eEvent::voltmeter);
}

tMeterResults cMeter::TakeResults() {
    const std::scoped_lock hold(mLock);
    tMeterResults results = mVoltmeter.Results();
    // Returns before TakeFresh, so a new frequency stays marked as fresh until there is a reading
    // to go with it.
    if (mSource == eChanId::none || !results.HasReading()) return {};
    results.frequency = mCounter.Frequency();
    results.frequencyResolution = mCounter.Resolution();
    results.isFresh = mCounter.TakeFresh();
    return results;
}

}  // namespace orvista
