/*
 * Reads which logic inputs are above their thresholds and which have crossed them. Reading takes
 * the latched crossings, so those that ShownDigitalActivity gets are kept in onlyShown until
 * ReadDigitalActivity hands them on.
 */
#include "hardware/frontend/input_activity.h"

#include <atomic>

#include "hardware/chips/asic_access.h"
#include "registers/store_path.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

std::atomic<std::uint32_t> onlyShown = 0;  // crossings that the panel has read, and nobody else

tLogicActivity TakeLatches() {
    const std::uint32_t latches = Hoskar().ReadRef(masterAsic, reg::logic_activity);
    tLogicActivity activity;
    for (int channel = 0; channel < PlatformProfile().digitalChannels; ++channel) {
        // The latch tells that the pin is below, so a clear bit means high.
        if (!(latches & reg::PinBelow(channel))) activity.high |= 1u << channel;
        if (latches & reg::PinToggled(channel)) activity.toggled |= 1u << channel;
    }
    return activity;
}

}  // namespace

tLogicActivity ReadDigitalActivity() {
    tLogicActivity activity = TakeLatches();
    // The exchange empties the store in the same step, so no crossing added meanwhile is lost.
    activity.toggled |= onlyShown.exchange(0);
    return activity;
}

tLogicActivity ShownDigitalActivity() {
    const tLogicActivity activity = TakeLatches();
    // Adds to earlier crossings, which may still await their reader.
    onlyShown |= activity.toggled;
    return activity;
}

tLogicActivity ReadExternalActivity() {
    const std::uint32_t latches = Hoskar().ReadRef(masterAsic, reg::misc_activity);
    return {.high = (latches & reg::externalAbove) != 0, .toggled = (latches & reg::externalToggled) != 0};
}

}  // namespace orvista
