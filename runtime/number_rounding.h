#pragma once

// Rounding of setting values to decades, resolutions and knob steps.

namespace orvista {

double Pow10(int exponent);  // exact to the last bit; 0 and infinity outside the range of doubles

// The power of ten at or below (Floor) or at or above (Ceil) |x|, and its exponent. 0 counts as 1e-306.
int DecadeFloor(double x, double& power);
int DecadeExponentOf(double x);

// The multiple of the resolution nearest to x, with at most this many significant digits (0: as many as it has).
double RoundToResolution(double x, double resolution, int digits = 0);
float RoundToResolution(float x, float resolution, int digits = 0);

// x moved by a number of knob steps, one step being the last of its significant digits or the resolution.
// On the way down it goes on in the finer steps of the lower decade.
double StepValue(double x, double resolution, int steps, int digits, bool up);

// The 1-2-5 steps from 1e11 down to 1e-15.
inline constexpr int stepTableSize = 79;
double TableStep(int index);         // an index outside gives the nearest end
int NearestTableStep(double value);  // index of the nearest step
double NearestTableStepOfDouble(double value);
int TableStepAtOrAbove(double value);  // index of the smallest step that isn't below the value

}  // namespace orvista
