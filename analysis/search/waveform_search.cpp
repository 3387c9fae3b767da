#include "analysis/search/waveform_search.h"

#include <optional>
#include <utility>

#include "analysis/core/analysis_pass.h"
#include "analysis/edges/edge_finder.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/setup/acquisition_setup.h"

namespace orvista {
namespace {

tWaveSearch wanted;  // changed with the path halted

bool MatchesTime(const tWaveSearch& search, double seconds) {
    switch (search.qualifier) {
        case eTimeQual::none:
            return true;
        case eTimeQual::lessThan:
            return seconds < search.lessThan;
        case eTimeQual::greaterThan:
            return seconds > search.greaterThan;
        case eTimeQual::inRange:
            return search.rangeMin < seconds && seconds < search.rangeMax;
    }
    return false;
}

bool MatchesSlope(const tWaveSearch& search, bool rising) {
    return search.slope == eSlope::either || rising == (search.slope == eSlope::positive);
}

// One that turned back at the same threshold, and the same way, as it had come.
bool IsRunt(const tMeasEdge& first, const tMeasEdge& second) {
    const bool isPositive = first.rising;
    const double tMeasEdge::*const passed = isPositive ? &tMeasEdge::lower : &tMeasEdge::upper;
    return first.rising != second.rising && first.IsPartial() && second.IsPartial() && first.*passed != kNoTime &&
           second.*passed != kNoTime;
}

// What an edge is to a search, with the next one where two make an event. Nothing when it looks for others.
std::optional<tSearchEvent> EventOf(const tWaveSearch& search, const tMeasEdge& edge, const tMeasEdge& next) {
    if (!edge.IsValid() || !MatchesSlope(search, edge.rising)) return {};
    const tSearchEvent one = edge.rising ? tSearchEvent{edge.middle, edge.lower, edge.upper}
                                         : tSearchEvent{edge.middle, edge.upper, edge.lower};
    switch (search.kind) {
        case eSearchMode::edge:
            return one;
        case eSearchMode::edgeTransition:
            if (!MatchesTime(search, one.end - one.start)) return {};
            return one;
        case eSearchMode::pulseWidth:
            if (!next.IsValid() || next.rising == edge.rising) return {};
            if (!MatchesTime(search, next.middle - edge.middle)) return {};
            return tSearchEvent{edge.middle, edge.middle, next.middle};
        case eSearchMode::runt:
            if (!IsRunt(edge, next) || !MatchesTime(search, next.Time() - edge.Time())) return {};
            return tSearchEvent{edge.Time(), edge.Time(), next.Time()};
        case eSearchMode::off:
        case eSearchMode::serial1:
        case eSearchMode::serial2:
        case eSearchMode::serial3:
        case eSearchMode::serial4:
            break;
    }
    return {};
}

// For the database, which sees each edge before the next one.
int CountWanted(const tMeasEdge& before, const tMeasEdge& edge) {
    const bool isPair = wanted.kind == eSearchMode::pulseWidth || wanted.kind == eSearchMode::runt;
    if (isPair) return EventOf(wanted, before, edge) ? 2 : 0;
    return EventOf(wanted, edge, {}) ? 1 : 0;
}

// Memory holds a single acquisition of those that were averaged, and nothing whole of one that rolls.
bool HasWholeRecord(const tWaveBuffer& whole) {
    return whole.HasSamples() && whole.info.mode != eAcqMode::averaging && LastAcqSetup().TimeMode() != eTimeMode::roll;
}

void ForgetEvents() {
    PublishSearchResult({});
    SearchAgain();
}

void RunWaveSearch() {
    // All segments are being analysed; the one that is shown comes last.
    if (!IsSearchPending() || RunState().Is(eRunFlag::segmentsPending)) return;
    const tWaveBuffer* whole = GetSigWaveBuffer(wanted.source, eWaveType::memoryWhole);
    const tWaveBuffer* screen = GetSigWaveBuffer(wanted.source, eWaveType::screenMain);
    tMeasDb* edges = FullRecordEdgeDb(wanted.source);
    if (!whole || !screen || !edges) return RunState().Clear(eRunFlag::searchPending);

    tSearchResult result;
    result.isReduced = !HasWholeRecord(*whole);
    // The measurements keep what they know of the buffer.
    tWaveBuffer record = result.isReduced ? *screen : *whole;
    record.edges = edges;
    record.edgeStats = nullptr;
    edges->SetFilter(wanted.kind == eSearchMode::runt ? eEdgeFilter::partial : eEdgeFilter::complete, CountWanted);
    edges->Reset();
    if (record.HasSamples()) BuildEdgeDb(record, 0);
    edges->SetFilter(eEdgeFilter::complete);
    if (IsSigPathHaltRequested()) return;
    result.hasMore = edges->IsWrapped();
    result.events = FindEvents(wanted, *edges);
    PublishSearchResult(std::move(result));
    RunState().Clear(eRunFlag::searchPending);  // last: who sees that nothing is pending reads the events
}

const cAnalysisStep step({.place = eAnalysisPlace::waveformSearch,
                          .run = RunWaveSearch,
                          .flag = eRunFlag::waveformSearch,
                          .clear = ForgetEvents});

}  // namespace

void SetWaveSearch(const tWaveSearch& search) {
    wanted = search;
    RunState().Put(eRunFlag::waveformSearch, search.kind != eSearchMode::off && search.source != eChanId::none);
    ForgetEvents();
}

void SearchAgain() {
    RunState().Set(eRunFlag::searchPending);
}

bool IsSearchPending() {
    const bool searches = RunState().Is(eRunFlag::waveformSearch) || RunState().Is(eRunFlag::serialSearch);
    return searches && RunState().Is(eRunFlag::searchPending);
}

std::vector<tSearchEvent> FindEvents(const tWaveSearch& search, const tMeasDb& edges) {
    std::vector<tSearchEvent> events;
    for (int i = 0; i < edges.Count(); ++i)
        if (const auto event = EventOf(search, edges.GetEntry(i), edges.GetEntry(i + 1))) events.push_back(*event);
    return events;
}

}  // namespace orvista
