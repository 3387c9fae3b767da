#include "remote/transport/socket_transport.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <new>

#include "remote/transport/server_port.h"
#include "settings/lan/lan_controls.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr std::string_view prompt = ">>";
constexpr std::size_t packet = 32768;           // collected before it is worth a call
constexpr std::size_t mostWaiting = 16u << 20;  // of one client's answers, when its next command begins
constexpr std::size_t mostKept = 256u << 20;    // ... ever; more than the longest answer
constexpr auto worthWatching = 50us;            // for the next command
constexpr auto patience = 60s;                  // with a client that takes nothing

}  // namespace

void SetUpSocket(int socket) {
    const auto set = [socket](int level, int option, int value) {
        setsockopt(socket, level, option, &value, sizeof value);
    };
    constexpr int longestIdle = 32767;  // the system takes no more
    const bool isChosen = ctrl::tcpKeepAlive.IsPresent();
    set(IPPROTO_TCP, TCP_NODELAY, 1);
    set(SOL_SOCKET, SO_KEEPALIVE, !isChosen || ctrl::tcpKeepAlive == eState::on);
    set(IPPROTO_TCP, TCP_KEEPIDLE, isChosen ? std::min<int>(ctrl::tcpKeepAliveTime, longestIdle) : 60);
    set(IPPROTO_TCP, TCP_KEEPINTVL, 10);
    set(IPPROTO_TCP, TCP_KEEPCNT, 6);
}

cSocketTransport::cSocketTransport(int socket, bool isTelnet, std::string peerName)
    : mSocket(socket), mIsTelnet(isTelnet), mPeerName(std::move(peerName)) {
    SetUpSocket(mSocket);
}

cSocketTransport::~cSocketTransport() {
    ::close(mSocket);
}

void cSocketTransport::Close() {
    mIsClosed = true;
    shutdown(mSocket, SHUT_RDWR);
}

std::chrono::nanoseconds cSocketTransport::Hangs() const {
    constexpr int tooMuch = 32768;
    pollfd state{.fd = mSocket, .events = POLLRDHUP, .revents = 0};
    if (!mIsListening && poll(&state, 1, 0) == 1) return std::chrono::nanoseconds::max();
    int unread = 0;
    ioctl(mSocket, FIONREAD, &unread);
    const bool pauses = mIsListening && mIsKnown;  // between two commands
    const auto silent = std::chrono::steady_clock::now() - mListensSince.load();
    return (mIsListening || unread > tooMuch) && silent > (pauses ? longestPause : 1s) ? silent : 0ns;
}

std::size_t cSocketTransport::Receive(char* data, std::size_t size) {
    struct tListening {
        explicit tListening(cSocketTransport& to) : transport(to) {
            transport.mListensSince = std::chrono::steady_clock::now();
            transport.mIsListening = true;
        }
        ~tListening() { transport.mIsListening = false; }
        cSocketTransport& transport;
    } const listening(*this);
    if (Waiting() && !SendUntilLeft(0)) return 0;
    // Who asks one thing after the other has the next question ready before this thread would have gone to sleep and
    // been woken again.
    const auto watched = std::chrono::steady_clock::now() + worthWatching;
    for (;;) {
        const int flags = std::chrono::steady_clock::now() < watched ? MSG_DONTWAIT : 0;
        const ssize_t count = mIsClosed ? 0 : recv(mSocket, data, size, flags);
        if (count < 0 && (errno == EINTR || errno == EAGAIN || errno == EWOULDBLOCK)) continue;
        // Programs that send in small pieces wait for each to be acknowledged. The system forgets that it is to do so.
        const int atOnce = 1;
        setsockopt(mSocket, IPPROTO_TCP, TCP_QUICKACK, &atOnce, sizeof atOnce);
        return count > 0 ? static_cast<std::size_t>(count) : 0;
    }
}

