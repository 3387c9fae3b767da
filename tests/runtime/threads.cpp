/*
 * Exercises the threading tools with real threads: waits that a stop must end, events, semaphores,
 * queues, timers and a waiter on handles. What happens in another thread is awaited with
 * Eventually() and not with a fixed pause, while short pauses serve to show that nothing more
 * happens. Events are shared by the whole process, so a case takes back the signals that it gave.
 */
#include <doctest/doctest.h>
#include <unistd.h>

#include <atomic>
#include <thread>
#include <vector>

#include "runtime/handle_waiter.h"
#include "runtime/message_queue.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/timer.h"
#include "runtime/work_queue.h"

using namespace orvista;
using namespace std::chrono_literals;
using Os::eEvent;

namespace {

// Tries up to 5000 times with 1 ms between, so a failure takes 5 seconds or more, while a success
// returns at once. The condition runs in the calling thread, which is why the cases use atomics
// for what other threads change.
template <class Condition>
bool Eventually(Condition condition) {
    for (int i = 0; i < 5000; ++i, std::this_thread::sleep_for(1ms))
        if (condition()) return true;
    return false;
}

}  // namespace

TEST_CASE("A stop ends every kind of wait") {
    Os::cSemaphore semaphore("taken", 0);
    cMessageQueue<int> queue("empty", 1);
    int pipe[2];
    REQUIRE(::pipe(pipe) == 0);
    Os::cThread thread("waiter");
    // None of these ends by itself: the semaphore is at 0, the queue and the pipe stay empty, and
    // nobody signals the events.
    const std::function<bool()> waits[] = {
        [] { return Os::WaitForEvent(eEvent::math); },
        [] {
            return Os::WaitForAnyEvent({eEvent::math, eEvent::markers}).Any();
        },
        [&] { return semaphore.Wait(); },
        [&] { return queue.Receive().has_value(); },
        [&] { return Os::WaitReadable(pipe[0]); },
        [] { return Os::Sleep(Os::forever); },
    };
    for (const auto& wait : waits) {
        // The result starts as true, so a false can come only from the wait. Both variables live
        // for one round, and the thread has to be over before they go.
        std::atomic<bool> waiting = false, result = true;
        REQUIRE(thread.Start([&] {
            waiting = true;
            result = wait();
        }));
        CHECK_FALSE(thread.Start([] {}));  // it runs already
        REQUIRE(Eventually([&] { return waiting.load(); }));
        CHECK_FALSE(thread.Join(2ms));
        // Stop() returns after the function has ended, so the result can be read right away. The
        // same thread object starts again in the next round.
        thread.Stop();
        CHECK_FALSE(result);
        CHECK_FALSE(thread.IsRunning());
    }
    close(pipe[0]);
    close(pipe[1]);
}

TEST_CASE("An event's signal is kept, counts once and is taken by one waiter") {
    Os::SignalEvent(eEvent::math);
    Os::SignalEvent(eEvent::math);
    CHECK(Os::WaitForEvent(eEvent::math, 0s));
    CHECK_FALSE(Os::WaitForEvent(eEvent::math, 0s));

    Os::SignalEvent(eEvent::math);
    Os::SignalEvent(eEvent::markers);
    Os::SignalEvent(eEvent::voltmeter);
    const Os::cEventSet both{eEvent::math, eEvent::markers};
    // The answer holds all the events that were signalled, not just the first, and takes them. The
    // voltmeter's signal isn't in the set and stays for its own waiter.
    CHECK(Os::WaitForAnyEvent(both) == both);
    CHECK_FALSE(Os::WaitForAnyEvent(both, 1ms).Any());
    CHECK(Os::WaitForEvent(eEvent::voltmeter, 0s));
}

TEST_CASE("No signal is lost between threads that answer each other") {
    constexpr int rounds = 20000;
    std::atomic<int> lost = 0;
    Os::cThread other("answers");
    other.Start([&] {
        for (int i = 0; i < rounds; ++i) {
            // Any failed wait counts, so a signal that falls between a check and the sleep after
            // it shows up as a timeout of 5 seconds.
            lost += !Os::WaitForAnyEvent({eEvent::spoolerRequest, eEvent::redraw}, 5s).Any();
            Os::SignalEvent(eEvent::spoolerDone);
        }
    });
    for (int i = 0; i < rounds && lost == 0; ++i) {
        // Alternates between the two events, redraw first, so the wait for either of them is woken
        // by both.
        Os::SignalEvent(i % 2 ? eEvent::spoolerRequest : eEvent::redraw);
        lost += !Os::WaitForEvent(eEvent::spoolerDone, 5s);
    }
    CHECK(lost == 0);
}

TEST_CASE("A semaphore is released by another thread and stops at its maximum") {
    Os::cSemaphore semaphore("handed on", 0);
    CHECK_FALSE(semaphore.Wait(1ms));
    std::thread([&] { CHECK(semaphore.Release()); }).join();
    // One release fills it, so the second is refused and the count stays at 1. The first guard
    // takes that one, and the second finds nothing.
    CHECK_FALSE(semaphore.Release());
    const Os::cSemaphoreGuard first(semaphore), second(semaphore, 0s);
    CHECK(static_cast<bool>(first));
    CHECK_FALSE(static_cast<bool>(second));
}

