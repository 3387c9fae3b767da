#include <algorithm>
#include <array>
#include <bit>
#include <vector>

#include "controls/engine.h"
#include "hardware/generator/arbitrary_waveform.h"
#include "remote/commands/blocks.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/possible_values.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/until_reset.h"
#include "remote/engine/happening_reports.h"
#include "runtime/platform_profile.h"
#include "settings/demo/demo_controls.h"
#include "settings/wavegen/generator_routines.h"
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
    if (on || wavegenMode == mode) wavegenMode.Set(on ? mode : eWgMode::off);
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

// Settings whose value follows from others until somebody sets it: each command acts before the next one.
template <auto& setting>
Happening setInTurn(RemoteCall& call) {
    ResolveCtrlSys();
    const Happening result = SetSetting(setting, call.parameter(0));
    ResolveCtrlSys();
    return result;
}
Happening RefuseLevel() {
    return RefusalBecause(Happening::parameterError, "This signal has no high and low level");
}
template <auto& level>
Happening setLevel(RemoteCall& call) {
    ResolveCtrlSys();
    return FgenSignalHasLevels() ? setInTurn<level>(call) : RefuseLevel();
}
template <auto& level>
Happening levelOf(RemoteCall& call) {
    ResolveCtrlSys();
    return FgenSignalHasLevels() ? AnswerSetting(call, level) : RefuseLevel();
}

// --- A shape of one's own

constexpr Word byteOrderWords[] = {{"LSBFirst", 0}, {"MSBFirst", 1}};
tUntilReset isMostSignificantFirst(false);

Happening setByteOrder(RemoteCall& call) {
    isMostSignificantFirst = call.value(0) != 0;
    return Happening::success;
}
Happening byteOrder(RemoteCall& call) {
    call.answer(int{isMostSignificantFirst});
    return Happening::success;
}

// The values of a block, from -1 to 1.
double Normalized(float value) {
    return value;
}
double Normalized(std::int16_t code) {
    return code / (code > 0 ? double{cArbMgr::maxCode} : -double{cArbMgr::minCode});
}
template <class T>
std::vector<double> valuesOf(std::string_view block) {
    std::vector<double> values(block.size() / sizeof(T));
    for (std::size_t i = 0; i < values.size(); ++i) {
        std::array<char, sizeof(T)> bytes;
        block.copy(bytes.data(), sizeof(T), i * sizeof(T));
        if (isMostSignificantFirst) std::ranges::reverse(bytes);
        values[i] = Normalized(std::bit_cast<T>(bytes));
    }
    return values;
}

template <class T>
Happening loadArb(RemoteCall& call) {
    if (call.text(0).size() % sizeof(T) != 0) return Happening::invalidBlock;
    ResolveCtrlSys();
    switch (ArbMgr().LoadNormalized(valuesOf<T>(call.text(0)))) {
        case cArbMgr::eLoad::done:
            applyLoadedArb();
            return Happening::success;
        case cArbMgr::eLoad::noData:
            return Happening::noData;
        case cArbMgr::eLoad::tooMany:
            return Happening::tooMuchData;
        case cArbMgr::eLoad::outOfRange:
            break;
    }
    return Happening::dataOutOfRange;
}
Happening checkArb(RemoteCall&) {
    return Happening::success;
}

Happening storeArb(RemoteCall& call) {
    ResolveCtrlSys();
    const eChanId source = call.given(0) ? eChanId{call.value(0)} : arbSrc.Get();
    if (!arbSrc.Allows(source)) return RefusalBecause(Happening::settingsConflict, WhyRefused(arbSrc, int(source)));
    arbSrc.Set(source);
    arbStore.Set();
    ResolveCtrlSys();
    return Happening::success;
}

constexpr CommandRow wavegenRows[] = {
    {":DEMO", get(demoSetup)},
    {":DEMO:CLKrate", control(demoWfmClkRate)},
    {":DEMO:FUNCtion", control(demoSignal)},
    {":DEMO:FUNCtion:PHASe:PHASe", control(demoPhase)},
    {":DEMO:GLITch", control(demoWfmGlitchRate)},
    {":DEMO:OUTPut", set(setDemo, Boolean), get(isDemoOn)},
    {":WGEN", get(wavegenSetup)},
    {":WGEN:ARBitrary:BYTeorder", set(setByteOrder, words(byteOrderWords)).when(hasWaveGenerator),
     get(byteOrder, words(byteOrderWords)).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:DATA", set(loadArb<float>, Block).when(hasWaveGenerator), none},
    {":WGEN:ARBitrary:DATA:ATTRibute:POINts", none, control(arbTotalPts).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:DATA:CLEar", control(arbReset).when(hasWaveGenerator), none},
    {":WGEN:ARBitrary:DATA:DAC", set(loadArb<std::int16_t>, Block).when(hasWaveGenerator), none},
    {":WGEN:ARBitrary:DATA:FOO", set(checkArb, Block).when(hasWaveGenerator), none},
    {":WGEN:ARBitrary:DATA:POINt", set(setInTurn<arbCurrentPoint>, Integer.orLimit()).when(hasWaveGenerator),
     control(arbCurrentPoint).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:DATA:VOLTage", set(setInTurn<arbVolt>, Real.orLimit().in(volts)).when(hasWaveGenerator),
     control(arbVolt).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:INTerpolate", control(arbInterpolate).when(hasWaveGenerator)},
    {":WGEN:ARBitrary:STORe", set(storeArb, words(sourceWords).optional()).when(hasWaveGenerator), none},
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
    {":WGEN:OUTPut:LOAD", set(setInTurn<fgenImpedance>, AnyWord).when(hasWaveGenerator),
     control(fgenImpedance).when(hasWaveGenerator)},
    {":WGEN:PERiod", set(setPeriod, Real.in(seconds)).when(hasWaveGenerator),
     control(fgenPeriod).when(hasWaveGenerator)},
    {":WGEN:RST", control(fgenReset).when(hasWaveGenerator), none},
    {":WGEN:VOLTage", control(fgenAmplitude).when(hasWaveGenerator)},
    {":WGEN:VOLTage:HIGH", set(setLevel<fgenHighLevel>, Real.orLimit().in(volts)).when(hasWaveGenerator),
     get(levelOf<fgenHighLevel>).when(hasWaveGenerator)},
    {":WGEN:VOLTage:LOW", set(setLevel<fgenLowLevel>, Real.orLimit().in(volts)).when(hasWaveGenerator),
     get(levelOf<fgenLowLevel>).when(hasWaveGenerator)},
    {":WGEN:VOLTage:OFFSet", control(fgenOffset).when(hasWaveGenerator)},
};

}  // namespace

constinit const cCommandTree::Table wavegenCommands = wavegenRows;

}  // namespace orvista
