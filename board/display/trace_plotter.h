#pragma once

// Plots finished acquisitions: analog channels and digital traces, as the plot registers say. A finished record or a
// frame strobe only notes record and registers; the picture is drawn when somebody looks at the screen, or when plots
// are collected.

#include <memory>
#include <optional>
#include <vector>

#include "board/display/digital_traces.h"
#include "board/display/trace_drawing.h"
#include "board/plot_geometry.h"

namespace board {

class TracePlotter : public Device {
public:
    explicit TracePlotter(Board& board);
    void Reset() override;

    // Called after each new plot, for those who want every one of them.
    // `again`: the record was plotted before.
    void OnPlot(std::function<void(bool again)> listener) { mListeners.push_back(std::move(listener)); }
    // Called before the next plot takes the last one's place. By then its record has mostly been measured, so what it
    // touches is known at little cost, and nobody waits for that before arming again.
    void BeforePlot(std::function<void()> listener) { mLeavers.push_back(std::move(listener)); }
    const WaveformPlane& Picture();  // of the last plot
    bool IsOneOfMany() const;        // not a roll that moves on, nor an average

    // What the last plot touches, from back to front. None when only its picture tells: of digital traces, and XY.
    struct Touched {
        int channel;
        std::vector<Bar> bars;
    };
    const std::optional<std::vector<Touched>>& TouchedBars();

private:
    struct Trace {
        int channel = 0;
        int rank = 0;  // a higher one covers a lower one
        PlotGeometry points;
        Buckets columns;
        CodeRows rows;
        std::uint32_t grading;  // configuration of its Grading, which takes its time to make
    };
    struct Plot {
        int index = 0;
        std::vector<Trace> traces;  // from back to front
        bool xy = false;
        DigitalTraces digital;
    };

    // A record as the registers showed it at some moment.
    struct View {
        std::shared_ptr<const FinishedRecord> record;
        std::vector<Plot> plots;  // by window
        bool joined = false;
        int digitalRank = 0;
    };

    View Read(const std::shared_ptr<const FinishedRecord>& record, bool again) const;
    Plot Read(const FinishedRecord& record, int plot) const;
    Trace ReadTrace(const FinishedRecord& record, int channel, int plot) const;
    bool IsShown(const FinishedRecord& record, int channel, int plot) const;
    void Renew(int channel, int plot);
    std::optional<std::vector<Touched>> CollectTouched() const;
    static bool IsComputed(const Plot& plot);
    static void Draw(const View& view, WaveformPlane& picture);
    void DrawLayer(WaveformPlane& plane);
    bool FollowGrowing();
    int GrownColumns(const Plot& plot) const;
    void PushOut(const Plot& plot, int reached);

    Board& mBoard;
    std::vector<std::function<void(bool)>> mListeners;
    std::vector<std::function<void()>> mLeavers;
    View mView;
    std::optional<std::vector<Touched>> mTouched;
    bool mIsTouchedKnown = false;
    bool mDrawn = true;
    WaveformPlane mPicture;

    View mGrowing;  // the next record while its samples come in
    WaveformPlane mGrowingPicture, mMixed;
};

}  // namespace board
