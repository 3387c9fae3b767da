#pragma once

// Switches the acquisition hardware on and off in order. Other drivers start after it, as services of their own.

#include "runtime/os_sync.h"

namespace orvista {

class cPellinHwMgr {
public:
    void Open();  // the FPGA and its interrupts
    void Init();  // clocks, then the ASICs
    void ShutDown();

    // Every 20 ms the converters' clocks are synchronised anew. Calibrations and meters suspend that; it nests.
    void StartPeriodicCal();
    void SuspendPeriodicCal();
    void ResumePeriodicCal();

    void SwitchDisplay(bool on);  // the panel's picture

private:
    Os::cLock mCalLock{"sPeriodicCal"};
    bool mCalStarted = false;
    int mCalSuspensions = 0;
};

cPellinHwMgr& HwMgr();

// Suspends the synchronisation for a scope.
class cSuspendPeriodicCal {
public:
    cSuspendPeriodicCal() { HwMgr().SuspendPeriodicCal(); }
    ~cSuspendPeriodicCal() { HwMgr().ResumePeriodicCal(); }
    cSuspendPeriodicCal(const cSuspendPeriodicCal&) = delete;
    cSuspendPeriodicCal& operator=(const cSuspendPeriodicCal&) = delete;
};

}  // namespace orvista
