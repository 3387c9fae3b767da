#pragma once

// The voltmeter and the counter that tells its signal's frequency. Both work beside the acquisition, on one channel,
// and have new results about six times a second: event `voltmeter`.

#include <mutex>

#include "controls/signal_sources.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/meters/voltmeter.h"
#include "runtime/timer.h"

namespace orvista {

inline constexpr std::chrono::milliseconds servicePeriod(10);

// Counts a channel's frequency over and over, in gates of 160 ms and whole periods.
class cCntr {
public:
    void Start(eChanId source);
    void Stop();
    bool Service();  // true when a count has ended, or when there has been nothing to count for a gate's time

    double Frequency() const { return mFrequency; }  // the last one that was counted; 0: none
    double Resolution() const { return mResolution; }
    bool TakeFresh();  // whether one was counted since the last question

private:
    reg::eCounterStatus OpenGate();
    reg::eCounterStatus CloseGate();
    bool Update();

    int mGateLeft = 0, mSilenceLeft = 0, mCounting = 0;  // in services
    double mFrequency = 0, mResolution = 0;
    bool mIsFresh = false;
};

class cMeter {
public:
    void Start(eChanId source);  // no effect while it runs
    void Stop();
    void Clear();  // the channel's settings have changed: volts begin anew
    void ShutDown();
    eChanId Source() const;  // none: it doesn't run

    tMeterResults TakeResults();  // the last ones; none right after a start or a change

private:
    void Service();

    mutable std::mutex mLock;
    eChanId mSource = eChanId::none;
    cDmm mVoltmeter;
    cCntr mCounter;
    Os::cTimer mTimer{"sMeterTimer", servicePeriod, [this] { Service(); }};
};

cMeter& Meter();

}  // namespace orvista
