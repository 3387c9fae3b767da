#pragma once

// What a search found in the record on the screen. The signal path makes the list and exchanges it as a whole, so any
// thread may read it at any time.

#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace orvista {

// In seconds from the trigger, as the horizontal delay counts.
struct tSearchEvent {
    double time = 0;
    double start = 0;
    double end = 0;
    int number = -1;  // its place in the list, from 0; -1: there is no such event
    int segment = 0;  // of a packet in a segmented record, from 1
    bool operator==(const tSearchEvent&) const = default;
};

struct tSearchResult {
    std::vector<tSearchEvent> events;  // in the order of time
    bool hasMore = false;              // too many for the list: these are the ones around the trigger
    bool isReduced = false;            // there was no whole record, only the points of the screen
    bool operator==(const tSearchResult&) const = default;
};

std::shared_ptr<const tSearchResult> SearchResult();
int CountSearchEvents();
tSearchEvent GetSearchEvent(int index);

// Those in a window of time, and one more on each side.
struct tEventRange {
    int first = 0;
    int last = 0;
    bool operator==(const tEventRange&) const = default;
};
tEventRange FindSearchEventWindow(std::span<const tSearchEvent> events, double centre, double width);

// The signal path's. A list that differs from the last one is told to the panel's thread.
void PublishSearchResult(tSearchResult result);
extern std::function<void()> searchEventsChanged;  // filled at start by those who show them

}  // namespace orvista
