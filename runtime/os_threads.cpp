/*
 * Runs named threads and carries a stop request into their waits. The cThread and its running
 * thread share one record with the stop flag, a handle for poll() and the monitor in which the
 * thread waits. RequestStop() sets flag and handle, then wakes that monitor, and cMonitor::Sleep()
 * sees the flag. Start() claims the running flag, the end of the body clears it, and Join() waits
 * for that.
 */
#include "runtime/os_threads.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <atomic>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>

#include "runtime/debug_output.h"

namespace orvista::Os {

using namespace std::chrono_literals;

struct tThreadRecord {
    explicit tThreadRecord(std::string n) : name(std::move(n)) {}
    ~tThreadRecord() { close(stopHandle); }

    const std::string name;
    std::atomic<bool> stop = false;
    const int stopHandle = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);

    std::mutex waitLock;  // taken before the lock of the monitor, never inside it
    cMonitor* waitsIn = nullptr;

    cMonitor state;  // guards what follows
    bool running = false;

    std::mutex threadLock;
    std::thread thread;
};

namespace {

thread_local tThreadRecord* sCurrent = nullptr;

void RunBody(const std::shared_ptr<tThreadRecord>& record, std::function<void()> body) {
    sCurrent = record.get();
    pthread_setname_np(pthread_self(), record->name.substr(0, 15).c_str());  // the system keeps no more
    body();
    body = nullptr;  // what it holds goes before anybody who joins goes on
    record->state.Alter([&] { record->running = false; });
}

}  // namespace

cMonitor::cStopGuard::cStopGuard(cMonitor& monitor) {
    if (!sCurrent) return;
    const std::scoped_lock lock(sCurrent->waitLock);
    // Entered before the wait looks at the stop flag: a stop set earlier is seen there, a later
    // one finds the monitor here and wakes it.
    sCurrent->waitsIn = &monitor;
}

cMonitor::cStopGuard::~cStopGuard() {
    if (!sCurrent) return;
    const std::scoped_lock lock(sCurrent->waitLock);
    sCurrent->waitsIn = nullptr;
}

bool cMonitor::Sleep(std::chrono::nanoseconds limit, const timespec& end, bool interruptible) {
    if (interruptible && StopRequested()) return false;
    if (limit == forever) return pthread_cond_wait(&mCondition, mMutex.native_handle()) == 0;
    // A limit of zero or less only looks and never sleeps. The end is absolute, so wake-ups in
    // between don't prolong the wait.
    return limit > 0ns && pthread_cond_timedwait(&mCondition, mMutex.native_handle(), &end) == 0;
}

cThread::cThread(std::string name) : mRecord(std::make_shared<tThreadRecord>(std::move(name))) {}

cThread::~cThread() {
    RequestStop();
    if (IsCurrent()) {  // ends itself: the record lives on until the thread's end
        const std::scoped_lock lock(mRecord->threadLock);
        mRecord->thread.detach();
        return;
    }
    if (Join(2s)) return;
    DebugPrintf("Thread \"%s\" is slow to stop.\n", Name().c_str());
    Join();
}

bool cThread::Start(std::function<void()> body) {
    tThreadRecord& record = *mRecord;
    if (record.stopHandle < 0) {  // nobody could end its waits
        DebugPrintf("CreateThread: No more files can be opened for thread \"%s\".\n", Name().c_str());
        return false;
    }
    // Of two calls at the same time, only one finds the old value false and goes on.
    const bool free = record.state.Alter([&] { return !std::exchange(record.running, true); });
    if (!free) return false;
    const std::scoped_lock lock(record.threadLock);
    // The last run may have ended without a join, and assigning to a std::thread that is still
    // joinable terminates the program.
    if (record.thread.joinable()) record.thread.join();
    record.stop = false;
    eventfd_t unused;
    // Sets the counter of the handle back to zero, or a stop of the last run would still show in
    // poll(). The handle doesn't block when there is nothing to read.
    eventfd_read(record.stopHandle, &unused);
    try {
        record.thread =
            std::thread([shared = mRecord, body = std::move(body)]() mutable { RunBody(shared, std::move(body)); });
        return true;
    } catch (const std::system_error&) {
        DebugPrintf("CreateThread: Failed to create thread \"%s\".\n", Name().c_str());
        record.state.Alter([&] { record.running = false; });
        return false;
    }
}

void cThread::RequestStop() {
    mRecord->stop = true;
    eventfd_write(mRecord->stopHandle, 1);
    const std::scoped_lock lock(mRecord->waitLock);
    // With waitLock held, the guard in the waiting thread can't finish, so the monitor outlives
    // this call even if it is the temporary one of Sleep().
    if (mRecord->waitsIn) mRecord->waitsIn->WakeAll();
}

bool cThread::Join(std::chrono::nanoseconds limit) {
    if (IsCurrent()) return false;
    // std::thread::join() knows no limit, so the limit is spent here; afterwards only the last
    // steps of the thread remain to be awaited.
    if (!mRecord->state.WaitThroughStop([&] { return !mRecord->running; }, limit)) return false;
    const std::scoped_lock lock(mRecord->threadLock);
    if (mRecord->thread.joinable()) mRecord->thread.join();
    return true;
}

void cThread::Stop() {
    RequestStop();
    Join();
}

bool cThread::IsRunning() const {
    return mRecord->state.Read([&] { return mRecord->running; });
}

bool cThread::IsCurrent() const {
    return sCurrent == mRecord.get();
}
const std::string& cThread::Name() const {
    return mRecord->name;
}

bool StopRequested() {
    return sCurrent && sCurrent->stop;
}

bool Sleep(std::chrono::nanoseconds time) {
    // The condition never holds, so the time or a stop ends the wait.
    cMonitor().Wait([] { return false; }, time);
    return !StopRequested();
}

void YieldCpu() {
    std::this_thread::sleep_for(1ms);
}

void BusyWait(std::chrono::nanoseconds time) {
    const auto end = std::chrono::steady_clock::now() + time;
    while (std::chrono::steady_clock::now() < end) {
    }
}

int StopHandle() {
    return sCurrent ? sCurrent->stopHandle : -1;
}

}  // namespace orvista::Os
