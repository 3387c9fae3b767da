#pragma once

#include <atomic>
#include <string>

#include "hardware/records/mask_test.h"

namespace orvista {

// The comparison in the acquisition ASICs. They count in 32 bits; what they have counted is followed in 64.
class cHoskarMaskDriver final : public cMaskDriver {
public:
    void InitTest();  // nothing fails
    void SetPeakDetect(bool on) override;
    void SetTestConfig(std::uint32_t keepsFailure) override;
    void SetTestEnable(bool on) override;
    bool IsTestOn() const override { return mIsOn; }
    void SetMinAverages(std::uint32_t count) override;
    bool HasFailure() override;
    void SetSource(int channel) override;
    int GetSource() const override { return mSource; }
    void ReadCounts(tCounts& tested, tCounts& failed) override;
    void ClearCounters() override;
    void StrobeFailMarker() override;
    bool LoadMask(const tMaskRows& mask) override;

    std::string StatusPage() override;

private:
    void ApplyEnables();

    std::atomic<bool> mIsOn = false;
    bool mIsPeakDetect = false;
    int mSource = 0;
    tCounts mTested{}, mFailed{};
};

}  // namespace orvista
