/*
 * Describes the `:MEASure` commands as a constant table. No handler is defined here: the rows bind
 * headers to shared ones, and `Measurement` makes the frequent kind of row, where one type of
 * measurement can be added by a command and read by a query. `Statistic` and `LaterMeasurement`
 * tie forms to a condition, so that the same table serves instruments and builds that lack them.
 * The type or index in a row's `Selects` is what tells the handler which measurement, threshold or
 * cursor is meant. Commands for cursors reuse the handlers of `:MARKer`.
 */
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

// One parameter for the measurement rows and the queries by edge, value and time. It admits up to
// four words whatever the measurement is, so the table itself doesn't say how many a certain type
// can use. Raising the number changes the commands and queries of the measurement rows together.
constexpr Parameter someWords = OneOf(measureWords).UpTo(4);

// As a command and as a query.
constexpr CommandRow Measurement(const char* header, eMeasType type, const char* text = "") {
    // Command and query carry the same type, so `:MEASure:VPP` reaches `AddMeasurement` and
    // `:MEASure:VPP?` reaches `Measure`, both with `eMeasType::peakToPeak` as the selection. The
    // cast means that the enumerators must fit into 16 bits. For a query, what is sent along
    // belongs in `Takes`, while the further arguments of `Get` describe the answer, as in the row
    // of `:MEASure:SOURce`. Without a text the row has an empty one, for headers that speak for
    // themselves.
    return {header, Set(AddMeasurement, someWords).Selects(std::int16_t(type)),
            Get(Measure).Takes(someWords).Selects(std::int16_t(type)), text};
}

// Takes a single form and not a row, so a row with a command and a query of its own, such as
// `:MEASure:STATistics:MCOunt`, has to wrap both; one left bare would lack the condition.
// `:MEASure:RESults` is deliberately outside of this: it also answers where there are no
// statistics.
constexpr CommandForm Statistic(const CommandForm& form) {
    // Hands over a function and not its result. The table is a compile-time constant, while the
    // profile belongs to the instrument that the program runs on.
    return form.When([] { return PlatformProfile().measurementStatistics; });
}

// Which the instrument's earlier software hasn't got.
constexpr CommandRow LaterMeasurement(const char* header, eMeasType type, const char* text = "") {
    // Starts from the ordinary row, so a change to the parameters or handlers in `Measurement`
    // holds for the later measurements too. The text is left out here, because the row returned
    // below is put together anew and gets it there.
    const CommandRow row = Measurement(header, type);
    // One rule serves both forms, so the command and the query of a later measurement exist
    // together or not at all. It has no captures and can therefore be a constant itself, which the
    // constant table needs.
    constexpr auto rule = [] { return BuildVariant().hasLaterMeasurements; };
    // `When` is used for the form it returns; `row` is const and stays without the rule. The
    // header and the selected type are the same as in an ordinary row.
    return {header, row.command.When(rule), row.query.When(rule), text};
}

