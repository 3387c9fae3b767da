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

// Of a record that was made, or is computed, with the settings as they are now.
std::shared_ptr<const tHarmonicsTable> harmonicsNow() {
    const bool hasRecord = ResolveApplyAndRun();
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
    {":POWer:ANALysis", control(pwrAnalysisMode)},
    {":POWer:DESKew", control(pwrAutoSkew), none},
    {":POWer:EFFiciency:APPLy", set(apply<ePwrAnls::efficiency>), none},
    {":POWer:EFFiciency:TYPE", control(pwrEffIo)},
    {":POWer:ENABle", control(pwrState)},
    {":POWer:HARMonics:APPLy", set(apply<ePwrAnls::harmonics>), none},
    {":POWer:HARMonics:DATA", none, get(harmonicsData)},
    {":POWer:HARMonics:DISPlay", control(pwrHarmonicsDisp)},
    {":POWer:HARMonics:FAILcount", none, get(harmonicsValue<&tHarmonicsTable::failed>)},
    {":POWer:HARMonics:LINe", control(pwrLineFreq)},
    {":POWer:HARMonics:POWerfactor", none, get(harmonicsValue<&tHarmonicsTable::powerFactor>)},
    {":POWer:HARMonics:RUNCount", none, get(harmonicsValue<&tHarmonicsTable::tested>)},
    {":POWer:HARMonics:STANdard", control(pwrHarmonicsStd)},
    {":POWer:HARMonics:STATus", none, get(harmonicsStatus, words(harmonicsWords))},
    {":POWer:HARMonics:THD", none, get(harmonicsDistortion)},
    {":POWer:INRush:APPLy", set(apply<ePwrAnls::inrush>), none},
    {":POWer:INRush:EXIT", set(leave<ePwrAnls::inrush>), none},
    {":POWer:INRush:NEXT", set(next<ePwrAnls::inrush>), none},
    {":POWer:MODulation:APPLy", set(apply<ePwrAnls::modulation>), none},
    {":POWer:MODulation:SOURce", control(pwrXSrc)},
    {":POWer:MODulation:TYPE", control(pwrModulationType)},
    {":POWer:ONOFf:APPLy", set(apply<ePwrAnls::turnOnOff>), none},
    {":POWer:ONOFf:EXIT", set(leave<ePwrAnls::turnOnOff>), none},
    {":POWer:ONOFf:NEXT", set(next<ePwrAnls::turnOnOff>), none},
    {":POWer:ONOFf:TEST", control(pwrTurnOnOff)},
    {":POWer:PSRR:APPLy", set(apply<ePwrAnls::psrr>), none},
    {":POWer:PSRR:FREQuency:MAXimum", control(pwrSweepMaxFreq)},
    {":POWer:PSRR:FREQuency:MINimum", control(pwrSweepMinFreq)},
    {":POWer:PSRR:RMAXimum", control(pwrMaxRatio)},
    {":POWer:QUALity:APPLy", set(apply<ePwrAnls::quality>), none},
    {":POWer:QUALity:TYPE", control(pwrQualityMeas)},
    {":POWer:RIPPle:APPLy", set(apply<ePwrAnls::ripple>), none},
    {":POWer:SIGNals:AUTosetup", set(setUp, words(analysisWords)), none},
    {":POWer:SIGNals:CYCLes:EFFiciency", control(pwrEffCycles)},
    {":POWer:SIGNals:CYCLes:HARMonics", control(pwrHarmonicsCycles)},
    {":POWer:SIGNals:CYCLes:QUALity", control(pwrQualityCycles)},
    {":POWer:SIGNals:DURation:EFFiciency", control(pwrEffDuration)},
    {":POWer:SIGNals:DURation:MODulation", control(pwrModulationDuration)},
    {":POWer:SIGNals:DURation:ONOFf:OFF", control(pwrTurnOffDuration)},
    {":POWer:SIGNals:DURation:ONOFf:ON", control(pwrTurnOnDuration)},
    {":POWer:SIGNals:DURation:RIPPle", control(pwrOutputDuration)},
    {":POWer:SIGNals:DURation:TRANsient", control(pwrTransientDuration)},
    {":POWer:SIGNals:IEXPected", control(pwrInrushExp)},
    {":POWer:SIGNals:OVERshoot", control(pwrOvershoot)},
    {":POWer:SIGNals:SOURce:CURRent1", control(pwrCurrSrc1)},
    {":POWer:SIGNals:SOURce:CURRent2", control(pwrCurrSrc2)},
    {":POWer:SIGNals:SOURce:VOLTage1", control(pwrVoltSrc1)},
    {":POWer:SIGNals:SOURce:VOLTage2", control(pwrVoltSrc2)},
    {":POWer:SIGNals:VMAXimum:INRush", control(pwrInrushMaxVolt)},
    {":POWer:SIGNals:VMAXimum:ONOFf:OFF", control(pwrTurnOffMaxVolt)},
    {":POWer:SIGNals:VMAXimum:ONOFf:ON", control(pwrTurnOnMaxVolt)},
    {":POWer:SIGNals:VSTeady:ONOFf:OFF", control(pwrTurnOffSteadyVolt)},
    {":POWer:SIGNals:VSTeady:ONOFf:ON", control(pwrTurnOnSteadyVolt)},
    {":POWer:SIGNals:VSTeady:TRANsient", control(pwrTransientSteadyVolt)},
    {":POWer:SLEW:APPLy", set(apply<ePwrAnls::slewRate>), none},
    {":POWer:SLEW:SOURce", control(pwrXSrc)},
    {":POWer:SWITch:APPLy", set(apply<ePwrAnls::switchingLoss>), none},
    {":POWer:SWITch:CONDuction", control(pwrSwLossConduct)},
    {":POWer:SWITch:IREFerence", control(pwrSwLossCurrRef)},
    {":POWer:SWITch:RDS", control(pwrSwLossRds)},
    {":POWer:SWITch:VCE", control(pwrSwLossVce)},
    {":POWer:SWITch:VREFerence", control(pwrSwLossVoltRef)},
    {":POWer:TRANsient:APPLy", set(apply<ePwrAnls::transient>), none},
    {":POWer:TRANsient:EXIT", set(leave<ePwrAnls::transient>), none},
    {":POWer:TRANsient:IINitial", control(pwrTransInitial)},
    {":POWer:TRANsient:INEW", control(pwrTransNew)},
    {":POWer:TRANsient:NEXT", set(next<ePwrAnls::transient>), none},
    {":POWer:TRANsient:PROMpt", control(pwrTransPrmpt)},
};

}  // namespace

constinit const cCommandTree::Table powerCommands = powerRows;

}  // namespace orvista
