#include "remote/commands/command_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "settings/areas/math/math_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow functionRows[] = {
    {":FUNCtion<n>", get(functionSetup)},
    {":FUNCtion<n>:AUToscale", later, none},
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
    {":FUNCtion<n>:RANGe", later, control(funcRange)},
    {":FUNCtion<n>:SCALe", control(funcScale)},
    {":FUNCtion<n>:SETup", get(functionSetup)},
    {":FUNCtion<n>:SOURce", later},
    {":FUNCtion<n>:SOURce2", control(funcSrc2)},
    {":FUNCtion<n>:TRENd:MEASurement", control(funcMeasTrend)},
};

}  // namespace

constinit const cCommandTree::Table functionCommands = functionRows;

}  // namespace orvista
