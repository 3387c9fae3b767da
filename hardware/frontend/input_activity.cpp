#include "hardware/frontend/input_activity.h"

#include "hardware/chips/asic_access.h"
#include "runtime/platform_profile.h"

namespace orvista {

tLogicActivity ReadDigitalActivity() {
    // Two bits a channel: below its threshold, toggled.
    const std::uint32_t latches = Hoskar().ReadRef(masterAsic, reg::logic_activity);
    tLogicActivity activity;
    for (int channel = 0; channel < PlatformProfile().digitalChannels; ++channel) {
        activity.high |= (~latches >> (2 * channel) & 1) << channel;
        activity.toggled |= (latches >> (2 * channel + 1) & 1) << channel;
    }
    return activity;
}

tLogicActivity ReadExternalActivity() {
    const std::uint32_t latches = Hoskar().ReadRef(masterAsic, reg::misc_activity);
    return {.high = latches >> 16 & 1, .toggled = latches >> 17 & 1};
}

}  // namespace orvista
