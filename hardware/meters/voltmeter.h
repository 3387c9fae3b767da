#pragma once

// Volts of one stored channel without an acquisition: the FPGA takes samples beside it, the ASIC keeps the extremes.
// Serviced every 10 ms.

#include <array>
#include <cstddef>
#include <span>
#include <vector>

#include "hardware/meters/meter_results.h"
#include "hardware/records/store_path.h"

namespace orvista {

// The last values that came, in any order.
template <class T, std::size_t capacity>
class cLastValues {
public:
    void Add(const T& value) {
        mValues[mNext] = value;
        mNext = (mNext + 1) % capacity;
        mCount = std::min(mCount + 1, capacity);
    }
    void Clear() { mNext = mCount = 0; }
    std::span<const T> Get() const { return {mValues.data(), mCount}; }

private:
    std::vector<T> mValues = std::vector<T>(capacity);
    std::size_t mNext = 0, mCount = 0;
};

class cDmm {
public:
    void Start(eChanId source);
    void Stop();
    void Clear();  // what was read until now belongs to other settings

    // Takes a reading of a signal of this frequency; 0: it isn't known. True when there are new results: those of the
    // last second, when they are asked for or at the 17th reading.
    bool Service(bool isDue, double frequency);
    const tMeterResults& Results() const { return mResults; }  // without those of the counter

private:
    void Sample();
    bool Read(tCodeExtremes& codes);
    void ReadSamples();
    void Resynchronise();
    bool Compute();

    eChanId mSource = eChanId::none;
    tQuarters mQuarters;
    unsigned mDither = 0;  // steps the interval, so that no frequency of the signal fits it for long
    double mFrequency = 0;
    int mSkipped = 0;       // readings to come that aren't settled yet
    int mUntilResults = 0;  // readings
    int mUntilSynchronised = 0, mSynchronised = 0;
    std::vector<double> mSamples;              // of this reading, in codes
    cLastValues<double, 10'000> mLastSamples;  // a second
    cLastValues<tCodeExtremes, 100> mLastExtremes;
    tMeterResults mResults;
};

}  // namespace orvista
