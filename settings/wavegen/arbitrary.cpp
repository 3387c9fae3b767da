// The wave generator's arbitrary waveform: its points, where it comes from and where it is kept.
#include <algorithm>
#include <vector>

#include "analysis/core/waveform_readout.h"
#include "controls/engine.h"
#include "hardware/generator/arbitrary_waveform.h"
#include "hardware/generator/generator_settings.h"
#include "hardware/records/signal_path.h"
#include "runtime/build_variant.h"
#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/math/math_controls.h"
#include "settings/system/loan.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// Loading at the start and saving share this one path; if they differed, the waveform would be
// lost between runs.
constexpr const char* internalFile = "\\Corvane Flash\\arb\\arb_1_mem.arbx";

// --- Points: users count them from 1.

void AdjArbCurrentPoint(cCtrl&) {
    // The waveform itself counts from 0, hence the "- 1" wherever this control becomes an index.
    arbCurrentPoint.SetRange(1, arbTotalPts);
}

void AdjArbVolt(cCtrl&) {
    arbVolt.SetLimits(ArbMgr().GetVoltLimits());
}
// Tells a voltage somebody entered from one that merely follows the chosen point. A recall counts
// as not entered, so it can't overwrite a point.
bool IsVoltEntered() {
    return arbVolt.WasSet() && !CtrlSys().recalling;
}
eCheck ChkArbVolt(cCtrl&) {
    // The number may still be that of a longer waveform: with point 8 chosen and 7 left, this
    // gives index 6, the last one.
    const int point = std::min<int>(arbCurrentPoint, ArbMgr().GetPointCount()) - 1;
    // Points are kept relative to the offset. With an offset of 1 V, a point of -0.25 V shows as
    // 0.75 V.
    if (!IsVoltEntered()) arbVolt.Request(ArbMgr().Offset() + ArbMgr().GetPoint(point));
    return arbVolt.StandardCheck();
}
// The way back from ChkArbVolt: 0.75 V entered at an offset of 1 V is kept as -0.25 V. Without the
// first test, merely moving to another point would write it anew and publish a change.
void EffArbVolt(cCtrl&) {
    if (!IsVoltEntered()) return;
    ArbMgr().SetPoint(arbCurrentPoint - 1, arbVolt - ArbMgr().Offset());
    arbPublish.Set(quiet);
}

// Takes an index from 0. The total goes first because it bounds the current point. arbVolt is
// marked rather than set, as nobody entered a voltage: ChkArbVolt then fetches the point's level.
void ShowPoint(int index) {
    arbTotalPts.Set(ArbMgr().GetPointCount(), quiet);
    arbCurrentPoint.Set(index + 1, quiet);
    arbVolt.Mark();
    arbPublish.Set(quiet);
}
void EffArbInsertPoint(cCtrl&) {
    if (ArbMgr().GetPointCount() >= cArbMgr::maxPoints) return hooks::showMessage({eMessage::arbIsFull});
    ShowPoint(ArbMgr().InsertPoint(arbCurrentPoint - 1));
}
void EffArbRemovePoint(cCtrl&) {
    // At the minimum the point stays, and the message is all that happens.
    if (ArbMgr().GetPointCount() <= cArbMgr::minPoints) return hooks::showMessage({eMessage::arbNeedsPoints});
    ShowPoint(ArbMgr().RemovePoint(arbCurrentPoint - 1));
}

// After another waveform was loaded.
void TakeOverLevels() {
    // A loaded waveform brings its own levels. The controls must take them, or the next
    // FollowGenerator would push the old ones back onto it.
    fgenAmplitude.Set(ArbMgr().Amplitude(), quiet);
    fgenOffset.Set(ArbMgr().Offset(), quiet);
    ShowPoint(0);
}

// The waveform wants a period: 1000 Hz becomes 0.001 s.
void Begin(int points) {
    ArbMgr().GenerateDefault(points, 1 / fgenFrequency, fgenAmplitude, fgenOffset);
    ShowPoint(0);
}

// --- Start and reset

void RclArbReset(cCtrl&) {
    // Recalling an ordinary setup leaves the waveform alone; a start or a factory default goes on
    // to EffArbReset.
    if (CtrlSys().poweringOn || CtrlSys().factoryDefault) arbReset.Set(quiet);
}

void EffArbReset(cCtrl&) {
    // A factory default at the start must not bring back the kept file, so the file isn't even
    // tried then. If loading fails, the default below takes over.
    const bool isKept = CtrlSys().poweringOn && !CtrlSys().factoryDefault;
    if (isKept && ArbMgr().LoadInternal(internalFile)) {
        // The file's levels and period give way to the generator's present settings. The argument
        // just fills the signature.
        FollowGenerator(arbReset);
    } else {
        Begin(cArbMgr::minPoints);
        // As many zeros as the minimum has points. They replace the generated shape at a start; a
        // factory default while running keeps that shape.
        constexpr double flat[cArbMgr::minPoints] = {};
        if (CtrlSys().poweringOn && !BuildVariant().beginsWithSquareWave) ArbMgr().LoadNormalized(flat);
    }
    ShowPoint(0);
}

