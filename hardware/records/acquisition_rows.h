#pragma once

// Which rows of acquisition memory the ASICs write, and where a record stands in them. Analog channels have one side of
// the memory control, digital channels and serial buses the other.

#include <cstdint>

#include "hardware/setup/acquisition_factors.h"
#include "registers/registers.h"

namespace orvista {

class cAcqMemControl {
public:
    explicit cAcqMemControl(bool analog) : mAnalog(analog) {}

    void Init();  // nothing is written; the analog side also opens the way to the memory
    // Before an acquisition, by AcqFactors(): the whole ring for both write ports, the last row when nothing of this
    // side is acquired, or the first two segments.
    void ProgramWriteRows();
    void ProgramLastRows(int segment);  // from now on this one of LastAcqFactors() is the last record

    int SegmentRows(tAcqFactorSet& factors) const;  // of each segment

    int RowBytes() const { return mAnalog ? 256 : 128; }
    int Rows() const;  // that records may use, from the first row on
    // A record's ring: addresses wrap round after so many bytes. Each segment has a ring of its own.
    std::uint32_t RingBytes(const cDvrAcqFactors& record) const;
    // Of the sample at the trigger, in the memory of the source's ASIC.
    std::uint32_t TriggerAddress(eChanId source, int port = 0) const;
    std::uint32_t MarkerAddress() const {
        return static_cast<std::uint32_t>(Rows() * RowBytes());
    }  // behind the records

private:
    struct tRows {
        int first;
        int last;
    };
    tRows Idle() const;
    tRows RowsOf(tAcqFactorSet& factors, int segment) const;
    bool IsOn(tAcqFactorSet& factors) const;
    void Write(int port, tRows rows, bool last = false);

    bool mAnalog;
};

cAcqMemControl& ScopeMemory();
cAcqMemControl& LogicMemory();
cAcqMemControl& MemoryOf(eAcqKind kind);

// The ASIC that stores a source: with two, channels 3 and 4 and the serial buses belong to the second.
int AsicOf(eChanId source);

// Acquisitions since the last call.
std::uint32_t TakeAcqCount();

}  // namespace orvista
