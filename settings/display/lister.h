// The list of decoded packets and the trace: who moves one, takes the other along.
#pragma once

#include "settings/acquisition/apply_and_wait.h"

namespace orvista::ctrl {

// Chooses a row, from 1, and moves the trace to its time.
void ShowListerRow(int row);
// The same, but the trace stays when it doesn't follow the list.
void GotoListerRow(int row);
// The other way round: for settings that moved the trace.
void FollowTraceInLister();

// For programs: the list is of the record that holds, of all its segments, as the settings are now. False: there is
// none.
bool AwaitList(eNextRecord wanted = eNextRecord::always);
// The list is empty, since of a bus that it shows the record has no words.
bool IsListedBusMissing();

// Whether there is a view to which `listerIndexUndoZoom` goes back.
bool HasSavedListerView();

}  // namespace orvista::ctrl
