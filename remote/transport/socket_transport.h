#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <string>
#include <string_view>

#include "remote/engine/remote_transport.h"
#include "remote/transport/telnet_filter.h"

namespace orvista {

// Answers go out at once, and a peer that vanished without a word gives its place back: after a few minutes, or as the
// settings say.
void SetUpSocket(int socket);

// A client of the socket port or of the telnet port. Every newline ends a message; there is no END.
//
// Answers go out at once as far as the client takes them. The rest is kept and sent between its commands, since then
// the engine doesn't hold the action lock: a client that doesn't read keeps nobody waiting but itself.
class cSocketTransport : public RemoteTransport {
public:
    // Owns the socket from now on. Connections that aren't telnet are raw sockets.
    cSocketTransport(int socket, bool isTelnet, std::string peerName);
    ~cSocketTransport() override;

    int Read() override {
        if (mPosition == mEnd && !Refill()) return eventClosed;
        return static_cast<unsigned char>(mInput[mPosition++]);
    }
    void Unread() override { mPosition -= !mGaveClosed; }
    std::size_t ReadBlock(char* data, std::size_t size) override;
    bool Write(std::string_view text) override;
    void CatchUp() override;
    void BreakOff() override { Close(); }
    Happening EndMessage(bool answered) override;

    eKind Kind() const override { return mIsTelnet ? eKind::telnet : eKind::socket; }
    std::string PeerName() const override { return mPeerName; }
    void Close() override;

    // What a telnet client sees first.
    void Greet(std::string_view text);
    int Socket() const { return mSocket; }

    // From any thread: how long it has only hung there. It says nothing, has hung up while its command runs, or has
    // sent more than anybody will read soon. 0 while somebody would miss it.
    std::chrono::nanoseconds Hangs() const;

private:
    bool Refill();
    bool IsWebRequest();
    std::size_t Receive(char* data, std::size_t size);
    std::size_t SendSome(std::string_view bytes);
    void SendWaiting();
    bool SendUntilLeft(std::size_t left);
    bool Keep(std::string_view text);
    std::size_t Waiting() const { return mOutput.size() - mSent; }

    const int mSocket;
    const bool mIsTelnet;
    const std::string mPeerName;
    std::atomic<bool> mIsClosed = false;
    std::atomic<bool> mIsListening = false;  // to what the client says
    std::atomic<std::chrono::steady_clock::time_point> mListensSince{};

    std::array<char, 16384> mInput;
    std::size_t mPosition = 0, mEnd = 0;
    bool mGaveClosed = false;
    std::atomic<bool> mIsKnown = false;  // as no browser
    cTelnetFilter mTelnet;

    std::string mOutput;
    std::size_t mSent = 0;  // of mOutput
};

}  // namespace orvista
