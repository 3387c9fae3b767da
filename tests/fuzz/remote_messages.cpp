// Feeds the remote engine with whatever the fuzzer thinks of.
//
//     cmake --preset fuzz && cmake --build --preset fuzz --target fuzz_remote_messages
//     build/fuzz/bin/fuzz_remote_messages -max_len=300 -dict=tests/fuzz/remote_messages.dict <folder for the finds>

#include <cstdint>
#include <cstdlib>

#include "tests/remote/bench_commands.h"

using namespace orvista;

namespace {

void require(bool holds) {
    if (!holds) std::abort();
}

// Bytes from 0xF0 on stand for what a bus can do in the middle of a message.
void Send(cScriptedTransport& transport, const std::uint8_t* data, std::size_t size) {
    constexpr eStreamEvent events[] = {eventEnd,         eventNewlineEnd,   eventTrigger,
                                       eventDeviceClear, eventUnterminated, eventInterrupted};
    for (std::size_t i = 0; i < size; ++i) {
        const unsigned event = data[i] - 0xF0u;
        if (event < std::size(events)) {
            transport.Send(events[event]);
        } else {
            transport.Send(std::string_view(reinterpret_cast<const char*>(data + i), 1));
        }
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const bool isStarted = (bench::startSettings(), true);
    require(isStarted);
    bench::tClient bus(true);
    bus.log.setOn(size % 2);
    bus.log.onMessage([](std::span<const std::string> lines) {
        require(lines.size() <= cTrafficLog::maxLines);
        for (const std::string& line : lines) require(line.size() <= cTrafficLog::lineWidth);
    });
    Send(bus.transport, data, size);
    bus.transport.Send(eventEnd);
    // Whatever came, the next message is understood.
    bus.transport.Send("*IDN?").Send(eventEnd);
    require(bus.ask("").ends_with("<MAKER,MODEL,0,1.0\n"));
    require(bus.locks == 0);

    bench::tClient socket;
    socket.ask({reinterpret_cast<const char*>(data), size});
    require(socket.locks == 0);
    return 0;
}
