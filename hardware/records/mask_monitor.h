#pragma once

// What run control asks of the mask test, on the signal path.

#include <cstdint>

#include "hardware/setup/acquisition_setup.h"
#include "runtime/hooks/installed.h"

namespace orvista {

struct tMaskVerdict {
    bool stops = false;      // the run ends with this waveform
    bool isAnalysed = true;  // false: only waveforms that fail are measured
};

class cMaskMonitor {
public:
    virtual ~cMaskMonitor() = default;

    // Before the first waveform. True: the run's end, or the picture of a failure, still waits for its turn, and
    // nothing may be acquired.
    virtual bool Begin(eRunMode) { return false; }
    virtual tMaskVerdict Check(eRunMode) { return {}; }  // a waveform has been read, and isn't analysed yet
    virtual void End(eRunMode) {}                        // it is analysed and drawn: the run stops, or was for one only
    virtual void Abandon(eRunMode) {}                    // halted
    virtual bool HasRequestedMask() { return false; }    // an automatic mask waits for a waveform
    virtual void CreateRequestedMask() {}                // of the one that has just been read
};

inline cMaskMonitor& MaskMonitor() {
    return Installed<cMaskMonitor>();
}

}  // namespace orvista
