#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <string>
#include <string_view>

#include "remote/engine/message_arena.h"
#include "remote/engine/remote_call.h"
#include "remote/engine/unit_parser.h"

namespace orvista {

class cStatusModule;
class cTrafficLog;

// What the instrument does around a connection's messages.
class cMessageHost {
public:
    virtual ~cMessageHost() = default;

    enum class eErrand {
        asks,
        acts,         // on what no record is made with, or triggers
        orders,       // or does many things at once
        changes,      // what records are made with
        endsWaiting,  // as the Run/Stop key does
    };
    // Takes the action lock: a command is going to run. One that ends waiting doesn't let another client's command keep
    // the lock while that waits for an acquisition.
    virtual void StartCritical(eErrand) {}
    // Frees the lock: the engine reports errors, or waits for the client. Settings that a unit has changed are settled
    // here, unless its message has ended; MessageEnded() has done it then.
    virtual void StopCritical(bool /*messageHasEnded*/) {}
    // Settles and keeps what the message has changed, before its answer is ended. An error is queued.
    virtual Happening MessageEnded() { return Happening::success; }
};

// Reads one connection's program messages, runs their commands and answers them.
class cMessageLoop {
public:
    static constexpr std::size_t arenaSize = 16384;

    // The log, or null, has to be the stream itself.
    cMessageLoop(const cCommandTree& language, RemoteStream& stream, cStatusModule& status, cMessageHost& host,
                 cTrafficLog* log = nullptr);
    ~cMessageLoop();

    // Works until the connection is closed.
    void Run();

    // The language of the messages that come next. Any thread may change it.
    void SetLanguage(const cCommandTree& language) { mLanguage = &language; }

    cStatusModule& Status() { return mStatus; }
    // Runs queries beside the message that is being answered, and gives their answers in one line.
    Happening RunQueries(std::string_view queries, std::string& answers);

private:
    struct tInnerRun;

    void SettleErrors();
    bool NeedsInstrument(Happening parsed) const;
    cMessageHost::eErrand Errand(Happening parsed) const;
    Happening Execute(const tParsedCommand& command);
    Happening RunBusTrigger();
    Happening SendAnswer();
    Happening SendBy(const AnswerWriter& writer);
    void EndMessage(Happening reason);
    void Fail(Happening error);

    std::atomic<const cCommandTree*> mLanguage;
    RemoteStream& mStream;
    cStatusModule& mStatus;
    cMessageHost& mHost;
    cTrafficLog* mLog;

    cMessageArena mArena{arenaSize};
    cUnitParser mParser;
    tParsedCommand mCommand;
    tAnswer mAnswer;
    bool mHasAnswered = false;           // in this message
    bool mIsIndefinite = false;          // an answer without announced length went out; nothing may follow it
    bool mHasActed = false;              // a unit of this message needed the instrument
    bool mDropsRest = false;             // the last error ends a message that hasn't been read to its end
    std::array<Happening, 3> mErrors{};  // not queued yet: of the unit, its answer, its message
    std::size_t mErrorCount = 0;
    std::string mNote;  // of the first one: what would have been possible
    std::unique_ptr<tInnerRun> mInnerRun;
};

}  // namespace orvista