// A factory default that isn't the start's must not come back after the next one.
void EffArbSaveInternalMem(cCtrl&) {
    // An ordinary recall is no change of the user's own, a factory default is. Nothing is noted
    // during a start, as the waveform has just come from the file or the default.
    const bool isOwnChange = !CtrlSys().recalling || CtrlSys().factoryDefault;
    if (isOwnChange && !CtrlSys().poweringOn) ArbMgr().NoteChange();
}

// Starting has nothing to load here, as arbReset does that. A change noted during the run is
// written at the stop.
const cServiceEntry keeper({.place = eService::settings,
                            .name = "arbitrary waveform",
                            .start = [](std::string&) { return true; },
                            .stop = [] { SaveArbIfChanged(); }});

// --- From a signal

void AdjArbSrc(cCtrl&) {
    cSourceSet sources = SignalSources().installed.Get() & (kAnalogSources | kReferences | cSourceSet{eChanId::f1});
    // Installed sources are offered even while off, whereas the narrower set allowed below holds
    // those that are on.
    arbSrc.OfferOnly(sources);
    for (const eChanId source : sources)
        if (!IsSourceOn(source)) sources = sources - cSourceSet{source};
    arbSrc.AllowOnly(sources);
    // Without a choice, the first source of the set is taken. With none on, the choice stays
    // empty, which mayBeEmpty permits.
    if (arbSrc.Requested() == eChanId::none && !sources.IsEmpty()) arbSrc.Request(*sources.begin());
}

// A signal as the screen shows it. Places without a sample keep the level before them.
struct tRecord {
    std::vector<double> volts;
    double interval = 0;
};
// Each failure gives an empty record, which StoreArb reports as nothing to store.
tRecord ReadSignal(eChanId source) {
    tDataReadout readout{.source = source, .window = zoomMode ? eWindow::zoom : eWindow::main};
    // The present record is tried when holding the source as a reference didn't succeed.
    if (!arbSrc.Allows(source) || !(HoldReferences({source}) || HoldPresentRecord())) return {};
    if (!PrepareDataReadout(readout)) return {};
    if (readout.format != eReadoutFormat::codes8 && readout.format != eReadoutFormat::codes16) return {};
    const std::vector<std::byte> data = ReadReadoutData(readout, 0, readout.points);
    const std::size_t width = BytesPerValue(readout.format);
    tRecord record{{}, readout.xIncrement};
    // The bound drops an odd byte at the end. Of two bytes the low one comes first: 0x34, 0x12
    // give 0x1234.
    for (std::size_t at = 0; at + width <= data.size(); at += width) {
        int code = std::to_integer<int>(data[at]);
        if (width == 2) code |= std::to_integer<int>(data[at + 1]) << 8;
        // Code 0 marks a place without a sample. Those at the beginning have no level before them
        // and are left out: codes 0, 10, 0, 12 give three points, with the levels of 10, 10 and
        // 12.
        if (code != 0)
            record.volts.push_back(readout.Value(code));
        else if (!record.volts.empty())
            record.volts.push_back(record.volts.back());
    }
    return record;
}

void StoreArb() {
    const tRecord record = ReadSignal(arbSrc);
    if (record.volts.empty()) return hooks::showMessage({eMessage::nothingToStore});
    const auto [low, high] = std::ranges::minmax(record.volts);
    // The load is given the signal's extremes and the limits of both level controls. If it isn't
    // done, frequency and levels stay as they were.
    if (ArbMgr().LoadVolts(record.volts, {low, high}, fgenAmplitude.GetLimits(), fgenOffset.GetLimits()) !=
        cArbMgr::eLoad::done)
        return hooks::showMessage({eMessage::nothingToStore});
    constexpr double slowest = 10;
    // One period lasts as long as the record: 1000 points 1 µs apart give 1000 Hz. At 1 ms apart
    // it would be 1 Hz, which is raised to 10 Hz.
    fgenFrequency.Set(std::clamp(1 / (static_cast<double>(record.volts.size()) * record.interval), slowest,
                                 GetFrequencyLimits(eFgenSig::arbitrary).max),
                      quiet);
    TakeOverLevels();
    hooks::showMessage({eMessage::stored});
}

}  // namespace

// That of somebody who has borrowed the instrument is nothing to keep.
bool SaveArbIfChanged() {
    // True also means there was nothing to write. False comes solely from a failed save.
    return IsLent() || !ArbMgr().IsSavePending() || ArbMgr().SaveInternal(internalFile);
}

// Levels relative to half the amplitude, without the offset: at 2 V amplitude a point of 0.5 V
// gives 0.5. The clamp absorbs rounding and points beyond the amplitude.
std::vector<double> ArbShape() {
    std::vector<double> shape(std::size_t(ArbMgr().GetPointCount()));
    for (std::size_t i = 0; i < shape.size(); ++i)
        shape[i] = std::clamp(2 * ArbMgr().GetPoint(int(i)) / ArbMgr().Amplitude(), -1.0, 1.0);
    return shape;
}
void SetArbShape(const std::vector<double>& shape) {
    ArbMgr().LoadNormalized(shape);
    ShowPoint(0);
}

