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
    if (!(call.number(0) > 0)) return RefusalBecause(Happening::dataOutOfRange, PossibleValues(fgenPeriod));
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
    {":DEMO:CLKrate", control(demoWfmClkRate), "For UPDaterate: the frequency of its clock."},
    {":DEMO:FUNCtion", control(demoSignal), "The training signal at the demo terminals."},
    {":DEMO:FUNCtion:PHASe:PHASe", control(demoPhase), "For PHASe: by how many degrees the two sines are apart."},
    {":DEMO:GLITch", control(demoWfmGlitchRate), "For UPDaterate: after how many clocks a glitch comes."},
    {":DEMO:OUTPut", set(setDemo, Boolean), get(isDemoOn), "Switches the training signal on."},
    {":WGEN", get(wavegenSetup)},
    {":WGEN:ARBitrary:BYTeorder", set(setByteOrder, words(byteOrderWords)).when(hasWaveGenerator),
     get(byteOrder, words(byteOrderWords)).when(hasWaveGenerator), "Which byte of a value comes first."},
    {":WGEN:ARBitrary:DATA", set(loadArb<float>, Block).when(hasWaveGenerator), none,
     "The points of an arbitrary waveform, from -1 to 1."},
    {":WGEN:ARBitrary:DATA:ATTRibute:POINts", none, control(arbTotalPts).when(hasWaveGenerator),
     "How many points the own waveform has."},
    {":WGEN:ARBitrary:DATA:CLEar", control(arbReset).when(hasWaveGenerator), none, "Begins a new waveform."},
    {":WGEN:ARBitrary:DATA:DAC", set(loadArb<std::int16_t>, Block).when(hasWaveGenerator), none,
     "The points of an arbitrary waveform as whole numbers, from -512 to 511."},
    {":WGEN:ARBitrary:DATA:FOO", set(checkArb, Block).when(hasWaveGenerator), none, "Takes a block, without effect."},
    {":WGEN:ARBitrary:DATA:POINt", set(setInTurn<arbCurrentPoint>, Integer.orLimit()).when(hasWaveGenerator),
     control(arbCurrentPoint).when(hasWaveGenerator), "The point that `VOLTage` reads and changes, from 1."},
    {":WGEN:ARBitrary:DATA:VOLTage", set(setInTurn<arbVolt>, Real.orLimit().in(volts)).when(hasWaveGenerator),
     control(arbVolt).when(hasWaveGenerator), "The voltage of this point."},
    {":WGEN:ARBitrary:INTerpolate", control(arbInterpolate).when(hasWaveGenerator),
     "Joins the points by lines, without steps."},
    {":WGEN:ARBitrary:STORe", set(storeArb, words(sourceWords).optional()).when(hasWaveGenerator), none,
     "Makes the generator's own shape of a signal."},
    {":WGEN:FREQuency", control(fgenFrequency).when(hasWaveGenerator),
     "The signal's frequency. How high it can be depends on its shape."},
    {":WGEN:FUNCtion", control(fgenSignal).when(hasWaveGenerator), "The signal's shape."},
    {":WGEN:FUNCtion:PULSe:WIDTh", control(fgenPulseWidth).when(hasWaveGenerator), "For PULSe: how long it is high."},
    {":WGEN:FUNCtion:RAMP:SYMMetry", control(fgenSymmetry).when(hasWaveGenerator),
     "For RAMP: how much of each period rises."},
    {":WGEN:FUNCtion:SQUare:DCYCle", control(fgenDutyCycle).when(hasWaveGenerator),
     "For SQUare: how much of each period is high."},
    {":WGEN:MODulation:AM:DEPTh", control(wgenModAmDepth).when(hasWaveGenerator),
     "For AM: how far the amplitude goes down."},
    {":WGEN:MODulation:AM:FREQuency", control(wgenModAmFreq).when(hasWaveGenerator),
     "For AM: the frequency of the modulating signal."},
    {":WGEN:MODulation:FM:DEViation", control(wgenModFmDev).when(hasWaveGenerator),
     "For FM: how far the frequency goes away from its middle."},
    {":WGEN:MODulation:FM:FREQuency", control(wgenModFmFreq).when(hasWaveGenerator),
     "For FM: the frequency of the modulating signal."},
    {":WGEN:MODulation:FSKey:FREQuency", control(wgenModFskHopFreq).when(hasWaveGenerator),
     "For FSK: the other frequency."},
    {":WGEN:MODulation:FSKey:RATE", control(wgenModFskRate).when(hasWaveGenerator), "For FSK: how often it changes."},
    {":WGEN:MODulation:FUNCtion", control(wgenModSignal).when(hasWaveGenerator), "The shape of the modulating signal."},
    {":WGEN:MODulation:FUNCtion:RAMP:SYMMetry", control(wgenModSymmetry).when(hasWaveGenerator),
     "For RAMP: how much of each period rises."},
    {":WGEN:MODulation:NOISe", control(fgenAddNoise).when(hasWaveGenerator)},
    {":WGEN:MODulation:STATe", control(wgenModState).when(hasWaveGenerator),
     "Modulates the signal. SQUare, PULSe, DC, NOISe, ARBitrary and GAUSsian can't be modulated."},
    {":WGEN:MODulation:TYPE", control(wgenModType).when(hasWaveGenerator),
     "What changes: the amplitude, the frequency, or it jumps between two frequencies."},
    {":WGEN:OUTPut", set(setOutput, Boolean).when(hasWaveGenerator), get(isOutputOn).when(hasWaveGenerator),
     "Switches the generator's output on."},
    {":WGEN:OUTPut:LOAD", set(setInTurn<fgenImpedance>, AnyWord).sets(fgenImpedance).when(hasWaveGenerator),
     control(fgenImpedance).when(hasWaveGenerator), "What is connected. Voltages are shown as they arrive there."},
    {":WGEN:PERiod", set(setPeriod, Real.in(seconds)).when(hasWaveGenerator),
     control(fgenPeriod).when(hasWaveGenerator), "One by the frequency."},
    {":WGEN:RST", control(fgenReset).when(hasWaveGenerator), none},
    {":WGEN:VOLTage", control(fgenAmplitude).when(hasWaveGenerator),
     "The amplitude, from the lowest to the highest point."},
    {":WGEN:VOLTage:HIGH",
     set(setLevel<fgenHighLevel>, Real.orLimit().in(volts)).sets(fgenHighLevel).when(hasWaveGenerator),
     get(levelOf<fgenHighLevel>).when(hasWaveGenerator),
     "The signal's upper level, as far from the lower one as the output can go. What that cuts off comes back when the "
     "lower one moves."},
    {":WGEN:VOLTage:LOW",
     set(setLevel<fgenLowLevel>, Real.orLimit().in(volts)).sets(fgenLowLevel).when(hasWaveGenerator),
     get(levelOf<fgenLowLevel>).when(hasWaveGenerator), "The signal's lower level."},
    {":WGEN:VOLTage:OFFSet", control(fgenOffset).when(hasWaveGenerator),
     "The voltage in the middle of the signal; all of it for DC."},
};

}  // namespace

constinit const cCommandTree::Table wavegenCommands = wavegenRows;

}  // namespace orvista
