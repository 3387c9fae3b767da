#pragma once

#include "analysis/core/measurement.h"
#include "controls/enumerations/meas_type.h"
#include "remote/commands/command_row.h"
#include "remote/commands/source_words.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// What programs measure. A query measures at once, a command adds the measurement to those that the instrument takes of
// each acquisition. The row selects the type; sources, and for some types what part of the signal counts, may follow in
// any order: ":MEASure:VRMS? CYCLe,AC,CHANnel2". Without a value the answer is "9.9E+37", never an error.
Happening AddMeasurement(RemoteCall& call);
Happening Measure(RemoteCall& call);

// Their parameter, a time, the number of an edge or a level, comes first: ":MEASure:TVALue? 0.5,-2,CHANnel1" is when
// the signal falls below 0.5 V for the second time.
Happening MeasureValueAtTime(RemoteCall& call);
Happening MeasureTimeAtEdge(RemoteCall& call);
Happening MeasureTimeAtValue(RemoteCall& call);

// Which sources are meant where a command names none.
Happening SetMeasureSources(RemoteCall& call);
Happening MeasureSources(RemoteCall& call);

// --- Where edges begin and end, and which of them a delay counts from
Happening DefineMeasurements(RemoteCall& call);
Happening MeasurementDefinition(RemoteCall& call);
Happening SetThresholdType(RemoteCall& call);
Happening ThresholdType(RemoteCall& call);
Happening SetThresholdLevel(RemoteCall& call);  // the row selects: 0 the lower one, 1 the upper one
Happening ThresholdLevel(RemoteCall& call);

// --- Results of the installed measurements
Happening SetStatistics(RemoteCall& call);
Happening Statistics(RemoteCall& call);
Happening SetStatisticsLength(RemoteCall& call);
Happening StatisticsLength(RemoteCall& call);
Happening MeasurementResults(RemoteCall& call);

namespace rows {

// Numbers above those of the sources.
enum eMeasureWord { ofCycles = 100, ofScreen, withDc, withoutDc };
// clang-format off
inline constexpr auto measureSourceWords =
    Join(channelWords, externalWord, digitalWords, functionWords, memoryWords, noSourceWord);
inline constexpr auto measureWords = Join(measureSourceWords, std::to_array<Word>({
    {"CYCLe", ofCycles}, {"DISPlay", ofScreen}, {"DC", withDc}, {"AC", withoutDc},
}));
// clang-format on

enum eDefinition { ofDelay, ofThresholds };
inline constexpr Word definitionWords[] = {{"DELay", ofDelay}, {"THResholds", ofThresholds}};
enum eThresholdWord { inPercent, inVolts, standardThresholds };
inline constexpr Word thresholdWords[] = {
    {"PERCent", inPercent}, {"ABSolute", inVolts}, {"STANdard", standardThresholds}};

enum eStatistic { allStatistics, latest, minimum, maximum, mean, deviation, count };
inline constexpr Word statisticWords[] = {
    {"ON", allStatistics}, {"CURRent", latest},   {"MINimum", minimum}, {"MAXimum", maximum},
    {"MEAN", mean},        {"STDDev", deviation}, {"COUNt", count},
};
inline constexpr Word unlimitedWord[] = {{"INFinite", 0}};

}  // namespace rows

// The error when nothing may be measured.
Happening MeasuringIsLocked();

// The same for who knows already what is to be measured, as texts for programs.
std::string MeasureNow(const tMeasDefinition& definition);
bool AddIfPossible(const tMeasDefinition& definition);
std::string StatisticOf(const tMeasResult& result, rows::eStatistic wanted);
// Until the installed measurements have results; of references they need no record. False: there is none.
bool AwaitResults();
// Of one of them. Without the record that was waited for, what the panel shows is an older one's.
tMeasResult ResultOf(int slot, bool hasRecord);

}  // namespace orvista
