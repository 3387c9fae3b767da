/*
 * Runs the module through its cProbeController: reads and checks the gains and clamp voltages in
 * its memory, switches zoom and clamp, and turns the gain in use into amperes per volt. Init has
 * to succeed before the other results mean anything, since the gains are placeholders of 1 until
 * then. The zoom and clamp states are remembered here, so a repeated setting causes no write.
 */
#include "hardware/frontend/current_probe.h"

#include <array>
#include <cmath>

#include "runtime/debug_output.h"

namespace orvista {

using namespace reg::probe;

namespace {

constexpr cProbeController::tType type{"Tessel", "K7714R.bin", errorFailure};

const char* FaultOfGains(double high, double low) {
    if (high == 0 || low == 0) return "ERROR: Zoom in and/or zoom out gain is zero\n";
    if (high == low) return "ERROR: Zoom in and zoom out gains are equal\n";
    // NaN passes both equality tests above but fails this comparison, so it is reported too. A
    // null result means that the gains are usable.
    return high > low && low > 0 && std::isfinite(high) ? nullptr : "ERROR: Zoom in gain <= zoom out gain\n";
}

const char* FaultOfClamps(double positive, double negative) {
    if (positive == 0 || negative == 0) return "ERROR: Positive and/or negative clamp voltage are zero\n";
    if (positive == negative) return "ERROR: Clamp voltages are equal\n";
    return positive > negative ? nullptr : "ERROR: Positive clamp voltage <= negative clamp voltage\n";
}

}  // namespace

cCurrentProbe::cCurrentProbe(int channel) : mController(channel, type) {}

cProbeController::eState cCurrentProbe::Init() {
    using enum cProbeController::eState;
    // These match the initial mClamped and mZoomed, by which SetClamp and SetZoom judge whether a
    // write is needed.
    const std::uint8_t rangeAndMore[] = {1, 0};  // bandwidth, range
    if (!ReadGainData()) return fails;
    if (const auto state = mController.State(); state != works) return state;
    return mController.ErrorCheck() == 0 && mController.Write(bandwidth, rangeAndMore) ? works : fails;
}

bool cCurrentProbe::ReadGainData() {
    std::array<std::uint8_t, moduleImageSize> image{};
    if (!mController.ReadMemory(gainImage, image)) return false;
    // The first two bytes are the size, high byte first: 0x01 and 0x20 make 288. It is held to the
    // image so that the sum can't run past its end.
    const std::size_t size = std::min<std::size_t>(image[0] << 8 | image[1], image.size());
    // The bytes have to sum to 0. A size that ends before the low gain's four bytes is refused
    // even if its sum is right.
    if (const int sum = SumOf(std::span(image).first(size)); sum != 0 || size < lowGain + 4) {
        DebugPrintf("Gain/Offset data checksum error: 0x%X\n", sum);
        return false;
    }
    mHighGain = FloatAt(image, highGain);
    mLowGain = FloatAt(image, lowGain);
    mClamps = {FloatAt(image, negativeClamp), FloatAt(image, positiveClamp)};
    const char* fault = FaultOfGains(mHighGain, mLowGain);
    if (!fault) fault = FaultOfClamps(mClamps.positive, mClamps.negative);
    if (fault) DebugPrintf("%s", fault);
    return !fault;
}

int cCurrentProbe::GetStatus() {
    std::uint8_t found = 0;
    if (!mController.Read(status, {&found, 1})) return noAnswer;
    // ErrorCheck is asked only when the status shows an error, and only if it confirms one does
    // the probe count as failed.
    return found & statusError && mController.ErrorCheck() != 0 ? failed : 2;
}

// The threshold that the measurement is nearest to.
eTesselRSenseModule cCurrentProbe::GetSenseModule() {
    std::uint8_t bytes[2];
    if (!mController.Read(senseResistor, bytes)) return eTesselRSenseModule::none;
    const int measured = bytes[0] << 8 | bytes[1];
    int module = 0;
    while (module < 8 && senseThresholds[module] < measured) ++module;
    // The loop stopped at the first threshold not below the measurement. Between thresholds of 100
    // and 200, 140 goes to the lower one and a tie at 150 to the upper.
    if (module > 0 && measured - senseThresholds[module - 1] < senseThresholds[module] - measured) --module;
    return eTesselRSenseModule{module};
}

bool cCurrentProbe::SetZoom(bool in) {
    if (in == mZoomed) return true;
    mZoomed = in;
    return mController.Write(range, in);
}

bool cCurrentProbe::SetClamp(bool on) {
    if (on == mClamped) return true;
    mClamped = on;
    return mController.Write(bandwidth, on);
}

double cCurrentProbe::AmperesPerVolt(bool second) const {
    // The second output has the other gain: zoomed in, the first has the high gain and the second
    // the low one.
    const double gain = mZoomed != second ? mHighGain : mLowGain;
    const double sensitivity = gain * mOhms;
    // A gain of 50 over 0.1 ohm gives 5 V/A, hence 0.2 A/V. A product that is zero, infinite or
    // NaN gives 1 instead of a useless quotient.
    return std::isnormal(sensitivity) && mOhms < 1e300 ? 1 / sensitivity : 1;
}

}  // namespace orvista
