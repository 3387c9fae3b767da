#include "analysis/edges/edge_finder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "analysis/edges/levels.h"
#include "analysis/edges/sample_blocks.h"
#include "analysis/edges/thresholds.h"
#include "hardware/records/edge_levels.h"
#include "hardware/records/swings.h"
#include "runtime/lap_timer.h"

namespace orvista {
namespace {

class cEdgeFinder {
public:
    cEdgeFinder(const tWaveBuffer& buffer, tMeasDb* edges, tMeasDbStats* statistics)
        : mTime(buffer.time),
          mLevels(GetEdgeLevelCodes(buffer)),
          mInverted(buffer.scale.scale < 0),
          mWantsRunts(edges && edges->Filter() != eEdgeFilter::complete),
          mEdges(edges),
          mStatistics(statistics) {}

    // False: nobody takes more edges.
    bool Scan(std::span<const std::uint8_t> codes, int first) { return ScanCodes(codes, first); }
    bool Scan(std::span<const std::uint16_t> codes, int first) { return ScanCodes(codes, first); }
    // The signal went from the last point to the nearer extreme first, then to the other one.
    bool Scan(std::span<const tWavePoint> points, int first) {
        for (std::size_t i = 0; i < points.size(); ++i) {
            // The last one of them tells where the signal comes from.
            if (const std::size_t resting = CountResting(points.subspan(i)); resting > 1) i += resting - 1;
            const tWavePoint& point = points[i];
            const int at = first + static_cast<int>(i);
            if (point.minimum == 0 || point.maximum == 0) continue;
            if (mLast == 0) mLast = point.first;
            const bool up = std::abs(point.minimum - mLast) <= std::abs(point.maximum - mLast);
            Take(up ? point.minimum : point.maximum, at);
            Take(up ? point.maximum : point.minimum, at);
            mLast = up ? point.maximum : point.minimum;
        }
        return mStatistics || mEdges;
    }

private:
    enum class eSide { unknown, low, high };
    enum class eRunt { none, low, rising, high, falling };

    static int LowOf(const tWavePoint& point) { return point.minimum; }
    static int HighOf(const tWavePoint& point) { return point.maximum; }
    static int LowOf(int code) { return code; }
    static int HighOf(int code) { return code; }

    // Most samples lie where the signal rests, beyond the threshold that ended its last edge: so many of the next ones,
    // in whole blocks. They end an edge that has begun.
    template <class T>
    std::size_t CountResting(std::span<const T> samples) {
        constexpr std::size_t together = 32;
        if (mWantsRunts || mSide == eSide::unknown) return 0;
        if (mBusy > 0) return --mBusy, 0;
        const auto rests = [&](const T* block) {
            int others = 0;
            if (mSide == eSide::low)
                for (std::size_t i = 0; i < together; ++i) others |= HighOf(block[i]) >= mLevels.low;
            else
                for (std::size_t i = 0; i < together; ++i) others |= LowOf(block[i]) < mLevels.high;
            return others == 0;
        };
        std::size_t count = 0;
        while (count + together <= samples.size() && rests(&samples[count])) count += together;
        if (count > 0) mFirstAt = mMiddleAt = -1;
        mBusy = 8;  // on a slow edge, looking again with each sample would cost more than it saves
        return count;
    }

