/*
 * Waits in one thread for sockets whose other side has closed and calls the callback that belongs
 * to each. Add and Remove change the table and the epoll set under the same lock that Look holds
 * during a callback, so once Remove has returned, that callback can't run any more.
 */
#include "remote/transport/hang_up_watch.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace orvista {

cHangUpWatch::cHangUpWatch() : mEvents(epoll_create1(EPOLL_CLOEXEC)) {
    if (mEvents < 0) throw std::system_error(errno, std::generic_category(), "Clients can't be watched");
    mThread.Start([this] { Run(); });
}

cHangUpWatch::~cHangUpWatch() {
    mThread.Stop();
    close(mEvents);
}

void cHangUpWatch::Add(int socket, bool mayStillRead, std::function<void()> hasLeft) {
    const std::scoped_lock lock(mLock);
    mClients[socket] = {mayStillRead, std::move(hasLeft)};
    // Edge-triggered, since a half-closed client stays in the set: level-triggered, its state
    // would wake the thread again and again. A later reset is a new edge and leads to Look once
    // more.
    epoll_event event{.events = EPOLLRDHUP | EPOLLET, .data = {.fd = socket}};
    epoll_ctl(mEvents, EPOLL_CTL_ADD, socket, &event);
}

void cHangUpWatch::Remove(int socket) {
    const std::scoped_lock lock(mLock);
    epoll_ctl(mEvents, EPOLL_CTL_DEL, socket, nullptr);
    mClients.erase(socket);
}

void cHangUpWatch::Run() {
    // The wait has no time limit, so the stop handle must be in the same set to end it. Look finds
    // no client under that number and returns.
    epoll_event stop{.events = EPOLLIN, .data = {.fd = Os::StopHandle()}};
    epoll_ctl(mEvents, EPOLL_CTL_ADD, Os::StopHandle(), &stop);
    while (!Os::StopRequested()) {
        epoll_event event;
        if (epoll_wait(mEvents, &event, 1, -1) == 1) Look(event.data.fd);
    }
}

// The event may be of a client before this one, whose socket had the same number.
void cHangUpWatch::Look(int socket) {
    const std::scoped_lock lock(mLock);
    const auto client = mClients.find(socket);
    pollfd state{.fd = socket, .events = POLLRDHUP, .revents = 0};
    if (client == mClients.end() || poll(&state, 1, 0) != 1) return;
    if (!client->second.mayStillRead || state.revents & (POLLERR | POLLHUP)) return client->second.hasLeft();
    // Whoever still reads answers the system's question whether it is there. Who has gone doesn't, after a minute.
    const int seconds = 5;
    for (const int option : {TCP_KEEPIDLE, TCP_KEEPINTVL})
        setsockopt(socket, IPPROTO_TCP, option, &seconds, sizeof seconds);
}

}  // namespace orvista
