#pragma once

// Plots of waveforms, and the frames that bring them to the screen.

#include <cstdint>

#include "runtime/hooks/installed.h"

namespace orvista {

enum class eAcqRoutine : std::uint8_t;

// What the hardware plots, from the records that the settings write: sources, acquisition set-up and factors, time
// bases, front end and display settings.
class cPlotDriver {
public:
    virtual ~cPlotDriver() = default;

    // Everything, as the settings are now; what hasn't changed costs next to nothing. The signal path runs it whenever
    // it goes on after a change (ApplyResolvedSettings), so settings needn't.
    virtual void ConfigurePlots() {}
    virtual void UpdateLastPlots() {}  // the record on the screen is a new one
    virtual void ClearPlots() {}       // the screen shows no record until there is a new one
    virtual void HideLastRecord() {}   // until there is a new one, or a setting changes; an acquisition goes on

    // The signal path's, after each acquisition and before a change.
    virtual void StartPlot() {}
    virtual void StopPlot() {}
};

// Waveforms that the software computes: math functions and references.
class cFuncPlotDriver {
public:
    virtual ~cFuncPlotDriver() = default;

    virtual void PlotMath() {}        // after the functions were computed
    virtual void PlotReferences() {}  // after a change of theirs, or of the windows
    virtual void ClearMath() {}       // until it is computed anew
};

// The hardware that takes finished acquisitions into frames and draws them.
class cFrameMgr {
public:
    virtual ~cFrameMgr() = default;

    virtual void SetMode(eAcqRoutine, bool /*zoom*/) {}
    virtual void SetVectors(bool) {}  // joins the points of a trace
    virtual void SetSeries(bool) {}   // a mask test may go on acquiring until the software takes a record

    // An acquisition.
    virtual bool Arm() { return false; }  // false: the ASICs disagree
    virtual void StartPlots() {}
    virtual void Stop() {}    // forgets one that isn't finished
    virtual void Finish() {}  // ends a slow one that is already on the screen: it is complete with what it has

    // While frames are paused nothing is drawn, and registers may change. Resuming draws the last record anew.
    virtual void Resume() {}
    virtual void EnsurePaused() {}
    virtual void ResumeAndPause() {}  // a single frame
    virtual void Redraw() {}          // the last record, while acquisitions go on

    // Freezes the picture while acquisitions go on, until it is released or a setting changes. False when nothing runs.
    virtual bool SetHold(bool) { return false; }
    virtual bool IsHoldActive() const { return false; }
};

inline cPlotDriver& PlotDriver() {
    return Installed<cPlotDriver>();
}
inline cFuncPlotDriver& FuncPlotDriver() {
    return Installed<cFuncPlotDriver>();
}
inline cFrameMgr& FrameMgr() {
    return Installed<cFrameMgr>();
}

}  // namespace orvista