    template <class T>
    bool ScanCodes(std::span<const T> codes, int first) {
        for (std::size_t i = 0; i < codes.size(); ++i) {
            i += CountResting(codes.subspan(i));
            if (i < codes.size() && codes[i] != 0) Take(codes[i], first + static_cast<int>(i));
        }
        return mStatistics || mEdges;
    }
    void Take(int code, int at) {
        if (mSide == eSide::low)
            Rise(code, at);
        else if (mSide == eSide::high)
            Fall(code, at);
        else if (code < mLevels.low)
            mSide = eSide::low;
        else if (code >= mLevels.high)
            mSide = eSide::high;
        if (mWantsRunts) FollowRunt(code, at);
    }
    // An edge counts when it passes all thresholds. The outer ones are passed once, the middle one for the last time.
    void Rise(int code, int at) {
        if (code < mLevels.low) {
            mFirstAt = mMiddleAt = -1;
            return;
        }
        if (mFirstAt < 0) mFirstAt = at;
        if (code < mLevels.middle)
            mMiddleAt = -1;
        else if (mMiddleAt < 0)
            mMiddleAt = at;
        if (code >= mLevels.high) Complete({at, mMiddleAt, mFirstAt, true});
    }
    void Fall(int code, int at) {
        if (code >= mLevels.high) {
            mFirstAt = mMiddleAt = -1;
            return;
        }
        if (mFirstAt < 0) mFirstAt = at;
        if (code >= mLevels.middle)
            mMiddleAt = -1;
        else if (mMiddleAt < 0)
            mMiddleAt = at;
        if (code < mLevels.low) Complete({mFirstAt, mMiddleAt, at, false});
    }
    void Complete(const tEdgeIndex& edge) {
        mSide = edge.rising ? eSide::high : eSide::low;
        mFirstAt = mMiddleAt = -1;
        StoreEdge(edge);
    }
    void FollowRunt(int code, int at) {
        switch (mRunt) {
            case eRunt::none:
                if (code <= mLevels.lowBelow) mRunt = eRunt::low;
                if (code > mLevels.highAbove) mRunt = eRunt::high;
                break;
            case eRunt::low:
                if (code >= mLevels.high)
                    mRunt = eRunt::none;
                else if (code > mLevels.lowAbove)
                    mRunt = eRunt::rising, mRuntAt = at;
                break;
            case eRunt::rising:
                if (code >= mLevels.high) {
                    mRunt = eRunt::none;
                } else if (code <= mLevels.lowBelow) {
                    mRunt = eRunt::low;
                    StoreEdge({-1, -1, mRuntAt, true});
                    StoreEdge({-1, -1, at, false});
                }
                break;
            case eRunt::high:
                if (code <= mLevels.low)
                    mRunt = eRunt::none;
                else if (code <= mLevels.highBelow)
                    mRunt = eRunt::falling, mRuntAt = at;
                break;
            case eRunt::falling:
                if (code <= mLevels.low) {
                    mRunt = eRunt::none;
                } else if (code > mLevels.highAbove) {
                    mRunt = eRunt::high;
                    StoreEdge({mRuntAt, -1, -1, false});
                    StoreEdge({at, -1, -1, true});
                }
                break;
        }
    }
    void StoreEdge(tEdgeIndex edge) {
        if (mInverted) {
            std::swap(edge.upper, edge.lower);
            edge.rising = !edge.rising;
        }
        if (mStatistics) mStatistics->Update(edge);
        const auto time = [this](int index) { return index < 0 ? kNoTime : mTime.TimeAt(index); };
        if (mEdges && !mEdges->Accept({time(edge.upper), time(edge.middle), time(edge.lower), edge.rising}))
            mEdges = nullptr;
    }

    const tWaveTime mTime;
    const tEdgeLevelCodes mLevels;
    const bool mInverted;
    const bool mWantsRunts;
    tMeasDb* mEdges;
    tMeasDbStats* mStatistics;

