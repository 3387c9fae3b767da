// Levels of the wave generator: amplitude and offset, or high and low.
#include <algorithm>
#include <array>

#include "controls/engine.h"
#include "hardware/generator/generator_settings.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_rounding.h"
#include "runtime/number_text.h"
#include "runtime/platform_profile.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// The same voltage stays on the socket, in other numbers.
void EffFgenImpedance(cCtrl&) {
    // Setting the same load again must not scale anything, or every repeat would double or halve
    // both values.
    if (fgenImpedance == fgenImpedance.Previous()) return;
    // Into 50 Ohm only half of the open-circuit voltage arrives, so 0.5 V there reads 1 V at high
    // impedance, and back again with 0.5.
    const double factor = fgenImpedance == eFgenImp::highImpedance ? 2 : 0.5;
    fgenAmplitude.Rescale(factor);
    fgenOffset.Rescale(factor);
}

// Both the load and the signal shape the limits, which is why the control depends on these two.
void AdjFgenAmplitude(cCtrl&) {
    fgenAmplitude.SetLimits(GetAmplitudeLimits(fgenImpedance, fgenSignal));
}
void AdjFgenOffset(cCtrl&) {
    fgenOffset.SetLimits(GetOffsetLimits(fgenImpedance, fgenSignal));
}

// --- High and low level: amplitude and offset in other numbers. What was asked for one of them is kept until amplitude
// or offset are set themselves, so that both are reached in either order.

double Level(int side) {
    // Side 1 gives the high level and -1 the low one: 0.5 V around 0 makes 0.25 and -0.25. Both
    // are rounded as fgenHighLevel is.
    const Limits& limits = fgenHighLevel.GetLimits();
    return RoundToResolution(fgenOffset + side * fgenAmplitude / 2, limits.resolution, fgenHighLevel.Digits());
}
// While a setup is recalled no level counts as entered, so amplitude and offset decide.
bool IsEntered(const cCtrl& level) {
    return level.WasSet() && !CtrlSys().recalling;
}
// Tells them apart by address: whatever is not fgenHighLevel is taken for the low level.
cF64Ctrl& OtherLevel(const cCtrl& level) {
    return &level == &fgenHighLevel ? fgenLowLevel : fgenHighLevel;
}

// What the output can make while the other level stays at `other`.
void SetLevelRange(cF64Ctrl& level, double other) {
    // Two rules hold at once: high minus low must be a possible amplitude, and half their sum a
    // possible offset. With amplitudes from 0.02 to 5, offsets of ±1.5 and the low level at -0.25,
    // the high one may go from -0.23 (amplitude) to 3.25 (offset).
    const Limits &amplitudes = fgenAmplitude.GetLimits(), &offsets = fgenOffset.GetLimits();
    const bool isHigh = &level == &fgenHighLevel;
    level.SetRange(std::max(other + (isHigh ? amplitudes.min : -amplitudes.max), 2 * offsets.min - other),
                   std::min(other + (isHigh ? amplitudes.max : -amplitudes.min), 2 * offsets.max - other));
}

// Measured from the low level that amplitude and offset give, not from the value that fgenLowLevel
// holds.
void AdjFgenHighLevel(cCtrl&) {
    SetLevelRange(fgenHighLevel, Level(-1));
}
void AdjFgenLowLevel(cCtrl&) {
    SetLevelRange(fgenLowLevel, Level(1));
}

// An entered level is held to its range. Otherwise it is replaced by what amplitude and offset
// give, so it follows them.
eCheck ChkFgenHighLevel(cCtrl&) {
    return IsEntered(fgenHighLevel) ? fgenHighLevel.StandardCheck() : fgenHighLevel.CheckInstead(Level(1));
}
eCheck ChkFgenLowLevel(cCtrl&) {
    return IsEntered(fgenLowLevel) ? fgenLowLevel.StandardCheck() : fgenLowLevel.CheckInstead(Level(-1));
}

void EffFgenLevel(cCtrl& control) {
    // A level that merely followed amplitude and offset must not write them back.
    if (!IsEntered(control)) return;
    auto& level = static_cast<cF64Ctrl&>(control);
    cF64Ctrl& other = OtherLevel(level);
    // The other level's range moves with this one, so what was asked for it is checked once more.
    // A request that did not fit before may fit now.
    SetLevelRange(other, level);
    other.CheckInstead(other.Requested());
    // Amplitude and offset are not written here but in EffFgenLevelConfig, from both levels after
    // they have been checked.
    fgenLevelConfig.Set(quiet);
}

