#pragma once

// The average of several acquisitions is computed by the software. It takes the place of the acquired record: at once
// in the running plots, and after a stop wherever the last record is plotted or measured anew.

#include "hardware/records/column_mapping.h"

namespace orvista {

// After each acquisition that was added up: the points in the arrays of the screen buffers.
void StoreComputedRecord(int averages);
int ComputedAverages();  // of the last one; 1 when there is none
// Before an acquisition that doesn't go on with it.
void ForgetComputedRecord();

// What the last plots of an index show in place of the acquired samples; null while there is none.
const cDvrAcqFactors* ComputedRecord(ePlotIndex index);

double ComputedLateness(const cDvrAcqFactors& record, eChanId channel);  // of its points, as PointLateness tells it

// Its points, two a word.
void ReadComputedRecord(eChanId channel, const cDvrAcqFactors& record, std::span<std::uint32_t> points);

// Tells the plotters where the record of a plot begins that ComputedRecord gave; false for all other records, which lie
// in acquisition memory.
bool ProgramComputedStart(const tPlotXMap& map, const cDvrAcqFactors& record);

}  // namespace orvista
