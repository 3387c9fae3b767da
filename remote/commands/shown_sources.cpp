#include "remote/commands/shown_sources.h"

#include "controls/engine.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

cSourceSet BitsOf(eChanId pod) {
    return pod == pod1Source ? kPod1Bits : kPod2Bits;
}
int PodOf(eChanId bit) {
    return kPod2Bits.IsMember(bit) ? 1 : 0;
}

Happening SetPodBitsOn(eChanId pod, bool on) {
    const cSourceSet bits = BitsOf(pod) & SignalSources().installed.Get();
    if (bits.IsEmpty()) return Happening::hardwareMissing;
    for (const eChanId bit : bits) SetSourceOn(bit, on);
    return Happening::success;
}

}  // namespace

bool IsInstalled(eChanId source) {
    return SignalSources().installed.IsMember(source);
}

Happening WhyMissing(eChanId source) {
    const bool isEmpty = kReferences.IsMember(source) && wfmMemSel.Allows(eWfmMemSel(IndexInKind(source)));
    return isEmpty ? Happening::noData : Happening::hardwareMissing;
}

Happening AddSourceToSet(eChanId source, cSourceSet& sources) {
    const cSourceSet added = source == pod1Source || source == pod2Source ? BitsOf(source) : cSourceSet{source};
    if (!added.Intersects(SignalSources().installed.Get())) return Happening::hardwareMissing;
    sources = sources | added;
    return Happening::success;
}

Happening SetSourceShown(eChanId source, bool on) {
    if (source == pod1Source || source == pod2Source) return SetPodBitsOn(source, on);
    if (!IsInstalled(source)) return WhyMissing(source);
    if (on && kDigitalBits.IsMember(source)) {
        ResolveAndApply();
        if (!IsPodOn(PodOf(source))) SetPodBitsOn(PodOf(source) ? pod2Source : pod1Source, false);
    }
    if (on && kSerialSources.IsMember(source)) {
        ResolveCtrlSys();
        // Where nothing can be decoded, this alone says so, and the bus stays as it is.
        if (!serialDecodeMasterState.Allows(eState::on))
            return serialDecodeMasterState.Set(eState::on), Happening::success;
    }
    SetSourceOn(source, on);
    return Happening::success;
}

Happening IsSourceShown(eChanId source, bool& on) {
    ResolveAndApply();
    if (source == pod1Source || source == pod2Source) {
        const int pod = source == pod2Source;
        if (!IsInstalled(pod ? eChanId::d8 : eChanId::d0)) return Happening::hardwareMissing;
        on = IsPodOn(pod) && GetPodOnMask(pod) != 0;
        return Happening::success;
    }
    if (!IsInstalled(source)) return WhyMissing(source);
    // Buses are made of digital channels: without them nothing of a bus can be seen.
    const bool isHidden = kDigitalBuses.IsMember(source) && !IsPodOn(0) && !IsPodOn(1);
    on = kSerialSources.IsMember(source) ? DecodeRowCount(IndexInKind(source)) > 0 : !isHidden && IsSourceOn(source);
    return Happening::success;
}

Happening Digitize(const cSourceSet& sources) {
    return TurnOnCaptureSources(sources) == eCapture::notPossible ? Happening::settingsConflict : Happening::success;
}

}  // namespace orvista
