/*
 * Connects the remote headers for the demonstration signal and the waveform generator with the
 * controls behind them. Most rows of the table pass a value straight to a control, and the
 * functions before it serve the rows that need a check, a conversion or a fixed order of steps.
 * Both outputs share the control wavegenMode, so switching one on ends the other. Own waveforms
 * arrive as binary blocks, are cut into numbers in the chosen byte order, scaled to the range from
 * -1 to 1 and handed to ArbMgr. The byte order is shared state and has to be set before the block
 * is sent.
 */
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

// The rows are constexpr, so they take this function rather than its result, and the profile is
// read at run time.
bool HasWaveGenerator() {
    return PlatformProfile().waveGenerator;
}

// The one generator is a wave generator or plays a demonstration.
Happening SwitchTo(eWgMode mode, bool on) {
    // Switching off acts only if the given mode is the current one. With the demo running,
    // ":WGEN:OUTPut 0" comes here with generator and changes nothing, so one output's off command
    // can't end the other.
    if (on || wavegenMode == mode) wavegenMode.Set(on ? mode : eWgMode::off);
    return Happening::success;
}
Happening SetOutput(RemoteCall& call) {
    return SwitchTo(eWgMode::generator, call.Value(0));
}
// Whatever the demo terminals carry ends.
Happening SetDemo(RemoteCall& call) {
    // SwitchTo switches off only the mode it is given, so for an off command the special mode must
    // be named itself. With the generator running, off passes demo, which doesn't match, and the
    // generator goes on. Switching on chooses demo in each case.
    const eWgMode mode = wavegenMode == eWgMode::special && !call.Value(0) ? eWgMode::special : eWgMode::demo;
    return SwitchTo(mode, call.Value(0));
}
Happening IsOutputOn(RemoteCall& call) {
    call.Answer(wavegenMode == eWgMode::generator);
    return Happening::success;
}
Happening IsDemoOn(RemoteCall& call) {
    call.Answer(wavegenMode == eWgMode::demo);
    return Happening::success;
}

Happening SetPeriod(RemoteCall& call) {
    // Written as a negation so that a value that is not a number is refused too, along with zero
    // and negative ones, before the division below.
    if (!(call.Number(0) > 0)) return RefusalBecause(Happening::dataOutOfRange, PossibleValues(fgenPeriod));
    // Only the frequency is set: a period of 0.001 s becomes 1000 Hz. The query of the same row
    // reads fgenPeriod.
    fgenFrequency.Set(1 / call.Number(0));
    return Happening::success;
}

// Settings whose value follows from others until somebody sets it: each command acts before the next one.
template <auto& setting>
Happening SetInTurn(RemoteCall& call) {
    // The result is kept until the controls have been resolved, which happens after a refused
    // value as well. Without the resolve, the next command could still work with values that
    // follow from the old setting.
    const Happening result = SetSetting(setting, call.Parameter(0));
    ResolveCtrlSys();
    return result;
}
Happening RefuseLevel() {
    return RefusalBecause(Happening::parameterError, "This signal has no high and low level");
}
template <auto& level>
Happening SetLevel(RemoteCall& call) {
    // The shape is asked first, so for a signal without levels the control isn't touched and the
    // program gets the reason.
    return FgenSignalHasLevels() ? SetInTurn<level>(call) : RefuseLevel();
}
template <auto& level>
Happening LevelOf(RemoteCall& call) {
    // The query is refused under the same condition as the setting, so no number is answered for a
    // level that doesn't exist.
    return FgenSignalHasLevels() ? AnswerSetting(call, level) : RefuseLevel();
}

// --- A shape of one's own

constexpr Word byteOrderWords[] = {{"LSBFirst", 0}, {"MSBFirst", 1}};
// Starts as LSBFirst. ValuesOf reads it while it decodes a block, so a later change doesn't affect
// points that are already loaded.
tUntilReset isMostSignificantFirst(false);

Happening SetByteOrder(RemoteCall& call) {
    isMostSignificantFirst = call.Value(0) != 0;
    return Happening::success;
}
Happening ByteOrder(RemoteCall& call) {
    call.Answer(int{isMostSignificantFirst});
    return Happening::success;
}

// The values of a block, from -1 to 1.
double Normalized(float value) {
    // Floats already have the scale wanted and pass unchanged, without clipping. A value such as
    // 1.5 goes on to LoadNormalized as it is.
    return value;
}
double Normalized(std::int16_t code) {
    // Each side is divided by its own limit, since there is one more negative code than positive
    // ones. With codes from -512 to 511, 511 gives 1, -512 gives -1 and -256 gives -0.5. Zero
    // takes the second branch and stays 0.
    return code / (code > 0 ? double{cArbMgr::maxCode} : -double{cArbMgr::minCode});
}
template <class T>
std::vector<double> ValuesOf(std::string_view block) {
    // The division drops an incomplete value at the end, so LoadArb checks the length before it
    // calls this.
    std::vector<double> values(block.size() / sizeof(T));
    for (std::size_t i = 0; i < values.size(); ++i) {
        std::array<char, sizeof(T)> bytes;
        // The bytes are copied out because the block is plain text memory, which needn't be
        // aligned for T.
        block.copy(bytes.data(), sizeof(T), i * sizeof(T));
        // Reversing gives the order of a little-endian processor, which bit_cast relies on. The
        // bytes 01 00 sent as MSBFirst become 00 01, which is read as 256.
        if (isMostSignificantFirst) std::ranges::reverse(bytes);
        values[i] = Normalized(std::bit_cast<T>(bytes));
    }
    return values;
}

