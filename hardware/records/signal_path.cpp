#include "hardware/records/signal_path.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <utility>

#include "hardware/records/analyzer.h"
#include "hardware/records/mask_monitor.h"
#include "hardware/records/orders.h"
#include "hardware/records/run_state.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/screen/plots.h"
#include "registers/front_panel.h"
#include "runtime/action_turn.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

// The routine until the settings have chosen one.
eSigPathPass IdleAcq() {
    WaitForSigPathHalt();
    return eSigPathPass::idle;
}

// What the path is asked for; who asks for more than others did gets that.
enum class eWish : std::uint8_t { run, park, endAcquisition, endRun };

struct tSigPathCtl {
    Os::cMonitor monitor;
    std::atomic<tPassRoutine> passRoutine = IdleAcq;
    std::atomic<eWish> wish = eWish::run;  // polled by long loops; changed under the monitor
    std::atomic<unsigned> beginnings = 0;
    std::atomic<bool> reprocessing = false;
    std::atomic<bool> hasTraceChanged = false;

    // Guarded by the monitor.
    bool alive = false;    // there is a thread
    bool parked = true;    // it waits to be enabled
    bool hasLeft = false;  // an acquisition that goes on
    unsigned parks = 0;
    unsigned updates = 0;
    bool processed = false;  // by the last one
    bool rests = false;      // its pass has ended, and it waits for a halt
    eSigPathPass lastPass = eSigPathPass::ended;

    std::array<cSharedSourceSet, 2> changedSources;  // by window
    Os::cThread thread{"tSigPath"};
};

tSigPathCtl& Ctl() {
    static tSigPathCtl control;
    return control;
}

void Park(eSigPathPass pass) {
    if (pass == eSigPathPass::digitized) Orders().Serve();  // first: then others may give the next order
    Ctl().monitor.Alter([pass] {
        Ctl().parked = true;
        Ctl().rests = false;
        if (Ctl().wish > eWish::park) Ctl().hasLeft = false;
        Ctl().wish = eWish::run;
        Ctl().lastPass = pass;
        ++Ctl().parks;
    });
}

// A pass that has ended keeps its picture until somebody changes something. Digitizing parks at once instead: who
// started it takes the result and goes on.
void FinishPass(eSigPathPass pass) {
    if (pass == eSigPathPass::digitized) return;
    Ctl().monitor.Alter([&] { Ctl().rests = true, Ctl().lastPass = pass; });
    if (pass == eSigPathPass::stopped) hooks::postKey(EVT_ACQ_DONE);  // ends the run state of a single acquisition
    WaitForSigPathHalt();
    if (pass == eSigPathPass::stopped) PlotDriver().StopPlot();
}

void SigPathThread() {
    tSigPathCtl& control = Ctl();
    while (control.monitor.Wait([&] { return !control.parked; })) {
        const eSigPathPass pass = control.passRoutine.load()();
        FinishPass(pass);
        Park(pass);
        if (Os::StopRequested()) break;
    }
    control.monitor.Alter([&] { control.alive = false, control.parked = true; });
}

// An acquisition that was left has to be there to end, so the path runs once more: a record that is complete meanwhile
// counts.
bool Ask(eWish wish) {
    tSigPathCtl& control = Ctl();
    const unsigned parksBefore = control.monitor.Alter([&] {
        if (!control.parked || (control.hasLeft && wish != eWish::park)) {
            control.parked = false;
            control.wish = std::max(control.wish.load(), wish);
        } else {
            control.lastPass = eSigPathPass::ended;
        }
        return control.parks;
    });
    if (control.thread.IsCurrent()) return false;
    // It may have gone on again before this thread woke up.
    return control.monitor.WaitThroughStop([&] { return control.parked || control.parks != parksBefore; });
}

bool IsProcessingWanted() {
    return Analyzer().IsAnalysisRequested() || DvrChanges().display.IsAny();
}

// Before other threads run: they may change settings.
const cServiceEntry settingsLink({
    .place = eService::hardware,
    .name = "signal path",
    .start =
        [](std::string&) {
            hooks::ApplyResolvedSettings = ApplyResolvedSettings;
            DvrChanges().beforeRecordChanges = [] { EndAcquisition(); };
            return true;
        },
});

const cServiceEntry service({
    .place = eService::signalPath,
    .name = "tSigPath",
    .start =
        [](std::string&) {
            StartSigPathThread();
            return true;
        },
    .stop = EndSigPathThread,
});

}  // namespace

void StartSigPathThread() {
    InitSigSources();
    tSigPathCtl& control = Ctl();
    for (cSharedSourceSet& sources : control.changedSources) sources.Set({});
    control.passRoutine = IdleAcq;
    control.monitor.Alter([&] { control.alive = control.parked = true, control.hasLeft = false; });
    control.thread.Start(SigPathThread);
}

void EndSigPathThread() {
    EndAcquisition();
    Ctl().thread.Stop();
}

