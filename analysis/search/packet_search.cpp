/*
 * Compares the rows of one bus's packet list with the wanted tests, marks those that match, and
 * publishes the marked rows as events. SetPacketSearch only stores the request and sets the
 * pending flag; RunPacketSearch, a step of the analysis, does the work later. TogglePacketMark
 * changes a single mark without a search. Both ways end in PublishMarks, which reads the events
 * back from the list.
 */
#include "analysis/search/packet_search.h"

#include <algorithm>
#include <utility>

#include "analysis/core/analysis_pass.h"
#include "analysis/search/search_events.h"
#include "analysis/search/waveform_search.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

tPacketSearch wanted;  // changed with the path halted
// The list that the last completed search went through; empty after a new request.
tListerListPtr searched;

// The marks of the list that is shown are the events; people may set some, too.
void PublishMarks() {
    const tListerListPtr list = ListerResults().List();
    tSearchResult result;
    result.hasMore = list->fullFrom > 0;
    for (const tListerRow& row : list->rows)
        if (row.isMarked)
            result.events.push_back({.time = row.start, .start = row.start, .end = row.end, .segment = row.segment});
    PublishSearchResult(std::move(result));
}

void RunPacketSearch() {
    // All segments are being analysed; the one that is shown comes last.
    if (wanted.bus < 0 || RunState().Is(eRunFlag::segmentsPending)) return;
    const tListerListPtr list = ListerResults().List(wanted.bus);
    // Without a pending request, unchanged rows aren't searched again, which also keeps the marks
    // set by hand. Rows that differ are searched even if nothing is pending.
    if (!IsSearchPending() && searched && HasSameRows(*searched, *list)) return;
    std::vector<int> found;
    for (int number = 1; number <= list->Count(); ++number) {
        // Leaves before marks, searched or the pending flag have changed, so the next run starts
        // again from the first row.
        if (IsSigPathHaltRequested()) return;
        if (Matches(wanted, *list->Row(number))) found.push_back(number);
    }
    ListerResults().SetMarks(found, wanted.bus);
    searched = list;
    PublishMarks();
    RunState().Clear(eRunFlag::searchPending);
}

const cAnalysisStep step({.place = eAnalysisPlace::serialSearch,
                          .run = RunPacketSearch,
                          .flag = eRunFlag::serialSearch});

}  // namespace

void SetPacketSearch(tPacketSearch search) {
    // Has to come before wanted is replaced: its old bus tells whether an earlier search may have
    // left marks.
    if (wanted.bus >= 0) ListerResults().ClearMarks(cListerResults::allBuses);
    searched.reset();
    wanted = std::move(search);
    RunState().Put(eRunFlag::serialSearch, wanted.bus >= 0);
    SearchAgain();
}

void TogglePacketMark() {
    const int row = ListerResults().GetSelectedRow();
    const tListerListPtr list = ListerResults().List();
    if (!list->Row(row)) return;
    ListerResults().SetRowMark(row, !list->Row(row)->isMarked);
    PublishMarks();
}

bool Matches(const tPacketSearch& search, const tListerRow& row) {
    const auto& columns = ListerColumns(row.protocol).columns;
    const auto fits = [&](const tCellTest& test, const char* name) {
        // The string_view compares names by their text, not by address. Cells count from 1: a
        // column found at index 2 is cell 3.
        const auto column = std::ranges::find(columns, std::string_view(name), &tListerColumn::name);
        return test.fits(row.Cell(static_cast<int>(column - columns.begin()) + 1));
    };
    // Without tests every packet matches; a test without columns fits none.
    return std::ranges::all_of(search.tests, [&](const tCellTest& test) {
        return std::ranges::any_of(test.columns, [&](const char* name) { return fits(test, name); });
    });
}

// Takes a copy, as the blanks are erased in it. "1A 2F" becomes "1A2F" and begins with "1AX", but
// not with "1A2F0", which is longer. An empty pattern fits any cell; a blank in the pattern fits
// nothing.
bool BeginsWith(std::string cell, std::string_view pattern) {
    std::erase(cell, ' ');
    const auto fits = [](char digit, char wanted) { return wanted == 'X' || wanted == '$' || wanted == digit; };
    return cell.size() >= pattern.size() &&
           std::ranges::equal(std::string_view(cell).substr(0, pattern.size()), pattern, fits);
}

}  // namespace orvista
