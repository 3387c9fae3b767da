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
constexpr CommandRow measurement(const char* header, eMeasType type, const char* text = "") {
    return {header, set(addMeasurement, someWords).selects(std::int16_t(type)),
            get(measure).takes(someWords).selects(std::int16_t(type)), text};
}

constexpr CommandForm statistic(const CommandForm& form) {
    return form.when([] { return PlatformProfile().measurementStatistics; });
}

// Which the instrument's earlier software hasn't got.
constexpr CommandRow laterMeasurement(const char* header, eMeasType type, const char* text = "") {
    const CommandRow row = measurement(header, type);
    constexpr auto rule = [] { return BuildVariant().hasLaterMeasurements; };
    return {header, row.command.when(rule), row.query.when(rule), text};
}

constexpr CommandRow measureRows[] = {
    {":MEASure", get(measureSetup)},
    measurement(":MEASure:ACRms", eMeasType::rmsAc),
    {":MEASure:ALL", control(measAll), none,
     "Shows all measurements of a signal, until a key is pressed, `*RST` or `:MEASure:CLEar`; programs can't read "
     "them."},
    measurement(":MEASure:ANGLe", eMeasType::phaseAngle, "By how many degrees the current lags behind the voltage."),
    measurement(":MEASure:APParent", eMeasType::apparentPower, "Apparent power of voltage and current."),
    measurement(":MEASure:AREa", eMeasType::area, "The integral over time."),
    laterMeasurement(":MEASure:BRATe", eMeasType::bitRate),
    measurement(":MEASure:BWIDth", eMeasType::burstWidth),
    {":MEASure:CLEar|SCRatch", control(clearMeas), none},
    measurement(":MEASure:COUNter", eMeasType::counter),
    measurement(":MEASure:CPLoss", eMeasType::switchingCyclePower,
                "The power that the switch loses: the energy of what is shown, times its frequency. Show one cycle."),
    measurement(":MEASure:CRESt", eMeasType::crestFactor, "The highest value by the effective one."),
    {":MEASure:DEFine",
     set(defineMeasurements, words(definitionWords), Real | words(thresholdWords),
         (Real.in(volts) | words(measureSourceWords)).upTo(4)),
     get(measurementDefinition).takes(words(definitionWords), words(measureSourceWords).optional()),
     "Thresholds of a source, or the edges between which a delay is measured. Without a source they are those of the "
     "first chosen one: `:MEASure:SOURce` chooses it, and so does each query that names a source."},
    measurement(":MEASure:DELay|DELTatime", eMeasType::delay),
    laterMeasurement(":MEASure:DUAL:CHARge", eMeasType::areaDual,
                     "The integral over time, of a current probe with two outputs: one source for small currents, one "
                     "for large ones."),
    laterMeasurement(":MEASure:DUAL:VAMPlitude", eMeasType::amplitudeDual,
                     "The amplitude, of a current probe with two outputs."),
    laterMeasurement(":MEASure:DUAL:VAVerage", eMeasType::averageDual,
                     "The mean value, of a current probe with two outputs."),
    laterMeasurement(":MEASure:DUAL:VBASe", eMeasType::baseDual,
                     "The lower level, of a current probe with two outputs."),
    laterMeasurement(":MEASure:DUAL:VPP", eMeasType::peakToPeakDual,
                     "From the lowest to the highest point, of a current probe with two outputs."),
    laterMeasurement(":MEASure:DUAL:VRMS", eMeasType::rmsDcDual,
                     "The effective value, of a current probe with two outputs."),
    measurement(":MEASure:DUTYcycle", eMeasType::dutyCycle),
    measurement(":MEASure:EFBits", eMeasType::effectiveBits,
                "How many effective bits the converter has, by the sine that the channel sees."),
    measurement(":MEASure:EFFiciency", eMeasType::efficiency, "Output power by input power, in percent."),
    measurement(":MEASure:ELOSs", eMeasType::switchingEnergy,
                "The energy that is lost in a cycle of the switch, or in what is shown."),
    {":MEASure:ENABle", control(measEnable),
     "OFF locks all measurements, through `*RST` and restarts: then they have no value, and leave an error."},
    measurement(":MEASure:FACTor", eMeasType::powerFactor, "Real power by apparent power."),
    measurement(":MEASure:FALLtime", eMeasType::fallTime),
    measurement(":MEASure:FREQuency", eMeasType::frequency),
    measurement(":MEASure:IPOWer", eMeasType::inputPower, "Power at the input."),
    {":MEASure:LOWer", set(setThresholdLevel, Real.in(volts)).selects(0).sets(ctrl::measDefThresholdPercentBot),
     get(thresholdLevel).selects(0),
     "The lower threshold of the first chosen source; `:MEASure:THResholds` says whether it is in percent."},
    measurement(":MEASure:NEDGes", eMeasType::fallingEdges),
    measurement(":MEASure:NPULses", eMeasType::negativePulses),
    measurement(":MEASure:NWIDth", eMeasType::negativeWidth),
    measurement(":MEASure:OFFTime", eMeasType::turnOffTime,
                "From the input's end until the output has fallen to 10 percent."),
    measurement(":MEASure:ONTime", eMeasType::turnOnTime,
                "From the input's begin until the output has risen to 90 percent."),
    measurement(":MEASure:OPOWer", eMeasType::outputPower, "Power at the output."),
    measurement(":MEASure:OVERshoot", eMeasType::overshoot),
    measurement(":MEASure:PCURrent", eMeasType::peakCurrent, "The highest current, in either direction."),
    measurement(":MEASure:PEDGes", eMeasType::risingEdges),
    measurement(":MEASure:PERiod", eMeasType::period),
    measurement(":MEASure:PHASe", eMeasType::phase),
    measurement(":MEASure:PLOSs", eMeasType::switchingPower, "The power that is lost in the switch."),
    measurement(":MEASure:PPULses", eMeasType::positivePulses),
    measurement(":MEASure:PREShoot", eMeasType::preshoot),
    measurement(":MEASure:PWIDth", eMeasType::positiveWidth),
    measurement(":MEASure:REACtive", eMeasType::reactivePower, "Reactive power of voltage and current."),
    measurement(":MEASure:REAL", eMeasType::realPower, "Real power of voltage and current."),
    {":MEASure:RESults", get(measurementResults),
     "The values of all measurements on the screen, one after the other: of each the latest, lowest, highest and mean "
     "value, the standard deviation and the count, or what `:MEASure:STATistics` has chosen. Statistics begin anew "
     "when a channel's probe factor, unit or inversion changes."},
    measurement(":MEASure:RIPPle", eMeasType::outputRipple,
                "What remains of the alternating voltage at the output, from peak to peak."),
    measurement(":MEASure:RISetime", eMeasType::riseTime),
    measurement(":MEASure:SDEViation", eMeasType::rmsAcScreen),
    {":MEASure:SETup", get(measureSetup)},
    {":MEASure:SHOW", control(showMeas), "Always on: measurements are shown."},
    {":MEASure:SOURce", set(setMeasureSources, words(measureSourceWords), words(measureSourceWords).optional()),
     get(measureSources, words(measureSourceWords), words(measureSourceWords)),
     "Which signals measurements without a source of their own take. One that is off is switched on for it."},
    {":MEASure:STATistics", statistic(set(setStatistics, words(statisticWords) | Boolean)),
     statistic(get(statistics, words(statisticWords))),
     "What `:MEASure:RESults?` answers. Entry models have no statistics, and answer the latest values."},
    {":MEASure:STATistics:DISPlay", statistic(control(displayMeasStats)),
     "Shows the statistics beside the measurements."},
    {":MEASure:STATistics:INCRement", statistic(control(incrementMeasStats)), none},
    {":MEASure:STATistics:MCOunt",
     statistic(set(setStatisticsLength, Integer | words(unlimitedWord)).sets(ctrl::statisticsLength)),
     statistic(get(orvista::statisticsLength)), "How many values the statistics take."},
    {":MEASure:STATistics:RESet", statistic(control(resetMeasStats)), none},
    {":MEASure:STATistics:RSDeviation", statistic(control(relativeStdDev)),
     "The standard deviation is then given as a part of the mean value: 0.01 is one percent."},
    {":MEASure:TDELta", get(markerXDelta), "The same as `:MARKer:XDELta?`."},
    {":MEASure:TEDGe", get(measureTimeAtEdge).takes(Integer, someWords),
     "The time of the n-th edge: +3 the third rising one, -1 the first falling one."},
    {":MEASure:THResholds", set(setThresholdType, words(thresholdWords)), get(thresholdType, words(thresholdWords)),
     "What the thresholds are: percents of the amplitude, values, or the usual 10, 50 and 90 percent."},
    measurement(":MEASure:TMAX|XMAX", eMeasType::timeOfMaximum),
    measurement(":MEASure:TMIN|XMIN", eMeasType::timeOfMinimum),
    measurement(":MEASure:TRESponse", eMeasType::settlingTime,
                "How long the output takes until it stays near its steady voltage again."),
    {":MEASure:TSTArt", set(setMarkerPosition, Real.in(seconds)).selects(markerX1),
     get(markerPosition).selects(markerX1), "The same as `:MARKer:X1Position`."},
    {":MEASure:TSTOp", set(setMarkerPosition, Real.in(seconds)).selects(markerX2),
     get(markerPosition).selects(markerX2), "The same as `:MARKer:X2Position`."},
    {":MEASure:TVALue|TVOLt", get(measureTimeAtValue).takes(Real.in(volts), Integer | someWords, someWords),
     "The time at which the signal crosses a value for the n-th time; -n counts the falling ones."},
    {":MEASure:UPPer", set(setThresholdLevel, Real.in(volts)).selects(1).sets(ctrl::measDefThresholdPercentTop),
     get(thresholdLevel).selects(1), "The upper threshold of the first chosen source."},
    measurement(":MEASure:VAMPlitude", eMeasType::amplitude),
    measurement(":MEASure:VAVerage", eMeasType::average),
    measurement(":MEASure:VBASe", eMeasType::base),
    {":MEASure:VDELta", get(markerYDelta), "The same as `:MARKer:YDELta?`."},
    measurement(":MEASure:VMAX", eMeasType::maximum),
    measurement(":MEASure:VMIN", eMeasType::minimum),
    measurement(":MEASure:VPP", eMeasType::peakToPeak),
    measurement(":MEASure:VRATio", eMeasType::ratio, "The ratio of two signals' effective values, in decibels."),
    measurement(":MEASure:VRMS", eMeasType::rmsDc),
    {":MEASure:VSTArt", set(setMarkerPosition, RealLevel).selects(markerY1), get(markerPosition).selects(markerY1),
     "The same as `:MARKer:Y1Position`."},
    {":MEASure:VSTOp", set(setMarkerPosition, RealLevel).selects(markerY2), get(markerPosition).selects(markerY2),
     "The same as `:MARKer:Y2Position`."},
    {":MEASure:VTIMe", get(measureValueAtTime).takes(Real.in(seconds), someWords), "The signal's value at a time."},
    measurement(":MEASure:VTOP", eMeasType::top),
    {":MEASure:WINDow", control(measWindow),
     "With the zoom: whether the zoomed part is measured, or the whole. AUTO takes the zoomed part where it shows "
     "enough of the signal."},
};

}  // namespace

constinit const cCommandTree::Table measureCommands = measureRows;

}  // namespace orvista
