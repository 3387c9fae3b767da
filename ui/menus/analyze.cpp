// The analyze key's menu: its first softkey chooses a feature, the others belong to that.

#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/power_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/press_handlers.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Some features are settings without being on or off.
std::optional<bool> IsFeatureOn(int feature) {
    // The features without a state leave the switch and give no value, which is something else
    // than off. They are listed by name instead of by a default, so a compiler that checks
    // switches can point out a feature that was added and not sorted in.
    switch (eAnalyzeFeature{feature}) {
        case eAnalyzeFeature::mask:
            return maskTestState == eState::on;
        case eAnalyzeFeature::power:
            return pwrState == eState::on;
        case eAnalyzeFeature::voltmeter:
            return dvmsState == eState::on;
        case eAnalyzeFeature::measurementThresholds:
        case eAnalyzeFeature::triggerLevels:
        case eAnalyzeFeature::video:
        case eAnalyzeFeature::reference:
            break;
    }
    return std::nullopt;
}

// The feature has one value at a time, so at most one of these rules holds. That lets the features
// below use the same softkey positions over again.
const cRule thresholds = Is(analyzeFeature, eAnalyzeFeature::measurementThresholds),
            levels = Is(analyzeFeature, eAnalyzeFeature::triggerLevels),
            video = Is(analyzeFeature, eAnalyzeFeature::video), mask = Is(analyzeFeature, eAnalyzeFeature::mask),
            power = Is(analyzeFeature, eAnalyzeFeature::power),
            voltmeter = Is(analyzeFeature, eAnalyzeFeature::voltmeter),
            reference = Is(analyzeFeature, eAnalyzeFeature::reference);
// Both kinds of threshold have lower, middle and upper values at positions 3 to 5. These rules let
// one set through, and neither of them while another feature is chosen.
const cRule percent = All(&thresholds, Is(measDefThresholdType, eThresholdDef::percent)),
            absolute = All(&thresholds, Is(measDefThresholdType, eThresholdDef::absolute));

// Channels of a pod share their threshold.
const cRule levelsOfPod0 = All(&levels, Is(analyzeTrigSrcSel, eChanId::d7)),
            levelsOfPod1 = All(&levels, Is(analyzeTrigSrcSel, eChanId::d15)),
            userLevel0 = All(&levelsOfPod0, Is(digitalPod0LogicFamily, eLogicFamily::user)),
            userLevel1 = All(&levelsOfPod1, Is(digitalPod1LogicFamily, eLogicFamily::user));

// A pod is chosen by its highest channel: d7 stands for the lower eight, d15 for the upper eight.
// The name tells the user that the threshold holds for them all. Other sources get an empty text
// here.
std::string NameOfPod(int source) {
    return source == int(eChanId::d7) ? "D7 - D0" : source == int(eChanId::d15) ? "D15 - D8" : "";
}

// Softkey 0 stays, and the rules decide what the others are. With the mask feature, positions 1 to
// 5 are the test, its source, two submenus and the reset; with the reference just position 1 is
// used. The rules are handed over by address, so they have to be objects that live as long as the
// menu and can't be written in place as temporaries. A new feature needs a rule above, its lines
// here and a case in IsFeatureOn.
const cMenu analyze(
    {.id = eMenuId::analyze, .title = "Analyze Menu"},
    {{.position = 0, .kind = choice, .target = &analyzeFeature, .label = "Features", .isChecked = IsFeatureOn},

     {1, choice, &measDefThresholdSrc, label::source, &thresholds},
     {2, choice, &measDefThresholdType, label::type, &thresholds},
     {3, number, &measDefThresholdPercentBot, label::lower, &percent},
     {4, number, &measDefThresholdPercentMid, label::middle, &percent},
     {5, number, &measDefThresholdPercentTop, label::upper, &percent},
     {3, number, &measDefThresholdAbsoluteBot, label::lower, &absolute},
     {4, number, &measDefThresholdAbsoluteMid, label::middle, &absolute},
     {5, number, &measDefThresholdAbsoluteTop, label::upper, &absolute},

     {.position = 1,
      .kind = choice,
      .target = &analyzeTrigSrcSel,
      .label = label::source,
      .rule = &levels,
      .choiceText = NameOfPod},
     {2, number, LevelOf(analyzeTrigSrcSel), label::level, &levels},
     {2, choice, &digitalPod0LogicFamily, "Threshold", &levelsOfPod0},
     {2, choice, &digitalPod1LogicFamily, "Threshold", &levelsOfPod1},
     {3, number, &digitalPod0UserLevel, "User", &userLevel0},
     {3, number, &digitalPod1UserLevel, "User", &userLevel1},

     {1, choice, &tvSrc, label::source, &video},
     {2, choice, &tvStd, "Standard", &video},
     {3, choice, OnlyPossible(&gratType), "Grid", &video},
     {4, action, &tvAutoSet, label::autoSetup, &video},

     {1, onOff, &maskTestState, "Mask Test", &mask},
     {2, choice, &maskTestSrc, label::source, &mask},
     {3, submenu, menus::maskAutomatic, "Automask", &mask},
     {4, submenu, menus::maskSetup, "Setup", &mask},
     {5, action, &maskTestResetStats, {"Reset", "Statistics"}, &mask, {"Statistics", "Reset"}},

     {1, onOff, &pwrState, "Power", &power},
     {2, choice, &pwrAnalysisMode, "Analysis", &power},
     {3, submenu, menus::powerSignals, label::signals, &power},
     {4, submenu, menus::powerSettings, label::settings, &power},
     {5, action, &pwrApply, label::apply, &power},

     {1, onOff, &dvmsState, "DVM", &voltmeter},
     {2, choice, &dvmSrc, label::source, &voltmeter},
     {3, choice, &dvmMode, label::mode, &voltmeter},
     {4, onOff, &dvmsAutoRange, "Auto Range", &voltmeter},

     {1, choice, &acqRefSignalMode, "Ref Signal", &reference}});

