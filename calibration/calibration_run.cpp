// How the manager runs the steps.

#include <algorithm>
#include <cstring>
#include <numeric>
#include <vector>

#include "calibration/calibration_log.h"
#include "calibration/calibration_manager.h"
#include "calibration/calibration_progress.h"
#include "calibration/calibration_steps.h"
#include "calibration/factor_fields.h"
#include "calibration/preconditions.h"
#include "controls/engine.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/chips/periodic_cal.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/chips/temperature_sensor.h"
#include "hardware/records/signal_path.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"
#include "runtime/text_utilities.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

void RecallDefaults() {
    cCtrlEngineOperator::Get().RecallDefault(false, true);
}

// Nothing else works the hardware while it lives; afterwards it has the default setup.
class cCalCondition {
public:
    cCalCondition() {
        HaltSigPath();
        wavegenMode.Set(eWgMode::off);
        ResolveAndApply();
        CalLog().Open();
    }
    ~cCalCondition() {
        CalLog().Close();
        HaltSigPath();
        AcqDriver().ForgetRecord();  // the last one was of a step
        CalMgr().ApplyFactors();
        RecallDefaults();
    }
    cCalCondition(const cCalCondition&) = delete;
    cCalCondition& operator=(const cCalCondition&) = delete;

private:
    const Os::cOutOfUse mAlone;
    const cSuspendPeriodicCal mSuspended;
    const cCancelableCal mCancelable;
};

// The factors from before, unless the run turns out well.
class cKeptFactors {
public:
    void BringBack() const {
        FrameCal() = mFrame;
        FactoryCal() = mFactory;
    }

private:
    const tFrameCal mFrame = FrameCal();
    const tFactoryCal mFactory = FactoryCal();
};

std::vector<int> CalibratedChannels() {
    if (const int only = RunSettings().calibrationChannel; only > 0 && only <= PlatformProfile().analogChannels)
        return {only - 1};
    std::vector<int> channels(PlatformProfile().analogChannels);
    std::iota(channels.begin(), channels.end(), 0);
    return channels;
}

// The frame's extremes since the run began.
class cTemperatureRange {
public:
    void Look() {
        const float now = TemperatureSensor().ReadTemperature();
        if (now == cPellinTempSensor::noReading) return;
        mLowest = std::min(mLowest, now);
        mHighest = std::max(mHighest, now);
    }
    eCalEnd Judge() const {
        constexpr float questionable = 3, tooMuch = 6;  // degrees Celsius
        const float spread = mHighest - mLowest;
        if (spread <= questionable) return eCalEnd::passed;
        CalLog().Line("Calibration %s due to temperature fluxuation", spread > tooMuch ? "failed" : "questionable");
        return spread > tooMuch ? eCalEnd::failed : eCalEnd::questionable;
    }
    float Lowest() const { return mLowest; }
    float Highest() const { return mHighest; }

private:
    float mLowest = FrameCal().header.temperature, mHighest = mLowest;
};

eCalResult Run(const tCalStep& step, int channel) {
    CalLog().Line("**** %s ****", step.name);
    const eCalResult result = step.run(channel);
    return IsCalCanceled() ? eCalResult::aborted : result;
}

bool TakesPart(const tCalStep& step) {
    return step.run && (step.who == tCalStep::everyone || PlatformProfile().HasDigitalChannels());
}

// A run begins with the defaults of what it measures. All other factors stay.
void ResetFactors(std::span<const int> channels) {
    tFrameCal defaults = FrameCal();
    SetDefaultFactors(defaults);
    for (const int channel : channels) {
        for (const tCalStep& step : CalSteps()) {
            if (!TakesPart(step)) continue;
            for (const tFactorField& field : FactorsOf(step, channel))
                std::memcpy(reinterpret_cast<char*>(&FrameCal()) + field.offset,
                            reinterpret_cast<const char*>(&defaults) + field.offset, field.size);
        }
    }
}

struct tStepEnd {
    eCalResult result = eCalResult::passed;
    int row = 0, channel = 0;
};

