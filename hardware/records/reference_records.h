#pragma once

// Reference waveforms: copies of signals that stay while acquisitions come and go. A memory holds the whole record as
// it was; the reference's two waveform buffers show the parts of it that lie in the main and in the zoom window.

#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

struct tReferenceRecord {
    tUnit xUnit = eBaseUnits::second;
    tUnit yUnit = eBaseUnits::volt;
    tWaveAcqInfo info;
    tWaveTime time;    // of the original: the reference's skew is no part of it
    tWaveScale scale;  // of 16-bit codes
    std::vector<std::uint16_t> codes;
    bool isOfClipped = false;  // a function's, whose source left the converter's range
    bool isFaster = false;     // than its points

    bool HasSamples() const { return !codes.empty(); }
};

// All with the signal path halted.
tReferenceRecord CopyRecord(eChanId source);  // what the main window shows of it; of a reference all, as it lies now
const tReferenceRecord& ReferenceRecord(eChanId reference);
void SetReferenceRecord(eChanId reference, tReferenceRecord record);  // without samples: there is no reference any more

// After a change of the record, the time base, the zoom or the skew, which moves it to later times.
void PlaceReference(eChanId reference, double skew);
// For the picture: all of it, where it is now. Valid until the record changes.
tWaveBuffer WholeReference(eChanId reference);

int CompareWaveBuffers(eChanId channel, eChanId reference);  // points that differ

}  // namespace orvista
