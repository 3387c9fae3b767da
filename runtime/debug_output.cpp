/*
 * Distributes debug texts to the console, a log file and the clients of a TCP port. Formatted
 * texts are cut to a fixed buffer and then take the same way as plain ones, through
 * DebugPrintString, which serves the outputs in turn under one lock. The server has no thread of
 * its own: clients are accepted, served and dropped while a text is being sent. The switches for
 * outputs and categories are atomic and are read without the lock.
 */
#include "runtime/debug_output.h"

#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <vector>

#include "runtime/file_system.h"

namespace orvista {

namespace {

struct tClient {
    int socket;
    std::string rest;  // of a line that didn't fit into the socket; the client misses what is printed meanwhile
};

class cDebugServer {
public:
    bool Open(const std::string& address, std::uint16_t port);
    void Close();
    void Send(std::string_view text);

private:
    void TakeNewClients();
    static bool SendTo(tClient& client, std::string_view text);  // false when the client is gone

    static constexpr std::size_t mostClients = 16;
    int mListener = -1;
    // In the order of their arrival, so the first is the oldest.
    std::vector<tClient> mClients;
};

bool cDebugServer::Open(const std::string& address, std::uint16_t port) {
    addrinfo hints{};
    hints.ai_flags = AI_PASSIVE;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(address.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return false;
    // Only the first address found is tried. The listener must not block, because accept4 is
    // called on it during printing until nobody is left waiting.
    mListener = socket(found->ai_family, found->ai_socktype | SOCK_NONBLOCK | SOCK_CLOEXEC, found->ai_protocol);
    const int on = 1;
    // Lets a restarted instrument bind the port again while connections of the previous run are
    // still in TIME_WAIT.
    setsockopt(mListener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const bool listening = bind(mListener, found->ai_addr, found->ai_addrlen) == 0 && listen(mListener, SOMAXCONN) == 0;
    freeaddrinfo(found);
    // Puts mListener back to -1, by which Send() knows that there is no port.
    if (!listening) Close();
    return listening;
}

void cDebugServer::Close() {
    for (const tClient& client : mClients) close(client.socket);
    mClients.clear();
    if (mListener >= 0) close(mListener);
    mListener = -1;
}

void cDebugServer::Send(std::string_view text) {
    if (mListener < 0) return;
    TakeNewClients();
    // A client has no destructor that closes its socket, so that is done here before the entry
    // goes.
    std::erase_if(mClients, [&](tClient& client) {
        if (SendTo(client, text)) return false;
        close(client.socket);
        return true;
    });
}

// A client's connection is complete before it is taken here, so it gets every line printed since.
void cDebugServer::TakeNewClients() {
    for (int socket; (socket = accept4(mListener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;) {
        if (mClients.size() == mostClients) {  // one that has hung up makes room, else the oldest
            const auto hungUp = [](const tClient& client) {
                char next;
                // A result of 0 means that the other side has closed the connection. Peeking
                // leaves in place whatever a client may have sent.
                return recv(client.socket, &next, 1, MSG_PEEK | MSG_DONTWAIT) == 0;
            };
            auto leaving = std::find_if(mClients.begin(), mClients.end(), hungUp);
            if (leaving == mClients.end()) leaving = mClients.begin();
            close(leaving->socket);
            mClients.erase(leaving);
        }
        // There is room by now: with 16 clients connected, the loop has just removed one before it
        // adds the seventeenth.
        mClients.push_back({socket, {}});
    }
}

bool cDebugServer::SendTo(tClient& client, std::string_view text) {
    const auto push = [&client](std::string_view part) -> ssize_t {
        const ssize_t sent = send(client.socket, part.data(), part.size(), MSG_NOSIGNAL);
        // A full socket buffer counts as 0 bytes sent, not as a lost client. MSG_NOSIGNAL makes a
        // closed connection an error here instead of a SIGPIPE.
        return sent < 0 && errno == EAGAIN ? 0 : sent;
    };
    // The rest of a broken-off text goes first, so that no other text starts in the middle of it.
    // While some of it remains, the new text is dropped for this client.
    if (!client.rest.empty()) {
        const ssize_t sent = push(client.rest);
        if (sent < 0) return false;
        client.rest.erase(0, sent);
        if (!client.rest.empty()) return true;
    }
    const ssize_t sent = push(text);
    // If 60 of 100 bytes are taken, the last 40 are kept for the next call. A text of which
    // nothing was taken is dropped whole, so the client sees no fragment of it.
    if (sent > 0) client.rest = text.substr(sent);
    return sent >= 0;
}

struct tDebugOutput {
    // Until the port is open the server discards what it gets, so this default prints nothing at
    // first.
    std::atomic<unsigned> outputs = debugToServer;
    std::atomic<std::uint32_t> categories = 0;
    std::mutex lock;  // for what follows; nothing waits inside it
    std::FILE* logFile = nullptr;
    cDebugServer server;
};

tDebugOutput& Output() {
    static tDebugOutput& output = *new tDebugOutput;  // never deleted: threads and global objects print to the end
    return output;
}

void PrintToConsole(std::string_view text) {
    while (!text.empty()) {
        pollfd console{STDERR_FILENO, POLLOUT, 0};
        if (poll(&console, 1, 0) <= 0 || console.revents != POLLOUT) return;  // nobody reads: the text is lost
        // On Linux a pipe polls as writable when 4096 bytes fit, so a piece of that size doesn't
        // block. A text of 10000 bytes goes out as 4096, 4096 and 1808 if each write takes all it
        // is given.
        const ssize_t written = write(STDERR_FILENO, text.data(), std::min<std::size_t>(text.size(), 4096));
        if (written <= 0) return;
        text.remove_prefix(written);
    }
}

int PrintFormatted(const char* format, va_list arguments) {
    // Saves the formatting when nothing would be printed.
    if (Output().outputs == 0) return 0;
    char text[512];
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    if (length <= 0) return 0;
    // vsnprintf returns the length that the whole text would have: for 600 characters in this
    // buffer, 511 are kept.
    const int kept = std::min<int>(length, sizeof text - 1);
    DebugPrintString({text, static_cast<std::size_t>(kept)});
    return kept;
}

}  // namespace

bool InitDebugOutput(const std::string& listenAddress, std::uint16_t port) {
    const std::scoped_lock lock(Output().lock);
    // Frees the port and drops the clients of an earlier call, so this can be called again.
    Output().server.Close();
    return Output().server.Open(listenAddress, port);
}

void CloseDebugOutput() {
    // Takes the lock itself, so it has to be called before the lock is taken here.
    CloseDebugLogFile();
    const std::scoped_lock lock(Output().lock);
    Output().server.Close();
}

void SetDebugOutputs(unsigned outputs) {
    Output().outputs = outputs;
}
unsigned GetDebugOutputs() {
    return Output().outputs;
}
void SetDebugCategories(std::uint32_t categories) {
    Output().categories = categories;
}
void SwitchDebugCategory(eDebugCategory category, bool on) {
    // Each change is one atomic step, so threads that switch different categories at once don't
    // undo each other's.
    on ? Output().categories |= category : Output().categories &= ~category;
}
bool IsDebugCategoryOn(eDebugCategory category) {
    return (Output().categories & category) != 0;
}

int DebugPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int printed = PrintFormatted(format, arguments);
    va_end(arguments);
    return printed;
}

int DebugPrintfMasked(std::uint32_t categories, const char* format, ...) {
    // One common bit is enough; with no category given, nothing is printed.
    if ((categories & Output().categories) == 0) return 0;
    va_list arguments;
    va_start(arguments, format);
    const int printed = PrintFormatted(format, arguments);
    va_end(arguments);
    return printed;
}

void DebugPrintString(std::string_view text) {
    tDebugOutput& output = Output();
    const unsigned outputs = output.outputs;
    // Held across all outputs, so that texts from several threads stay whole and come in the same
    // order everywhere.
    const std::scoped_lock lock(output.lock);
    if (outputs & debugToConsole) PrintToConsole(text);
    if ((outputs & debugToLogFile) && output.logFile) {
        std::fwrite(text.data(), 1, text.size(), output.logFile);
        // Brings each text to the system at once, so that it isn't lost in the buffer if the
        // program crashes.
        std::fflush(output.logFile);
    }
    if (outputs & debugToServer) output.server.Send(text);
}

// Opening the file doesn't switch the output on: texts reach it only while debugToLogFile is set
// too.
bool OpenDebugLogFile(const std::string& path) {
    CloseDebugLogFile();
    const std::scoped_lock lock(Output().lock);
    const std::string host = path.starts_with('\\') ? HostPath(path) : path;
    // "w" empties an existing file, and "e" keeps it from being inherited by a program started
    // with exec.
    Output().logFile = std::fopen(host.c_str(), "we");
    return Output().logFile != nullptr;
}

void CloseDebugLogFile() {
    const std::scoped_lock lock(Output().lock);
    if (Output().logFile) std::fclose(Output().logFile);
    Output().logFile = nullptr;
}

}  // namespace orvista
