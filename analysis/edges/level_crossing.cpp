#include "analysis/edges/level_crossing.h"

#include <algorithm>
#include <cstdlib>

#include "hardware/records/signal_path.h"

namespace orvista {

int FindNthLevelCrossing(const tMeasSource& source, int n, int level) {
    const tWaveLevels& levels = source.buffer->levels;
    const int hysteresis = (levels.mMaxCode - levels.mMinCode) / 20;
    const int band = hysteresis < 33 ? 16 : hysteresis / 2;
    if (n == 0 || level - band < levels.mMinCode || level + band > levels.mMaxCode) return kNoCrossing;

    // Falling signals are searched upside down.
    const int sign = n < 0 ? -1 : 1;
    int left = std::abs(n);
    int before = kNoCrossing;  // the last sample below the level since the signal was clearly below it
    for (std::size_t i = 0; i < source.codes.size(); ++i) {
        if (i % 10'000 == 0 && IsSigPathHalted()) return kSearchHalted;
        if (source.codes[i] == kHoleCode) continue;
        const int height = sign * (source.codes[i] - level);
        if (height < -band || (before != kNoCrossing && height < 0)) before = static_cast<int>(i);
        if (before == kNoCrossing || height <= band) continue;
        if (--left == 0) return before;
        before = kNoCrossing;
    }
    return kNoCrossing;
}

}  // namespace orvista
