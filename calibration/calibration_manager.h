#pragma once

// Keeps the instrument's calibration: loads the factors at the start, hands them to the hardware, and tells how
// trustworthy they are. What drivers and settings ask stands in hardware/frontend/calibration_factors.h.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "calibration/calibration_files.h"
#include "calibration/calibration_steps.h"
#include "hardware/frontend/calibration_factors.h"

namespace orvista {

enum class eCalEnd {
    passed,
    questionable,  // passed, but the temperature has changed meanwhile
    failed,
    canceled,
    refused,  // the inputs weren't ready
};

class cCalMgr {
public:
    void Init();  // after the hardware has started

    // All steps, on all channels or that of --calChannel. Both leave the default setup and a halted signal path; unless
    // the run has passed, the factors are those from before. When it is refused, `notReady` names the inputs.
    eCalEnd RunFullCal(std::string& notReady);
    unsigned ExpectedSeconds() const;  // that it will take, by the last run of all channels
    // Channel 0 to 3. Nothing when no step has this name. What the step found is kept when it has passed.
    std::optional<eCalResult> RunStepByName(int channel, std::string_view name);

    bool Forget();  // the factors, for good; false, and all is as it was, when that can't be saved

    eCalFile LoadCalFiles();  // of the frame; unless it is read the factors stay as they were
    bool SaveFrameFile();
    void ApplyFactors();
    void ResetAllDefaults();  // uncalibrated, with the factors that the model has by default
    // Dates the factors and works out the overall status from those of the steps. Seconds: of a full calibration.
    void StampFrameHeader(std::uint32_t duration = 0);

    eCalStatus GetCalStatus() const { return orvista::GetCalStatus(); }
    bool IsRunning() const { return CalState().running; }
    bool IsProtected() const { return CalState().isProtected; }
    void SetProtected(bool isProtected) { CalState().isProtected = isProtected; }

    std::int64_t GetCalDate() const { return FrameCal().header.date; }  // in ReadClockTicks()
    double GetTempDelta() const;                                        // degrees Celsius since the last calibration

    bool SetBoardSerial(std::string_view text);  // false: it couldn't be saved
    bool SetCalLabel(std::string_view text);     // up to 51 characters
    std::string GetBoardSerial() const { return GetText(mIdentity.boardSerial); }
    std::string GetCalLabel() const { return GetText(mIdentity.calLabel); }

private:
    bool IsFactoryCal() const;
    void ResetFrameHeader();
    void CalibrateNewInstrument();

    bool Keep(const tIdentityRecord& identity);

    tIdentityRecord mIdentity;
    bool mIsIdentityUnread = false;  // it is there, but nobody knows what it says
};

cCalMgr& CalMgr();

}  // namespace orvista
