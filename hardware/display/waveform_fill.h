#pragma once

// After an acquisition: describes the new records in the waveform buffers. The samples of screen buffers have been read
// into their arrays before.

#include "hardware/acquisition/acquisition_factors.h"
#include "hardware/display/waveform_buffers.h"

namespace orvista {

// All buffers of the sources that were acquired. Sources that were not keep their buffers.
void FillScreenBuffers(tAcqFactorSet& factors, cSourceSet changed);
void FillMeasBuffers(tAcqFactorSet& factors, cSourceSet changed);

// One buffer. `record` is the acquisition in memory, `window` the reduced record of the buffer's window.
void FillWaveBuffer(tWaveBuffer& buffer, const cDvrAcqFactors& record, const cDvrAcqFactors& window);

// Every acquired source that is shown has what the analysis needs.
bool AreScreenBuffersValid(cSourceSet acquired);
bool AreMeasBuffersComplete(cSourceSet acquired);

// A record in acquisition memory that can be read, and its length.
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
};
tIndexRange GetWindowIndexRange(const tWaveTime& time, tTimeLimits limits);
void ClipWaveToWindow(tWaveBuffer& buffer, tTimeLimits limits);  // narrows the record itself
void PrepareWindowedCopy(tWaveBuffer& work, const tWaveBuffer& source, tTimeLimits limits);  // a view of its samples

}  // namespace orvista
