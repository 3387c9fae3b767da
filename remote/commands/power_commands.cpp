#include "analysis/power/harmonics_table.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr Word analysisWords[] = {
    {"HARMonics", int(ePwrAnls::harmonics)},
    {"EFFiciency", int(ePwrAnls::efficiency)},
    {"INRush", int(ePwrAnls::inrush)},
    {"RIPPle", int(ePwrAnls::ripple)},
    {"MODulation", int(ePwrAnls::modulation)},
    {"QUALity", int(ePwrAnls::quality)},
    {"PSRR", int(ePwrAnls::psrr)},
    {"SLEW", int(ePwrAnls::slewRate)},
    {"SWITch", int(ePwrAnls::switchingLoss)},
    {"TRANsient", int(ePwrAnls::transient)},
    {"ONOFf", int(ePwrAnls::turnOnOff)},
};

// The action is through when it returns. What has failed is the command's error by its message.
Happening Run(ePwrAnls analysis, cMntCtrl& action) {
    if (!pwrAnalysisMode.Offered().IsMember(analysis)) return Happening::hardwareMissing;
    pwrAnalysisMode.Set(analysis);
    ResolveCtrlSys();
    action.Set();
    ResolveChanges(true);
    AwaitPowerAnalysis();
    return Happening::success;
}
Happening setUp(RemoteCall& call) {
    return Run(ePwrAnls{call.value(0)}, pwrAutoSetup);
}
template <ePwrAnls analysis>
Happening apply(RemoteCall&) {
    return Run(analysis, pwrApply);
}

// --- Guided analyses: a step is through when the event may come, or when the result stands there

template <ePwrAnls analysis>
Happening lead(ePwrUserPrompt to) {
    if (pwrAnalysisMode != analysis || menu != eMenuId::powerPrompt) return Happening::illegalOperation;
    pwrUserPrompt.Set(to);
    ResolveChanges(true);
    AwaitPowerAnalysis();
    return Happening::success;
}
template <ePwrAnls analysis>
Happening next(RemoteCall&) {
    if (pwrUserPrompt >= ePwrUserPrompt::completed) return Happening::illegalOperation;
    return lead<analysis>(ePwrUserPrompt(int(pwrUserPrompt.Get()) + 1));
}
template <ePwrAnls analysis>
Happening leave(RemoteCall&) {
    return lead<analysis>(ePwrUserPrompt::completed);
}

// --- Harmonics

constexpr Word harmonicsWords[] = {
    {"PASS", int(eHarmonicStatus::pass)},
    {"FAIL", int(eHarmonicStatus::fail)},
    {"UNTested", int(eHarmonicStatus::untested)},
};

// Of a record that was made, or is computed, with the settings as they are now. Without an analysis the table is empty,
// whatever is acquired.
std::shared_ptr<const tHarmonicsTable> harmonicsNow() {
    ResolveCtrlSys();
    const bool hasRecord = !pwrState || ResolveApplyAndRun();
    return hasRecord ? ListerPwrResults().Table() : nullptr;
}
Happening harmonicsData(RemoteCall& call) {
    const auto table = harmonicsNow();
    return table ? answerList(call, table->Text()) : Happening::noData;
}
Happening harmonicsStatus(RemoteCall& call) {
    const auto table = harmonicsNow();
    if (!table) return Happening::noData;
    call.answer(table->overall);
    return Happening::success;
}
Happening harmonicsDistortion(RemoteCall& call) {
    const auto table = harmonicsNow();
    if (!table) return Happening::noData;
    const bool hasValue = table->overall != eHarmonicStatus::untested && !table->isClipped;
    hasValue ? call.answer(table->distortion) : call.answer("9.9E+37");
    return Happening::success;
}
// What has come together since Apply.
template <auto field>
Happening harmonicsValue(RemoteCall& call) {
    call.answer((*ListerPwrResults().Table()).*field);
    return Happening::success;
}

