/*
 * Carries out the remote commands that take measurements, choose their sources, define thresholds
 * and delay edges, and report what the installed measurements found. The handlers that measure
 * start from UsualMeasurement, which holds the chosen sources, and let ReadWords replace sources
 * and narrow the type. Queries pass the finished definition to MeasureNow, which answers 9.9E+37
 * where there is no value, while the adding command names a reason for most refusals. The settings
 * of the next measurement are shared: what one command chooses there is the starting point of
 * later ones. Installed results are read only after AwaitResults, whose outcome goes into
 * ResultOf.
 */
#include "remote/commands/measurements.h"

#include <algorithm>
#include <cmath>

#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "remote/commands/shown_sources.h"
#include "remote/commands/until_reset.h"
#include "remote/engine/happening_reports.h"
#include "runtime/number_text.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_types.h"
#include "settings/measurement/results.h"
#include "settings/measurement/thresholds.h"
#include "settings/power/sweep_axis.h"
#include "settings/preferences/preference_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum Happening;

// Averages, effective values and the like look at whole cycles or at all that the screen shows. Left open, they take
// whole cycles where there are any.
struct tExtents {
    // The type as the row names it, then its narrowed forms. A withoutDc of none means that the
    // type has no coupling to choose, and RestrictType then refuses both words for it.
    eMeasType open, ofCycles, ofScreen;
    eMeasType withoutDc = eMeasType::none;
};
// Searched by the first column only. The types without DC have rows of their own, so that a type
// which AC has just replaced can still be narrowed to cycles or to the screen.
constexpr tExtents extents[] = {
    {eMeasType::average, eMeasType::averageCycles, eMeasType::averageScreen},
    {eMeasType::area, eMeasType::areaCycles, eMeasType::areaScreen},
    {eMeasType::rmsDc, eMeasType::rmsDcCycles, eMeasType::rmsDcScreen, eMeasType::rmsAc},
    {eMeasType::rmsAc, eMeasType::rmsAcCycles, eMeasType::rmsAcScreen},
    {eMeasType::ratio, eMeasType::ratioCycles, eMeasType::ratioScreen},
    {eMeasType::areaDual, eMeasType::areaDualCycles, eMeasType::areaDualScreen},
    {eMeasType::averageDual, eMeasType::averageDualCycles, eMeasType::averageDualScreen},
    {eMeasType::rmsDcDual, eMeasType::rmsDcDualCycles, eMeasType::rmsDcDualScreen, eMeasType::rmsAcDual},
    {eMeasType::rmsAcDual, eMeasType::rmsAcDualCycles, eMeasType::rmsAcDualScreen},
};

// Null for a type without extents and also for one that is narrowed already, as only the open
// column is searched. That is how CYCLe,DISPlay is refused: after CYCLe the type is averageCycles,
// say, and no row opens with it.
const tExtents* ExtentsOf(eMeasType type) {
    const auto* const found = std::ranges::find(extents, type, &tExtents::open);
    return found == std::end(extents) ? nullptr : found;
}

// Changes the type in place, and only where it returns success. DC passes without a change,
// because the open types that accept it include DC already.
Happening RestrictType(eMeasType& type, int word) {
    const tExtents* const known = ExtentsOf(type);
    if (!known) return parameterNotAllowed;
    const bool isCoupling = word == rows::withDc || word == rows::withoutDc;
    if (isCoupling && known->withoutDc == eMeasType::none) return parameterNotAllowed;
    if (word == rows::ofCycles) type = known->ofCycles;
    if (word == rows::ofScreen) type = known->ofScreen;
    if (word == rows::withoutDc) type = known->withoutDc;
    return success;
}

// The one that was chosen, also when it was switched off since: the panel offers another one then.
eChanId ChosenSource() {
    return nextMeasSrc1.Requested();
}

