#pragma once

// Extremes, top and base of a record: tWaveBuffer::levels.

#include <cstdint>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

enum eLevelFlag : std::uint32_t {  // of mLevelFlags
    minimumClipped = 1,            // the signal leaves the converter's range at the bottom
    baseClipped = 2,               // and stays there
    topClipped = 4,
    maximumClipped = 8,
    lowSignal = 16,  // too small to have edges
    topIsMode = 32,  // many samples lie there; else it is the maximum
    baseIsMode = 64,
    noLevels = 128,
    madeOfClipped = 256  // computed of a signal that leaves the converter's range
};

// Computes them unless that is done, with the thresholds that follow from them. False: there are no samples, or the
// signal path was halted. A record of nothing but holes counts as clipped at the bottom and too small.
bool EnsureLevels(tWaveBuffer& buffer);
bool BuildHistogram(tWaveBuffer& buffer);

// Each value is the mean of several samples, or of several acquisitions: it has less noise, and an edge is wider.
bool HoldsMeans(const tWaveBuffer& buffer);

// How far noise takes a value from the signal, in measurement codes.
int NoiseCodes(const tWaveBuffer& buffer);

}  // namespace orvista
