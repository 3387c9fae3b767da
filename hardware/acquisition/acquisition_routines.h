#pragma once

// What the signal path runs: acquisitions in the way that run mode, acquisition mode and time mode ask for, or the last
// record anew while the instrument is stopped.

#include <chrono>

#include "runtime/os_monitor.h"

namespace orvista {

// Chooses the routine for AcqSetup(); the path is halted.
void SelectAcqRoutine();

// One complete acquisition with the settings as they are, whatever the run mode; false when it was aborted or took too
// long, or nothing is acquired. For threads other than tSigPath. The path is halted afterwards, as for a settings
// change.
bool ForceAnalysisDataCapture(std::chrono::nanoseconds limit, bool (*isWanted)() = nullptr);

// The stopped instrument measures and draws one stored segment after the other, then the chosen one again, and signals
// eEvent::segmentAnalysisDone. Who halts the path meanwhile only delays it. Begin it with the path halted.
void StartSegmentAnalysis();
void EndSegmentAnalysis();  // from any thread; the segment in progress is the last one
bool IsSegmentAnalysisPending();
int GetAnalyzedSegment();  // from 1

}  // namespace orvista
