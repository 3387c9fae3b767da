// What the settings of a probe can be. Its kind stands in probe_id.h.
#pragma once

#include "controls/enumeration.h"
#include "controls/enumerations/state.h"

namespace orvista {

// clang-format off
// The tip of a probe that takes several. Files and screens call some of them other than they are.
enum class eProbeHead {
    none, singleEnded, differential, singleEnded6dB, differential6dB, singleEnded12dB, differential12dB,
    singleEnded20dB, differential20dB
};
inline constexpr tEnumEntry probeHeadValues[] = {
    {eProbeHead::none, "No Head", "none"},
    {eProbeHead::singleEnded, "10:1 Single-Ended Browser", "10-1SeBrwsr", "SEND"},
    {eProbeHead::differential, "10:1 Differential Browser", "10-1DiffBrwsr", "DIFF"},
    {eProbeHead::singleEnded6dB, "10:1 (+6dB) Single-Ended Browser", "10-1SeBrwsr6db", "SEND6"},
    {eProbeHead::differential6dB, "10:1 (+6dB) Differential Browser", "10-1DfBrwsr6db", "DIFF6"},
    {eProbeHead::singleEnded12dB, "10:1 (+12dB) Single-Ended Browser", "10-1SeBrwsr12db", "SEND12"},
    {eProbeHead::differential12dB, "10:1 (+12dB) Differential Browser", "10-1DfBrwsr12db", "DIFF12"},
    {eProbeHead::singleEnded20dB, "10:1 (+20dB) Single-Ended Browser", "10-1SeBrwsr20db", "SEND20"},
    {eProbeHead::differential20dB, "10:1 (+20dB) Differential Browser", "10-1DfBrwsr20db", "DIFF20"},
};
constexpr tEnumTable Values(eProbeHead) {
    return probeHeadValues;
}

// How a differential probe is used: an on/off setting with words of its own.
inline constexpr tEnumEntry probeDiffModeValues[] = {
    {eState::off, "Single", "single"},
    {eState::on, "Diff", "diff"},
};

// What a smart probe passes on of its two sides.
enum class eLcapTevraMode { differential, differentialSingle, sideA, sideB, commonMode, none };
inline constexpr tEnumEntry lcapTevraModeValues[] = {
    {eLcapTevraMode::none, text::none, "none"},
    {eLcapTevraMode::differential, "Differential", "differential"},
    {eLcapTevraMode::differentialSingle, "Diff. Single", "differentialSingle", "DSINgle"},
    {eLcapTevraMode::sideA, "Single-ended A", "sideA", "SIDA"},
    {eLcapTevraMode::sideB, "Single-ended B", "sideB", "SIDB"},
    {eLcapTevraMode::commonMode, "Common Mode", "commonMode"},
};
constexpr tEnumTable Values(eLcapTevraMode) {
    return lcapTevraModeValues;
}

// What the button of a smart probe does.
enum class eLcapButton {
    none, headlight, tevraMode, runStop, single, clearDisplay, autoscale, forceTrigger, quickAction, noAction
};
inline constexpr tEnumEntry lcapButtonValues[] = {
    {eLcapButton::none, text::none, "none"},
    {eLcapButton::headlight, "Headlight", "headlight"},
    {eLcapButton::tevraMode, "TevraMode", "TevraMode"},
    {eLcapButton::runStop, "Run/Stop", "runStop"},
    {eLcapButton::single, "Single", "single"},
    {eLcapButton::clearDisplay, "Clear Disp", "clearDisp"},
    {eLcapButton::autoscale, "Autoscale", "autoscale"},
    {eLcapButton::forceTrigger, "Force Trigger", "forceTrigger"},
    {eLcapButton::quickAction, "Quick Action", "quickAction"},
    {eLcapButton::noAction, "No Action", "noAction"},
};
constexpr tEnumTable Values(eLcapButton) {
    return lcapButtonValues;
}
// clang-format on

// The sense resistor of a current probe: built-in ones, or one whose resistance the user tells.
enum class eTesselRSenseModule {
    ohm0_1 = 0,
    ohm0_02 = 2,
    user = 3,  // 3 to 7
    none = 8
};

// The steps of the guided check of a passive probe.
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