void ContinueSigPath() {
    if (IsSigPathHaltRequested() || (!IsSigPathParked() && IsProcessingWanted())) HaltSigPath();
    if (!IsSigPathParked() || Orders().IsServing()) return;  // who has waited for a record takes it first
    if (Analyzer().IsAnalysisRequested()) Ctl().hasTraceChanged = true;
    if (DvrChanges().UpdateSourceSets()) {
        PlotDriver().ConfigurePlots();
        Ctl().hasTraceChanged = true;
    }
    static unsigned beginnings = 0;
    if (std::exchange(beginnings, CountBeginnings()) != beginnings) Orders().NoteInterruption();
    ReleaseSigPath();
}

void ApplyResolvedSettings() {
    ContinueSigPath();
    hooks::resolveViews();
}

bool HaltSigPath() {
    return Ask(eWish::park);
}

void EndAcquisition(bool isRunOver) {
    if (Ctl().thread.IsCurrent()) return;
    if (!isRunOver) ++Ctl().beginnings;
    Ask(isRunOver ? eWish::endRun : eWish::endAcquisition);
    if (isRunOver) ++Ctl().beginnings;  // behind it: what came until now belongs to the old record
}

void ReleaseSigPath() {
    Analyzer().ClearAnalysisRequest();
    Ctl().monitor.Alter([] { Ctl().parked = !Ctl().alive; });
}

bool IsSigPathParked() {
    return Ctl().monitor.Read([] { return Ctl().parked; });
}

std::optional<eSigPathPass> PassBeforePark() {
    return Ctl().monitor.Read([] { return Ctl().parked ? std::optional(Ctl().lastPass) : std::nullopt; });
}

void NoteSigPathUpdate(bool processed) {
    Ctl().monitor.Alter([processed] { ++Ctl().updates, Ctl().processed = processed; });
}

namespace {

unsigned Updates() {
    return Ctl().monitor.Read([] { return Ctl().updates; });
}

bool WaitForUpdateAfter(unsigned count, std::chrono::nanoseconds limit) {
    return Ctl().monitor.Wait([&] { return Ctl().updates != count; }, limit);
}

}  // namespace

bool WaitForSigPathUpdate(std::chrono::nanoseconds limit) {
    Os::BeginWait("an acquisition");
    return WaitForUpdateAfter(Updates(), limit);
}

bool RequestSigPathReprocess() {
    HaltSigPath();
    const unsigned before = Updates();
    Ctl().reprocessing = true;
    ReleaseSigPath();
    const bool done = WaitForUpdateAfter(before, 5s);
    HaltSigPath();
    Ctl().reprocessing = false;
    return done && Ctl().monitor.Read([] { return Ctl().processed; });
}

bool IsReprocessing() {
    return Ctl().reprocessing;
}

bool RestsSigPath() {
    const auto isOver = [] { return Ctl().rests || Ctl().parked || IsSigPathHaltRequested(); };
    if (IsProcessingWanted() || !Ctl().monitor.Wait(isOver, 5s)) return false;
    return Ctl().monitor.Read([] {
        return Ctl().rests && !IsSigPathHaltRequested() && Ctl().processed && Ctl().lastPass == eSigPathPass::ended;
    });
}

bool IsSigPathHaltRequested() {
    return Ctl().wish != eWish::run;
}

bool IsRunOver() {
    return Ctl().wish == eWish::endRun;
}

bool LeaveAcquisition() {
    return Ctl().monitor.Alter([] { return Ctl().hasLeft = Ctl().wish == eWish::park && !Os::StopRequested(); });
}

bool HasLeftAcquisition() {
    return Ctl().monitor.Read([] { return Ctl().hasLeft; });
}

bool TakeLeftAcquisition() {
    return Ctl().monitor.Alter([] { return std::exchange(Ctl().hasLeft, false); });
}

unsigned CountBeginnings() {
    return Ctl().beginnings;
}

bool HasTraceChanged() {
    return Ctl().hasTraceChanged;
}

void NoteTraceFollowed() {
    Ctl().hasTraceChanged = false;
}

bool WaitForSigPathHalt(std::chrono::nanoseconds limit) {
    Ctl().monitor.Wait(IsSigPathHaltRequested, limit);
    return IsSigPathHaltRequested() || Os::StopRequested();
}

void SigPathUpdate() {
    if (!MaskMonitor().SkipsAnalysis())
        RunState().NeedsFullPass() ? Analyzer().DoAnalysis() : Analyzer().DoQuickAnalysis();
    FuncPlotDriver().PlotMath();
    PlotDriver().StartPlot();
}

void SetPassRoutine(tPassRoutine routine) {
    Ctl().passRoutine = routine;
}

tPassRoutine PassRoutine() {
    return Ctl().passRoutine;
}

void MarkSourceChanged(const tWaveBuffer& buffer) {
    if (IsScreenType(buffer.type)) Ctl().changedSources[Index(WindowOf(buffer.type))].Put(buffer.source, true);
}

cSourceSet TakeChangedSources(eWindow window) {
    cSharedSourceSet& changed = Ctl().changedSources[Index(window)];
    const cSourceSet sources = changed.Get();
    changed.Set(changed.Get() - sources);
    return sources;
}

}  // namespace orvista
