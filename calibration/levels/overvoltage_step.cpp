/*
 * Averages the overvoltage monitors' readings for all four channels in one run, whatever channel
 * is passed, stores them as factors and writes them to the FPGA as one word. The voltages read
 * afterwards are only logged and don't affect the result.
 */
#include "calibration/levels/overvoltage_step.h"

#include <array>
#include <cmath>
#include <cstring>

#include "calibration/calibration_log.h"
#include "calibration/calibration_steps.h"
#include "controls/engine.h"
#include "hardware/chips/fpga.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "runtime/file_system.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr std::uint8_t notMeasured = 0x78;

}  // namespace

eCalResult OvervoltageCal(int) {
    using namespace reg::fpga;
    if (!PlatformProfile().HasFiftyOhm()) {
        CalLog().Line("50 ohm mode not available, skipping overvoltage cal.");
        return eCalResult::passed;
    }
    ctrl::cCtrlEngineOperator::Get().RecallDefault(false);
    ctrl::ResolveChanges(false);

    constexpr int readings = 10;
    std::array<int, 4> sums{};
    for (int i = 0; i < readings; ++i) {
        if (!CalProgressTick()) return eCalResult::aborted;
        // One register holds a byte for each channel, the first in the lowest bits.
        const std::uint32_t levels = Fpga().ReadReg(overvoltage_data);
        for (int channel = 0; channel < 4; ++channel) sums[channel] += levels >> 8 * channel & 0xFF;
        Settling().WaitMilliseconds(100);
    }
    std::uint32_t word = 0;
    for (int channel = 0; channel < 4; ++channel) {
        // Adding half the count rounds to nearest: a sum of 1236 gives 124, and 1234 gives 123.
        // Factors change only from here on, so cancelling leaves the old ones.
        const int value = (sums[channel] + readings / 2) / readings;
        CalLog().Line("Channel %d Value = 0x%x", channel + 1, static_cast<unsigned>(value));
        const bool exists = channel < PlatformProfile().analogChannels;
        FrameCal().overVoltage[channel] = exists ? static_cast<std::uint8_t>(value) : notMeasured;
    }
    std::memcpy(&word, FrameCal().overVoltage, sizeof word);
    Fpga().WriteReg(overvoltage_null, word);
    CalLog().Line("Final Value = 0x%x", word);

    CalLog().Line("Over voltage averages:");
    Settling().WaitMilliseconds(20);
    for (int channel = 0; channel < 4; ++channel) {
        // The register has 8 fractional bits: 1024 is 4, whose root 2 is logged as 0.38 V.
        const double square = Fpga().ReadReg(overvoltage_ch1_avg + channel) * 0x1p-8;
        CalLog().Line("Channel %d: %fV", channel + 1, std::sqrt(square) * 0.19);
    }
    return eCalResult::passed;
}

}  // namespace orvista
