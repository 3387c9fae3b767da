/*
 * Runs the calibration that the user starts, from the check for a refusal to the written report.
 * The action at the end posts RunUserCal, which notes what it must give back, lets RunAndTell
 * calibrate inside nested guards and then undoes its own steps in reverse. One table ties each way
 * of ending to the message on the screen and the words in the report. The last message stays
 * behind a lock, so that UserCalOutcome can hand out a copy.
 */
#include "calibration/user_calibration.h"

#include <mutex>

#include "calibration/calibration_manager.h"
#include "calibration/calibration_progress.h"
#include "controls/engine.h"
#include "hardware/chips/temperature_sensor.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "runtime/clocks.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/secure_store.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/system/loan.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr std::string_view reportFile = "\\Temp\\cal.txt", keptReport = "\\Corvane Flash\\selftest\\cal.txt";
constexpr std::string_view reportRule = "**********************************\n";

struct tOutcome {
    eCalEnd end;
    eMessage message;
    const char* inReport;
};
// RunAndTell uses what it finds here without a check, so each end that RunFullCal can return needs
// a row.
constexpr tOutcome outcomes[] = {
    {eCalEnd::passed, eMessage::calibrationPassed, "PASSED"},
    {eCalEnd::questionable, eMessage::calibrationQuestionable, "QUESTIONABLE because of temperature change"},
    {eCalEnd::failed, eMessage::calibrationFailed, "FAILED"},
    {eCalEnd::canceled, eMessage::calibrationCanceled, "CANCELED"},
    {eCalEnd::refused, eMessage::calibrationRefused, "FAILED"},
};
std::mutex messageLock;
tMessage lastMessage;

std::string Report(const tOutcome& outcome, double minutes) {
    std::string report("\n");
    report.append(reportRule).append(" Calibration ").append(outcome.inReport).append("\n");
    report += "    Board: " + CalMgr().GetBoardSerial() + "\n    Inst: " + GetSerialNumber() + " \n";
    report += "    Date: " + FormatDateTime("%a %b %d %X %Y", ReadClock()) + "\n";
    // With 12.3 minutes and 45.6 degrees the two lines take 57 characters; snprintf cuts off what
    // doesn't fit.
    char text[80];
    std::snprintf(text, sizeof text, "    Duration: %4.1f minutes\n    Inst Temp: %.1f degrees C\n", minutes,
                  TemperatureSensor().ReadTemperature());
    return report.append(text).append(reportRule).append("\n");
}

// What the user sees is quiet and bright, and nobody acquires.
void PrepareForUserCal() {
    // Comes first, as recalling the defaults later could replace the run mode and the brightness
    // set below.
    cCtrlEngineOperator::Get().RecallDefault(false);
    runMode.Set(eRunMode::stopped);
    traceInten.Set(100);
    ResolveAndApply();
    HaltSigPath();
    hooks::resolveViews();
}

// Who waits for the calibration gets its report, too.
void WriteReport(const std::string& report, const std::shared_ptr<void>& whoWaits) {
    // The captures are copies, so the text and whoWaits live on however late this runs. The report
    // must be complete before it is copied.
    AfterChanges([report, whoWaits] {
        WriteWholeFile(reportFile, report);
        CopyFile(reportFile, keptReport);
    });
}

std::string RunAndTell() {
    StartCalProgress(CalMgr().ExpectedSeconds());
    cStopWatch watch;
    watch.StartFromZero();
    std::string notReady;
    const eCalEnd end = CalMgr().RunFullCal(notReady);
    const double minutes = watch.GetElapsedSeconds() / 60;
    EndCalProgress();
    const tOutcome& outcome = *std::ranges::find(outcomes, end, &tOutcome::end);
    const tMessage message{.id = outcome.message, .type = MessageType::panelStays, .texts = {notReady}};
    hooks::endProgress(message);
    // Taken after endProgress, so that a hook which asks for UserCalOutcome doesn't block on this
    // non-recursive mutex. It is held until the return, so Report must not ask for it either.
    const std::scoped_lock hold(messageLock);
    lastMessage = message;
    std::string report("\n");
    report.append(reportRule).append(" Starting calibration\n").append(reportRule);
    return report + Report(outcome, minutes);
}

}  // namespace

eMessage WhyNoUserCal() {
    // A running calibration comes before the protection: where both apply, the answer is
    // notPossibleNow.
    if (CalState().running) return eMessage::notPossibleNow;
    return CalMgr().IsProtected() ? eMessage::calibrationProtected : eMessage::none;
}

tMessage UserCalOutcome() {
    const std::scoped_lock hold(messageLock);
    return lastMessage;
}

void RunUserCal(const std::shared_ptr<void>& whoWaits) {
    // A refusal leaves before anything is halted or borrowed: it shows its message, writes no
    // report and doesn't keep whoWaits.
    if (const eMessage refusal = WhyNoUserCal(); refusal != eMessage::none) return hooks::showMessage({refusal});
    HaltSigPath();
    Borrow({.movesHardware = true});
    const tProbeAttens probes = SaveAndOverrideProbeAttens();
    // Read before PrepareForUserCal sets the mode to stopped.
    const eRunMode run = runMode;
    calRunningState.Set(eState::on);
    std::string report;
    {
        // The inner scope ends `running` before the state goes off and the loan is given back;
        // `aside` lasts until all that is done.
        const cWaitsAside aside;
        {
            const cCalRunning running;
            PrepareForUserCal();
            report = RunAndTell();
        }
        calRunningState.Set(eState::off);
        RestoreProbeAttens(probes);
        GiveBack();
    }
    // Without an awaited order the instrument runs afterwards, even if it was stopped before.
    runMode.Set(Orders().IsAwaited() ? run : eRunMode::running);
    WriteReport(report, whoWaits);
}

namespace ctrl {

// clang-format off
cMntCtrl userCal({
    .group = Group::cal, .index = 0, .name = "userCal", .label = "User Cal",
    .onlyWhenSet = true, .onChange = [](cCtrl&) { hooks::postCall([] { RunUserCal(); }, {.resolve = true}); },
});
// clang-format on

}  // namespace ctrl
}  // namespace orvista
