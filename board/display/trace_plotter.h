#pragma once

// Plots finished acquisitions: analog channels and digital traces, as the plot registers say. A finished record or a
// frame strobe only notes record and registers; the picture is drawn when somebody looks at the screen, or when plots
// are collected.

#include <memory>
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
    void OnPlot(std::function<void()> listener) { mListeners.push_back(std::move(listener)); }
    const WaveformPlane& Picture();  // of the last plot

private:
    struct Trace {
        int channel = 0;
        int rank = 0;  // a higher one covers a lower one
        PlotGeometry points;
        Buckets columns;
        CodeRows rows;
        Grading grading;
    };
    struct Plot {
        int index = 0;
        std::vector<Trace> traces;  // from back to front
        bool xy = false;
        DigitalTraces digital;
    };

    void Take(const std::shared_ptr<const FinishedRecord>& record, bool again);
    Plot Read(int plot) const;
    Trace ReadTrace(int channel, int plot) const;
    bool IsShown(int channel, int plot) const;
    void Draw(const Plot& plot);
    void DrawXy(const Plot& plot);
    std::vector<Column> Points(const Trace& trace) const;
    void Renew(int channel, int plot);

    Board& mBoard;
    std::vector<std::function<void()>> mListeners;
    std::shared_ptr<const FinishedRecord> mRecord;
    std::vector<Plot> mPlots;  // by window
    bool mJoined = false;
    int mDigitalRank = 0;
    bool mDrawn = true;
    WaveformPlane mPicture;
};

}  // namespace board
