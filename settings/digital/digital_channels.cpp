// Digital channels, pods and buses: what is on, thresholds, members and labels.
#include "settings/digital/digital_channels.h"

#include "controls/engine.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/change_records.h"
#include "hardware/setup/display_settings.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/display/drawing_order.h"
#include "settings/label_characters.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/serial/signal_names.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_types.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// Turns the separate on/off states of digital channels, pods and buses into what the instrument
// displays, and logic families into thresholds. A changed channel or bus state reaches
// digitalAutoState, which switches digitalState as a whole, and digitalYScale, which rebuilds the
// digital part of the displayed sources along with the masks of the buses. A pod's logic family or
// user level sets its level, and a change of the level goes on to the front end. The initialise
// callbacks cut the choices down to the channels that the platform profile reports. The lookup
// functions below them give other code the controls by pod, channel or bus.
constexpr auto on = eState::on;
constexpr auto off = eState::off;

// The TTL value equals the initial value of both pod levels, so the initial family and level agree
// before any callback has run.
constexpr double ttlLevel = 1.4, cmosLevel = 2.5, eclLevel = -1.3;  // volts

// Callbacks shared by both pods get just the control, so its address tells the pod. Whatever isn't
// one of the four pod 0 controls counts as pod 1, so a new pod 0 control must be added here.
int PodIndex(const cCtrl& control) {
    return &control == &digitalPod0State || &control == &digitalPod0LogicFamily || &control == &digitalPod0UserLevel ||
                   &control == &digitalPod0Level
               ? 0
               : 1;
}

// --- What is on

void AdjDigitalState(cCtrl&) {
    // Starts from no bans on each pass; otherwise "on" would stay forbidden after XY mode or the
    // decoders have been left.
    digitalState.AllowAll();
    // The decoders rule out the digital channels on a single platform; on the others just XY mode
    // does.
    const bool decodersNeedMemory = PlatformProfile().platform == ePlatform::braskEntry && serialDecodeMasterState;
    if (timeMode == eTimeMode::xy || decodersNeedMemory) digitalState.Forbid(on);
}

// Switching on with no channel and no bus on would show nothing, so all channels of the model come
// on. A recall is left out, so that the recalled states aren't overwritten.
void EffDigitalState(cCtrl&) {
    if (!digitalState) return;
    if (!HasAnyPodBitsOn() && !IsAnyBusOn() && !CtrlSys().recalling)
        for (const eChanId bit : DigitalBitsOfModel()) SetSourceOn(bit, true);
    BringChanToFront(GetSelectedDigitalChan());
}

// The first trace that is switched on brings the digital channels up, the last one takes them away.
void EffDigitalAutoState(cCtrl&) {
    // During a recall digitalState keeps its own recalled value instead of being derived from the
    // channel and bus states.
    if (CtrlSys().recalling) return;
    const bool any = HasAnyPodBitsOn() || digitalBus1State || digitalBus2State;
    digitalState.Set(any ? on : off);
    BringChanToFront(GetSelectedDigitalChan(), any);
}

// Rebuilds the displayed digital sources from the states instead of patching them, so it doesn't
// matter which control changed.
void EffDigitalYScale(cCtrl&) {
    HaltSigPath();
    DvrChanges().Of(eChanId::d0).Mark(eChange::sources);
    // Taking all digital sources out first keeps the other sources as they are. With digitalState
    // off nothing is added again, so the digital ones vanish while their own states stay on for
    // later.
    cSourceSet displayed = SignalSources().displayed.Get() - kDigitalSources;
    if (digitalState) {
        for (const eChanId bit : DigitalBitsOfModel())
            if (digitalBitState.Get(BitIndex(bit)) == on) displayed.Add(bit);
        // A bus counts as displayed by its own state, whether or not its member channels are
        // displayed.
        for (const eChanId bus : kDigitalBuses)
            if (GetBusSourceCtrls(bus).state) displayed.Add(bus);
    }
    SignalSources().displayed.Set(displayed);
    RunState().Put(eRunFlag::digitalBusLists, displayed.Intersects(kDigitalBuses));
    ChangeDisplaySettings([](tDisplaySettings& settings) {
        // The masks are stored for both buses, shown or not, so a change of membership gets here
        // through the bit states in dependsOn.
        for (const eChanId bus : kDigitalBuses) settings.busMembers[IndexInKind(bus)] = MaskOfBus(bus);
    });
}

