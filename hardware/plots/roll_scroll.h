#pragma once

// In roll mode the ASIC moves the picture itself while it acquires: new samples enter at the right edge. One object
// serves the analog acquisition, another one the digital.

#include "hardware/records/column_mapping.h"
#include "registers/registers.h"

namespace orvista {

class cRollScroll {
public:
    explicit cRollScroll(eAcqKind kind) : mPort(kind == eAcqKind::analog ? 0 : 1) {}

    void initialize();
    // Before an acquisition that rolls: the main window's record and its map to points.
    void program(const cDvrAcqFactors& record, const tPlotXMap& samples);

    int sampleRollPosition();  // reads how far the picture has come, and keeps it

private:
    void Write(reg::Asic analog, std::uint32_t value) const;

    int mPort;  // of the slave link
    int mRollPosition = 0;
};

}  // namespace orvista
