#pragma once

namespace orvista {

// Creates, starts and installs the GUI and the display driver; the start-up screen is then shown. The ASICs must answer
// (Hoskar().SetUp). Part of the hardware's start, before the plot drivers.
void StartDisplay();
void StopDisplay();

}  // namespace orvista