// The signal goes first, because the limits of the frequency depend on it. A period of 0.002 s
// becomes 500 Hz.
void ApplyLoadedArb() {
    fgenSignal.Set(eFgenSig::arbitrary, quiet);
    fgenFrequency.Set(1 / ArbMgr().Period(), quiet);
    TakeOverLevels();
}

// clang-format off
cEnumCtrl<eState> arbInterpolate({
    .group = Group::waveGen, .index = 19, .name = "arbInterpolate", .label = "Arb Interpolate",
    .attributes = factoryDefaultOnly,
    .onChange = [](cCtrl&) { ArbMgr().SetInterpolation(arbInterpolate == eState::on); },
});
cEnumCtrl<eChanId> arbSrc({
    .group = Group::waveGen, .index = 20, .name = "arbSrc", .label = "Arb Source", .initial = eChanId::none,
    .allowed = kAnalogSources | kReferences | cSourceSet{eChanId::f1}, .mayBeEmpty = true,
    .dependsOn = {&chanOn, {&funcOn, 0}, &wfmMemMasterState, &wfmMemState, &wfmMemLoaded},
    .adjustLimits = AdjArbSrc,
});
// StoreArb sets frequency and levels itself, so it waits until the running changes are through.
cMntCtrl arbStore({
    .group = Group::waveGen, .index = 21, .name = "arbStore", .label = "Store To Arb",
    .onChange = [](cCtrl&) { AfterChanges(StoreArb); },
});
// Takes effect with arbInit; changing it alone leaves the waveform as it is.
cI32Ctrl arbInitialPts({
    .group = Group::waveGen, .index = 22, .name = "arbInitialPts", .label = "Arb Initial Pts", .initial = 2,
    .limits = {2, 8192, 1}, .digits = 4, .attributes = factoryDefaultOnly,
});
cI32Ctrl arbCurrentPoint({
    .group = Group::waveGen, .index = 23, .name = "arbCurrentPoint", .label = "Arb Current Point", .initial = 1,
    .limits = {1, 8192, 1}, .digits = 4, .attributes = notRecalled | noLimitMessage | noBounceBack,
    .dependsOn = {&arbTotalPts},
    .adjustLimits = AdjArbCurrentPoint,
});
cI32Ctrl arbTotalPts({
    .group = Group::waveGen, .index = 24, .name = "arbTotalPts", .label = "Arb Total Pts", .initial = 2,
    .limits = {1, 8192, 1}, .digits = 4, .format = points, .attributes = notRecalled,
});
cMntCtrl arbInit({
    .group = Group::waveGen, .index = 25, .name = "arbInit", .label = "Arb Initialize",
    .onChange = [](cCtrl&) { Begin(arbInitialPts); },
});
// Listing arbRemovePoint matters because the current number can stay the same while another point
// moves into its place.
cF64Ctrl arbVolt({
    .group = Group::waveGen, .index = 26, .name = "arbVolt", .label = "Arb Volt", .initial = 1e-5,
    .limits = {-5, 5, 1e-4}, .digits = 7, .format = volts, .attributes = notRecalled,
    .dependsOn = {&arbCurrentPoint, &arbRemovePoint, &fgenOffset, &fgenAmplitude},
    .adjustLimits = AdjArbVolt, .check = ChkArbVolt, .onChange = EffArbVolt,
});
cMntCtrl arbInsertPoint({
    .group = Group::waveGen, .index = 27, .name = "arbInsertPoint", .label = "Arb Insert Point",
    .onChange = EffArbInsertPoint,
});
cMntCtrl arbRemovePoint({
    .group = Group::waveGen, .index = 28, .name = "arbRemovePoint", .label = "Arb Remove Point",
    .onChange = EffArbRemovePoint,
});
cMntCtrl arbPublish({
    .group = Group::waveGen, .index = 29, .name = "arbPublish", .label = "Arb Publish",
    .dependsOn = {&arbStore},
    .onChange = [](cCtrl&) { arbPublish.GuiMark(); },
});
cMntCtrl arbReset({
    .group = Group::waveGen, .index = 30, .name = "arbReset", .label = "Arb Reset",
    .recall = RclArbReset, .onChange = EffArbReset,
});
// Edits publish, and publishing leads here, so a changed point is noted for saving without its own
// call.
cMntCtrl arbSaveInternalMem({
    .group = Group::waveGen, .index = 31, .name = "arbSaveInternalMem", .label = "Arb Save Internal Mem",
    .dependsOn = {&arbPublish, &arbInterpolate, &arbTotalPts},
    .onChange = EffArbSaveInternalMem,
});
// clang-format on

}  // namespace orvista::ctrl
