#pragma once

// Looks at the panel's keys every 18 ms and turns what it sees into messages: pressed, held, repeated, released.

#include "registers/front_panel.h"

namespace orvista {

void InitKeyScan();  // the scan runs from now on, but posts nothing until it is enabled
void StopKeyScan();
void EnableKeyScan(bool on);

// One look, for the timer.
void ScanKeys();

// A key went down, here or in a viewer.
void PostKeyPress(eToken token);
// Run/Stop did: this at once ends a long operation, which would keep its message waiting.
void EndLongOperation();
// Whether it did so, for the message of its release.
bool TakeOperationEnded();

}  // namespace orvista
