// What menus and knobs act on: a source, a channel of a bus, a feature, an option.

#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/lan/lan_controls.h"
#include "settings/serial/protocols.h"
#include "settings/system/system_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {
namespace {

// --- Sources of the trigger

// The level knob serves the source that was chosen last, of a trigger with several.
void AdjTrigSrcSel(cCtrl&) {
    // Kept from call to call, since a newly chosen source shows only by comparison with the set
    // before.
    static cSourceSet before;
    const cSourceSet sources = SelectableTriggerSources(), chosen = sources - before;
    trigSrcSel.AllowOnly(sources);
    trigSrcSel.OfferAllowed();
    // One newcomer in a set of the same size is an exchange: from {ch1, ch2} to {ch1, ch3}, the
    // knob goes to ch3. A set that grows or shrinks, as another trigger type may bring, moves
    // nothing here. That holds for the first call too, when the set before is still empty.
    if (chosen.Count() == 1 && sources.Count() == before.Count()) trigSrcSel.Set(eChanId{chosen.Next(0)});
    before = sources;
}

void IniAnalyzeTrigSrcSel(cCtrl&) {
    cSourceSet sources = OnThisModel(kAnalogSources | cSourceSet{eChanId::ext});
    const int digitalChannels = PlatformProfile().digitalChannels;
    if (digitalChannels > 0) sources.Add(eChanId::d7);  // each stands for its pod, whose channels share a threshold
    // A model with 8 digital channels gets d7 alone, one with 16 gets d7 and d15.
    if (digitalChannels > 8) sources.Add(eChanId::d15);
    analyzeTrigSrcSel.AllowOnly(sources);
    analyzeTrigSrcSel.OfferAllowed();
}

// --- Digital channels

void IniSelDigChan(cCtrl& control) {
    // Serves both selDigChan and selDigBusChan, hence the cast. A control that uses this routine
    // must be a cEnumCtrl of eChanId.
    auto& channel = static_cast<cEnumCtrl<eChanId>&>(control);
    channel.AllowOnly(DigitalBitsOfModel());
    channel.OfferAllowed();
}

// Who chooses a channel also chooses what the position knob moves.
void EffSelDigChan(cCtrl&) {
    // A channel that isn't shown leaves digitalChanSelect where it was.
    if (IsDigitalShown(selDigChan)) digitalChanSelect.Set(selDigChan);
}

struct tPod {
    cSourceSet bits;
    const char* name;
};
tPod PodOfAction(const cCtrl& action) {
    // The control that fired tells the pod. The controls count pods from 0 and the bit sets from
    // 1, so toggleAllPod1 and toggleAllBusPod1 take kPod2Bits, and any other control counts as the
    // first pod. A control for a further pod would need its own case here.
    const bool second = &action == &toggleAllPod1 || &action == &toggleAllBusPod1;
    return second ? tPod{kPod2Bits, "D15 - D8"} : tPod{kPod1Bits, "D7 - D0"};
}

// Next gives the first member from a number onwards and a negative one when there is none left. An
// empty set counts as all on, so a toggle of a pod that the model lacks comes out as off.
template <class IsOn>
bool AreAll(const cSourceSet& bits, IsOn isOn) {
    for (int bit = bits.Next(0); bit >= 0; bit = bits.Next(bit + 1))
        if (!isOn(eChanId{bit})) return false;
    return true;
}

void EffToggleAllPod(cCtrl& action) {
    const tPod pod = PodOfAction(action);
    // Channels that the model lacks have to go first. They could never be on, so AreAll would stay
    // false and the pod could not be switched off again.
    const cSourceSet bits = pod.bits & DigitalBitsOfModel();
    // A pod that is partly on is filled first: with D0 shown and D1 hidden, one press shows all
    // eight, and the next hides them.
    const bool on = !AreAll(bits, IsDigitalShown);
    ShowDigital(bits, on);
    if (!action.Is(quiet))
        hooks::showMessage({.id = on ? eMessage::switchedOn : eMessage::switchedOff, .texts = {pod.name}});
}

void EffToggleAllBusPod(cCtrl& action) {
    const tPod pod = PodOfAction(action);
    const cSourceSet bits = pod.bits & DigitalBitsOfModel();
    // The same rule as for showing a pod: one bit missing from the bus puts all of them on it, and
    // only a full pod is taken off.
    const bool in = !AreAll(bits, [](eChanId bit) { return IsBitInBus(bit); });
    for (int bit = bits.Next(0); bit >= 0; bit = bits.Next(bit + 1)) SetBitInBus(eChanId{bit}, eChanId::none, in);
    hooks::showMessage({.id = in ? eMessage::putOnBus : eMessage::takenOffBus, .texts = {pod.name}});
}

// --- What ANALYZE offers

void IniAnalyzeFeature(cCtrl&) {
    using enum eAnalyzeFeature;
    analyzeFeature.AllowOnly({mask, triggerLevels, measurementThresholds, video, power, voltmeter});
    // Only the reference depends on the model. The voltmeter is allowed on each of them, so it can
    // be preset below without a test.
    if (PlatformProfile().referenceClock) analyzeFeature.Allow(reference);
    analyzeFeature.OfferAllowed();
    analyzeFeature.Preset(voltmeter);
}

// --- The network's options, and what a printer there needs

void AdjIpConfig(cCtrl&) {
    // Starts from the full set each time, so an option that was forbidden comes back once its
    // setting has a choice again.
    ipConfigCtrlSelect.AllowAll();
    if (!autoNetworkConfig.HasChoice()) ipConfigCtrlSelect.Forbid(eIpConfigCtrl::automatic);
    if (!mdnsState.HasChoice()) ipConfigCtrlSelect.Forbid(eIpConfigCtrl::multicastDns);
}

// A printer in a network of shared folders has a domain and a user.
void AdjNetworkPrintCtrlSel(cCtrl&) {
    networkPrintCtrlSel.AllowAll();
    // The literal stands for two backslashes, the start of a UNC path. With any other address, an
    // empty one included, only the address itself can be chosen.
    if (!networkPrintAddress.Get().starts_with("\\\\")) networkPrintCtrlSel.AllowOnly({eNetworkPrintCtrl::address});
}

}  // namespace

