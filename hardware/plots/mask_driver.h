#pragma once

#include <atomic>
#include <string>

#include "hardware/records/mask_test.h"

namespace orvista {

// The comparison in the acquisition ASICs. They count in 32 bits; what they have counted is followed in 64.
class cHoskarMaskDriver final : public cMaskDriver {
public:
    void initTest();  // nothing fails
    void setPeakDetect(bool on) override;
    void setTestConfig(std::uint32_t keepsFailure) override;
    void setTestEnable(bool on) override;
    bool isTestOn() const override { return mIsOn; }
    void setMinAverages(std::uint32_t count) override;
    bool hasFailure() override;
    void setSource(int channel) override;
    int getSource() const override { return mSource; }
    void readCounts(tCounts& tested, tCounts& failed) override;
    void clearCounters() override;
    void strobeFailMarker() override;
    bool loadMask(const tMaskRows& mask) override;

    std::string StatusPage() override;

private:
    void ApplyEnables();

    std::atomic<bool> mIsOn = false;
    bool mIsPeakDetect = false;
    int mSource = 0;
    tCounts mTested{}, mFailed{};
};

}  // namespace orvista
