// Who chooses the scale of a math function. After a new operator or source it is the next computation: it knows the
// result. What somebody sets afterwards stays. The cutoff of a filter likewise.
#pragma once

#include "analysis/math/math_setup.h"
#include "controls/control.h"

namespace orvista::ctrl {

void LeaveScaleOpen(int function);
void LeaveCutoffOpen(int function);
bool IsScaleOpen(int function);
bool IsCutoffOpen(int function);

// From limits routines: the setting was given a value, which counts unless a routine or a computation did it.
void NoteScaleSet(const cCtrl& scaleOrOffset);
void NoteCutoffSet(const cCtrl& cutoff);

// The settings follow what a computation chose. Its record has this scale already, so nothing is to be computed, and
// the signal path goes on meanwhile.
void TakeOverChoice(int function, const tMathChoice& chosen);
bool IsTakingOver();

}  // namespace orvista::ctrl
