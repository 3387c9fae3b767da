// Preferences of the user.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/color.h"
#include "settings/preferences/preference_values.h"

namespace orvista::ctrl {

extern cEnumCtrl<eScreenSaverSelection> screenSaverSelect;
// In minutes. Store demo mode pins it to 2.
extern cI32Ctrl screenSaverTimeout;
extern cEnumCtrl<eState> probeSenseOverride;
extern cEnumCtrl<eDelayedMainView> delayedMainView;
extern cEnumCtrl<eState> autoscaleEnable;
extern cEnumCtrl<eAutoscaleMode> autoscaleMode;
extern cEnumCtrl<eState> autoscaleFastDebugMode;
// On takes all channels, off just the displayed ones; the words are in autoscaleChanValues.
extern cEnumCtrl<eState> autoscaleChan;
extern cStringCtrl screenSaverText;
extern cEnumCtrl<eState> lostPressTheButton;
// In seconds, and -1 once the time has run out.
extern cI32Ctrl lostCountdown;
extern cMntCtrl etchClear;
extern cEnumCtrl<eState> etchPenState;
extern cEnumCtrl<eColor> etchColor;
extern cI32Ctrl etchX;
extern cI32Ctrl etchY;
// A reader keeps the last number it saw and starts an empty drawing when this one differs.
int DrawingNumber();  // another one after each Clear
extern cEnumCtrl<eExpandMode> expandMode;
extern cEnumCtrl<eState> wfmAntialiasing;
extern cEnumCtrl<eState> autoscaleAcq;
extern cEnumCtrl<eState> fiftyOhmImpedLock;
extern cEnumCtrl<eLanLedDispMode> lanLedDisplayMode;
extern cEnumCtrl<eState> displayMeasStats;
extern cEnumCtrl<eState> transparentReadout;
extern cEnumCtrl<eRemoteLang> remoteLang;
extern cEnumCtrl<eQuickAction> quickActionMode;
extern cEnumCtrl<eMuxKnobMode> muxKnobMode;
// Off is its only allowed value.
extern cEnumCtrl<eState> deepAnalysisMode;
// Kept in the secure store under a key of the opposite sense, as is autoscaleEnable.
extern cEnumCtrl<eState> measEnable;
extern cEnumCtrl<eState> CustomSplashScreenEnable;
extern cEnumCtrl<eState> storeDemoState;
// An empty or blank request leaves the old text in place.
extern cStringCtrl userIdnString;

}  // namespace orvista::ctrl
