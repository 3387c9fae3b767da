// Four memories keep reference waveforms. One is shown at a time, over the other signals' time base.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

#include "analysis/math/math_pass.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/display_settings.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/error_log.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_rounding.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/drawing_order.h"
#include "settings/marker/source_axes.h"
#include "settings/math/math_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wfmmem/reference_routines.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// For a value that is pinned to others and needs no bounds of its own. It takes lowest(), as min()
// of a double is the smallest positive normal number.
constexpr Limits anyNumber{std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max()};
// Ranges are scales times these: 5 V per division make 40 V, and 1e-4 s per division make 1e-3 s.
constexpr int divisionsHigh = 8, divisionsWide = 10;
constexpr int offsetDigits = 6;

// What belongs to a waveform stays with it: setups and defaults may be of a time when the memory held another one.
constexpr unsigned waveforms = notRecalled | recalledAtPowerOn;

// Only for controls that exist once per memory. Units count from 0, so unit 0 is r1.
eChanId SourceOf(const cCtrl& control) {
    return eChanId::r1 + control.Unit();
}

// What a memory's waveform needs beyond the limits of a bare input: it may come from one with a probe.
struct tReach {
    // The initial 1 lies within a bare input's limits, so an empty memory gets those unscaled.
    double scale = 1;  // a division, when it was stored
    double offset = 0;
};
// Not a setting itself. TakeReference fills it, EffWfmMemClear resets it and RclWfmMemYScale
// rebuilds it at power-on. The limits of scale and offset are made from it, so it has to be right
// before those are set.
std::array<tReach, 4> reaches;

// A waveform was just placed: its offset is what it should be already.
std::array<bool, 4> keepsOffset{};

// --- Which there are

cSet<eWfmMemSel> Memories() {
    cSet<eWfmMemSel> memories;
    // A platform without reference memories gets an empty set, so the selectors have nothing to
    // offer.
    for (int i = 0; i < PlatformProfile().referenceMemories; ++i) memories.Add(eWfmMemSel(i));
    return memories;
}

// Serves both memory selectors, hence the cast instead of a fixed control.
void IniWfmMemSel(cCtrl& control) {
    static_cast<cEnumCtrl<eWfmMemSel>&>(control).OfferOnly(Memories());
    static_cast<cEnumCtrl<eWfmMemSel>&>(control).AllowOnly(Memories());
}

void AdjWfmMemMasterState(cCtrl&) {
    wfmMemMasterState.AllowAll();
    // Outside the normal time mode no reference can be shown, so the master switch cannot be on.
    if (!MayShowReferences()) wfmMemMasterState.Forbid(eState::on);
}

void AdjWfmMemState(cCtrl& control) {
    wfmMemState[control.Unit()].AllowAll();
    // While the master switch is off, none of the memories can be on.
    if (!wfmMemMasterState) wfmMemState[control.Unit()].Forbid(eState::on);
}

void EffWfmMemState(cCtrl& control) {
    // Switching the others off brings each of them here again, where it stops at this line.
    // Without it, they would switch off the one that was just turned on.
    if (!wfmMemState[control.Unit()]) return;
    for (int other = 0; other < PlatformProfile().referenceMemories; ++other)
        if (other != control.Unit()) wfmMemState[other].Set(eState::off);
}

// Signals that can be kept. Of functions those whose values are told in the units of their sources.
void AdjWfmMemSrc(cCtrl& control) {
    // Two source selectors share this routine, so it works on the one that it was called for.
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    const cSourceSet installed = SignalSources().available.Get();
    cSourceSet offered = (installed & kAnalogSources) | cSourceSet{eChanId::f1};
    cSourceSet allowed;
    // Every installed channel is offered, but only those that are on can be chosen.
    for (const eChanId channel : installed& kAnalogSources)
        if (chanOn[IndexInKind(channel)]) allowed.Add(channel);
    // Sums and differences keep the unit of their sources. With another operation f1 is still
    // offered, but not allowed.
    if (funcOn[0] && (funcOp[0] == eFiltType::add || funcOp[0] == eFiltType::subtract)) allowed.Add(eChanId::f1);
    // Only saving to a file may take a reference as its source; filling a memory from a memory is
    // not offered.
    if (&source == &wfmMemFileSaveSrc)
        for (const eChanId reference : installed& kReferences) {
            offered.Add(reference);
            // An empty memory appears in the list but cannot be chosen until it is loaded.
            if (wfmMemLoaded[IndexInKind(reference)]) allowed.Add(reference);
        }
    source.OfferOnly(offered);
    source.AllowOnly(allowed);
}

