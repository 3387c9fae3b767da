/*
 * Defines the remote commands for the reference waveforms: showing, saving, comparing, labelling
 * and scaling them. Most rows bind a header straight to a control, while three handlers cover what
 * needs checks or several steps. The number in the header reaches them as Suffix(0), counted from
 * 0.
 */
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/possible_values.h"
#include "remote/engine/happening_reports.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/wfmmem/reference_routines.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

Happening SetShown(RemoteCall& call) {
    const bool on = call.Value(0);
    if (!wfmMemState[call.Suffix(0)].IsPresent()) return Happening::hardwareMissing;
    // A single reference also needs the master switch, so that goes on first. Hiding one leaves it
    // alone, as others may still be shown.
    if (on) wfmMemMasterState.Set(eState::on);
    wfmMemState[call.Suffix(0)].Set(on ? eState::on : eState::off);
    return Happening::success;
}

// A copy of the signal as it is now. What else goes wrong is in the error queue already.
Happening SaveSignal(RemoteCall& call) {
    const eChanId source{call.Value(0)};
    if (!wfmMemSel.Allows(eWfmMemSel(call.Suffix(0)))) return Happening::hardwareMissing;
    if (!MayShowReferences()) return RefusalBecause(Happening::illegalOperation, whyNoReferences);
    if (!wfmMemSrc.Allows(source)) return RefusalBecause(Happening::illegalValue, WhyRefused(wfmMemSrc, int(source)));
    // Source and memory must be set before wfmMemLoadMem starts the copy. The refusals above come
    // first and change nothing; a missing record is noticed only after both are set.
    wfmMemSrc.Set(source);
    wfmMemSel.Set(eWfmMemSel(call.Suffix(0)));
    if (!HoldPresentRecord(eNextRecord::ifItComes)) return Happening::noData;
    wfmMemLoadMem.Set();
    return Happening::success;
}

Happening DifferingPoints(RemoteCall& call) {
    const eChanId source{call.Value(0)}, reference = eChanId::r1 + call.Suffix(0);
    if (!kAnalogSources.IsMember(source) && source != eChanId::f1) return Happening::illegalValue;
    // An empty reference ends the query before the present record is asked for.
    if (!ReferenceRecord(reference).HasSamples() || !HoldPresentRecord()) return Happening::noData;
    call.Answer(CompareWaveBuffers(source, reference));
    return Happening::success;
}

// In place of a form, none marks the missing half: CLEar and SAVE have no query, COMPare has no
// command.
constexpr CommandRow memoryRows[] = {
    {":WMEMory<n>:CLEar", Control(wfmMemClear), none},
    {":WMEMory<n>:COMPare", none, Get(DifferingPoints).Takes(OneOf(sourceWords)), "How many points differ."},
    {":WMEMory<n>:DISPlay", Set(SetShown, Boolean), Control(wfmMemState), "Shows the reference waveform."},
    {":WMEMory<n>:LABel", Control(wfmMemLabel), "The name beside the trace, up to 10 characters."},
    {":WMEMory<n>:SAVE", Set(SaveSignal, OneOf(sourceWords)), none,
     "Copies a signal into the memory: one sample of each point, so that narrower pulses may be missing. Not in XY and "
     "Roll, also when these are stopped."},
    {":WMEMory<n>:SKEW", Control(wfmMemXSkew)},
    {":WMEMory<n>:YOFFset", Control(wfmMemYOffset), "The value in the middle of the screen."},
    {":WMEMory<n>:YRANge", Control(wfmMemYScale).SpreadOver(8), Control(wfmMemYRange),
     "The height of the screen: 8 times `YSCale`."},
    {":WMEMory<n>:YSCale", Control(wfmMemYScale), "How much a division is high."},
};

}  // namespace

// Filled at compile time, so it doesn't depend on the order in which files are initialized.
constinit const cCommandTree::Table memoryCommands = memoryRows;

}  // namespace orvista
