/*
 * Finds the settings behind a signal's number, then reads or writes them. StateOf and LabelOf turn
 * the number into a control and a place in it, and the functions for state and label go through
 * these two, so a new kind of source has to be added there. Changes are left as requests, which is
 * why WillBeOn looks at requests and not only at values in force. The notice about a bad probe is
 * one record for all channels: RaiseBadProbe fills it, ClearBadProbe empties it or marks it as
 * seen, and the probe settings ask MayBeBadProbe before they clear it.
 */
#include "settings/channel/sources.h"

#include "controls/engine.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/probe_manager.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/math/math_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

eState OnOff(bool on) {
    return on ? eState::on : eState::off;
}
// As it will be once settled.
bool WillBeOn(const cEnumCtrl<eState>& state, int mux = currentMux) {
    // Get alone would still give the old state of a source that was switched a moment ago and
    // isn't resolved yet.
    return (state.WasSet(mux) ? state.Requested(mux) : state.Get(mux)) == eState::on;
}

// The setting that holds a source's state, and its place there.
struct tStateCtrl {
    cEnumCtrl<eState>* control = nullptr;
    // Stays at currentMux where each source has a control of its own, as chanOn[index]; where one
    // control serves them all, as digitalBitState, it is the index.
    int mux = currentMux;
};
tStateCtrl StateOf(eChanId source) {
    const int index = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return {&chanOn[index]};
        case eSourceKind::digitalBit:
            return {&digitalBitState, index};
        case eSourceKind::function:
            return {&funcOn[index]};
        case eSourceKind::digitalBus:
            return {&GetBusSourceCtrls(source).state};
        case eSourceKind::serialBus:
            return {&serialDecodeState, index};
        case eSourceKind::reference:
            return {&wfmMemState[index]};
        case eSourceKind::triggerInput:
            break;
    }
    // Trigger inputs have no state. Callers that take any source have to test for null.
    return {};
}

// References and serial buses have a master switch. It goes on with each of them, and off with the last one.
void FollowWithMaster(cEnumCtrl<eState>& master, const cSourceSet& members, bool on) {
    // With r1 going off while r2 stays on, the loop meets r2 and leaves the master alone. A member
    // that isn't present can't hold it on. When a source goes on, the loop never returns early.
    for (const eChanId source : members) {
        const tStateCtrl state = StateOf(source);
        if (!on && state.control->IsPresent() && WillBeOn(*state.control, state.mux)) return;
    }
    master.Set(OnOff(on));
}

struct tLabelCtrl {
    cStringCtrl* control = nullptr;
    int mux = currentMux;
};
// A null control means that the label can't be edited, as for serial buses and trigger inputs;
// FixedLabel then has the text.
tLabelCtrl LabelOf(eChanId source) {
    const int index = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return {&chanLabel[index]};
        case eSourceKind::digitalBit:
            return {&digitalBitLabel, index};
        case eSourceKind::digitalBus:
            return {&GetBusSourceCtrls(source).label};
        case eSourceKind::function:
            return {&funcLabel[index]};
        case eSourceKind::reference:
            return {&wfmMemLabel[index]};
        default:
            return {};
    }
}

std::string FixedLabel(eChanId source) {
    if (kSerialSources.IsMember(source)) return ProtocolOf(IndexInKind(source)).label;
    switch (source) {
        case eChanId::ext:
        case eChanId::aux:
            return "EXT";
        case eChanId::line:
            return "LINE";
        case eChanId::wgen:
            return "WGEN";
        case eChanId::wgenMod:
            return "WMOD";
        default:
            return "";
    }
}

// Built at the first call and kept from then on; there is room for one fault, not one for each
// channel.
tBadProbe& TheBadProbe() {
    static tBadProbe bad;
    return bad;
}

cSourceSet InstalledChannels() {
    return SignalSources().installed.Get() & kAnalogSources;
}

}  // namespace

// --- On and off

const cCtrl* SwitchOf(eChanId source) {
    // The place is lost here: digital bits all give the same control, and so do serial buses.
    return StateOf(source).control;
}

bool IsSourceOn(eChanId source) {
    const tStateCtrl state = StateOf(source);
    if (!state.control || !SignalSources().installed.IsMember(source)) return false;
    // A bit keeps its own state while its pod is off, so that state alone doesn't tell whether it
    // is displayed.
    if (kDigitalBits.IsMember(source) && !PodOf(source).state) return false;
    return state.control->Get(state.mux) == eState::on;
}

void SetSourceOn(eChanId source, bool on) {
    const tStateCtrl state = StateOf(source);
    if (!state.control) return;
    // Has to come before the master follows: FollowWithMaster counts this request, too. Otherwise
    // the last source to go off would still be found on and would keep the master on.
    state.control->Set(OnOff(on), state.mux);
    if (kReferences.IsMember(source)) FollowWithMaster(wfmMemMasterState, kReferences, on);
    if (kSerialSources.IsMember(source)) FollowWithMaster(serialDecodeMasterState, kSerialSources, on);
}