// --- Filling and clearing them

void Refuse(eMessage reason) {
    hooks::showMessage({reason});
}

// Whether a memory's file is looked for at the next start stands among the settings: a power failure may come first.
void KeepWithFile() {
    // Put off until the running changes are through, so that the saved setup holds wfmMemLoaded as
    // they leave it.
    AfterChanges([] { cCtrlEngineOperator::Get().SaveSetup(); });
}

void EffWfmMemLoadMem(cCtrl&) {
    const int memory = int(wfmMemSel.Get());
    if (!MayShowReferences() || wfmMemSel.IsEmpty() || wfmMemSrc.IsEmpty()) return Refuse(eMessage::referenceNotLoaded);
    const eChanId source = wfmMemSrc;
    // Stops the signal path first, so that the record does not change while it is copied.
    HaltSigPath();
    if (IsAcqRunning()) ComputeMath();  // the halt may have come before the function was
    tReferenceRecord record = CopyRecord(source);
    // A source can be switched on and still have no samples. The memory then keeps what it had.
    if (!record.HasSamples()) return Refuse(eMessage::noData);
    // Memory, record and view are captured by value now, because selection and scale may be
    // different by the time this runs.
    AfterChanges([memory, record = std::move(record), view = ViewOf(source)] {
        TakeReference(memory, record, view, hooks::saveReference);
    });
}

void EffWfmMemClear(cCtrl& control) {
    const int unit = control.Unit();
    // Has to come before the defaults, as the scale's limits are made from it. After a waveform
    // stored at 0.0001 per division they would end at 0.5, and the default scale of 5 would not
    // fit.
    reaches[unit] = {};
    for (cCtrl* setting : std::initializer_list<cCtrl*>{&wfmMemXPosition[unit], &wfmMemXScale[unit], &wfmMemXSkew[unit],
                                                        &wfmMemYOffset[unit], &wfmMemYScale[unit], &wfmMemXUnits[unit],
                                                        &wfmMemYUnits[unit], &wfmMemLabel[unit], &wfmMemYVernier[unit],
                                                        &wfmMemLoaded[unit]}) {
        // Expected quietly, since clearing resets ten settings in a row.
        setting->Expect(quiet);
        setting->SetToDefault();
    }
    // Makes EffWfmMemYConfig take the reference off the screen and out of the installed sources,
    // even if no setting changed.
    wfmMemYConfig[unit].Mark();
    HaltSigPath();
    // An empty record is what marks the memory as empty for EffWfmMemYConfig, which asks for
    // samples and not for wfmMemLoaded.
    SetReferenceRecord(SourceOf(control), {});
    // File numbers start at 1, units at 0.
    const std::string file = MakeWfmMemPath(static_cast<unsigned>(unit) + 1);
    if (!FileExists(file)) return;
    // A file that is marked read-only might otherwise resist being deleted.
    ClearReadOnly(file);
    DeletePath(file);
    // Without this, a power failure could leave a saved setup that still calls the memory loaded,
    // and the next start would miss the file and report a problem.
    KeepWithFile();
}

void EffWfmMemClearAll(cCtrl&) {
    // Goes through each memory's own clear control, so that settings, record and file are handled
    // in one place.
    for (int memory = 0; memory < PlatformProfile().referenceMemories; ++memory) wfmMemClear[memory].Set();
}

// --- Vertical

void EffWfmMemYUnits(cCtrl& control) {
    // The record carries a unit of its own, which has to follow the setting. The path is halted
    // while it is changed.
    HaltSigPath();
    GetSigSourceRecord(SourceOf(control))->yUnit = wfmMemYUnits[control.Unit()].Get();
}

// What was there before the instrument's end had the reach that it was stored with.
void RclWfmMemYScale(cCtrl& control) {
    const int unit = control.Unit();
    // Takes what was requested and not what was accepted: a stored 50 per division would be cut to
    // 5 as long as the reach is that of a bare input.
    if (CtrlSys().poweringOn)
        reaches[unit] = {wfmMemYScale[unit].Requested(), std::abs(wfmMemYOffset[unit].Requested())};
}

