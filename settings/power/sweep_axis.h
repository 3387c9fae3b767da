// The horizontal axis of a supply rejection curve: not time, but the logarithm of the frequency.
#pragma once

namespace orvista::ctrl {

inline constexpr int sweepPoints = 640;  // across the screen

// Whether the screen has this axis now.
bool IsSweepShown();
double SweepPointsPerDecade();
// Of a place on the screen that is given as a time, and back. What lies beyond the screen becomes its edge.
double SweepFrequencyAt(double time);
double SweepTimeOf(double frequency);

}  // namespace orvista::ctrl
