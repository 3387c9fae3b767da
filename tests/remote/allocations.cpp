/*
 * Replaces the global operator new and delete by counting ones over malloc and free, sends the
 * same messages twice through one message loop and demands that the second round leaves the count
 * as it was.
 */
#include <doctest/doctest.h>

#include <atomic>
#include <cstdlib>
#include <new>

#include "remote/engine/string_stream.h"
#include "tests/remote/bench_commands.h"

namespace {
std::atomic<long> allocations = 0;
}  // namespace

// The standard array form calls this one, so new[] is counted too.
void* operator new(std::size_t size) {
    ++allocations;
    if (void* block = std::malloc(size)) return block;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* block) noexcept {
    std::free(block);
}
void operator delete(void* block, std::size_t) noexcept {
    std::free(block);
}

using namespace orvista;

TEST_CASE("a connection that has warmed up allocates nothing for its messages") {
    bench::StartSettings();
    cStringStream stream;
    cStatusModule status;
    cMessageHost host;
    cMessageLoop loop(bench::Commands(), stream, status, host);
    std::string answer;
    // Reserved up front, so that the growth of the answer is not counted.
    answer.reserve(4096);
    const auto run = [&] {
        stream.SetInput(
            "*IDN?;:ECHO:TEXT? 'some text that is longer than short strings are';:ECHO:REAL? 2.5MV\n"
            ":CHAN2:SCAL?;:BENC:SPE?;:TRIG:REJ HFR;REJ?;:FOO;*IDN?\n:SYST:ERR?\n");
        stream.SetOutput(answer, 4096);
        loop.Run();
    };
    run();
    const long before = allocations;
    run();
    CHECK(allocations - before == 0);
    // The unknown :FOO also drops the *IDN? behind it, so HFR ends that line.
    CHECK(answer.ends_with(";HFR\n-113,\"Undefined header\"\n"));
}
