/*
 * Works out where a knob turn takes a value and writes it to the control. The number handlers pass
 * a stepping function to TurnNumber, which reads the value and its limits, asks GetKnobSteps for
 * the signed count and sets the result. That count takes waiting turns from the queue, so a
 * handler must ask for it only once per message.
 */
#include "ui/input/value_entry.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "controls/engine.h"
#include "runtime/number_rounding.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/knob_turns.h"
#include "ui/input/view_feedback.h"

namespace orvista {
namespace {

constexpr int digitsOfDouble = 15;

// The 1-2-5 step that the value belongs to when it goes this way.
int StepIndex(double value, bool up) {
    // The table runs from large to small, so index - 1 is the next larger entry. A value of 5
    // leads to 10 on the way up and to 5 on the way down; 3 leads to 5 both ways.
    const int index = TableStepAtOrAbove(value);
    return up && TableStep(index) == value ? std::max(index - 1, 0) : index;
}

double OneFineStep(double value, const ctrl::Limits& limits, bool up) {
    // Choosing the step by direction lets a turn back undo a turn: 1 goes up by 0.04 to 1.04, and
    // from there down by 0.04 to 1. The step isn't finer than the setting's own.
    const double step = std::max(0.02 * TableStep(StepIndex(value, up)), limits.Step());
    return RoundToResolution(up ? value + step : value - step, step, digitsOfDouble);
}

// The next entry that differs from the value by more than its resolution does.
double OneSequenceStep(double value, const ctrl::Limits& limits, bool up) {
    int index = StepIndex(value, up);
    if (!up) ++index;
    // With a resolution of 0.001, 0.0499 going up passes over 0.05, which is only 0.0001 away, and
    // ends at 0.1.
    while (index > 0 && index < stepTableSize - 1 && std::abs(TableStep(index) - value) < limits.Step()) {
        index += up ? -1 : 1;
    }
    return TableStep(index);
}

double OneDoubling(double value, const ctrl::Limits&, bool up) {
    // Needs a value above zero. 8 goes to 16 or 4; 10, between two powers, goes to 16 or 8.
    const double power = std::log2(value);
    return std::exp2(up ? std::floor(power) + 1 : std::ceil(power) - 1);
}

// A value at its limit is passed on beyond it, so that the setting tells the user; any other one stops there.
double StopAtLimit(double value, double next, const ctrl::Limits& limits) {
    if (next > limits.max && value < limits.max) return limits.max;
    if (next < limits.min && value > limits.min) return limits.min;
    return next;
}

template <class Step>
double Repeat(double value, const ctrl::Limits& limits, int steps, Step step) {
    double next = value;
    // The limits are checked before a step, so the result can lie one step outside, which
    // StopAtLimit then settles.
    for (int n = 0; n < std::abs(steps) && next >= limits.min && next <= limits.max; ++n) {
        next = step(next, limits, steps > 0);
    }
    return StopAtLimit(value, next, limits);
}

// Video signals stand at 140 mV a division for as many IRE units: the knob stops there.
double StopAtVideoScale(double value, double next) {
    constexpr double video = 0.14;
    // The 5 % margins count a value near 0.14 as standing there, so the knob can leave it again.
    // From 0.1 up or 0.2 down it stops at 0.14; two steps up from 0.14 would give 0.5 and end at
    // 0.2.
    if (value < 0.95 * video && next > video) return video;
    if (value < 1.05 * video && next > 0.49 && next < 0.51) return 0.2;
    if (value > 1.05 * video && next < video) return video;
    return next;
}

bool IsScaleOfVideo(const ctrl::cCtrl& control) {
    return ctrl::trigMode == eTrigMode::tv && control.GroupId() >= ctrl::Group::chan1 &&
           control.GroupId() <= ctrl::Group::chan4 && control.Name().ends_with("Scale");
}

using tStepping = double (*)(double, const ctrl::Limits&, int);
void TurnNumber(const Binding& binding, tStepping stepping) {
    auto* number = dynamic_cast<ctrl::cContCtrl*>(binding.control);
    if (!number) return;
    const double value = number->Number();
    double next = stepping(value, number->GetLimits(), GetKnobSteps(binding));
    if (stepping == SequenceStep && IsScaleOfVideo(*number)) next = StopAtVideoScale(value, next);
    number->SetNumber(next);
}

}  // namespace

double FineStep(double value, const ctrl::Limits& limits, int steps) {
    return Repeat(value, limits, steps, OneFineStep);
}

double SequenceStep(double value, const ctrl::Limits& limits, int steps) {
    return Repeat(value, limits, steps, OneSequenceStep);
}

double DoublingStep(double value, const ctrl::Limits& limits, int steps) {
    return Repeat(value, limits, steps, OneDoubling);
}

double DigitStep(double value, const ctrl::Limits& limits, int steps) {
    constexpr int digits = 3;
    return StopAtLimit(value, StepValue(value, limits.resolution, std::abs(steps), digits, steps > 0), limits);
}

void StepCtrl(const Binding& binding) {
    binding.control->Step(GetKnobSteps(binding));
}

void FineStepCtrl(const Binding& binding) {
    TurnNumber(binding, FineStep);
}

void StepSequenceKnob(const Binding& binding) {
    TurnNumber(binding, SequenceStep);
}

void StepDoublingKnob(const Binding& binding) {
    TurnNumber(binding, DoublingStep);
}

void StepDigitsKnob(const Binding& binding) {
    TurnNumber(binding, DigitStep);
}

void StepScaleKnob(const Binding& binding) {
    const auto* fine = dynamic_cast<const ctrl::cEnumBaseCtrl*>(binding.second);
    // Without a `second`, the cast gives null and the knob steps in sequence.
    fine && fine->Value() == 1 ? FineStepCtrl(binding) : StepSequenceKnob(binding);
}

void CycleCtrlValue(const Binding& binding) {
    binding.control->Step(1, true);
}

}  // namespace orvista