void SetSourcesOn(const cSourceSet& sources) {
    const cSourceSet wanted = sources & SignalSources().available.Get();
    // Goes through all installed sources, so that those not wanted go off. The masters come out
    // right in any order: if r1 goes off first and takes the master along, r2 brings it back when
    // it goes on.
    for (const eChanId source : SignalSources().installed.Get()) SetSourceOn(source, wanted.IsMember(source));
}

// --- Trigger levels

cF64Ctrl* TrigLevelOf(eChanId source) {
    if (source == eChanId::ext) return &chanExtTrigLevel;
    return kAnalogSources.IsMember(source) ? &chanTrigLevel[IndexInKind(source)] : nullptr;
}

void SetSourceTrigLevel(eChanId source, double volts) {
    if (kAnalogSources.IsMember(source)) {
        chanTrigLevel[IndexInKind(source)].Set(volts);
    } else if (kDigitalBits.IsMember(source)) {
        // The threshold belongs to the whole pod: a level for d3 moves that of d0 to d7.
        PodOf(source).userLevel.Set(volts);
        PodOf(source).logicFamily.Set(eLogicFamily::user);
    } else if (source == eChanId::ext || source == eChanId::aux) {
        chanExtTrigLevel.Set(volts);
    }
}

double GetSourceTrigLevel(eChanId source) {
    if (kAnalogSources.IsMember(source)) return chanTrigLevel[IndexInKind(source)];
    return kDigitalBits.IsMember(source) ? PodOf(source).userLevel.Get() : 0;
}

// --- Analog channels

void SetChanScaleOffset(eChanId channel, double fullScaleRange, double offset) {
    if (!kAnalogSources.IsMember(channel)) return;
    // The screen has 8 divisions from bottom to top: a range of 4 V gives 0.5 V per division.
    chanScale[IndexInKind(channel)].Set(fullScaleRange / 8);
    chanOffset[IndexInKind(channel)].Set(offset);
}

void ClearAllChanOverloads() {
    for (const eChanId channel : InstalledChannels()) chanClearOverload[IndexInKind(channel)].Set();
}

tProbeAttens SaveAndOverrideProbeAttens() {
    tProbeAttens saved;
    // Stays on until RestoreProbeAttens, so each call needs its counterpart, also when the
    // calibration fails.
    probeSenseOverride.Set(eState::on);
    for (const eChanId channel : InstalledChannels()) {
        const int index = IndexInKind(channel);
        // Takes the requested factor, as a probe may hold the one in force at another value.
        // ShowInstead({}) removes the value shown in its place and hands it over to be saved.
        saved.channels[index] = {chanProbeAtten[index].Requested(), chanProbeAtten[index].ShowInstead({}),
                                 chanSkew[index]};
        chanProbeAtten[index].Set(1);
        chanSkew[index].SetToDefault();
    }
    saved.external = chanExtProbeAtten;
    chanExtProbeAtten.SetToDefault();
    ResolveCtrlSys();
    return saved;
}

void RestoreProbeAttens(const tProbeAttens& saved) {
    probeSenseOverride.Set(eState::off);
    for (const eChanId channel : InstalledChannels()) {
        const int index = IndexInKind(channel);
        chanProbeAtten[index].Set(saved.channels[index].attenuation, quiet);  // a probe may fix it
        chanProbeAtten[index].ShowInstead(saved.channels[index].shown);
        chanSkew[index].Set(saved.channels[index].skew);
    }
    chanExtProbeAtten.Set(saved.external);
}

void RaiseBadProbe(eChanId channel, eProbeFault fault) {
    tBadProbe& bad = TheBadProbe();
    // While channel 2 is recorded for too much current, the same fault from channel 3 doesn't
    // replace it, but any other fault does.
    const bool isKnown = bad.channel != eChanId::none && bad.fault == eProbeFault::tooMuchCurrent;
    // A report without a channel doesn't open the dialog again once the user has seen the notice.
    if (channel == eChanId::none && bad.isSeen) return;
    // The one that takes the supply away is to blame for others that have none.
    if (!isKnown || fault != eProbeFault::tooMuchCurrent) bad = {channel, fault};
    // Matters where the record was kept: a new report has to be seen again.
    bad.isSeen = false;
    // Without a channel, the control of the first one serves to open the dialog, which takes its
    // text from the record and not from the control.
    chanBadProbe[kAnalogSources.IsMember(channel) ? IndexInKind(channel) : 0].Set();
}

