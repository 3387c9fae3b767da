#pragma once

// Acquisition memory in segments: one start strobe brings as many records as were asked for. Each has a ring of its own
// in the memory and a time tag.

#include <array>
#include <vector>

#include "board/board.h"
#include "board/series.h"

namespace board {

class SegmentMemory : public Series {
public:
    explicit SegmentMemory(Board& board);

    bool Begins() override;
    bool GoesOn(const RecordPtr& record) override;
    bool KeepsAll() const override { return true; }

    void Locate(FinishedRecord& record) const;  // gives the next one its ring

    // The segment that the rows of the last record choose, else the newest one. Null without segments.
    RecordPtr Shown();
    void Forget();  // something else was acquired

    // While tags are read, each half of the registers answers for a segment of its own.
    RecordPtr InHalf(int half) const;

private:
    bool IsCircular() const;
    bool IsShown(const FinishedRecord& record) const;
    std::uint64_t Fine(Time trigger) const;
    std::uint64_t Coarse(std::size_t segment) const;

    Board& mBoard;
    std::vector<RecordPtr> mSegments;  // by number; null: not yet written
    std::size_t mNext = 0;             // its number
    bool mBegun = false;               // armed, and none is finished yet: the old ones are still there
    RecordPtr mShown;
    bool mReading = false;
    std::array<std::size_t, 2> mHalves{};
};

}  // namespace board