constexpr CommandRow powerRows[] = {
    {":POWer:ANALysis", control(pwrAnalysisMode), "Which analysis the panel offers."},
    {":POWer:DESKew", control(pwrAutoSkew), none},
    {":POWer:EFFiciency:APPLy", set(apply<ePwrAnls::efficiency>), none, "Shows and measures the efficiency."},
    {":POWer:EFFiciency:TYPE", control(pwrEffIo), "What the supply takes, and what it delivers."},
    {":POWer:ENABle", control(pwrState)},
    {":POWer:HARMonics:APPLy", set(apply<ePwrAnls::harmonics>), none,
     "Shows and measures the harmonics of the current."},
    {":POWer:HARMonics:DATA", none, get(harmonicsData),
     "The table of all harmonics with their limits, as a block of comma-separated lines."},
    {":POWer:HARMonics:DISPlay", control(pwrHarmonicsDisp), "How the harmonics are shown."},
    {":POWer:HARMonics:FAILcount", none, get(harmonicsValue<&tHarmonicsTable::failed>),
     "How many harmonics failed since `:POWer:HARMonics:APPLy`."},
    {":POWer:HARMonics:LINe", control(pwrLineFreq), "The frequency of the mains."},
    {":POWer:HARMonics:POWerfactor", none, get(harmonicsValue<&tHarmonicsTable::powerFactor>),
     "What the limits of class C follow."},
    {":POWer:HARMonics:RUNCount", none, get(harmonicsValue<&tHarmonicsTable::tested>),
     "How many harmonics were tested since `:POWer:HARMonics:APPLy`."},
    {":POWer:HARMonics:STANdard", control(pwrHarmonicsStd),
     "The class of the limits. Those of class C follow the power factor, which `:POWer:HARMonics:APPLy` measures: "
     "until then nothing is tested."},
    {":POWer:HARMonics:STATus", none, get(harmonicsStatus, words(harmonicsWords)), "Whether all of them passed."},
    {":POWer:HARMonics:THD", none, get(harmonicsDistortion),
     "Total distortion of the current, in percent of its fundamental."},
    {":POWer:INRush:APPLy", set(apply<ePwrAnls::inrush>), none,
     "Begins to measure the current when the supply is switched on. The screen says what to prepare; after `NEXT` the "
     "instrument waits for the event, after another one the result is there."},
    {":POWer:INRush:EXIT", set(leave<ePwrAnls::inrush>), none, "Ends this measurement before its result is there."},
    {":POWer:INRush:NEXT", set(next<ePwrAnls::inrush>), none, "What the screen asks for is done."},
    {":POWer:MODulation:APPLy", set(apply<ePwrAnls::modulation>), none,
     "Shows and measures how the switch's control signal changes."},
    {":POWer:MODulation:SOURce", control(pwrXSrc),
     "Whether the voltage or the current is analyzed. Its channel must be on."},
    {":POWer:MODulation:TYPE", control(pwrModulationType)},
    {":POWer:ONOFf:APPLy", set(apply<ePwrAnls::turnOnOff>), none,
     "Begins to measure how long the output takes to come or to go. The screen says what to prepare; after `NEXT` the "
     "instrument waits for the event, after another one the result is there."},
    {":POWer:ONOFf:EXIT", set(leave<ePwrAnls::turnOnOff>), none, "Ends this measurement before its result is there."},
    {":POWer:ONOFf:NEXT", set(next<ePwrAnls::turnOnOff>), none, "What the screen asks for is done."},
    {":POWer:ONOFf:TEST", control(pwrTurnOnOff), "Turning on, or turning off."},
    {":POWer:PSRR:APPLy", set(apply<ePwrAnls::psrr>), none,
     "Sweeps the generator and draws the rejection over frequency. Read `:PWRRegister?` before: then it tells the "
     "end, and an error why it came too early. `:WAVeform:SOURce FUNCtion` reads the curve."},
    {":POWer:PSRR:FREQuency:MAXimum", control(pwrSweepMaxFreq),
     "Where the sweep ends: whole decades up to 10 MHz, or 20 MHz. Other values become the next decade."},
    {":POWer:PSRR:FREQuency:MINimum", control(pwrSweepMinFreq),
     "Where the sweep begins: 20 Hz, or a whole decade at least one below the maximum. Other values become the next "
     "one."},
    {":POWer:PSRR:RMAXimum", control(pwrMaxRatio)},
    {":POWer:QUALity:APPLy", set(apply<ePwrAnls::quality>), none,
     "Shows and measures power factor, powers or crest factor. `:MEASure:FACTor? CHANnel1,CHANnel2` and its like "
     "answer one of them."},
    {":POWer:QUALity:TYPE", control(pwrQualityMeas), "The value that `:POWer:QUALity:APPLy` measures."},
    {":POWer:RIPPle:APPLy", set(apply<ePwrAnls::ripple>), none, "Shows and measures the output's ripple."},
    {":POWer:SIGNals:AUTosetup", set(setUp, words(analysisWords)), none,
     "Finds scales, time base and trigger for an analysis."},
    {":POWer:SIGNals:CYCLes:EFFiciency", control(pwrEffCycles),
     "Kept for programs that set it: how long the efficiency is measured, `:POWer:SIGNals:DURation:EFFiciency` tells."},
    {":POWer:SIGNals:CYCLes:HARMonics", control(pwrHarmonicsCycles)},
    {":POWer:SIGNals:CYCLes:QUALity", control(pwrQualityCycles)},
    {":POWer:SIGNals:DURation:EFFiciency", control(pwrEffDuration), "The time that the screen shows for efficiency."},
    {":POWer:SIGNals:DURation:MODulation", control(pwrModulationDuration),
     "The time that the screen shows for modulation."},
    {":POWer:SIGNals:DURation:ONOFf:OFF", control(pwrTurnOffDuration),
     "The time that the screen shows for turning off."},
    {":POWer:SIGNals:DURation:ONOFf:ON", control(pwrTurnOnDuration), "The time that the screen shows for turning on."},
    {":POWer:SIGNals:DURation:RIPPle", control(pwrOutputDuration),
     "The time that the screen shows for the output's ripple."},
    {":POWer:SIGNals:DURation:TRANsient", control(pwrTransientDuration),
     "The time that the screen shows for the answer to another load."},
    {":POWer:SIGNals:IEXPected", control(pwrInrushExp)},
    {":POWer:SIGNals:OVERshoot", control(pwrOvershoot)},
    {":POWer:SIGNals:SOURce:CURRent1", control(pwrCurrSrc1)},
    {":POWer:SIGNals:SOURce:CURRent2", control(pwrCurrSrc2)},
    {":POWer:SIGNals:SOURce:VOLTage1", control(pwrVoltSrc1)},
    {":POWer:SIGNals:SOURce:VOLTage2", control(pwrVoltSrc2)},
    {":POWer:SIGNals:VMAXimum:INRush", control(pwrInrushMaxVolt),
     "For inrush: the input's highest voltage, peak to peak."},
    {":POWer:SIGNals:VMAXimum:ONOFf:OFF", control(pwrTurnOffMaxVolt),
     "For turning off: the input's highest voltage, peak to peak."},
    {":POWer:SIGNals:VMAXimum:ONOFf:ON", control(pwrTurnOnMaxVolt),
     "For turning on: the input's highest voltage, peak to peak."},
    {":POWer:SIGNals:VSTeady:ONOFf:OFF", control(pwrTurnOffSteadyVolt),
     "The output's voltage before it is turned off."},
    {":POWer:SIGNals:VSTeady:ONOFf:ON", control(pwrTurnOnSteadyVolt)},
    {":POWer:SIGNals:VSTeady:TRANsient", control(pwrTransientSteadyVolt)},
    {":POWer:SLEW:APPLy", set(apply<ePwrAnls::slewRate>), none,
     "Shows and measures how fast the switch's voltage or current changes."},
    {":POWer:SLEW:SOURce", control(pwrXSrc), "Whether the voltage or the current is analyzed. Its channel must be on."},
    {":POWer:SWITch:APPLy", set(apply<ePwrAnls::switchingLoss>), none,
     "Shows and measures power and energy that the switch loses."},
    {":POWer:SWITch:CONDuction", control(pwrSwLossConduct)},
    {":POWer:SWITch:IREFerence", control(pwrSwLossCurrRef)},
    {":POWer:SWITch:RDS", control(pwrSwLossRds), "The resistance of the switch while it is on."},
    {":POWer:SWITch:VCE", control(pwrSwLossVce), "The voltage at the switch while it is on."},
    {":POWer:SWITch:VREFerence", control(pwrSwLossVoltRef)},
    {":POWer:TRANsient:APPLy", set(apply<ePwrAnls::transient>), none,
     "Begins to measure how the output answers another load. The screen says what to prepare; after `NEXT` the "
     "instrument waits for the event, after another one the result is there."},
    {":POWer:TRANsient:EXIT", set(leave<ePwrAnls::transient>), none,
     "Ends this measurement before its result is there."},
    {":POWer:TRANsient:IINitial", control(pwrTransInitial)},
    {":POWer:TRANsient:INEW", control(pwrTransNew)},
    {":POWer:TRANsient:NEXT", set(next<ePwrAnls::transient>), none, "What the screen asks for is done."},
    {":POWer:TRANsient:PROMpt", control(pwrTransPrmpt), "Always on: the screen leads through this analysis."},
};

}  // namespace

constinit const cCommandTree::Table powerCommands = powerRows;

}  // namespace orvista