// --- Pods

void IniDigitalPodState(cCtrl& control) {
    auto& state = static_cast<cEnumCtrl<eState>&>(control);
    // Exactly one value is left, so the pod state follows from the model and isn't a choice. Where
    // LastPod() is 0, pod 0 can just be on and pod 1 just off.
    state.AllowOnly({PodIndex(control) <= PlatformProfile().LastPod() ? on : off});
    state.OfferAllowed();
}

// Choosing a family overwrites the level of the pod, which in turn runs EffDigitalPodLevel.
void EffDigitalPodLogicFamily(cCtrl& control) {
    const tPodCtrls& pod = GetDigitalPodCtrls(PodIndex(control));
    // Indexed by the number of the logic family, so the order here must match the enumeration,
    // with the user level at index 3.
    const double levels[] = {ttlLevel, cmosLevel, eclLevel, pod.userLevel};
    pod.level.Set(levels[int(pod.logicFamily.Get())]);
}

void EffDigitalPodUserLevel(cCtrl& control) {
    const tPodCtrls& pod = GetDigitalPodCtrls(PodIndex(control));
    // With another family the new user level is just kept; EffDigitalPodLogicFamily picks it up
    // when the user family is chosen.
    if (pod.logicFamily == eLogicFamily::user) pod.level.Set(pod.userLevel);
}

void EffDigitalPodLevel(cCtrl& control) {
    HaltSigPath();
    // One threshold serves a whole pod: it is written to the front end of the pod's first channel,
    // D0 or D8.
    tChanFrontEnd& input = ChanFrontEnd(PodIndex(control) == 0 ? eChanId::d0 : eChanId::d8);
    input.mTrigLevel = GetDigitalPodCtrls(PodIndex(control)).level;
    SetChanTrigLevel(input);
}

// --- Channels and buses

void IniDigitalBitSelect(cCtrl&) {
    // A model with 8 channels loses the choices 8 to 15; one with 16 loses none, as the loop
    // doesn't run.
    for (int bit = PlatformProfile().digitalChannels; bit < 16; ++bit) digitalBitSelect.Forbid(eDigBitId(bit));
    digitalBitSelect.OfferAllowed();
}

// Of a channel, or of its part in a bus.
void IniDigitalBitState(cCtrl& control) {
    auto& state = static_cast<cEnumCtrl<eState>&>(control);
    // The current mux entry is the channel number. The ban holds for single entries, which is why
    // the controls that use this callback carry muxedLimits.
    if (state.CurrentMux() >= PlatformProfile().digitalChannels) state.Forbid(on);
    state.OfferAllowed();
}

void EffDigitalBitState(cCtrl& control) {
    // A channel that is switched on becomes the selected one. Switching off doesn't touch the
    // selection here, and neither does a recall, which would otherwise select each recalled
    // channel in turn.
    if (!CtrlSys().recalling && digitalBitState) digitalChanSelect.Set(eChanId::d0 + control.CurrentMux());
}

// Everything that works on "the bus" asks for that one.
void EffDigitalBusSelect(cCtrl&) {
    selDigBus.Set(digitalBusSelect == eDigBusId::bus1 ? eChanId::b1 : eChanId::b2);
}

void AdjDigitalBitLabel(cCtrl& control) {
    // The label depends on the serial and trigger signals, so the substitute is fetched again when
    // a channel gets or loses a role there.
    digitalBitLabel.SetSubstitute(GetSerialSignalName(eChanId::d0 + control.CurrentMux()));
}
void AdjDigitalBusLabel(cCtrl& control) {
    // Shared by both bus labels; a control other than the label of bus 1 is taken for that of bus
    // 2.
    const eChanId bus = &control == &digitalBus1Label ? eChanId::b1 : eChanId::b2;
    static_cast<cStringCtrl&>(control).SetSubstitute(GetSerialSignalName(bus));
}

}  // namespace

