#pragma once

// What the signal path runs: acquisitions in the way that run mode, acquisition mode and time mode ask for, or the last
// record anew while the instrument is stopped.

namespace orvista {

// Chooses the routine for AcqSetup(); the path is halted.
void SelectAcqRoutine();

// The stopped instrument measures and draws one stored segment after the other, then the chosen one again, and signals
// eEvent::segmentAnalysisDone. Who halts the path meanwhile only delays it. Begin it with the path halted.
void StartSegmentAnalysis();
void EndSegmentAnalysis();  // from any thread; the segment in progress is the last one
bool IsSegmentAnalysisPending();
int GetAnalyzedSegment();  // from 1

}  // namespace orvista
