#pragma once

// The edges of a record, in ascending time, as the edge finders store them and the measurements look them up; and the
// counts that go with them.

#include <cstdint>
#include <functional>
#include <limits>
#include <string_view>
#include <utility>
#include <vector>

#include "controls/signal_sources.h"
#include "hardware/setup/change_records.h"

namespace orvista {

inline constexpr double kNoTime = std::numeric_limits<double>::lowest();

// When the signal passed each threshold, in seconds.
struct tMeasEdge {
    double upper = kNoTime;
    double middle = kNoTime;
    double lower = kNoTime;
    bool rising = false;

    bool IsValid() const { return upper != kNoTime || lower != kNoTime; }
    bool IsPartial() const { return (upper == kNoTime) != (lower == kNoTime); }  // a runt: it turned back half way
    double Time() const;  // at the middle threshold, or else at one that was passed
};

// The same in samples; -1 where a threshold was not passed.
struct tEdgeIndex {
    std::int32_t upper = -1;
    std::int32_t middle = -1;
    std::int32_t lower = -1;
    bool rising = false;

    bool IsComplete() const { return upper >= 0 && lower >= 0; }
};

enum class eEdgeFilter : std::uint8_t { all, complete, partial };
// How many of the last two edges somebody looks for: both, the last one, or none.
using tEdgeChoice = std::function<int(const tMeasEdge& before, const tMeasEdge& edge)>;

class tMeasDb {
public:
    explicit tMeasDb(std::string_view name, std::size_t capacity = 2000) : mName(name), mCapacity(capacity) {}

    std::string_view Name() const { return mName; }
    void Reset();
    // Keeps complete edges at first. A search for runts takes the partial ones; each search only those that it looks
    // for, so that thousands of others don't displace them.
    void SetFilter(eEdgeFilter filter, tEdgeChoice choice = {}) {
        mFilter = filter;
        mChoice = std::move(choice);
    }
    eEdgeFilter Filter() const { return mFilter; }
    // A full database forgets its oldest edges until half of it lies at or after this time. So it ends up with the
    // edges around the time, however long the record.
    void SetCentre(double time) { mCentre = time; }
    bool HasCentre() const { return mCentre != kNoTime; }  // a finder has been here since the last Reset()

    bool Accept(const tMeasEdge& edge);  // false: it takes no more, the finder may stop
    bool IsEmpty() const { return mCount == 0; }
    int Count() const { return static_cast<int>(mCount); }
    bool IsWrapped() const { return mWrapped; }              // older edges were forgotten
    const tMeasEdge& GetEntry(int index) const;              // an invalid edge outside 0 to Count() - 1
    int NextValid(int from, bool partialToo = false) const;  // the next one at or after an index; -1 none
    int PrevValid(int from, bool partialToo = false) const;
    int FindNearest(double time, bool partialToo = false) const;  // of two equally near ones the later

private:
    bool Keep(const tMeasEdge& edge);

    std::string_view mName;
    std::size_t mCapacity;
    std::vector<tMeasEdge> mEdges;  // a ring once it is full
    std::size_t mHead = 0;
    std::size_t mCount = 0;
    std::size_t mAfterCentre = 0;
    double mCentre = kNoTime;
    eEdgeFilter mFilter = eEdgeFilter::complete;
    tEdgeChoice mChoice;
    tMeasEdge mBefore;
    bool mWrapped = false;
};

// How many edges and pulses a record has, with the first and the last of each. It sees all of them.
struct tMeasDbStats {
    struct tEdges {
        int count = 0;
        tEdgeIndex first;
        tEdgeIndex last;
    };
    struct tPulse {
        tEdgeIndex start;
        tEdgeIndex end;
        int Width() const { return end.middle - start.middle; }  // in samples
    };
    struct tPulses {
        int count = 0;
        tPulse first;
        tPulse last;
    };

    tEdges rising;
    tEdges falling;
    tPulses positive;  // a rising edge, then a falling one
    tPulses negative;
    tPulse shortest;  // of both

    void Reset() { *this = {}; }
    void Update(const tEdgeIndex& edge);  // ignores partial edges
};

// What the edges of a source's screen record go to; null for sources that keep none.
tMeasDb* AnswerEdgeDb(eChanId source, eWindow window);
tMeasDbStats* AnswerEdgeStats(eChanId source, eWindow window);
// The edges of an analog channel's whole record in acquisition memory.
tMeasDb* FullRecordEdgeDb(eChanId channel);

}  // namespace orvista
