/*
 * Keeps the frame block, factory block and calibration state that the program shares, and computes
 * a model's default factors. FrameCal() fills its block through SetDefaultFactors at the first
 * call, so readers find usable values from the start. SetDefaultFactors clears all but the header
 * and then fills the block group by group; what it doesn't write afterwards stays zero. ChanCal
 * and GetCalStatus look into the shared blocks at each call, so new factors count at once.
 */
#include "hardware/frontend/calibration_factors.h"

#include <algorithm>

#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Ascending by gain index, with some equal neighbours. ChooseCoarseGain takes the first entry that
// is large enough, so the order must hold.
constexpr float fullScale[] = {0.05f, 0.08f,  0.08f,  0.129f, 0.129f, 0.208f, 0.262f, 0.262f,
                               0.42f, 0.482f, 0.482f, 0.779f, 0.957f, 1.255f, 1.55f,  2.5f};
// Falling, as the search in TrigLevelToDac needs. The first step of 0.08787 V takes 243 codes at
// the default fine slope of -2770 codes per volt, so a fine code of 0 to 255 spans it without a
// gap.
constexpr double comparatorLevels[] = {0.54598, 0.45811,  0.37094,  0.28328,  0.19698,  0.10919,
                                       0.02576, -0.06219, -0.14816, -0.23574, -0.32277, -0.41038};

void SetVerticalDefaults(tChanCal& cal, const tPlatformProfile& model) {
    for (auto& limit : cal.maxRange)
        for (auto& path : limit)
            for (auto& gains : path)
                for (int gain = 0; gain < 16; ++gain) gains[gain] = fullScale[gain];
    // A vernier of 1 gives 0.5, which SetGain cuts to code 0; 2 gives 255.5, which it clamps to
    // 255.
    cal.vernGain = {-254.5, 255, 0};
    const bool tenToOne = model.bandwidthMHz == 1000;
    cal.attenCoeff[0][0] = {0, 1};
    cal.attenCoeff[0][1] = {0.010977, 0.04};
    cal.attenCoeff[1][0] = {-0.0005, 1};
    cal.attenCoeff[1][1] = tenToOne ? tCalLine{0.01, 0.1} : tCalLine{0.010977, 0.04};
    cal.offsetCoeff = {5.28, -4.03e-5};
    if (!model.HasFiftyOhm()) std::copy_n(cal.attenCoeff[0], 2, cal.attenCoeff[1]);
    const bool tarnik = model.platform == ePlatform::tarnik;
    cal.offsetRange[0] = 1;
    cal.offsetRange[1] = tarnik ? 3.92f : 12.83f;
    cal.offsetRange[2] = tarnik ? 16.625f : 1;
    cal.flatness[0][0] = 121;
    cal.flatness[0][1] = 102;
    cal.flatness[1][0] = 119;
    cal.flatness[1][1] = 122;
    for (tCalLine& mode : cal.adcCoeff) mode = {0, 1};
}

void SetTriggerDefaults(tChanCal& cal) {
    cal.hysteresis[0] = 39;
    cal.hysteresis[1] = 62;
    for (int comparator = 0; comparator < 2; ++comparator) {
        std::copy(std::begin(comparatorLevels), std::end(comparatorLevels), cal.trigMsb[comparator]);
        cal.trigLsbCoeff[comparator] = {0, -2770};
        cal.trigDcVernOffset[comparator][0] = {0.019, 0, 3e-8};
        cal.trigDcVernOffset[comparator][1] = {0.019, 0, 2e-8};
        std::ranges::copy(std::initializer_list<double>{1, 1, 1.011}, cal.trigGain[comparator]);
        std::ranges::copy(std::initializer_list<double>{0, 0, 0.002}, cal.trigHfOffset[comparator]);
        std::ranges::copy(std::initializer_list<double>{0, -0.005, -0.01}, cal.trigLfOffset[comparator]);
    }
}

void SetConverterDefaults(tZirraCalData& converters) {
    constexpr float weights[] = {3, 6, 12, 19, 30, 46, 69, 111, 184, 306, 506, 788, 1024};
    for (tZirraCalSet& set : converters.sets)
        for (auto& chip : set.weights)
            for (auto& slice : chip) std::copy(std::begin(weights), std::end(weights), slice);
}

