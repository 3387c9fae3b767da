// What the voltmeter reads, in the unit of its channel. One reading for all: each new result of the hardware makes one,
// panels and remote programs take copies.
#pragma once

#include <optional>

#include "controls/enumerations/dvm_modes.h"
#include "hardware/meters/meter_results.h"
#include "hardware/setup/vertical_scale.h"

namespace orvista::ctrl {

enum class eVoltmeterStatus { normal, clipped, noReading };

struct tVoltmeterReading {
    eVoltmeterStatus status = eVoltmeterStatus::noReading;
    eDvmModes mode = eDvmModes::acRms;
    double value = 0, resolution = 0;  // in Frequency mode those of AC RMS
    double frequency = 0, frequencyResolution = 0;
    bool hasFrequency = false;
    std::optional<double> least, most;  // of the last 18 values

    // The large number, in hertz in Frequency mode; nothing when there is none.
    std::optional<double> Shown() const;
    std::optional<double> ShownFrequency() const;
};

// A signal more than five divisions from the centre of the screen is cut off.
bool IsCutOffAbove(int highest);
bool IsCutOffBelow(int lowest);

// Makes readings of results, one after the other.
class cVoltmeterReader {
public:
    explicit cVoltmeterReader(eDvmModes mode = eDvmModes::acRms) { mReading.mode = mode; }
    void Take(const tMeterResults& results, const tVerticalScale& scale, eDvmModes mode);
    void ForgetRange();  // the next value is the least and the most
    const tVoltmeterReading& Reading() const { return mReading; }

private:
    void TakeFrequency(const tMeterResults& results);
    void TakeValue(double value);

    static constexpr int valuesKept = 18;
    tVoltmeterReading mReading;
    double mValues[valuesKept] = {};
    int mCount = 0, mNext = 0;
    int mStale = 0;  // results since the last fresh frequency
};

// The present one.
tVoltmeterReading VoltmeterReading();
void PublishVoltmeter(const tMeterResults& results, const tVerticalScale& scale, eDvmModes mode);
void ForgetVoltmeterRange();
void ForgetVoltmeterReading(eDvmModes mode);  // what comes is read in this one

}  // namespace orvista::ctrl