// --- Mask test

const cRule inDivisions = Is(maskTestAutoUnits, eAutoUnits::divisions),
            inUnits = Is(maskTestAutoUnits, eAutoUnits::absolute);

std::string Divisions(const cCtrl& control) {
    // The control gives its number in the readout's format, and the unit is put behind it here. A
    // half would read as 0.5 followed by div if the format writes it so.
    return control.FormatValue(readoutNumber) + " div";
}

// Tied to the mask feature by its rule, with the analyze menu to fall back to. The source is the
// same control as in that menu, so a change in one place shows in the other. Positions 2 and 3
// have two controls each, one for divisions and one for volts or seconds; since the units have one
// value at a time, a pair never shows together.
const cMenu automask(
    {.id = menus::maskAutomatic, .title = "Automask Menu", .rule = &mask, .fallback = eMenuId::analyze},
    {{0, choice, &maskTestSrc, label::source},
     {1, choice, &maskTestAutoUnits, label::units},
     {.position = 2,
      .kind = number,
      .target = &maskTestAutoVertDiv,
      .label = "Vertical",
      .rule = &inDivisions,
      .valueText = Divisions},
     {.position = 3,
      .kind = number,
      .target = &maskTestAutoHorzDiv,
      .label = "Horizontal",
      .rule = &inDivisions,
      .valueText = Divisions},
     {2, number, &maskTestAutoVertVolt, "Vertical", &inUnits},
     {3, number, &maskTestAutoHorzTime, "Horizontal", &inUnits},
     {4, action, &maskTestAutoCreate, {"Create", "Mask"}, nullptr, {"Mask", "Create"}},
     {5, action, &maskTestClear, {"Clear", "Mask"}, nullptr, {"Mask", "Clear"}}});

// One limit for each way to end the test. All three numbers lie at position 1 of the setup menu,
// and these rules keep them from meeting there.
const cRule byTests = Is(maskTestRunUntil, eMaskRunUntil::minTests),
            byTime = Is(maskTestRunUntil, eMaskRunUntil::minTime),
            bySigma = Is(maskTestRunUntil, eMaskRunUntil::minSigma);

// Hours, minutes and seconds.
std::string ElapsedTime(const cCtrl& control) {
    // The cast isn't checked while running, so this function may be given to controls of type
    // cContCtrl alone. Fractions of a second are cut off.
    const auto seconds = static_cast<unsigned>(static_cast<const cContCtrl&>(control).Number());
    char text[24];
    // 3725 becomes 01:02:05. Hours aren't wrapped at a day, so 90000 is 25:00:00. Even the largest
    // 32-bit number gives 7 digits of hours, which the 24 characters hold with ease.
    std::snprintf(text, sizeof text, "%02u:%02u:%02u", seconds / 3600, seconds / 60 % 60, seconds % 60);
    return text;
}

