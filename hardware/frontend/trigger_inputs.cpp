/*
 * Maps a signal source to its bit in a mask of trigger inputs, and swaps the slope for sources
 * that arrive inverted.
 */
#include "hardware/frontend/trigger_inputs.h"

#include "hardware/chips/asic_interface.h"
#include "hardware/frontend/channel_configuration.h"

namespace orvista {

std::uint32_t InputOf(eChanId source, int comparator) {
    constexpr std::uint32_t external = 1u << reg::externalInput;
    if (kAnalogSources.IsMember(source)) return 1u << (kFirstScopeInput + ScopeInputOf(source, comparator));
    if (kDigitalBits.IsMember(source)) return 1u << BitOfDigital(source);
    // ext and aux share one input; any other source left here gets an empty mask.
    return source == eChanId::ext || source == eChanId::aux ? external : 0;
}

bool IsInvertedInput(eChanId source) {
    // Digital bits count as inverted regardless of settings, analog channels only while mInvert is
    // set.
    if (kDigitalBits.IsMember(source)) return true;
    return kAnalogSources.IsMember(source) && ChanFrontEnd(source).mInvert;
}

eSlope EffectiveSlope(eChanId source, eSlope slope) {
    return IsInvertedInput(source) ? Opposite(slope) : slope;
}

}  // namespace orvista
