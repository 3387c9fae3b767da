// How long a short remote query takes beside an echo of the same bytes over a bare connection, and how fast a long
// answer goes out beside plain sending.

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <string>
#include <thread>
#include <vector>

#include "remote/commands/command_tree.h"
#include "remote/transport/parser_manager.h"
#include "runtime/debug_output.h"
#include "runtime/os_sync.h"

using namespace orvista;
using namespace orvista::rows;
using std::chrono::steady_clock;

namespace {

// Compares two TCP connections on the loopback: one to a thread that sends ready bytes, the other
// to the instrument's parser with a language of two queries. Measure sends a question, waits for a
// known number of bytes and returns the median time, so both ends must answer with equal lengths.
// Compare prints the two and their ratio. The echo thread lives until main closes its connection,
// and only then can it be joined.
constexpr std::size_t blockSize = 2'000'000;  // a million points of two bytes
constexpr char query[] = "*IDN?\n", answer[] = "ORVISTA,MODEL,SERIAL,01.00\n";

int Connect(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int client = socket(AF_INET, SOCK_STREAM, 0), on = 1;
    if (connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) std::perror("connect");
    // Without this, small packets may wait for an acknowledgement of earlier ones, and that delay
    // would enter the times.
    setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    return client;
}

void Receive(int socket, std::size_t size) {
    // One call may bring less than was asked for, so the loop counts down to the exact size. The
    // contents are overwritten and never looked at. A long answer is one byte more than this
    // buffer and takes at least two calls.
    static std::vector<char> buffer(blockSize);
    while (size > 0) size -= static_cast<std::size_t>(recv(socket, buffer.data(), std::min(size, buffer.size()), 0));
}

// The middle one of many, in microseconds.
double Measure(int socket, const char* question, std::size_t answerSize, int times) {
    std::vector<double> spent;
    for (int i = 0; i < times; ++i) {
        const auto start = steady_clock::now();
        send(socket, question, std::strlen(question), 0);
        Receive(socket, answerSize);
        spent.push_back(std::chrono::duration<double, std::micro>(steady_clock::now() - start).count());
    }
    // Puts the median in its place without sorting the rest: index 500 of 1000.
    std::nth_element(spent.begin(), spent.begin() + times / 2, spent.end());
    return spent[static_cast<std::size_t>(times / 2)];
}

// Answers "*" and ":" as the instrument does, but knows nothing.
void Echo(const cServerPort& port) {
    std::string peer;
    // Accept gives a negative number while nobody has connected, so the thread yields and tries
    // again.
    int client;
    while ((client = port.Accept(peer)) < 0) Os::YieldCpu();
    const int on = 1;
    setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // The extra byte stands for the newline that ends the instrument's answer.
    const std::vector<char> block(blockSize + 1);
    char text[64];
    // The next question is sent only after the full answer has arrived, so one read does not mix
    // two. Closing the other end gives 0 and stops the loop.
    while (recv(client, text, sizeof text, 0) > 0) {
        const bool isLong = text[0] == ':';
        send(client, isLong ? block.data() : answer, isLong ? block.size() : std::strlen(answer), 0);
    }
    close(client);
}

Happening Identify(RemoteCall& call) {
    // Passed without its newline, yet main waits for the full length, so the newline has to be
    // added on the way out.
    call.Answer(std::string_view(answer, std::strlen(answer) - 1));
    return Happening::success;
}
Happening Block(RemoteCall& call) {
    call.AnswerBy([](RemoteStream& out) {
        static const std::string part(4000, 'x');
        // 500 parts of 4000 make exactly blockSize. A size that is no multiple of the part would
        // send too much, and the rest would spill into the next round.
        for (std::size_t sent = 0; sent < blockSize; sent += part.size()) out.Write(part);
        return Happening::success;
    });
    return Happening::success;
}

void Compare(const char* what, double bare, double instrument) {
    std::printf("%-24s %10.1f us %10.1f us   %4.2f times\n", what, bare, instrument, instrument / bare);
}

}  // namespace

int main() {
    SetDebugOutputs(0);
    // Port 0 asks the system for a free one, which Port() then tells.
    const cServerPort port("127.0.0.1", 0);
    std::thread echo(Echo, std::cref(port));
    const int bare = Connect(port.Port());

    static constexpr CommandRow rows[] = {{"*IDN", Get(Identify)}, {":BLOCk", Get(Block)}};
    const cCommandTree language{rows};
    cJpParserMgr manager({&language, &language}, {});
    Os::ActionSem().Release();
    const int instrument = Connect(manager.SocketPort());

    std::printf("%-24s %13s %13s\n", "", "bare", "instrument");
    // Two rounds to warm up; their results are dropped.
    Measure(bare, query, std::strlen(answer), 1000);
    Measure(instrument, query, std::strlen(answer), 1000);
    Compare("short query", Measure(bare, query, std::strlen(answer), 20000),
            Measure(instrument, query, std::strlen(answer), 20000));
    Compare("a million points", Measure(bare, ":BLOC?\n", blockSize + 1, 300),
            Measure(instrument, ":BLOC?\n", blockSize + 1, 300));
    // Must come before the join, or the echo thread would stay in recv and the join would never
    // return.
    close(bare);
    close(instrument);
    echo.join();
}
