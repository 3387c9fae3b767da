/*
 * Shows, hides, queries and captures the sources that commands name. A pod is first turned into
 * the set of its digital channels, mostly reduced to the installed ones, and from there on treated
 * like other sources. What isn't there is refused before any setting is touched. Where the answer
 * depends on other settings, these are resolved and applied first.
 */
#include "remote/commands/shown_sources.h"

#include "controls/engine.h"
#include "remote/commands/possible_values.h"
#include "remote/engine/happening_reports.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

cSourceSet BitsOf(eChanId pod) {
    return pod == pod1Source ? kPod1Bits : kPod2Bits;
}
int PodOf(eChanId bit) {
    // Anything outside the second pod gives 0, so this is meant for digital channels only.
    return kPod2Bits.IsMember(bit) ? 1 : 0;
}

cSourceSet InstalledBits(eChanId pod) {
    return BitsOf(pod) & SignalSources().installed.Get();
}

// With a pod that was off comes only what is asked for.
void HideRestingBits(const cSourceSet& shown) {
    // Has to run before the sources are switched on, while IsPodOn still tells the old state. If
    // d3 is asked for and its pod is off, all installed channels of that pod go off here, and the
    // caller then turns on d3 alone.
    for (const eChanId source : shown& kDigitalBits)
        if (const int pod = PodOf(source); !IsPodOn(pod))
            for (const eChanId bit : InstalledBits(pod ? pod2Source : pod1Source)) SetSourceOn(bit, false);
}

}  // namespace

bool IsInstalled(eChanId source) {
    return SignalSources().installed.IsMember(source);
}

Happening WhyMissing(eChanId source) {
    // A reference that can be selected but isn't installed merely holds no waveform.
    const bool isEmpty = kReferences.IsMember(source) && wfmMemSel.Allows(eWfmMemSel(IndexInKind(source)));
    return isEmpty ? Happening::noData : Happening::hardwareMissing;
}

Happening AddSourceToSet(eChanId source, cSourceSet& sources) {
    const cSourceSet added = source == pod1Source || source == pod2Source ? BitsOf(source) : cSourceSet{source};
    // One installed channel is enough for a pod, which is then added whole. The caller's set
    // changes only on success.
    if (!added.Intersects(SignalSources().installed.Get())) return Happening::hardwareMissing;
    sources = sources | added;
    return Happening::success;
}

Happening SetSourceShown(eChanId source, bool on) {
    const bool isPod = source == pod1Source || source == pod2Source;
    const cSourceSet sources = isPod ? InstalledBits(source) : cSourceSet{source};
    // A pod counts as missing when none of its channels is installed.
    if (sources.IsEmpty() || (!isPod && !IsInstalled(source))) return WhyMissing(source);
    const bool isDigital = sources.Intersects(kDigitalSources), isSerial = kSerialSources.IsMember(source);
    // Switching off skips this test, so it works even where nothing can be shown.
    if (on && (isDigital || isSerial)) {
        ResolveAndApply();
        // Where none can be shown, this alone says so: those that are on rest, and return as they were.
        cEnumCtrl<eState>& all = isDigital ? digitalState : serialDecodeMasterState;
        if (!all.Allows(eState::on)) return all.Set(eState::on), Happening::success;
    }
    if (on && isDigital) HideRestingBits(sources);
    for (const eChanId each : sources) SetSourceOn(each, on);
    // Once for the whole set, after the last channel has been switched.
    if (isDigital) digitalAutoState.Set();
    return Happening::success;
}

Happening IsSourceShown(eChanId source, bool& on) {
    ResolveAndApply();
    if (source == pod1Source || source == pod2Source) {
        const int pod = source == pod2Source;
        // The pod's first channel stands for all of it.
        if (!IsInstalled(pod ? eChanId::d8 : eChanId::d0)) return Happening::hardwareMissing;
        // A pod that is on with all its channels dark doesn't count as shown.
        on = IsPodOn(pod) && GetPodOnMask(pod) != 0;
        return Happening::success;
    }
    if (!IsInstalled(source)) return WhyMissing(source);
    // Digital channels rest where they can't be shown, and with them the buses that they make.
    const bool isHidden = kDigitalBits.IsMember(source)    ? !IsPodOn(PodOf(source))
                          : kDigitalBuses.IsMember(source) ? !IsPodOn(0) && !IsPodOn(1)
                                                           : false;
    // A serial bus is shown when it has at least one decode row, whatever its own switch says.
    on = kSerialSources.IsMember(source) ? DecodeRowCount(IndexInKind(source)) > 0 : !isHidden && IsSourceOn(source);
    return Happening::success;
}

Happening Digitize(const cSourceSet& sources) {
    if (TurnOnCaptureSources(sources) != eCapture::notPossible) return Happening::success;
    // The time mode is named first as the reason. Only in normal mode does the run mode explain
    // the refusal.
    const std::string why = timeMode != eTimeMode::normal ? "It takes :TIM:MODE MAIN" : WhyRefused(runMode);
    return RefusalBecause(Happening::settingsConflict, why);
}

}  // namespace orvista
