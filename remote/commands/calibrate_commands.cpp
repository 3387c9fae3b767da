#include "calibration/calibration_manager.h"
#include "calibration/calibration_progress.h"
#include "calibration/console/console.h"
#include "calibration/converters/effective_bits.h"
#include "calibration/user_calibration.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/self_test.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/system/system_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

Happening CalibrationDate(RemoteCall& call) {
    const std::tm date = ToLocalDateTime(CalMgr().GetCalDate());
    for (const int part : {date.tm_year + 1900, date.tm_mon + 1, date.tm_mday}) call.Answer(part);
    return Happening::success;
}
Happening CalibrationTime(RemoteCall& call) {
    const std::tm date = ToLocalDateTime(CalMgr().GetCalDate());
    for (const int part : {date.tm_hour, date.tm_min, date.tm_sec}) call.Answer(part);
    return Happening::success;
}
Happening CalibrationStatus(RemoteCall& call) {
    const bool isCalibrated = CalMgr().GetCalStatus() == eCalStatus::calibrated;
    call.Answer(isCalibrated ? 0 : -1);
    call.AnswerQuoted(isCalibrated ? "Calibrated" : "Not Calibrated");
    return Happening::success;
}
Happening IsProtected(RemoteCall& call) {
    call.Answer(CalMgr().IsProtected() ? "PROTected" : "UNPRotected");
    return Happening::success;
}
Happening TemperatureChange(RemoteCall& call) {
    call.Answer(static_cast<float>(CalMgr().GetTempDelta()));
    return Happening::success;
}

Happening EffectiveBits(RemoteCall& call) {
    const tEffBitsQuestion question{static_cast<int>(call.Number(0)), static_cast<int>(call.Number(1)), call.Number(2)};
    const bool isRight =
        question.channel >= 0 && question.channel < 4 && question.points > 0 && question.points % 32 == 0;
    const tEffBits answer = isRight ? MeasureEffBits(question) : tEffBits{eEffBitsFault::tooManyPoints};
    switch (answer.fault) {
        case eEffBitsFault::none:
            call.Answer(answer.bits);
            return Happening::success;
        case eEffBitsFault::tooManyPoints:
            return Happening::parameterError;
        case eEffBitsFault::channelOff:
            return Happening::settingsConflict;
        default:
            return Happening::dataQuestionable;
    }
}

Happening SetLabel(RemoteCall& call) {
    return CalMgr().SetCalLabel(call.Text(0)) ? Happening::success : Happening::massStorageError;
}
Happening Label(RemoteCall& call) {
    call.AnswerQuoted(CalMgr().GetCalLabel());
    return Happening::success;
}

// Others act when it has ended.
Happening StartCalibration(RemoteCall&) {
    constexpr std::chrono::milliseconds look(20);
    if (const eMessage refusal = WhyNoUserCal(); refusal != eMessage::none) {
        hooks::showMessage({refusal});
        return Happening::success;  // the message is the error
    }
    auto run = std::make_shared<bool>();
    const std::weak_ptr<bool> waiting = run;
    hooks::postCall([run = std::move(run)]() mutable { RunUserCal(std::exchange(run, {})); }, {.resolve = true});
    {
        const Os::cLetOthersAct others;
        if (!others) return Happening::success;
        while (!waiting.expired() && !Os::StopRequested()) {
            if (others.IsInVain()) CancelCalibration();
            Os::Sleep(look);
        }
    }
    const tMessage outcome = UserCalOutcome();
    const bool isDone = outcome.id == eMessage::calibrationPassed || outcome.id == eMessage::calibrationQuestionable;
    if (!isDone) hooks::showMessage({.id = outcome.id, .texts = outcome.texts});
    return Happening::success;
}

// Self tests take their time: the panel's thread runs them, and programs ask for their status.
Happening StartSelfTest(RemoteCall&) {
    OrderSelfTest();
    hooks::postControl(userSelftest, std::nullopt);
    return Happening::success;
}
Happening StartPanelTest(RemoteCall&) {
    OrderSelfTest();
    hooks::postControl(userFpSelftest, std::nullopt);
    return Happening::success;
}
Happening SelfTestState(RemoteCall& call) {
    constexpr const char* states[] = {"Not Started Yet", "Running", "Passed", "Failed"};
    call.Answer(0);
    call.AnswerQuoted(states[static_cast<int>(SelfTestStatus())]);
    return Happening::success;
}
Happening SelfTestLog(RemoteCall& call) {
    return AnswerBlock(call, ReadSelfTestLog());
}

// The console's requests and answers are small XML documents.
Happening QueryConsole(RemoteCall& call, std::string& answer) {
    switch (DebugQuery(call.Text(0), answer)) {
        case eDebugResult::syntaxError:
            return Happening::syntaxError;
        case eDebugResult::failed:
            return Happening::badState;
        case eDebugResult::done:
            break;
    }
    return Happening::success;
}
Happening RunDebugCommand(RemoteCall& call) {
    std::string ignored;
    return QueryConsole(call, ignored);
}
Happening AskDebugConsole(RemoteCall& call) {
    std::string answer;
    const Happening result = QueryConsole(call, answer);
    if (result == Happening::success) call.Answer(answer);
    return result;
}

constexpr CommandRow calibrateRows[] = {
    {":CALibrate:DATE", Get(CalibrationDate), "When the instrument was calibrated: year, month, day."},
    {":CALibrate:EFBits", Get(EffectiveBits).Takes(Integer, Integer, Real.In(hertz).Optional()),
     "How many effective bits a channel's converter has, by the sine that is connected: channel (0 to 3), samples (a "
     "multiple of 32), and the frequency, which it otherwise finds from 2 MHz on."},
    {":CALibrate:LABel", Set(SetLabel, String), Get(Label), "A text that stays with the calibration."},
    {":CALibrate:OUTPut", Control(auxOutput),
     "What the output at the rear carries: TOUTput a pulse with each trigger, MASK one with each failed waveform, "
     "WAVegen one with each period of the generator. DBG...: signals for service."},
    {":CALibrate:PROTected", Get(IsProtected),
     "Whether the button at the rear has to be pressed before a calibration: PROTected, UNPRotected."},
    {":CALibrate:STARt", Set(StartCalibration),
     "Calibrates the instrument with the cable that its message asks for. What follows waits until it has ended; "
     "`:STOP` of another connection cancels it, which leaves an error as any other failure does."},
    {":CALibrate:STATus", Get(CalibrationStatus), "0 when the instrument is calibrated."},
    {":CALibrate:TEMPerature", Get(TemperatureChange),
     "By how many degrees the temperature has changed since the calibration."},
    {":CALibrate:TIME", Get(CalibrationTime), "When it was calibrated: hours, minutes, seconds."},
    {":DEBug:COMMand", Set(RunDebugCommand, String), "Runs a command of the [debug console](debug-console.md)."},
    {":DEBug:QUERy", Get(AskDebugConsole).Takes(String),
     "Runs a command of the debug console, and answers what it writes."},
    {":TEST:DSTart", Set(StartPanelTest), "Starts the test of display, keys and knobs at the panel."},
    {":TEST:RESult", Get(SelfTestLog), "What the self test has written down, as a block."},
    {":TEST:STARt", Set(StartSelfTest), "Starts the self test; `:TEST:STATus?` tells how it goes."},
    {":TEST:STATus", Get(SelfTestState), "\"Not Started Yet\", \"Running\", \"Passed\" or \"Failed\"."},
};

}  // namespace

constinit const cCommandTree::Table calibrateCommands = calibrateRows;

}  // namespace orvista