// The entries hold references, so setting through them changes the controls themselves. The index
// isn't checked: anything but 0 or 1 reads outside the array.
const tPodCtrls& GetDigitalPodCtrls(int pod) {
    static const tPodCtrls pods[] = {
        {digitalPod0State, digitalPod0LogicFamily, digitalPod0UserLevel, digitalPod0Level},
        {digitalPod1State, digitalPod1LogicFamily, digitalPod1UserLevel, digitalPod1Level}};
    return pods[pod];
}

// Mind the numbering: a member of kPod1Bits belongs to pod index 0. Any other source ends up at
// index 1, so callers must pass a digital channel, as SetPodLogicFamily makes sure.
const tPodCtrls& PodOf(eChanId bit) {
    return GetDigitalPodCtrls(kPod1Bits.IsMember(bit) ? 0 : 1);
}

// Any source but b1 yields the controls of bus 2, so ask kDigitalBuses first if the source may be
// something else.
const tBusCtrls& GetBusSourceCtrls(eChanId bus) {
    static const tBusCtrls buses[] = {{digitalBus1State, digitalBus1BitState, digitalBus1Base, digitalBus1Label},
                                      {digitalBus2State, digitalBus2BitState, digitalBus2Base, digitalBus2Label}};
    return buses[bus == eChanId::b1 ? 0 : 1];
}

cSourceSet DigitalBitsOfModel() {
    cSourceSet bits;
    // Counts up from d0 and so relies on consecutive numbers of the channels; 8 channels give D0
    // to D7.
    for (int bit = 0; bit < PlatformProfile().digitalChannels; ++bit) bits.Add(eChanId::d0 + bit);
    return bits;
}

cSourceSet BitsOfBus(eChanId bus) {
    cSourceSet bits;
    // Walks the channels of the model, so a bus never reports one that the instrument lacks,
    // whatever its membership says.
    for (const eChanId bit : DigitalBitsOfModel())
        if (IsBitInBus(bit, bus)) bits.Add(bit);
    return bits;
}

std::uint16_t MaskOfBus(eChanId bus) {
    std::uint16_t mask = 0;
    // Members D0, D3 and D9 give 0x0001 | 0x0008 | 0x0200 = 0x0209. A source that isn't a bus
    // skips the loop.
    if (kDigitalBuses.IsMember(bus))
        for (const eChanId bit : BitsOfBus(bus)) mask |= 1U << BitIndex(bit);
    return mask;
}

cSourceSet BitsOfDisplayedBuses() {
    cSourceSet bits;
    for (const eChanId bus : kDigitalBuses)
        if (digitalState && GetBusSourceCtrls(bus).state) bits |= BitsOfBus(bus);
    return bits;
}

void SetPodLogicFamily(eChanId bit, eLogicFamily family) {
    // The family is set for the whole pod, so the neighbours of the channel change their threshold
    // too. Sources that aren't digital channels are ignored.
    if (kDigitalBits.IsMember(bit)) PodOf(bit).logicFamily.Set(family);
}

bool IsDigitalShown(eChanId trace) {
    // Both are needed, because a channel or bus keeps its own state while the digital channels as
    // a whole are off.
    return digitalState && IsSourceOn(trace);
}

// If D0 to D7 were left on when the digital channels went off, showing D3 first clears all eight,
// so that D3 comes up alone. With the digital channels already on, or when hiding, just the given
// traces change.
void ShowDigital(const cSourceSet& traces, bool shown) {
    if (shown && !digitalState) {
        if (!digitalState.Allows(on)) return void(digitalState.Set(on));  // which tells why; those that rest stay
        // This has to come before the loop at the end, which would otherwise add the wanted traces
        // to those left on from before.
        for (const eChanId trace : kDigitalBuses | DigitalBitsOfModel()) SetSourceOn(trace, false);
        digitalAutoState.Set();  // where only these were on before, none of them changes
    }
    for (const eChanId trace : traces) SetSourceOn(trace, shown);
}

eChanId GetSelectedDigitalChan() {
    if (!digitalChanSelect.IsEmpty()) return digitalChanSelect;
    // Buses are filtered out, so the fallback is a channel or none, even when just a bus is
    // displayed.
    const cSourceSet displayed = SignalSources().displayed.Get() & kDigitalBits;
    return displayed.IsEmpty() ? eChanId::none : *displayed.begin();
}

