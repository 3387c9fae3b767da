#include "board/workers.h"

#include <pthread.h>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

namespace board {

namespace {

class Workers {
public:
    Workers() {
        const int others = std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 1, 0, 3);
        for (int i = 0; i < others; ++i) mThreads.emplace_back([this] { Serve(); });
    }
    ~Workers() {
        {
            const std::lock_guard guard(mLock);
            mEnd = true;
        }
        mWake.notify_all();
        for (std::thread& thread : mThreads) thread.join();
    }

    void Run(int parts, const std::function<void(int)>& work) {
        std::unique_lock guard(mLock);
        mWork = &work;
        mNext = 0;
        mParts = mLeft = parts;
        mWake.notify_all();
        TakeParts(guard);
        mDone.wait(guard, [this] { return mLeft == 0; });
        mWork = nullptr;
    }

private:
    void Serve() {
        pthread_setname_np(pthread_self(), "boardWorker");
        std::unique_lock guard(mLock);
        for (;;) {
            mWake.wait(guard, [this] { return mEnd || mNext < mParts; });
            if (mEnd) return;
            TakeParts(guard);
        }
    }

    void TakeParts(std::unique_lock<std::mutex>& guard) {
        while (mNext < mParts) {
            const int part = mNext++;
            const std::function<void(int)>& work = *mWork;
            guard.unlock();
            work(part);
            guard.lock();
            if (--mLeft == 0) mDone.notify_one();
        }
    }

    std::mutex mLock;  // guards what follows
    std::condition_variable mWake, mDone;
    const std::function<void(int)>* mWork = nullptr;
    int mNext = 0, mParts = 0, mLeft = 0;
    bool mEnd = false;
    std::vector<std::thread> mThreads;
};

struct Pool {
    std::mutex turn;  // one job after the other
    std::optional<Workers> workers;
};

Pool& ThePool() {
    static Pool pool;
    return pool;
}

}  // namespace

void SideBySide(int parts, const std::function<void(int)>& work) {
    const std::lock_guard turn(ThePool().turn);
    if (!ThePool().workers) ThePool().workers.emplace();
    ThePool().workers->Run(parts, work);
}

void EndWorkers() {
    const std::lock_guard turn(ThePool().turn);
    ThePool().workers.reset();
}

}  // namespace board
