#pragma once

// Turns what the panel's keys do into messages: pressed, held, repeated, released.

#include "registers/front_panel.h"

namespace orvista {

void InitKeyScan();  // the scan runs from now on, but posts nothing until it is enabled
void StopKeyScan();
void EnableKeyScan(bool on);

// A key went down or up; and every 18 ms, for those that are held.
void OnKeysChanged();
void ScanKeys();

// A key went down, here or in a viewer.
void PostKeyPress(eToken token);
// Run/Stop did: this at once ends a long operation, which would keep its message waiting.
void EndLongOperation();
// Whether it did so, for the message of its release.
bool TakeOperationEnded();

}  // namespace orvista