// The second source is kept while the type that was chosen last has none.
tMeasDefinition UsualMeasurement(eMeasType type) {
    // What the words don't replace, such as an edge or a level, comes from the definition of
    // nextMeas.
    tMeasDefinition definition = MeasurementOf(nextMeas);
    definition.type = type;
    definition.source1 = ChosenSource();
    definition.source2 = IsDualType(type) ? eChanId::none : nextMeasSrc2.Requested();
    return definition;
}

// The place counts the sources read so far: 0 is the first, 1 the second, and a third one is
// refused. The external source skips the test for being installed.
Happening TakeSource(eChanId source, int place, tMeasDefinition& definition) {
    if (place > 1) return parameterNotAllowed;
    if (source != eChanId::ext && !IsInstalled(source)) return WhyMissing(source);
    (place == 0 ? definition.source1 : definition.source2) = source;
    return success;
}

// The words from this parameter on.
Happening ReadWords(const RemoteCall& call, int first, tMeasDefinition& definition) {
    // Two passes over the same words keep their order free. With rmsDc and CYCLe,AC the first pass
    // makes rmsAc and the second rmsAcCycles; in a single pass CYCLe would give rmsDcCycles, which
    // has no row, and AC would be refused. After a failure the definition may be half changed, so
    // callers must not use it.
    int sources = 0;
    // What decides the coupling comes before what decides the extent.
    for (const bool isCoupling : {true, false}) {
        for (int i = first; call.Given(i); ++i) {
            const int word = call.Value(i);
            if (isCoupling != (word == rows::withDc || word == rows::withoutDc)) continue;
            // The counter moves for sources only: in CHANnel1,CYCLe,CHANnel2 the last word still
            // gets place 1.
            const Happening result = word >= rows::ofCycles ? RestrictType(definition.type, word)
                                                            : TakeSource(eChanId{word}, sources++, definition);
            if (result != success) return result;
        }
    }
    return success;
}

// Programs get the value with a few digits more than the screen has room for: they compute with it.
std::string TextOf(double value, double resolution = 0) {
    // Values from kInvalidMeasurement up become one fixed text that programs can test for.
    // Dividing by 1000 asks for three decimal places beyond the result's own resolution: 0.001
    // becomes 0.000001.
    constexpr int digits = 9;
    return value >= kInvalidMeasurement ? "9.9E+37" : FormatNumber(value, resolution / 1000, digits, resultText);
}

// A second source left from an earlier choice doesn't stop a type that uses only one: FitTogether
// is asked just where a second source is named and the type takes two.
bool HasFittingSecond(const tMeasDefinition& definition) {
    const auto& [type, first, second] = std::tie(definition.type, definition.source1, definition.source2);
    return second == eChanId::none || !TakesTwoSources(type) || FitTogether(type, first, second, eMeasClient::remote);
}

// What can't be measured leaves the chosen sources alone.
bool IsPossible(const tMeasDefinition& definition) {
    return TypesFor(definition.source1, eMeasClient::remote).IsMember(definition.type) && HasFittingSecond(definition);
}

Happening AnswerMeasurement(RemoteCall& call, const tMeasDefinition& definition) {
    // Called for its effect; the result is dropped, since the query still answers and returns
    // success.
    if (!measEnable) MeasuringIsLocked();  // beside the answer that somebody waits for
    call.Answer(MeasureNow(definition));
    return success;
}

}  // namespace

Happening MeasuringIsLocked() {
    return RefusalBecause(settingsConflict, "Measuring is locked: :MEASure:ENABle ON");
}

// Both ways to fail, a definition that isn't possible and an installation that returns nothing,
// leave the optional empty and end in 9.9E+37.
std::string MeasureNow(const tMeasDefinition& definition) {
    std::optional<tMeasResult> result;
    if (IsPossible(definition)) result = InstallMeasurement(definition);
    return result ? TextOf(result->value, result->resolution) : TextOf(kInvalidMeasurement);
}

// The inner call is the overload for a definition, not the command handler of the same name.
bool AddIfPossible(const tMeasDefinition& definition) {
    return IsPossible(definition) && AddMeasurement(definition);
}

