// How fast a million points of an acquisition reach a remote program, beside the same bytes over a bare connection.

#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

#include <netinet/tcp.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>

#include "remote/transport/server_port.h"
#include "runtime/debug_output.h"
#include "tests/remote/remote_client.h"
#include "tests/ui/running_instrument.h"

using namespace orvista;

namespace {

constexpr std::size_t points = 1'000'000;
constexpr int portOffset = 23'900;

void Send(const cServerPort& port) {
    std::string peer;
    int client;
    while ((client = port.Accept(peer)) < 0) Os::YieldCpu();
    const std::string block(2 * points + 11, 'x');
    char bytesWanted;  // a point
    while (recv(client, &bytesWanted, 1, 0) > 0) send(client, block.data(), points * std::size_t(bytesWanted) + 11, 0);
    close(client);
}

// The middle one of many, in milliseconds.
double Measure(cRemoteClient& client, const std::string& question, std::size_t size) {
    static std::vector<char> buffer(1 << 20);
    std::vector<double> spent;
    for (int i = 0; i < 100; ++i) {
        const auto start = std::chrono::steady_clock::now();
        client.Send(question);
        for (std::size_t left = size; left > 0;)
            left -= std::size_t(recv(client.Handle(), buffer.data(), std::min(left, buffer.size()), 0));
        spent.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::nth_element(spent.begin(), spent.begin() + 50, spent.end());
    return spent[50];
}

}  // namespace

int main() {
    doctest::Context context;
    context.setAsDefaultForAssertsOutOfTestCases();
    SetDebugOutputs(0);
    const cServerPort port("127.0.0.1", 0);
    std::thread sender(Send, std::cref(port));
    {
        cRemoteClient bare(port.Port());
        tRunningInstrument instrument(portOffset);
        cRemoteClient client(PortOfThisRun(5025));
        const std::string count = client.Ask(":TIM:SCAL 2E-5;:DIG CHAN1;:WAV:BYT LSBF;POIN:MODE RAW;:WAV:POIN?");
        if (count != "+1000000\n") std::fprintf(stderr, "not a million points: %s", count.c_str()), std::_Exit(1);
        for (const bool words : {false, true}) {
            client.Send(words ? ":WAV:FORM WORD\n" : ":WAV:FORM BYTE\n");
            const std::size_t size = points * (words ? 2 : 1) + 11;
            const double plain = Measure(bare, words ? "\2" : "\1", size);
            const double transfer = Measure(client, ":WAV:DATA?\n", size);
            std::printf("a million points of %d bytes: bare %.2f ms, instrument %.2f ms, %.2f times\n", words ? 2 : 1,
                        plain, transfer, transfer / plain);
        }
    }
    sender.join();
}
