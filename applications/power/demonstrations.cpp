/*
 * Shows a power analysis at work on a demo signal. The chosen demonstration picks a table row: its
 * signal is played, its settings text is applied, its run function analyses or measures, and a
 * message tells what is seen. That order counts, because run works on what the text has set; if
 * run fails, neither the closing settings nor the message follow. Some rows use the analysis's own
 * set-up, while events that happen once bring theirs in the text and just add a measurement.
 */
#include "applications/power/demonstrations.h"

#include "applications/demo/demo_setups.h"
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "controls/setting_list.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

using enum eMeasType;

// A row is found by its number, so a new value of eAppDemoPower needs its row at the same place.
// The first row is empty and has a null run: its number must not reach the lookup.
struct tPowerDemo {
    eDemoSig signal;
    eMessage message;       // tells what is shown
    cSettingText settings;  // of the analysis and its signals
    bool (*run)();
    // Empty where a row leaves it out. Modulation uses it to switch channel 2 off, which has to
    // wait until the analysis has run.
    cSettingText afterwards{};  // to see it best
};

// Applies nothing when the set-up has failed.
bool Analyse() {
    return SetUpAnalysis() && ApplyAnalysis();
}

// One after the other, the most important one last.
bool AnalyseQuality() {
    // One set-up serves all four rounds. Each round changes just the type and resolves it before
    // applying, and pwrQualityMeas is left at powerFactor.
    if (!SetUpAnalysis()) return false;
    for (const eMeasType type : {realPower, apparentPower, reactivePower, powerFactor}) {
        pwrQualityMeas.Set(type, quiet);
        ResolveCtrlSys();
        if (!ApplyAnalysis()) return false;
    }
    return true;
}

// What happens once is caught by a single acquisition. It is measured as soon as it is there.
template <eMeasType type>
bool CaptureOnce() {
    // This route calls neither SetUpAnalysis nor ApplyAnalysis, so pwrState is switched on and
    // resolved here, before the measurement is added.
    pwrState.Set(eState::on, quiet);
    ResolveCtrlSys();
    // A turn time runs from the first voltage source to the second, a peak current takes the
    // current source alone, and a settling time the first voltage source alone.
    const bool isTurn = type == turnOnTime || type == turnOffTime;
    const bool isCurrent = type == peakCurrent;
    return AddMeasurements({{.type = type,
                             .source1 = isCurrent ? pwrCurrSrc1 : pwrVoltSrc1,
                             .source2 = isTurn ? pwrVoltSrc2 : eChanId::none}});
}

// Adjacent literals become one text, so each piece keeps a space at its end to part it from the
// next setting.
#define CURRENT_PROBE "chan2UnitsOverride=amp chan2ProbeAttenOverride=10 "
// With the normal sweep, the single acquisition waits for the real edge instead of running off
// without one.
#define ONCE "trigMode=edge trigSweepMode=normal labels=on runMode=single "

