#pragma once

// Draws waveforms that the software computed. It gets the screen row of every point; there are two functions, each with
// a picture for the main and for the zoom window.

#include <array>
#include <vector>

#include "board/board.h"
#include "board/bucket_reducer.h"
#include "board/display/waveform_plane.h"

namespace board {

class FunctionPlotter : public Device {
public:
    explicit FunctionPlotter(Board& board);
    void Reset() override;

    bool IsShown() const;                   // any
    void Draw(WaveformPlane& plane) const;  // all that is shown

private:
    static constexpr int functions = 2, halves = 2, screenColumns = 800;
    struct Span {
        int low = 0, high = 0;  // rows from the panel's bottom; 0: no point
    };
    using Picture = std::array<Span, screenColumns>;

    Buckets ReadBuckets() const;
    void Select(int function, std::uint64_t config);
    void Begin(std::uint64_t config);
    void Take(int row);
    void Finish();
    void Draw(int function, WaveformPlane& plane) const;
    void DrawLayer(bool behind, WaveformPlane& plane) const;

    Board& mBoard;
    std::array<std::array<Picture, halves>, functions> mPictures{};
    Picture* mTarget = nullptr;  // takes points
    Buckets mBuckets;
    std::vector<std::uint32_t> mSizes;  // of the buckets, in points
    std::size_t mBucket = 0;
    std::uint32_t mTaken = 0;  // points of this bucket
};

}  // namespace board
