#pragma once

// The 18-bit DACs that shift and compare the inputs.

#include <array>

#include "board/board.h"

namespace board {

class DacBank : public Device {
public:
    explicit DacBank(Board& board);
    void Reset() override;  // all to the middle

    double OffsetCode(int channel) const { return Code(reg::dac_offset1 + channel); }

    // Thresholds in volts at the connectors.
    double ExternalLevel(bool sensitive) const;
    double PodThreshold(int pod) const;

    int Code(reg::Asic dac) const { return mCodes.at(dac - reg::dac_offset1); }
    unsigned Changes() const { return mChanges; }

private:
    static constexpr int count = reg::dac_calibrator - reg::dac_offset1 + 1;
    std::array<int, count> mCodes;
    unsigned mChanges = 0;
};

}  // namespace board