// clang-format off
cMntCtrl toggleAllPod0({
    .group = Group::ui, .index = 21, .name = "toggleAllPod0", .label = "Toggle All Pod 0",
    .onChange = EffToggleAllPod,
});
cMntCtrl toggleAllPod1({
    .group = Group::ui, .index = 22, .name = "toggleAllPod1", .label = "Toggle All Pod 1",
    .onChange = EffToggleAllPod,
});
// The menu is among the dependencies besides the trigger settings, so the sources are compared at
// a change of menu too. mayBeEmpty allows for a trigger that offers no source to select.
cEnumCtrl<eChanId> trigSrcSel({
    .group = Group::ui, .index = 23, .name = "trigSrcSel", .label = "Trigger Source Select", .initial = eChanId::ch1,
    .allowed = kEdgeSources, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&menu, &trigMode, &triggerSelections, &busSignals},
    .adjustLimits = AdjTrigSrcSel,
});
// The allowed set names the digital bits in general, and IniSelDigChan narrows it to those of the
// model. As a model may have none, the set may be empty.
cEnumCtrl<eChanId> selDigChan({
    .group = Group::ui, .index = 40, .name = "selDigChan", .label = "Select Digital Chan", .initial = eChanId::d15,
    .allowed = kDigitalBits, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
    .initialise = IniSelDigChan, .onChange = EffSelDigChan,
});
cEnumCtrl<eIpConfigCtrl> ipConfigCtrlSelect({
    .group = Group::ui, .index = 42, .name = "ipConfigCtrlSelect", .label = "IP Config Ctrl Select",
    .initial = eIpConfigCtrl::automatic, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&autoNetworkConfig, &mdnsState},
    .adjustLimits = AdjIpConfig,
});
// Has no change handler, unlike selDigChan: choosing a bit for a bus leaves the position knob on
// its channel.
cEnumCtrl<eChanId> selDigBusChan({
    .group = Group::ui, .index = 44, .name = "selDigBusChan", .label = "Select Digital Bus Channel",
    .initial = eChanId::d15, .allowed = kDigitalBits, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
    .initialise = IniSelDigChan,
});
cEnumCtrl<eChanId> selDigBus({
    .group = Group::ui, .index = 45, .name = "selDigBus", .label = "Select Digital Bus", .initial = eChanId::b1,
    .allowed = kDigitalBuses, .mayBeEmpty = true, .attributes = notRecalled | noLimitMessage,
});
cMntCtrl toggleAllBusPod0({
    .group = Group::ui, .index = 46, .name = "toggleAllBusPod0", .label = "Toggle All Bus Pod 0",
    .onChange = EffToggleAllBusPod,
});
cMntCtrl toggleAllBusPod1({
    .group = Group::ui, .index = 47, .name = "toggleAllBusPod1", .label = "Toggle All Bus Pod 1",
    .onChange = EffToggleAllBusPod,
});
// The allowed set is the widest one, with the reference in it. IniAnalyzeFeature narrows it at the
// start to what the model has.
cEnumCtrl<eAnalyzeFeature> analyzeFeature({
    .group = Group::ui, .index = 68, .name = "analyzeFeature", .label = "Analyze Feature",
    .initial = eAnalyzeFeature::voltmeter,
    .allowed = {eAnalyzeFeature::mask, eAnalyzeFeature::measurementThresholds, eAnalyzeFeature::triggerLevels,
                eAnalyzeFeature::video, eAnalyzeFeature::power, eAnalyzeFeature::voltmeter,
                eAnalyzeFeature::reference},
    .attributes = notRecalled | noLimitMessage,
    .initialise = IniAnalyzeFeature,
});
// Here too the set covers every model, and IniAnalyzeTrigSrcSel takes out what this one lacks. A
// feature of the model that adds a source needs a change in both places.
cEnumCtrl<eChanId> analyzeTrigSrcSel({
    .group = Group::ui, .index = 69, .name = "analyzeTrigSrcSel", .label = "Analyze Trig Src Sel",
    .initial = eChanId::ch1, .allowed = kAnalogSources | cSourceSet{eChanId::ext, eChanId::d7, eChanId::d15},
    .attributes = notRecalled,
    .initialise = IniAnalyzeTrigSrcSel,
});
// Follows the address because its first characters decide whether more than the address can be
// chosen.
cEnumCtrl<eNetworkPrintCtrl> networkPrintCtrlSel({
    .group = Group::ui, .index = 91, .name = "networkPrintCtrlSel", .label = "Network Print Ctrl Select",
    .initial = eNetworkPrintCtrl::address,
    .dependsOn = {&networkPrintAddress, &networkPrintAddrIndex},
    .adjustLimits = AdjNetworkPrintCtrlSel,
});
// clang-format on

}  // namespace orvista::ctrl
