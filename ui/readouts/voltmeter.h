#pragma once

#include "controls/enumerations/dvm_modes.h"

namespace orvista {

// What the scale below the voltmeter's value shows, from its left end to the right one, by what the screen shows of the
// channel. Nothing in Frequency mode.
struct tVoltmeterScale {
    double left = 0, right = 0;
};
tVoltmeterScale ScaleOfVoltmeter(eDvmModes mode, double bottom, double top);

}  // namespace orvista
