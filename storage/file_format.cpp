/*
 * Keeps a table with one row for each save format and answers questions about it with sets of ids
 * or types. Static cFileFormat objects beside the writers fill in their rows while the program
 * starts, and the queries filter the rows by kind, by what can be saved or recalled, and by the
 * settings of the moment. A query made before that has ended may miss rows.
 */
#include "storage/file_format.h"

#include <algorithm>
#include <array>

namespace orvista {
namespace {

using tRows = std::array<tFileFormat, static_cast<std::size_t>(HighestValue<eSaveFormatId>()) + 1>;

// A local static, since cFileFormat objects of other source files may need the table before this
// file's own statics exist.
tRows& Rows() {
    static tRows rows = [] {
        tRows empty;
        for (std::size_t i = 0; i < empty.size(); ++i) empty[i].id = eSaveFormatId(i);
        return empty;
    }();
    return rows;
}

template <class Predicate>
cSet<eSaveFormatId> FormatsWith(Predicate holds) {
    cSet<eSaveFormatId> formats;
    for (const tFileFormat& row : Rows())
        if (holds(row)) formats.Add(row.id);
    return formats;
}

template <class Predicate>
cSet<eRecallType> RecalledWith(Predicate holds) {
    cSet<eRecallType> types;
    for (const tFileFormat& row : Rows())
        if (row.recalledAs && row.recall && holds(row)) types.Add(*row.recalledAs);
    return types;
}

}  // namespace

cFileFormat::cFileFormat(const tFileFormat& row) {
    Rows()[static_cast<std::size_t>(row.id)] = row;
}

const tFileFormat& FormatOf(eSaveFormatId id) {
    return Rows()[static_cast<std::size_t>(id)];
}

const tFileFormat& FormatOf(eRecallType type) {
    // Stands in for a type that has no row; its id is merely the first value and means nothing.
    static const tFileFormat none;
    const auto row = std::ranges::find(Rows(), std::optional(type), &tFileFormat::recalledAs);
    return row == Rows().end() ? none : *row;
}

cSet<eSaveFormatId> FormatsOfKind(eFileKind kind) {
    // A row that nobody registered has the kind whole by default; its empty extension keeps it
    // out.
    return FormatsWith([kind](const tFileFormat& row) { return row.kind == kind && !row.extension.empty(); });
}

cSet<eSaveFormatId> SavedFormats() {
    return FormatsWith([](const tFileFormat& row) { return row.IsSaved() && row.onPanel; });
}

cSet<eSaveFormatId> AvailableFormats() {
    return SavedFormats() & FormatsWith([](const tFileFormat& row) { return !row.isAvailable || row.isAvailable(); });
}

cSet<eRecallType> RecalledTypes() {
    return RecalledWith([](const tFileFormat&) { return true; });
}

cSet<eRecallType> AvailableRecallTypes() {
    return RecalledWith([](const tFileFormat& row) { return !row.isRecallable || row.isRecallable(); });
}

}  // namespace orvista
