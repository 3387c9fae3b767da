/*
 * Gives the pattern path's delay by platform and bandwidth, and switches the external trigger
 * input in the FPGA.
 */
#include "hardware/chips/asic_interface.h"

#include "hardware/chips/fpga.h"
#include "runtime/platform_profile.h"

namespace orvista {

double RequiredPatternDelay() {
    const tPlatformProfile& profile = PlatformProfile();
    if (profile.platform == ePlatform::braskEntry) return 10e-9;
    return profile.bandwidthMHz >= 1000 ? 8.6e-9 : 8.9e-9;
}

void SelectExtTrigInput(eExtTrigInput input) {
    // Cleared before the mode changes, so the random input starts with 0 there.
    if (input == eExtTrigInput::random) Fpga().WriteReg(reg::fpga::varFreq_trig, 0);
    Fpga().WriteReg(reg::fpga::line_trigger_mode, static_cast<std::uint32_t>(input));
}

}  // namespace orvista
