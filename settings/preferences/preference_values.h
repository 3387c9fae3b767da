// Values of the preferences.
#pragma once

#include "controls/enumeration.h"
#include "controls/enumerations/state.h"

namespace orvista {

// clang-format off
enum class eScreenSaverSelection { off, logo, plexara, userText, storeDemo };
// Store Demo isn't a free choice: it is allowed only while storeDemoState is on, and is then the
// only one allowed.
inline constexpr tEnumEntry screenSaverValues[] = {
    {eScreenSaverSelection::off, text::off, "off"},
    {eScreenSaverSelection::logo, "Logo", "logo"},
    {eScreenSaverSelection::plexara, "Plexara", "plexara"},
    {eScreenSaverSelection::userText, "User Text", "userText"},
    {eScreenSaverSelection::storeDemo, "Store Demo", "storeDemo"},
};
// The parameter has no name because only its type matters: it picks the overload, and with it the
// table. The table is a global constant, so what is returned may refer to it for as long as the
// program runs. A new enumeration needs such a function of its own, in the same namespace.
constexpr tEnumTable Values(eScreenSaverSelection) {
    return screenSaverValues;
}

// What the upper half of the screen shows while zooming.
enum class eDelayedMainView { zoomWindow, zoomIntensify };
inline constexpr tEnumEntry delayedMainViewValues[] = {
    {eDelayedMainView::zoomWindow, "Zoom Window", "zoomWin"},
    {eDelayedMainView::zoomIntensify, "Zoom Intensify", "zoomInt"},
};
constexpr tEnumTable Values(eDelayedMainView) {
    return delayedMainViewValues;
}

// AdjAutoscaleMode allows either custom or disabled, depending on autoscaleEnable. Full has a row
// below, but is not among the values it allows.
enum class eAutoscaleMode { disabled, full, custom };
inline constexpr tEnumEntry autoscaleModeValues[] = {
    {eAutoscaleMode::disabled, "Disabled", "off"},
    {eAutoscaleMode::full, "Full", "full"},
    {eAutoscaleMode::custom, "Custom", "custom"},
};
constexpr tEnumTable Values(eAutoscaleMode) {
    return autoscaleModeValues;
}

// Autoscale's choices are on/off settings with words of their own.
inline constexpr tEnumEntry autoscaleChanValues[] = {
    {eState::on, "All", "all"},
    {eState::off, "Displayed", "displayed"},
};
// This table and the one above are both for eState, so an overload of Values couldn't tell them
// apart. The controls autoscaleChan and autoscaleAcq name theirs in .values instead.
inline constexpr tEnumEntry autoscaleAcqValues[] = {
    {eState::on, "Scale Normal", "normal"},
    {eState::off, "Preserve", "preserve"},
};

// What stays in place when a vertical scale changes.
enum class eExpandMode { ground, center };
// Ground is forbidden while the voltmeter sets its range by itself, which leaves center.
inline constexpr tEnumEntry expandModeValues[] = {
    {eExpandMode::ground, "Expand About Ground", "ground"},
    {eExpandMode::center, "Expand About Center", "center"},
};
constexpr tEnumTable Values(eExpandMode) {
    return expandModeValues;
}

enum class eLanLedDispMode { lan, trigger };
inline constexpr tEnumEntry lanLedDispModeValues[] = {
    {eLanLedDispMode::lan, "LED Lan Display", "lan"},
    {eLanLedDispMode::trigger, "LED Trigger Display", "trig"},
};
constexpr tEnumTable Values(eLanLedDispMode) {
    return lanLedDispModeValues;
}

// A change of the language is reported through hooks::remoteSettingsChanged.
enum class eRemoteLang { orvista, tds3k };
inline constexpr tEnumEntry remoteLangValues[] = {
    {eRemoteLang::orvista, "Language Orvista", "Orvista"},
    {eRemoteLang::tds3k, "Language TDS3K", "TDS3K", "TDS3K"},
};
constexpr tEnumTable Values(eRemoteLang) {
    return remoteLangValues;
}

// What the Quick Action key does.
enum class eQuickAction {
    off, print, recall, save, freezeDisplay, measureAll, triggerMode, clearDisplay, resetMeasurements, resetMask
};
// The rows have an order of their own, so a value is no index into them: freezeDisplay is 4, but
// row 4, counted from 0, is Quick Print and its own is row 7. The row for resetting the
// measurements is not offered on a platform without statistics.
inline constexpr tEnumEntry quickActionValues[] = {
    {eQuickAction::off, text::off, "off"},
    {eQuickAction::measureAll, "Quick Measure All", "measAll"},
    {eQuickAction::resetMeasurements, "Quick Measure Statistics Reset", "measReset"},
    {eQuickAction::resetMask, "Quick Mask Statistics Reset", "maskReset"},
    {eQuickAction::print, "Quick Print", "print"},
    {eQuickAction::save, "Quick Save", "save"},
    {eQuickAction::recall, "Quick Recall", "recall"},
    {eQuickAction::freezeDisplay, "Quick Freeze Display", "freezeDisplay"},
    {eQuickAction::triggerMode, "Quick Trigger Mode", "triggerMode"},
    {eQuickAction::clearDisplay, "Quick Clear Display", "clearDisplay"},
};
constexpr tEnumTable Values(eQuickAction) {
    return quickActionValues;
}

// What the shared scale and position knobs turn.
enum class eMuxKnobMode { off, serial, digital, math, reference };
// Off is not a free choice: AdjMuxKnobMode allows it only when none of the other four has anything
// to turn.
inline constexpr tEnumEntry muxKnobModeValues[] = {
    {eMuxKnobMode::off, text::off, "off"},
    {eMuxKnobMode::serial, "Serial", "ser"},
    {eMuxKnobMode::digital, "Digital", "dig"},
    {eMuxKnobMode::math, "Math", "math"},
    {eMuxKnobMode::reference, "Reference Waveform", "ref"},
};
constexpr tEnumTable Values(eMuxKnobMode) {
    return muxKnobModeValues;
}
// clang-format on

}  // namespace orvista
