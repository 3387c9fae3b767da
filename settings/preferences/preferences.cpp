/*
 * Keeps the user's preferences consistent with each other and with what the instrument can do.
 * Functions named Ini set up a control once, from the platform's profile or the secure store;
 * those named Adj work out the allowed values afresh from the controls in dependsOn; those named
 * Eff carry a change further. Autoscale forms a chain: the enable limits the mode, the mode limits
 * fast debugging, and these two limit the channels and the acquisition. Three on/off settings live
 * in the secure store instead of a setup, which is read at initialisation and written after a
 * change.
 */
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/secure_store.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/math/math_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// A preference belongs to the user and not to a setup.
constexpr unsigned kept = notRecalled | recalledAtPowerOn;
// For preferences that an ordinary return to defaults leaves alone too. Those with plain kept lack
// this protection.
constexpr unsigned keptByDefaults = kept | factoryDefaultOnly;

constexpr tUnit minutes{eBaseUnits::minute};

// Lacks the asterisk, question mark, double quote, angle brackets, vertical bar and backquote,
// which idnCharacters has.
constexpr char screenSaverCharacters[] =
    "abcdefghijklmnopqrstuvwxyz0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZ/\\:,.-+=~!@#$%^&()[]{};' ";
constexpr char idnCharacters[] =
    "`~!@#$%^&*()-=_+[]\\;',./{}|:\"<>?ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789 ";

// Locks that belong to the instrument, whatever its user recalls or resets.
void PresetLock(cEnumCtrl<eState>& enable, const char* disabledKey) {
    // The key says disabled, the control enabled, so the sense is turned round here and again in
    // StoreLock. A key that is missing or holds anything but "true" leaves the function on.
    enable.Preset(ReadSecureValue(disabledKey) == "true" ? eState::off : eState::on);
}
void StoreLock(const cEnumCtrl<eState>& enable, const char* disabledKey) {
    const char* disabled = enable ? "false" : "true";
    const std::string before = ReadSecureValue(disabledKey);
    // A missing key counts as "false", just as PresetLock reads it. An instrument that was never
    // locked therefore writes nothing while the enable is on. The conditional yields a
    // std::string, so the texts are compared and not the pointers.
    if ((before.empty() ? "false" : before) == disabled) return;
    // The lambda copies two pointers, not the texts, and runs after this function has returned.
    // Both must point to text that lasts, as string literals do.
    AfterChanges([=] { WriteSecureValue(disabledKey, disabled); });
}

void IniMeasEnable(cCtrl&) {
    PresetLock(measEnable, "measDisabled");
}
void EffMeasEnable(cCtrl&) {
    StoreLock(measEnable, "measDisabled");
}

// --- Autoscale

void IniAutoscaleEnable(cCtrl&) {
    PresetLock(autoscaleEnable, "autoscaleDisabled");
}
void EffAutoscaleEnable(cCtrl&) {
    StoreLock(autoscaleEnable, "autoscaleDisabled");
}

bool IsAutoscaleCustom() {
    return autoscaleMode == eAutoscaleMode::custom;
}

void AdjAutoscaleMode(cCtrl&) {
    // A single value is allowed at a time, so the enable alone decides the mode. With it on,
    // custom is both allowed and offered. With it off, disabled is allowed and the menu offers
    // custom and disabled.
    autoscaleMode.AllowOnly({autoscaleEnable ? eAutoscaleMode::custom : eAutoscaleMode::disabled});
    autoscaleMode.OfferOnly({eAutoscaleMode::custom});
    if (!autoscaleEnable) autoscaleMode.Offer(eAutoscaleMode::disabled);
}

// Begins with AllowAll, as the functions below do: a value forbidden by an earlier run would
// otherwise stay forbidden after its reason is gone.
void AdjAutoscaleFastDebugMode(cCtrl&) {
    autoscaleFastDebugMode.AllowAll();
    if (!IsAutoscaleCustom()) autoscaleFastDebugMode.Forbid(eState::on);
}

// Fast debugging is about the signals that are on the screen already.
void AdjAutoscaleChan(cCtrl&) {
    autoscaleChan.AllowAll();
    // The two conditions exclude each other, so one value is always left. Without custom mode it
    // is on, all channels; with custom and fast debugging it is off, the displayed ones; with
    // custom alone the user may choose.
    if (!IsAutoscaleCustom()) autoscaleChan.Forbid(eState::off);
    if (IsAutoscaleCustom() && autoscaleFastDebugMode) autoscaleChan.Forbid(eState::on);
}

