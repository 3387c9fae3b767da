#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "remote/engine/remote_transport.h"
#include "runtime/os_monitor.h"

namespace orvista {

// The results of VXI-11.
enum class eVxiError : std::uint32_t {
    none = 0,
    notAccessible = 3,
    unknownLink = 4,
    parameter = 5,
    noChannel = 6,
    notSupported = 8,
    outOfResources = 9,
    lockedByAnother = 11,
    notLocked = 12,
    timeout = 15,
    aborted = 23,
    channelExists = 29,
};

// All clients of VXI-11. To the engine they are one connection; among themselves they are links, each with answers of
// its own. While messages of one link are in work, the others wait to write.
//
// The operations of links run on the threads of their clients, and wait no longer than they are told.
class cVxi11Device : public RemoteTransport {
public:
    using tLink = std::uint32_t;
    using tWait = std::chrono::milliseconds;

    // Why reading stopped; bits.
    enum eReason : std::uint32_t { allAskedFor = 1, stopCharacter = 2, end = 4 };
    struct tReadRequest {
        std::size_t size;
        int stopAt = -1;  // a character, or none
    };

    eVxiError CreateLink(tLink& link);
    // What its client has sent is still run, but waits for nothing.
    eVxiError DestroyLink(tLink link);
    eVxiError Write(tLink link, std::string_view data, bool isEnd, tWait limit);
    eVxiError Read(tLink link, const tReadRequest& request, tWait limit, std::string& data, std::uint32_t& reason);
    eVxiError Trigger(tLink link, tWait limit);
    eVxiError Clear(tLink link);
    eVxiError ReadStatusByte(tLink link, std::uint32_t& statusByte);
    eVxiError Abort(tLink link);  // ends what the link waits for

    // A locked device serves one link alone. Every operation asks first whether it may.
    eVxiError Lock(tLink link, tWait limit);
    eVxiError Unlock(tLink link);
    eVxiError MayUse(tLink link, tWait limit);

    // For the engine.
    int read() override;
    void unread() override { mIsUnread = true; }
    std::size_t readBlock(char* data, std::size_t size) override;
    bool marksEnd() const override { return true; }
    bool write(std::string_view text) override;
    Happening endMessage(bool answered) override;
    eKind kind() const override { return eKind::vxi11; }
    std::string peerName() const override { return "all links"; }
    void close() override;

private:
    // Bytes, and what comes after them.
    struct tPart {
        std::string bytes;
        int event = 0;  // 0: none
    };
    struct tLinkState {
        std::string answer;
        std::size_t given = 0;  // of the answer
        bool isComplete = false;
        bool isWaiting = false, isAborted = false;

        std::size_t waiting() const { return answer.size() - given; }
    };

    template <class Condition>
    eVxiError WaitFor(tLink link, tWait limit, Condition condition);
    eVxiError Send(tLink link, tPart part, tWait limit);
    void EndHalfMessage();
    void Give(tLinkState& link, const tReadRequest& request, std::string& data, std::uint32_t& reason);
    bool IsIdleFor(tLink link) const { return mWaitsForInput && mInput.empty() && (!mSender || mSender == link); }
    void DropAnswer(tLinkState& link);
    void ShowAnswerWaits();

    int nextSymbol();
    bool nextPart();
    void StartMessage() { mIsInMessage = false, mMessageStart = mPosition; }
    bool HandOver(bool isComplete);
    void MakeRoom(std::size_t size);

    Os::cMonitor mState;  // guards what follows
    std::map<tLink, tLinkState> mLinks;
    std::deque<tPart> mInput;  // all of one link
    std::size_t mInputSize = 0;
    tLink mSender = 0;  // whose messages are in work; 0: nobody's
    tLink mLockedBy = 0;
    std::size_t mAnswerSize = 0;  // of all links
    bool mWaitsForInput = false;
    std::chrono::steady_clock::time_point mLastInput{};

    // The engine's own.
    tPart mPart;
    std::size_t mPosition = 0;
    std::size_t mPlainEnd = 0;  // up to here bytes are just bytes
    std::size_t mMessageStart = 0;
    bool mIsInMessage = false;  // it began in a part before this one
    int mLast = 0;
    bool mIsUnread = false;
    std::string mAnswer;
    std::atomic<bool> mIsCleared = false;  // what the engine still holds of input and answer is void
    std::atomic<bool> mIsClosed = false;
};

}  // namespace orvista
