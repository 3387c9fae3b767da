#pragma once

// Pictures of waveforms that fail, which upper rooms save or print.

#include "runtime/hooks/installed.h"

namespace orvista {

class cFailurePictures {
public:
    virtual ~cFailurePictures() = default;

    virtual bool IsBusy() { return false; }  // with the one before
    // On the user-interface thread, with the signal path halted: as the screen is now.
    virtual void Save() {}
    virtual void Print() {}
};

inline cFailurePictures& FailurePictures() {
    return Installed<cFailurePictures>();
}

}  // namespace orvista
