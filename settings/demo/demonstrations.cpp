// Demonstrations that set the instrument up.
#include "controls/engine.h"
#include "settings/demo/demo_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

void RclDemoModeWarning(cCtrl&) {
    if (CtrlSys().poweringOn || CtrlSys().recallingDefault) demoModeWarning.Set(eState::off);
}

void EffDemoModeWarning(cCtrl&) {
    if (demoModeWarning) return;
    serialConfig.Mark();
    demoUpdateRate.SetToDefault();
    for (int channel = 0; channel < 4; ++channel) {
        chanUnitsOverride[channel].SetToDefault();
        chanProbeAttenOverride[channel].SetToDefault();
    }
    chanExtUnitsOverride.SetToDefault();
    chanExtProbeAttenOverride.SetToDefault();
}

}  // namespace

// clang-format off
// Makes the user know that a default setup ends the demonstration.
cEnumCtrl<eState> demoModeWarning({
    .group = Group::demo, .index = 7, .name = "demoModeWarning", .label = "Demo Mode Warning",
    .values = yesNoValues, .attributes = notRecalled,
    .recall = RclDemoModeWarning, .onChange = EffDemoModeWarning,
});

// --- Lists to choose from
cEnumCtrl<eAppDemo> appDemo({
    .group = Group::demo, .index = 12, .name = "appDemo", .label = "App Demo",
    .initial = eAppDemo::none, .dependsOn = {&appDemoPower, &menu},
});
cEnumCtrl<eAppDemoSerial> appDemoSerial({
    .group = Group::demo, .index = 13, .name = "appDemoSerial", .label = "App Demo Serial",
    .initial = eAppDemoSerial::i2c, .attributes = notRecalled,
});
cEnumCtrl<eAppDemoTrig> appDemoAdvTrig({
    .group = Group::demo, .index = 14, .name = "appDemoAdvTrig", .label = "App Demo Adv Trig",
    .initial = eAppDemoTrig::runt, .attributes = notRecalled,
});
cEnumCtrl<eAppDemoMath> appDemoAdvMath({
    .group = Group::demo, .index = 15, .name = "appDemoAdvMath", .label = "App Demo Adv Math",
    .initial = eAppDemoMath::fft, .attributes = notRecalled,
});
cEnumCtrl<eAppDemoPower> appDemoPower({
    .group = Group::demo, .index = 16, .name = "appDemoPower", .label = "App Demo Power",
    .initial = eAppDemoPower::advisory, .attributes = notRecalled,
});
cEnumCtrl<eAppDemoDvm> appDemoDvm({
    .group = Group::demo, .index = 17, .name = "appDemoDvm", .label = "App Demo DVM",
    .initial = eAppDemoDvm::autoRange, .attributes = notRecalled,
});

// --- Single ones
cMntCtrl demoSetupStoreDemo({
    .group = Group::demo, .index = 11, .name = "demoSetupStoreDemo", .label = "Demo Setup Store Demo",
});
cMntCtrl demoSetupMso({
    .group = Group::demo, .index = 31, .name = "demoSetupMso", .label = "Demo Setup MSO",
});
cMntCtrl demoSetupI2c({
    .group = Group::demo, .index = 32, .name = "demoSetupI2c", .label = "Demo Setup I2C",
});
cMntCtrl demoSetupMask({
    .group = Group::demo, .index = 33, .name = "demoSetupMask", .label = "Demo Setup Mask",
});

// --- The wave generator's, step by step
cEnumCtrl<eWgenAutoDemo> demoWgenAutoDemo({
    .group = Group::demo, .index = 8, .name = "demoWgenAutoDemo", .label = "Demo Wgen Auto Demo",
    .initial = eWgenAutoDemo::sine,
});
cEnumCtrl<eState> wavegenEzDemoActive({
    .group = Group::demo, .index = 9, .name = "wavegenEzDemoActive", .label = "Wavegen EZ Demo Active",
});
cMntCtrl demoSetupWgenStart({
    .group = Group::demo, .index = 28, .name = "demoSetupWgenStart", .label = "Demo Setup Wgen Start",
});
cMntCtrl demoSetupWgenNext({
    .group = Group::demo, .index = 29, .name = "demoSetupWgenNext", .label = "Demo Setup Wgen Next",
});
cMntCtrl demoSetupWgenStop({
    .group = Group::demo, .index = 30, .name = "demoSetupWgenStop", .label = "Demo Setup Wgen Stop",
});
// clang-format on

}  // namespace orvista::ctrl
