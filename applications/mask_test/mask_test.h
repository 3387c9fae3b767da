#pragma once

// The mask test: which mask, whether it runs, what it has counted, and what happens when a waveform fails. The hardware
// compares, and the signal path reports each record (hardware/records/mask_monitor.h).

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "applications/mask_test/mask_regions.h"
#include "controls/signal_sources.h"

namespace orvista {

struct tMaskTestSetup {
    bool isOn = false;
    eChanId source = eChanId::ch1;  // whose scale the mask has
    bool isAllChannels = false;     // compares all that are on, else the source alone
    bool isLocked = true;           // the mask follows time base and scale; else it stays where it is on the screen
    tMaskWindow window;

    // On failure.
    bool stops = false, saves = false, prints = false, measures = false;

    // The run ends after so many tests or seconds; 0: never.
    std::uint64_t lastTest = 0;
    double lastSecond = 0;

    bool operator==(const tMaskTestSetup&) const = default;
};

struct tMaskStatistics {
    std::uint64_t tested = 0;
    std::array<std::uint64_t, 4> failed{};  // by channel
    double seconds = 0;

    bool HasFailures() const;
};

class cMaskTest {
public:
    virtual ~cMaskTest() = default;

    // By who has halted the signal path.
    virtual void Configure(const tMaskTestSetup& setup) = 0;
    virtual void Reapply() = 0;  // time base or scale have changed
    virtual void ResetStatistics() = 0;

    // The mask. What fits of the regions is taken; when none does, there is no mask any more.
    virtual bool SetRegions(std::span<const tMaskRegion> regions) = 0;
    virtual void SetTitle(const std::string& title) = 0;
    virtual void Clear() = 0;  // regions, title and counts; ends the test

    // By anybody.
    virtual std::vector<tMaskRegion> Regions() const = 0;
    virtual std::optional<int> RefusedRegion() const = 0;  // the first of the last ones that were set, from 0
    virtual std::string Title() const = 0;
    virtual tMaskStatistics Statistics() const = 0;
    virtual eMaskReach Reach() const = 0;  // on the screen that the mask was laid on last

    // A file has been written: a failure's picture may have waited for that.
    virtual void FileIsWritten() = 0;

    // An automatic mask around the next record, or around the one on the screen when nothing runs, with tolerances in
    // seconds and volts. Press `maskTestAutoCreateDone` follows: then it is there, or there is none. It needs the
    // window from Configure, and the signal path to go on.
    virtual void RequestAutoMask(double seconds, double volts) = 0;
    virtual void CancelAutoMask() = 0;
};

cMaskTest& MaskTest();

}  // namespace orvista