TEST_CASE("Who takes a semaphore again and again lets others have their turn") {
    Os::cSemaphore semaphore("wanted by two", 1);
    std::atomic<int> turns = 0;
    std::atomic<bool> enough = false;
    std::thread greedy([&] {
        // The limit of 1000 turns ends the loop even when the main thread is starved. That would
        // leave turns far above the 100 allowed below.
        while (!enough && turns < 1000) {
            const Os::cSemaphoreGuard taken(semaphore);
            ++turns;
            Os::Sleep(1ms);
        }
    });
    REQUIRE(Eventually([&] { return turns > 0; }));
    for (int i = 0; i < 10; ++i) const Os::cSemaphoreGuard taken(semaphore);
    for (int i = 0; i < 10; ++i) {  // also who does something else now and then
        // The other thread holds the semaphore for at least 1 ms a turn, so this wait usually has
        // to outlast several periods of 100 us, with the callback asked to go on.
        CHECK(semaphore.Wait(100us, [] { return true; }));
        semaphore.Release();
    }
    CHECK(turns < 100);
    enough = true;
    greedy.join();
}

TEST_CASE("A message queue refuses what doesn't fit, lets urgent messages overtake and keeps the order") {
    cMessageQueue<int> queue("numbers", 4);
    for (const int number : {1, 2, 3}) CHECK(queue.Send(number));
    CHECK(queue.SendUrgent(0));
    CHECK_FALSE(queue.Send(4));
    CHECK_FALSE(queue.SendUrgent(4));
    // The queue was full with 0, 1, 2, 3. Taking out the 2 keeps the others in order, and Peek()
    // leaves the 0 in place for Receive().
    CHECK(queue.RemoveIf([](int number) { return number == 2; }) == 1);
    CHECK(queue.Peek() == 0);
    CHECK(queue.Receive() == 0);
    CHECK(queue.Receive() == 1);
    CHECK(queue.Receive() == 3);
    CHECK_FALSE(queue.Receive(1ms).has_value());
}

TEST_CASE("A work queue gives up earlier work, and none of another queue") {
    cWorkQueue queue("wqFirst"), other("wqOther");
    std::atomic<int> started = 0, dropped = 0, done = 0;
    const auto untilAbort = [&started](cWorkQueue& own) {
        // It also looks for a stop, as nobody aborts the work of the other queue and its thread
        // would otherwise have no end.
        ++started;
        while (!own.AbortRequested() && !Os::StopRequested()) Os::Sleep(100us);
    };
    queue.Start();
    other.Start();
    queue.Add([&] { untilAbort(queue); });
    other.Add([&] { untilAbort(other); });
    // The first work must have left the queue before the 64 are added, or it would fill one of the
    // places itself.
    REQUIRE(Eventually([&] { return started == 2; }));
    for (int i = 0; i < 64; ++i) CHECK(queue.Add([&] { ++dropped; }));
    CHECK_FALSE(queue.Add([&] { ++dropped; }));

    // The last argument makes the queue drop what waits and abort what runs. The new work must not
    // see that abort as its own, hence the check inside it.
    CHECK(queue.Add([&] { done += !queue.AbortRequested(); }, true));
    CHECK(Eventually([&] { return done == 1; }));
    CHECK(dropped == 0);
    CHECK(other.InProgress());
    CHECK_FALSE(other.AbortRequested());
}

TEST_CASE("A timer calls at its period while it is armed, and none of its calls outlives its end") {
    std::atomic<int> calls = 0;
    Os::cTimer timer("sTest", 1ms, [&] { ++calls; });
    timer.Start();
    CHECK(Eventually([&] { return calls >= 3; }));
    // An armed timer takes a new period without another Start(): an hour silences it here, and 1
    // ms wakes it again.
    timer.SetPeriod(1h);
    std::this_thread::sleep_for(5ms);  // a call that was under way
    int before = calls;
    std::this_thread::sleep_for(5ms);
    CHECK(calls == before);
    timer.SetPeriod(1ms);
    CHECK(Eventually([&] { return calls > before; }));
    Os::EndTimers();
    // Read without a pause: EndTimers() must not return while a call is still running. A later
    // Start() brings the timer back.
    before = calls;
    std::this_thread::sleep_for(5ms);
    CHECK(calls == before);
    timer.Start();
    CHECK(Eventually([&] { return calls > before; }));
}

TEST_CASE("A handle waiter reports each handle until its callback is done with it") {
    int first[2], second[2];
    REQUIRE(::pipe(first) == 0);
    REQUIRE(::pipe(second) == 0);
    std::string received;
    cHandleWaitThread waiter("handles", {first[0], second[0]}, [&](int handle) {
        char next;
        // At the end of the pipe read gives 0, and false tells the waiter to drop this handle.
        // When both are dropped, its thread ends.
        if (read(handle, &next, 1) != 1) return false;
        received += next;
        return true;
    });
    // Everything is written and closed before Resume(), so both handles are ready from the start.
    // "abcd" then shows that the handle listed first is served to its end, though "cd" was written
    // earlier.
    REQUIRE(write(second[1], "cd", 2) == 2);
    REQUIRE(write(first[1], "ab", 2) == 2);
    close(first[1]);
    close(second[1]);
    waiter.Resume();
    CHECK(Eventually([&] { return !waiter.IsRunning(); }));
    waiter.Stop();
    CHECK(received == "abcd");
    close(first[0]);
    close(second[0]);
}
