/*
 * Holds a list for each bus and a merged one of all buses, each with its selected and top row,
 * behind one lock. Lists are never changed once they are stored: new rows or marks make a new list
 * that replaces the old one, so readers go on with theirs without the lock. The signal path calls
 * SetList for its buses and then reports the pass complete, which wakes the panel's thread. Marks
 * go both ways between the buses' lists and the merged one. Place, Put, Merge and Mark take no
 * lock themselves; their callers hold it.
 */
#include "analysis/decode/lister_store.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <mutex>

#include "analysis/decode/packet_reader.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/serial/decode_setup.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_text.h"
#include "runtime/text_utilities.h"

namespace orvista {
namespace {

// The mark comes first, as it does in the rows. Columns meant only for files are named too, hidden
// ones not.
void AppendNames(const tListerColumns& columns, std::string& text) {
    text += "Marked";
    for (const tListerColumn& column : columns.columns)
        if (column.kind != eListerColumn::hidden) text += std::string(",") + column.name;
    text += "\n";
}

// A row's start counts from the trigger of its own segment, so the segment's time is added.
// Segments count from 1, their times from 0.
double TimeOf(const tListerRow& row) {
    return row.start + (row.segment > 0 ? SegTimeTags().SegmentTime(row.segment - 1) : 0);
}

// The segment goes first, as starts of different segments don't compare: 5 ms in segment 1 is
// before 1 ms in segment 2.
bool IsBefore(const tListerRow& a, const tListerRow& b) {
    return std::pair(a.segment, a.start) < std::pair(b.segment, b.start);
}

}  // namespace

std::function<void()> listerResultsChanged = [] {};

// The times must match exactly. Cell texts don't count, so another number base alone keeps the
// choice and the marks.
bool HasSameRows(const tListerList& a, const tListerList& b) {
    return std::ranges::equal(a.rows, b.rows, [](const tListerRow& one, const tListerRow& other) {
        return one.start == other.start && one.end == other.end && one.segment == other.segment && one.bus == other.bus;
    });
}

const tListerColumns& ListerColumns(eSerialDecodeMode protocol) {
    // Static, as the caller gets a reference; the same holds for the empty text in Cell below.
    static constexpr tListerColumns none;
    const tProtocolReader* found = cProtocolReaders::Find(protocol);
    return found ? found->list : none;
}

const std::string& tListerRow::Cell(int column) const {
    static const std::string none;
    return column > 0 && column < static_cast<int>(cells.size()) ? cells[static_cast<std::size_t>(column)] : none;
}

// With room for 1000, a list of 1200 keeps 1000 rows and has fullFrom 1001. One of 800 that
// already lacks some keeps them all and has 801.
void tListerList::Limit(int most, bool lacksSome) {
    if (Count() <= most && !lacksSome) return;
    rows.resize(static_cast<std::size_t>(std::min(Count(), most)));
    fullFrom = Count() + 1;
}

// The row must exist. Row 1 has none before it and shows its own time in either format.
// Differences hold across segments too, as TimeOf includes the segment's time.
std::string tListerList::TimeText(int row, eListerTimeFormat format, int digits) const {
    constexpr double resolution = 1e-11;
    double value = TimeOf(*Row(row));
    if (format == eListerTimeFormat::previousPacket && row > 1) value -= TimeOf(*Row(row - 1));
    return FormatNumber(value, resolution, digits, readoutText, eBaseUnits::second);
}

int tListerList::MarkNumber(int row) const {
    if (!Row(row) || !Row(row)->isMarked) return 0;
    // The range ends with the row itself: with marks on rows 2, 5 and 9, row 5 has number 2.
    return static_cast<int>(std::count_if(rows.begin(), rows.begin() + row, [](auto& one) { return one.isMarked; }));
}

int tListerList::CountMarks() const {
    return static_cast<int>(std::ranges::count(rows, true, &tListerRow::isMarked));
}

cListerResults& ListerResults() {
    static cListerResults results;
    return results;
}

// Turns a bus into an index of mLists, where the merged list comes last. The clamp keeps the index
// valid for any number.
std::size_t cListerResults::Place(int bus) const {
    const int place = bus == shownBus ? mShownBus.load() : bus;
    return static_cast<std::size_t>(std::clamp<int>(place, 0, allBuses));
}

// Other rows put the choice on row 1, or on 0 when the list is empty; the same rows keep choice
// and view. The comparison must come before the old list is replaced.
void cListerResults::Put(int bus, tListerList list) {
    tShown& shown = mLists[Place(bus)];
    const bool isSame = HasSameRows(*shown.list, list);
    shown.list = std::make_shared<const tListerList>(std::move(list));
    if (!isSame) shown.top = 0;
    shown.Select(isSame ? shown.selected : 1, shown.list->Count());
}

void cListerResults::SetList(int bus, tListerList list) {
    const std::scoped_lock lock(mLock);
    const tListerList& before = *mLists[Place(bus)].list;
    if (!HasSameRows(before, list)) {
        mIsNew = true;
    } else {
        // The same rows stand at the same places, so marks carry over by index.
        for (std::size_t i = 0; i < list.rows.size(); ++i) list.rows[i].isMarked = before.rows[i].isMarked;
    }
    Put(bus, std::move(list));
    Merge();
}

// Builds the merged list anew from the buses' lists, marks included. It must follow each change of
// one of them.
void cListerResults::Merge() {
    tListerList all;
    for (int bus = 0; bus < allBuses; ++bus) {
        const tListerList& one = *mLists[Place(bus)].list;
        const auto middle = static_cast<std::ptrdiff_t>(all.rows.size());
        all.rows.insert(all.rows.end(), one.rows.begin(), one.rows.end());
        // Both parts are already sorted. At equal times the lower bus stays in front.
        std::inplace_merge(all.rows.begin(), all.rows.begin() + middle, all.rows.end(), IsBefore);
        all.isCoarse |= one.isCoarse;
    }
    for (int bus = 0; bus < allBuses; ++bus) {
        const tListerList& one = *mLists[Place(bus)].list;
        if (one.fullFrom == 0) continue;
        // A bus that ran out of room lacks rows from its last one on. If that one is row 40 of the
        // merged list, rows are missing from 41; the earliest such place of all buses counts.
        const auto end = std::ranges::upper_bound(all.rows, one.rows.back(), IsBefore);
        const int next = static_cast<int>(end - all.rows.begin()) + 1;
        all.fullFrom = all.fullFrom == 0 ? next : std::min(all.fullFrom, next);
    }
    Put(allBuses, std::move(all));
}

void cListerResults::ReportListerResultsComplete() {
    static std::atomic<bool> isTold = false;  // the panel's thread will look at the list anyway
    // A call is already waiting and will find these lists too.
    if (isTold.exchange(true)) return;
    hooks::postCall(
        [] {
            // Cleared before the call, so that a pass which ends during it posts another one.
            isTold = false;
            listerResultsChanged();
        },
        {.resolve = true});
}

// The caller shares the list, which stays valid after the lock is gone and after newer lists have
// come.
tListerListPtr cListerResults::List(int bus) const {
    const std::scoped_lock lock(mLock);
    return mLists[Place(bus)].list;
}
int cListerResults::GetSelectedRow(int bus) const {
    const std::scoped_lock lock(mLock);
    return mLists[Place(bus)].selected;
}
int cListerResults::GetTopRow(int bus) const {
    const std::scoped_lock lock(mLock);
    return mLists[Place(bus)].top;
}

// Rows outside the list go to its nearest end; 0 chooses none.
void cListerResults::SetSelectedRow(int row, int bus) {
    const std::scoped_lock lock(mLock);
    tShown& shown = mLists[Place(bus)];
    shown.Select(row, shown.list->Count());
}

// Stops at the first and last row. With none chosen, a step down leads to row 1.
void cListerResults::MoveSelection(int rows, int bus) {
    const std::scoped_lock lock(mLock);
    tShown& shown = mLists[Place(bus)];
    shown.Move(rows, shown.list->Count());
}

// The time counts from the trigger of the given segment; without rows of that segment nothing
// changes.
void cListerResults::SelectRowNearTime(double time, int segment, int bus) {
    const std::scoped_lock lock(mLock);
    tShown& shown = mLists[Place(bus)];
    const std::vector<tListerRow>& rows = shown.list->rows;
    if (shown.list->Count() <= visibleRows) return;
    // The first one that isn't over then, or the one before when that is nearer.
    const auto first = std::ranges::lower_bound(rows, segment, {}, &tListerRow::segment);
    const auto last = std::ranges::upper_bound(rows, segment, {}, &tListerRow::segment);
    if (first == last) return;
    auto found = std::find_if(first, last, [&](const tListerRow& row) { return time <= row.end; });
    // All rows of the segment are over by then, so the last one is nearest.
    if (found == last) --found;
    // With rows from 1 to 2 ms and from 5 to 6 ms, a time of 3 ms goes back to the first, as 1 ms
    // is less than 2 ms. At equal distance the later one stays.
    if (found != first && time < found->start && time - std::prev(found)->end < found->start - time) --found;
    shown.Centre(static_cast<int>(found - rows.begin()) + 1, shown.list->Count());
}

// Collects the rows marked so far with this one changed, as Mark replaces all marks. A row outside
// the list changes nothing.
void cListerResults::SetRowMark(int row, bool on, int bus) {
    const std::scoped_lock lock(mLock);
    const tListerList& list = *mLists[Place(bus)].list;
    std::vector<int> rows;
    for (int i = 1; i <= list.Count(); ++i)
        if (i == row ? on : list.Row(i)->isMarked) rows.push_back(i);
    Mark(rows, bus);
}

void cListerResults::SetMarks(std::span<const int> rows, int bus) {
    const std::scoped_lock lock(mLock);
    Mark(rows, bus);
}

// Works on a copy, since others may hold the stored list. Row numbers outside the list are
// skipped.
void cListerResults::Mark(std::span<const int> rows, int bus) {
    tListerList changed = *mLists[Place(bus)].list;
    for (tListerRow& row : changed.rows) row.isMarked = false;
    for (const int row : rows)
        if (changed.Row(row)) changed.rows[static_cast<std::size_t>(row - 1)].isMarked = true;
    // Marks set in one bus's list reach the merged one through Merge.
    if (Place(bus) != Place(allBuses)) {
        Put(bus, std::move(changed));
        return Merge();
    }
    for (int one = 0; one < allBuses; ++one) {
        // The copy keeps the bus's other properties, such as fullFrom; its rows come back from the
        // merged list with their new marks. Each row's bus tells where it belongs, and the order
        // stays.
        tListerList own = *mLists[Place(one)].list;
        own.rows.clear();
        std::ranges::copy_if(changed.rows, std::back_inserter(own.rows), [one](auto& row) { return row.bus == one; });
        Put(one, std::move(own));
    }
    Put(allBuses, std::move(changed));
}

// Empties one bus or all of them; the merge then takes their rows out of the common list.
void cListerResults::ClearResults(int bus) {
    const std::scoped_lock lock(mLock);
    for (int one = 0; one < allBuses; ++one)
        if (Place(bus) == Place(allBuses) || Place(one) == Place(bus)) Put(one, {});
    Merge();
}

// Takes the list once, so all rows come from the same pass even if a new one arrives meanwhile.
std::string cListerResults::Text(int bus) const {
    const tListerListPtr list = List(bus);
    const eListerTimeFormat format = DecodeSetup().listerTimeFormat;
    std::string text;
    // Rows of several protocols have columns of their own.
    std::vector<eSerialDecodeMode> protocols;
    for (int one = 0; one < allBuses; ++one) {
        const eSerialDecodeMode protocol = DecodeSetup().buses[static_cast<std::size_t>(one)].protocol;
        const bool isListed = Place(bus) == Place(allBuses) || Place(one) == Place(bus);
        // Buses that share a protocol share one line of names.
        if (!isListed || !DecodeSetup().DecodeOn(one) || std::ranges::count(protocols, protocol)) continue;
        protocols.push_back(protocol);
        AppendNames(ListerColumns(protocol), text);
    }
    for (int number = 1; number <= list->Count(); ++number) {
        const tListerRow& row = *list->Row(number);
        const tListerColumns& columns = ListerColumns(row.protocol);
        // The mark has no comma of its own; each column brings the one before it.
        if (row.isMarked) text += "X";
        for (int column = 1; column <= columns.Count(); ++column) {
            if (columns.Column(column).kind == eListerColumn::hidden) continue;
            // The time is made here, as its cell is never filled.
            text += "," + (column == listerTime ? list->TimeText(number, format) : QuoteField(row.Cell(column)));
        }
        text += "\n";
    }
    return text;
}

}  // namespace orvista
