#pragma once

// Pictures of waveforms that fail, which upper rooms save or print.

#include "runtime/hooks/installed.h"

namespace orvista {

class cFailurePictures {
public:
    virtual ~cFailurePictures() = default;

    // As the folder and the printers are now.
    virtual bool CanSave() { return false; }
    virtual bool CanPrint() { return false; }

    virtual bool IsBusy() { return false; }  // with the one before
    // On the user-interface thread, with the signal path halted: as the screen is now.
    virtual void Save() {}
    virtual void Print() {}

    // For who saves again and again: while on, no file replaces the one before.
    virtual void KeepAllFiles(bool) {}
};

inline cFailurePictures& FailurePictures() {
    return Installed<cFailurePictures>();
}

}  // namespace orvista
