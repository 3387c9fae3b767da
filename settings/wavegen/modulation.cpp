// How the wave generator's signal is modulated.
#include <algorithm>

#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

void AdjWgenModState(cCtrl&) {
    using enum eFgenSig;
    // Square and DC are not among the carriers, so modulation cannot be on with them.
    constexpr cSet<eFgenSig> carriers{sine, ramp, sinc, exponentialRise, exponentialFall, cardiac};
    // Lifts the ban that an earlier signal may have left; without it, modulation would stay
    // forbidden after a return to sine.
    wgenModState.AllowAll();
    if (!carriers.IsMember(fgenSignal)) wgenModState.Forbid(eState::on);
}

// The lowest frequency is 0; the highest one follows from the generator's steps.
void AdjWgenModFmDev(cCtrl&) {
    // Up to about 1.41 MHz the carrier itself is the bound, so that the frequency does not fall
    // below 0: 1 kHz allows 1 kHz. Above that 2e12 / carrier is smaller: 10 MHz allows 200 kHz.
    // The outer max keeps the range from turning over with carriers below 1 Hz.
    const double carrier = fgenFrequency;
    wgenModFmDev.SetRange(1, std::max(1.0, std::min(carrier, 2e12 / carrier)));
}

// The hop frequency is at least twice the rate: 1 kHz gives 2 kHz, and the highest rate of 20 kHz
// gives 40 kHz. The upper end uses the limit of fgenFrequency, not its present value, and never
// exceeds 10 MHz.
void AdjWgenModFskHopFreq(cCtrl&) {
    wgenModFskHopFreq.SetRange(2 * wgenModFskRate, std::min(fgenFrequency.GetLimits().max, 10e6));
}

}  // namespace

// clang-format off
cEnumCtrl<eState> wgenModState({
    .group = Group::waveGen, .index = 32, .name = "wgenModState", .label = "Wgen Mod State",
    .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal},
    .adjustLimits = AdjWgenModState,
});
cEnumCtrl<eWgenMod> wgenModType({
    .group = Group::waveGen, .index = 33, .name = "wgenModType", .label = "Wgen Mod Type", .initial = eWgenMod::am,
    .attributes = factoryDefaultOnly,
});
// Shares the enumeration of the carrier signals, but only three of them can modulate.
cEnumCtrl<eFgenSig> wgenModSignal({
    .group = Group::waveGen, .index = 34, .name = "wgenModSignal", .label = "Wgen Mod Signal",
    .initial = eFgenSig::sine, .allowed = {eFgenSig::sine, eFgenSig::square, eFgenSig::ramp},
    .attributes = factoryDefaultOnly,
});
cF64Ctrl wgenModAmFreq({
    .group = Group::waveGen, .index = 35, .name = "wgenModAmFreq", .label = "Wgen Mod AM Freq", .initial = 1000.0,
    .limits = {1.0, 20000, 1.0}, .digits = 5, .format = hertz, .attributes = factoryDefaultOnly,
});
cI32Ctrl wgenModAmDepth({
    .group = Group::waveGen, .index = 36, .name = "wgenModAmDepth", .label = "Wgen Mod AM Depth", .initial = 100,
    .limits = {0, 100, 1}, .format = percents, .attributes = factoryDefaultOnly,
});
cI32Ctrl wgenModSymmetry({
    .group = Group::waveGen, .index = 37, .name = "wgenModSymmetry", .label = "Wgen Mod Symmetry", .initial = 50,
    .limits = {0, 100, 1}, .format = percents, .attributes = factoryDefaultOnly,
});
cF64Ctrl wgenModFmFreq({
    .group = Group::waveGen, .index = 38, .name = "wgenModFmFreq", .label = "Wgen Mod FM Freq", .initial = 1000.0,
    .limits = {1.0, 20000, 1.0}, .digits = 5, .format = hertz, .attributes = factoryDefaultOnly,
});
// AdjWgenModFmDev narrows the upper limit to what the present carrier allows, hence the dependence
// on fgenFrequency.
cF64Ctrl wgenModFmDev({
    .group = Group::waveGen, .index = 39, .name = "wgenModFmDev", .label = "Wgen Mod FM Dev", .initial = 1000.0,
    .limits = {1.0, 10000000, 1.0}, .digits = 8, .format = hertz, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenFrequency, &fgenSignal},
    .adjustLimits = AdjWgenModFmDev,
});
cF64Ctrl wgenModFskHopFreq({
    .group = Group::waveGen, .index = 40, .name = "wgenModFskHopFreq", .label = "Wgen Mod FSK Hop Freq",
    .initial = 1000.0, .limits = {10000, 10000000, 1}, .digits = 8, .format = hertz, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal, &wgenModFskRate},
    .adjustLimits = AdjWgenModFskHopFreq,
});
// A change here moves the lower limit of wgenModFskHopFreq, which depends on it.
cF64Ctrl wgenModFskRate({
    .group = Group::waveGen, .index = 41, .name = "wgenModFskRate", .label = "Wgen Mod FSK Rate", .initial = 1000.0,
    .limits = {1.0, 20000, 1.0}, .digits = 5, .format = hertz, .attributes = factoryDefaultOnly,
});
// clang-format on

}  // namespace orvista::ctrl
