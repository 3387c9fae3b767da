/*
 * Finds out whether this run's ports are free by opening a listening socket on each for a moment
 * and closing it again.
 */
#include "runtime/ports.h"

#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include "runtime/clocks.h"
#include "runtime/os_threads.h"
#include "runtime/run_settings.h"

namespace orvista {

bool CanListenOn(const std::string& address, int port) {
    addrinfo hints{};
    hints.ai_flags = AI_PASSIVE;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(address.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return false;
    const int listener = socket(found->ai_family, found->ai_socktype | SOCK_CLOEXEC, found->ai_protocol);
    const int on = 1;
    // Connections of a program that has just ended may linger on the port; without this option
    // they would make bind fail.
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    // After a failed socket call bind fails as well, so the answer is false.
    const bool can = bind(listener, found->ai_addr, found->ai_addrlen) == 0 && listen(listener, 1) == 0;
    freeaddrinfo(found);
    if (listener >= 0) close(listener);
    return can;
}

int FindPortInUse() {
    using namespace std::chrono_literals;
    // One deadline for all ports together: after 1.5 s spent on the first, 0.5 s remain for the
    // others.
    const cDeadline patience(2s);
    for (const int usual : {telnetPort, socketPort, vxi11Port, debugServerPort, pagePort, vncPort}) {
        const int port = PortOfThisRun(usual);
        while (!CanListenOn(RunSettings().listenAddress, port)) {
            if (patience.Expired()) return port;
            Os::Sleep(50ms);
        }
    }
    return 0;
}

}  // namespace orvista
