#include <algorithm>

#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "settings/math/math_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

// Function 2 computes what function 1 shows. Older programs know one function alone and name sum, difference and
// product of channels 1 and 2 as its sources.
constexpr Word functionSourceWords[] = {
    {"CHANnel1", 0}, {"CHANnel2", 1},  {"CHANnel3", 2},  {"CHANnel4", 3}, {"ADD", 25},
    {"GOFT", 26},    {"SUBTract", 27}, {"MULTiply", 28}, {"BUS1", 29},    {"BUS2", 30},
};

struct tCombination {
    int word;
    eFiltType type;
};
constexpr tCombination combinations[] = {{25, eFiltType::add}, {27, eFiltType::subtract}, {28, eFiltType::multiply}};

int wantedSource = Number(eChanId::f2);

Happening SetSource(RemoteCall& call) {
    const int word = call.Value(0);
    const eChanId source{word};
    if (kAnalogSources.IsMember(source) && !SignalSources().available.IsMember(source)) {
        return Happening::hardwareMissing;
    }
    wantedSource = word;
    const auto* const found = std::ranges::find(combinations, word, &tCombination::word);
    funcSrc1[0].Set(found == std::end(combinations) ? source : eChanId::f2);
    if (found == std::end(combinations)) return Happening::success;
    funcOp[1].Set(found->type);
    funcSrc1[1].Set(eChanId::ch1);
    funcSrc2[1].Set(eChanId::ch2);
    return Happening::success;
}

Happening Source(RemoteCall& call) {
    int word = Number(funcSrc1[0]);
    const bool ofChannels1And2 = funcSrc1[1] == eChanId::ch1 && funcSrc2[1] == eChanId::ch2;
    if (funcSrc1[0] == eChanId::f2 && wantedSource != word && ofChannels1And2) {
        const eFiltType type = funcOp[1];
        const auto* const found = std::ranges::find(combinations, type, &tCombination::type);
        if (found != std::end(combinations)) word = found->word;
    }
    call.Answer(word);
    return Happening::success;
}

constexpr CommandRow functionRows[] = {
    {":FUNCtion<n>", Get(FunctionSetup)},
    {":FUNCtion<n>:AUToscale", Control(funcPreset), none},
    {":FUNCtion<n>:BUS:CLOCk", Control(funcPlotBusClock),
     "For BSTate: the digital channel whose edges say when the bus is read."},
    {":FUNCtion<n>:BUS:SLOPe", Control(funcPlotBusSlope), "For BSTate: which edges of the clock."},
    {":FUNCtion<n>:BUS:YINCrement", Control(funcPlotBusYinc),
     "For charts of a bus: by how much a step of its number is high."},
    {":FUNCtion<n>:BUS:YORigin", Control(funcPlotBusYOrg), "For charts of a bus: the value of number 0."},
    {":FUNCtion<n>:BUS:YUNits", Control(funcPlotBusYUnits), "For charts of a bus: the unit of these values."},
    {":FUNCtion<n>:DISPlay|VIEW", Control(funcOn), "Shows the function."},
    {":FUNCtion<n>[:FFT]:CENTer", Control(funcFftCenter),
     "The frequency in the middle of the screen. Another operator or source begins with the whole spectrum: choose "
     "them first."},
    {":FUNCtion<n>[:FFT]:SPAN", Control(funcFftSpan),
     "From the screen's left edge to its right one; see `CENTer`. The whole spectrum ends at half of the rate of the "
     "points that `:WAVeform:XINCrement?` tells. Faster signals appear in it at wrong places: a faster time base "
     "reaches further."},
    {":FUNCtion<n>[:FFT]:VTYPe", Control(funcFftVertType),
     "Heights in decibels or effective volts. Sets 20 dB a division, or 100 mV: choose `SCALe` and `OFFSet` "
     "afterwards."},
    {":FUNCtion<n>[:FFT]:WINDow", Control(funcFftWindow),
     "HANNing suits most signals. FLATtop shows true heights, RECT separates close frequencies of what is shown "
     "completely, BHARris shows small ones beside large ones."},
    {":FUNCtion<n>:FREQuency:HIGHpass", Control(funcHighPassBw),
     "For HIGHpass: slower parts of the signal are removed."},
    {":FUNCtion<n>:FREQuency:LOWPass", Control(funcLowPassBw), "For LOWPass: faster parts of the signal are removed."},
    {":FUNCtion<n>:GOFT:OPERation", Control(funcOp, 1),
     "What the inner function does with its two sources. `:FUNCtion:SOURce GOFT` then computes with its result."},
    {":FUNCtion<n>:GOFT:SOURce1", Control(funcSrc1, 1), "The inner function's first source."},
    {":FUNCtion<n>:GOFT:SOURce2", Control(funcSrc2, 1), "The inner function's second source."},
    {":FUNCtion<n>:INTegrate:IOFFset", Control(funcOffsetCorrect),
     "Is added to the signal first: minus its constant part, which would make a ramp."},
    {":FUNCtion<n>:LINear:GAIN", Control(funcLinearGain), "For LINear: the factor A in A x signal + B."},
    {":FUNCtion<n>:LINear:OFFSet", Control(funcLinearOffset), "For LINear: B in A x signal + B."},
    {":FUNCtion<n>:MLOG:CLEar", Control(funcMlogClear), none,
     "Begins the chart that `:MTESt:TSEQuence:FSWeep` draws anew."},
    {":FUNCtion<n>:MLOG:LENGth", Control(funcMlogMaxLength), "How many values this chart holds."},
    {":FUNCtion<n>:MLOG:TMINimum", Control(funcMlogMinTime), "How long it waits from one value to the next, at least."},
    {":FUNCtion<n>:OFFSet|REFerence", Control(funcOffset), "The value in the middle of the screen."},
    {":FUNCtion<n>:OPERation", Control(funcOp),
     "What is computed; the commands below set up the single operators. ADD, SUBTract, MULTiply and DIVide take two "
     "sources."},
    {":FUNCtion<n>:RANGe", Control(funcScale).SpreadOver(8), Control(funcRange),
     "The height of the screen: 8 times `SCALe`."},
    {":FUNCtion<n>:SCALe", Control(funcScale), "How much a division is high, in the function's unit."},
    {":FUNCtion<n>:SETup", Get(FunctionSetup)},
    {":FUNCtion<n>:SOURce", Set(SetSource, OneOf(functionSourceWords)), Get(Source, OneOf(functionSourceWords)),
     "GOFT is the inner function, which `:FUNCtion:GOFT` defines. ADD, SUBTract and MULTiply are those of channels 1 "
     "and 2."},
    {":FUNCtion<n>:SOURce2", Control(funcSrc2), "The second source, for operators that take two."},
    {":FUNCtion<n>:TRENd:MEASurement", Control(funcMeasTrend), "What is measured of each cycle, and charted."},
};

}  // namespace

constinit const cCommandTree::Table functionCommands = functionRows;

}  // namespace orvista
