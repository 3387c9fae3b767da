// What the settings of a probe can be. Its kind stands in probe_id.h.
#pragma once

#include "controls/enumeration.h"
#include "controls/enumerations/state.h"

namespace orvista {

// clang-format off
/// The tip of a probe that takes several. Files and screens call some of them other than they are.
enum class eProbeHead {
    none, singleEnded, differential, singleEnded6dB, differential6dB, singleEnded12dB, differential12dB,
    singleEnded20dB, differential20dB
};
inline constexpr tEnumEntry probeHeadValues[] = {
    {eProbeHead::none, {4040, "No Head"}, "none"},
    {eProbeHead::singleEnded, {4041, "10:1 Single-Ended Browser"}, "10-1SeBrwsr", "SEND"},
    {eProbeHead::differential, {4042, "10:1 Differential Browser"}, "10-1DiffBrwsr", "DIFF"},
    {eProbeHead::singleEnded6dB, {4043, "10:1 (+6dB) Single-Ended Browser"}, "10-1SeBrwsr6db", "SEND6"},
    {eProbeHead::differential6dB, {4044, "10:1 (+6dB) Differential Browser"}, "10-1DfBrwsr6db", "DIFF6"},
    {eProbeHead::singleEnded12dB, {4045, "10:1 (+12dB) Single-Ended Browser"}, "10-1SeBrwsr12db", "SEND12"},
    {eProbeHead::differential12dB, {4046, "10:1 (+12dB) Differential Browser"}, "10-1DfBrwsr12db", "DIFF12"},
    {eProbeHead::singleEnded20dB, {4047, "10:1 (+20dB) Single-Ended Browser"}, "10-1SeBrwsr20db", "SEND20"},
    {eProbeHead::differential20dB, {4048, "10:1 (+20dB) Differential Browser"}, "10-1DfBrwsr20db", "DIFF20"},
};
constexpr tEnumTable Values(eProbeHead) {
    return probeHeadValues;
}

/// How a differential probe is used: an on/off setting with words of its own.
inline constexpr tEnumEntry probeDiffModeValues[] = {
    {eState::off, {4049, "Single"}, "single"},
    {eState::on, {4050, "Diff"}, "diff"},
};

/// What a smart probe passes on of its two sides.
enum class eLcapTevraMode { differential, differentialSingle, sideA, sideB, commonMode, none };
inline constexpr tEnumEntry lcapTevraModeValues[] = {
    {eLcapTevraMode::none, text::none, "none"},
    {eLcapTevraMode::differential, {4051, "Differential"}, "differential"},
    {eLcapTevraMode::differentialSingle, {4052, "Diff. Single"}, "differentialSingle", "DSINgle"},
    {eLcapTevraMode::sideA, {4053, "Single-ended A"}, "sideA", "SIDA"},
    {eLcapTevraMode::sideB, {4054, "Single-ended B"}, "sideB", "SIDB"},
    {eLcapTevraMode::commonMode, {4055, "Common Mode"}, "commonMode"},
};
constexpr tEnumTable Values(eLcapTevraMode) {
    return lcapTevraModeValues;
}

/// What the button of a smart probe does.
enum class eLcapButton {
    none, headlight, tevraMode, runStop, single, clearDisplay, autoscale, forceTrigger, quickAction, noAction
};
inline constexpr tEnumEntry lcapButtonValues[] = {
    {eLcapButton::none, text::none, "none"},
    {eLcapButton::headlight, {4056, "Headlight"}, "headlight"},
    {eLcapButton::tevraMode, {4057, "TevraMode"}, "TevraMode"},
    {eLcapButton::runStop, {4058, "Run/Stop"}, "runStop"},
    {eLcapButton::single, {4059, "Single"}, "single"},
    {eLcapButton::clearDisplay, {4060, "Clear Disp"}, "clearDisp"},
    {eLcapButton::autoscale, {4061, "Autoscale"}, "autoscale"},
    {eLcapButton::forceTrigger, {4062, "Force Trigger"}, "forceTrigger"},
    {eLcapButton::quickAction, {4063, "Quick Action"}, "quickAction"},
    {eLcapButton::noAction, {4064, "No Action"}, "noAction"},
};
constexpr tEnumTable Values(eLcapButton) {
    return lcapButtonValues;
}
// clang-format on

/// The sense resistor of a current probe: built-in ones, or one whose resistance the user tells.
enum class eTesselRSenseModule {
    ohm0_1 = 0,
    ohm0_02 = 2,
    user = 3,  // 3 to 7
    none = 8
};

/// The steps of the guided check of a passive probe.
enum class eProbeCheck {
    idle,
    start,
    measureAttenuation,
    badSignal,
    badAttenuation,
    newAttenuation,
    checkCompensation,
    adjustCompensation,
    end,
    canceled
};

}  // namespace orvista