void SetDelayDefaults(tFrameCal& block) {
    const auto fill = [](auto& words, std::int32_t value) { std::fill(std::begin(words), std::end(words), value); };
    for (int source = 0; source < 5; ++source) {
        fill(block.trigDelays.edge[source], -51200);
        fill(block.trigDelays.timeout[source], -52500);
        fill(block.trigDelays.runt[source], -51000);
        block.trigDelays.edge[source][0] = -51300;
        block.trigDelays.timeout[source][0] = -53100;
    }
    fill(block.trigDelays.setupHold, -52500);
    fill(block.patternDelays.pattern, -50000);
    fill(block.patternDelays.patternMixed, -79000);
    fill(block.patternDelays.state, -50000);
    fill(block.patternDelays.timerMixed, -61000);
    block.pattern = {{0, 2.5e-9}, {0, 70e-12}, 0};
    block.interpolatorPreDelay = 16;
}

void SetWaveGenDefaults(tWaveGenCal& cal) {
    constexpr double outputDivider = 4.48, amplitudes[] = {6.9, 1.725, 0.43125, 0.1078125};
    for (int filter = 0; filter < 2; ++filter)
        for (int range = 0; range < 8; ++range) {
            const bool divided = range >= 4;
            // The upper four ranges repeat the amplitudes behind the divider: 6.9 V becomes 1.54 V
            // at range 4. The offset slope grows by the same 4.48, from 38721 to 173470.08 codes
            // per volt.
            cal.amplitude[filter][range] = amplitudes[range % 4] / (divided ? outputDivider : 1);
            cal.offset[filter][range] = {133376, divided ? 173470.08 : 38721};
        }
}

void SetCalibratorDefaults(tFrameCal& block, bool entry) {
    for (tZirraCalibratorCal& cal : block.calibrator) {
        // With a slope of zero, whatever level is asked for gives code 131072.
        cal.level = {131072, 0};
        cal.acOffsetCode = 131072;
        cal.dcGain = 10;
        cal.dcVernier = 10;
        cal.acGain = entry ? 9 : 10;
        cal.acVernier = 128;
    }
}

}  // namespace

void SetDefaultFactors(tFrameCal& block) {
    const tPlatformProfile& model = PlatformProfile();
    // Clearing the block takes the header along, hence the copy. The clearing must come before the
    // helpers, which leave factors such as offsetError alone and count on their being zero.
    const tCalHeader header = block.header;
    block = {};
    block.header = header;
    block.trigTimer = {300e6, 0.8e-9, 0.8e-9, 40e-12, 40e-12, 1e-9,    40e-12, 0,   5e-9,
                       100,   2e10,   25e-9,  -17e-9, 70e-12, 300e-12, 2e-9,   4e-9};
    SetConverterDefaults(block.converters);
    constexpr int options = sizeof block.extTrigZero / sizeof(tF32);
    std::fill_n(&block.extTrigZero[0][0][0][0], options, 131072.0f);
    for (tU32& code : block.podZero) code = 0x20000;
    SetWaveGenDefaults(block.waveGen);
    std::ranges::fill(block.overVoltage, 0x78);
    for (tChanCal& channel : block.channels) {
        SetVerticalDefaults(channel, model);
        SetTriggerDefaults(channel);
    }
    SetDelayDefaults(block);
    SetCalibratorDefaults(block, model.platform == ePlatform::braskEntry);
}

void SetDefaultFactors(tFactoryCal& block) {
    block.digitalDelay = 0;
}

tFrameCal& FrameCal() {
    // SetDefaultFactors and its helpers must write through their argument: a call of FrameCal()
    // from there would re-enter this initialization, which C++ leaves undefined. The header starts
    // as zeros, so the status is uncalibrated.
    static tFrameCal block = [] {
        tFrameCal factors{};
        SetDefaultFactors(factors);
        return factors;
    }();
    return block;
}

tFactoryCal& FactoryCal() {
    static tFactoryCal block{};
    return block;
}

const tChanCal& ChanCal(eChanId channel) {
    // Other sources get the factors of channel 1, so there is a valid reference for them, too.
    return FrameCal().channels[KindOf(channel) == eSourceKind::analog ? Number(channel) : 0];
}

eCalStatus GetCalStatus() {
    const auto frame = static_cast<eCalStatus>(static_cast<std::uint32_t>(FrameCal().header.status));
    const bool needsFactory = PlatformProfile().HasDigitalChannels();
    // The frame's status goes first: 2 there gives stepAborted whatever the factory block says.
    // The factory block counts only for a calibrated frame on a model with digital channels.
    if (frame != eCalStatus::calibrated || !needsFactory || FactoryCal().header.status == 1u) return frame;
    return eCalStatus::factoryUncalibrated;
}

tCalState& CalState() {
    static tCalState state;
    return state;
}

}  // namespace orvista