template <class T>
Happening LoadArb(RemoteCall& call) {
    // Only whole values are taken: 7 bytes of floats leave 3 over and are refused before anything
    // changes. An empty block passes, and LoadNormalized decides about it.
    if (call.Text(0).size() % sizeof(T) != 0) return Happening::invalidBlock;
    // Settings from earlier commands are carried out first, so that none of them is still pending
    // when the new points go in.
    ResolveCtrlSys();
    switch (ArbMgr().LoadNormalized(ValuesOf<T>(call.Text(0)))) {
        case cArbMgr::eLoad::done:
            // Only a complete load is applied to the controls. The other results return an error
            // without this step.
            ApplyLoadedArb();
            return Happening::success;
        case cArbMgr::eLoad::noData:
            return Happening::noData;
        case cArbMgr::eLoad::tooMany:
            return Happening::tooMuchData;
        case cArbMgr::eLoad::outOfRange:
            // Leaves the switch for the return below, which also gives a result for a value that
            // no case names.
            break;
    }
    return Happening::dataOutOfRange;
}
Happening CheckArb(RemoteCall&) {
    return Happening::success;
}

Happening StoreArb(RemoteCall& call) {
    // Without a parameter the source chosen before is used again.
    const eChanId source = call.Given(0) ? eChanId{call.Value(0)} : arbSrc.Get();
    // Checked before anything is set, so a refusal leaves the old source in place and tells why.
    if (!arbSrc.Allows(source)) return RefusalBecause(Happening::settingsConflict, WhyRefused(arbSrc, int(source)));
    arbSrc.Set(source);
    // The source has to be set before the store is asked for, and the resolve below carries out
    // both before the next command is read.
    arbStore.Set();
    ResolveCtrlSys();
    return Happening::success;
}

