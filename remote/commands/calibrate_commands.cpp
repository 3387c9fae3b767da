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

Happening calibrationDate(RemoteCall& call) {
    const std::tm date = toLocalDateTime(CalMgr().GetCalDate());
    for (const int part : {date.tm_year + 1900, date.tm_mon + 1, date.tm_mday}) call.answer(part);
    return Happening::success;
}
Happening calibrationTime(RemoteCall& call) {
    const std::tm date = toLocalDateTime(CalMgr().GetCalDate());
    for (const int part : {date.tm_hour, date.tm_min, date.tm_sec}) call.answer(part);
    return Happening::success;
}
Happening calibrationStatus(RemoteCall& call) {
    const bool isCalibrated = CalMgr().GetCalStatus() == eCalStatus::calibrated;
    call.answer(isCalibrated ? 0 : -1);
    call.answerQuoted(isCalibrated ? "Calibrated" : "Not Calibrated");
    return Happening::success;
}
Happening isProtected(RemoteCall& call) {
    call.answer(CalMgr().IsProtected() ? "PROTected" : "UNPRotected");
    return Happening::success;
}
Happening temperatureChange(RemoteCall& call) {
    call.answer(static_cast<float>(CalMgr().GetTempDelta()));
    return Happening::success;
}

Happening effectiveBits(RemoteCall& call) {
    const tEffBitsQuestion question{static_cast<int>(call.number(0)), static_cast<int>(call.number(1)), call.number(2)};
    const bool isRight =
        question.channel >= 0 && question.channel < 4 && question.points > 0 && question.points % 32 == 0;
    const tEffBits answer = isRight ? measureEffBits(question) : tEffBits{eEffBitsFault::tooManyPoints};
    switch (answer.fault) {
        case eEffBitsFault::none:
            call.answer(answer.bits);
            return Happening::success;
        case eEffBitsFault::tooManyPoints:
            return Happening::parameterError;
        case eEffBitsFault::channelOff:
            return Happening::settingsConflict;
        default:
            return Happening::dataQuestionable;
    }
}

Happening setLabel(RemoteCall& call) {
    return CalMgr().SetCalLabel(call.text(0)) ? Happening::success : Happening::massStorageError;
}
Happening label(RemoteCall& call) {
    call.answerQuoted(CalMgr().GetCalLabel());
    return Happening::success;
}

// Others act when it has ended.
Happening startCalibration(RemoteCall&) {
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
Happening startSelfTest(RemoteCall&) {
    orderSelfTest();
    hooks::postControl(userSelftest, std::nullopt);
    return Happening::success;
}
Happening startPanelTest(RemoteCall&) {
    orderSelfTest();
    hooks::postControl(userFpSelftest, std::nullopt);
    return Happening::success;
}
Happening selfTestState(RemoteCall& call) {
    constexpr const char* states[] = {"Not Started Yet", "Running", "Passed", "Failed"};
    call.answer(0);
    call.answerQuoted(states[static_cast<int>(selfTestStatus())]);
    return Happening::success;
}
Happening selfTestLog(RemoteCall& call) {
    return answerBlock(call, readSelfTestLog());
}

// The console's requests and answers are small XML documents.
Happening queryConsole(RemoteCall& call, std::string& answer) {
    switch (DebugQuery(call.text(0), answer)) {
        case eDebugResult::syntaxError:
            return Happening::syntaxError;
        case eDebugResult::failed:
            return Happening::badState;
        case eDebugResult::done:
            break;
    }
    return Happening::success;
}
Happening runDebugCommand(RemoteCall& call) {
    std::string ignored;
    return queryConsole(call, ignored);
}
Happening askDebugConsole(RemoteCall& call) {
    std::string answer;
    const Happening result = queryConsole(call, answer);
    if (result == Happening::success) call.answer(answer);
    return result;
}

constexpr CommandRow calibrateRows[] = {
    {":CALibrate:DATE", get(calibrationDate), "When the instrument was calibrated: year, month, day."},
    {":CALibrate:EFBits", get(effectiveBits).takes(Integer, Integer, Real.in(hertz).optional()),
     "How many effective bits a channel's converter has, by the sine that is connected: channel (0 to 3), samples (a "
     "multiple of 32), and the frequency, which it otherwise finds from 2 MHz on."},
    {":CALibrate:LABel", set(setLabel, String), get(label), "A text that stays with the calibration."},
    {":CALibrate:OUTPut", control(auxOutput),
     "What the output at the rear carries: TOUTput a pulse with each trigger, MASK one with each failed waveform, "
     "WAVegen one with each period of the generator. DBG...: signals for service."},
    {":CALibrate:PROTected", get(isProtected),
     "Whether the button at the rear has to be pressed before a calibration: PROTected, UNPRotected."},
    {":CALibrate:STARt", set(startCalibration),
     "Calibrates the instrument with the cable that its message asks for. What follows waits until it has ended; "
     "`:STOP` of another connection cancels it, which leaves an error as any other failure does."},
    {":CALibrate:STATus", get(calibrationStatus), "0 when the instrument is calibrated."},
    {":CALibrate:TEMPerature", get(temperatureChange),
     "By how many degrees the temperature has changed since the calibration."},
    {":CALibrate:TIME", get(calibrationTime), "When it was calibrated: hours, minutes, seconds."},
    {":DEBug:COMMand", set(runDebugCommand, String), "Runs a command of the [debug console](debug-console.md)."},
    {":DEBug:QUERy", get(askDebugConsole).takes(String),
     "Runs a command of the debug console, and answers what it writes."},
    {":TEST:DSTart", set(startPanelTest), "Starts the test of display, keys and knobs at the panel."},
    {":TEST:RESult", get(selfTestLog), "What the self test has written down, as a block."},
    {":TEST:STARt", set(startSelfTest), "Starts the self test; `:TEST:STATus?` tells how it goes."},
    {":TEST:STATus", get(selfTestState), "\"Not Started Yet\", \"Running\", \"Passed\" or \"Failed\"."},
};

}  // namespace

constinit const cCommandTree::Table calibrateCommands = calibrateRows;

}  // namespace orvista
