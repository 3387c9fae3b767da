/*
 * Sets up the interpolator of the master ASIC and finds the pre-delay that puts its readings well
 * inside their range. Configure starts with a middle pre-delay, CalibrateTi searches from there
 * and stores the result in the calibration factors, and ApplyStoredPreDelay brings the stored
 * value back. Each change of the pre-delay goes through SetPreDelay, which also resets the
 * interpolator's calibration. With a second ASIC the master sends its result on and the slave
 * receives it.
 */
#include "hardware/trigger/trigger_interpolator.h"

#include "hardware/chips/asic_access.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// The search in CalibrateTi takes at most 15 steps from here, so it stays within 1 and 31.
constexpr int middlePreDelay = 16;

// How the interpolator averages its own calibration.
constexpr std::pair<reg::Asic, std::uint32_t> kSelfCalibration[] = {
    {reg::fi_config, 3},
    {reg::fi_range_override, 512},
    {reg::fi_wide_override, 512},
    {reg::fi_range_decay_scale, 64880},
    {reg::fi_bias_decay_scale, 63897},
    {reg::fi_range_decay_floor, 4},
    {reg::fi_bias_decay_floor, 12},
    {reg::fi_range_max_num_averages, 400},
    {reg::fi_bias_max_num_averages, 100},
    {reg::fi_smoothed_range, 0},
    {reg::fi_smoothed_bias, 0},
    {reg::fi_range_num_avg, 0},
    {reg::fi_bias_num_avg, 0},
    {reg::fi_range_decay_time, 625},
    {reg::fi_bias_decay_time, 250},
    {reg::fi_wide_target, 0},
    {reg::fi_bias_scale, 0},
    {reg::fi_result_adjust, 0},
};

}  // namespace

cHoskarTrigInterp& TrigInterp() {
    static cHoskarTrigInterp interpolator;
    return interpolator;
}

void cHoskarTrigInterp::Configure() {
    constexpr std::uint32_t flashInterpolation = 3, sendToSlave = 73, receive = 41;
    Hoskar().WriteRef(masterAsic, reg::intrpGate_sel, 0);
    Hoskar().WriteRef(allAsics, reg::interpStyle, flashInterpolation);
    SetPreDelay(middlePreDelay);
    const std::uint32_t stepsPerClock = PlatformProfile().sampleRate > 4.5e9 ? 640 : 800;
    Hoskar().WriteRef(masterAsic, reg::tixPerFclk, stepsPerClock);
    for (const auto& [id, value] : kSelfCalibration) Hoskar().WriteRef(masterAsic, id, value);
    // Sending is switched on only if there is a slave to receive.
    Hoskar().WriteRef(masterAsic, reg::fi_transmit, Hoskar().HasSlave() ? sendToSlave : 0);
    if (Hoskar().HasSlave()) {
        Hoskar().WriteRef(slaveAsic, reg::intrpGate_sel, 1);
        Hoskar().WriteRef(slaveAsic, reg::fi_transmit, receive);
    }
    Hoskar().WriteRef(allAsics, reg::min_ti_count, 0);
    Hoskar().WriteRef(allAsics, reg::interpCalSel, 0);
}

// The new delay counts after a reset of the calibration.
void cHoskarTrigInterp::SetPreDelay(int code) {
    constexpr std::uint32_t settle = 4, useCalibration = 1 << 14, reset = 1 << 15;
    // Code 16 gives 0x1004, written as 0x9004, 0x1004 and 0x5004: reset on, reset off, calibration
    // in use. Codes beyond six bits wrap, so 64 acts as 0.
    const std::uint32_t delay = static_cast<std::uint32_t>(code & 63) << 8 | settle;
    for (const std::uint32_t step : {reset | delay, delay, useCalibration | delay})
        Hoskar().WriteRef(masterAsic, reg::fastTIcntrl, step);
}

void cHoskarTrigInterp::ApplyStoredPreDelay() {
    SetPreDelay(static_cast<int>(FrameCal().interpolatorPreDelay & 0xFFFF));
    // SetPreDelay has just reset the calibration, so a new one is asked for.
    RequestCal();
}

void cHoskarTrigInterp::RequestCal() {
    using namespace std::chrono_literals;
    constexpr std::uint32_t calibrate = 16, ready = 1 << 14;
    Hoskar().WriteRef(allAsics, reg::hw_cal_request, calibrate);
    // Blocks the caller for up to 20 ms. A timeout is reported as a hardware error and not
    // returned, so the caller goes on either way.
    if (!Hoskar().WaitRef(masterAsic, reg::ti_cal_result, ready, ready, 20ms))
        ReportHardwareError(eHardwareFault::interpolatorCalibration);
}

bool cHoskarTrigInterp::CalibrateTi() {
    constexpr int highest = 511, margin = 100, narrowest = 50, tries = 15;
    int preDelay = middlePreDelay;
    // The first try and 15 corrections make 16 measurements. After a failure the hardware keeps
    // the last pre-delay tried, while the factors are unchanged.
    for (int i = 0; i <= tries; ++i) {
        SetPreDelay(preDelay);
        // Gives the two registers below a measurement made with the new pre-delay.
        TrigDriver().ForceTrigger();
        const int narrow = static_cast<int>(Hoskar().ReadRef(masterAsic, reg::fiCalResult)),
                  wide = static_cast<int>(Hoskar().ReadRef(masterAsic, reg::fiWide));
        DebugPrintf("  fiPreDelay = 0x%x\n    fiCalResult = %d\n    fiWide      = %d\n", preDelay, narrow, wide);
        // The wide reading has to stay at 411 or below and at least 50 above the narrow one.
        if (highest - wide >= margin && wide - narrow >= narrowest) {
            FrameCal().interpolatorPreDelay = static_cast<std::uint32_t>(preDelay);
            DebugPrintf("Final Cal Factor = 0x%x\n", preDelay);
            return true;
        }
        // Too small a distance asks for less delay, a wide reading too near the top for more.
        // Readings of 200 and 450 are 250 apart but leave just 61 of the margin of 100, so 16
        // becomes 17.
        preDelay += wide - narrow < narrowest ? -1 : 1;
    }
    DebugPrintf("Could not find a good value for the interpolator\n");
    return false;
}

}  // namespace orvista
