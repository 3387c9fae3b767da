#pragma once

#include "runtime/hooks/installed.h"

namespace orvista {

class cWfmTrace;

// The display controller. Pictures of the screen are taken by screen_snapshot.h.
class cDispDvr {
public:
    virtual ~cDispDvr() = default;

    virtual void Init() {}
    virtual void ShowSplashScreen() {}
    virtual void ShowUpdateMessage(bool /*keepText*/) {}  // on the start-up screen, until that ends
    virtual void EndSplashScreen() {}

    virtual void ClearDisplay(bool /*force*/) {}
    virtual void ClearPersistence() {}
    virtual void SetAutostore(bool) {}  // persistence: collect every plot behind the live one
    virtual bool GetDisplayMode() const { return false; }
    virtual void ClearAutostore() {}
    virtual void ForceAutostore() {}
    virtual void ReleaseAutostoreStep() {}
    virtual void SetFadeEnable(bool) {}
    virtual void SetFadeHold(bool) {}
    virtual void SetPersistenceTime(double /*seconds*/) {}

    virtual bool SaveWfmsToTrace(cWfmTrace&) { return false; }
    virtual void DisplayTrace(const cWfmTrace&) {}
    virtual void ClearTrace() {}
    virtual void ShowTracePlane() {}

    virtual void SetHwMaskPlane(bool /*enable*/, int /*channel, else all*/) {}

    // With zoom the main window ends in the middle. It counts in normal time mode only, not in roll or XY.
    virtual void SetLastMainLine(bool /*zoom*/) {}
    virtual void SetTransferLines(bool /*zoom*/, bool /*zoomOfLastAcquisition*/) {}
};

inline cDispDvr& DispDvr() {
    return Installed<cDispDvr>();
}

}  // namespace orvista
