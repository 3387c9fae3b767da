#pragma once

// What the signal path tells the mask test, and asks of it.

#include "hardware/setup/acquisition_setup.h"
#include "runtime/hooks/installed.h"

namespace orvista {

struct tMaskVerdict {
    bool stops = false;         // the run ends with this record
    bool keepsPicture = false;  // it has to stay on the screen until its picture is taken
};

class cMaskMonitor {
public:
    virtual ~cMaskMonitor() = default;

    // A pass begins, maybe with the acquisition of the one before. False: a picture of the last record still waits for
    // its turn, so nothing may be acquired.
    virtual bool Begin(eRunMode, bool /*goesOn*/ = false) { return true; }
    virtual tMaskVerdict Check() { return {}; }  // of a new record before it is analysed, of an average afterwards
    virtual void End() {}                        // nothing more is acquired in this pass

    virtual bool SkipsAnalysis() { return false; }  // only records that fail are measured, and this one didn't
    // The automatic one that was asked for, around the record that was just processed: a new one, or the last.
    virtual void CreateMask(bool /*isNew*/) {}
};

inline cMaskMonitor& MaskMonitor() {
    return Installed<cMaskMonitor>();
}

}  // namespace orvista
