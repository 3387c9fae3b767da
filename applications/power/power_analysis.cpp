// Which power analysis runs, on which signals, and its actions.
#include "applications/power/power_analysis.h"

#include <cmath>

#include "analysis/power/harmonics_table.h"
#include "applications/power/auto_setup.h"
#include "applications/power/deskew.h"
#include "applications/power/step_sequence.h"
#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/change_records.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista {

// Chooses, starts and stops the power analyses, keeps their source settings apart and hands the
// signal path its configuration. Pressing a button leads through AfterChanges to SetUpAnalysis or
// ApplyAnalysis, which stop what ran before, make the analysis of the chosen mode the current one
// and call its handlers. Handlers come from the cPowerAnalyses entries of the single analyses. Two
// states are shared: the current analysis, which stays when the mode changes, and this
// configuration, which is rewritten only while the signal path is halted.
tPowerConfig& PowerConfig() {
    static tPowerConfig config;
    return config;
}

}  // namespace orvista

namespace orvista::ctrl {

namespace {

constexpr tPowerAnalysis nothing;

// A mode without an entry gets one without handlers, so the pointer to the current analysis is
// never null and callers test just the handler that they need.
const tPowerAnalysis& AnalysisOf(ePwrAnls kind) {
    const tPowerAnalysis* found = cPowerAnalyses::Find(kind);
    return found ? *found : nothing;
}

// The one that was started last; its mode may be another one by now.
const tPowerAnalysis* current = &nothing;

// Also fine when nothing runs. The current analysis stays the same, so a later call may stop it
// once more.
void StopCurrent() {
    if (current->stop) current->stop();
    HaltSigPath();
    RunState().Clear(eRunFlag::powerCalculate);
    RunState().Clear(eRunFlag::switchingLoss);
}

void Begin() {
    StopCurrent();
    current = &AnalysisOf(pwrAnalysisMode);
}

// --- State

// Whatever a setup says, nothing is analysed after its recall.
void RclPwrState(cCtrl&) {
    if (!CtrlSys().recalling) return;
    ReplaceSequence();
    pwrState.SetToDefault();
    ForgetOwnLabels();
}

void EffPwrState(cCtrl&) {
    if (pwrState) return;
    StopCurrent();
    // During a recall nothing but the analysis itself is ended here: measurements, labels and the
    // states of a sweep are left alone.
    if (CtrlSys().recalling) return;
    ClearPowerMeasurements();
    HideOwnLabels();
    pwrSweepCompleted.Set(eState::off, quiet);
    pwrSweepIsRunning.Set(eState::off, quiet);
}

void IniPwrAnalysisMode(cCtrl&) {
    pwrAnalysisMode.AllowAll();
    pwrAnalysisMode.Forbid(ePwrAnls::gainPhase);
    pwrAnalysisMode.Forbid(ePwrAnls::safeOperatingArea);
    // Efficiency needs voltage and current at both input and output, thus four channels.
    if (!PlatformProfile().IsFourChannel()) pwrAnalysisMode.Forbid(ePwrAnls::efficiency);
    if (!PlatformProfile().waveGenerator) pwrAnalysisMode.Forbid(ePwrAnls::psrr);
    pwrAnalysisMode.OfferAllowed();
}

void EffPwrAnalysisMode(cCtrl&) {
    const bool takesTime = current->prompt || current->finish;
    if (takesTime && !CtrlSys().recalling) current->stop();  // nobody waits for its end any more
    pwrSweepCompleted.Set(eState::off, quiet);
    // An analysis with a finish handler is shown over a logarithmic axis. Leaving it restores the
    // full grid, but another grid that was chosen meanwhile stays.
    if (AnalysisOf(pwrAnalysisMode).finish)
        gratType.Set(eGratType::logX, quiet);
    else if (gratType == eGratType::logX)
        gratType.Set(eGratType::full, quiet);
}

// --- Sources

cSourceSet Channels() {
    return SignalSources().installed.Get() & kAnalogSources;
}
cSourceSet Without(cSourceSet sources, std::initializer_list<const cEnumCtrl<eChanId>*> taken) {
    // Sources may be empty, and an empty one takes no channel away.
    for (const cEnumCtrl<eChanId>* source : taken)
        if (!source->IsEmpty()) sources.Remove(source->Get());
    return sources;
}

void IniPwrSource(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    source.OfferOnly(Channels());
    source.AllowOnly(Channels());
}

void AdjPwrCurrSrc1(cCtrl&) {
    // Sources give way in one direction: voltage 1, current 1, voltage 2, current 2. Each avoids
    // only those before it, as its dependsOn says, so no two wait for each other.
    pwrCurrSrc1.AllowOnly(Without(Channels(), {&pwrVoltSrc1}));
}

// An output's voltage may come in where other analyses have the input's current.
void AdjPwrVoltSrc2(cCtrl&) {
    constexpr cSet<ePwrAnls> withoutCurrent{ePwrAnls::gainPhase, ePwrAnls::psrr, ePwrAnls::turnOnOff};
    const cSourceSet channels = Without(Channels(), {&pwrVoltSrc1});
    // With ch1 as voltage and ch2 as current, an instrument of two channels would have none left
    // for this source. The three analyses above may take ch2 again.
    pwrVoltSrc2.AllowOnly(withoutCurrent.IsMember(pwrAnalysisMode) ? channels : Without(channels, {&pwrCurrSrc1}));
}

void AdjPwrCurrSrc2(cCtrl&) {
    pwrCurrSrc2.AllowOnly(Without(Channels(), {&pwrVoltSrc1, &pwrCurrSrc1, &pwrVoltSrc2}));
}

void AdjPwrXSrc(cCtrl&) {
    // Starts from all choices, so that a source that was switched on again is offered again. With
    // both off none remains and the control is empty, which its users check for.
    pwrXSrc.AllowAll();
    if (!IsSourceOn(pwrVoltSrc1)) pwrXSrc.Forbid(ePwrXSrc::voltage);
    if (!IsSourceOn(pwrCurrSrc1)) pwrXSrc.Forbid(ePwrXSrc::current);
}

// The function that an analysis shows follows its source.
void EffPwrXSrc(cCtrl&) {
    if (!pwrState || !funcOn[0] || pwrXSrc.IsEmpty()) return;
    // The function is only changed while it still does what the analysis gave it; one that was put
    // to other use stays as it is.
    const bool slews = pwrAnalysisMode == ePwrAnls::slewRate && funcOp[0] == eFiltType::differentiate;
    const bool modulates = pwrAnalysisMode == ePwrAnls::modulation && funcOp[0] == eFiltType::measTrend;
    if (!slews && !modulates) return;
    funcSrc1[0].Set(PwrXSrcSource(), quiet);
    funcSrc2[0].Set(PwrXSrcOther(), quiet);
    funcLabel[0].Set(PwrXSrcLabel());
}

// --- Actions

void EffPwrAutoSetup(cCtrl&) {
    AfterChanges(SetUpAnalysis);
}
void EffPwrApply(cCtrl&) {
    AfterChanges(ApplyAnalysis);
}
void EffPwrAutoSkew(cCtrl&) {
    AfterChanges([] {
        // Deskewing needs the signal path for itself, so an analysis that is running ends first.
        StopCurrent();
        RunSequence(DeskewProbes, Happening::powerDeskewDone);
    });
}

void EffPwrAbortTest(cCtrl&) {
    // Only an analysis with a finish handler can be aborted; for the others the button does
    // nothing.
    if (current->finish) current->finish();
}

// --- Prompts

void AdjPwrUserPrompt(cCtrl&) {
    pwrUserPrompt.AllowAll();
    if (pwrAnalysisMode == ePwrAnls::transient) pwrUserPrompt.Forbid(ePwrUserPrompt::third);
}

// Whoever leaves the prompts' menu has had enough. A message for a moment isn't leaving.
eCheck ChkPwrUserPrompt(cCtrl&) {
    // Remembers the menu from one check to the next, because leaving shows only in the change. It
    // is updated at each call, also when no prompt waits.
    static eMenuId menuBefore = eMenuId::off;
    const bool waits = pwrUserPrompt != ePwrUserPrompt::completed && pwrUserPrompt != ePwrUserPrompt::interrupted;
    const bool hasLeft = menuBefore == eMenuId::powerPrompt && menu != eMenuId::powerPrompt && menu != eMenuId::cancel;
    menuBefore = menu;
    // A prompt that was set in the same turn goes before the interruption.
    if (!pwrUserPrompt.WasSet() && waits && hasLeft) {
        pwrUserPrompt.Request(ePwrUserPrompt::interrupted);
        // Lets EffPwrUserPrompt act on this request although nobody set the control. A recall or
        // autoscale interrupts without that, so the handler isn't called.
        if (!CtrlSys().recalling && !autoscale.WasSet()) pwrUserPrompt.Expect(byPartner);
    }
    return pwrUserPrompt.StandardCheck();
}

void EffPwrUserPrompt(cCtrl&) {
    // Changes that merely follow from other controls don't move a guided analysis on.
    if (!pwrUserPrompt.WasSet() && !pwrUserPrompt.Is(byPartner)) return;
    if (const tPowerAnalysis& guided = AnalysisOf(pwrAnalysisMode); guided.prompt) {
        // Makes AwaitPowerAnalysis and StopCurrent refer to the guided analysis, even when it
        // wasn't begun with Apply.
        current = &guided;
        guided.prompt();
    }
}

// --- For the signal path

void EffPwrConfig(cCtrl&) {
    // Calculate reads the configuration on the signal path, so that is halted before anything is
    // overwritten.
    HaltSigPath();
    Analyzer().RequestAnalysis();
    const tPowerConfig before = PowerConfig();
    PowerConfig() = {
        .harmonicsStandard = pwrHarmonicsStd,
        .lineFrequency = pwrLineFreq,
        .voltage = pwrVoltSrc1,
        .current = pwrCurrSrc1,
        .voltageReference = pwrSwLossVoltRef / 100.0,
        .currentReference = pwrSwLossCurrRef / 100.0,
        .conduction = pwrSwLossConduct,
        .rdsOn = pwrSwLossRds,
        .vceSaturation = pwrSwLossVce,
    };
    const tPowerConfig& now = PowerConfig();
    const bool hasOtherSignals = before.voltage != now.voltage || before.current != now.current;
    if (hasOtherSignals) ListerPwrResults().SetTable({});  // the power factor was that of the others
    // The assignment above has cleared the mark. One that Calculate hasn't taken yet is carried
    // over, or a second change soon after the first would lose it and old counts would go on under
    // the new limits.
    PowerConfig().isHarmonicsNew = before.isHarmonicsNew || hasOtherSignals ||
                                   before.harmonicsStandard != now.harmonicsStandard ||
                                   before.lineFrequency != now.lineFrequency;
    const bool isOfFunction = pwrAnalysisMode == ePwrAnls::harmonics || pwrAnalysisMode == ePwrAnls::switchingLoss;
    // These two analyses compute from the configuration, so f1 has to be computed again even
    // though its own settings are the same.
    if (pwrState && isOfFunction) DvrChanges().Of(eChanId::f1).Mark(eChange::computation);
}

}  // namespace

// False when the mode has no setup; otherwise the result of the sequence.
bool SetUpAnalysis() {
    Begin();
    return current->setUp && RunSequence(current->setUp, Happening::powerSetupDone);
}

bool ApplyAnalysis() {
    Begin();
    pwrState.Set(eState::on);
    // A guided analysis only shows its first prompt here. Setting it leads to EffPwrUserPrompt,
    // which calls the handler for this prompt and the following ones.
    if (current->prompt) {
        pwrUserPrompt.Set(ePwrUserPrompt::first);
        return true;
    }
    // A long test runs on after apply returns, so its dialog opens before and stays open. It is
    // closed here only when the test couldn't begin.
    if (current->finish) {
        hooks::openDialog(eDialog::powerTest);
        ResolveCtrlSys();
        const bool hasBegun = current->apply();
        if (!hasBegun) hooks::closeDialog(eDialog::powerTest);
        return hasBegun;
    }
    // Settles the change of pwrState, and what depends on it, before the analysis starts to work.
    ResolveCtrlSys();
    return current->apply && RunSequence(current->apply, Happening::powerApplyDone);
}

// Everything but current counts as voltage, also an empty choice. Callers rule that out first.
eChanId PwrXSrcSource() {
    return pwrXSrc == ePwrXSrc::current ? pwrCurrSrc1 : pwrVoltSrc1;
}
eChanId PwrXSrcOther() {
    return pwrXSrc == ePwrXSrc::current ? pwrVoltSrc1 : pwrCurrSrc1;
}

void AwaitPowerAnalysis() {
    constexpr double reserve = 3;
    const auto isReady = current->isReady;  // others may begin another one meanwhile
    if (!isReady) return;
    const Os::cLetOthersAct others;
    // Two screens and the delay, plus a reserve: a range of 0.1 s and a delay of -0.05 s give 3.25
    // s. The delay counts by its size, so a negative one doesn't shorten the wait.
    const std::chrono::duration<double> longest(reserve + 2 * mainRange + std::abs(mainDelay));
    const cDeadline end(std::chrono::duration_cast<std::chrono::nanoseconds>(longest));
    while (!isReady() && !end.Expired() && !others.IsInVain())
        if (!Os::Sleep(std::chrono::milliseconds(2))) return;
}

std::string PwrXSrcLabel() {
    const bool isCurrent = pwrXSrc == ePwrXSrc::current;
    if (pwrAnalysisMode == ePwrAnls::slewRate) return isCurrent ? "di/dt" : "dV/dt";
    return isCurrent ? "Trend_I" : "Trend_V";
}

// clang-format off
cEnumCtrl<eState> pwrState({
    .group = Group::power, .index = 0, .name = "pwrState", .label = "Power State", .attributes = notRecalled,
    .recall = RclPwrState, .onChange = EffPwrState,
});
cEnumCtrl<ePwrAnls> pwrAnalysisMode({
    .group = Group::power, .index = 1, .name = "pwrAnalysisMode", .label = "Power Analysis",
    .initialise = IniPwrAnalysisMode, .onChange = EffPwrAnalysisMode,
});
cEnumCtrl<eChanId> pwrVoltSrc1({
    .group = Group::power, .index = 2, .name = "pwrVoltSrc1", .label = "Power Voltage Source 1",
    .initial = eChanId::ch1, .initialise = IniPwrSource,
});
cEnumCtrl<eChanId> pwrVoltSrc2({
    .group = Group::power, .index = 3, .name = "pwrVoltSrc2", .label = "Power Voltage Source 2",
    .initial = eChanId::ch3, .mayBeEmpty = true,
    .dependsOn = {&pwrAnalysisMode, &pwrVoltSrc1, &pwrCurrSrc1},
    .initialise = IniPwrSource, .adjustLimits = AdjPwrVoltSrc2,
});
// Depends on voltage 1 alone; the reverse dependency would close a circle.
cEnumCtrl<eChanId> pwrCurrSrc1({
    .group = Group::power, .index = 4, .name = "pwrCurrSrc1", .label = "Power Current Source 1",
    .initial = eChanId::ch2, .dependsOn = {&pwrVoltSrc1},
    .initialise = IniPwrSource, .adjustLimits = AdjPwrCurrSrc1,
});
cEnumCtrl<eChanId> pwrCurrSrc2({
    .group = Group::power, .index = 5, .name = "pwrCurrSrc2", .label = "Power Current Source 2",
    .initial = eChanId::ch4, .mayBeEmpty = true,
    .dependsOn = {&pwrVoltSrc1, &pwrVoltSrc2, &pwrCurrSrc1},
    .initialise = IniPwrSource, .adjustLimits = AdjPwrCurrSrc2,
});
// Depends on chanOn because switching a channel off takes its choice away.
cEnumCtrl<ePwrXSrc> pwrXSrc({
    .group = Group::power, .index = 18, .name = "pwrXSrc", .label = "Power X-Src",
    .initial = ePwrXSrc::voltage, .mayBeEmpty = true, .dependsOn = {&chanOn, &pwrVoltSrc1, &pwrCurrSrc1},
    .adjustLimits = AdjPwrXSrc, .onChange = EffPwrXSrc,
});
cMntCtrl pwrAutoSetup({
    .group = Group::power, .index = 11, .name = "pwrAutoSetup", .label = "Power Auto Setup",
    .onlyWhenSet = true, .onChange = EffPwrAutoSetup,
});
cMntCtrl pwrAutoSkew({
    .group = Group::power, .index = 12, .name = "pwrAutoSkew", .label = "Power Auto Skew",
    .onlyWhenSet = true, .onChange = EffPwrAutoSkew,
});
cMntCtrl pwrApply({
    .group = Group::power, .index = 13, .name = "pwrApply", .label = "Power Apply",
    .onlyWhenSet = true, .onChange = EffPwrApply,
});
cMntCtrl pwrAbortTest({
    .group = Group::power, .index = 52, .name = "pwrAbortTest", .label = "Power Abort Test",
    .onlyWhenSet = true, .onChange = EffPwrAbortTest,
});
cEnumCtrl<ePwrUserPrompt> pwrUserPrompt({
    .group = Group::power, .index = 51, .name = "pwrUserPrompt", .label = "Power User Prompt",
    .initial = ePwrUserPrompt::completed, .attributes = notRecalled, .dependsOn = {&menu, &pwrAnalysisMode},
    .adjustLimits = AdjPwrUserPrompt, .check = ChkPwrUserPrompt, .onChange = EffPwrUserPrompt,
});
// Every control that EffPwrConfig copies must be among these, or a change of it wouldn't reach the
// signal path.
cMntCtrl pwrConfig({
    .group = Group::power, .index = 50, .name = "pwrConfig", .label = "Power Config",
    .dependsOn = {&pwrState, &pwrAnalysisMode, &pwrLineFreq, &pwrHarmonicsStd, &pwrVoltSrc1,
                  &pwrCurrSrc1, &pwrSwLossVoltRef, &pwrSwLossCurrRef, &pwrSwLossConduct, &pwrSwLossRds,
                  &pwrSwLossVce, &pwrSweepIsRunning, &demoModeWarning, &appDemo, &appDemoPower},
    .onChange = EffPwrConfig,
});
// Has no handler of its own: the harmonics mark it, and the one below, when a new table is there
// to be drawn.
cMntCtrl pwrBarPublish({
    .group = Group::power, .index = 54, .name = "pwrBarPublish", .label = "Power Bar Publish",
});
cMntCtrl pwrListerPublish({
    .group = Group::power, .index = 55, .name = "pwrListerPublish", .label = "Power Lister Publish",
});
// clang-format on

}  // namespace orvista::ctrl
