#pragma once

// Each ASIC has a frame manager for its analog and one for its digital path. They take acquisitions into frames, and
// draw them. All get the same commands and must always agree.

#include <atomic>

#include "hardware/screen/plots.h"
#include "runtime/os_sync.h"

namespace orvista {

class cHoskFrameMgr final : public cFrameMgr {
public:
    cHoskFrameMgr();  // the ASICs answer

    void SetMode(eAcqRoutine routine, bool zoom) override;
    void SetVectors(bool on) override;
    void SetSeries(bool on) override;

    bool Arm() override;
    void StartPlots() override;
    void Stop() override;
    void Finish() override;

    void Resume() override;
    void EnsurePaused() override;
    void ResumeAndPause() override;
    void Redraw() override;

    bool SetHold(bool on) override;
    bool IsHoldActive() const override { return mHeld; }

private:
    void SetOption(std::uint32_t option, bool on);
    bool IsRolling() const { return mOrder == 0; }
    void Pause();
    void EndHold();

    Os::cLock mLock{"frames"};  // the picture may be frozen while the signal path acquires
    std::uint32_t mConfig;      // fm_configC between the commands
    std::uint32_t mOrder;       // fm_configA
    bool mPaused = true;
    std::atomic<bool> mHeld = false;
};

}  // namespace orvista
