/*
 * Declares the display driver behind the cDispDvr interface, together with the state that its
 * calls share. Construction only stores the panel choice; Init must run before the other calls
 * have a programmed display to work on. A single lock guards the settings and the register copies.
 */
#pragma once

#include <mutex>
#include <string>

#include "hardware/screen/display_controller.h"

namespace orvista {

// The panel: 0 XGA, 1 SVGA, 2 QVGA, 3 VGA.
inline constexpr int kVgaPanel = 3;

// Programs the display controller: panel timing, memory layout, collected and stored traces, fading, mask planes.
class cHoskarDispDvr : public cDispDvr {
public:
    // Touches no hardware.
    explicit cHoskarDispDvr(int panel = kVgaPanel, bool alternateTiming = false);

    void Init() override;
    void ShowSplashScreen() override;
    void ShowUpdateMessage(bool keepText) override;
    void EndSplashScreen() override;

    void ClearDisplay(bool force) override;
    void ClearPersistence() override;
    void SetAutostore(bool on) override;
    bool GetDisplayMode() const override;
    void ClearAutostore() override;
    void ForceAutostore() override;
    // Ends the step that ForceAutostore began.
    void ReleaseAutostoreStep() override;
    void SetFadeEnable(bool on) override;
    void SetFadeHold(bool on) override;
    void SetPersistenceTime(double seconds) override;

    bool SaveWfmsToTrace(cWfmTrace& trace) override;
    void DisplayTrace(const cWfmTrace& trace) override;
    void ClearTrace() override;
    void ShowTracePlane() override;

    void SetHwMaskPlane(bool enable, int channel) override;

    void SetLastMainLine(bool zoom) override;
    void SetTransferLines(bool zoom, bool zoomOfLast) override;

private:
    using tGuard = std::lock_guard<std::recursive_mutex>;
    // Defined in the source file, as only the private functions there use it.
    struct tTiming;
    static tTiming TimingOf(int panel, bool alternate);
    void ProgramTiming(const tTiming& timing);
    void ProgramMemory();
    void WriteAutostore(std::uint32_t value);
    void SetFadeBit(std::uint32_t bit, bool on);
    void SwitchTracePlane(bool on);
    void WriteTracePlane(const cWfmTrace& trace);

    // Fixed for the driver's life, since timing is derived from both again whenever it is needed.
    const int mPanel;
    const bool mAlternateTiming;
    // Recursive, because SetAutostore calls ClearAutostore while it holds the lock.
    mutable std::recursive_mutex mLock;  // settings, signal path and remote commands come here
    // The erase bit is taken out once the erase is over, so later writes don't repeat it.
    std::uint32_t mAutostore = 0;        // as last written
    std::uint32_t mPixelMemory = 0;
    // The last request to SetAutostore, which GetDisplayMode returns.
    bool mAutostoreOn = false;
    bool mSplashShown = false;
    std::string mMessage;
};

std::string DisplayStatusPage(bool detail);  // how traces fade

}  // namespace orvista
