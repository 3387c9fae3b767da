#pragma once

// Looks at the panel's keys every 18 ms and turns what it sees into messages: pressed, held, repeated, released.

#include "hardware/registers/front_panel.h"

namespace orvista {

void initKeyScan();  // the scan runs from now on, but posts nothing until it is enabled
void stopKeyScan();
void enableKeyScan(bool on);

// One look, for the timer.
void scanKeys();

}  // namespace orvista
