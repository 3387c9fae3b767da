/*
 * Gathers the MEASUREMENT rows in a table indexed by the type's number and takes measurements
 * through it. PrepareAndMeasure looks up the row, refuses what can't be measured, prepares one
 * source after the other and then calls the row's routine; the first status other than ok ends it.
 * The sets of types are read from the same table, so they follow the rows.
 */
#include "analysis/core/measurement_dispatch.h"

#include <array>
#include <utility>

#include "analysis/edges/clamps.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/measurement_samples.h"
#include "controls/value_set.h"
#include "hardware/records/signal_path.h"

namespace orvista {

// What doesn't come from a record.
MEASUREMENT(counter, nullptr, "y1", digital);
MEASUREMENT(snapshotAll, nullptr, "", digital);
MEASUREMENT(callback, nullptr, "x1 y1 x2 y2");

namespace {

using tFindRow = const tMeasRow& (*)();

// The table holds functions, not rows: the template's declaration is enough to name them, while a
// row may be defined beside its routine elsewhere.
template <std::size_t... type>
constexpr auto RowsOf(std::index_sequence<type...>) {
    return std::array<tFindRow, sizeof...(type)>{MeasRow<eMeasType(type)>...};
}
constexpr auto rows = RowsOf(std::make_index_sequence<HighestValue<eMeasType>() + 1>());

eMeasStatus Prepare(tMeasSource& source, eMeasType type) {
    const tMeasRow& row = *FindMeasRow(type);
    const bool needsLevels = row.Has(meas_traits::levels), needsSamples = row.Has(meas_traits::samples);
    if (source.IsDigital()) return eMeasStatus::ok;
    tWaveBuffer& buffer = *source.buffer;
    // Clipping changes the samples, so it comes before levels and codes are made from them.
    if (ClipClampedSamples(buffer)) MeasSourceOf(source.source, source.window);  // forgets what was made of it
    const auto failed = [](eMeasStatus otherwise) {
        // A halt can make the preparation fail as well, which says nothing of the signal.
        return IsSigPathHaltRequested() ? eMeasStatus::aborted : otherwise;
    };
    if (needsLevels && !EnsureLevels(buffer)) return failed(eMeasStatus::noSignal);
    if (needsSamples && source.codes.empty() && !LoadMeasSamples(source)) return failed(eMeasStatus::noSignal);
    // This type goes on to its routine even when there is nothing but holes.
    if (type == eMeasType::completeness) return eMeasStatus::ok;
    // A clamped source may be all holes: the other one has its samples.
    const bool allHoles = (needsLevels && buffer.levels.mHistCount == 0) ||
                          (needsSamples && source.holes == static_cast<int>(source.codes.size()));
    return allHoles && !HasClamp(source.source) ? eMeasStatus::incomplete : eMeasStatus::ok;
}

}  // namespace

const tMeasRow* FindMeasRow(eMeasType type) {
    // A negative number would become a huge index here, so one comparison guards both ends of the
    // table.
    const auto index = static_cast<std::size_t>(type);
    return index < rows.size() ? &rows[index]() : nullptr;
}

// With several bits in `trait`, one of them is enough for a type to be in the set.
cSet<eMeasType> MeasTypesWith(unsigned trait) {
    cSet<eMeasType> types;
    for (const eMeasType type : cSet<eMeasType>::All())
        if (FindMeasRow(type)->Has(trait)) types.Add(type);
    return types;
}

cSet<eMeasType> MeasurableTypes() {
    cSet<eMeasType> types;
    for (const eMeasType type : cSet<eMeasType>::All())
        if (FindMeasRow(type)->routine) types.Add(type);
    return types;
}

eMeasStatus PrepareAndMeasure(tMeasContext& context) {
    const eMeasType type = context.definition.type;
    const tMeasRow* row = FindMeasRow(type);
    if (!row || !row->routine || (context.source1.IsDigital() && !row->Has(meas_traits::digital)))
        return eMeasStatus::error;
    if (row->unit) context.result.unit = *row->unit;  // also where it fails
    if (row->Has(meas_traits::twoSources) && !context.source2) return eMeasStatus::noSignal;
    // A second source is prepared when it is given, even if the row doesn't ask for two.
    for (tMeasSource* source : {&context.source1, context.source2})
        if (source)
            if (const eMeasStatus status = Prepare(*source, type); status != eMeasStatus::ok) return status;
    return row->routine(context);
}

}  // namespace orvista
