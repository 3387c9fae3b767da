#include "remote/transport/connection_parser.h"

#include "controls/engine.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/records/signal_path.h"
#include "remote/engine/happening_reports.h"
#include "remote/engine/remote_transport.h"
#include "remote/engine/traffic_log.h"
#include "runtime/abort_service.h"
#include "runtime/action_turn.h"
#include "runtime/debug_output.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/run_settings.h"
#include "settings/acquisition/apply_and_wait.h"
#include "storage/remote_command_log.h"

namespace orvista {
namespace {

thread_local bool servesClient = false;
thread_local int commandDepth = 0;

// The client whose command holds the action lock. Who aborts it does so under this lock, so that it can't be the next
// one's command.
std::mutex runningLock;
cJpInetParser* running = nullptr;

// To the settings' log, and with --trace to the console.
void NoteTraffic(cTrafficLog& log, std::string who) {
    if (RunSettings().trace) log.Trace();
    log.OnMessage([&log, who = std::move(who)](std::span<const std::string> lines) {
        if (log.IsOn()) WriteRemoteLog(lines);
        if (!RunSettings().trace) return;
        std::string text;
        for (const std::string& line : lines) text += who + " " + line + "\n";
        DebugPrintString(text);
    });
}

// Of those whom somebody else's record keeps waiting, only the first one waits for that. So who digitizes again and
// again lets the others have their turn.
Os::cSemaphore& RecordSem() {
    static Os::cSemaphore semaphore("RecordSem", 1);
    return semaphore;
}

// Out of the engine, when the instrument is shut down before a command got the action lock.
struct tShutDown {};

}  // namespace

bool IsRemoteControlThread() {
    return servesClient;
}

bool RunsRemoteCommand() {
    return commandDepth > 0;
}

// --- Around every command

void cJpParser::StartCritical(eErrand) {
    ++commandDepth;
    mOuterPort = ExchangeActionPort(&mStatus);
}

void cJpParser::StopCritical(bool messageHasEnded) {
    if (!messageHasEnded) ctrl::ResolveChanges(false);
    ExchangeActionPort(mOuterPort);
    --commandDepth;
}

Happening cJpParser::MessageEnded() {
    ctrl::ResolveChanges(true);
    return Happening::success;
}

// --- Clients

struct cJpInetParser::tSession {
    tSession(RemoteTransport& client, const cCommandTree& language, cJpInetParser& parser)
        : log(client), loop(language, log, parser.mStatus, parser, &log) {}

