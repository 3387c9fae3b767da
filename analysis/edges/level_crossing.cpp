/*
 * Looks for one passage of a signal through a level, in source.codes or, for a reduced record, in
 * the peaks from LoadPeaks. A passage counts once the signal has been below the level by more than
 * a band and then rises above it by more than the band, so noise near the level adds none. The
 * buffer's levels must be known before, and source.codes loaded unless the record is reduced.
 */
#include "analysis/edges/level_crossing.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "analysis/edges/levels.h"
#include "analysis/edges/measurement_samples.h"
#include "hardware/records/signal_path.h"

namespace orvista {

double FindNthLevelCrossing(const tMeasSource& source, int n, double level) {
    const tWaveLevels& levels = source.buffer->levels;
    const int band = std::max((levels.mMaxCode - levels.mMinCode) / 40, NoiseCodes(*source.buffer));
    // The signal could not leave the band on both sides of such a level.
    if (n == 0 || level - band < levels.mMinCode || level + band > levels.mMaxCode) return kNoCrossing;

    std::vector<std::int16_t> peaks;
    if (source.buffer->format == eSampleFormat::points && !LoadPeaks(source, level, band, peaks)) return kSearchHalted;
    const std::vector<std::int16_t>& codes = peaks.empty() ? source.codes : peaks;
    const double step = peaks.empty() ? 1 : 0.5;

    // Falling signals are searched upside down.
    const int sign = n < 0 ? -1 : 1;
    const auto height = [&](std::size_t i) { return sign * (codes[i] - level); };
    int left = std::abs(n);
    std::size_t before = codes.size();  // the last sample below the level since the signal was clearly below it
    for (std::size_t i = 0; i < codes.size(); ++i) {
        if (i % 10'000 == 0 && IsSigPathHaltRequested()) return kSearchHalted;
        if (codes[i] == kHoleCode) continue;
        if (height(i) < -band || (before != codes.size() && height(i) < 0)) before = i;
        if (before == codes.size() || height(i) <= band) continue;
        if (--left > 0) {
            // The signal has to get clearly below the level again before another crossing counts.
            before = codes.size();
            continue;
        }
        std::size_t after = before + 1;
        while (codes[after] == kHoleCode) ++after;
        // Heights of -30 and 10 give 0.75. The divisor is above zero, since a later sample below
        // the level would have become the one before.
        const double part = -height(before) / (height(after) - height(before));
        return (static_cast<double>(before) + static_cast<double>(after - before) * std::clamp(part, 0.0, 1.0)) * step;
    }
    return kNoCrossing;
}

}  // namespace orvista