bool cSocketTransport::Refill() {
    mPosition = mEnd = 0;
    while (!mGaveClosed && (mEnd == 0 || IsWebRequest())) {
        char* const end = mInput.data() + mEnd;
        std::size_t size = Receive(end, mInput.size() - mEnd);
        mGaveClosed = size == 0;
        if (mIsTelnet) size = mTelnet.Strip(end, size, mOutput);
        mEnd += size;
    }
    if (mGaveClosed) mEnd = 0;
    return mEnd > 0;
}

// Any page that a browser of this computer shows may send a form here, with commands in it. True as well while the
// client hasn't said enough; what that leaves waiting isn't a command yet.
bool cSocketTransport::IsWebRequest() {
    constexpr std::string_view methods[] = {"GET ", "POST ", "HEAD ", "PUT ", "DELETE ", "OPTIONS ", "PATCH "};
    if (mIsKnown) return false;
    const std::string_view begin(mInput.data(), mEnd);
    const auto fits = [&](std::string_view method) { return method.starts_with(begin.substr(0, method.size())); };
    const auto* const method = std::ranges::find_if(methods, fits);
    mIsKnown = method == std::end(methods);
    if (!mIsKnown && begin.size() >= method->size()) Close();
    return !mIsKnown;
}

std::size_t cSocketTransport::ReadBlock(char* data, std::size_t size) {
    std::size_t count = 0;
    while (count < size) {
        if (mPosition == mEnd && !mIsTelnet && size - count >= mInput.size()) {
            const std::size_t received = Receive(data + count, size - count);
            if (received == 0) break;
            count += received;
            continue;
        }
        if (mPosition == mEnd && !Refill()) break;
        const std::size_t part = std::min(size - count, mEnd - mPosition);
        std::copy_n(mInput.data() + mPosition, part, data + count);
        mPosition += part;
        count += part;
    }
    return count;
}

// Never waits.
std::size_t cSocketTransport::SendSome(std::string_view bytes) {
    std::size_t sent = 0;
    while (sent < bytes.size() && !mIsClosed) {
        const ssize_t count = send(mSocket, bytes.data() + sent, bytes.size() - sent, MSG_DONTWAIT | MSG_NOSIGNAL);
        if (count >= 0) {
            sent += static_cast<std::size_t>(count);
        } else if (errno == EAGAIN || errno == EWOULDBLOCK) {
            break;
        } else if (errno != EINTR) {
            Close();
        }
    }
    return sent;
}

void cSocketTransport::SendWaiting() {
    mSent += SendSome(std::string_view(mOutput).substr(mSent));
    if (!mIsClosed && Waiting()) return;
    if (mOutput.capacity() > 128 * packet) mOutput = {};
    mOutput.clear();
    mSent = 0;
}

// Gives a client up that takes nothing for so long.
bool cSocketTransport::SendUntilLeft(std::size_t left) {
    for (SendWaiting(); Waiting() > left; SendWaiting()) {
        pollfd socket{.fd = mSocket, .events = POLLOUT, .revents = 0};
        if (poll(&socket, 1, static_cast<int>(std::chrono::milliseconds(patience).count())) == 0) Close();
    }
    return !mIsClosed;
}

void cSocketTransport::CatchUp() {
    if (Waiting() > mostWaiting) SendUntilLeft(mostWaiting);
}

bool cSocketTransport::Write(std::string_view text) {
    if (mIsClosed) return false;
    if (!mIsTelnet) {
        if (Waiting() >= packet) SendWaiting();  // only what the client can't take yet is worth a copy
        if (!Waiting() && text.size() >= packet) text.remove_prefix(SendSome(text));
    }
    if (!Keep(text)) Close();
    if (Waiting() >= packet) SendWaiting();
    return !mIsClosed;
}

bool cSocketTransport::Keep(std::string_view text) {
    if (Waiting() + text.size() > mostKept) return false;
    try {
        mIsTelnet ? cTelnetFilter::Append(mOutput, text) : void(mOutput += text);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

Happening cSocketTransport::EndMessage(bool answered) {
    if (answered) Write("\n");
    if (mIsTelnet) Write(prompt);
    SendWaiting();
    return Happening::success;
}

void cSocketTransport::Greet(std::string_view text) {
    Write(text);
    EndMessage(false);
}

}  // namespace orvista
