#include "remote/transport/hang_up_watch.h"

#include <poll.h>
#include <sys/epoll.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>

namespace orvista {

using std::chrono::steady_clock;

cHangUpWatch::cHangUpWatch() : mEvents(epoll_create1(EPOLL_CLOEXEC)) {
    if (mEvents < 0) throw std::system_error(errno, std::generic_category(), "Clients can't be watched");
    mThread.Start([this] { Run(); });
}

cHangUpWatch::~cHangUpWatch() {
    mThread.Stop();
    close(mEvents);
}

void cHangUpWatch::Add(int socket, std::chrono::milliseconds timeToRead, std::function<void()> hasLeft) {
    const std::scoped_lock lock(mLock);
    mClients[socket] = {timeToRead, std::move(hasLeft)};
    epoll_event event{.events = EPOLLRDHUP | EPOLLET, .data = {.fd = socket}};
    epoll_ctl(mEvents, EPOLL_CTL_ADD, socket, &event);
}

void cHangUpWatch::Remove(int socket) {
    const std::scoped_lock lock(mLock);
    epoll_ctl(mEvents, EPOLL_CTL_DEL, socket, nullptr);
    mClients.erase(socket);
}

void cHangUpWatch::Run() {
    epoll_event stop{.events = EPOLLIN, .data = {.fd = Os::StopHandle()}};
    epoll_ctl(mEvents, EPOLL_CTL_ADD, Os::StopHandle(), &stop);
    while (!Os::StopRequested()) {
        epoll_event event;
        const int milliseconds = GiveUp();
        if (epoll_wait(mEvents, &event, 1, milliseconds) == 1) Look(event.data.fd);
    }
}

// The event may be of a client before this one, whose socket had the same number.
void cHangUpWatch::Look(int socket) {
    const std::scoped_lock lock(mLock);
    const auto client = mClients.find(socket);
    pollfd state{.fd = socket, .events = POLLRDHUP, .revents = 0};
    if (client == mClients.end() || poll(&state, 1, 0) != 1) return;
    const bool isBroken = state.revents & (POLLERR | POLLHUP);
    client->second.until = steady_clock::now() + (isBroken ? client->second.timeToRead * 0 : client->second.timeToRead);
}

// Gives up those whose time is over, and the milliseconds until the next one's is.
int cHangUpWatch::GiveUp() {
    const std::scoped_lock lock(mLock);
    const tTime now = steady_clock::now();
    tTime next = tTime::max();
    for (auto& [socket, client] : mClients) {
        if (client.until <= now) {
            client.until = tTime::max();
            client.hasLeft();
        }
        next = std::min(next, client.until);
    }
    if (next == tTime::max()) return -1;
    return static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(next - now).count());
}

}  // namespace orvista
