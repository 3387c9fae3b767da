// Whether the instrument acquires, and what others may do with its last record.
#pragma once

#include "controls/enumerations/time_ref.h"

namespace orvista::ctrl {

bool IsAcqRunning();  // also while a single acquisition waits for its trigger
// With the signal path halted: what was acquired is no answer any more, and the order that holds begins anew. Until it
// has brought its record programs get no numbers, also when the run ends before.
void OrderRecord();
bool StopCapturedRun();  // that has ended by itself; with the path halted, since the run mode may not tell so yet
// The screen shows the whole of a record that was stopped: all its samples can be read, not only those of a window.
bool IsStoppedRecordViewable();
// A table of packets or harmonics has the upper half of the grid. The traces then share the lower half, where zoom
// draws, and zoom shows the whole main window.
bool IsTableShown();
bool IsZoomAsked();  // beside such a table, where zoom is always on: what comes when it goes

// Normal time mode without zoom: `range` seconds for the screen, `delay` seconds from the trigger to the reference.
void SetupTimebase(double range, double delay, eTimeRef reference);

}  // namespace orvista::ctrl
