/*
 * Formats a table of harmonics as text and keeps the latest table, with the selected row, for its
 * readers. Text is put together from Title and Cell, which read nothing but the table itself and
 * take no lock. The store guards the pointer and the selection with one lock; a reader keeps the
 * constant table it was given while SetTable puts another in its place.
 */
#include "analysis/power/harmonics_table.h"

#include <mutex>

#include "runtime/number_text.h"

namespace orvista {

const char* NameOf(eHarmonicStatus status) {
    // In the order of eHarmonicStatus, whose value is the index: noLimit is 4 and reads "Non
    // Spec". A new status needs its name at the same place.
    constexpr const char* names[] = {"Pass", "Fail", "Marginal", "Error", "Non Spec", "Untested", "Clipped"};
    return names[static_cast<std::size_t>(status)];
}

const char* tHarmonicsTable::Title(int column) {
    constexpr const char* titles[] = {"Harmonics", "Value(RMS)", "Limits(RMS)", "Margin(%)", "Status"};
    return titles[column - 1];
}

std::string tHarmonicsTable::Cell(int column, int row) const {
    // Row 1 is rows[0]. Row 0 or 41 makes at() throw.
    const tHarmonic& harmonic = rows.at(static_cast<std::size_t>(row - 1));
    switch (column) {
        case 1:
            return std::to_string(row);
        case 2:
            return FormatNumber(harmonic.value, 1e-6, 6, readoutNumber);
        case 3:
            return FormatNumber(harmonic.limit, 1e-6, 6, readoutNumber);
        case 4:
            return FormatNumber(harmonic.margin, 0.01, 5, readoutNumber);
        default:
            return NameOf(harmonic.status);
    }
}

std::string tHarmonicsTable::Text() const {
    std::string text;
    // Row 0 stands for the titles, so the text has 41 lines, the last one ended by a line break
    // too.
    for (int row = 0; row <= harmonics; ++row)
        for (int column = 1; column <= columns; ++column)
            text += (row == 0 ? Title(column) : Cell(column, row)) + (column < columns ? "," : "\n");
    return text;
}

cListerPwrResults& ListerPwrResults() {
    static cListerPwrResults results;
    return results;
}

void cListerPwrResults::SetTable(const tHarmonicsTable& table) {
    // Copied before the lock is taken, so that readers don't wait for it.
    auto next = std::make_shared<const tHarmonicsTable>(table);
    const std::scoped_lock lock(mLock);
    mTable = std::move(next);
}

std::shared_ptr<const tHarmonicsTable> cListerPwrResults::Table() const {
    const std::scoped_lock lock(mLock);
    return mTable;
}

tListSelection cListerPwrResults::Selection() const {
    const std::scoped_lock lock(mLock);
    return mSelection;
}
void cListerPwrResults::SetSelectedRow(int row) {
    const std::scoped_lock lock(mLock);
    mSelection.Select(row, tHarmonicsTable::harmonics);
}
void cListerPwrResults::MoveSelection(int rows) {
    const std::scoped_lock lock(mLock);
    mSelection.Move(rows, tHarmonicsTable::harmonics);
}

}  // namespace orvista