void AdjAutoscaleAcq(cCtrl&) {
    autoscaleAcq.AllowAll();
    // Off, Preserve, is left to custom mode without fast debugging.
    if (!IsAutoscaleCustom() || autoscaleFastDebugMode) autoscaleAcq.Forbid(eState::off);
}

// --- Screen, panel and identity

void AdjScreenSaverSelect(cCtrl&) {
    screenSaverSelect.AllowAll();
    screenSaverSelect.Forbid(eScreenSaverSelection::storeDemo);
    // Replaces the set made above, so store demo is allowed again although it was just forbidden.
    if (storeDemoState) screenSaverSelect.AllowOnly({eScreenSaverSelection::storeDemo});
    screenSaverSelect.OfferAllowed();
}

void AdjScreenSaverTimeout(cCtrl&) {
    constexpr double shortest = 1, longest = 435, ofDemo = 2;  // minutes
    // Undoes an earlier Pin: when the store demo ends, the range is 1 to 435 again and no longer
    // just 2. The two limits are repeated in the control's definition.
    screenSaverTimeout.SetRange(shortest, longest);
    if (storeDemoState) screenSaverTimeout.Pin(ofDemo);
}

// It goes on when the instrument starts: the generator isn't on then.
void EffStoreDemoState(cCtrl&) {
    if (!storeDemoState) return;
    // At power-on the screen saver is requested by a message of its own instead of being set
    // within this change. Switched on later, the store demo only tells the user so.
    if (CtrlSys().poweringOn) return hooks::postControl(screenSaverState, double(ScreenSaverState::shown));
    hooks::showMessage({eMessage::storeDemo});
}

// The voltmeter's range follows the signal wherever ground may be.
void AdjExpandMode(cCtrl&) {
    expandMode.AllowAll();
    if (dvmsAutoRange) expandMode.Forbid(eExpandMode::ground);
}

void IniDisplayMeasStats(cCtrl&) {
    // No adjustLimits follows for this control that could lift the restriction, so setting it once
    // is enough; the same goes for quickActionMode.
    if (!PlatformProfile().measurementStatistics) displayMeasStats.AllowOnly({eState::off});
}

void IniQuickActionMode(cCtrl&) {
    if (!PlatformProfile().measurementStatistics) quickActionMode.Forbid(eQuickAction::resetMeasurements);
    quickActionMode.OfferAllowed();
}

// The shared knobs turn what is on.
void AdjMuxKnobMode(cCtrl&) {
    using enum eMuxKnobMode;
    // With math and a serial bus on, math and serial are allowed and off is not. When math goes
    // off, serial is the only one left, and when that goes too, off is.
    cSet<eMuxKnobMode> shown;
    if (funcOn[0]) shown.Add(math);
    if (digitalState) shown.Add(digital);
    if (wfmMemMasterState) shown.Add(reference);
    // Adding serial for a second bus changes nothing, as a set holds a value once.
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        if (DecodeRowCount(bus) > 0) shown.Add(serial);
    muxKnobMode.AllowOnly(shown.IsEmpty() ? cSet{off} : shown);
    // Modes that aren't allowed now stay visible in the menu.
    muxKnobMode.OfferAll();
}

// Which picture the instrument starts with is known before any setup is.
constexpr char splashKey[] = "customSplashScreen";
void IniCustomSplashScreenEnable(cCtrl&) {
    // Here the key has the same sense as the control. Only "false" turns the picture off; a
    // missing key leaves it on.
    CustomSplashScreenEnable.Preset(ReadSecureValue(splashKey) == "false" ? eState::off : eState::on);
}
void EffCustomSplashScreenEnable(cCtrl&) {
    const char* enabled = CustomSplashScreenEnable ? "true" : "false";
    const std::string before = ReadSecureValue(splashKey);
    // A missing key counts as "true", in line with the initialisation, so the default isn't
    // written. The captured pointer refers to a literal and stays valid until the write.
    if ((before.empty() ? "true" : before) != enabled) AfterChanges([=] { WriteSecureValue(splashKey, enabled); });
}

