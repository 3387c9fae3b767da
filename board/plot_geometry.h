#pragma once

// Which samples a plot or a measurement copy takes, and how many to a column, as the registers of its reducer say.

#include "board/acquisition.h"
#include "board/bucket_reducer.h"

namespace board {

// The four plots of a record, in the order of their registers.
enum PlotIndex { mainCurrent, mainLast, delayedCurrent, delayedLast };

// Two reducers stand in a row: points out of samples, columns out of points. The measurement copy has a twin of the
// first one.
enum class Reducer { points, columns, measurement };

struct PlotGeometry {
    std::int64_t first = 0;  // sample
    Buckets buckets;
    bool means = false;  // of the samples, not their extremes
    // Points that the software computed, in 16-bit codes; they take the place of the record's samples.
    std::shared_ptr<const std::vector<std::uint16_t>> computed;
};

// For the reducers that take samples.
PlotGeometry ReadGeometry(const Board& board, const FinishedRecord& record, int channel, Reducer reducer, int plot);
PlotGeometry ReadLogicGeometry(const Board& board, const FinishedRecord& record, Reducer reducer, int plot);

// What a reducer of samples makes, one result for each bucket.
void Reduce(const FinishedRecord& record, int channel, const PlotGeometry& geometry, std::span<Column> columns);
void Reduce(const FinishedRecord& record, int channel, const PlotGeometry& geometry, std::span<std::uint16_t> means);
// The points of a plot, in `own` if they have no place yet. Good until the record is reduced again.
std::span<const Column> Points(const FinishedRecord& record, int channel, const PlotGeometry& geometry,
                               std::vector<Column>& own);

// For the one that takes points.
constexpr int digitalPath = 4;  // the unit of its place
Buckets ReadColumns(const Board& board, Place path, int plot);

}  // namespace board
