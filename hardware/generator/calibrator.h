#pragma once

// The output at the rear: what the user chooses for it, and the signals that a calibration's cable brings to the
// inputs.

#include "controls/enumerations/aux_out_sel.h"

namespace orvista {

void SetAuxOutput(eAuxOutSel signal);

enum class eCalSource {
    ground,     // 0 V
    reference,  // 4.98 V on four-channel models, 4.99 V on the others
    sine,       // 97.3 MHz
};
void SetCalSource(eCalSource source);  // ends a square wave, too

// A square wave in place of the signal that is set.
struct tCalSquare {
    double frequency;            // Hz
    double width;                // seconds of a period at the upper level
    bool bySampleClock = false;  // in step with the samples
};
void StartCalSquare(const tCalSquare& square);
void EndCalSquare();

}  // namespace orvista