// The checks are ordered so that the error names the actual cause. IsPossible tests the second
// source again, but a definition that has passed HasFittingSecond can only fail there because of
// its first source.
Happening AddMeasurement(RemoteCall& call) {
    tMeasDefinition definition = UsualMeasurement(eMeasType(call.Suffix(0)));
    const Happening result = ReadWords(call, 0, definition);
    if (result != success) return result;
    if (!measEnable) return MeasuringIsLocked();
    if (!HasFittingSecond(definition))
        return RefusalBecause(settingsConflict, "The second source can't be measured with the first one");
    if (!IsPossible(definition))
        return RefusalBecause(settingsConflict,
                              "This source has no such measurement. Those of power need :POWer:ENABle ON");
    return AddMeasurement(definition) ? success : settingsConflict;
}

// Only wrong words end in an error without an answer. A well-formed query that can't be measured
// goes on to AnswerMeasurement and gets 9.9E+37.
Happening Measure(RemoteCall& call) {
    tMeasDefinition definition = UsualMeasurement(eMeasType(call.Suffix(0)));
    const Happening result = ReadWords(call, 0, definition);
    return result == success ? AnswerMeasurement(call, definition) : result;
}

Happening MeasureValueAtTime(RemoteCall& call) {
    tMeasDefinition definition = UsualMeasurement(eMeasType::valueAtTime);
    definition.time = call.Number(0);
    // Read before the time is converted below, because the conversion depends on source1, which
    // these words may have replaced.
    const Happening result = ReadWords(call, 1, definition);
    // On a curve over frequencies the place is one, too.
    if (definition.source1 == eChanId::f1 && IsSweepShown()) definition.time = SweepTimeOf(definition.time);
    return result == success ? AnswerMeasurement(call, definition) : result;
}

Happening MeasureTimeAtEdge(RemoteCall& call) {
    tMeasDefinition definition = UsualMeasurement(eMeasType::timeAtEdge);
    // The fraction is cut off, not rounded: 2.9 asks for edge 2.
    definition.edge = static_cast<int>(call.Number(0));
    const Happening result = ReadWords(call, 1, definition);
    return result == success ? AnswerMeasurement(call, definition) : result;
}

Happening MeasureTimeAtValue(RemoteCall& call) {
    tMeasDefinition definition = UsualMeasurement(eMeasType::timeAtValue);
    definition.level = call.Number(0);
    // The number of the crossing may be left out. In 0.5,-2,CHANnel1 parameter 1 is a number and
    // the words begin at 2; in 0.5,CHANnel1 it is a word, so reading begins at 1 and crossing
    // stays as UsualMeasurement gave it.
    const bool isCounted = call.Kind(1) == eParamClass::number;
    if (isCounted) definition.crossing = static_cast<int>(call.Number(1));
    const Happening result = ReadWords(call, isCounted ? 2 : 1, definition);
    return result == success ? AnswerMeasurement(call, definition) : result;
}

Happening SetMeasureSources(RemoteCall& call) {
    // A default definition instead of UsualMeasurement: sources chosen earlier must not be shown
    // again by the loop below.
    tMeasDefinition sources;
    const Happening result = ReadWords(call, 0, sources);
    if (result != success) return result;
    for (const eChanId source : {sources.source1, sources.source2}) {
        if (source != eChanId::none && source != eChanId::ext) SetSourceShown(source, true);
    }
    // Brings the switched-on sources into force before they are chosen.
    ResolveCtrlSys();
    nextMeasSrc1.Set(sources.source1);
    if (call.Given(1)) nextMeasSrc2.Set(sources.source2, quiet);  // no use for it yet is no error
    return success;
}
Happening MeasureSources(RemoteCall& call) {
    call.Answer(ChosenSource());
    call.Answer(nextMeasSrc2.Requested());
    return success;
}

// --- Thresholds and the edges of delays