// Position 1 follows position 0: number of tests, time or sigma. The time is the one that needs a
// text of its own, as a count of seconds would be hard to read.
const cMenu maskSetup({.id = menus::maskSetup, .title = "Mask Setup Menu", .rule = &mask, .fallback = eMenuId::analyze},
                      {{0, choice, &maskTestRunUntil, "Run Until"},
                       {1, number, &maskTestRunUntilNumTests, "# of Tests", &byTests},
                       {.position = 1,
                        .kind = number,
                        .target = &maskTestRunUntilTime,
                        .label = label::time,
                        .rule = &byTime,
                        .valueText = ElapsedTime},
                       {1, number, &maskTestRunUntilSigma, "Sigma", &bySigma},
                       {2, submenu, menus::maskOnError, "On Error"},
                       {3, onOff, &maskTestAllChans, "Test All"},
                       {4, onOff, &maskTestSrcLock, "Source Lock"},
                       {5, onOff, &maskTestShowStats, "Statistics"}});

// It is opened from the setup menu but falls back to the analyze menu. The setup menu hangs on the
// same rule, so when that fails here it fails there too and couldn't take over.
const cMenu maskOnError(
    {.id = menus::maskOnError, .title = "Mask On Error Menu", .rule = &mask, .fallback = eMenuId::analyze},
    {{0, onOff, &maskTestStopOnError, "Stop"},
     {1, onOff, &maskTestSaveOnError, "Save"},
     {2, onOff, &maskTestPrintOnError, "Print"},
     {3, onOff, &maskTestMeasOnError, "Measure"}});

// --- Power analysis

const cRule quality = Is(pwrAnalysisMode, ePwrAnls::quality), harmonics = Is(pwrAnalysisMode, ePwrAnls::harmonics),
            inrush = Is(pwrAnalysisMode, ePwrAnls::inrush), switching = Is(pwrAnalysisMode, ePwrAnls::switchingLoss),
            efficiency = Is(pwrAnalysisMode, ePwrAnls::efficiency),
            modulation = Is(pwrAnalysisMode, ePwrAnls::modulation), ripple = Is(pwrAnalysisMode, ePwrAnls::ripple),
            transient = Is(pwrAnalysisMode, ePwrAnls::transient), turnOnOff = Is(pwrAnalysisMode, ePwrAnls::turnOnOff),
            sweep = IsOneOf(pwrAnalysisMode, {ePwrAnls::psrr, ePwrAnls::gainPhase});
// Without a display of the harmonics there is none to pick out, so the softkey for its number goes
// as well.
const cRule harmonicsShown = All(&harmonics, IsNot(pwrHarmonicsDisp, ePwrHarmonicsDisp::off));
// twoVoltages and hasCurrent exclude each other, which matters because both have a line at
// position 1 of the signals menu. hasCurrent and findsSignals are made of exclusions: an analysis
// that is added later gets a current source and the automatic setup unless it is named here. The
// sweep analyses stand in twoVoltages one by one, so a third one must be added there as well as to
// sweep.
const cRule slewRate = Is(pwrAnalysisMode, ePwrAnls::slewRate),
            twoVoltages = IsOneOf(pwrAnalysisMode, {ePwrAnls::turnOnOff, ePwrAnls::psrr, ePwrAnls::gainPhase}),
            turnsOn = All(&turnOnOff, Is(pwrTurnOnOff, ePwrTurnOnOff::on)),
            turnsOff = All(&turnOnOff, Is(pwrTurnOnOff, ePwrTurnOnOff::off)),
            hasCurrent = All(Not(&ripple), Not(&twoVoltages)),
            findsSignals =
                All(Not(&inrush), Not(&turnOnOff), Not(&transient), Not(&sweep));  // Apply sets the others up
// Both values belong to position 3 of the switching loss settings. With another way of conduction
// neither rule holds and the position stays empty.
const cRule byRds = All(&switching, Is(pwrSwLossConduct, ePwrCond::rdsOn)),
            byVce = All(&switching, Is(pwrSwLossConduct, ePwrCond::vceSaturation));

// Efficiency uses the most: voltage and current at 0 and 1, the second pair at 2 and 3. Its second
// voltage has a line of its own at position 2, as position 1 is taken by the current there, while
// the analyses with two voltages have it at 1. Ripple leaves 1 to 3 empty. Deskew has no rule and
// stays for every analysis.
const cMenu signals(
    {.id = menus::powerSignals, .title = "Power Signals Menu", .rule = &power, .fallback = eMenuId::analyze},
    {{0, choice, &pwrVoltSrc1, "Voltage"},
     {1, choice, &pwrCurrSrc1, label::current, &hasCurrent},
     {1, choice, &pwrVoltSrc2, "Voltage 2", &twoVoltages},
     {2, choice, &pwrVoltSrc2, "Voltage 2", &efficiency},
     {3, choice, &pwrCurrSrc2, "Current 2", &efficiency},
     {4, action, &pwrAutoSetup, label::autoSetup, &findsSignals},
     {5, action, &pwrAutoSkew, "Deskew"}});

