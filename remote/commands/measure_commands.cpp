#include "remote/commands/command_tables.h"
#include "remote/commands/measurements.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "runtime/build_variant.h"
#include "runtime/platform_profile.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr Parameter someWords = words(measureWords).upTo(4);

// As a command and as a query.
constexpr CommandRow measurement(const char* header, eMeasType type) {
    return {header, set(addMeasurement, someWords).selects(std::int16_t(type)),
            get(measure).takes(someWords).selects(std::int16_t(type))};
}

constexpr CommandForm statistic(const CommandForm& form) {
    return form.when([] { return PlatformProfile().measurementStatistics; });
}

// Which the instrument's earlier software hasn't got.
constexpr CommandRow laterMeasurement(const char* header, eMeasType type) {
    const CommandRow row = measurement(header, type);
    constexpr auto rule = [] { return BuildVariant().hasLaterMeasurements; };
    return {header, row.command.when(rule), row.query.when(rule)};
}

constexpr CommandRow measureRows[] = {
    {":MEASure", get(measureSetup)},
    measurement(":MEASure:ACRms", eMeasType::rmsAc),
    {":MEASure:ALL", control(measAll), none},
    measurement(":MEASure:ANGLe", eMeasType::phaseAngle),
    measurement(":MEASure:APParent", eMeasType::apparentPower),
    measurement(":MEASure:AREa", eMeasType::area),
    laterMeasurement(":MEASure:BRATe", eMeasType::bitRate),
    measurement(":MEASure:BWIDth", eMeasType::burstWidth),
    {":MEASure:CLEar|SCRatch", control(clearMeas), none},
    measurement(":MEASure:COUNter", eMeasType::counter),
    measurement(":MEASure:CPLoss", eMeasType::switchingCyclePower),
    measurement(":MEASure:CRESt", eMeasType::crestFactor),
    {":MEASure:DEFine",
     set(defineMeasurements, words(definitionWords), Real | words(thresholdWords),
         (Real.in(volts) | words(measureSourceWords)).upTo(4)),
     get(measurementDefinition).takes(words(definitionWords), words(measureSourceWords).optional())},
    measurement(":MEASure:DELay|DELTatime", eMeasType::delay),
    laterMeasurement(":MEASure:DUAL:CHARge", eMeasType::areaDual),
    laterMeasurement(":MEASure:DUAL:VAMPlitude", eMeasType::amplitudeDual),
    laterMeasurement(":MEASure:DUAL:VAVerage", eMeasType::averageDual),
    laterMeasurement(":MEASure:DUAL:VBASe", eMeasType::baseDual),
    laterMeasurement(":MEASure:DUAL:VPP", eMeasType::peakToPeakDual),
    laterMeasurement(":MEASure:DUAL:VRMS", eMeasType::rmsDcDual),
    measurement(":MEASure:DUTYcycle", eMeasType::dutyCycle),
    measurement(":MEASure:EFBits", eMeasType::effectiveBits),
    measurement(":MEASure:EFFiciency", eMeasType::efficiency),
    measurement(":MEASure:ELOSs", eMeasType::switchingEnergy),
    {":MEASure:ENABle", control(measEnable)},
    measurement(":MEASure:FACTor", eMeasType::powerFactor),
    measurement(":MEASure:FALLtime", eMeasType::fallTime),
    measurement(":MEASure:FREQuency", eMeasType::frequency),
    measurement(":MEASure:IPOWer", eMeasType::inputPower),
    {":MEASure:LOWer", set(setThresholdLevel, Real.in(volts)).selects(0), get(thresholdLevel).selects(0)},
    measurement(":MEASure:NEDGes", eMeasType::fallingEdges),
    measurement(":MEASure:NPULses", eMeasType::negativePulses),
    measurement(":MEASure:NWIDth", eMeasType::negativeWidth),
    measurement(":MEASure:OFFTime", eMeasType::turnOffTime),
    measurement(":MEASure:ONTime", eMeasType::turnOnTime),
    measurement(":MEASure:OPOWer", eMeasType::outputPower),
    measurement(":MEASure:OVERshoot", eMeasType::overshoot),
    measurement(":MEASure:PCURrent", eMeasType::peakCurrent),
    measurement(":MEASure:PEDGes", eMeasType::risingEdges),
    measurement(":MEASure:PERiod", eMeasType::period),
    measurement(":MEASure:PHASe", eMeasType::phase),
    measurement(":MEASure:PLOSs", eMeasType::switchingPower),
    measurement(":MEASure:PPULses", eMeasType::positivePulses),
    measurement(":MEASure:PREShoot", eMeasType::preshoot),
    measurement(":MEASure:PWIDth", eMeasType::positiveWidth),
    measurement(":MEASure:REACtive", eMeasType::reactivePower),
    measurement(":MEASure:REAL", eMeasType::realPower),
    {":MEASure:RESults", get(measurementResults)},
    measurement(":MEASure:RIPPle", eMeasType::outputRipple),
    measurement(":MEASure:RISetime", eMeasType::riseTime),
    measurement(":MEASure:SDEViation", eMeasType::rmsAcScreen),
    {":MEASure:SETup", get(measureSetup)},
    {":MEASure:SHOW", control(showMeas)},
    {":MEASure:SOURce", set(setMeasureSources, words(measureSourceWords), words(measureSourceWords).optional()),
     get(measureSources, words(measureSourceWords), words(measureSourceWords))},
    {":MEASure:STATistics", statistic(set(setStatistics, words(statisticWords) | Boolean)),
     statistic(get(statistics, words(statisticWords)))},
    {":MEASure:STATistics:DISPlay", statistic(control(displayMeasStats))},
    {":MEASure:STATistics:INCRement", statistic(control(incrementMeasStats)), none},
    {":MEASure:STATistics:MCOunt", statistic(set(setStatisticsLength, Integer | words(unlimitedWord))),
     statistic(get(orvista::statisticsLength))},
    {":MEASure:STATistics:RESet", statistic(control(resetMeasStats)), none},
    {":MEASure:STATistics:RSDeviation", statistic(control(relativeStdDev))},
    {":MEASure:TDELta", get(markerXDelta)},
    {":MEASure:TEDGe", get(measureTimeAtEdge).takes(Integer, someWords)},
    {":MEASure:THResholds", set(setThresholdType, words(thresholdWords)), get(thresholdType, words(thresholdWords))},
    measurement(":MEASure:TMAX|XMAX", eMeasType::timeOfMaximum),
    measurement(":MEASure:TMIN|XMIN", eMeasType::timeOfMinimum),
    measurement(":MEASure:TRESponse", eMeasType::settlingTime),
    {":MEASure:TSTArt", set(setMarkerPosition, Real.in(seconds)).selects(markerX1),
     get(markerPosition).selects(markerX1)},
    {":MEASure:TSTOp", set(setMarkerPosition, Real.in(seconds)).selects(markerX2),
     get(markerPosition).selects(markerX2)},
    {":MEASure:TVALue|TVOLt", get(measureTimeAtValue).takes(Real.in(volts), Integer | someWords, someWords)},
    {":MEASure:UPPer", set(setThresholdLevel, Real.in(volts)).selects(1), get(thresholdLevel).selects(1)},
    measurement(":MEASure:VAMPlitude", eMeasType::amplitude),
    measurement(":MEASure:VAVerage", eMeasType::average),
    measurement(":MEASure:VBASe", eMeasType::base),
    {":MEASure:VDELta", get(markerYDelta)},
    measurement(":MEASure:VMAX", eMeasType::maximum),
    measurement(":MEASure:VMIN", eMeasType::minimum),
    measurement(":MEASure:VPP", eMeasType::peakToPeak),
    measurement(":MEASure:VRATio", eMeasType::ratio),
    measurement(":MEASure:VRMS", eMeasType::rmsDc),
    {":MEASure:VSTArt", set(setMarkerPosition, RealLevel).selects(markerY1), get(markerPosition).selects(markerY1)},
    {":MEASure:VSTOp", set(setMarkerPosition, RealLevel).selects(markerY2), get(markerPosition).selects(markerY2)},
    {":MEASure:VTIMe", get(measureValueAtTime).takes(Real.in(seconds), someWords)},
    measurement(":MEASure:VTOP", eMeasType::top),
    {":MEASure:WINDow", control(measWindow)},
};

}  // namespace

constinit const cCommandTree::Table measureCommands = measureRows;

}  // namespace orvista