namespace {

Happening DefineThresholds(RemoteCall& call) {
    // Parameter 0 is the word THResholds, 1 the kind, 2 to 4 are the levels and 5 is the source.
    // STANdard needs no levels, so its source may stand at 2. With -1 none was named and the
    // chosen source counts.
    const int last = call.Given(5) ? 5 : call.Value(1) == rows::standardThresholds && call.Given(2) ? 2 : -1;
    if (last >= 0 && call.Kind(last) != eParamClass::word) return numberNotAllowed;
    const eChanId source = last >= 0 ? eChanId{call.Value(last)} : ChosenSource();
    if (!IsInstalled(source)) return WhyMissing(source);
    if (!HasMeasThresholds(source)) return RefusalBecause(parameterError, "This source has no such thresholds");
    if (call.Kind(1) != eParamClass::word) return numberNotAllowed;
    if (call.Value(1) == rows::standardThresholds) {
        DefaultMeasThresholds(source);
        return success;
    }
    // All three are checked before the first is read; a missing level and a word in its place give
    // different errors.
    for (int i = 2; i < 5; ++i) {
        if (!call.Given(i)) return missingParameter;
        if (call.Kind(i) != eParamClass::number) return keywordNotAllowed;
    }
    // Percentages are kept as fractions: 90,50,10 becomes upper 0.9, middle 0.5 and lower 0.1.
    // Programs name the upper level first while the structure begins with the lower one, hence the
    // parameters 4, 3, 2.
    const bool isPercent = call.Value(1) == rows::inPercent;
    const double factor = isPercent ? 0.01 : 1;
    tMeasThresholds thresholds{isPercent ? eThresholdDef::percent : eThresholdDef::absolute, call.Number(4) * factor,
                               call.Number(3) * factor, call.Number(2) * factor};
    // Equal neighbours pass. Nothing has been set up to here, so a refusal leaves the old
    // thresholds in force.
    if (thresholds.lower > thresholds.middle || thresholds.middle > thresholds.upper)
        return RefusalBecause(settingsConflict, "The upper threshold comes first, then the middle and the lower one");
    SetMeasThresholds(source, thresholds);
    return success;
}

// Digital channels have no delay to define.
void ChooseSourceWithDelay() {
    const auto hasDelay = [](eChanId source) {
        return TypesFor(source, eMeasClient::remote).IsMember(eMeasType::delay);
    };
    if (hasDelay(nextMeasSrc1)) return;
    // Takes the first allowed source that has a delay. If there is none, the choice stays as it
    // was.
    for (const eChanId source : nextMeasSrc1.Allowed())
        if (hasDelay(source)) return nextMeasSrc1.Set(source, quiet), ResolveCtrlSys();
}

Happening DefineDelay(RemoteCall& call) {
    // Exactly two signed numbers follow the word DELay: the size is the number of the edge, the
    // sign its slope. DELay,+1,-2 means the first rising edge and the second falling one.
    if (!call.Given(2)) return missingParameter;
    if (call.Given(3)) return parameterNotAllowed;
    ChooseSourceWithDelay();
    nextMeasAlg.Set(eMeasType::delay, quiet);  // other measurements have no edges to choose
    ResolveCtrlSys();
    const tMeasSlotCtrls next = GetMeasSlotCtrls(nextMeas);
    int place = 1;
    for (auto* const count : {&next.count1, &next.count2}) {
        if (call.Kind(place) != eParamClass::number) return keywordNotAllowed;
        count->Set(static_cast<std::uint32_t>(std::abs(call.Number(place++))));
    }
    // The loop has made sure that both parameters are numbers. Zero counts as a positive slope.
    next.slope1.Set(call.Number(1) < 0 ? eSlope::negative : eSlope::positive, quiet);
    next.slope2.Set(call.Number(2) < 0 ? eSlope::negative : eSlope::positive, quiet);
    return success;
}

std::string SignedNumber(const char* form, double value) {
    // The form must take exactly one double. snprintf cuts a text of more than 63 characters to
    // fit.
    char text[64];
    std::snprintf(text, sizeof text, form, value);
    return text;
}

}  // namespace

