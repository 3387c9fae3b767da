/*
 * Tests the handshake between the thread that runs acquisition passes and the threads that change
 * settings. Small routines stand in for the real pass, so neither a board nor samples are needed,
 * and the value each returns decides how the path waits afterwards. A change belongs between
 * HaltSigPath and ApplyResolvedSettings: the first keeps passes away, the second lets them go on.
 */
#include "hardware/records/signal_path.h"

#include <doctest/doctest.h>

#include <array>
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

#include "registers/front_panel.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "tests/acquisition/parked_path.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

struct tSigPath {
    tSigPath() { StartSigPathThread(); }
    ~tSigPath() {
        // The thread ends before the hook is replaced, since a pass could still post a key through
        // it.
        EndSigPathThread();
        hooks::postKey = [](eToken) {};
    }
    // The routine is exchanged while the path is halted, so no pass can be under way with the old
    // one.
    static void Run(tPassRoutine routine) {
        HaltSigPath();
        SetPassRoutine(routine);
        ApplyResolvedSettings();
    }
};

// What passes read and settings write, both without a lock: the handshake alone keeps them apart.
struct tShared {
    std::array<int, 64> settings{};
    int passes = 0;
    bool torn = false;
};
tShared shared;
std::atomic<int> nextPass = 0;

eSigPathPass MixedPass() {
    constexpr eSigPathPass codes[] = {eSigPathPass::ended, eSigPathPass::stopped, eSigPathPass::digitized};
    ++shared.passes;
    // A writer gives all values the same number, so two different ones mean that a pass ran in the
    // middle of a change.
    for (const int value : shared.settings) shared.torn |= value != shared.settings[0];
    return codes[nextPass++ % 3];
}

}  // namespace

TEST_CASE("a halted path never runs, however many threads change settings and whichever way its passes end") {
    const tSigPath path;
    shared = {};
    // Keeps halt, change and release of one thread together; otherwise another thread could
    // release the path while this one still writes.
    std::mutex action;  // whoever acts on the instrument holds it
    const auto change = [&](int first) {
        for (int i = first; i < first + 2000; ++i) {
            const std::scoped_lock hold(action);
            HaltSigPath();
            for (int& value : shared.settings) value = i;
            if (i % 7 == 0) HaltSigPath();  // again: it is parked already
            ApplyResolvedSettings();
        }
    };
    tSigPath::Run(MixedPass);
    std::vector<std::thread> threads;
    // The ranges 0 to 1999, 10000 to 11999 and so on do not overlap, so a mixture of two threads'
    // values shows as well.
    for (int i = 0; i < 4; ++i) threads.emplace_back(change, 10000 * i);
    for (std::thread& thread : threads) thread.join();
    // The counters have no lock either, so they are read after the path has stopped.
    HaltSigPath();
    CHECK(!shared.torn);
    // Without passes between the changes, the check for torn settings would prove nothing.
    CHECK(shared.passes > 1000);
    CHECK(IsSigPathParked());
}

TEST_CASE("how the path waits after a pass") {
    static std::atomic<int> runs;
    static std::atomic<int> keys;
    runs = keys = 0;
    const tSigPath path;
    hooks::postKey = [](eToken key) { keys += key == EVT_ACQ_DONE; };

    // Digitizing parks by itself; the next settings change runs it again.
    tSigPath::Run([] { return ++runs, eSigPathPass::digitized; });
    CHECK(WaitForPark(5s) == eSigPathPass::digitized);
    CHECK(IsSigPathParked());
    // Halting a path that has parked by itself still counts as a halt, so the release below starts
    // another pass.
    CHECK(HaltSigPath());
    ApplyResolvedSettings();
    CHECK(WaitForPark(5s) == eSigPathPass::digitized);
    CHECK(runs == 2);

    // A finished single acquisition stays, until something changes. A resolve that halted nothing leaves it alone.
    tSigPath::Run([] { return ++runs, eSigPathPass::stopped; });
    CHECK(!WaitForPark(50ms));
    ApplyResolvedSettings();
    CHECK(!WaitForPark(20ms));
    CHECK(!IsSigPathParked());
    // Two digitizing passes and one single: the resolve without a halt started none.
    CHECK(runs == 3);
    // The key comes from the finished single alone, not from the passes that digitized.
    CHECK(keys == 1);
}

TEST_CASE("a stopped record is processed anew on request") {
    static std::atomic<int> runs;
    runs = 0;
    const tSigPath path;
    tSigPath::Run([] { return ++runs, NoteSigPathUpdate(), eSigPathPass::ended; });
    while (runs == 0) Os::Sleep(1ms);
    CHECK(RequestSigPathReprocess());
    // The pass of the start and the one asked for; the path then stays parked, so the new record
    // can be read at once.
    CHECK(runs == 2);
    CHECK(IsSigPathParked());
}