void AdjWfmMemYScale(cCtrl& control) {
    constexpr Limits bare{0.001, 5, 1e-5, 0.001};  // of an input without a probe
    const int unit = control.Unit();
    // The limits of a bare input are moved just as far as the stored scale needs. Stored at 50,
    // the factor is 10 and the range 0.01 to 50; at 0.0005 the factor is 0.5 and the range 0.0005
    // to 2.5. Anything from 0.001 to 5 leaves them as they are.
    cF64Ctrl& scale = wfmMemYScale[unit];
    const double stored = reaches[unit].scale;
    const double factor = stored > bare.max                 ? stored / bare.max
                          : stored > 0 && stored < bare.min ? stored / bare.min
                                                            : 1;
    // Resolution and step grow by the same factor, so the scale has as many steps as without a
    // probe.
    scale.SetLimits({bare.min * factor, bare.max * factor, bare.resolution * factor, bare.step * factor});
    scale.SetFormat({wfmMemYUnits[unit].Get(), 0, eBaseUnits::division, -1});
}

// The waveform keeps its place on the screen, as a channel's does.
void EffWfmMemYScale(cCtrl& control) {
    const int unit = control.Unit();
    const double before = wfmMemYScale[unit].Previous(), scale = wfmMemYScale[unit];
    // The flag is on the left of the || so that it is used up on each call, whatever expandMode
    // says. Left standing, it would spoil a later change of scale.
    const bool isKept = std::exchange(keepsOffset[unit], false) || expandMode != eExpandMode::ground;
    // An offset of 3 V at 1 V per division becomes 6 V at 2 V per division: three divisions both
    // times.
    if (!isKept && before > 0) wfmMemYOffset[unit].Rescale(scale / before);
    BringChanToFront(SourceOf(control), bool(wfmMemState[unit]));
}

void AdjWfmMemYRange(cCtrl& control) {
    const int unit = control.Unit();
    wfmMemYRange[unit].SetLimits(wfmMemYScale[unit].GetLimits());
    // Pinned, so it cannot be set apart from the scale.
    wfmMemYRange[unit].Pin(divisionsHigh * wfmMemYScale[unit]);
    wfmMemYRange[unit].SetFormat(wfmMemYUnits[unit].Get());
}

// As a channel has them, at the most sensitive scale that a probe could have made this one of.
void AdjWfmMemYOffset(cCtrl& control) {
    const int unit = control.Unit();
    cF64Ctrl& offset = wfmMemYOffset[unit];
    const double scale = wfmMemYScale[unit];
    // Leads the scale back to one that a bare input has: above 5 it is looked up at 5, below 0.5
    // at 0.01. A scale of 50 gives a factor of 10, so the offset may reach ten times what the
    // platform allows at 5.
    const double factor = scale > 5 ? scale / 5 : scale < 0.5 ? scale * 100 : 1;
    // Never less than the offset that the waveform was stored with, or it could not be put back in
    // its place.
    const double reach = std::max(PlatformProfile().MaxOffset(scale / factor, false) * factor, reaches[unit].offset);
    // Leaves six digits for the largest offset: a reach of 75 gives steps of 1e-4.
    const double resolution = Pow10(DecadeExponentOf(reach) - offsetDigits + 1);
    const double most = RoundToResolution(reach, resolution, offsetDigits);
    // A twentieth of a division, or a tenth in zoom mode. It is doubled until it is no smaller
    // than the resolution, as a finer step could not be shown in the offset.
    double step = 0.05 * scale * (zoomMode ? 2 : 1);
    while (step < resolution) step *= 2;
    offset.SetLimits({-most, most, resolution, step});
    offset.SetFormat(wfmMemYUnits[unit].Get());
}

void EffWfmMemYOffset(cCtrl& control) {
    BringChanToFront(SourceOf(control), bool(wfmMemState[control.Unit()]));
}

// A memory that was filled when the instrument went off has its waveform in a file.
void FetchStored(int unit) {
    // The order matters: the file is read only if the memory counts as loaded and has no samples
    // yet. A successful read needs nothing more.
    if (!wfmMemLoaded[unit] || ReferenceRecord(eChanId::r1 + unit).HasSamples() || hooks::loadReference(unit)) return;
    // The file could not be read. The memory is marked as empty, so that it is not looked for
    // again at every later change.
    wfmMemLoaded[unit].Set(eState::off);
    NoteStartupProblem(eStartupProblem::referenceWaveformInvalid);
}

