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
Happening SetUp(RemoteCall& call) {
    return Run(ePwrAnls{call.Value(0)}, pwrAutoSetup);
}
template <ePwrAnls analysis>
Happening Apply(RemoteCall&) {
    return Run(analysis, pwrApply);
}

// --- Guided analyses: a step is through when the event may come, or when the result stands there

template <ePwrAnls analysis>
Happening Lead(ePwrUserPrompt to) {
    if (pwrAnalysisMode != analysis || menu != eMenuId::powerPrompt) return Happening::illegalOperation;
    pwrUserPrompt.Set(to);
    ResolveChanges(true);
    AwaitPowerAnalysis();
    return Happening::success;
}
template <ePwrAnls analysis>
Happening Next(RemoteCall&) {
    if (pwrUserPrompt >= ePwrUserPrompt::completed) return Happening::illegalOperation;
    return Lead<analysis>(ePwrUserPrompt(int(pwrUserPrompt.Get()) + 1));
}
template <ePwrAnls analysis>
Happening Leave(RemoteCall&) {
    return Lead<analysis>(ePwrUserPrompt::completed);
}

// --- Harmonics

constexpr Word harmonicsWords[] = {
    {"PASS", int(eHarmonicStatus::pass)},
    {"FAIL", int(eHarmonicStatus::fail)},
    {"UNTested", int(eHarmonicStatus::untested)},
};

// Of a record that was made, or is computed, with the settings as they are now. Without an analysis the table is empty,
// whatever is acquired.
std::shared_ptr<const tHarmonicsTable> HarmonicsNow() {
    ResolveCtrlSys();
    const bool hasRecord = !pwrState || HoldPresentRecord();
    return hasRecord ? ListerPwrResults().Table() : nullptr;
}
Happening HarmonicsData(RemoteCall& call) {
    const auto table = HarmonicsNow();
    return table ? AnswerList(call, table->Text()) : Happening::noData;
}
Happening HarmonicsStatus(RemoteCall& call) {
    const auto table = HarmonicsNow();
    if (!table) return Happening::noData;
    call.Answer(table->overall);
    return Happening::success;
}
Happening HarmonicsDistortion(RemoteCall& call) {
    const auto table = HarmonicsNow();
    if (!table) return Happening::noData;
    const bool hasValue = table->overall != eHarmonicStatus::untested && !table->isClipped;
    hasValue ? call.Answer(table->distortion) : call.Answer("9.9E+37");
    return Happening::success;
}
// What has come together since Apply.
template <auto field>
Happening HarmonicsValue(RemoteCall& call) {
    call.Answer((*ListerPwrResults().Table()).*field);
    return Happening::success;
}