Happening DefineMeasurements(RemoteCall& call) {
    return call.Value(0) == rows::ofDelay ? DefineDelay(call) : DefineThresholds(call);
}

Happening MeasurementDefinition(RemoteCall& call) {
    if (call.Value(0) == rows::ofDelay) {
        // The way back from DefineDelay: a falling edge with the number 2 is answered as -2, a
        // rising one with 1 as +1.
        for (const tDelayEdge& edge : MeasurementOf(nextMeas).delayEdges) {
            call.Answer(SignedNumber("%+.0f", edge.rising ? edge.number : -edge.number));
        }
        return success;
    }
    const eChanId source = call.Given(1) ? eChanId{call.Value(1)} : ChosenSource();
    if (!IsInstalled(source)) return WhyMissing(source);
    if (!HasMeasThresholds(source)) return RefusalBecause(parameterError, "This source has no such thresholds");
    const tMeasThresholds thresholds = GetMeasThresholds(source);
    const bool isPercent = thresholds.type == eThresholdDef::percent;
    call.Answer("THR");
    call.Answer(isPercent ? "PERC" : "ABS");
    for (const double level : {thresholds.upper, thresholds.middle, thresholds.lower}) {
        // Fractions become percentages again, with one decimal: 0.9 is answered as +90.0. Absolute
        // levels have six decimals: 0.5 is +0.500000.
        call.Answer(SignedNumber(isPercent ? "%+.1f" : "%+f", isPercent ? level * 100 : level));
    }
    return success;
}

Happening SetThresholdType(RemoteCall& call) {
    if (call.Value(0) == rows::standardThresholds) {
        DefaultMeasThresholds(ChosenSource());
    } else {
        // The number of the word is taken over unchanged, so inPercent and inVolts must be
        // numbered like their counterparts in eThresholdDef.
        measDefThresholdType.Set(eThresholdDef{call.Value(0)}, Number(ChosenSource()));
    }
    return success;
}
Happening ThresholdType(RemoteCall& call) {
    call.Answer(GetMeasThresholds(ChosenSource()).type);
    return success;
}

Happening SetThresholdLevel(RemoteCall& call) {
    const int source = Number(ChosenSource());
    // The kind in force for this source decides which pair of controls is written; the other pair
    // stays as it is. The number goes in as it came, without the factor 0.01 of DefineThresholds.
    const bool isPercent = measDefThresholdType.Get(source) == eThresholdDef::percent, isUpper = call.Suffix(0);
    cF64Ctrl& upper = isPercent ? measDefThresholdPercentTop : measDefThresholdAbsoluteTop;
    cF64Ctrl& lower = isPercent ? measDefThresholdPercentBot : measDefThresholdAbsoluteBot;
    (isUpper ? upper : lower).Set(call.Number(0), source);
    return success;
}
Happening ThresholdLevel(RemoteCall& call) {
    const tMeasThresholds thresholds = GetMeasThresholds(ChosenSource());
    const double factor = thresholds.type == eThresholdDef::percent ? 100 : 1;
    // The cast drops the rounding rest of the multiplication: 0.07 times 100 is 7.000000000000001
    // as a double, but 7 as a float.
    call.Answer(static_cast<float>((call.Suffix(0) ? thresholds.upper : thresholds.lower) * factor));
    return success;
}

// --- Results

namespace {

// Which numbers programs want to see of each measurement.
tUntilReset wantedStatistic(rows::allStatistics);

constexpr int allValues = 2001;  // the length of statistics that never forget

std::string ValueOf(const tMeasResult& result) {
    return result.status == eMeasStatus::ok ? TextOf(result.value, result.resolution) : TextOf(kInvalidMeasurement);
}

}  // namespace