// A row gives a header, its setting form, its query form and a help text, with "none" where a
// direction doesn't exist. The demo rows and the setup query ":WGEN" carry no condition; the other
// generator rows depend on HasWaveGenerator in each direction they have.
constexpr CommandRow wavegenRows[] = {
    {":DEMO", Get(DemoSetup)},
    {":DEMO:CLKrate", Control(demoWfmClkRate), "For UPDaterate: the frequency of its clock."},
    {":DEMO:FUNCtion", Control(demoSignal), "The training signal at the demo terminals."},
    {":DEMO:FUNCtion:PHASe:PHASe", Control(demoPhase), "For PHASe: by how many degrees the two sines are apart."},
    {":DEMO:GLITch", Control(demoWfmGlitchRate), "For UPDaterate: after how many clocks a glitch comes."},
    {":DEMO:OUTPut", Set(SetDemo, Boolean), Get(IsDemoOn), "Switches the training signal on."},
    {":WGEN", Get(WavegenSetup)},
    {":WGEN:ARBitrary:BYTeorder", Set(SetByteOrder, OneOf(byteOrderWords)).When(HasWaveGenerator),
     Get(ByteOrder, OneOf(byteOrderWords)).When(HasWaveGenerator), "Which byte of a value comes first."},
    {":WGEN:ARBitrary:DATA", Set(LoadArb<float>, Block).When(HasWaveGenerator), none,
     "The points of an arbitrary waveform, from -1 to 1."},
    {":WGEN:ARBitrary:DATA:ATTRibute:POINts", none, Control(arbTotalPts).When(HasWaveGenerator),
     "How many points the own waveform has."},
    {":WGEN:ARBitrary:DATA:CLEar", Control(arbReset).When(HasWaveGenerator), none, "Begins a new waveform."},
    {":WGEN:ARBitrary:DATA:DAC", Set(LoadArb<std::int16_t>, Block).When(HasWaveGenerator), none,
     "The points of an arbitrary waveform as whole numbers, from -512 to 511."},
    {":WGEN:ARBitrary:DATA:FOO", Set(CheckArb, Block).When(HasWaveGenerator), none, "Takes a block, without effect."},
    {":WGEN:ARBitrary:DATA:POINt", Set(SetInTurn<arbCurrentPoint>, Integer.OrLimit()).When(HasWaveGenerator),
     Control(arbCurrentPoint).When(HasWaveGenerator), "The point that `VOLTage` reads and changes, from 1."},
    {":WGEN:ARBitrary:DATA:VOLTage", Set(SetInTurn<arbVolt>, Real.OrLimit().In(volts)).When(HasWaveGenerator),
     Control(arbVolt).When(HasWaveGenerator), "The voltage of this point."},
    {":WGEN:ARBitrary:INTerpolate", Control(arbInterpolate).When(HasWaveGenerator),
     "Joins the points by lines, without steps."},
    {":WGEN:ARBitrary:STORe", Set(StoreArb, OneOf(sourceWords).Optional()).When(HasWaveGenerator), none,
     "Makes the generator's own shape of a signal."},
    {":WGEN:FREQuency", Control(fgenFrequency).When(HasWaveGenerator),
     "The signal's frequency. How high it can be depends on its shape."},
    {":WGEN:FUNCtion", Control(fgenSignal).When(HasWaveGenerator), "The signal's shape."},
    {":WGEN:FUNCtion:PULSe:WIDTh", Control(fgenPulseWidth).When(HasWaveGenerator), "For PULSe: how long it is high."},
    {":WGEN:FUNCtion:RAMP:SYMMetry", Control(fgenSymmetry).When(HasWaveGenerator),
     "For RAMP: how much of each period rises."},
    {":WGEN:FUNCtion:SQUare:DCYCle", Control(fgenDutyCycle).When(HasWaveGenerator),
     "For SQUare: how much of each period is high."},
    {":WGEN:MODulation:AM:DEPTh", Control(wgenModAmDepth).When(HasWaveGenerator),
     "For AM: how far the amplitude goes down."},
    {":WGEN:MODulation:AM:FREQuency", Control(wgenModAmFreq).When(HasWaveGenerator),
     "For AM: the frequency of the modulating signal."},
    {":WGEN:MODulation:FM:DEViation", Control(wgenModFmDev).When(HasWaveGenerator),
     "For FM: how far the frequency goes away from its middle."},
    {":WGEN:MODulation:FM:FREQuency", Control(wgenModFmFreq).When(HasWaveGenerator),
     "For FM: the frequency of the modulating signal."},
    {":WGEN:MODulation:FSKey:FREQuency", Control(wgenModFskHopFreq).When(HasWaveGenerator),
     "For FSK: the other frequency."},
    {":WGEN:MODulation:FSKey:RATE", Control(wgenModFskRate).When(HasWaveGenerator), "For FSK: how often it changes."},
    {":WGEN:MODulation:FUNCtion", Control(wgenModSignal).When(HasWaveGenerator), "The shape of the modulating signal."},
    {":WGEN:MODulation:FUNCtion:RAMP:SYMMetry", Control(wgenModSymmetry).When(HasWaveGenerator),
     "For RAMP: how much of each period rises."},
    {":WGEN:MODulation:NOISe", Control(fgenAddNoise).When(HasWaveGenerator)},
    {":WGEN:MODulation:STATe", Control(wgenModState).When(HasWaveGenerator),
     "Modulates the signal. SQUare, PULSe, DC, NOISe, ARBitrary and GAUSsian can't be modulated."},
    {":WGEN:MODulation:TYPE", Control(wgenModType).When(HasWaveGenerator),
     "What changes: the amplitude, the frequency, or it jumps between two frequencies."},
    {":WGEN:OUTPut", Set(SetOutput, Boolean).When(HasWaveGenerator), Get(IsOutputOn).When(HasWaveGenerator),
     "Switches the generator's output on."},
    {":WGEN:OUTPut:LOAD", Set(SetInTurn<fgenImpedance>, AnyWord).Sets(fgenImpedance).When(HasWaveGenerator),
     Control(fgenImpedance).When(HasWaveGenerator), "What is connected. Voltages are shown as they arrive there."},
    {":WGEN:PERiod", Set(SetPeriod, Real.In(seconds)).When(HasWaveGenerator),
     Control(fgenPeriod).When(HasWaveGenerator), "One by the frequency."},
    {":WGEN:RST", Control(fgenReset).When(HasWaveGenerator), none},
    {":WGEN:VOLTage", Control(fgenAmplitude).When(HasWaveGenerator),
     "The amplitude, from the lowest to the highest point."},
    {":WGEN:VOLTage:HIGH",
     Set(SetLevel<fgenHighLevel>, Real.OrLimit().In(volts)).Sets(fgenHighLevel).When(HasWaveGenerator),
     Get(LevelOf<fgenHighLevel>).When(HasWaveGenerator),
     "The signal's upper level, as far from the lower one as the output can go. What that cuts off comes back when the "
     "lower one moves."},
    {":WGEN:VOLTage:LOW",
     Set(SetLevel<fgenLowLevel>, Real.OrLimit().In(volts)).Sets(fgenLowLevel).When(HasWaveGenerator),
     Get(LevelOf<fgenLowLevel>).When(HasWaveGenerator), "The signal's lower level."},
    {":WGEN:VOLTage:OFFSet", Control(fgenOffset).When(HasWaveGenerator),
     "The voltage in the middle of the signal; all of it for DC."},
};

}  // namespace

// With constinit the table is ready before any code runs, so start-up code in other files can use
// it whatever the order.
constinit const cCommandTree::Table wavegenCommands = wavegenRows;

}  // namespace orvista
