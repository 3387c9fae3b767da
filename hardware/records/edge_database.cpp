/*
 * Stores the edges of a record in a ring, looks them up by index or time, and counts edges and
 * pulses apart from that. Accept sorts out what nobody looks for and Keep stores the rest,
 * overwriting the oldest when the ring is full. GetEntry turns an index in order of time into a
 * place in the ring, and all searches go through it. Nothing here sorts, so edges must arrive in
 * ascending time.
 */
#include "hardware/records/edge_database.h"

#include <array>
#include <cmath>

namespace orvista {

double tMeasEdge::Time() const {
    if (middle != kNoTime) return middle;
    return lower != kNoTime ? lower : upper;
}

// The filter, the choice and the capacity stay, but the centre has to be set again. Without one
// every edge counts as lying after it, so a full database takes no more and holds the first edges
// of the record.
void tMeasDb::Reset() {
    mEdges.clear();
    mHead = mCount = mAfterCentre = 0;
    mCentre = kNoTime;
    mBefore = {};
    mWrapped = false;
}

bool tMeasDb::Accept(const tMeasEdge& edge) {
    // An edge of the wrong kind is no reason for the finder to stop. It doesn't become the
    // `before` of the next one either.
    if (mFilter != eEdgeFilter::all && edge.IsPartial() != (mFilter == eEdgeFilter::partial)) return true;
    if (!mChoice) return Keep(edge);
    // The first edge after a Reset() comes with an invalid `before`, which the choice must be able
    // to handle. The earlier edge is kept first, to preserve the order of time.
    const tMeasEdge before = std::exchange(mBefore, edge);
    const int wanted = mChoice(before, edge);
    return (wanted < 2 || Keep(before)) && (wanted < 1 || Keep(edge));
}

bool tMeasDb::Keep(const tMeasEdge& edge) {
    if (mCount < mCapacity) {
        mEdges.push_back(edge);
        ++mCount;
    } else {
        mWrapped = true;
        // With a capacity of 1000, the end is reached when 500 edges lie at or after the centre.
        // Until then the oldest edge lies before it, so overwriting that one needs no correction
        // of mAfterCentre.
        if (mCapacity == 0 || mAfterCentre >= mCapacity / 2) return false;
        mEdges[mHead] = edge;
        mHead = (mHead + 1) % mCapacity;
    }
    if (edge.Time() >= mCentre) ++mAfterCentre;
    return true;
}

const tMeasEdge& tMeasDb::GetEntry(int index) const {
    static const tMeasEdge none;
    if (index < 0 || index >= Count()) return none;
    // Works in both states: while the ring fills, mHead is 0; later mCount equals the capacity.
    // With 1000 edges and mHead at 3, index 998 is place 1.
    return mEdges[(mHead + static_cast<std::size_t>(index)) % mCount];
}

int tMeasDb::NextValid(int from, bool partialToo) const {
    for (int i = from < 0 ? 0 : from; i < Count(); ++i)
        if (partialToo || !GetEntry(i).IsPartial()) return i;
    return -1;
}

int tMeasDb::PrevValid(int from, bool partialToo) const {
    for (int i = from < Count() ? from : Count() - 1; i >= 0; --i)
        if (partialToo || !GetEntry(i).IsPartial()) return i;
    return -1;
}

// Edges lie in ascending time, so the first one that is not before the time is found by halving.
int tMeasDb::FindNearest(double time, bool partialToo) const {
    // In the end `low` is the number of edges before the time. Partial edges take part in the
    // halving; only the two searches after it skip them.
    int low = 0;
    for (int high = Count(); low < high;) {
        const int middle = (low + high) / 2;
        if (GetEntry(middle).Time() < time)
            low = middle + 1;
        else
            high = middle;
    }
    const int after = NextValid(low, partialToo);
    const int before = low > 0 ? PrevValid(low - 1, partialToo) : -1;
    if (after < 0 || before < 0) return after < 0 ? before : after;
    return GetEntry(after).Time() - time <= time - GetEntry(before).Time() ? after : before;
}

void tMeasDbStats::Update(const tEdgeIndex& edge) {
    if (!edge.IsComplete()) return;
    tEdges& same = edge.rising ? rising : falling;
    const tEdges& other = edge.rising ? falling : rising;
    tPulses& pulses = edge.rising ? negative : positive;
    if (same.count++ == 0) same.first = edge;
    same.last = edge;
    if (other.count == 0) return;
    // A pulse ends with this edge and starts at the latest one of the other direction. Rising at
    // sample 100 and falling at 140 make a positive pulse of width 40.
    pulses.last = {other.last, edge};
    if (pulses.count++ == 0) pulses.first = pulses.last;
    // A negative start means that there is no shortest pulse yet.
    if (shortest.start.middle < 0 || pulses.last.Width() < shortest.Width()) shortest = pulses.last;
}

namespace {

// The sources that keep edges: four channels, functions 1 and 2, references. Computed waveforms keep few.
struct tAnswerEdges {
    tMeasDb main;
    tMeasDb zoom;
    std::array<tMeasDbStats, 2> stats{};
};

// The order has to match the offsets in EdgesOf: channels from 0, functions from 4, references
// from 6.
std::array<tAnswerEdges, 10>& AnswerEdges() {
    static std::array<tAnswerEdges, 10> edges{{
        {tMeasDb{"Ch1MainAnsEdgeDb", 1000}, tMeasDb{"Ch1DlydAnsEdgeDb", 1000}},
        {tMeasDb{"Ch2MainAnsEdgeDb", 1000}, tMeasDb{"Ch2DlydAnsEdgeDb", 1000}},
        {tMeasDb{"Ch3MainAnsEdgeDb", 1000}, tMeasDb{"Ch3DlydAnsEdgeDb", 1000}},
        {tMeasDb{"Ch4MainAnsEdgeDb", 1000}, tMeasDb{"Ch4DlydAnsEdgeDb", 1000}},
        {tMeasDb{"F1MainAnsEdgeDb", 10}, tMeasDb{"F1DlydAnsEdgeDb", 10}},
        {tMeasDb{"F2MainAnsEdgeDb", 10}, tMeasDb{"F2DlydAnsEdgeDb", 10}},
        {tMeasDb{"WfmMem1MainAnsEdgeDb", 10}, tMeasDb{"WfmMem1DlydAnsEdgeDb", 10}},
        {tMeasDb{"WfmMem2MainAnsEdgeDb", 10}, tMeasDb{"WfmMem2DlydAnsEdgeDb", 10}},
        {tMeasDb{"WfmMem3MainAnsEdgeDb", 10}, tMeasDb{"WfmMem3DlydAnsEdgeDb", 10}},
        {tMeasDb{"WfmMem4MainAnsEdgeDb", 10}, tMeasDb{"WfmMem4DlydAnsEdgeDb", 10}},
    }};
    return edges;
}

tAnswerEdges* EdgesOf(eChanId source) {
    const int index = IndexInKind(source);
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return &AnswerEdges()[index];
        case eSourceKind::function:
            return index < 2 ? &AnswerEdges()[4 + index] : nullptr;
        case eSourceKind::reference:
            return &AnswerEdges()[6 + index];
        default:
            return nullptr;
    }
}

}  // namespace

tMeasDb* AnswerEdgeDb(eChanId source, eWindow window) {
    tAnswerEdges* edges = EdgesOf(source);
    if (!edges) return nullptr;
    return window == eWindow::main ? &edges->main : &edges->zoom;
}

tMeasDbStats* AnswerEdgeStats(eChanId source, eWindow window) {
    tAnswerEdges* edges = EdgesOf(source);
    return edges ? &edges->stats[Index(window)] : nullptr;
}

tMeasDb* FullRecordEdgeDb(eChanId channel) {
    static std::array<tMeasDb, 4> edges{tMeasDb{"Ch1FullRtEdgeDb", 5000}, tMeasDb{"Ch2FullRtEdgeDb", 5000},
                                        tMeasDb{"Ch3FullRtEdgeDb", 5000}, tMeasDb{"Ch4FullRtEdgeDb", 5000}};
    return KindOf(channel) == eSourceKind::analog ? &edges[IndexInKind(channel)] : nullptr;
}

}  // namespace orvista