// Ends with the first one that doesn't pass.
tStepEnd RunSteps(std::span<const int> channels, cTemperatureRange& temperature) {
    const std::span<const tCalStep> steps = CalSteps();
    for (const int channel : channels) {
        CalLog().Line("######################## Channel %d ########################", channel + 1);
        for (std::size_t row = 0; row < steps.size(); ++row) {
            const tCalStep& step = steps[row];
            if (!TakesPart(step) || (step.repeat == tCalStep::once && channel != channels.front())) continue;
            cStopWatch watch;
            watch.StartFromZero();
            const eCalResult result = Run(step, channel);
            temperature.Look();
            FrameCal().header.results[row][channel] = result;
            if (result != eCalResult::passed) return {result, int(row), channel};
            CalLog().Line("**** CAL PASSED **** Time: %d seconds", int(watch.GetElapsedSeconds() + 0.5));
        }
    }
    return {};
}

const tCalStep* Find(std::span<const tCalStep> steps, std::string_view name) {
    const auto found =
        std::ranges::find_if(steps, [&](const tCalStep& step) { return StrCaseCmp(step.name, name) == 0; });
    return found == steps.end() ? nullptr : &*found;
}

}  // namespace

unsigned cCalMgr::ExpectedSeconds() const {
    return FrameCal().header.duration * static_cast<unsigned>(CalibratedChannels().size()) /
           static_cast<unsigned>(PlatformProfile().analogChannels);
}

eCalEnd cCalMgr::RunFullCal(std::string& notReady) {
    const std::vector<int> channels = CalibratedChannels();
    const cKeptFactors before;
    const cCalCondition condition;
    ResetFactors(channels);
    ResetFrameHeader();
    ApplyFactors();
    RecallDefaults();
    notReady = InputsNotReady(channels);
    if (IsCalCanceled() || !notReady.empty()) {
        before.BringBack();
        return IsCalCanceled() ? eCalEnd::canceled : eCalEnd::refused;
    }

    for (auto& results : FrameCal().header.results) std::ranges::fill(results, tFactor<eCalResult>{eCalResult::notRun});
    CalLog().Line(IsFactoryCal() ? "Performing Factory Cal" : "Performing Non-Factory Cal");
    const cBoardWatch watch;
    cTemperatureRange temperature;
    const tStepEnd last = RunSteps(channels, temperature);
    if (last.result == eCalResult::aborted) {
        before.BringBack();
        CalLog().Close();
        CalLog().Line("**** CAL ABORTED ****");
        return eCalEnd::canceled;
    }
    if (last.result == eCalResult::failed) {
        CalLog().Line("**** CAL FAILED ****");
        before.BringBack();
        FrameCal().header.results[last.row][last.channel] = eCalResult::failed;
        StampFrameHeader();
        SaveFrameFile();
        return eCalEnd::failed;
    }

    const int seconds = int(watch.Seconds() + 0.5);
    CalLog().Line("Total Calibration Time: %d", seconds);
    CalLog().Line("Lowest Frame Temp : %f", temperature.Lowest());
    CalLog().Line("Highest Frame Temp: %f", temperature.Highest());
    const eCalEnd end = temperature.Judge();
    if (end == eCalEnd::failed) FrameCal().header.results[0][0] = eCalResult::failed;
    const bool wasWhole = std::ssize(channels) == PlatformProfile().analogChannels;
    StampFrameHeader(wasWhole ? seconds : 0);
    if (SaveFrameFile()) return end;
    CalLog().Line("The factors can't be saved");
    before.BringBack();
    return eCalEnd::failed;
}

bool cCalMgr::Forget() {
    const cKeptFactors before;
    ResetAllDefaults();
    if (SaveFrameFile()) return true;
    before.BringBack();
    ApplyFactors();
    return false;
}

std::optional<eCalResult> cCalMgr::RunStepByName(int channel, std::string_view name) {
    const tCalStep* const kept = Find(CalSteps(), name);
    const tCalStep* const step = kept ? kept : Find(SingleSteps(), name);
    if (!step || !step->run) return {};
    const cKeptFactors before;
    const cCalRunning running;
    const tProbeAttens probes = SaveAndOverrideProbeAttens();
    eCalResult result;
    {
        const cCalCondition condition;
        result = Run(*step, channel);
        if (kept && result == eCalResult::passed) {
            StampFrameHeader();
            if (!SaveFrameFile()) result = eCalResult::failed;
        }
        const bool passed = result == eCalResult::passed;
        if (kept && !passed) before.BringBack();
        CalLog().Line(passed ? "**** CAL PASSED ****" : "**** CAL FAILED ****");
    }
    RestoreProbeAttens(probes);
    return result;
}

}  // namespace orvista
