#pragma once

// After an acquisition: describes the new records in the waveform buffers. Before that, the points of each window have
// been read into the buffers' arrays, the first point that the record covers at the start.

#include "hardware/records/waveform_buffers.h"
#include "hardware/setup/acquisition_factors.h"

namespace orvista {

enum class eFill : std::uint8_t {
    acquired,  // a new record, in the windows as they were when it was acquired
    redrawn    // the last record, in the windows as they are now
};

// The record that buffers are filled from, and the reduced one of a window.
struct tFillFactors {
    const cDvrAcqFactors& record;
    const cDvrAcqFactors& window;
};
tFillFactors FactorsOf(eFill fill, eAcqKind kind, eWindow window);

// All buffers of a kind of record. A source that the record lacks has no valid buffer afterwards.
void FillScreenBuffers(eFill fill);
void FillMeasBuffers(eFill fill);

// One buffer. `record` is the acquisition in memory, `window` the reduced record of the buffer's window.
void FillWaveBuffer(tWaveBuffer& buffer, const cDvrAcqFactors& record, const cDvrAcqFactors& window);
// Samples first to last of a row that starts at `start` (seconds) become a record. Its reference is the sample at the
// trigger, or the one nearest to it.
tWaveTime MakeTime(double start, double interval, std::int64_t first, std::int64_t last, std::int64_t screenSamples);
// Which of a window's points the record covers, and when they are.
tWaveTime CoveredPoints(const cDvrAcqFactors& record, const cDvrAcqFactors& window);
// Which of the record's samples lie in the window.
tWaveTime SamplesInWindow(const cDvrAcqFactors& record, tTicks left, tTicks right);

// Whether acquisition memory holds a record that the window shows, and how many of its samples.
bool HasMeasRecord(eChanId source, eWindow window);
int GetMeasRecordLength(eChanId source, eWindow window);

// Time windows. The limits are seconds from the trigger.
struct tTimeLimits {
    double from = 0;
    double to = 0;
};
struct tIndexRange {
    int first = 0;
    int last = 0;
    bool operator==(const tIndexRange&) const = default;
};
tIndexRange GetWindowIndexRange(const tWaveTime& time, tTimeLimits limits);
void NarrowWave(tWaveBuffer& buffer, int first, int last);       // to these samples, until its next fill
void ClipWaveToWindow(tWaveBuffer& buffer, tTimeLimits limits);  // narrows the record itself, until its next fill
void PrepareWindowedCopy(tWaveBuffer& work, const tWaveBuffer& source, tTimeLimits limits);  // a view of its samples

}  // namespace orvista
