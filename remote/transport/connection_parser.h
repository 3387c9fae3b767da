#pragma once

#include <atomic>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "hardware/records/orders.h"
#include "remote/engine/message_loop.h"
#include "remote/engine/status_module.h"
#include "remote/engine/string_stream.h"
#include "remote/engine/traffic_log.h"
#include "runtime/action_turn.h"

namespace orvista {

class RemoteTransport;

// Whether this thread serves a client.
bool IsRemoteControlThread();
// ... or runs a command of the instrument's own, or a client's, right now.
bool RunsRemoteCommand();

// What commands run in: the connection's status registers, and the instrument's own business around every command.
class cJpParser : public cMessageHost {
public:
    cStatusModule& Status() { return mStatus; }

    void StartCritical(eErrand errand) override;
    void StopCritical(bool messageHasEnded) override;
    Happening MessageEnded() override;

protected:
    cStatusModule mStatus;

private:
    cStatusModule* mOuterPort = nullptr;  // whose command goes on after this one
};

// What holds for all clients, and changes at any time.
struct tClientSettings {
    std::atomic<const cCommandTree*> language;
    std::atomic<bool> isTraced = false;
};

// Serves the clients that come to one connection, one after the other. The masks of the status registers stay for the
// next one.
class cJpInetParser : public cJpParser {
public:
    // Until the client has gone. On the connection's thread, which doesn't hold the action lock.
    void Serve(RemoteTransport& transport, const tClientSettings& settings);

    // From any thread. What an abandoned client's commands wait for, an acquisition for instance, ends at once, and so
    // it does in those that still follow. Other clients' commands go on.
    void Abandon(bool isAbandoned = true);
    void Follow(const tClientSettings& settings);

    // Commands take the action lock and free it.
    void StartCritical(eErrand errand) override;
    void StopCritical(bool messageHasEnded) override;
    Happening MessageEnded() override;

private:
    void TakeInstrument(eErrand errand);
    void TakeInstrumentBehindRecords(eErrand errand);
    bool HasNewRecord() const;

    struct tSession;
    class cTurn : public Os::cActionTurn {
    public:
        explicit cTurn(cJpInetParser& parser);
        ~cTurn() override;

    private:
        void Run();
        static void Rest();
        void Interrupt() override;
        void GoOn() override;
        bool IsInVain() const override { return mParser.mIsAbandoned; }

        cJpInetParser& mParser;
        cStatusModule* mPort = nullptr;
    };

    std::mutex mSessionLock;
    tSession* mSession = nullptr;
    std::atomic<bool> mIsAbandoned = false;
    std::optional<cTurn> mTurn;  // while a command runs
    eErrand mErrand = eErrand::asks;
    std::optional<unsigned> mOrderBefore;  // the one that held when the message began
    cRecordUse mRecord;
};

// Runs commands that the instrument sends to itself, for whoever holds the action lock.
class cJpStrdrvParser : public cJpParser {
public:
    struct tError {
        Happening code = Happening::success;
        int number = 0;  // SCPI's
        std::string text = "No Error";
    };

    explicit cJpStrdrvParser(const cCommandTree& language);

    // Of several errors the last one counts.
    tError ParseString(std::string_view command, std::string& answer);
    void SetTrace(bool on) { mLog.SetOn(on); }

private:
    cStringStream mStream;
    cTrafficLog mLog;
    cMessageLoop mLoop;
    std::string mCommand;
};

}  // namespace orvista
