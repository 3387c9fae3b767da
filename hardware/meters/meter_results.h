#pragma once

// What the voltmeter and its counter have found.

namespace orvista {

struct tMeterResults {
    int highest = 0, lowest = 0;                 // codes of the last second; both 0: no reading
    double mean = 0, meanSquare = 0, acRms = 0;  // in codes
    double meanResolution = 0, rmsResolution = 0;
    double frequency = 0, frequencyResolution = 0;  // Hz
    bool isFresh = false;                           // a count has ended since the last results

    bool HasReading() const { return highest != 0 || lowest != 0; }
};

}  // namespace orvista
