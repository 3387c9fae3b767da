#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "runtime/platform_profile.h"
#include "settings/demo/demo_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

bool hasWaveGenerator() {
    return PlatformProfile().waveGenerator;
}

// The one generator is a wave generator or plays a demonstration.
Happening switchTo(eWgMode mode, bool on) {
    if (on != (wavegenMode == mode)) wavegenMode.Set(on ? mode : eWgMode::off);
    return Happening::success;
}
Happening setOutput(RemoteCall& call) {
    return switchTo(eWgMode::generator, call.value(0));
}
Happening setDemo(RemoteCall& call) {
    return switchTo(eWgMode::demo, call.value(0));
}
Happening isOutputOn(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(wavegenMode == eWgMode::generator);
    return Happening::success;
}
Happening isDemoOn(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(wavegenMode == eWgMode::demo);
    return Happening::success;
}

Happening setPeriod(RemoteCall& call) {
    if (!(call.number(0) > 0)) return Happening::dataOutOfRange;
    fgenFrequency.Set(1 / call.number(0));
    return Happening::success;
}

constexpr CommandRow wavegenRows[] = {
    {":DEMO", get(demoSetup)},
    {":DEMO:CLKrate", control(demoWfmClkRate)},
    {":DEMO:FUNCtion", control(demoSignal)},
    {":DEMO:FUNCtion:PHASe:PHASe", control(demoPhase)},
    {":DEMO:GLITch", control(demoWfmGlitchRate)},
    {":DEMO:OUTPut", set(setDemo, Boolean).when(hasWaveGenerator), get(isDemoOn).when(hasWaveGenerator)},
    {":WGEN", get(wavegenSetup)},
    {":WGEN:ARBitrary:BYTeorder", later},
    {":WGEN:ARBitrary:DATA", later, none},
    {":WGEN:ARBitrary:DATA:ATTRibute:POINts", none, control(arbTotalPts).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:DATA:CLEar", control(arbReset).when(hasWaveGenerator), none},
    {":WGEN:ARBitrary:DATA:DAC", later, none},
    {":WGEN:ARBitrary:DATA:FOO", later, none},
    {":WGEN:ARBitrary:DATA:POINt", control(arbCurrentPoint).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:DATA:VOLTage", control(arbVolt).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:INTerpolate", control(arbInterpolate).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:STORe", later, none},
    {":WGEN:FREQuency", control(fgenFrequency).when(hasWaveGenerator)},
    {":WGEN:FUNCtion", control(fgenSignal).when(hasWaveGenerator)},
    {":WGEN:FUNCtion:PULSe:WIDTh", control(fgenPulseWidth).when(hasWaveGenerator)},
    {":WGEN:FUNCtion:RAMP:SYMMetry", control(fgenSymmetry).when(hasWaveGenerator)},
    {":WGEN:FUNCtion:SQUare:DCYCle", control(fgenDutyCycle).when(hasWaveGenerator)},
    {":WGEN:MODulation:AM:DEPTh", control(wgenModAmDepth).when(hasWaveGenerator)},
    {":WGEN:MODulation:AM:FREQuency", control(wgenModAmFreq).when(hasWaveGenerator)},
    {":WGEN:MODulation:FM:DEViation", control(wgenModFmDev).when(hasWaveGenerator)},
    {":WGEN:MODulation:FM:FREQuency", control(wgenModFmFreq).when(hasWaveGenerator)},
    {":WGEN:MODulation:FSKey:FREQuency", control(wgenModFskHopFreq).when(hasWaveGenerator)},
    {":WGEN:MODulation:FSKey:RATE", control(wgenModFskRate).when(hasWaveGenerator)},
    {":WGEN:MODulation:FUNCtion", control(wgenModSignal).when(hasWaveGenerator)},
    {":WGEN:MODulation:FUNCtion:RAMP:SYMMetry", control(wgenModSymmetry).when(hasWaveGenerator)},
    {":WGEN:MODulation:NOISe", control(fgenAddNoise).when(hasWaveGenerator)},
    {":WGEN:MODulation:STATe", control(wgenModState).when(hasWaveGenerator)},
    {":WGEN:MODulation:TYPE", control(wgenModType).when(hasWaveGenerator)},
    {":WGEN:OUTPut", set(setOutput, Boolean).when(hasWaveGenerator), get(isOutputOn).when(hasWaveGenerator)},
    {":WGEN:OUTPut:LOAD", control(fgenImpedance).when(hasWaveGenerator)},
    {":WGEN:PERiod", set(setPeriod, Real.in(seconds)).when(hasWaveGenerator),
     control(fgenPeriod).when(hasWaveGenerator)},
    {":WGEN:RST", control(fgenReset).when(hasWaveGenerator), none},
    {":WGEN:VOLTage", control(fgenAmplitude).when(hasWaveGenerator)},
    {":WGEN:VOLTage:HIGH", control(fgenHighLevel).when(hasWaveGenerator)},
    {":WGEN:VOLTage:LOW", control(fgenLowLevel).when(hasWaveGenerator)},
    {":WGEN:VOLTage:OFFSet", control(fgenOffset).when(hasWaveGenerator)},
};

}  // namespace

constinit const cCommandTree::Table wavegenCommands = wavegenRows;

}  // namespace orvista
