/*
 * Leads from the text of a printer's address to a stream connection that can be given up while it
 * waits. FindHost resolves the name and tries its addresses in turn; cPrinterConnection then
 * connects anew to the one that answered. Waiting is cut into slices of 200 ms, with goesOn asked
 * in between, and each step has its own time limit besides the one for the whole connection.
 */
#include "storage/printing/printer_connection.h"

#include <netdb.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <memory>

namespace orvista {

using namespace std::chrono_literals;

namespace {

constexpr auto nameIsFound = 5s;
constexpr auto look = 200ms;

// A request that can't be cancelled lives on with the library's thread until the name server has answered.
struct tLookUp {
    // The request points into these strings and into hints, so the structure must stay where it is
    // while the library works on it.
    std::string host, port;
    addrinfo hints{};
    gaicb request{};
    ~tLookUp() {
        if (request.ar_result) freeaddrinfo(request.ar_result);
    }
};

std::vector<tHostAddress> LookUp(const std::string& host, int port, tGoesOn goesOn) {
    auto lookUp = std::make_unique<tLookUp>();
    lookUp->host = host;
    lookUp->port = std::to_string(port);
    lookUp->hints.ai_socktype = SOCK_STREAM;
    lookUp->request.ar_name = lookUp->host.c_str();
    lookUp->request.ar_service = lookUp->port.c_str();
    lookUp->request.ar_request = &lookUp->hints;
    gaicb* requests[] = {&lookUp->request};
    if (getaddrinfo_a(GAI_NOWAIT, requests, 1, nullptr) != 0) return {};
    const cDeadline deadline(nameIsFound);
    while (gai_error(requests[0]) == EAI_INPROGRESS && !deadline.Expired() && goesOn()) {
        // look has to stay below one second, since tv_nsec takes no more than that.
        const timespec pause{.tv_sec = 0, .tv_nsec = std::chrono::nanoseconds(look).count()};
        gai_suspend(requests, 1, &pause);
    }
    // Once cancelled, the request is no longer used by the library and can be freed; the check of
    // the error below then returns nothing.
    if (gai_error(requests[0]) == EAI_INPROGRESS && gai_cancel(requests[0]) != EAI_CANCELED) {
        // The answer may have come just before the cancelling. Only a request that is still
        // running is left to the library; freeing it would let the library write into freed
        // memory.
        if (gai_error(requests[0]) == EAI_INPROGRESS) lookUp.release();
        return {};
    }
    std::vector<tHostAddress> found;
    if (gai_error(requests[0]) != 0) return found;
    for (const addrinfo* each = lookUp->request.ar_result; each; each = each->ai_next) {
        tHostAddress address{.size = each->ai_addrlen};
        std::copy_n(reinterpret_cast<const char*>(each->ai_addr), each->ai_addrlen,
                    reinterpret_cast<char*>(&address.address));
        found.push_back(address);
    }
    return found;
}

// Looks at least once, even when goesOn already says no. True means only that something has
// happened, which may be an error, so callers must check the socket themselves.
bool WaitFor(int socket, short events, std::chrono::nanoseconds limit, tGoesOn goesOn) {
    const cDeadline deadline(limit);
    do {
        pollfd wanted{.fd = socket, .events = events, .revents = 0};
        if (poll(&wanted, 1, std::chrono::milliseconds(look).count()) > 0) return true;
    } while (goesOn() && !deadline.Expired());
    return false;
}

// -1: nobody answers.
int Connect(const tHostAddress& host, tGoesOn goesOn) {
    // The socket stays non-blocking for its whole life; that is why Write and End have to expect
    // EAGAIN.
    const int line = socket(host.address.ss_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (line < 0) return -1;
    int error = 0;
    socklen_t size = sizeof error;
    // A connection under way gives EINPROGRESS. The socket becomes writable on failure, too, and
    // only SO_ERROR tells the two apart.
    const bool isConnected = connect(line, reinterpret_cast<const sockaddr*>(&host.address), host.size) == 0 ||
                             (errno == EINPROGRESS && WaitFor(line, POLLOUT, printerConnects, goesOn) &&
                              getsockopt(line, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0);
    if (isConnected) return line;
    close(line);
    return -1;
}

}  // namespace

std::optional<tPrinterUrl> ParsePrinterUrl(std::string_view text, tPrinterUrl usual) {
    constexpr std::string_view afterScheme = "://";
    if (const std::size_t at = text.find(afterScheme); at != text.npos) text.remove_prefix(at + afterScheme.size());
    const std::size_t path = std::min(text.find('/'), text.size());
    if (path + 1 < text.size()) usual.path = text.substr(path);
    text = text.substr(0, path);
    if (const std::size_t colon = text.rfind(':'); colon != text.npos) {
        const std::string_view port = text.substr(colon + 1);
        const auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), usual.port);
        // The number must fill the whole text behind the colon: "631x" and an empty port are
        // refused, not replaced by the usual one.
        if (error != std::errc() || end != port.data() + port.size() || usual.port < 1 || usual.port > 65535)
            return std::nullopt;
        text = text.substr(0, colon);
    }
    usual.host = text;
    return usual.host.empty() ? std::nullopt : std::optional(usual);
}

std::string tHostAddress::Text() const {
    char text[NI_MAXHOST] = "";
    // Numeric, so no name server is asked. On failure the text stays empty.
    getnameinfo(reinterpret_cast<const sockaddr*>(&address), size, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    return text;
}

std::optional<tHostAddress> FindHost(const std::string& host, int port, tGoesOn goesOn) {
    for (const tHostAddress& address : LookUp(host, port, goesOn)) {
        const int line = Connect(address, goesOn);
        if (line < 0) continue;
        close(line);
        return address;
    }
    return std::nullopt;
}

// mSocket is declared before mGoesOn and therefore set first, so Connect must get the parameter
// and not the member. mDeadline comes last: connecting doesn't count towards it.
cPrinterConnection::cPrinterConnection(const tHostAddress& host, tGoesOn goesOn)
    : mSocket(Connect(host, goesOn)), mGoesOn(goesOn) {}

cPrinterConnection::~cPrinterConnection() {
    if (mSocket >= 0) close(mSocket);
}

bool cPrinterConnection::Wait(short events, std::chrono::nanoseconds limit) {
    return mSocket >= 0 && !mDeadline.Expired() && WaitFor(mSocket, events, limit, mGoesOn);
}

bool cPrinterConnection::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        // goesOn is asked here as well, because WaitFor returns without asking when the socket is
        // ready at once. The 10 seconds begin again with each piece sent.
        if (!mGoesOn() || !Wait(POLLOUT, printerProgresses)) return false;
        // Without MSG_NOSIGNAL, a printer that hangs up would end the process by SIGPIPE.
        const ssize_t written = send(mSocket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (written > 0) {
            bytes.remove_prefix(std::size_t(written));
        } else if (errno != EAGAIN && errno != EINTR) {
            return false;
        }
    }
    return true;
}

std::optional<char> cPrinterConnection::Read() {
    char answer = 0;
    if (!Wait(POLLIN, printerProgresses) || recv(mSocket, &answer, 1, 0) != 1) return std::nullopt;
    return answer;
}

bool cPrinterConnection::End() {
    // Closes only the sending side: the printer sees the end of the document and can still answer.
    shutdown(mSocket, SHUT_WR);
    const cDeadline deadline(printerProgresses);  // also for one that talks on and on
    char dropped[4096];
    while (!deadline.Expired() && Wait(POLLIN, deadline.Left())) {
        const ssize_t size = recv(mSocket, dropped, sizeof dropped, 0);
        // Zero bytes mean that the printer has closed its side, which alone counts as success.
        if (size == 0) return true;
        if (size < 0 && errno != EAGAIN && errno != EINTR) return false;
    }
    return false;
}

}  // namespace orvista
