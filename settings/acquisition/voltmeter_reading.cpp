/*
 * Turns the hardware's meter results, given in converter codes, into readings in the channel's
 * unit. One reader, shared by the whole program and guarded by a mutex, holds the present reading
 * and the recent values behind its least and most. PublishVoltmeter feeds it, VoltmeterReading
 * copies it out, and the two Forget functions clear part or all of it. Take doesn't clear the
 * least and most when the mode changes; ForgetVoltmeterReading does.
 */
#include "settings/acquisition/voltmeter_reading.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "runtime/number_rounding.h"

namespace orvista::ctrl {
namespace {

// Both limits count as cut off themselves: 253 and 3 are clipped, 252 and 4 are not.
constexpr int highLimit = 253, lowLimit = 3;
constexpr double secondsPerResult = 0.16;

struct tPublished {
    std::mutex lock;
    cVoltmeterReader reader;
};
// Built on the first call, which the language makes safe between threads, so it doesn't matter
// which static object asks first.
tPublished& Published() {
    static tPublished published;
    return published;
}

// AC RMS needs no zero point, just the size of a code. DC RMS moves the mean square to the code of
// zero volts: samples 126 and 130 around ground 128 have mean 128 and mean square 16388, so 16388
// - 32768 + 16384 = 4, a root of 2 codes. Rounding may push a tiny square below zero, hence the
// max before the root.
double ValueOf(const tMeterResults& results, const tVerticalScale& scale, eDvmModes mode) {
    const double perCode = std::abs(scale.voltsPerCode);
    if (mode == eDvmModes::dc) return scale.Volts(results.mean);
    if (mode != eDvmModes::dcRms) return results.acRms * perCode;
    const double ground = scale.Code(0);
    const double square = results.meanSquare - 2 * ground * results.mean + ground * ground;
    return std::sqrt(std::max(square, 0.0)) * perCode;
}

}  // namespace

bool IsCutOffAbove(int highest) {
    return highest >= highLimit;
}
bool IsCutOffBelow(int lowest) {
    return lowest <= lowLimit;
}

// A clipped reading still holds its value, but shows nothing.
std::optional<double> tVoltmeterReading::Shown() const {
    if (mode == eDvmModes::frequency) return ShownFrequency();
    return status == eVoltmeterStatus::normal ? std::optional(value) : std::nullopt;
}

std::optional<double> tVoltmeterReading::ShownFrequency() const {
    return status == eVoltmeterStatus::normal && hasFrequency ? std::optional(frequency) : std::nullopt;
}

// Two periods of a slow signal may pass until it is counted again.
void cVoltmeterReader::TakeFrequency(const tMeterResults& results) {
    mReading.frequency = results.frequency;
    mReading.frequencyResolution = results.frequencyResolution;
    if (results.isFresh) {
        mStale = 0;
        mReading.hasFrequency = results.frequency > 0;
        return;
    }
    ++mStale;
    // At 0.5 Hz two periods last 4 s, or 25 results, plus one makes 26; at 10 Hz the minimum of 18
    // applies. The cap at 1e6 keeps the conversion to int in range for frequencies near zero.
    const double periods = results.frequency > 0 ? 2 / (results.frequency * secondsPerResult) + 1 : 0;
    if (mStale > std::max(valuesKept, static_cast<int>(std::min(periods, 1e6)))) mReading.hasFrequency = false;
}

// A ring: after 18 values the oldest is overwritten. Slots fill from 0, so the first mCount are
// the valid ones, in whatever order.
void cVoltmeterReader::TakeValue(double value) {
    mValues[mNext] = value;
    mNext = (mNext + 1) % valuesKept;
    mCount = std::min(mCount + 1, valuesKept);
    const auto [least, most] = std::minmax_element(mValues, mValues + mCount);
    mReading.least = *least;
    mReading.most = *most;
}

void cVoltmeterReader::ForgetRange() {
    // Both go to zero together, or the first mCount slots would bring back old values.
    mCount = mNext = 0;
    mReading.least = mReading.most = std::nullopt;
}

void cVoltmeterReader::Take(const tMeterResults& results, const tVerticalScale& scale, eDvmModes mode) {
    const double perCode = std::abs(scale.voltsPerCode);
    const bool isCutOff = IsCutOffAbove(results.highest) || IsCutOffBelow(results.lowest);
    mReading.status = isCutOff ? eVoltmeterStatus::clipped : eVoltmeterStatus::normal;
    mReading.mode = mode;
    mReading.value = ValueOf(results, scale, mode);
    const double unsure = perCode * (mode == eDvmModes::dc ? results.meanResolution : results.rmsResolution);
    mReading.resolution = Pow10(DecadeExponentOf(unsure));
    TakeFrequency(results);
    // A clipped value would falsify the least and most, so it is left out of them.
    if (!isCutOff) TakeValue(mReading.value);
}

tVoltmeterReading VoltmeterReading() {
    const std::scoped_lock hold(Published().lock);
    // The copy is finished before the lock is released, so a caller can't see a half-written
    // reading.
    return Published().reader.Reading();
}

void PublishVoltmeter(const tMeterResults& results, const tVerticalScale& scale, eDvmModes mode) {
    const std::scoped_lock hold(Published().lock);
    Published().reader.Take(results, scale, mode);
}

void ForgetVoltmeterRange() {
    const std::scoped_lock hold(Published().lock);
    Published().reader.ForgetRange();
}

void ForgetVoltmeterReading(eDvmModes mode) {
    const std::scoped_lock hold(Published().lock);
    // A new reader also drops the frequency, the count of stale results and the status, which
    // returns to noReading.
    Published().reader = cVoltmeterReader(mode);
}

}  // namespace orvista::ctrl