// clang-format off
// In the order of eAppDemoPower.
const tPowerDemo demos[] = {
    {},
    {eDemoSig::powerAcInput, eMessage::demoPowerQuality,
     "pwrAnalysisMode=quality pwrQualityCycles=5 " CURRENT_PROBE, AnalyseQuality},
    {eDemoSig::powerAcInput, eMessage::demoHarmonics,
     "pwrAnalysisMode=currentHarmonics pwrHarmonicsDisp=bar " CURRENT_PROBE, Analyse},
    {eDemoSig::powerInrush, eMessage::demoInrush,
     "pwrAnalysisMode=inrush " CURRENT_PROBE "pwrInrushExp=3 pwrInrushMaxVolt=6 chan1Scale=1 chan2On=on chan2Scale=1 "
     "chan1Label=V chan2Label=I mainScale=0.01 mainDelay=0.03 edgeSrc=ch2 edgeSlope=positive chan2TrigLevel=2 acqMode=peak "
     ONCE, CaptureOnce<peakCurrent>},
    {eDemoSig::powerSwitchingLoss, eMessage::demoSwitchingLoss, "pwrAnalysisMode=switchingLoss " CURRENT_PROBE, Analyse},
    {eDemoSig::powerSwitchingLoss, eMessage::demoSlewRate, "pwrAnalysisMode=slew " CURRENT_PROBE, Analyse},
    {eDemoSig::powerModulation, eMessage::demoModulation,
     "pwrAnalysisMode=modulation pwrModulationDuration=0.005", Analyse, "chan2On=off"},
    {eDemoSig::powerOutputRipple, eMessage::demoRipple, "pwrAnalysisMode=output pwrOutputDuration=0.001", Analyse},
    {eDemoSig::powerTurnOn, eMessage::demoTurnOn,
     "pwrAnalysisMode=onOff pwrVoltSrc2=ch2 pwrTurnOnOff=on chan1Scale=1 chan2On=on chan2Scale=1 chan1Offset=1 "
     "chan2Offset=2 chan1Label=V_IN chan2Label=V_OUT mainScale=0.01 timeRef=left edgeSrc=ch1 edgeSlope=positive "
     "chan1TrigLevel=0.5 acqMode=highRes " ONCE, CaptureOnce<turnOnTime>},
    {eDemoSig::powerTurnOff, eMessage::demoTurnOff,
     "pwrAnalysisMode=onOff pwrVoltSrc1=ch2 pwrVoltSrc2=ch1 pwrTurnOnOff=off chan1Scale=1 chan2On=on chan2Scale=1 "
     "chan1Offset=1 chan2Offset=2 chan1Label=V_OUT chan2Label=V_IN mainScale=0.07 mainDelay=-0.14 edgeSrc=ch1 "
     "edgeSlope=negative chan1TrigLevel=0.5 acqMode=highRes " ONCE, CaptureOnce<turnOffTime>},
    {eDemoSig::powerTransient, eMessage::demoTransient,
     "pwrAnalysisMode=transient chan2UnitsOverride=amp chan2ProbeAttenOverride=1 pwrOvershoot=1 "
     "pwrTransientSteadyVolt=2.2 chan1Coupling=ac chan1Scale=0.1 chan2On=on chan2Scale=0.05 chan2Offset=0.1 "
     "chan1Label=V chan2Label=I mainScale=2e-6 timeRef=left edgeSrc=ch2 edgeSlope=positive chan2TrigLevel=0.145 "
     "acqMode=highRes " ONCE, CaptureOnce<settlingTime>},
    {eDemoSig::psrr, eMessage::demoRejection,
     "pwrAnalysisMode=psrr pwrVoltSrc1=ch1 pwrVoltSrc2=ch2 pwrSweepMaxFreq=1e7 pwrSweepMinFreq=100 pwrMaxRatio=100 "
     "pwrWgenAmp=2.5", ApplyAnalysis},
};
// clang-format on

#undef CURRENT_PROBE
#undef ONCE

const cSettingText silence("wavegenMode=off demoModeWarning=off chan1On=off");

}  // namespace

void DemonstratePowerAnalysis(eAppDemoPower demonstration) {
    if (demonstration == eAppDemoPower::advisory) {
        // The sine comes first, so that wavegenMode=off in silence has the last word.
        PlayDemoSignal(eDemoSig::sine);
        SetUpDemonstration({silence});
        return hooks::showMessage({.id = eMessage::demoPowerAdvice, .type = MessageType::panelStays});
    }
    const tPowerDemo& demo = demos[int(demonstration)];
    PlayDemoSignal(demo.signal);
    analyzeFeature.Set(eAnalyzeFeature::power);
    SetUpDemonstration({demo.settings});
    if (!demo.run()) return;
    SetUpDemonstration({demo.afterwards});
    TellDemonstration(demo.message);
}

}  // namespace orvista::ctrl
