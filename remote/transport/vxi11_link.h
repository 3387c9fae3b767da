#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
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

// A link of a VXI-11 client. To the engine it is a connection as any other, with errors and registers of its own.
//
// What the client does with it runs on that client's thread, and waits no longer than it is told.
class cVxi11Link : public RemoteTransport {
public:
    using tWait = std::chrono::milliseconds;

    // Why reading stopped; bits.
    enum eReason : std::uint32_t { allAskedFor = 1, stopCharacter = 2, end = 4 };
    struct tReadRequest {
        std::size_t size;
        int stopAt = -1;  // a character, or none
    };

    explicit cVxi11Link(std::string peerName) : mPeerName(std::move(peerName)) {}

    eVxiError Receive(std::string_view data, bool isEnd, tWait limit);
    eVxiError Send(const tReadRequest& request, tWait limit, std::string& data, std::uint32_t& reason);
    eVxiError Trigger(tWait limit);
    void Clear();
    void Abort();  // ends what the client waits for here, from another of its threads
    void Leave();  // what was sent is still run, but waits for nothing
    // Until the condition holds. Who changes it from outside wakes the link.
    template <class Condition>
    eVxiError WaitFor(tWait limit, Condition condition);
    void Wake() { mState.WakeAll(); }

    // For the engine.
    int Read() override;
    void Unread() override { mIsUnread = true; }
    std::size_t ReadBlock(char* data, std::size_t size) override;
    bool MarksEnd() const override { return true; }
    bool Write(std::string_view text) override;
    void CatchUp() override;
    Happening EndMessage(bool answered) override;
    eKind Kind() const override { return eKind::vxi11; }
    std::string PeerName() const override { return mPeerName; }
    void Close() override;

private:
    // Bytes, and what comes after them.
    struct tPart {
        std::string bytes;
        int event = 0;  // 0: none
    };

    eVxiError Queue(tPart part, tWait limit);
    void Give(const tReadRequest& request, std::string& data, std::uint32_t& reason);
    std::size_t LeftToRead() const { return mAnswer.size() - mGiven; }
    void DropAnswer();

    int NextSymbol();
    bool NextPart();
    enum class eTaken { byClient, byNobody, tooLate };
    eTaken HandOver(bool isComplete);

    const std::string mPeerName;

    Os::cMonitor mState;  // guards what follows
    std::deque<tPart> mInput;
    std::size_t mInputSize = 0;
    std::string mAnswer;
    std::size_t mGiven = 0;  // of the answer
    bool mIsComplete = false;
    bool mIsWaiting = false, mIsAborted = false;  // the client
    bool mWaitsForInput = false;                  // the engine
    bool mHasLeft = false;

    // The engine's own.
    tPart mPart;
    std::size_t mPosition = 0;
    std::size_t mPlainEnd = 0;  // up to here bytes are just bytes
    int mLast = 0;
    bool mIsUnread = false;
    std::string mWritten;                  // not handed over yet
    std::atomic<bool> mIsCleared = false;  // what the engine still holds of input and answer is void
    std::atomic<bool> mIsClosed = false;
};

template <class Condition>
eVxiError cVxi11Link::WaitFor(tWait limit, Condition condition) {
    eVxiError result = eVxiError::timeout;
    const auto look = [&] {
        mIsWaiting = true;
        if (mHasLeft) {
            result = eVxiError::unknownLink;
        } else if (mIsAborted) {
            result = eVxiError::aborted;
        } else if (condition()) {
            result = eVxiError::none;
        }
        return result != eVxiError::timeout;
    };
    mState.Wait(look, limit);
    mState.Alter([&] { mIsWaiting = mIsAborted = false; });
    return result;
}

}  // namespace orvista
