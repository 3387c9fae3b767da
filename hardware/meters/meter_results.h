#pragma once

// What the voltmeter and its counter have found.

#include <algorithm>
#include <cstdint>
#include <limits>

namespace orvista {

struct tMeterResults {
    int highest = 0, lowest = 0;                 // codes of the last second; both 0: no reading
    double mean = 0, meanSquare = 0, acRms = 0;  // in codes
    double meanResolution = 0, rmsResolution = 0;
    double frequency = 0, frequencyResolution = 0;  // Hz
    bool isFresh = false;                           // a count has ended since the last results

    bool HasReading() const { return highest != 0 || lowest != 0; }
};

// One of these numbers since the meter was last cleared.
struct tMeterStatistic {
    double mean = 0;
    double min = std::numeric_limits<double>::max(), max = std::numeric_limits<double>::lowest();
    std::uint64_t count = 0;

    void Add(double value) {
        mean += (value - mean) / static_cast<double>(++count);
        min = std::min(min, value);
        max = std::max(max, value);
    }
};

struct tMeterStatistics {
    tMeterStatistic highest, lowest, mean, meanSquare, acRms;
    tMeterStatistic frequency;  // since the start
};

}  // namespace orvista
