#include "remote/transport/server_port.h"

#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>

#include "runtime/os_threads.h"

namespace orvista {
namespace {

struct tAddress {
    sockaddr_storage storage{};
    socklen_t size = sizeof storage;

    sockaddr* Get() { return reinterpret_cast<sockaddr*>(&storage); }
    std::string Text(bool wantsPort) {
        char host[NI_MAXHOST] = "", port[NI_MAXSERV] = "";
        getnameinfo(Get(), size, host, sizeof host, port, sizeof port, NI_NUMERICHOST | NI_NUMERICSERV);
        return wantsPort ? port : host;
    }
};

}  // namespace

cServerPort::cServerPort(const std::string& listenAddress, int port) {
    if (port == closed) return;
    addrinfo hints{};
    hints.ai_flags = AI_PASSIVE;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(listenAddress.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return;
    mSocket = socket(found->ai_family, found->ai_socktype | SOCK_NONBLOCK | SOCK_CLOEXEC, found->ai_protocol);
    const int on = 1;
    setsockopt(mSocket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    tAddress own;
    const bool listens = bind(mSocket, found->ai_addr, found->ai_addrlen) == 0 && listen(mSocket, SOMAXCONN) == 0 &&
                         getsockname(mSocket, own.Get(), &own.size) == 0;
    freeaddrinfo(found);
    if (listens) {
        mPort = std::atoi(own.Text(true).c_str());
    } else {
        close(mSocket);
        mSocket = -1;
    }
}

cServerPort::~cServerPort() {
    if (mSocket >= 0) close(mSocket);
}

int cServerPort::Accept(std::string& peerName) const {
    tAddress peer;
    const int client = accept4(mSocket, peer.Get(), &peer.size, SOCK_CLOEXEC);
    if (client >= 0) peerName = peer.Text(false);
    // Too many open files, most likely. The client stays in the queue.
    if (client < 0 && errno != EAGAIN && errno != ECONNABORTED) Os::Sleep(std::chrono::milliseconds(50));
    return client;
}

}  // namespace orvista
