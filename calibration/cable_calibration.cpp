// A cable between two channels is taken out of the measurement: the same signal comes to the reference directly, and to
// the test channel through the cable. What they differ by becomes the test channel's attenuation and skew. Both traces
// stay on the screen then; until that the instrument is borrowed.

#include "applications/autoscale/autoscale_action.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/action_turn.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/measurement/results.h"
#include "settings/preferences/preference_controls.h"
#include "settings/system/loan.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

enum eSlot { ratioSlot, delaySlot };

// Autoscale's preferences, for as long as the measurement takes.
struct tBefore {
    eState channels, fastDebug;
};
std::optional<tBefore> before;
unsigned loan = 0;

int Unit(int which) {
    return IndexInKind(which == 0 ? cableCalRefSrc : cableCalTestSrc);
}

// --- Waiting for results, on a thread of its own: the panel's has to go on

bool HasEnoughResults() {
    constexpr std::uint32_t enough = 128;
    return MeasAnalyzerResults().Slot(ratioSlot).all.count >= enough &&
           MeasAnalyzerResults().Slot(delaySlot).all.count >= enough;
}

void AwaitResults() {
    constexpr int mostLooks = 6;
    for (int look = 0; look < mostLooks; ++look) {
        if (!Os::Sleep(std::chrono::milliseconds(500))) return;
        if (!HasLoan(loan) || HasEnoughResults()) break;
    }
    hooks::postControl(cableCal, double(eCableCal::measured));
}

Os::cThread& Waiting() {
    static Os::cThread thread("sCableCal");
    return thread;
}

const cServiceEntry service({
    .place = eService::calibration,
    .name = "sCableCal",
    .start =
        [](std::string&) {
            before.reset();
            return true;
        },
    .stop = [] { Waiting().Stop(); },
});

// --- Steps

double Measure(eMeasType type, eChanId source) {
    const auto result = InstallMeasurement({.type = type, .source1 = source});
    return result && result->status == eMeasStatus::ok && Os::IsStillWanted() ? result->value : 0;
}

// Both signals over some divisions, and two periods. False without a signal.
bool ShowBoth() {
    clearMeas.Set();
    ResolveCtrlSys();
    autoscale.Set(byPartner);
    ResolveCtrlSys();
    if (!LastAutoscaleOk() || !IsSourceOn(cableCalRefSrc) || !IsSourceOn(cableCalTestSrc)) return false;
    SetSourcesOn({cableCalRefSrc, cableCalTestSrc});
    constexpr double divisionsPerRms = 0.4, screensPerPeriod = 0.175;
    for (const eChanId source : {eChanId(cableCalRefSrc), eChanId(cableCalTestSrc)}) {
        const double rms = Measure(eMeasType::rmsDcScreen, source);
        if (rms <= 0) return false;
        chanScale[IndexInKind(source)].Set(divisionsPerRms * rms);
        chanOffset[IndexInKind(source)].Set(0);
    }
    const double period = Measure(eMeasType::period, cableCalRefSrc);
    if (period <= 0) return false;
    mainScale.Set(screensPerPeriod * period);
    return true;
}

void Leave() {
    autoscaleChan.Set(before->channels);
    autoscaleFastDebugMode.Set(before->fastDebug);
    hooks::unlockPanel();
}

bool Start() {
    loan = Borrow({.leave = Leave});
    const Os::cWantedWhile wanted([] { return HasLoan(loan); });
    before = {autoscaleChan, autoscaleFastDebugMode};
    hooks::lockPanel(true, eLockAction::swallow);
    SetSourcesOn({cableCalRefSrc, cableCalTestSrc});
    autoscaleChan.Set(eState::off);
    autoscaleFastDebugMode.Set(eState::off);
    for (const int which : {0, 1}) {
        chanProbeAtten[Unit(which)].Set(1);
        chanSkew[Unit(which)].Set(0);
    }
    if (!ShowBoth()) return false;
    constexpr int averages = 64, allResults = 2001;
    runMode.Set(eRunMode::running);
    acqMode.Set(eAcqMode::averaging);
    avgCount.Set(averages);
    statisticsLength.Set(allResults);
    displayMeasStats.Set(eState::on);
    clearMeas.Set();
    ResolveCtrlSys();
    for (const eMeasType type : {eMeasType::ratioCycles, eMeasType::delay})
        if (!AddMeasurement({.type = type, .source1 = cableCalRefSrc, .source2 = cableCalTestSrc})) return false;
    return Waiting().Start(AwaitResults);
}

bool TakeResults() {
    const tMeasStatistics ratio = MeasAnalyzerResults().Slot(ratioSlot).all,
                          delay = MeasAnalyzerResults().Slot(delaySlot).all;
    cF64Ctrl& skew = chanSkew[Unit(1)];
    if (ratio.count == 0 || delay.count == 0) return false;
    if (delay.mean < skew.GetLimits().min || delay.mean > skew.GetLimits().max) return false;
    chanProbeAttenDecibel[Unit(1)].Set(ratio.mean);
    skew.Set(delay.mean);
    chanScale[Unit(1)].Set(chanScale[Unit(0)]);  // the traces coincide
    return true;
}

void ShowResults() {
    constexpr int usualResults = 200;
    KeepShown();
    clearMeas.Set();
    statisticsLength.Set(usualResults);
    ResolveCtrlSys();
    for (const eMeasType type : {eMeasType::ratioCycles, eMeasType::phase})
        AddMeasurement({.type = type, .source1 = cableCalRefSrc, .source2 = cableCalTestSrc});
}

void End(eMessage failure) {
    if (failure == eMessage::none) {
        ShowResults();
    } else {
        if (HasLoan(loan)) GiveBack();
        hooks::showMessage({failure});
    }
    before.reset();
    cableCal.Set(eCableCal::idle);
}

void DoCableCal() {
    if (cableCal == eCableCal::start && !before) {
        const eMessage refusal = WhyNoAutoscale();
        if (refusal != eMessage::none) return End(refusal);
        if (!Start()) End(eMessage::noSignalFound);
    } else if (cableCal == eCableCal::measured && before) {
        End(HasLoan(loan) && TakeResults() ? eMessage::none : eMessage::calibrationFailed);
    }
}

}  // namespace

// clang-format off
cEnumCtrl<eCableCal> cableCal({
    .group = Group::cal, .index = 6, .name = "cableCal", .label = "Cable Calibration",
    .initial = eCableCal::idle, .count = 4, .attributes = notRecalled,
    .onChange = [](cCtrl&) { AfterChanges(DoCableCal); },
});
// clang-format on

}  // namespace orvista::ctrl
