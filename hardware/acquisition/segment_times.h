#pragma once

// Segmented memory: how many segments there are, in which order and when they came. The ASIC tags each trigger with the
// clock ticks since the one before, in 32 bits; how often these have come round in between follows from the times at
// which segments were seen to be complete.

#include <array>
#include <atomic>
#include <cstdint>
#include <ctime>
#include <mutex>
#include <string>
#include <vector>

namespace orvista {

class tSegTimeTags {
public:
    static constexpr int kMostSegments = 2000;

    void ExpectAcquisition() { mFilled = 0; }  // a run starts

    // For the signal path, in this order.
    void BeginAcquisition();  // before the arming
    int CountSegments();      // at each look: all that have come until now, also those that had to make room
    void EndAcquisition();    // no more of them come; at least one did
    void GiveUp();            // ... none did
    void Show(int place);     // the hardware's last record is this one from now on

    // Places count in the order of the segments' times, from 0; in the earlier build as they lie in the memory. Any
    // thread may ask.
    int Count() const { return mShown; }            // that can be shown
    int CurrentSegment() const { return mFilled; }  // while the memory fills: how many of it are in use
    double SegmentTime(int place) const;            // seconds since the first one
    std::tm FirstSegmentClock() const;              // the date and time at which that was complete

    std::string StatusText() const;  // the first tags, and how the times between the segments spread

    void Forget();  // something else was acquired, or the memory is lost

private:
    struct tSegment {
        std::int64_t completed = 0;  // microseconds of the board's clock
        std::int64_t clock = 0;      // the instrument's, in seconds
        std::uint32_t scopeFine = 0, scopeCross = 0, scopeReadAddress = 0;
        std::uint32_t logicFine = 0, logicCross = 0, logicReadAddress = 0;
        std::uint32_t coarseTag = 0;
    };

    void SetupSegmentMemory() const;
    std::int64_t BoardClock();
    void MarkSegments(int first, int end);
    int ReadTags();
    void BuildOrder(int last, int count);
    void ComputeTimes();
    void SortByNumber();

    std::array<tSegment, kMostSegments> mSegments;  // by their own number
    int mSegmentCount = 0;                          // that the memory has room for
    int mAcquired = 0;
    bool mIsCircular = false;  // the oldest make room for more
    std::int64_t mClock = 0, mStarted = 0, mFirstCame = 0, mStopped = 0;
    std::uint32_t mCounter = 0;

    mutable std::mutex mLock;  // the results
    std::vector<int> mOrder;   // the numbers, by place
    std::vector<double> mTimes;
    std::int64_t mFirstClock = 0;
    std::atomic<int> mShown = 0, mFilled = 0;
};

tSegTimeTags& SegTimeTags();

}  // namespace orvista
