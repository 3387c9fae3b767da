// Demo signals and set-ups.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/base_units.h"
#include "controls/enumerations/demo_signal.h"
#include "settings/demo/demo_values.h"
#include "settings/ui/menu_ids.h"

namespace orvista::ctrl {

extern cEnumCtrl<eDemoSig> demoSignal;
extern cF32Ctrl demoPhase;
extern cUi32Ctrl demoWfmGlitchRate;
extern cF64Ctrl demoWfmClkRate;
extern cF64Ctrl demoPsrrFreq;
extern cF64Ctrl demoPsrrAmpGain;
extern cEnumCtrl<eDemoUpdateRate> demoUpdateRate;
extern cEnumCtrl<eState> demoModeWarning;
extern cEnumCtrl<eWgenAutoDemo> demoWgenAutoDemo;
extern cEnumCtrl<eState> wavegenEzDemoActive;
extern cEnumCtrl<eMiscSig> miscSignal;
extern cMntCtrl demoSetupStoreDemo;
extern cEnumCtrl<eAppDemo> appDemo;
extern cEnumCtrl<eAppDemoSerial> appDemoSerial;
extern cEnumCtrl<eAppDemoTrig> appDemoAdvTrig;
extern cEnumCtrl<eAppDemoMath> appDemoAdvMath;
extern cEnumCtrl<eAppDemoPower> appDemoPower;
extern cEnumCtrl<eAppDemoDvm> appDemoDvm;
extern PerChannel<cEnumCtrl<eBaseUnits>> chanUnitsOverride;
extern cEnumCtrl<eBaseUnits> chanExtUnitsOverride;
extern PerChannel<cF64Ctrl> chanProbeAttenOverride;
extern cF64Ctrl chanExtProbeAttenOverride;
extern cMntCtrl demoSetupWgenStart;
extern cMntCtrl demoSetupWgenNext;
extern cMntCtrl demoSetupWgenStop;
extern cMntCtrl demoSetupMso;
extern cMntCtrl demoSetupI2c;
extern cMntCtrl demoSetupMask;

// Those that this model can play, and has the means to look at.
cSet<eDemoSig> DemoSignalsOfModel();

// The entry model's demo outputs give a tenth, as if a 10:1 probe hung on them; this is its factor, and 1 on others.
double DemoProbeRatio();

// Each demonstration begins with the default setup, in the menu that is shown, and has borrowed the instrument until
// that menu is left (settings/system/loan.h). What a training signal has set up for it is the user's own.
void BeginDemonstration();
void ShowDemonstrationIn(eMenuId menu);  // it goes on in another menu

// Another value until the demonstration's end. Then the user's own comes back, unless he has set a new one meanwhile.
void ShowInDemonstration(cContCtrl& setting, double value);
// Tells what is shown, for as long as it is.
void TellDemonstration(eMessage message);
bool IsDemonstrationShown();  // and not a demo signal alone

}  // namespace orvista::ctrl
