#pragma once

// Every 20 ms the converters' clocks are synchronised anew. Calibrations and meters suspend that; it nests.

namespace orvista {

void StartPeriodicCal();
void StopPeriodicCal();
void SuspendPeriodicCal();
void ResumePeriodicCal();

void ResyncAdcClocks();  // once, now

// Suspends the synchronisation for a scope.
class cSuspendPeriodicCal {
public:
    cSuspendPeriodicCal() { SuspendPeriodicCal(); }
    ~cSuspendPeriodicCal() { ResumePeriodicCal(); }
    cSuspendPeriodicCal(const cSuspendPeriodicCal&) = delete;
    cSuspendPeriodicCal& operator=(const cSuspendPeriodicCal&) = delete;
};

}  // namespace orvista
