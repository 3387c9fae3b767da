// The power analyses. Each has a file of its own, which registers what Auto Setup and Apply do for it:
//
//     const cPowerAnalyses slewRate({{ePwrAnls::slewRate, {.setUp = SetUp, .apply = Apply}}});
//
// They work the instrument by its settings, in steps (step_sequence.h); what the set-ups share is in auto_setup.h.
#pragma once

#include <string>

#include "controls/rows_for.h"
#include "settings/power/power_controls.h"

namespace orvista {

struct tPowerAnalysis {
    // Finds the signals and shows them as the analysis needs them.
    bool (*setUp)() = nullptr;
    // Installs its functions and measurements, or begins what goes on by itself.
    bool (*apply)() = nullptr;
    // Ends what goes on by itself: another analysis begins, or the user has had enough. Also when nothing does.
    void (*stop)() = nullptr;
    // A guided analysis has this in place of `apply`: `pwrUserPrompt` has a new value.
    void (*prompt)() = nullptr;
    // Something goes on after Apply, or after a prompt: whether a program may go on, too.
    bool (*isReady)() = nullptr;
    // A sweep over frequencies has this: it ends, and what it has found until now stays.
    void (*finish)() = nullptr;
};
using cPowerAnalyses = cRowsFor<ePwrAnls, tPowerAnalysis>;

// What the signal path may know of the settings. Written while it is halted.
struct tPowerConfig {
    ePwrHarmonicsStd harmonicsStandard = ePwrHarmonicsStd::classA;
    ePwrLineFreq lineFrequency = ePwrLineFreq::hertz50;
    bool isHarmonicsNew = false;  // what was counted until now belongs to other settings; who has noticed clears it
    eChanId voltage = eChanId::ch1;
    eChanId current = eChanId::ch2;
    double voltageReference = 0.05;  // of the amplitude: below it the switch is on
    double currentReference = 0.05;  // ... below it the switch is off
    ePwrCond conduction = ePwrCond::waveform;
    double rdsOn = 0.01;
    double vceSaturation = 0.05;
};
tPowerConfig& PowerConfig();

namespace ctrl {

// What Auto Setup and Apply do for the chosen analysis. False: it has failed, and has said why. Sweeps and guided
// analyses have only begun when Apply returns.
bool SetUpAnalysis();
bool ApplyAnalysis();

// The source that `pwrXSrc` chooses, the other one that a ratio needs, and the label of the function that shows it.
eChanId PwrXSrcSource();
eChanId PwrXSrcOther();
std::string PwrXSrcLabel();

// Until an event would be seen that the analysis waits for, or its numbers are there. Others may act meanwhile.
void AwaitPowerAnalysis();

}  // namespace ctrl
}  // namespace orvista