// clang-format off
cEnumCtrl<eState> digitalState({
    .group = Group::digital, .index = 0, .name = "digitalState", .label = "Digital State",
    .dependsOn = {&timeMode, &serialDecodeMasterState},
    .adjustLimits = AdjDigitalState, .onChange = EffDigitalState,
});
// digitalState isn't among the dependencies, as this control is what sets it. Switching
// digitalState by hand therefore doesn't lead back here.
cMntCtrl digitalAutoState({
    .group = Group::digital, .index = 1, .name = "digitalAutoState", .label = "Digital Auto State",
    .dependsOn = {&digitalBitState, &digitalPod0State, &digitalPod1State, &digitalBus1State, &digitalBus2State},
    .onChange = EffDigitalAutoState,
});
// How every change of a digital, pod or bus state reaches the displayed sources.
cMntCtrl digitalYScale({
    .group = Group::digital, .index = 19, .name = "digitalYScale", .label = "Digital Y Scale",
    .dependsOn = {&digitalState, &digitalPod0State, &digitalPod1State, &digitalBitState,
                  &digitalBus1State, &digitalBus2State, &digitalBus1BitState, &digitalBus2BitState},
    .onChange = EffDigitalYScale,
});

// --- Pods and their thresholds
cEnumCtrl<eState> digitalPod0State({
    .group = Group::digital, .index = 2, .name = "digitalPod0State", .label = "Pod 0 State",
    .initialise = IniDigitalPodState,
});
cEnumCtrl<eState> digitalPod1State({
    .group = Group::digital, .index = 3, .name = "digitalPod1State", .label = "Pod 1 State",
    .initialise = IniDigitalPodState,
});
cEnumCtrl<eLogicFamily> digitalPod0LogicFamily({
    .group = Group::digital, .index = 4, .name = "digitalPod0LogicFamily", .label = "Pod 0 Logic Family",
    .initial = eLogicFamily::ttl,
    .onChange = EffDigitalPodLogicFamily,
});
// Starts as TTL like pod 0; the two families are independent, so the pods can have different
// thresholds.
cEnumCtrl<eLogicFamily> digitalPod1LogicFamily({
    .group = Group::digital, .index = 5, .name = "digitalPod1LogicFamily", .label = "Pod 1 Logic Family",
    .initial = eLogicFamily::ttl,
    .onChange = EffDigitalPodLogicFamily,
});
// Has an effect just while the user family is chosen, but keeps its value under the others.
cF64Ctrl digitalPod0UserLevel({
    .group = Group::digital, .index = 6, .name = "digitalPod0UserLevel", .label = "Pod 0 User Level",
    .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts,
    .onChange = EffDigitalPodUserLevel,
});
cF64Ctrl digitalPod1UserLevel({
    .group = Group::digital, .index = 7, .name = "digitalPod1UserLevel", .label = "Pod 1 User Level",
    .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts,
    .onChange = EffDigitalPodUserLevel,
});
// The value that reaches the front end, whichever family it came from. Setting it directly leaves
// the logic family as it was, until a change of the family overwrites it.
cF64Ctrl digitalPod0Level({
    .group = Group::digital, .index = 8, .name = "digitalPod0Level", .label = "Pod 0 Level",
    .initial = 1.4, .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts, .attributes = noLimitMessage,
    .onChange = EffDigitalPodLevel,
});
cF64Ctrl digitalPod1Level({
    .group = Group::digital, .index = 9, .name = "digitalPod1Level", .label = "Pod 1 Level",
    .initial = 1.4, .limits = {-8, 8, 0.001, 0.01}, .digits = 3, .format = volts, .attributes = noLimitMessage,
    .onChange = EffDigitalPodLevel,
});

