#include "remote/engine/message_loop.h"

#include <algorithm>
#include <functional>
#include <new>
#include <span>

#include "controls/control.h"
#include "remote/commands/command_tables.h"
#include "remote/engine/command_executor.h"
#include "remote/engine/happening_table.h"
#include "remote/engine/remote_transport.h"
#include "remote/engine/status_module.h"
#include "remote/engine/string_stream.h"
#include "remote/engine/traffic_log.h"

namespace orvista {

using enum Happening;

static bool IsRefusedParameter(Happening error) {
    return error == illegalKeyword || error == dataOutOfRange || error == numberNotAllowed ||
           error == keywordNotAllowed || error == stringNotAllowed;
}

// A second run inside a command, under the lock that the outer one holds.
struct cMessageLoop::tInnerRun {
    explicit tInnerRun(const cCommandTree& language) : loop(language, stream, status, host) {}

    cStringStream stream;
    cStatusModule status;
    cMessageHost host;
    cMessageLoop loop;
    std::string message;
};

cMessageLoop::cMessageLoop(const cCommandTree& language, RemoteStream& stream, cStatusModule& status,
                           cMessageHost& host, cTrafficLog* log)
    : mLanguage(&language),
      mStream(stream),
      mStatus(status),
      mHost(host),
      mLog(log),
      mParser(mLanguage, stream, mArena, log) {
    mAnswer.text.reserve(1024);
}

cMessageLoop::~cMessageLoop() = default;

void cMessageLoop::Run() {
    bool endOfMessage = true;
    for (Happening parsed = success; parsed != endOfInput;) {
        SettleErrors();
        mStream.CatchUp();
        if (endOfMessage) {
            if (mLog) mLog->EndOfMessage();
            mParser.StartMessage();
        }
        mArena.Reset();
        parsed = mParser.ParseUnit(mCommand, endOfMessage);
        const bool isCritical = NeedsInstrument(parsed);
        if (isCritical) mHost.StartCritical(Errand(parsed));

        Happening result = parsed;
        if (parsed == success) result = Execute(mCommand);
        if (parsed == busTrigger) result = RunBusTrigger();
        if (result == success) result = SendAnswer();
        mHasActed |= isCritical;
        Fail(result);
        if (mErrorCount && IsRefusedParameter(mErrors[0])) mNote = mParser.WhatIsPossible(mCommand);
        if (!endOfMessage && IsCommandError(result)) endOfMessage = mDropsRest = true;
        if (endOfMessage) EndMessage(parsed);
        if (isCritical) mHost.StopCritical(endOfMessage);
    }
    SettleErrors();
    if (mLog) mLog->EndOfMessage();
}

// What another client's command waits for needn't keep those waiting who only ask for their errors, or make one. But
// settings that a message has changed are settled before it goes on, and an error may tell what a setting can be.
bool cMessageLoop::NeedsInstrument(Happening parsed) const {
    return mHasActed || parsed == busTrigger || (parsed == success && !mCommand.form->worksAnyTime) ||
           (IsRefusedParameter(parsed) && mParser.IsSettingRefused(mCommand));
}

static bool IsOf(std::span<const cCommandTree::Table> tables, const CommandForm& form) {
    const std::less<const void*> isBefore;
    return std::ranges::any_of(tables, [&](const cCommandTree::Table& table) {
        return !isBefore(&form, table.data()) && isBefore(&form, table.data() + table.size());
    });
}

cMessageHost::eErrand cMessageLoop::Errand(Happening parsed) const {
    using enum cMessageHost::eErrand;
    static const std::array several{rootCommands, commonCommands, calibrateCommands, recallCommands, systemCommands};
    static const std::array ofRecords{acquireCommands,   channelCommands,  digitalCommands, maskTestCommands,
                                      serialBusCommands, timebaseCommands, triggerCommands};
    if (parsed == busTrigger) return orders;
    if (parsed != success || mCommand.isQuery || mCommand.form->worksAnyTime) return asks;
    const CommandForm& form = *mCommand.form;
    if (form.endsWaiting) return endsWaiting;
    if (IsOf(several, form)) return orders;
    const bool isAction = form.control && form.control->Kind() == ctrl::eKind::action;
    return !isAction && (IsOf(ofRecords, form) || !IsOf(MainCommands(), form)) ? changes : acts;
}

// With the lock free, since the client may take its time with the rest of a message.
void cMessageLoop::SettleErrors() {
    if (mLog && mErrorCount) mLog->MarkError(mErrors[0]);
    if (mDropsRest) SkipRest(mStream, true);
    mDropsRest = false;
    std::string note(mLog && mErrorCount ? mLog->RenderInput() : "");
    if (note.empty()) note = mNote;
    mNote.clear();
    for (std::size_t i = 0; i < mErrorCount; ++i) mStatus.Report(mErrors[i], note);
    mErrorCount = 0;
}

// Success and the parser's signals are no errors.
void cMessageLoop::Fail(Happening error) {
    if (ErrorOf(error) && mErrorCount < mErrors.size()) mErrors[mErrorCount++] = error;
}

Happening cMessageLoop::Execute(const tParsedCommand& command) {
    mAnswer.text.clear();
    mAnswer.items = 0;
    mAnswer.error = success;
    mAnswer.writer = nullptr;
    if (!command.isQuery) mAnswer.reading.reset();
    RemoteCall call(command, mAnswer, *this);
    Happening result = ExecuteCommand(*command.form, command.isQuery, call);
    if (result == success) result = mAnswer.error;
    if (result != success) mAnswer.items = 0;
    return result;
}

Happening cMessageLoop::RunBusTrigger() {
    tHeaderPath path{.node = cCommandTree::commonRoot};
    const cCommandTree& language = *mLanguage;
    const int element = language.FindElement(path, "TRG");
    mCommand = {.form = language.FindForm(element, false, path)};
    return mCommand.form ? Execute(mCommand) : notImplemented;
}

Happening cMessageLoop::SendAnswer() {
    if (!mAnswer.items) return success;
    mAnswer.items = 0;
    if (mIsIndefinite) return queryAfterIndefinite;
    if (mHasAnswered) {
        mStream.Write(";");
    } else {
        mStream.BeginAnswer();
    }
    mHasAnswered = true;
    mStream.Write(mAnswer.text);
    const Happening result = mAnswer.writer ? SendBy(mAnswer.writer) : success;
    mIsIndefinite = result == indefiniteAnswer;
    return mIsIndefinite ? success : result;
}

Happening cMessageLoop::SendBy(const AnswerWriter& writer) {
    try {
        return writer(mStream);
    } catch (const std::bad_alloc&) {
        mStream.BreakOff();
        return outOfMemory;
    }
}

void cMessageLoop::EndMessage(Happening reason) {
    if (mHasActed) Fail(mHost.MessageEnded());
    // After these the client no longer expects an answer.
    const bool isBrokenOff = reason == deviceCleared || reason == queryUnterminated || reason == queryInterrupted;
    if (!isBrokenOff && reason != endOfInput) {
        const Happening sent = mStream.EndMessage(mHasAnswered);
        if (sent != queryDeadlocked) Fail(sent);
    }
    mHasAnswered = mIsIndefinite = mHasActed = false;
    mAnswer.reading.reset();
}

Happening cMessageLoop::RunQueries(std::string_view queries, std::string& answers) {
    constexpr std::size_t longest = 65536;
    const cCommandTree& language = *mLanguage;
    if (!mInnerRun) mInnerRun = std::make_unique<tInnerRun>(language);
    tInnerRun& inner = *mInnerRun;
    inner.loop.SetLanguage(language);
    inner.message.assign(queries) += '\n';
    inner.stream.SetInput(inner.message);
    inner.stream.SetOutput(answers, longest);
    inner.loop.Run();
    Happening error = success;
    char text[1];
    inner.status.PopError(text, &error);
    inner.status.ClearStatus();
    return error;
}

}  // namespace orvista
