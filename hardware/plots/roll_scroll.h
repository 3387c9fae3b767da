#pragma once

// In roll mode the ASIC moves the picture itself while it acquires: new samples enter at the right edge. One object
// serves the analog acquisition, another one the digital.

#include "hardware/records/column_mapping.h"
#include "registers/registers.h"

namespace orvista {

class cRollScroll {
public:
    explicit cRollScroll(eAcqKind kind) : mPort(kind == eAcqKind::analog ? 0 : 1) {}

    void Initialize();
    // Before an acquisition that rolls: the main window's record and its map to points.
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples);

    int SampleRollPosition();  // reads how far the picture has come, and keeps it

private:
    void Write(reg::Asic analog, std::uint32_t value) const;

    int mPort;  // of the slave link
    int mRollPosition = 0;
};

}  // namespace orvista
