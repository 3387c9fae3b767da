#pragma once

#include <cstdint>
#include <span>

#include "runtime/hooks/installed.h"

namespace orvista {

struct tMaskRegions;

// Compares every plotted column with the mask and counts what fails.
class cMaskDriver {
public:
    virtual ~cMaskDriver() = default;

    virtual void initTest() {}
    virtual void setPeakDetect(bool) {}
    virtual void setTestConfig(std::uint32_t) {}
    virtual void setTestEnable(bool) {}
    virtual void setTestIntent() {}
    virtual bool isTestOn() const { return false; }
    virtual void setMinAverages(std::uint32_t) {}
    virtual bool hasFailure() { return false; }
    virtual void setSource(int /*channel*/) {}
    virtual int getSource() const { return -1; }
    virtual void readCounts(std::span<std::uint64_t, 4> /*tested*/, std::span<std::uint64_t, 4> /*failed*/,
                            bool /*settle*/) {}
    virtual void readLatchedCounts(std::span<std::uint64_t, 4> /*tested*/, std::span<std::uint64_t, 4> /*failed*/) {}
    virtual void restoreCounts(std::span<const std::uint64_t, 4>, std::span<const std::uint64_t, 4>) {}
    virtual void clearCounters() {}
    virtual void clearRegionCounts(bool /*all*/) {}
    virtual void strobeFailMarker() {}
    virtual void pulseMaskInterrupt() {}
    virtual bool loadMask(const tMaskRegions&) { return false; }
};

inline cMaskDriver& MaskDriver() {
    return Installed<cMaskDriver>();
}

}  // namespace orvista
