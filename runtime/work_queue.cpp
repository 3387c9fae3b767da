/*
 * Runs queued jobs in turn on one worker thread; a single monitor guards the queue, the flags and
 * the count of ended items. Abort empties the queue and raises a flag, which the running job has
 * to look at itself.
 */
#include "runtime/work_queue.h"

#include <utility>

namespace orvista {

constexpr std::size_t maximumWaitingItems = 64;

namespace {
thread_local const cWorkQueue* ownQueue = nullptr;  // whose worker this thread is
}

cWorkQueue::cWorkQueue(std::string name) : mWorker(std::move(name)) {}

cWorkQueue::~cWorkQueue() {
    Abort(false);
}

bool cWorkQueue::Start() {
    return mWorker.Start([this] { Run(); });
}

bool cWorkQueue::Add(Work work, bool abortFirst) {
    if (abortFirst && !Abort(true)) return false;
    return mState.Alter([&] {
        if (mItems.size() >= maximumWaitingItems) return false;
        mItems.push_back(std::move(work));
        return true;
    });
}

bool cWorkQueue::Abort(bool wait) {
    const unsigned itemsDone = mState.Alter([&] {
        mItems.clear();
        // Only for an item that is running; otherwise the next one would begin with the request
        // already set.
        mAbortRequested = mInProgress;
        return mItemsDone;
    });
    if (!wait || mWorker.IsCurrent()) return true;
    // The count shows that the awaited item has ended even when the worker has begun another
    // since.
    return mState.Wait([&] { return !mInProgress || mItemsDone != itemsDone; });
}

void cWorkQueue::Stop() {
    Abort(false);
    mWorker.Stop();
}

bool cWorkQueue::IsUnwanted() {
    return ownQueue && ownQueue->AbortRequested();
}

bool cWorkQueue::AbortRequested() const {
    return mState.Read([&] { return mAbortRequested; });
}

bool cWorkQueue::InProgress() const {
    return mState.Read([&] { return mInProgress; });
}

void cWorkQueue::Run() {
    ownQueue = this;
    while (!Os::StopRequested()) {
        Work work;
        mState.Wait([&] {
            if (mItems.empty()) return false;
            work = std::move(mItems.front());
            mItems.pop_front();
            // Set in the same step that takes the item, so Abort can't find it neither waiting nor
            // running.
            mInProgress = static_cast<bool>(work);
            return true;
        });
        if (!work) return;
        work();
        // Frees what the job has captured before it counts as done.
        work = nullptr;
        mState.Alter([&] {
            mInProgress = mAbortRequested = false;
            ++mItemsDone;
        });
    }
}

}  // namespace orvista
