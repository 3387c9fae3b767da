#pragma once

// Four reciprocal counters: each counts whole periods of its input and the reference clock meanwhile. The first one
// measures a source in the background, the second one signals inside the ASIC; the others belong to the counter meter
// and to autoscale.

#include <cstdint>
#include <mutex>

#include "controls/signal_sources.h"
#include "registers/frequency_counters.h"
#include "runtime/timer.h"

namespace orvista {

enum class eCounterUnit : std::uint8_t { background, internal, meter, autoscale };
using reg::eCounterStatus;

class cHoskarCounterDriver {
public:
    // In the background: Start, then GetResult every GetUpdatePeriodMs until it isn't pending any more.
    enum eResult { pending = 0, measured = 1, noSignal = 2 };
    void Start(eChanId source, double seconds);  // the whole measurement; the gate is open for half of it
    eResult GetResult(double& frequency, double& resolution) const;  // Hz; a frequency of -1: no signal
    std::uint32_t GetUpdatePeriodMs() const;

    // The ASIC's own signals (reg::eCounterSignal); takes twice the gate time.
    eCounterStatus MeasureSignal(double& frequency, int signal, double gateSeconds);
    double MeasureInternal(double gateSeconds);  // triggers; 0 when there are too few

    // One unit, step by step: configure, arm, wait, stop, and read once the status is complete.
    void ConfigureSource(eCounterUnit unit, eChanId source);
    void ArmUnit(eCounterUnit unit);   // opens the gate
    void StopUnit(eCounterUnit unit);  // closes it after the period that is under way
    eCounterStatus ReadStatus(eCounterUnit unit) const;
    std::uint32_t ReadTriggerCount(eCounterUnit unit) const;
    void ComputeFrequency(eCounterUnit unit, double& frequency, double& resolution) const;

    void Stop();  // ends the background measurement

private:
    void Update();

    mutable std::mutex mLock;  // the background measurement
    bool mGateOpen = false, mValid = false;
    std::int64_t mGateOpened = 0;
    double mFrequency = 0, mResolution = 0;
    std::uint32_t mUpdatePeriodMs = 0;
    std::mutex mInternalLock;
    Os::cTimer mTimer{"sUpdateCounter", std::chrono::milliseconds(0), [this] { Update(); }};
};

cHoskarCounterDriver& CounterDriver();

}  // namespace orvista
