/*
 * Keeps the latest search result, hands it to readers and tells the panel when it changes.
 * PublishSearchResult numbers the events, drops a result equal to the last one, and otherwise
 * exchanges the pointer under the lock and posts a call. Results that arrive before this call has
 * run replace the list without posting another.
 */
#include "analysis/search/search_events.h"

#include <algorithm>
#include <atomic>

#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"

namespace orvista {
namespace {

struct tPublished {
    Os::cLock lock{"SearchEventsLock"};
    std::shared_ptr<const tSearchResult> result = std::make_shared<tSearchResult>();
    std::atomic<bool> isTold = false;  // the panel's thread will look at the list anyway
};

tPublished& Published() {
    static tPublished published;
    return published;
}

}  // namespace

std::function<void()> searchEventsChanged = [] {};

std::shared_ptr<const tSearchResult> SearchResult() {
    const std::scoped_lock lock(Published().lock);
    return Published().result;
}

int CountSearchEvents() {
    return static_cast<int>(SearchResult()->events.size());
}

tSearchEvent GetSearchEvent(int index) {
    // One pointer for both the check and the access, as another list may be published in between.
    const auto result = SearchResult();
    if (index < 0 || index >= static_cast<int>(result->events.size())) return {};
    return result->events[static_cast<std::size_t>(index)];
}

tEventRange FindSearchEventWindow(std::span<const tSearchEvent> events, double centre, double width) {
    const int count = static_cast<int>(events.size());
    // Also for an empty list the range is 0 to 0, so callers have to check the count themselves.
    if (count < 2) return {};
    constexpr double half = 10.0 / 19;  // a little more, so that an event at its edge is inside
    const auto firstFrom = [&](double time) {
        return static_cast<int>(std::ranges::lower_bound(events, time, {}, &tSearchEvent::time) - events.begin());
    };
    // The events must be sorted by time. With centre 0 and width 19 the window is -10 to 10; for
    // events at -30, -5, 5 and 40, first is 1 and next is 3, which gives the range 0 to 3.
    const int first = firstFrom(centre - half * width), next = firstFrom(centre + half * width);
    if (first == count) return {count - 1, count - 1};
    return {std::max(first - 1, 0), std::min(next, count - 1)};
}

void PublishSearchResult(tSearchResult result) {
    // Numbered before the comparison, which includes the numbers: fresh events with -1 would
    // differ from the same ones already published.
    for (std::size_t i = 0; i < result.events.size(); ++i) result.events[i].number = static_cast<int>(i);
    tPublished& published = Published();
    {
        const std::scoped_lock lock(published.lock);
        if (*published.result == result) return;
        published.result = std::make_shared<tSearchResult>(std::move(result));
    }
    if (published.isTold.exchange(true)) return;
    hooks::postCall(
        [] {
            // Reset before the callback, so that a result published while it runs posts a new
            // call.
            Published().isTold = false;
            searchEventsChanged();
        },
        {.resolve = true});
}

}  // namespace orvista
