#pragma once

// Compares waveforms with a mask, column by column, as the plotter would draw them. While the software looks at one
// record, many more are acquired and compared: all that fit into a sixtieth of a second. The last one becomes the next
// record, or the first one that failed when something shall be done about it.

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "board/acquisition.h"
#include "board/code_vectors.h"
#include "board/display/waveform_plane.h"
#include "board/plot_geometry.h"

namespace board {

class MaskComparator : public Device, public Series {
public:
    explicit MaskComparator(Board& board);
    void Reset() override;

    bool Begins() override;
    bool GoesOn(const RecordPtr& record) override;
    bool KeepsAll() const override { return false; }
    bool IsOver() const override;
    RecordPtr Chosen() const override;  // the first one that failed, when the software acts on failures
    RecordPtr AlsoDrawn() const override { return mFailed; }

    // Told of each waveform that touches the mask, by its trigger.
    void OnFailure(std::function<void(Time)> listener) { mFailureListeners.push_back(std::move(listener)); }

private:
    static constexpr int columns = WaveformPlane::width;
    using Spans = std::array<CodeRange, columns>;  // in screen codes; min above max: nothing there

    // How a plot shows a channel.
    struct Trace {
        int channel = 0;
        PlotGeometry points;
        Buckets perColumn;
        std::array<std::uint8_t, 256> codes{};  // of the screen, by those of the converter; 0: none
        std::vector<std::int64_t> bounds;       // the columns' first samples, when single samples can be taken
    };

    // What may be where in a column. It never fails at these codes.
    struct Limits {
        std::uint8_t lower = 0, upper = 255;
        struct Block {
            std::uint8_t lower = 0, upper = 0;
        };
        std::array<Block, 2> blocks{};
        bool Forbids(int code) const;
    };

    bool IsCompared(int channel) const;
    std::uint64_t LeastAverages() const;
    Trace ReadTrace(const FinishedRecord& record, int channel, int plot) const;
    static Spans SpansOf(const FinishedRecord& record, const Trace& trace);
    const std::array<Limits, columns>& Mask();
    bool Compare(const FinishedRecord& record, const Trace& trace);
    void CompareAverage(int channel);
    void Count(int channel, reg::Asic counter);
    void Latch();

    void Note(const RecordPtr& record, bool again);
    void DrawArea(WaveformPlane& plane);
    void DrawErrors(WaveformPlane& plane);
    void DrawErrors(const Spans& spans, WaveformPlane& plane);

    Board& mBoard;
    std::vector<std::function<void(Time)>> mFailureListeners;
    std::array<Limits, columns> mMask;
    bool mMaskRead = false;
    WaveformPlane mArea;
    std::uint16_t mAreaColour = 0;  // 0: it isn't drawn yet

    Time mBegan = 0;
    std::vector<Trace> mTraces;   // of the series
    RecordPtr mFailed;            // the chosen one, or its last one that did
    std::uint64_t mAveraged = 0;  // records, since averaging began

    struct Shown {
        RecordPtr record;
        std::vector<Trace> traces;
        std::optional<std::vector<Spans>> spans;  // made when somebody looks
    };
    Shown mShown, mShownFailure;
};

}  // namespace board