// Between two steps the offset takes the lower one, so that the levels become what they were set to.
void EffFgenLevelConfig(cCtrl&) {
    // The mark byPartner tells EffFgenAmplitudeAndOffset that the levels are the origin, so that
    // it leaves their requests alone.
    fgenAmplitude.Set(fgenHighLevel - fgenLowLevel, quiet | byPartner);
    // Levels of 0.3001 and 0 have their middle at 0.15005, between two steps of 1e-4. Taking one
    // step off the sum first gives 0.1500.
    fgenOffset.Set((fgenHighLevel + fgenLowLevel - fgenOffset.GetLimits().resolution) / 2, quiet | byPartner);
}

void EffFgenAmplitudeAndOffset(cCtrl& control) {
    // Comes before the return, since the arbitrary waveform has to follow even when the change
    // came from the levels.
    FollowGenerator(control);
    if (control.Is(byPartner)) return;
    // Amplitude or offset was set directly: the levels derived from them replace whatever had been
    // asked for the levels.
    fgenHighLevel.Request(Level(1));
    fgenLowLevel.Request(Level(-1));
}

// --- Levels of logic families

struct tPreset {
    // The address of the control is the key by which PresetOf finds the row.
    const cMntCtrl* control;
    double low, high, highAt50Ohm;
};

std::array<tPreset, 5> Presets() {
    // Only the high level at 50 Ohm depends on the platform, and for CMOS 5V not even that: it
    // stays at 5 V, and CanPresetLevels finds out whether the limits have room for it.
    const bool isLarge = PlatformProfile().platform == ePlatform::tarnik;
    constexpr double tooHigh = 5;
    return {{{&fgenPresetTtl, 0, 5, isLarge ? 5 : 2.5},
             {&fgenPresetCmos5, 0, 5, tooHigh},
             {&fgenPresetCmos33, 0, 3.3, isLarge ? 3.3 : 2.5},
             {&fgenPresetCmos25, 0, 2.5, 2.5},
             {&fgenPresetEcl, -1.7, -0.9, isLarge ? -0.9 : -0.8}}};
}

// The control must be one of the five in the table, as the result of the search is used without a
// test. The caller gets a copy whose high level already suits the load.
tPreset PresetOf(const cCtrl& control) {
    const auto presets = Presets();
    tPreset preset = *std::ranges::find(presets, &control, &tPreset::control);
    if (fgenImpedance == eFgenImp::fiftyOhm) preset.high = preset.highAt50Ohm;
    return preset;
}

void EffFgenPreset(cCtrl& control) {
    const tPreset preset = PresetOf(control);
    // Tested before the first Set, so that a refused preset leaves amplitude and offset as they
    // were.
    if (!CanPresetLevels(control)) return hooks::showMessage({eMessage::notAvailable});
    // For ECL at high impedance, -1.7 and -0.9 become an amplitude of 0.8 and an offset of -1.3.
    fgenAmplitude.Set(preset.high - preset.low);
    fgenOffset.Set((preset.high + preset.low) / 2);
    // At 50 Ohm, TTL and the 5 V and 3.3 V presets show the message about the load instead of the
    // one with the levels.
    const bool isReduced =
        fgenImpedance == eFgenImp::fiftyOhm && preset.control != &fgenPresetCmos25 && preset.control != &fgenPresetEcl;
    if (isReduced) return hooks::showMessage({eMessage::ttlInto50Ohm});
    const auto text = [](double level) { return FormatNumber(level, 0.1, 2, readoutText, volts); };
    hooks::showMessage({.id = eMessage::levelsPreset, .texts = {text(preset.low), text(preset.high)}});
}

}  // namespace

bool CanPresetLevels(const cCtrl& control) {
    // DC has no second level, so no preset can apply to it.
    if (fgenSignal == eFgenSig::dc) return false;
    const tPreset preset = PresetOf(control);
    // Both have to fit: CMOS 3.3V at high impedance needs room for an amplitude of 3.3 and an
    // offset of 1.65. Nothing is changed by asking.
    return fgenAmplitude.Accepts(preset.high - preset.low) && fgenOffset.Accepts((preset.high + preset.low) / 2);
}

