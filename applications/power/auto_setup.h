// What the power analyses' set-ups share: a known start, signals that fill the screen, functions and measurements.
#pragma once

#include <initializer_list>
#include <string>

#include "applications/power/step_sequence.h"
#include "controls/control.h"
#include "controls/enumerations/math_function.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

// Their own changes are no news to the user.
template <class Control, class Value>
void Put(Control& control, Value value) {
    control.Set(value, quiet);
}

// Undoes whatever would shape or hide the signals: every set-up begins with it.
void PrepareScope();
// Exactly these channels are on.
void ShowOnly(std::initializer_list<eChanId> channels);
void SetThresholdDefaults(eChanId source);
struct tLabel {
    eChanId source;
    std::string text;
};
void ShowLabels(std::initializer_list<tLabel> texts);
void HideOwnLabels();    // unless the user had some before
void ForgetOwnLabels();  // a setup has others
// The menu of the power analyses, with their softkeys.
void ShowPowerMenu();

// --- Steps

// Voltage and current have a channel each, and both are on.
bool HasOwnChannels();
// Autoscale of these channels alone; all of them stay on when one has a signal.
bool FindSignals(std::initializer_list<eChanId> channels);
// Channels fill the screen, from the smallest to the largest sample. Optional ones may be flat.
bool ScaleToScreen(std::initializer_list<eChanId> channels, std::initializer_list<eChanId> optional = {});
// Direct voltages and currents lie at three fifths of the screen's upper half.
bool ScaleToAverage(std::initializer_list<eChanId> channels);
// So many periods of a source, and half of one more.
bool ShowCycles(eChanId source, double cycles);

// --- Functions and measurements

// Function 1 is shown; function 2 is only computed with.
void SetUpFunction(int function, eFiltType op, eChanId source1, eChanId source2 = eChanId::none);
// With statistics, each in the next slot; the last four stay.
bool AddMeasurements(std::initializer_list<tMeasDefinition> measurements);

}  // namespace orvista::ctrl
