#include "runtime/abort_service.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace orvista {
namespace {

struct tAborts {
    std::mutex lock;
    std::vector<tAbortHandler> handlers;
    bool pending = false;
    std::function<void(bool)> watch;
};

tAborts& Aborts() {
    static tAborts aborts;
    return aborts;
}

constexpr std::size_t kMostHandlers = 16;

// With the lock: the last word must be that of the last change.
void WatchKey() {
    if (Aborts().watch) Aborts().watch(!Aborts().handlers.empty());
}

}  // namespace

bool atAbort(tAbortHandler handler) {
    bool stored = false;
    bool pending = false;
    {
        std::scoped_lock hold(Aborts().lock);
        stored = Aborts().handlers.size() < kMostHandlers;
        if (stored) Aborts().handlers.push_back(handler);
        WatchKey();
        pending = Aborts().pending;
    }
    if (pending) doAbort();
    return stored;
}

// The handlers run without the lock: one of them may wait for a thread that is just about to take its own back.
void doAbort() {
    // Only once: who was aborted may have ended the abort already when the last handler returns.
    {
        std::scoped_lock hold(Aborts().lock);
        Aborts().pending = true;
    }
    for (;;) {
        tAbortHandler handler = nullptr;
        {
            std::scoped_lock hold(Aborts().lock);
            if (Aborts().handlers.empty()) return;
            handler = Aborts().handlers.back();
            Aborts().handlers.pop_back();
        }
        if (handler) handler();
    }
}

void clearAbort(tAbortHandler handler) {
    std::scoped_lock hold(Aborts().lock);
    auto& handlers = Aborts().handlers;
    const auto own = std::find(handlers.rbegin(), handlers.rend(), handler);
    if (own != handlers.rend()) handlers.erase(std::next(own).base());
    Aborts().pending = false;
    WatchKey();
}

bool isAbortPending() {
    std::scoped_lock hold(Aborts().lock);
    return Aborts().pending;
}

void setAbortKeyWatch(std::function<void(bool)> watch) {
    std::scoped_lock hold(Aborts().lock);
    Aborts().watch = std::move(watch);
}

}  // namespace orvista