void EffWfmMemYConfig(cCtrl& control) {
    const int unit = control.Unit();
    const eChanId reference = SourceOf(control);
    HaltSigPath();
    // Before isLoaded is determined, since this may be what brings the samples in.
    FetchStored(unit);
    const bool isLoaded = ReferenceRecord(reference).HasSamples();
    // All three are needed: the master switch, the memory's own switch and samples to draw.
    const bool isShown = wfmMemMasterState && wfmMemState[unit] && isLoaded;
    SignalSources().installed.Put(reference, isLoaded);
    // Only a real change touches the drawing order here, so that a new scale or offset does not
    // pass through it.
    if (isShown != SignalSources().displayed.IsMember(reference)) {
        SignalSources().displayed.Put(reference, isShown);
        BringChanToFront(reference, isShown);
    }
    // Scale and offset are handed on even while the reference is hidden.
    ChangeDisplaySettings([&](tDisplaySettings& settings) {
        settings.references[static_cast<std::size_t>(unit)] = {wfmMemYScale[unit], wfmMemYOffset[unit]};
    });
    // Tells those who follow this source that its scale has to be applied again.
    DvrChanges().Of(reference).Mark(eChange::scale);
}

// --- Horizontal: the other signals' time, and what this one is moved against them

void AdjWfmMemXScale(cCtrl& control) {
    // Limits and value are those of the main time base, so the reference cannot have a time scale
    // of its own.
    cF64Ctrl& scale = wfmMemXScale[control.Unit()];
    scale.SetLimits(mainScale.GetLimits());
    scale.Pin(mainScale);
    scale.SetFormat({wfmMemXUnits[control.Unit()].Get(), 0, eBaseUnits::division, -1});
}

void AdjWfmMemXRange(cCtrl& control) {
    // Ten divisions of the scale, and adjusted after it because wfmMemXRange depends on
    // wfmMemXScale.
    wfmMemXRange[control.Unit()].Pin(divisionsWide * wfmMemXScale[control.Unit()]);
    wfmMemXRange[control.Unit()].SetFormat(wfmMemXUnits[control.Unit()].Get());
}

void AdjWfmMemXPosition(cCtrl& control) {
    // Pinned to the main delay. To move the waveform against the others there is wfmMemXSkew.
    cF64Ctrl& position = wfmMemXPosition[control.Unit()];
    position.SetLimits(mainDelay.GetLimits());
    position.Pin(mainDelay);
    position.SetFormat(wfmMemXUnits[control.Unit()].Get());
}

void AdjWfmMemXSkew(cCtrl& control) {
    // Reaches equally far to both sides, as far as the larger of the two delay limits: -1.25e-4
    // and 500 give ±500. In zoom mode the zoom's delay limits count.
    cF64Ctrl& skew = wfmMemXSkew[control.Unit()];
    const Limits& delays = zoomMode ? dlydDelay.GetLimits() : mainDelay.GetLimits();
    const double most = std::max(std::abs(delays.min), std::abs(delays.max));
    skew.SetLimits({-most, most, delays.resolution, delays.step});
    skew.SetFormat(wfmMemXUnits[control.Unit()].Get());
}

void EffWfmMemXSkew(cCtrl& control) {
    BringChanToFront(SourceOf(control), bool(wfmMemState[control.Unit()]));
}

void EffWfmMemXConfig(cCtrl& control) {
    const int unit = control.Unit();
    const eChanId reference = SourceOf(control);
    // The main axis is made from the memory's pinned settings, the zoom axis directly from the
    // other signals' zoom. Both take over the reference point of their window.
    const cDvrXAxis &mainTime = TimeDriver().Main(), &zoomTime = TimeDriver().Zoom();
    HaltSigPath();
    const auto place = [&](eWindow window, double perDivision, double range, double delay, double middle) {
        cDvrXAxis& axis = TimeDriver().GetSourceDriver(reference, window);
        axis.SetTimePerDiv(perDivision);
        axis.SetFullScale(range);
        axis.SetDelay(delay);
        axis.SetReference(middle);
        // Comes last, once all four values of the axis are in.
        axis.Apply();
    };
    place(eWindow::main, wfmMemXScale[unit], wfmMemXRange[unit], wfmMemXPosition[unit], mainTime.Reference());
    place(eWindow::zoom, zoomTime.TimePerDiv(), zoomTime.FullScale(), zoomTime.Delay(), zoomTime.Reference());
    // The skew is not part of the axes; it goes to PlaceReference after both windows have theirs.
    PlaceReference(reference, wfmMemXSkew[unit]);
    DvrChanges().Of(reference).Mark(eChange::timePosition);
}

}  // namespace