constexpr CommandRow powerRows[] = {
    {":POWer:ANALysis", Control(pwrAnalysisMode), "Which analysis the panel offers."},
    {":POWer:DESKew", Control(pwrAutoSkew), none},
    {":POWer:EFFiciency:APPLy", Set(Apply<ePwrAnls::efficiency>), none, "Shows and measures the efficiency."},
    {":POWer:EFFiciency:TYPE", Control(pwrEffIo), "What the supply takes, and what it delivers."},
    {":POWer:ENABle", Control(pwrState)},
    {":POWer:HARMonics:APPLy", Set(Apply<ePwrAnls::harmonics>), none,
     "Shows and measures the harmonics of the current."},
    {":POWer:HARMonics:DATA", none, Get(HarmonicsData),
     "The table of all harmonics with their limits, as a block of comma-separated lines."},
    {":POWer:HARMonics:DISPlay", Control(pwrHarmonicsDisp), "How the harmonics are shown."},
    {":POWer:HARMonics:FAILcount", none, Get(HarmonicsValue<&tHarmonicsTable::failed>),
     "How many harmonics failed since `:POWer:HARMonics:APPLy`."},
    {":POWer:HARMonics:LINe", Control(pwrLineFreq), "The frequency of the mains."},
    {":POWer:HARMonics:POWerfactor", none, Get(HarmonicsValue<&tHarmonicsTable::powerFactor>),
     "What the limits of class C follow."},
    {":POWer:HARMonics:RUNCount", none, Get(HarmonicsValue<&tHarmonicsTable::tested>),
     "How many harmonics were tested since `:POWer:HARMonics:APPLy`."},
    {":POWer:HARMonics:STANdard", Control(pwrHarmonicsStd),
     "The class of the limits. Those of class C follow the power factor, which `:POWer:HARMonics:APPLy` measures: "
     "until then nothing is tested."},
    {":POWer:HARMonics:STATus", none, Get(HarmonicsStatus, OneOf(harmonicsWords)), "Whether all of them passed."},
    {":POWer:HARMonics:THD", none, Get(HarmonicsDistortion),
     "Total distortion of the current, in percent of its fundamental."},
    {":POWer:INRush:APPLy", Set(Apply<ePwrAnls::inrush>), none,
     "Begins to measure the current when the supply is switched on. The screen says what to prepare; after `NEXT` the "
     "instrument waits for the event, after another one the result is there."},
    {":POWer:INRush:EXIT", Set(Leave<ePwrAnls::inrush>), none, "Ends this measurement before its result is there."},
    {":POWer:INRush:NEXT", Set(Next<ePwrAnls::inrush>), none, "What the screen asks for is done."},
    {":POWer:MODulation:APPLy", Set(Apply<ePwrAnls::modulation>), none,
     "Shows and measures how the switch's control signal changes."},
    {":POWer:MODulation:SOURce", Control(pwrXSrc),
     "Whether the voltage or the current is analyzed. Its channel must be on."},
    {":POWer:MODulation:TYPE", Control(pwrModulationType)},
    {":POWer:ONOFf:APPLy", Set(Apply<ePwrAnls::turnOnOff>), none,
     "Begins to measure how long the output takes to come or to go. The screen says what to prepare; after `NEXT` the "
     "instrument waits for the event, after another one the result is there."},
    {":POWer:ONOFf:EXIT", Set(Leave<ePwrAnls::turnOnOff>), none, "Ends this measurement before its result is there."},
    {":POWer:ONOFf:NEXT", Set(Next<ePwrAnls::turnOnOff>), none, "What the screen asks for is done."},
    {":POWer:ONOFf:TEST", Control(pwrTurnOnOff), "Turning on, or turning off."},
    {":POWer:PSRR:APPLy", Set(Apply<ePwrAnls::psrr>), none,
     "Sweeps the generator and draws the rejection over frequency. Read `:PWRRegister?` before: then it tells the "
     "end, and an error why it came too early. `:WAVeform:SOURce FUNCtion` reads the curve."},
    {":POWer:PSRR:FREQuency:MAXimum", Control(pwrSweepMaxFreq),
     "Where the sweep ends: whole decades up to 10 MHz, or 20 MHz. Other values become the next decade."},
    {":POWer:PSRR:FREQuency:MINimum", Control(pwrSweepMinFreq),
     "Where the sweep begins: 20 Hz, or a whole decade at least one below the maximum. Other values become the next "
     "one."},
    {":POWer:PSRR:RMAXimum", Control(pwrMaxRatio)},
    {":POWer:QUALity:APPLy", Set(Apply<ePwrAnls::quality>), none,
     "Shows and measures power factor, powers or crest factor. `:MEASure:FACTor? CHANnel1,CHANnel2` and its like "
     "answer one of them."},
    {":POWer:QUALity:TYPE", Control(pwrQualityMeas), "The value that `:POWer:QUALity:APPLy` measures."},
    {":POWer:RIPPle:APPLy", Set(Apply<ePwrAnls::ripple>), none, "Shows and measures the output's ripple."},
    {":POWer:SIGNals:AUTosetup", Set(SetUp, OneOf(analysisWords)), none,
     "Finds scales, time base and trigger for an analysis."},
    {":POWer:SIGNals:CYCLes:EFFiciency", Control(pwrEffCycles),
     "Kept for programs that set it: how long the efficiency is measured, `:POWer:SIGNals:DURation:EFFiciency` tells."},
    {":POWer:SIGNals:CYCLes:HARMonics", Control(pwrHarmonicsCycles)},
    {":POWer:SIGNals:CYCLes:QUALity", Control(pwrQualityCycles)},
    {":POWer:SIGNals:DURation:EFFiciency", Control(pwrEffDuration), "The time that the screen shows for efficiency."},
    {":POWer:SIGNals:DURation:MODulation", Control(pwrModulationDuration),
     "The time that the screen shows for modulation."},
    {":POWer:SIGNals:DURation:ONOFf:OFF", Control(pwrTurnOffDuration),
     "The time that the screen shows for turning off."},
    {":POWer:SIGNals:DURation:ONOFf:ON", Control(pwrTurnOnDuration), "The time that the screen shows for turning on."},
    {":POWer:SIGNals:DURation:RIPPle", Control(pwrOutputDuration),
     "The time that the screen shows for the output's ripple."},
    {":POWer:SIGNals:DURation:TRANsient", Control(pwrTransientDuration),
     "The time that the screen shows for the answer to another load."},
    {":POWer:SIGNals:IEXPected", Control(pwrInrushExp)},
    {":POWer:SIGNals:OVERshoot", Control(pwrOvershoot)},
    {":POWer:SIGNals:SOURce:CURRent1", Control(pwrCurrSrc1)},
    {":POWer:SIGNals:SOURce:CURRent2", Control(pwrCurrSrc2)},
    {":POWer:SIGNals:SOURce:VOLTage1", Control(pwrVoltSrc1)},
    {":POWer:SIGNals:SOURce:VOLTage2", Control(pwrVoltSrc2)},
    {":POWer:SIGNals:VMAXimum:INRush", Control(pwrInrushMaxVolt),
     "For inrush: the input's highest voltage, peak to peak."},
    {":POWer:SIGNals:VMAXimum:ONOFf:OFF", Control(pwrTurnOffMaxVolt),
     "For turning off: the input's highest voltage, peak to peak."},
    {":POWer:SIGNals:VMAXimum:ONOFf:ON", Control(pwrTurnOnMaxVolt),
     "For turning on: the input's highest voltage, peak to peak."},
    {":POWer:SIGNals:VSTeady:ONOFf:OFF", Control(pwrTurnOffSteadyVolt),
     "The output's voltage before it is turned off."},
    {":POWer:SIGNals:VSTeady:ONOFf:ON", Control(pwrTurnOnSteadyVolt)},
    {":POWer:SIGNals:VSTeady:TRANsient", Control(pwrTransientSteadyVolt)},
    {":POWer:SLEW:APPLy", Set(Apply<ePwrAnls::slewRate>), none,
     "Shows and measures how fast the switch's voltage or current changes."},
    {":POWer:SLEW:SOURce", Control(pwrXSrc), "Whether the voltage or the current is analyzed. Its channel must be on."},
    {":POWer:SWITch:APPLy", Set(Apply<ePwrAnls::switchingLoss>), none,
     "Shows and measures power and energy that the switch loses."},
    {":POWer:SWITch:CONDuction", Control(pwrSwLossConduct)},
    {":POWer:SWITch:IREFerence", Control(pwrSwLossCurrRef)},
    {":POWer:SWITch:RDS", Control(pwrSwLossRds), "The resistance of the switch while it is on."},
    {":POWer:SWITch:VCE", Control(pwrSwLossVce), "The voltage at the switch while it is on."},
    {":POWer:SWITch:VREFerence", Control(pwrSwLossVoltRef)},
    {":POWer:TRANsient:APPLy", Set(Apply<ePwrAnls::transient>), none,
     "Begins to measure how the output answers another load. The screen says what to prepare; after `NEXT` the "
     "instrument waits for the event, after another one the result is there."},
    {":POWer:TRANsient:EXIT", Set(Leave<ePwrAnls::transient>), none,
     "Ends this measurement before its result is there."},
    {":POWer:TRANsient:IINitial", Control(pwrTransInitial)},
    {":POWer:TRANsient:INEW", Control(pwrTransNew)},
    {":POWer:TRANsient:NEXT", Set(Next<ePwrAnls::transient>), none, "What the screen asks for is done."},
    {":POWer:TRANsient:PROMpt", Control(pwrTransPrmpt), "Always on: the screen leads through this analysis."},
};

}  // namespace

constinit const cCommandTree::Table powerCommands = powerRows;

}  // namespace orvista
