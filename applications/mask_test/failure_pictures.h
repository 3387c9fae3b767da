#pragma once

// Pictures of waveforms that fail, and logged records, which upper rooms save or print.

#include "controls/enumerations/save_format.h"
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

    // Records that are logged: in the same format until the end, whatever is saved otherwise.
    virtual eSaveFormatId LogFormat() { return {}; }
    virtual void Log(eSaveFormatId) {}
};

inline cFailurePictures& FailurePictures() {
    return Installed<cFailurePictures>();
}

}  // namespace orvista
