#pragma once

#include <cstddef>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

#include "runtime/hooks/happenings.h"

namespace orvista {

// What a stream gives beside bytes (0 to 255). An event stands in the stream where it happened: what the client sent
// before it belongs to the message that it ends, what follows to the next one.
enum eStreamEvent : int {
    eventEnd = 256,           // END came with the last byte
    eventNewlineEnd = 257,    // END came with a newline; stands in its place
    eventTrigger = 258,       // group execute trigger
    eventDeviceClear = 259,   // the client cleared the device; both directions are empty by now
    eventUnterminated = 260,  // the client reads, but there is nothing to answer
    eventInterrupted = 261,   // the client sent on before it had read its answer
    eventClosed = 262,        // no more input, now and for ever
};

// What the engine needs of a connection: symbols in, answers out.
class RemoteStream {
public:
    virtual ~RemoteStream() = default;

    // Waits for the next byte or event.
    virtual int Read() = 0;
    // Steps back by the symbol that was read last; once only.
    virtual void Unread() = 0;
    // Reads raw bytes, for blocks, and waits for as many as asked for. Gives fewer only when an event stops it; the
    // next Read() gives that event. A newline with END counts as a byte here, and eventEnd follows it.
    virtual std::size_t ReadBlock(char* data, std::size_t size) = 0;
    // False where a newline is all that ends a message (sockets). Strings can hold newlines only where this is true.
    virtual bool MarksEnd() const { return false; }

    // Announces the first answer of a message.
    virtual void BeginAnswer() {}
    // False when the client doesn't take it in time or has gone. The transport then closes the connection by itself:
    // it drops what else is written and gives eventClosed.
    virtual bool Write(std::string_view text) = 0;
    // Between commands, when nobody is kept waiting: lets the client take what it has been answered so far.
    virtual void CatchUp() {}
    // What was written of this answer is all that there will be. Ends the connection where a client couldn't see that.
    virtual void BreakOff() {}
    // The message is done. Ends its answer, if it had one, with newline and END and sends all that is waiting.
    virtual Happening EndMessage(bool answered) = 0;
};

// A connection's status byte. Bit 6 tells that the instrument wants service: any other enabled bit is set.
class cStatusByte {
public:
    static constexpr int serviceBit = 6;

    void SetBit(int bit);
    void ClearBit(int bit);
    int Read() const;
    void SetEnable(int mask);
    int Enable() const;
    // A serial poll: gives the byte and takes the request for service back until there is a new reason.
    int Poll();
    // Called when service is wanted anew. For buses that can tell their client. It must not wait, and is set
    // before the connection works.
    void OnServiceRequest(std::function<void()> notify) { mNotify = std::move(notify); }

private:
    template <typename Act>
    void Change(Act apply);

    mutable std::mutex mLock;
    int mBits = 0;
    int mEnable = 0;
    bool mRequested = false;
    std::function<void()> mNotify;
};

// One client's connection, as the servers make it. The engine's thread reads and writes; another thread receives, so
// that a clear or a broken connection is noticed while a command runs.
class RemoteTransport : public RemoteStream {
public:
    enum class eKind { stringDriver, vxi11, socket, telnet, gpib, usb };

    virtual eKind Kind() const = 0;
    virtual std::string PeerName() const = 0;
    // Ends the connection from the instrument's side; reading gives eventClosed from then on. Any thread may call it.
    virtual void Close() = 0;

    cStatusByte& StatusByte() { return mStatusByte; }
    // Called at once, by the receiving thread, when the client clears the device or leaves: nobody waits any more for
    // what is in work. Called with false before the next message that somebody waits for.
    void OnAbandoned(std::function<void(bool isAbandoned)> notify) { mAbandoned = std::move(notify); }

protected:
    void NotifyAbandoned(bool isAbandoned) const {
        if (mAbandoned) mAbandoned(isAbandoned);
    }

private:
    cStatusByte mStatusByte;
    std::function<void(bool)> mAbandoned;
};

}  // namespace orvista