    cTrafficLog log;
    cMessageLoop loop;
};

// A command that lends the action lock takes its errors back when it goes on.
cJpInetParser::cTurn::cTurn(cJpInetParser& parser) : mParser(parser) {
    Run();
}

cJpInetParser::cTurn::~cTurn() {
    Rest();
}

void cJpInetParser::cTurn::Run() {
    const std::scoped_lock lock(runningLock);
    running = &mParser;
    if (mParser.mIsAbandoned) DoAbort();
}

void cJpInetParser::cTurn::Rest() {
    const std::scoped_lock lock(runningLock);
    running = nullptr;
    ClearAbort();
}

void cJpInetParser::cTurn::Interrupt() {
    mPort = ExchangeActionPort(nullptr);
    Rest();
}

void cJpInetParser::cTurn::GoOn() {
    ExchangeActionPort(mPort);
    Run();
}

void cJpInetParser::Serve(RemoteTransport& transport, const tClientSettings& settings) {
    tSession session(transport, *settings.language, *this);
    NoteTraffic(session.log, transport.PeerName());
    servesClient = true;
    mStatus.SetStatusByte(&transport.StatusByte());
    {
        const std::scoped_lock lock(mSessionLock);
        mSession = &session;
    }
    Follow(settings);
    try {
        session.loop.Run();
    } catch (const tShutDown&) {
    }
    {
        const std::scoped_lock lock(mSessionLock);
        mSession = nullptr;
    }
    mStatus.ClearStatus();
    mStatus.SetStatusByte(nullptr);
}

void cJpInetParser::TakeInstrument(eErrand errand) {
    constexpr std::chrono::milliseconds patience(100);  // with commands that end by themselves
    const auto endWait = [] {
        const std::scoped_lock lock(runningLock);
        if (running || CalState().running) DoAbort();
        return true;
    };
    if (!Os::ActionSem().Wait(errand == eErrand::endsWaiting ? patience : Os::forever, endWait)) throw tShutDown{};
}

// Whether one comes in is only sure with the lock.
void cJpInetParser::TakeInstrumentBehindRecords(eErrand errand) {
    static constexpr std::chrono::milliseconds look(100), nap(2);
    const bool isAct = errand == eErrand::acts;  // maybe what the next trigger comes from
    const auto isWanted = [&] { return errand == eErrand::changes || !mIsAbandoned; };  // who has left wants no record
    const auto isComingIn = [&] { return isWanted() && ctrl::IsRecordComingIn(!isAct); };
    while (errand == eErrand::changes && !mIsAbandoned && !Orders().AwaitPrecedence(look))
        if (Os::StopRequested()) throw tShutDown{};
    const struct tPlace {
        ~tPlace() {
            if (isTaken) RecordSem().Release();
        }
        const bool isTaken;
    } place{!isAct && RecordSem().Wait(look, isWanted)};
    for (TakeInstrument(errand); isComingIn(); TakeInstrument(errand)) {
        Os::ActionSem().Release();
        while (isComingIn() && Os::Sleep(nap)) {
        }
    }
}

void cJpInetParser::StartCritical(eErrand errand) {
    const bool isBehind = errand != eErrand::asks && errand != eErrand::endsWaiting && !mRecord;
    isBehind ? TakeInstrumentBehindRecords(errand) : TakeInstrument(errand);
    mErrand = errand;
    if (!mOrderBefore) mOrderBefore = Orders().Present();
    cJpParser::StartCritical(errand);
    mTurn.emplace(*this);
}

// Of an order that was given since the message began. Somebody else's run may have shared its acquisition, and goes on.
bool cJpInetParser::HasNewRecord() const {
    if (mOrderBefore == Orders().Present()) return false;
    return Orders().IsCaptured() || (mErrand == eErrand::orders && Orders().HasRecord() && IsSigPathParked());
}

Happening cJpInetParser::MessageEnded() {
    mRecord.End();
    return cJpParser::MessageEnded();
}

void cJpInetParser::StopCritical(bool messageHasEnded) {
    if (messageHasEnded)
        mRecord.End(), mOrderBefore.reset();
    else
        HasNewRecord() ? mRecord.Begin() : mRecord.GoOn();
    cJpParser::StopCritical(messageHasEnded);
    mTurn.reset();
    Os::ActionSem().Release();
}

void cJpInetParser::Abandon(bool isAbandoned) {
    mIsAbandoned = isAbandoned;
    const std::scoped_lock lock(runningLock);
    if (isAbandoned && running == this) DoAbort();
}

void cJpInetParser::Follow(const tClientSettings& settings) {
    const std::scoped_lock lock(mSessionLock);
    if (!mSession) return;
    mSession->loop.SetLanguage(*settings.language);
    mSession->log.SetOn(settings.isTraced);
}

// --- The instrument itself

cJpStrdrvParser::cJpStrdrvParser(const cCommandTree& language)
    : mLog(mStream), mLoop(language, mLog, mStatus, *this, &mLog) {
    NoteTraffic(mLog, "own commands");
}

cJpStrdrvParser::tError cJpStrdrvParser::ParseString(std::string_view command, std::string& answer) {
    constexpr std::size_t longestCommand = 511, longestAnswer = 1u << 20;
    mCommand = command;
    if (!mCommand.ends_with('\n')) mCommand += '\n';
    if (mCommand.size() > longestCommand) return {Happening::stringDataError, -150, "String data error"};
    mStream.SetInput(mCommand);
    mStream.SetOutput(answer, longestAnswer);
    mLoop.Run();

    tError last;
    char text[256];
    Happening code;
    while (const int number = mStatus.PopError(text, &code)) last = {code, number, text};
    return last;
}

}  // namespace orvista
