#pragma once

// What knobs and softkeys do to a setting's value, for the `press` of a binding.

#include "ui/input/key_bindings.h"

namespace orvista {

// Knobs.
void StepCtrl(const Binding& binding);          // by the setting's own step, or along its choices
void FineStepCtrl(const Binding& binding);      // by 2 % of the next 1-2-5 step
void StepSequenceKnob(const Binding& binding);  // 1, 2, 5, 10 ...
void StepDoublingKnob(const Binding& binding);  // 2, 4, 8, 16 ...
void StepDigitsKnob(const Binding& binding);    // by the last of three digits: 99.9, 100, 101 ...
void StepScaleKnob(const Binding& binding);     // likewise, or fine while `second` is on

// Softkeys.
void CycleCtrlValue(const Binding& binding);  // the next value, from the last one to the first

// Where such a turn leads, within the limits; for tests and for other ways to turn.
double FineStep(double value, const ctrl::Limits& limits, int steps);
double SequenceStep(double value, const ctrl::Limits& limits, int steps);
double DoublingStep(double value, const ctrl::Limits& limits, int steps);
double DigitStep(double value, const ctrl::Limits& limits, int steps);

}  // namespace orvista