void ClearBadProbe() {
    // The supply comes first, as the probes are read anew once the changes below take effect.
    if (!Fpga().IsProbePowerGood()) Fpga().ProbePowerRestart();
    tBadProbe& bad = TheBadProbe();
    const int unit = bad.channel == eChanId::none ? 0 : IndexInKind(bad.channel);
    // One is enough, whichever unit it is: its effect sets chanProbeChg of all channels.
    chanClearBadProbe[unit].Set();
    if (bad.channel != eChanId::none) chanProbeChg[unit].Set();
    // A probe that still can't be used keeps its record, now as seen. MayBeBadProbe goes on
    // matching it, so the next probe in that channel clears it.
    if (bad.channel != eChanId::none && !ProbeMgr().Probe(unit).supported)
        bad.isSeen = true;
    else
        bad = {};
    hooks::closeDialog(eDialog::badProbe);
}

bool MayBeBadProbe(eChanId channel) {
    const tBadProbe& bad = TheBadProbe();
    // A fault without a channel may concern any of them, so it matches each one.
    return bad.fault != eProbeFault::none && (bad.channel == channel || bad.channel == eChanId::none);
}

tBadProbe BadProbe() {
    return TheBadProbe();
}

// --- Digital channels and buses

bool IsPodOn(int pod) {
    // The range is tested before the pod's controls are fetched, so any number may be passed;
    // AreAllPodsOn relies on that to end its loop.
    return digitalState && pod >= 0 && pod <= PlatformProfile().LastPod() && GetDigitalPodCtrls(pod).state;
}

bool AreAllPodsOn() {
    int pod = 0;
    while (IsPodOn(pod)) ++pod;
    // With LastPod 1 and both pods on, the loop ends at 2, which is past the last. With only pod 0
    // on it ends at 1: false. If LastPod is below 0, the first test prevents a true for no pods at
    // all.
    return pod > 0 && pod > PlatformProfile().LastPod();
}

unsigned GetPodOnMask(int pod) {
    unsigned mask = 0;
    for (int bit = 0; bit < 8; ++bit) mask |= unsigned(IsSourceOn(eChanId::d0 + 8 * pod + bit)) << bit;
    // Bit 0 is the pod's first channel: d8 and d11 on give 9 for pod 1. A pod that is off gives 0,
    // whatever its bits are set to.
    return mask;
}

bool HasAnyPodBitsOn() {
    return GetPodOnMask(0) != 0 || GetPodOnMask(1) != 0;
}

void SetDigitalBitPosition(eChanId bit, int position, bool byProgram) {
    if (!kDigitalBits.IsMember(bit)) return;
    if (byProgram) digitalBitPosition.Expect(quiet, BitIndex(bit));
    digitalBitPosition.Set(position, BitIndex(bit));
}

int GetDigitalBitPosition(eChanId bit) {
    return kDigitalBits.IsMember(bit) ? digitalBitPosition.Get(BitIndex(bit)) : 0;
}

bool IsBitInBus(eChanId bit, eChanId bus) {
    if (bus == eChanId::none) bus = selDigBus;
    // Both memberships are tested first, as BitIndex and GetBusSourceCtrls are meant for digital
    // bits and buses alone.
    return kDigitalBits.IsMember(bit) && kDigitalBuses.IsMember(bus) &&
           GetBusSourceCtrls(bus).bitState.Get(BitIndex(bit)) == eState::on;
}

void SetBitInBus(eChanId bit, eChanId bus, bool in) {
    if (bus == eChanId::none) bus = selDigBus;
    if (kDigitalBits.IsMember(bit) && kDigitalBuses.IsMember(bus))
        GetBusSourceCtrls(bus).bitState.Set(OnOff(in), BitIndex(bit));
}

bool IsAnyBusOn() {
    return IsSourceOn(eChanId::b1) || IsSourceOn(eChanId::b2);
}

// --- Labels

std::string GetSourceLabel(eChanId source) {
    const tLabelCtrl label = LabelOf(source);
    return label.control ? label.control->Shown(label.mux) : FixedLabel(source);
}

std::string GetDefaultLabel(eChanId source) {
    const tLabelCtrl label = LabelOf(source);
    return label.control ? label.control->Initial(label.mux) : FixedLabel(source);
}

void SetSourceLabel(eChanId source, const std::string& text) {
    const tLabelCtrl label = LabelOf(source);
    if (!label.control) return;
    // Also true for an empty text. Other texts are set as they are, with any spaces around them.
    const bool blank = text.find_first_not_of(" \t\r\n") == text.npos;
    const std::string initial = GetDefaultLabel(source);
    // A source whose default is empty gets "0" for a blank text, so its label never becomes blank
    // this way.
    label.control->Set(!blank ? text : initial.empty() ? "0" : initial, label.mux);
}

}  // namespace orvista::ctrl
