// Values of the preferences.
#pragma once

#include "controls/enumeration.h"
#include "controls/enumerations/state.h"

namespace orvista {

// clang-format off
enum class eScreenSaverSelection { off, logo, plexara, userText, storeDemo };
inline constexpr tEnumEntry screenSaverValues[] = {
    {eScreenSaverSelection::off, text::off, "off"},
    {eScreenSaverSelection::logo, {3200, "Logo"}, "logo"},
    {eScreenSaverSelection::plexara, {3201, "Plexara"}, "plexara"},
    {eScreenSaverSelection::userText, {3202, "User Text"}, "userText"},
    {eScreenSaverSelection::storeDemo, {3203, "Store Demo"}, "storeDemo"},
};
constexpr tEnumTable Values(eScreenSaverSelection) {
    return screenSaverValues;
}

/// What the upper half of the screen shows while zooming.
enum class eDelayedMainView { zoomWindow, zoomIntensify };
inline constexpr tEnumEntry delayedMainViewValues[] = {
    {eDelayedMainView::zoomWindow, {3204, "Zoom Window"}, "zoomWin"},
    {eDelayedMainView::zoomIntensify, {3205, "Zoom Intensify"}, "zoomInt"},
};
constexpr tEnumTable Values(eDelayedMainView) {
    return delayedMainViewValues;
}

enum class eAutoscaleMode { disabled, full, custom };
inline constexpr tEnumEntry autoscaleModeValues[] = {
    {eAutoscaleMode::disabled, {3206, "Disabled"}, "off"},
    {eAutoscaleMode::full, {3207, "Full"}, "full"},
    {eAutoscaleMode::custom, {3208, "Custom"}, "custom"},
};
constexpr tEnumTable Values(eAutoscaleMode) {
    return autoscaleModeValues;
}

// Autoscale's choices are on/off settings with words of their own.
inline constexpr tMenuText autoscalePreserves{3209, "Preserve"};
inline constexpr tEnumEntry autoscaleChanValues[] = {
    {eState::on, {3210, "All"}, "all"},
    {eState::off, {3211, "Displayed"}, "displayed"},
};
inline constexpr tEnumEntry autoscaleTrigValues[] = {
    {eState::on, {3212, "Edge"}, "edge"},
    {eState::off, autoscalePreserves, "preserve"},
};
inline constexpr tEnumEntry autoscaleTimeValues[] = {
    {eState::on, {3213, "Scale Auto"}, "auto"},
    {eState::off, autoscalePreserves, "preserve"},
};
inline constexpr tEnumEntry autoscaleAcqValues[] = {
    {eState::on, {3214, "Scale Normal"}, "normal"},
    {eState::off, autoscalePreserves, "preserve"},
};

/// Where the activity of the digital channels is shown.
enum class eDigActLoc { docked, undocked };
inline constexpr tEnumEntry digActLocValues[] = {
    {eDigActLoc::docked, {3215, "Docked"}, "docked"},
    {eDigActLoc::undocked, {3216, "Undocked"}, "undocked"},
};
constexpr tEnumTable Values(eDigActLoc) {
    return digActLocValues;
}

/// What stays in place when a vertical scale changes.
enum class eExpandMode { ground, center };
inline constexpr tEnumEntry expandModeValues[] = {
    {eExpandMode::ground, {3217, "Expand About Ground"}, "ground"},
    {eExpandMode::center, {3218, "Expand About Center"}, "center"},
};
constexpr tEnumTable Values(eExpandMode) {
    return expandModeValues;
}

enum class eLanLedDispMode { lan, trigger };
inline constexpr tEnumEntry lanLedDispModeValues[] = {
    {eLanLedDispMode::lan, {3219, "LED Lan Display"}, "lan"},
    {eLanLedDispMode::trigger, {3220, "LED Trigger Display"}, "trig"},
};
constexpr tEnumTable Values(eLanLedDispMode) {
    return lanLedDispModeValues;
}

enum class eRemoteLang { orvista, tds3k };
inline constexpr tEnumEntry remoteLangValues[] = {
    {eRemoteLang::orvista, {3221, "Language Orvista"}, "Orvista"},
    {eRemoteLang::tds3k, {3222, "Language TDS3K"}, "TDS3K", "TDS3K"},
};
constexpr tEnumTable Values(eRemoteLang) {
    return remoteLangValues;
}

/// What the Quick Action key does.
enum class eQuickAction {
    off, print, recall, save, freezeDisplay, measureAll, triggerMode, clearDisplay, resetMeasurements, resetMask
};
inline constexpr tEnumEntry quickActionValues[] = {
    {eQuickAction::off, text::off, "off"},
    {eQuickAction::measureAll, {3223, "Quick Measure All"}, "measAll"},
    {eQuickAction::resetMeasurements, {3224, "Quick Measure Statistics Reset"}, "measReset"},
    {eQuickAction::resetMask, {3225, "Quick Mask Statistics Reset"}, "maskReset"},
    {eQuickAction::print, {3226, "Quick Print"}, "print"},
    {eQuickAction::save, {3227, "Quick Save"}, "save"},
    {eQuickAction::recall, {3228, "Quick Recall"}, "recall"},
    {eQuickAction::freezeDisplay, {3229, "Quick Freeze Display"}, "freezeDisplay"},
    {eQuickAction::triggerMode, {3230, "Quick Trigger Mode"}, "triggerMode"},
    {eQuickAction::clearDisplay, {3231, "Quick Clear Display"}, "clearDisplay"},
};
constexpr tEnumTable Values(eQuickAction) {
    return quickActionValues;
}

/// What the shared scale and position knobs turn.
enum class eMuxKnobMode { off, serial, digital, math, reference };
inline constexpr tEnumEntry muxKnobModeValues[] = {
    {eMuxKnobMode::off, text::off, "off"},
    {eMuxKnobMode::serial, {3232, "Serial"}, "ser"},
    {eMuxKnobMode::digital, {3233, "Digital"}, "dig"},
    {eMuxKnobMode::math, {3234, "Math"}, "math"},
    {eMuxKnobMode::reference, {3235, "Reference Waveform"}, "ref"},
};
constexpr tEnumTable Values(eMuxKnobMode) {
    return muxKnobModeValues;
}
// clang-format on

}  // namespace orvista
