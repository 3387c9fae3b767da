#pragma once

// The list of decoded packets: a row for each frame or word, a column for each field of its protocol. The signal path
// brings whole lists; any thread may read them, choose a row and mark rows. Rows count from 1, columns too: column 0 is
// the row's mark.

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "analysis/decode/list_selection.h"
#include "analysis/decode/lister_columns.h"
#include "controls/enumerations/lister.h"
#include "controls/enumerations/serial_bus.h"
#include "runtime/os_sync.h"

namespace orvista {

const tListerColumns& ListerColumns(eSerialDecodeMode protocol);

struct tListerRow {
    double start = 0;  // seconds from the trigger
    double end = 0;
    int segment = 0;  // from 1; 0: the record has none
    int bus = 0;
    eSerialDecodeMode protocol = eSerialDecodeMode::off;
    bool isMarked = false;
    std::vector<std::string> cells;  // by column

    const std::string& Cell(int column) const;  // empty where there is none
};

// One bus's rows, or those of all of them, in the order of time. It stays as it is while somebody holds it.
struct tListerList {
    std::vector<tListerRow> rows;
    int fullFrom = 0;            // the first row before which some are missing, as there was no room; 0: none are
    bool isCoarse = false;       // the record has too few samples for some of them
    bool ofAllSegments = false;  // of a segmented record; else of the one that is shown

    // Ends where there is no more room; `lacksSome`: it already does.
    void Limit(int most, bool lacksSome);
    int Count() const { return static_cast<int>(rows.size()); }
    const tListerRow* Row(int number) const {
        return number > 0 && number <= Count() ? &rows[static_cast<std::size_t>(number - 1)] : nullptr;
    }
    // Of a row's time, as the list's time format has it; digits 0: all.
    std::string TimeText(int row, eListerTimeFormat format, int digits = 0) const;
    int MarkNumber(int row) const;  // marks count in the order of the rows; 0: it has none
    int CountMarks() const;
};
// Whatever stands in them, and whether they are marked.
bool HasSameRows(const tListerList& a, const tListerList& b);
using tListerListPtr = std::shared_ptr<const tListerList>;

class cListerResults {
public:
    static constexpr int shownBus = -1;  // the one that the lister shows
    static constexpr int allBuses = serialBusSlots;
    static constexpr int visibleRows = tListSelection::visibleRows;

    // The signal path's. A list that has the same rows as before keeps its choice and marks.
    void SetList(int bus, tListerList list);
    void ReportListerResultsComplete();

    void ShowBus(int bus) { mShownBus = bus; }
    int ShownBus() const { return mShownBus; }

    tListerListPtr List(int bus = shownBus) const;
    int GetNumRows(int bus = shownBus) const { return List(bus)->Count(); }
    int GetSelectedRow(int bus = shownBus) const;  // 0: none
    int GetTopRow(int bus = shownBus) const;       // the first one that is shown
    int GetMarkedCount(int bus = shownBus) const { return List(bus)->CountMarks(); }

    // Once after a list with other rows.
    bool TakeNew() { return mIsNew.exchange(false); }

    void SetSelectedRow(int row, int bus = shownBus);
    void MoveSelection(int rows, int bus = shownBus);
    // Also brings it to the middle. Lists that fit into the view stay as they are.
    void SelectRowNearTime(double time, int segment, int bus = shownBus);
    void SetRowMark(int row, bool on, int bus = shownBus);
    void SetMarks(std::span<const int> rows, int bus = shownBus);  // these and no others
    void ClearMarks(int bus = shownBus) { SetMarks({}, bus); }
    void ClearResults(int bus = allBuses);

    // The list as files and programs get it: the columns' names, then a line for each row.
    std::string Text(int bus = shownBus) const;

private:
    struct tShown : tListSelection {
        tListerListPtr list = std::make_shared<const tListerList>();
    };
    std::size_t Place(int bus) const;
    void Merge();
    void Mark(std::span<const int> rows, int bus);
    void Put(int bus, tListerList list);

    mutable Os::cLock mLock{"ListerResultsLock"};
    std::array<tShown, allBuses + 1> mLists;
    std::atomic<bool> mIsNew = false;
    std::atomic<int> mShownBus = 0;
};
cListerResults& ListerResults();

// A pass has ended with new lists: filled at start by those who show them, runs on the panel's thread.
extern std::function<void()> listerResultsChanged;

}  // namespace orvista
