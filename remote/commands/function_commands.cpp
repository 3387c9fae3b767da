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

Happening setSource(RemoteCall& call) {
    const int word = call.value(0);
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

Happening source(RemoteCall& call) {
    ResolveCtrlSys();
    int word = Number(funcSrc1[0]);
    const bool ofChannels1And2 = funcSrc1[1] == eChanId::ch1 && funcSrc2[1] == eChanId::ch2;
    if (funcSrc1[0] == eChanId::f2 && wantedSource != word && ofChannels1And2) {
        const eFiltType type = funcOp[1];
        const auto* const found = std::ranges::find(combinations, type, &tCombination::type);
        if (found != std::end(combinations)) word = found->word;
    }
    call.answer(word);
    return Happening::success;
}

constexpr CommandRow functionRows[] = {
    {":FUNCtion<n>", get(functionSetup)},
    {":FUNCtion<n>:AUToscale", control(funcPreset), none},
    {":FUNCtion<n>:BUS:CLOCk", control(funcPlotBusClock)},
    {":FUNCtion<n>:BUS:SLOPe", control(funcPlotBusSlope)},
    {":FUNCtion<n>:BUS:YINCrement", control(funcPlotBusYinc)},
    {":FUNCtion<n>:BUS:YORigin", control(funcPlotBusYOrg)},
    {":FUNCtion<n>:BUS:YUNits", control(funcPlotBusYUnits)},
    {":FUNCtion<n>:DISPlay|VIEW", control(funcOn)},
    {":FUNCtion<n>[:FFT]:CENTer", control(funcFftCenter)},
    {":FUNCtion<n>[:FFT]:SPAN", control(funcFftSpan)},
    {":FUNCtion<n>[:FFT]:VTYPe", control(funcFftVertType)},
    {":FUNCtion<n>[:FFT]:WINDow", control(funcFftWindow)},
    {":FUNCtion<n>:FREQuency:HIGHpass", control(funcHighPassBw)},
    {":FUNCtion<n>:FREQuency:LOWPass", control(funcLowPassBw)},
    {":FUNCtion<n>:GOFT:OPERation", control(funcOp, 1)},
    {":FUNCtion<n>:GOFT:SOURce1", control(funcSrc1, 1)},
    {":FUNCtion<n>:GOFT:SOURce2", control(funcSrc2, 1)},
    {":FUNCtion<n>:INTegrate:IOFFset", control(funcOffsetCorrect)},
    {":FUNCtion<n>:LINear:GAIN", control(funcLinearGain)},
    {":FUNCtion<n>:LINear:OFFSet", control(funcLinearOffset)},
    {":FUNCtion<n>:MLOG:CLEar", control(funcMlogClear), none},
    {":FUNCtion<n>:MLOG:LENGth", control(funcMlogMaxLength)},
    {":FUNCtion<n>:MLOG:TMINimum", control(funcMlogMinTime)},
    {":FUNCtion<n>:OFFSet|REFerence", control(funcOffset)},
    {":FUNCtion<n>:OPERation", control(funcOp)},
    {":FUNCtion<n>:RANGe", control(funcScale).spreadOver(8), control(funcRange)},
    {":FUNCtion<n>:SCALe", control(funcScale)},
    {":FUNCtion<n>:SETup", get(functionSetup)},
    {":FUNCtion<n>:SOURce", set(setSource, words(functionSourceWords)), get(source, words(functionSourceWords))},
    {":FUNCtion<n>:SOURce2", control(funcSrc2)},
    {":FUNCtion<n>:TRENd:MEASurement", control(funcMeasTrend)},
};

}  // namespace

constinit const cCommandTree::Table functionCommands = functionRows;

}  // namespace orvista