void IniUserIdnString(cCtrl&) {
    // The identity is put together at run time, which is why the definition has no .initial. It
    // becomes the default as well as the present value, so a reset leads back to it.
    userIdnString.SetInitial(BuildIdentityString());
    userIdnString.Preset(BuildIdentityString());
}
eCheck ChkUserIdnString(cCtrl&) {
    const std::string& wanted = userIdnString.Requested();
    // Empty text and text of spaces alone both give npos. The present text is then requested in
    // place of the wanted one, so the standard check sees no change to object to. wanted is a
    // reference to the request and shouldn't be used after this.
    if (wanted.find_first_not_of(' ') == wanted.npos) userIdnString.Request(userIdnString);  // says nothing
    return userIdnString.StandardCheck();
}

}  // namespace

// clang-format off
// --- Screen
cEnumCtrl<eScreenSaverSelection> screenSaverSelect({
    .group = Group::pref, .index = 0, .name = "screenSaverSelect", .label = "Screen Saver Select",
    .initial = eScreenSaverSelection::logo, .attributes = keptByDefaults, .dependsOn = {&storeDemoState},
    .adjustLimits = AdjScreenSaverSelect,
});
// Starts at three hours.
cI32Ctrl screenSaverTimeout({
    .group = Group::pref, .index = 1, .name = "screenSaverTimeout", .label = "Screen Saver Timeout",
    .initial = 180, .limits = {1, 435, 1, 1}, .digits = 3, .format = minutes,
    .attributes = keptByDefaults, .dependsOn = {&storeDemoState},
    .adjustLimits = AdjScreenSaverTimeout,
});
cStringCtrl screenSaverText({
    .group = Group::pref, .index = 10, .name = "screenSaverText", .label = "Screen Saver Text",
    .initial = "VANTREL TECHNOLOGIES", .characters = screenSaverCharacters, .length = 36, .attributes = keptByDefaults,
});
cEnumCtrl<eDelayedMainView> delayedMainView({
    .group = Group::pref, .index = 3, .name = "delayedMainView", .label = "Delayed Main View",
    .initial = eDelayedMainView::zoomWindow, .attributes = kept | noLimitMessage,
});
cEnumCtrl<eExpandMode> expandMode({
    .group = Group::pref, .index = 19, .name = "expandMode", .label = "Expand Mode",
    .initial = eExpandMode::ground, .attributes = keptByDefaults, .dependsOn = {&dvmsAutoRange},
    .adjustLimits = AdjExpandMode,
});
cEnumCtrl<eState> wfmAntialiasing({
    .group = Group::pref, .index = 20, .name = "wfmAntialiasing", .label = "Antialiasing",
    .initial = eState::on, .attributes = keptByDefaults,
});
// Without notRecalled this one travels with a setup, unlike its neighbours.
cEnumCtrl<eState> displayMeasStats({
    .group = Group::pref, .index = 24, .name = "displayMeasStats", .label = "Display Meas Stats",
    .attributes = factoryDefaultOnly | noLimitMessage,
    .initialise = IniDisplayMeasStats,
});
cEnumCtrl<eState> transparentReadout({
    .group = Group::pref, .index = 25, .name = "transparentReadout", .label = "Transparent Readout",
    .initial = eState::on, .attributes = keptByDefaults | noLimitMessage,
});
// Not recalled at power-on either, since its value comes from the secure store.
cEnumCtrl<eState> CustomSplashScreenEnable({
    .group = Group::pref, .index = 31, .name = "CustomSplashScreenEnable", .label = "Custom Splash Screen Enable",
    .attributes = notRecalled,
    .initialise = IniCustomSplashScreenEnable, .onChange = EffCustomSplashScreenEnable,
});

