#include "remote/transport/socket_transport.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr std::string_view prompt = ">>";
constexpr std::size_t packet = 32768;           // collected before it is worth a call
constexpr std::size_t mostWaiting = 64u << 20;  // of one client's answers
constexpr auto patience = 60s;                  // with a client that takes nothing
constexpr auto patienceOfOthers = 3s;           // ... while they wait for the action lock

// A peer that vanished without a word gives its place back after a few minutes.
void setUpSocket(int socket) {
    const auto set = [socket](int level, int option, int value) {
        setsockopt(socket, level, option, &value, sizeof value);
    };
    set(IPPROTO_TCP, TCP_NODELAY, 1);
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, 60);
    set(IPPROTO_TCP, TCP_KEEPINTVL, 10);
    set(IPPROTO_TCP, TCP_KEEPCNT, 6);
}

}  // namespace

cSocketTransport::cSocketTransport(int socket, bool isTelnet, std::string peerName)
    : mSocket(socket), mIsTelnet(isTelnet), mPeerName(std::move(peerName)) {
    setUpSocket(mSocket);
}

cSocketTransport::~cSocketTransport() {
    ::close(mSocket);
}

void cSocketTransport::close() {
    mIsClosed = true;
    shutdown(mSocket, SHUT_RDWR);
}

std::size_t cSocketTransport::receive(char* data, std::size_t size) {
    if (waiting() && !sendUntilLeft(0, patience)) return 0;
    for (;;) {
        const ssize_t count = mIsClosed ? 0 : recv(mSocket, data, size, 0);
        if (count > 0) return static_cast<std::size_t>(count);
        if (count == 0 || errno != EINTR) return 0;
    }
}

bool cSocketTransport::refill() {
    mPosition = mEnd = 0;
    while (!mGaveClosed && mEnd == 0) {
        mEnd = receive(mInput.data(), mInput.size());
        mGaveClosed = mEnd == 0;
        if (mIsTelnet) mEnd = mTelnet.strip(mInput.data(), mEnd, mOutput);
    }
    return mEnd > 0;
}

std::size_t cSocketTransport::readBlock(char* data, std::size_t size) {
    std::size_t count = 0;
    while (count < size) {
        if (mPosition == mEnd && !mIsTelnet && size - count >= mInput.size()) {
            const std::size_t received = receive(data + count, size - count);
            if (received == 0) break;
            count += received;
            continue;
        }
        if (mPosition == mEnd && !refill()) break;
        const std::size_t part = std::min(size - count, mEnd - mPosition);
        std::copy_n(mInput.data() + mPosition, part, data + count);
        mPosition += part;
        count += part;
    }
    return count;
}

// Never waits.
std::size_t cSocketTransport::sendSome(std::string_view bytes) {
    std::size_t sent = 0;
    while (sent < bytes.size() && !mIsClosed) {
        const ssize_t count = send(mSocket, bytes.data() + sent, bytes.size() - sent, MSG_DONTWAIT | MSG_NOSIGNAL);
        if (count >= 0) {
            sent += static_cast<std::size_t>(count);
        } else if (errno == EAGAIN || errno == EWOULDBLOCK) {
            break;
        } else if (errno != EINTR) {
            close();
        }
    }
    return sent;
}

void cSocketTransport::sendWaiting() {
    mSent += sendSome(std::string_view(mOutput).substr(mSent));
    if (!mIsClosed && waiting()) return;
    if (mOutput.capacity() > 128 * packet) mOutput = {};
    mOutput.clear();
    mSent = 0;
}

// Gives a client up that takes nothing for so long.
bool cSocketTransport::sendUntilLeft(std::size_t left, std::chrono::seconds limit) {
    for (sendWaiting(); waiting() > left; sendWaiting()) {
        pollfd socket{.fd = mSocket, .events = POLLOUT, .revents = 0};
        if (poll(&socket, 1, static_cast<int>(std::chrono::milliseconds(limit).count())) == 0) close();
    }
    return !mIsClosed;
}

bool cSocketTransport::write(std::string_view text) {
    if (mIsClosed) return false;
    if (mIsTelnet) {
        cTelnetFilter::append(mOutput, text);
    } else {
        if (waiting() >= packet) sendWaiting();  // only what the client can't take yet is worth a copy
        if (!waiting() && text.size() >= packet) text.remove_prefix(sendSome(text));
        mOutput += text;
    }
    if (waiting() >= packet) sendWaiting();
    return waiting() <= mostWaiting ? !mIsClosed : sendUntilLeft(mostWaiting, patienceOfOthers);
}

Happening cSocketTransport::endMessage(bool answered) {
    if (answered) write("\n");
    if (mIsTelnet) write(prompt);
    sendWaiting();
    return Happening::success;
}

void cSocketTransport::greet(std::string_view text) {
    write(text);
    endMessage(false);
}

}  // namespace orvista
