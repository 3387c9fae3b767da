// Which power analysis runs, on which signals, and its actions.
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/power/power_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eState> pwrState({
    .group = Group::power, .index = 0, .name = "pwrState", .label = "Power State", .attributes = notRecalled,
});
// pwrVoltSrc2, pwrUserPrompt and pwrConfig name this control in dependsOn, so a new mode has to be
// thought through for these three too.
cEnumCtrl<ePwrAnls> pwrAnalysisMode({
    .group = Group::power, .index = 1, .name = "pwrAnalysisMode", .label = "Power Analysis",
});
// The first voltage source is the root of the four: it depends on none, pwrCurrSrc1 depends on it,
// pwrVoltSrc2 on these two, and pwrCurrSrc2 on the other three. Keep that chain free of circles
// when adding to a dependsOn.
cEnumCtrl<eChanId> pwrVoltSrc1({
    .group = Group::power, .index = 2, .name = "pwrVoltSrc1", .label = "Power Voltage Source 1",
    .initial = eChanId::ch1, .allowed = kAnalogSources,
});
// The second pair may stay without a source, the first may not. pwrCurrSrc1 is defined further
// down, but its address can be taken here because the header declares it.
cEnumCtrl<eChanId> pwrVoltSrc2({
    .group = Group::power, .index = 3, .name = "pwrVoltSrc2", .label = "Power Voltage Source 2",
    .initial = eChanId::ch3, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&pwrAnalysisMode, &pwrVoltSrc1, &pwrCurrSrc1},
});
cEnumCtrl<eChanId> pwrCurrSrc1({
    .group = Group::power, .index = 4, .name = "pwrCurrSrc1", .label = "Power Current Source 1",
    .initial = eChanId::ch2, .allowed = kAnalogSources, .dependsOn = {&pwrVoltSrc1},
});
cEnumCtrl<eChanId> pwrCurrSrc2({
    .group = Group::power, .index = 5, .name = "pwrCurrSrc2", .label = "Power Current Source 2",
    .initial = eChanId::ch4, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&pwrVoltSrc1, &pwrVoltSrc2, &pwrCurrSrc1},
});
// The empty value is ePwrXSrc::none, -1, which has no row in pwrXSrcValues. chanOn is among the
// dependencies because a source is of use only while its channel is on.
cEnumCtrl<ePwrXSrc> pwrXSrc({
    .group = Group::power, .index = 18, .name = "pwrXSrc", .label = "Power X-Src",
    .initial = ePwrXSrc::voltage, .mayBeEmpty = true, .dependsOn = {&chanOn, &pwrVoltSrc1, &pwrCurrSrc1},
});
cMntCtrl pwrAutoSetup({
    .group = Group::power, .index = 11, .name = "pwrAutoSetup", .label = "Power Auto Setup",
});
cMntCtrl pwrAutoSkew({
    .group = Group::power, .index = 12, .name = "pwrAutoSkew", .label = "Power Auto Skew",
});
cMntCtrl pwrApply({
    .group = Group::power, .index = 13, .name = "pwrApply", .label = "Power Apply",
});
cMntCtrl pwrAbortTest({
    .group = Group::power, .index = 52, .name = "pwrAbortTest", .label = "Power Abort Test",
});
// Starts as completed, so that no step of a guided analysis is waiting before one has begun. A
// recalled setup doesn't bring a step back either.
cEnumCtrl<ePwrUserPrompt> pwrUserPrompt({
    .group = Group::power, .index = 51, .name = "pwrUserPrompt", .label = "Power User Prompt",
    .initial = ePwrUserPrompt::completed, .attributes = notRecalled, .dependsOn = {&menu, &pwrAnalysisMode},
});
// Has no value of its own, but gathers what the settings listed here have in common. The second
// pair of sources, pwrXSrc and the durations aren't in the list.
cMntCtrl pwrConfig({
    .group = Group::power, .index = 50, .name = "pwrConfig", .label = "Power Config",
    .dependsOn = {&pwrState, &pwrAnalysisMode, &pwrLineFreq, &pwrHarmonicsStd, &pwrHarmonicsDisp, &pwrVoltSrc1,
                  &pwrCurrSrc1, &pwrSwLossVoltRef, &pwrSwLossCurrRef, &pwrSwLossConduct, &pwrSwLossRds,
                  &pwrSwLossVce, &pwrSweepIsRunning, &demoModeWarning, &appDemo, &appDemoPower},
});
cMntCtrl pwrBarPublish({
    .group = Group::power, .index = 54, .name = "pwrBarPublish", .label = "Power Bar Publish",
});
cMntCtrl pwrListerPublish({
    .group = Group::power, .index = 55, .name = "pwrListerPublish", .label = "Power Lister Publish",
});
// clang-format on

}  // namespace orvista::ctrl
