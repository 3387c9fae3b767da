/*
 * Works out which channels a trigger may use at present. The model's equipment gives the widest
 * set, and AdjTrigSrc takes from it what a bus with two levels holds. Such a channel stays on
 * offer but can't be chosen.
 */
#include "settings/trigger/trigger_sources.h"

#include "runtime/platform_profile.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

cSourceSet OnThisModel(const cSourceSet& sources) {
    const tPlatformProfile& model = PlatformProfile();
    cSourceSet there{eChanId::ext, eChanId::line};
    // The range includes its end: with four analog channels it runs from ch1 to ch1 + 3.
    there |= cSourceSet::Range(eChanId::ch1, eChanId::ch1 + (model.analogChannels - 1));
    if (model.waveGenerator) there |= cSourceSet{eChanId::wgen, eChanId::wgenMod};
    if (model.HasDigitalChannels())
        there |= cSourceSet::Range(eChanId::d0, eChanId::d0 + (model.digitalChannels - 1)) | kDigitalBuses;
    return sources & there;
}

cSourceSet BusLevelSources() {
    cSourceSet sources;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        const bool decodes = serialDecodeMasterState && serialDecodeState.Get(bus) == eState::on;
        // A bus that triggers holds its channels even while its decoding is off.
        if (!decodes && TriggeringBus() != bus) continue;
        if (ProtocolOf(bus).twoLevels) AddBusSources(sources, bus);
    }
    return sources;
}

void AdjTrigSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    const cSourceSet sources = OnThisModel(kTriggerSources);
    source.OfferOnly(sources);
    source.AllowOnly(sources - BusLevelSources());
}

bool HasTwoTriggerLevels(eChanId source) {
    const tTriggerType* const type = TriggerType();
    // For a type with two levels only the first line counts.
    return (type && type->twoLevels && *type->lines[0].source == source) || BusLevelSources().IsMember(source);
}

}  // namespace orvista::ctrl