    eSide mSide = eSide::unknown;
    int mFirstAt = -1;  // of an edge in progress
    int mMiddleAt = -1;
    int mLast = 0;
    int mBusy = 0;  // samples until it pays to look for resting ones again
    eRunt mRunt = eRunt::none;
    int mRuntAt = 0;
};

void FindEdges(const tWaveBuffer& buffer, tMeasDb* edges, tMeasDbStats* statistics, double time) {
    static cLapTimer laps("EdgeFindAns()");
    const cLapTimer::cScopedLap lap(laps);
    if (edges) edges->Reset(), edges->SetCentre(time);
    if (statistics) statistics->Reset();
    cEdgeFinder finder(buffer, edges, statistics);
    if (ForEachAnalogBlock(buffer, [&](auto samples, int first) { return finder.Scan(samples, first); })) return;
    if (edges) edges->Reset();  // rather none than some
    if (statistics) statistics->Reset();
}

tSourceEdge ToSamples(const tMeasEdge& edge, const tWaveTime& time) {
    const auto sample = [&](double seconds) { return static_cast<int>(std::lround(time.IndexAt(seconds))); };
    const tSourceEdge rising{sample(edge.lower), sample(edge.middle), sample(edge.upper)};
    return edge.rising ? rising : tSourceEdge{rising.last, rising.middle, rising.first};
}

void TakeEdges(tMeasSource& source, const tMeasDb& edges, int first, int selected) {
    source.edgeCount = 0;
    source.firstRising = edges.GetEntry(first).rising;
    for (int at = first; at >= 0 && source.edgeCount < 3; at = edges.NextValid(at + 1)) {
        if (at == selected) source.selectedEdge = source.edgeCount;
        source.edges[static_cast<std::size_t>(source.edgeCount++)] = ToSamples(edges.GetEntry(at), source.buffer->time);
    }
}

// The edge nearest to the time with the one before it and the one after it. At an end of the record, the nearest three.
void LoadEdgesFromDb(tMeasSource& source, const tMeasDb& edges, double time) {
    source.edgeCount = 0;
    const int nearest = edges.FindNearest(time);
    if (nearest < 0) return;
    int first = nearest;
    const auto stepBack = [&] {
        if (const int before = edges.PrevValid(first - 1); before >= 0) first = before;
    };
    stepBack();
    if (edges.NextValid(nearest + 1) < 0) stepBack();
    TakeEdges(source, edges, first, nearest);
}

// A full database has lost the edges at one of its ends, or both.
bool MayLackEdgesAround(const tMeasDb& edges, double time) {
    const int nearest = edges.FindNearest(time);
    return edges.IsWrapped() && (edges.PrevValid(nearest - 1) < 0 || edges.NextValid(nearest + 1) < 0);
}

// Where a point holds one value, some of the pulses that are hardly wider have no point near their peak. Then the
// others tell nothing of the signal. If these are wide, a part of the record shows whether there is more between them.
template <class T>
bool LacksPulses(std::span<const T> codes, int base, int top, const tMeasDbStats& edges, bool areWide) {
    constexpr std::size_t fewest = 3, many = 10, enough = 1000, cut = 2;  // at the ends of the record
    if (areWide) codes = codes.first(std::min(codes.size(), enough));
    cSwings middle(base, top);
    std::size_t last = 0, swings = 0;
    for (std::size_t i = 0; i < codes.size(); ++i) {
        if (codes[i] == 0 || !middle.Take(codes[i])) continue;
        if (!areWide && last > 0 && i < last + fewest) return true;
        last = i;
        ++swings;
    }
    const auto found = static_cast<std::size_t>(edges.rising.count + edges.falling.count);
    return many * swings > codes.size() && (areWide || found + cut < swings);
}

// Any one of a point's samples sees as many pulses as their width is part of a point. When that is hardly a sample, the
// others have missed pulses, too.
bool LacksPulses(const tWaveBuffer& buffer) {
    constexpr int enough = 40;
    const tSwings swings = CountSwings(buffer.Points(), &tWavePoint::any);
    return swings.all > enough && swings.told * buffer.time.interval < 1.5 * buffer.info.sampling * swings.all;
}

bool MayMissEdges(const tWaveBuffer& buffer) {
    if (buffer.clipping & sourceFaster) return true;
    constexpr int wide = 12;
    const tMeasDbStats* edges = buffer.edgeStats;
    if (!buffer.data || !edges) return false;
    const bool hasPulses = edges->shortest.start.middle >= 0;
    const bool areWide = hasPulses && edges->shortest.Width() >= wide;
    if (buffer.format == eSampleFormat::points) return hasPulses && edges->shortest.Width() <= 1 && LacksPulses(buffer);
    const int base = buffer.levels.mRawBase, top = buffer.levels.mRawTop;
    return buffer.format == eSampleFormat::codes8
               ? LacksPulses<std::uint8_t>(buffer.Codes8(), base / 256, top / 256, *edges, areWide)
               : LacksPulses<std::uint16_t>(buffer.Codes16(), base, top, *edges, areWide);
}

}  // namespace

void BuildEdgeDb(tWaveBuffer& buffer, double time) {
    if (EnsureLevels(buffer)) FindEdges(buffer, buffer.edges, buffer.edgeStats, time);
}

void FindSourceEdges(tMeasSource& source) {
    tWaveBuffer& buffer = *source.buffer;
    source.edgeCount = 0;
    source.missesEdges = false;
    if (!buffer.HasSamples() || !buffer.edges || !EnsureLevels(buffer)) return;
    if (IsTooLowForEdges(source)) return;
    const double time = buffer.time.TimeAt(source.Reference());
    if (!buffer.edges->HasCentre()) BuildEdgeDb(buffer, time);
    if (MayLackEdgesAround(*buffer.edges, time)) {
        tMeasDb around("tmp meas db", 10);
        FindEdges(buffer, &around, nullptr, time);
        LoadEdgesFromDb(source, around, time);
    } else {
        LoadEdgesFromDb(source, *buffer.edges, time);
    }
    // What is measured of the fastest ones is a limit.
    source.missesEdges = MayMissEdges(buffer);
    const bool areFast = source.edgeCount == 3 && source.edges[2].middle - source.edges[0].middle < kFewestSamples;
    if (source.missesEdges && !areFast) source.edgeCount = 0;
}

bool LoadEdges(tMeasSource& source, int first) {
    TakeEdges(source, *source.buffer->edges, first, first);
    return source.edgeCount == 3;
}

tSampleRange GetEdgeSpan(const tMeasSource& source) {
    const tSampleRange all{0, source.buffer->time.count};
    const tMeasDbStats* statistics = source.buffer->edgeStats;
    if (!statistics || statistics->rising.count + statistics->falling.count < 3) return all;
    const tMeasDbStats::tEdges& edges = statistics->rising.count > statistics->falling.count ||
                                                (statistics->rising.count == statistics->falling.count &&
                                                 statistics->rising.first.middle < statistics->falling.first.middle)
                                            ? statistics->rising
                                            : statistics->falling;
    return {edges.first.middle, edges.last.middle, edges.count - 1};
}

}  // namespace orvista
