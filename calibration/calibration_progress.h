#pragma once

// How far a calibration is, on the screen, and whether somebody has cancelled it. The steps ask by CalProgressTick
// (calibration_steps.h).

#include "runtime/abort_service.h"

namespace orvista {

// Around each run. Run/Stop, a program's stop and a device clear end it from now on.
class cCancelableCal : cAbortable {
public:
    cCancelableCal();
};

void CancelCalibration();  // from any thread
bool IsCalCanceled();

// The dialog with its key, and the time that it will take.
void StartCalProgress(unsigned expectedSeconds);
void EndCalProgress();

}  // namespace orvista
