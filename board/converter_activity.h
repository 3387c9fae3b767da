#pragma once

// What the inputs did since somebody last asked: extreme codes and sums of the converters, levels and edges of the
// comparators.

#include "board/analog_front_end.h"

namespace board {

class ConverterActivity : public Device {
public:
    explicit ConverterActivity(Board& board);
    void Reset() override;

    // The channel that a quarter of an ASIC's converter samples now.
    int ChannelOf(int asic, int quarter) const;

private:
    std::uint64_t MaxMin(Place place, int quarter);
    std::uint64_t Sum(int asic, int quarter) const;
    std::uint64_t SumBlocks() const;
    std::uint64_t PinActivity();
    std::uint64_t ExternalActivity();

    Board& mBoard;
    AnalogFrontEnd& mFrontEnd;
    std::array<std::array<Time, 4>, 2> mMaxMinSince{};
    Time mPinsSince = 0, mExternalSince = 0;
    Time mSumStart = 0, mSumEnd = 0;  // the end is `never` while the sums run
};

}  // namespace board
