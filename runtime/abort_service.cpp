#include "runtime/abort_service.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace orvista {
namespace {

struct tEntry {
    tAbortHandler handler = nullptr;
    std::atomic<bool>* flag = nullptr;
    bool operator==(const tEntry&) const = default;
};

struct tAborts {
    std::mutex lock;
    std::vector<tEntry> entries;
    bool pending = false;
    std::function<void(bool)> watch;
};

tAborts& Aborts() {
    static tAborts aborts;
    return aborts;
}

constexpr std::size_t mostEntries = 16;

// With the lock: the last word must be that of the last change.
void WatchKey() {
    if (Aborts().watch) Aborts().watch(!Aborts().entries.empty());
}

bool Register(const tEntry& entry) {
    bool stored = false;
    bool pending = false;
    {
        std::scoped_lock hold(Aborts().lock);
        stored = Aborts().entries.size() < mostEntries;
        if (stored) Aborts().entries.push_back(entry);
        WatchKey();
        pending = Aborts().pending;
    }
    if (pending) DoAbort();
    return stored;
}

void Clear(const tEntry& entry) {
    std::scoped_lock hold(Aborts().lock);
    auto& entries = Aborts().entries;
    const auto own = std::find(entries.rbegin(), entries.rend(), entry);
    if (own != entries.rend()) entries.erase(std::next(own).base());
    Aborts().pending = false;
    WatchKey();
}

}  // namespace

bool AtAbort(tAbortHandler handler) {
    return Register({.handler = handler});
}

void ClearAbort(tAbortHandler handler) {
    Clear({.handler = handler});
}

cAbortable::cAbortable(std::atomic<bool>& isAborted) : mIsAborted(isAborted) {
    mIsAborted = false;
    Register({.flag = &mIsAborted});
}

cAbortable::~cAbortable() {
    Clear({.flag = &mIsAborted});
}

// The handlers run without the lock: one of them may wait for a thread that is just about to take its own back.
void DoAbort() {
    // Only once: who was aborted may have ended the abort already when the last handler returns.
    {
        std::scoped_lock hold(Aborts().lock);
        Aborts().pending = true;
    }
    for (;;) {
        tEntry entry;
        {
            std::scoped_lock hold(Aborts().lock);
            if (Aborts().entries.empty()) return;
            entry = Aborts().entries.back();
            Aborts().entries.pop_back();
            if (entry.flag) *entry.flag = true;  // its scope may end as soon as the lock is free
        }
        if (entry.handler) entry.handler();
    }
}

bool IsAbortPending() {
    std::scoped_lock hold(Aborts().lock);
    return Aborts().pending;
}

void SetAbortKeyWatch(std::function<void(bool)> watch) {
    std::scoped_lock hold(Aborts().lock);
    Aborts().watch = std::move(watch);
}

}  // namespace orvista
