// Who chooses the scale of a math function. After a new operator or source it is the next computation: it knows the
// result. What somebody sets afterwards stays. The cutoff of a filter likewise. While the instrument is stopped that is
// a choice for the record which is there: the first one of the next run may be of another signal.
#pragma once

#include "analysis/math/math_setup.h"
#include "controls/control.h"

namespace orvista::ctrl {

void LeaveScaleOpen(int function);
void LeaveCutoffOpen(int function);
bool IsScaleOpen(int function);
bool IsScaleUnknown(int function);  // nobody has chosen it yet
void ChooseOpenScales();            // a run begins
void ChooseScaleForTimebase();      // how steep a slope is, and how large an integral, depends on what the screen shows
bool IsCutoffOpen(int function);

// From limits routines: the setting was given a value, which counts unless a routine or a computation did it.
void NoteScaleSet(const cCtrl& scaleOrOffset);
void NoteCutoffSet(const cCtrl& cutoff);

// The settings follow what a computation chose. Its record has this scale already, so nothing is to be computed, and
// the signal path goes on meanwhile.
void TakeOverChoice(int function, const tMathChoice& chosen);
bool IsTakingOver();

}  // namespace orvista::ctrl
