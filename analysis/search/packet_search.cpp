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

std::string Digits(std::string cell) {
    std::erase(cell, ' ');
    return cell;
}

bool FitsAt(std::string_view digits, std::string_view pattern) {
    const auto fits = [](char digit, char wanted) { return wanted == 'X' || wanted == '$' || wanted == digit; };
    return digits.size() >= pattern.size() && std::ranges::equal(digits.substr(0, pattern.size()), pattern, fits);
}

void RunPacketSearch() {
    // All segments are being analysed; the one that is shown comes last.
    if (wanted.bus < 0 || RunState().Is(eRunFlag::segmentsPending)) return;
    const tListerListPtr list = ListerResults().List(wanted.bus);
    tSearchResult result{.events = {}, .hasMore = list->isFull};
    std::vector<int> found;
    for (int number = 1; number <= list->Count(); ++number) {
        if (IsSigPathHalted()) return;
        const tListerRow& row = *list->Row(number);
        if (!Matches(wanted, row)) continue;
        found.push_back(number);
        result.events.push_back({.time = row.start, .start = row.start, .end = row.end, .segment = row.segment});
    }
    ListerResults().SetMarks(found, wanted.bus);
    RunState().Clear(eRunFlag::searchPending);
    PublishSearchResult(std::move(result));
}

const cAnalysisStep step({.place = eAnalysisPlace::serialSearch,
                          .run = RunPacketSearch,
                          .flag = eRunFlag::serialSearch});

}  // namespace

void SetPacketSearch(tPacketSearch search) {
    if (wanted.bus >= 0) ListerResults().ClearMarks(wanted.bus);
    wanted = std::move(search);
    RunState().Put(eRunFlag::serialSearch, wanted.bus >= 0);
    SearchAgain();
}

bool Matches(const tPacketSearch& search, const tListerRow& row) {
    const auto& columns = ListerColumns(row.protocol).columns;
    const auto fits = [&](const tCellTest& test, const char* name) {
        const auto column = std::ranges::find(columns, std::string_view(name), &tListerColumn::name);
        return test.fits(row.Cell(static_cast<int>(column - columns.begin()) + 1));
    };
    return std::ranges::all_of(search.tests, [&](const tCellTest& test) {
        return std::ranges::any_of(test.columns, [&](const char* name) { return fits(test, name); });
    });
}

bool BeginsWith(const std::string& cell, std::string_view pattern) {
    return FitsAt(Digits(cell), pattern);
}

bool HoldsWords(const std::string& cell, std::string_view pattern, int lengthOfEach) {
    const std::string digits = Digits(cell);
    for (std::size_t at = 0; at < digits.size(); at += static_cast<std::size_t>(lengthOfEach))
        if (FitsAt(std::string_view(digits).substr(at), pattern)) return true;
    return false;
}

}  // namespace orvista