bool AwaitResults() {
    // The sources of all installed measurements decide together. If HoldReferences accepts the
    // set, the analyzer measures at once; otherwise the outcome is that of AwaitRecord.
    cSourceSet sources;
    for (const tMeasDefinition& measurement : InstalledMeasurements())
        sources |= cSourceSet{measurement.source1, measurement.source2};
    if (!HoldReferences(sources)) return AwaitRecord();
    Analyzer().MeasureInstalled();
    return true;
}

tMeasResult ResultOf(int slot, bool hasRecord) {
    // Works on a copy, so the mark for a missing signal doesn't touch the analyzer's slot. It
    // affects the latest value only: StatisticOf takes the other numbers without looking at the
    // status.
    tMeasResult result = MeasAnalyzerResults().Slot(slot);
    if (!hasRecord) result.status = eMeasStatus::noSignal;
    return result;
}

// Must not be called with allStatistics: its number 0 would index before the array below.
// MeasurementResults splits it into single ones first.
std::string StatisticOf(const tMeasResult& result, rows::eStatistic wanted) {
    if (wanted == rows::latest) return ValueOf(result);
    const tMeasStatistics& numbers = ctrl::statisticsLength == allValues ? result.all : result.recent;
    // Comes before the test for an empty statistic, since a count of 0 is a proper answer and not
    // a missing value.
    if (wanted == rows::count) return FormatNumber(numbers.count, 1, 0, integerText);
    if (numbers.count == 0) return TextOf(kInvalidMeasurement);
    // In the order of eStatistic from minimum on: mean is 4, less 2 for minimum, which gives index
    // 2. A change to either order must be made in both.
    const double values[] = {numbers.minimum, numbers.maximum, numbers.mean,
                             relativeStdDev ? numbers.ratio : numbers.deviation};
    return TextOf(values[wanted - rows::minimum]);
}

Happening SetStatistics(RemoteCall& call) {
    // OFF means the latest value alone, ON all numbers, and a word picks a single one. OFF isn't
    // kept as such, so the query can't tell it from CURRent.
    const bool isOff = call.Kind(0) == eParamClass::boolean && call.Value(0) == 0;
    wantedStatistic = isOff                                  ? rows::latest
                      : call.Kind(0) == eParamClass::boolean ? rows::allStatistics
                                                             : rows::eStatistic(call.Value(0));
    return success;
}
Happening Statistics(RemoteCall& call) {
    call.Answer(rows::eStatistic{wantedStatistic});
    return success;
}

Happening SetStatisticsLength(RemoteCall& call) {
    const bool isLimited = call.Kind(0) == eParamClass::number;
    // A word instead of a number is stored as length 2001, the value that StatisticOf and the
    // query compare with.
    ctrl::statisticsLength.Set(isLimited ? static_cast<int>(call.Number(0)) : allValues);
    return success;
}
Happening StatisticsLength(RemoteCall& call) {
    const int length = ctrl::statisticsLength;
    call.Answer(length == allValues ? "INF" : std::to_string(length));
    return success;
}

// One after the other, each as `:MEASure:STATistics` says.
Happening MeasurementResults(RemoteCall& call) {
    const int active = CountActiveMeas();
    if (active == 0) return call.Answer(""), success;  // an empty line, since somebody waits for one
    // Never read below: it lives until the return and so encloses both the waiting and the
    // reading.
    const cAllSegments segments;
    const bool hasRecord = AwaitResults();
    using enum rows::eStatistic;
    // Where the platform has no statistics, the latest value is answered whatever was set.
    const rows::eStatistic wanted = PlatformProfile().measurementStatistics ? wantedStatistic : latest;
    for (int slot = 0; slot < active; ++slot) {
        const tMeasResult result = ResultOf(slot, hasRecord);
        if (wanted != allStatistics) {
            call.Answer(StatisticOf(result, wanted));
            continue;
        }
        // Six answers for each measurement, in this order: three measurements give 18.
        for (const rows::eStatistic each : {latest, minimum, maximum, mean, deviation, count}) {
            call.Answer(StatisticOf(result, each));
        }
    }
    return success;
}

}  // namespace orvista