// Similar headers can mean different types: `:MEASure:ACRms` is `rmsAc`, but `:MEASure:SDEViation`
// is `rmsAcScreen`. The pairs `LOWer` and `UPPer` share two handlers and differ by the selected 0
// or 1; swapping these would swap the thresholds. `TSTArt`, `TSTOp`, `VSTArt` and `VSTOp` place
// cursors through `SetMarkerPosition`, so they also switch cursors on, and their queries answer
// 9.9E+37 for a position that isn't known. Where a handler writes a control, `Sets` can name it,
// as a threshold's percent control, although the parameter is read in volts.
constexpr CommandRow measureRows[] = {
    {":MEASure", Get(MeasureSetup)},
    Measurement(":MEASure:ACRms", eMeasType::rmsAc),
    {":MEASure:ALL", Control(measAll), none,
     "Shows all measurements of a signal, until a key is pressed, `*RST` or `:MEASure:CLEar`; programs can't read "
     "them."},
    Measurement(":MEASure:ANGLe", eMeasType::phaseAngle, "By how many degrees the current lags behind the voltage."),
    Measurement(":MEASure:APParent", eMeasType::apparentPower, "Apparent power of voltage and current."),
    Measurement(":MEASure:AREa", eMeasType::area, "The integral over time."),
    LaterMeasurement(":MEASure:BRATe", eMeasType::bitRate),
    Measurement(":MEASure:BWIDth", eMeasType::burstWidth),
    {":MEASure:CLEar|SCRatch", Control(clearMeas), none},
    Measurement(":MEASure:COUNter", eMeasType::counter),
    Measurement(":MEASure:CPLoss", eMeasType::switchingCyclePower,
                "The power that the switch loses: the energy of what is shown, times its frequency. Show one cycle."),
    Measurement(":MEASure:CRESt", eMeasType::crestFactor, "The highest value by the effective one."),
    {":MEASure:DEFine",
     Set(DefineMeasurements, OneOf(definitionWords), Real | OneOf(thresholdWords),
         (Real.In(volts) | OneOf(measureSourceWords)).UpTo(4)),
     Get(MeasurementDefinition).Takes(OneOf(definitionWords), OneOf(measureSourceWords).Optional()),
     "Thresholds of a source, or the edges between which a delay is measured. Without a source they are those of the "
     "first chosen one: `:MEASure:SOURce` chooses it, and so does each query that names a source."},
    Measurement(":MEASure:DELay|DELTatime", eMeasType::delay),
    LaterMeasurement(":MEASure:DUAL:CHARge", eMeasType::areaDual,
                     "The integral over time, of a current probe with two outputs: one source for small currents, one "
                     "for large ones. The second one follows from the first."),
    LaterMeasurement(":MEASure:DUAL:VAMPlitude", eMeasType::amplitudeDual,
                     "The amplitude, of a current probe with two outputs."),
    LaterMeasurement(":MEASure:DUAL:VAVerage", eMeasType::averageDual,
                     "The mean value, of a current probe with two outputs."),
    LaterMeasurement(":MEASure:DUAL:VBASe", eMeasType::baseDual,
                     "The lower level, of a current probe with two outputs."),
    LaterMeasurement(":MEASure:DUAL:VPP", eMeasType::peakToPeakDual,
                     "From the lowest to the highest point, of a current probe with two outputs."),
    LaterMeasurement(":MEASure:DUAL:VRMS", eMeasType::rmsDcDual,
                     "The effective value, of a current probe with two outputs."),
    Measurement(":MEASure:DUTYcycle", eMeasType::dutyCycle),
    Measurement(":MEASure:EFBits", eMeasType::effectiveBits,
                "How many effective bits the converter has, by the sine that the channel sees."),
    Measurement(":MEASure:EFFiciency", eMeasType::efficiency, "Output power by input power, in percent."),
    Measurement(":MEASure:ELOSs", eMeasType::switchingEnergy,
                "The energy that is lost in a cycle of the switch, or in what is shown."),
    {":MEASure:ENABle", Control(measEnable),
     "OFF locks all measurements, through `*RST` and restarts: then they have no value, and leave an error."},
    Measurement(":MEASure:FACTor", eMeasType::powerFactor, "Real power by apparent power."),
    Measurement(":MEASure:FALLtime", eMeasType::fallTime),
    Measurement(":MEASure:FREQuency", eMeasType::frequency),
    Measurement(":MEASure:IPOWer", eMeasType::inputPower, "Power at the input."),
    {":MEASure:LOWer", Set(SetThresholdLevel, Real.In(volts)).Selects(0).Sets(ctrl::measDefThresholdPercentBot),
     Get(ThresholdLevel).Selects(0),
     "The lower threshold of the first chosen source; `:MEASure:THResholds` says whether it is in percent."},
    Measurement(":MEASure:NEDGes", eMeasType::fallingEdges),
    Measurement(":MEASure:NPULses", eMeasType::negativePulses),
    Measurement(":MEASure:NWIDth", eMeasType::negativeWidth),
    Measurement(":MEASure:OFFTime", eMeasType::turnOffTime,
                "From the input's end until the output has fallen to 10 percent."),
    Measurement(":MEASure:ONTime", eMeasType::turnOnTime,
                "From the input's begin until the output has risen to 90 percent."),
    Measurement(":MEASure:OPOWer", eMeasType::outputPower, "Power at the output."),
    Measurement(":MEASure:OVERshoot", eMeasType::overshoot),
    Measurement(":MEASure:PCURrent", eMeasType::peakCurrent, "The highest current, in either direction."),
    Measurement(":MEASure:PEDGes", eMeasType::risingEdges),
    Measurement(":MEASure:PERiod", eMeasType::period),
    Measurement(":MEASure:PHASe", eMeasType::phase),
    Measurement(":MEASure:PLOSs", eMeasType::switchingPower, "The power that is lost in the switch."),
    Measurement(":MEASure:PPULses", eMeasType::positivePulses),
    Measurement(":MEASure:PREShoot", eMeasType::preshoot),
    Measurement(":MEASure:PWIDth", eMeasType::positiveWidth),
    Measurement(":MEASure:REACtive", eMeasType::reactivePower, "Reactive power of voltage and current."),
    Measurement(":MEASure:REAL", eMeasType::realPower, "Real power of voltage and current."),
    {":MEASure:RESults", Get(MeasurementResults),
     "The values of all measurements on the screen, one after the other: of each the latest, lowest, highest and mean "
     "value, the standard deviation and the count, or what `:MEASure:STATistics` has chosen. Statistics begin anew "
     "when a channel's probe factor, unit or inversion changes."},
    Measurement(":MEASure:RIPPle", eMeasType::outputRipple,
                "What remains of the alternating voltage at the output, from peak to peak."),
    Measurement(":MEASure:RISetime", eMeasType::riseTime),
    Measurement(":MEASure:SDEViation", eMeasType::rmsAcScreen),
    {":MEASure:SETup", Get(MeasureSetup)},
    {":MEASure:SHOW", Control(showMeas), "Always on: measurements are shown."},
    {":MEASure:SOURce", Set(SetMeasureSources, OneOf(measureSourceWords), OneOf(measureSourceWords).Optional()),
     Get(MeasureSources, OneOf(measureSourceWords), OneOf(measureSourceWords)),
     "Which signals measurements without a source of their own take. One that is off is switched on for it."},
    {":MEASure:STATistics", Statistic(Set(SetStatistics, OneOf(statisticWords) | Boolean)),
     Statistic(Get(Statistics, OneOf(statisticWords))),
     "What `:MEASure:RESults?` answers. Entry models have no statistics, and answer the latest values."},
    {":MEASure:STATistics:DISPlay", Statistic(Control(displayMeasStats)),
     "Shows the statistics beside the measurements."},
    {":MEASure:STATistics:INCRement", Statistic(Control(incrementMeasStats)), none},
    {":MEASure:STATistics:MCOunt",
     Statistic(Set(SetStatisticsLength, Integer | OneOf(unlimitedWord)).Sets(ctrl::statisticsLength)),
     Statistic(Get(orvista::StatisticsLength)), "How many values the statistics take."},
    {":MEASure:STATistics:RESet", Statistic(Control(resetMeasStats)), none},
    {":MEASure:STATistics:RSDeviation", Statistic(Control(relativeStdDev)),
     "The standard deviation is then given as a part of the mean value: 0.01 is one percent."},
    {":MEASure:TDELta", Get(MarkerXDelta), "The same as `:MARKer:XDELta?`."},
    {":MEASure:TEDGe", Get(MeasureTimeAtEdge).Takes(Integer, someWords),
     "The time of the n-th edge: +3 the third rising one, -1 the first falling one."},
    {":MEASure:THResholds", Set(SetThresholdType, OneOf(thresholdWords)), Get(ThresholdType, OneOf(thresholdWords)),
     "What the thresholds are: percents of the amplitude, values, or the usual 10, 50 and 90 percent."},
    Measurement(":MEASure:TMAX|XMAX", eMeasType::timeOfMaximum),
    Measurement(":MEASure:TMIN|XMIN", eMeasType::timeOfMinimum),
    Measurement(":MEASure:TRESponse", eMeasType::settlingTime,
                "How long the output takes until it stays near its steady voltage again."),
    {":MEASure:TSTArt", Set(SetMarkerPosition, Real.In(seconds)).Selects(markerX1),
     Get(MarkerPosition).Selects(markerX1), "The same as `:MARKer:X1Position`."},
    {":MEASure:TSTOp", Set(SetMarkerPosition, Real.In(seconds)).Selects(markerX2),
     Get(MarkerPosition).Selects(markerX2), "The same as `:MARKer:X2Position`."},
    {":MEASure:TVALue|TVOLt", Get(MeasureTimeAtValue).Takes(Real.In(volts), Integer | someWords, someWords),
     "The time at which the signal crosses a value for the n-th time; -n counts the falling ones."},
    {":MEASure:UPPer", Set(SetThresholdLevel, Real.In(volts)).Selects(1).Sets(ctrl::measDefThresholdPercentTop),
     Get(ThresholdLevel).Selects(1), "The upper threshold of the first chosen source."},
    Measurement(":MEASure:VAMPlitude", eMeasType::amplitude),
    Measurement(":MEASure:VAVerage", eMeasType::average),
    Measurement(":MEASure:VBASe", eMeasType::base),
    {":MEASure:VDELta", Get(MarkerYDelta), "The same as `:MARKer:YDELta?`."},
    Measurement(":MEASure:VMAX", eMeasType::maximum),
    Measurement(":MEASure:VMIN", eMeasType::minimum),
    Measurement(":MEASure:VPP", eMeasType::peakToPeak),
    Measurement(":MEASure:VRATio", eMeasType::ratio, "The ratio of two signals' effective values, in decibels."),
    Measurement(":MEASure:VRMS", eMeasType::rmsDc),
    {":MEASure:VSTArt", Set(SetMarkerPosition, RealLevel).Selects(markerY1), Get(MarkerPosition).Selects(markerY1),
     "The same as `:MARKer:Y1Position`."},
    {":MEASure:VSTOp", Set(SetMarkerPosition, RealLevel).Selects(markerY2), Get(MarkerPosition).Selects(markerY2),
     "The same as `:MARKer:Y2Position`."},
    {":MEASure:VTIMe", Get(MeasureValueAtTime).Takes(Real.In(seconds), someWords), "The signal's value at a time."},
    Measurement(":MEASure:VTOP", eMeasType::top),
    {":MEASure:WINDow", Control(measWindow),
     "With the zoom: whether the zoomed part is measured, or the whole. AUTO takes the zoomed part where it shows "
     "enough of the signal."},
};

}  // namespace

// Gives the rows above a name that can be used outside the unnamed namespace. With `constinit` the
// build fails if a row stops being a constant, instead of moving the table's set-up to the start
// of the program.
constinit const cCommandTree::Table measureCommands = measureRows;

}  // namespace orvista