// --- Autoscale
cEnumCtrl<eState> autoscaleEnable({
    .group = Group::pref, .index = 4, .name = "autoscaleEnable", .label = "Autoscale Enable", .initial = eState::on,
    .attributes = notRecalled, .initialise = IniAutoscaleEnable, .onChange = EffAutoscaleEnable,
});
cEnumCtrl<eAutoscaleMode> autoscaleMode({
    .group = Group::pref, .index = 5, .name = "autoscaleMode", .label = "Autoscale Mode",
    .initial = eAutoscaleMode::custom, .attributes = keptByDefaults, .dependsOn = {&autoscaleEnable},
    .adjustLimits = AdjAutoscaleMode,
});
cEnumCtrl<eState> autoscaleFastDebugMode({
    .group = Group::pref, .index = 6, .name = "autoscaleFastDebugMode", .label = "Autoscale Fast Debug Mode",
    .attributes = keptByDefaults, .dependsOn = {&autoscaleMode},
    .adjustLimits = AdjAutoscaleFastDebugMode,
});
// Depends on fast debugging as well as on the mode, because AdjAutoscaleChan reads both.
cEnumCtrl<eState> autoscaleChan({
    .group = Group::pref, .index = 7, .name = "autoscaleChan", .label = "Autoscale Chan",
    .initial = eState::on, .values = autoscaleChanValues,
    .attributes = keptByDefaults, .dependsOn = {&autoscaleMode, &autoscaleFastDebugMode},
    .adjustLimits = AdjAutoscaleChan,
});
cEnumCtrl<eState> autoscaleAcq({
    .group = Group::pref, .index = 21, .name = "autoscaleAcq", .label = "Autoscale Acq",
    .initial = eState::on, .values = autoscaleAcqValues,
    .attributes = keptByDefaults, .dependsOn = {&autoscaleMode, &autoscaleFastDebugMode},
    .adjustLimits = AdjAutoscaleAcq,
});

// --- Inputs and measurements
cEnumCtrl<eState> probeSenseOverride({
    .group = Group::pref, .index = 2, .name = "probeSenseOverride", .label = "Probe Sense Override",
    .attributes = notRecalled,
});
cEnumCtrl<eState> fiftyOhmImpedLock({
    .group = Group::pref, .index = 22, .name = "fiftyOhmImpedLock", .label = "50 Ohm Impedance Lock",
    .attributes = kept,
});
// Can't be turned on, as off is its only allowed value.
cEnumCtrl<eState> deepAnalysisMode({
    .group = Group::pref, .index = 29, .name = "deepAnalysisMode", .label = "Precision", .allowed = {eState::off},
});
cEnumCtrl<eState> measEnable({
    .group = Group::pref, .index = 30, .name = "measEnable", .label = "Meas Enable", .initial = eState::on,
    .attributes = notRecalled, .initialise = IniMeasEnable, .onChange = EffMeasEnable,
});

// --- Front panel and remote control
cEnumCtrl<eLanLedDispMode> lanLedDisplayMode({
    .group = Group::pref, .index = 23, .name = "lanLedDisplayMode", .label = "Lan LED Display Mode",
    .initial = eLanLedDispMode::lan, .attributes = kept,
});
cEnumCtrl<eRemoteLang> remoteLang({
    .group = Group::pref, .index = 26, .name = "remoteLang", .label = "Remote Lang",
    .initial = eRemoteLang::orvista, .attributes = kept,
    .onChange = [](cCtrl&) { hooks::remoteSettingsChanged(); },
});
cEnumCtrl<eQuickAction> quickActionMode({
    .group = Group::pref, .index = 27, .name = "quickActionMode", .label = "Quick Action Mode",
    .initial = eQuickAction::off, .attributes = keptByDefaults,
    .initialise = IniQuickActionMode,
});
// Whatever AdjMuxKnobMode reads has to be listed here, including what DecodeRowCount goes by, or
// the allowed modes would lag behind the screen.
cEnumCtrl<eMuxKnobMode> muxKnobMode({
    .group = Group::pref, .index = 28, .name = "muxKnobMode", .label = "Mux Knob Mode",
    .initial = eMuxKnobMode::off, .attributes = kept | noLimitMessage,
    .dependsOn = {{&funcOn, 0}, {&funcOn, 1}, &digitalState, &digitalBus2State, &wfmMemMasterState,
                  &serialDecodeMasterState, &serialDecodeState},
    .adjustLimits = AdjMuxKnobMode,
});
// Recalled at power-on, so a demo instrument comes up with it on and EffStoreDemoState can start
// the screen saver.
cEnumCtrl<eState> storeDemoState({
    .group = Group::pref, .index = 32, .name = "storeDemoState", .label = "Store Demo State",
    .attributes = keptByDefaults,
    .onChange = EffStoreDemoState,
});
cStringCtrl userIdnString({
    .group = Group::pref, .index = 33, .name = "userIdnString", .label = "User IDN String",
    .characters = idnCharacters, .length = 260, .attributes = kept,
    .initialise = IniUserIdnString, .check = ChkUserIdnString,
});
// clang-format on

}  // namespace orvista::ctrl
