#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "runtime/hooks/installed.h"

namespace orvista {

// Where no waveform may go, for each column of the graticule. Rows are those of the plotter: 29 is the lowest one, 227
// the highest, 25 make a division.
struct tMaskRows {
    static constexpr int kColumns = 640, kLowest = 29, kHighest = 227;
    static constexpr std::uint8_t kNoTop = 255, kNoBottom = 0;
    using tLimits = std::array<std::uint8_t, kColumns>;

    // A region in the middle of the screen; several share one when each has columns of its own.
    struct tBlock {
        int left = 0, right = kColumns - 1;
        tLimits lower{}, upper{};  // fails between the two; equal: nowhere
    };

    tMaskRows() { top.fill(kNoTop); }

    bool isValid = false;  // there is a mask
    tLimits top;           // fails above
    tLimits bottom{};      // fails below
    std::array<tBlock, 2> blocks;
};

// Compares every column of a waveform with the mask, and counts what fails.
class cMaskDriver {
public:
    static constexpr int kAllChannels = 39;
    using tCounts = std::array<std::uint64_t, 4>;  // by channel

    virtual ~cMaskDriver() = default;

    virtual void SetPeakDetect(bool) {}
    virtual void SetTestConfig(std::uint32_t /*keepsFailure*/) {}
    virtual void SetTestEnable(bool) {}
    virtual bool IsTestOn() const { return false; }
    virtual void SetMinAverages(std::uint32_t) {}
    virtual bool HasFailure() { return false; }  // since the marker was strobed
    virtual void SetSource(int /*channel*/) {}   // 0 to 3, or all
    virtual int GetSource() const { return -1; }
    virtual void ReadCounts(tCounts& /*tested*/, tCounts& /*failed*/) {}  // of all channels at one moment
    virtual void ClearCounters() {}
    virtual void StrobeFailMarker() {}  // forgets that something has failed; the next average begins
    virtual bool LoadMask(const tMaskRows&) { return false; }  // false: there is none in it
    virtual std::string StatusPage() { return {}; }            // what it has set and counted, for service
};

inline cMaskDriver& MaskDriver() {
    return Installed<cMaskDriver>();
}

}  // namespace orvista