// A block for each analysis, counted from position 0 again; the rules let one block through. Slew
// rate and modulation share one source control, so what is chosen for one holds for the other.
// Turning on and turning off share both voltages but have a duration each at position 3, picked by
// turnsOn and turnsOff. Where a line depends on a further choice, its rule already contains the
// analysis, as harmonicsShown, byRds and byVce do.
const cMenu settings(
    {.id = menus::powerSettings, .title = "Power Settings Menu", .rule = &power, .fallback = eMenuId::analyze},
    {{0, choice, &pwrQualityMeas, label::type, &quality},
     {1, number, &pwrQualityCycles, label::cycles, &quality},

     {0, choice, &pwrLineFreq, "Line Freq", &harmonics},
     {1, choice, &pwrHarmonicsStd, "Standard", &harmonics},
     {2, choice, &pwrHarmonicsDisp, label::display, &harmonics},
     {3, number, &pwrHarmonicsCycles, label::cycles, &harmonics},
     {4, number, &pwrHarmonicsIndex, "Harmonic", &harmonicsShown},

     {0, number, &pwrInrushExp, "Expected", &inrush},
     {1, number, &pwrInrushMaxVolt, label::maxVoltage, &inrush},

     {0, number, &pwrSwLossVoltRef, "V Ref", &switching},
     {1, number, &pwrSwLossCurrRef, "I Ref", &switching},
     {2, choice, &pwrSwLossConduct, "Conduction", &switching},
     {3, number, &pwrSwLossRds, "Rds(on)", &byRds},
     {3, number, &pwrSwLossVce, "Vce(sat)", &byVce},
     {4, number, &pwrSwLossCycles, label::cycles, &switching},

     {0, choice, &pwrEffIo, label::type, &efficiency},
     {1, number, &pwrEffDuration, label::duration, &efficiency},

     {0, choice, &pwrXSrc, label::source, &slewRate},

     {0, choice, &pwrXSrc, label::source, &modulation},
     {1, number, &pwrModulationDuration, label::duration, &modulation},
     {2, choice, &pwrModulationType, label::type, &modulation},

     {0, number, &pwrOutputDuration, label::duration, &ripple},

     {0, number, &pwrTransInitial, "Low Current", &transient},
     {1, number, &pwrTransNew, "High Current", &transient},
     {2, number, &pwrTransientSteadyVolt, label::steadyVoltage, &transient},
     {3, number, &pwrTransientDuration, label::duration, &transient},
     {4, number, &pwrOvershoot, "Overshoot", &transient},

     {0, choice, &pwrTurnOnOff, "Test", &turnOnOff},
     {1, number, &pwrTurnOnMaxVolt, label::maxVoltage, &turnOnOff},
     {2, number, &pwrTurnOnSteadyVolt, label::steadyVoltage, &turnOnOff},
     {3, number, &pwrTurnOnDuration, label::duration, &turnsOn},
     {3, number, &pwrTurnOffDuration, label::duration, &turnsOff},

     {0, number, &pwrSweepMinFreq, "Min Freq", &sweep},
     {1, number, &pwrSweepMaxFreq, "Max Freq", &sweep},
     {2, number, &pwrWgenAmp, "Amplitude", &sweep},
     {3, number, &pwrMaxRatio, "Max Ratio", &sweep},
     {4, choice, &pwrWgenImp, "Gen Load", &sweep}});

// Leads through an analysis that waits for the user. Whoever leaves the menu has interrupted it.
void GoToNextPrompt(const Binding&) {
    // The next step is the next number, so the values of ePwrUserPrompt have to stay in the order
    // in which the user is led through them.
    pwrUserPrompt.Set(ePwrUserPrompt{int(pwrUserPrompt.Get()) + 1});
}

void Interrupt(const Binding&) {
    // Set by name, so it works the same from whichever step the user is at.
    pwrUserPrompt.Set(ePwrUserPrompt::interrupted);
}

// Its softkeys call functions instead of working on controls. It has no rule and no fallback,
// unlike the other menus of the power analysis, so a change of feature doesn't close it through a
// rule.
const cMenu prompt({.id = eMenuId::powerPrompt, .title = "Power Test Menu"},
                   {{0, action, GoToNextPrompt, "Next"}, {1, action, Interrupt, "Cancel"}});

}  // namespace
}  // namespace orvista
