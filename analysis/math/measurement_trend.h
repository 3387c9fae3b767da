#pragma once

// Results of a measurement as a curve: one for each cycle of a signal, or one for each acquisition.

#include <atomic>

#include "analysis/math/math_job.h"
#include "controls/signal_sources.h"

namespace orvista {

eMathErrorMsg ChartTrend(tMathJob& job);

eMathErrorMsg ChartLog(tMathJob& job);
void ClearMeasurementLog();

// A sweep over frequencies logs one result for each of them. It says when: whatever else is acquired or looked at anew
// adds nothing, until the sweep is dropped.
class cLogSweep {
public:
    void Begin() { mIsOn = true, mWanted = false, mLogged = 0, mClipped.Set({}); }
    void Drop() { mIsOn = false; }
    void Want() { mWanted = true; }         // the next record's result
    int Logged() const { return mLogged; }  // results
    // Sources that were too large for one; Begin and Forgive forget them.
    cSourceSet Clipped() const { return mClipped.Get(); }
    void Forgive() { mClipped.Set({}); }
    bool IsSilent() const { return mIsSilent; }  // the last result's first source had no signal

private:
    friend eMathErrorMsg ChartLog(tMathJob& job);
    std::atomic<bool> mIsOn = false, mWanted = false, mIsSilent = false;
    std::atomic<int> mLogged = 0;
    cSharedSourceSet mClipped;
};
cLogSweep& LogSweep();

}  // namespace orvista
