/*
 * Finds the converter codes at which the external trigger input and the digital pods switch, and
 * stores them as their zero factors. Both steps describe an input as a tInput and share one
 * search, which runs from either end of the converter's range and takes the middle of the two
 * results. A failure or a cancel ends a step at once; factors stored before it stay, and the
 * inputs go back to what the settings want.
 */
#include "calibration/levels/threshold_steps.h"

#include <bit>
#include <functional>
#include <optional>

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
#include "hardware/chips/asic_peripherals.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/external_inputs.h"
#include "hardware/frontend/input_activity.h"
#include "hardware/frontend/preamp.h"
#include "hardware/generator/calibrator.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr int highestCode = cHoskarIO::maxCode;

struct tInput {
    eDac dac;
    int middle, step;                // of the search
    std::function<bool()> readHigh;  // whether the input is above its threshold; a higher code lowers that
};

struct tSwitching {
    int code;
    bool wasHigh, wasLow;
    bool IsFound() const { return wasHigh && wasLow; }
};

// The code at which the input switches. Each try comes from the same side, so the hysteresis always counts alike.
std::optional<tSwitching> FindSwitching(const tInput& input, int start) {
    tSwitching found{input.middle, false, false};
    // For the external trigger the step falls from 32768 to 1, which covers 65535 codes either
    // side of the middle. A last try with step 0 reads the final code without moving it.
    for (int step = input.step;; step /= 2) {
        if (!CalProgressTick()) return {};
        SetInputDacAndSettle(input.dac, start);
        input.readHigh();
        SetInputDacAndSettle(input.dac, found.code);
        // Only this reading decides; the one at the start is dropped.
        const bool isHigh = input.readHigh();
        (isHigh ? found.wasHigh : found.wasLow) = true;
        found.code += isHigh ? -step : step;
        // Without both a high and a low reading the code has merely run to one end of the search,
        // which IsFound tells the caller.
        if (step == 0) return found;
    }
}

struct tZero {
    eCalResult result;
    // Means something only when the result is passed.
    int code = 0;
};

// In the middle of the hysteresis, found from its two sides.
tZero FindZero(const tInput& input, const std::function<void(const tSwitching&)>& complain) {
    int codes[2];
    for (const int start : {highestCode, 0}) {
        const auto found = FindSwitching(input, start);
        if (!found) return {eCalResult::aborted};
        if (!found->IsFound()) {
            complain(*found);
            return {eCalResult::failed};
        }
        // Entry 0 is the search that starts from the highest code, entry 1 the one from 0.
        codes[start == 0] = found->code;
    }
    // Coming down, the input stays high for longer, so the first code can't be above the second if
    // both are sound. Codes of 0x1FF00 and 0x20100 give 0x20000.
    if (codes[0] > codes[1]) return {eCalResult::failed};
    return {eCalResult::passed, (codes[0] + codes[1]) / 2};
}

// The boards of the first series were never calibrated here.
bool IsFirstBrask(const char* what) {
    if (BoardId().platform != ePlatform::brask || BoardId().revision != eBoardRev::lp1) return false;
    CalLog().Line("%s disabled for Brask Perf LP1.", what);
    return true;
}

// What the settings want of these inputs comes back on every way out.
struct tInputsFromSettings {
    ~tInputsFromSettings() { ApplyExternalInputs(); }
};

eCalResult CalibrateExternal(const tExternalPath& path, tF32& factor) {
    const auto onOff = [](bool on) { return on ? "on" : "off"; };
    const auto log = [&](int code, const char* end) {
        CalLog().Line("extTrig0V[nrej %s][hfrej %s][%s coup][lfrej %s] = 0x%x%s", onOff(path.quiet), onOff(path.noHigh),
                      path.dc ? "DC" : "AC", onOff(path.noLow), static_cast<unsigned>(code), end);
    };
    // Low frequency reject is measured only with AC coupling and without high frequency reject.
    // That leaves 10 of the 16 paths; the other 6 get 0.
    if (path.noLow && (path.dc || path.noHigh)) {
        factor = 0;
        log(0, " (not used)");
        return eCalResult::passed;
    }
    SetExternalPath(path);
    const tInput input{eDac::externalTrigger, 0x20000, 32768, [] { return ReadExternalActivity().high != 0; }};
    const tZero zero = FindZero(input, [](const tSwitching& found) {
        CalLog().Line("Could not bracket the external trigger DAC (%s)",
                      found.wasHigh ? "Always triggered" : "Could not find a trigger");
    });
    if (zero.result != eCalResult::passed) return zero.result;
    // Codes in this search stay below 0x30000, which a float holds exactly.
    factor = static_cast<float>(zero.code);
    log(zero.code, "");
    return eCalResult::passed;
}

}  // namespace

eCalResult ExtTrigCal(int) {
    if (IsFirstBrask("External trigger cal")) return eCalResult::passed;
    // Made before anything is switched, so its destructor also covers the early returns below.
    const tInputsFromSettings atEnd;
    SetCalSource(eCalSource::ground);
    SetExternalRange(false);
    for (const bool quiet : {false, true})
        for (const bool noHigh : {false, true})
            for (const bool dc : {false, true})
                for (const bool highLow : {false, true}) {
                    // The factor's last index is 1 when low frequencies pass, the opposite of
                    // noLow.
                    const tExternalPath path{.quiet = quiet, .noHigh = noHigh, .noLow = !highLow, .dc = dc};
                    const eCalResult result =
                        CalibrateExternal(path, FrameCal().extTrigZero[quiet][noHigh][dc][highLow]);
                    if (result != eCalResult::passed) return result;
                }
    // Written only after all paths have passed, and before the settings come back.
    WriteWholeFile("\\temp\\FrontEndDump.txt", FrontEndStatusPage(true));
    return eCalResult::passed;
}

eCalResult DigThreshCal(int) {
    if (IsFirstBrask("MSO threshold cal")) return eCalResult::passed;
    const tInputsFromSettings atEnd;
    for (int pod = 0; pod <= PlatformProfile().LastPod(); ++pod) {
        // A pod counts as high when at least 5 of its 8 lines are. Pod 1 is bits 8 to 15.
        const auto isHigh = [pod] { return std::popcount(ReadDigitalActivity().high >> 8 * pod & 0xFF) > 4; };
        const tInput input{eDac::pod1 + pod, highestCode / 2, highestCode / 4, isHigh};
        const tZero zero =
            FindZero(input, [](const tSwitching&) { CalLog().Line("Could not bracket the MSO Threshold DAC"); });
        if (zero.result != eCalResult::passed) return zero.result;
        CalLog().Line("0V Thresh Dac Pod %d = 0x%x", pod, static_cast<unsigned>(zero.code));
        FrameCal().podZero[pod] = static_cast<std::uint32_t>(zero.code);
    }
    return eCalResult::passed;
}

}  // namespace orvista
