#pragma once

// What the measurement routines share.

#include <functional>

#include "analysis/core/measurement.h"
#include "analysis/edges/measurement_source.h"

namespace orvista {

// The vertical resolution of a record, in measurement codes and in volts. Averages have a finer one.
int ResolutionCodes(const tWaveBuffer& buffer);
double ResolutionVolts(const tWaveBuffer& buffer);

// Finds the source's edges unless that is done. False: the signal path was halted meanwhile.
bool EnsureEdgeList(tMeasSource& source);
bool ThresholdsOutsideSignal(const tMeasSource& source);

// Of a sine fit: what is left of the samples at a frequency, and how that changes with the frequency.
struct tSineResidual {
    double residual = 0;
    double slope = 0;
};
double RefineFrequency(const std::function<tSineResidual(double)>& residualAt, int samples, double interval,
                       double frequency);
double EffectiveBits(double peakToPeak, double residual);

}  // namespace orvista