// clang-format off
cEnumCtrl<eFgenImp> fgenImpedance({
    .group = Group::waveGen, .index = 1, .name = "fgenImpedance", .label = "Fgen Impedance",
    .initial = eFgenImp::highImpedance, .attributes = factoryDefaultOnly,
    .onChange = EffFgenImpedance,
});
// The limits written here are replaced by AdjFgenAmplitude when load or signal change.
cF64Ctrl fgenAmplitude({
    .group = Group::waveGen, .index = 2, .name = "fgenAmplitude", .label = "Fgen Amplitude", .initial = 0.5,
    .limits = {0.02, 5.0, 1e-4}, .digits = 7, .format = voltsPeakToPeak, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenImpedance, &fgenSignal},
    .adjustLimits = AdjFgenAmplitude, .onChange = EffFgenAmplitudeAndOffset,
});
cF64Ctrl fgenOffset({
    .group = Group::waveGen, .index = 3, .name = "fgenOffset", .label = "Fgen Offset", .limits = {-1.5, 1.5, 1e-4},
    .digits = 7, .format = volts, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenImpedance, &fgenSignal},
    .adjustLimits = AdjFgenOffset, .onChange = EffFgenAmplitudeAndOffset,
});
cF64Ctrl fgenHighLevel({
    .group = Group::waveGen, .index = 4, .name = "fgenHighLevel", .label = "Fgen High Level", .initial = 0.25,
    .limits = {-2.5, 2.5, 1e-4}, .digits = 7, .format = volts, .attributes = notRecalled,
    .dependsOn = {&fgenImpedance, &fgenAmplitude, &fgenOffset},
    .adjustLimits = AdjFgenHighLevel, .check = ChkFgenHighLevel, .onChange = EffFgenLevel,
});
cF64Ctrl fgenLowLevel({
    .group = Group::waveGen, .index = 5, .name = "fgenLowLevel", .label = "Fgen Low Level", .initial = -0.25,
    .limits = {-2.5, 2.5, 1e-4}, .digits = 7, .format = volts, .attributes = notRecalled,
    .dependsOn = {&fgenImpedance, &fgenAmplitude, &fgenOffset},
    .adjustLimits = AdjFgenLowLevel, .check = ChkFgenLowLevel, .onChange = EffFgenLevel,
});
// A step of its own, so that one routine turns the pair of levels into amplitude and offset,
// whichever level was entered.
cMntCtrl fgenLevelConfig({
    .group = Group::waveGen, .index = 6, .name = "fgenLevelConfig", .label = "Fgen Level Config",
    .onChange = EffFgenLevelConfig,
});
// EffFgenPreset serves all five presets. Another one needs a row in Presets() too, or PresetOf
// will not find it.
cMntCtrl fgenPresetTtl({
    .group = Group::waveGen, .index = 14, .name = "fgenPresetTtl", .label = "Fgen Preset TTL", .onlyWhenSet = true,
    .onChange = EffFgenPreset,
});
cMntCtrl fgenPresetCmos5({
    .group = Group::waveGen, .index = 15, .name = "fgenPresetCmos5", .label = "Fgen Preset CMOS 5V",
    .onlyWhenSet = true, .onChange = EffFgenPreset,
});
cMntCtrl fgenPresetCmos33({
    .group = Group::waveGen, .index = 16, .name = "fgenPresetCmos33", .label = "Fgen Preset CMOS 3.3V",
    .onlyWhenSet = true, .onChange = EffFgenPreset,
});
cMntCtrl fgenPresetCmos25({
    .group = Group::waveGen, .index = 17, .name = "fgenPresetCmos25", .label = "Fgen Preset CMOS 2.5V",
    .onlyWhenSet = true, .onChange = EffFgenPreset,
});
cMntCtrl fgenPresetEcl({
    .group = Group::waveGen, .index = 18, .name = "fgenPresetEcl", .label = "Fgen Preset ECL", .onlyWhenSet = true,
    .onChange = EffFgenPreset,
});
// clang-format on

}  // namespace orvista::ctrl