bool MayShowReferences() {
    // Both the loading of a memory and the master switch ask here, so that they follow the same
    // rule.
    return PlatformProfile().referenceMemories > 0 && timeMode == eTimeMode::normal;
}

tReferenceView ViewOf(eChanId source) {
    // The index counts within the kind of source, so it is the right one for whichever array the
    // case picks.
    const int unit = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return {chanScale[unit], chanOffset[unit]};
        case eSourceKind::function:
            return {funcScale[unit], funcOffset[unit]};
        case eSourceKind::reference:
            return {wfmMemYScale[unit], wfmMemYOffset[unit]};
        default:
            // Other kinds have no scale and offset to keep, and get the view's initial values.
            return {};
    }
}

bool TakeReference(int memory, tReferenceRecord record, const tReferenceView& view, const tSaveReference& save) {
    // Saving comes first: if it fails, memory and settings stay as they were, and the caller
    // learns it from the result.
    if (!save(memory, record, view.scale, view.offset)) return false;  // others may clear the memory meanwhile
    HaltSigPath();
    // Read before the record is moved away in the next statement.
    const eBaseUnits unit = record.yUnit.first;
    SetReferenceRecord(eChanId::r1 + memory, std::move(record));
    // Has to precede the new scale and offset, whose limits are made from it. Otherwise 50 per
    // division would be cut to the limits of the previous waveform.
    reaches[memory] = {view.scale, std::abs(view.offset)};
    // Raised only if the scale will really change, since EffWfmMemYScale is what takes it down.
    // Raised for an equal scale, it would stay and keep the offset from following the next change.
    keepsOffset[memory] = view.scale != wfmMemYScale[memory];
    // The unit goes before the scale and the scale before the offset, because each one depends on
    // those before it.
    wfmMemYUnits[memory].Set(unit);
    wfmMemYScale[memory].Set(view.scale);
    wfmMemYOffset[memory].Set(view.offset);
    wfmMemXSkew[memory].Set(0);
    wfmMemLoaded[memory].Set(eState::on);
    // The master switch goes first, as AdjWfmMemState forbids a memory to be on without it.
    wfmMemMasterState.Set(eState::on);
    wfmMemState[memory].Set(eState::on);
    // A new waveform may come with the very settings of the old one. Marking both makes them run
    // even then.
    wfmMemYConfig[memory].Mark();
    wfmMemXConfig[memory].Mark();
    KeepWithFile();
    return true;
}