// --- Channels; digitalBitSelect tells which one is meant
cEnumCtrl<eDigBitId> digitalBitSelect({
    .group = Group::digital, .index = 28, .name = "digitalBitSelect", .label = "Digital Bit Select",
    .initial = eDigBitId::d0, .attributes = immediate,
    .initialise = IniDigitalBitSelect,
});
// digitalBitSelect picks the entry that a plain read or Set works on; Get with an index reads
// another one without moving the selection.
cEnumCtrl<eState> digitalBitState({
    .group = Group::digital, .index = 29, .name = "digitalBitState", .label = "Digital Bit State",
    .muxedBy = &digitalBitSelect, .muxCount = 16, .attributes = muxedLimits,
    .initialise = IniDigitalBitState, .onChange = EffDigitalBitState,
});
cStringCtrl digitalBitLabel({
    .group = Group::digital, .index = 30, .name = "digitalBitLabel", .label = "Digital Label",
    .initial = {"D0", "D1", "D2", "D3", "D4", "D5", "D6", "D7", "D8", "D9", "D10", "D11", "D12", "D13", "D14", "D15"},
    .characters = labelCharacters, .length = labelLength,
    .muxedBy = &digitalBitSelect, .muxCount = 16,
    .dependsOn = {&busSignals, &triggerSignals, &trigMode},
    .adjustLimits = AdjDigitalBitLabel,
});

// --- Buses; each has one state for each channel that may belong to it
cEnumCtrl<eDigBusId> digitalBusSelect({
    .group = Group::digital, .index = 10, .name = "digitalBusSelect", .label = "Digital Bus Select",
    .initial = eDigBusId::bus1, .onChange = EffDigitalBusSelect,
});
// Needs no callback of its own: digitalAutoState and digitalYScale depend on it and do the work.
cEnumCtrl<eState> digitalBus1State({
    .group = Group::digital, .index = 11, .name = "digitalBus1State", .label = "Bus 1 State",
});
cEnumCtrl<eState> digitalBus2State({
    .group = Group::digital, .index = 12, .name = "digitalBus2State", .label = "Bus 2 State",
});
// Unlike digitalBitState it isn't muxed by digitalBitSelect, so selecting a channel doesn't select
// its entry here. A change reaches the bus mask through digitalYScale.
cEnumCtrl<eState> digitalBus1BitState({
    .group = Group::digital, .index = 13, .name = "digitalBus1BitState", .label = "Bus 1 Bit State",
    .initial = {on, on, on, on, on, on, on, on, off}, .muxCount = 16, .attributes = muxedLimits,
    .initialise = IniDigitalBitState,
});
cEnumCtrl<eState> digitalBus2BitState({
    .group = Group::digital, .index = 14, .name = "digitalBus2BitState", .label = "Bus 2 Bit State",
    .initial = {off, off, off, off, off, off, off, off, on}, .muxCount = 16, .attributes = muxedLimits,
    .initialise = IniDigitalBitState,
});
// The enumeration may have more bases; a bus accepts just these two.
cEnumCtrl<eBusBase> digitalBus1Base({
    .group = Group::digital, .index = 15, .name = "digitalBus1Base", .label = "Bus 1 Base",
    .initial = eBusBase::hex, .allowed = {eBusBase::hex, eBusBase::binary},
});
cEnumCtrl<eBusBase> digitalBus2Base({
    .group = Group::digital, .index = 16, .name = "digitalBus2Base", .label = "Bus 2 Base",
    .initial = eBusBase::hex, .allowed = {eBusBase::hex, eBusBase::binary},
});
// Depends on the decoder settings and the trigger mode, since AdjDigitalBusLabel takes the
// substitute from the serial signals.
cStringCtrl digitalBus1Label({
    .group = Group::digital, .index = 17, .name = "digitalBus1Label", .label = "Bus 1 Label",
    .initial = "Bus1", .characters = labelCharacters, .length = labelLength,
    .dependsOn = {&trigMode, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode},
    .adjustLimits = AdjDigitalBusLabel,
});
cStringCtrl digitalBus2Label({
    .group = Group::digital, .index = 18, .name = "digitalBus2Label", .label = "Bus 2 Label",
    .initial = "Bus2", .characters = labelCharacters, .length = labelLength,
    .dependsOn = {&trigMode, &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode},
    .adjustLimits = AdjDigitalBusLabel,
});
// clang-format on

}  // namespace orvista::ctrl