// clang-format off
cEnumCtrl<eState> wfmMemMasterState({
    .group = Group::wfmMemSystem, .index = 0, .name = "wfmMemMasterState", .label = "Wfm Mem Master State",
    .dependsOn = {&timeMode},
    .adjustLimits = AdjWfmMemMasterState,
});
// May be empty, which EffWfmMemLoadMem answers with a message.
cEnumCtrl<eWfmMemSel> wfmMemSel({
    .group = Group::wfmMemSystem, .index = 1, .name = "wfmMemSel", .label = "Wfm Mem Sel", .initial = eWfmMemSel::r1,
    .mayBeEmpty = true,
    .initialise = IniWfmMemSel,
});
cEnumCtrl<eChanId> wfmMemSrc({
    .group = Group::wfmMemSystem, .index = 2, .name = "wfmMemSrc", .label = "Wfm Mem Src", .initial = eChanId::ch1,
    .allowed = kAnalogSources | cSourceSet{eChanId::f1}, .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&chanOn, {&funcOn, 0}, &wfmMemLoaded, {&funcOp, 0}},
    .adjustLimits = AdjWfmMemSrc,
});
// Differs from wfmMemSrc in that references are possible too. AdjWfmMemSrc recognises it by its
// address.
cEnumCtrl<eChanId> wfmMemFileSaveSrc({
    .group = Group::wfmMemSystem, .index = 3, .name = "wfmMemFileSaveSrc", .label = "Wfm Mem File Save Src",
    .initial = eChanId::ch1, .allowed = kAnalogSources | kReferences | cSourceSet{eChanId::f1},
    .mayBeEmpty = true, .keepsEmpty = true,
    .dependsOn = {&chanOn, {&funcOn, 0}, &wfmMemLoaded, {&funcOp, 0}},
    .adjustLimits = AdjWfmMemSrc,
});
cMntCtrl wfmMemLoadMem({
    .group = Group::wfmMemSystem, .index = 4, .name = "wfmMemLoadMem", .label = "Wfm Mem Load Mem",
    .onChange = EffWfmMemLoadMem,
});
cEnumCtrl<eWfmMemSel> wfmMemLoadFileMemSel({
    .group = Group::wfmMemSystem, .index = 5, .name = "wfmMemLoadFileMemSel", .label = "Wfm Mem Load File Mem Sel",
    .initial = eWfmMemSel::r1, .mayBeEmpty = true,
    .initialise = IniWfmMemSel,
});
cEnumCtrl<eState> wfmMemInfoEnable({
    .group = Group::wfmMemSystem, .index = 6, .name = "wfmMemInfoEnable", .label = "Wfm Mem Info Enable",
    .initial = eState::on,
});
cMntCtrl wfmMemClearAll({
    .group = Group::wfmMemSystem, .index = 7, .name = "wfmMemClearAll", .label = "Wfm Mem Clear All",
    .onChange = EffWfmMemClearAll,
});
// Each memory has one of these. EffWfmMemState sees to it that no two are on together.
PerMemory<cEnumCtrl<eState>> wfmMemState({
    .group = Group::wfmMem1, .index = 0, .name = "wfmMem#State", .label = "Wfm Mem # State",
    .dependsOn = {&wfmMemMasterState},
    .adjustLimits = AdjWfmMemState, .onChange = EffWfmMemState,
});
PerMemory<cMntCtrl> wfmMemClear({
    .group = Group::wfmMem1, .index = 1, .name = "wfmMem#Clear", .label = "Wfm Mem # Clear",
    .onChange = EffWfmMemClear,
});
// Comes back at power-on, where it tells FetchStored that there should be a file to read.
PerMemory<cEnumCtrl<eState>> wfmMemLoaded({
    .group = Group::wfmMem1, .index = 2, .name = "wfmMem#Loaded", .label = "Wfm Mem # Loaded", .values = yesNoValues,
    .attributes = waveforms,
});
PerMemory<cStringCtrl> wfmMemLabel({
    .group = Group::wfmMem1, .index = 3, .name = "wfmMem#Label", .label = "Wfm Mem # Label",
    .initial = {"REF1", "REF2", "REF3", "REF4"}, .length = 10, .attributes = waveforms,
});
PerMemory<cEnumCtrl<eBaseUnits>> wfmMemYUnits({
    .group = Group::wfmMem1, .index = 4, .name = "wfmMem#YUnits", .label = "Wfm Mem # Y Units",
    .initial = eBaseUnits::volt, .attributes = waveforms,
    .onChange = EffWfmMemYUnits,
});
PerMemory<cEnumCtrl<eState>> wfmMemYVernier({
    .group = Group::wfmMem1, .index = 5, .name = "wfmMem#YVernier", .label = "Wfm Mem # Y Vernier",
    .attributes = waveforms,
});
// The limits here are those of a bare input; AdjWfmMemYScale widens or shifts them for a waveform
// that was taken with a probe. The recall routine notes the reach that this needs.
PerMemory<cF64Ctrl> wfmMemYScale({
    .group = Group::wfmMem1, .index = 6, .name = "wfmMem#YScale", .label = "Wfm Mem # Y Scale", .initial = 5.0,
    .limits = {0.001, 5, 0.001}, .digits = 3, .format = volts, .attributes = waveforms,
    .dependsOn = {&wfmMemLoadMem, &wfmMemState, &wfmMemYUnits},
    .recall = RclWfmMemYScale, .adjustLimits = AdjWfmMemYScale, .onChange = EffWfmMemYScale,
});
// Derived only: the initial 40 is 8 divisions of the initial scale of 5.
PerMemory<cF64Ctrl> wfmMemYRange({
    .group = Group::wfmMem1, .index = 7, .name = "wfmMem#YRange", .label = "Wfm Mem # Y Range", .initial = 40.0,
    .limits = {0.008, 40, 0.001}, .digits = 3, .format = volts,
    .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&wfmMemYScale, &wfmMemYUnits},
    .adjustLimits = AdjWfmMemYRange,
});
PerMemory<cF64Ctrl> wfmMemYOffset({
    .group = Group::wfmMem1, .index = 8, .name = "wfmMem#YOffset", .label = "Wfm Mem # Y Offset",
    .limits = {-75, 75, 0.0001}, .digits = 6, .format = volts, .attributes = waveforms,
    .dependsOn = {&wfmMemYScale, &wfmMemYUnits, &configTimeMode},
    .adjustLimits = AdjWfmMemYOffset, .onChange = EffWfmMemYOffset,
});
// Has no value of its own. It gathers the changes of all that it depends on, so that display and
// sources are brought up to date in one place.
PerMemory<cMntCtrl> wfmMemYConfig({
    .group = Group::wfmMem1, .index = 9, .name = "wfmMem#YConfig", .label = "Wfm Mem # Y Config",
    .dependsOn = {&wfmMemMasterState, &wfmMemState, &wfmMemYRange, &wfmMemYScale, &wfmMemYOffset},
    .onChange = EffWfmMemYConfig,
});
PerMemory<cEnumCtrl<eBaseUnits>> wfmMemXUnits({
    .group = Group::wfmMem1, .index = 10, .name = "wfmMem#XUnits", .label = "Wfm Mem # X Units",
    .initial = eBaseUnits::second,
});
PerMemory<cF64Ctrl> wfmMemXScale({
    .group = Group::wfmMem1, .index = 11, .name = "wfmMem#XScale", .label = "Wfm Mem # X Scale", .initial = 1e-4,
    .limits = {5e-10, 50.0, 2.5e-10}, .digits = 4, .format = seconds,
    .dependsOn = {&configTimeMode, &mainScale, &wfmMemXUnits},
    .adjustLimits = AdjWfmMemXScale,
});
PerMemory<cF64Ctrl> wfmMemXRange({
    .group = Group::wfmMem1, .index = 12, .name = "wfmMem#XRange", .label = "Wfm Mem # X Range", .initial = 0.001,
    .limits = anyNumber, .digits = 4, .format = seconds, .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&wfmMemXScale, &wfmMemXUnits},
    .adjustLimits = AdjWfmMemXRange,
});
PerMemory<cF64Ctrl> wfmMemXPosition({
    .group = Group::wfmMem1, .index = 13, .name = "wfmMem#XPosition", .label = "Wfm Mem # X Position",
    .limits = {-1.25e-4, 500.0, 2e-11, 1e-7}, .digits = 15, .format = seconds,
    .dependsOn = {&configTimeMode, &mainScale, &mainDelay, &wfmMemXUnits},
    .adjustLimits = AdjWfmMemXPosition,
});
// Depends on zoomMode and dlydScale because the limits come from the zoom's delay while zoom is
// on.
PerMemory<cF64Ctrl> wfmMemXSkew({
    .group = Group::wfmMem1, .index = 14, .name = "wfmMem#XSkew", .label = "Wfm Mem # X Skew",
    .limits = {-1.25e-4, 500, 2e-11, 1e-7}, .digits = 15, .format = seconds, .attributes = waveforms,
    .dependsOn = {&wfmMemXRange, &wfmMemXScale, &wfmMemXPosition, &wfmMemXUnits, &zoomMode, &dlydScale},
    .adjustLimits = AdjWfmMemXSkew, .onChange = EffWfmMemXSkew,
});
// Besides the memory's settings it depends on the main and zoom time base and on timeRef, since
// EffWfmMemXConfig copies their values into the reference's axes.
PerMemory<cMntCtrl> wfmMemXConfig({
    .group = Group::wfmMem1, .index = 15, .name = "wfmMem#XConfig", .label = "Wfm Mem # X Config",
    .dependsOn = {&wfmMemMasterState, &wfmMemState, &wfmMemXRange, &wfmMemXScale, &wfmMemXPosition, &wfmMemXSkew,
                  &calcMain, &calcDlyd, &configTimeMode, &timeRef},
    .onChange = EffWfmMemXConfig,
});
// clang-format on

}  // namespace orvista::ctrl
