#include "analysis/core/measurement_dispatch.h"

#include <array>

#include "analysis/core/measurement_catalogue.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/measurement_samples.h"
#include "controls/value_set.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

using tRoutineTable = std::array<tMeasRoutine, static_cast<std::size_t>(eMeasType::baseDual) + 1>;

tRoutineTable& Routines() {
    static tRoutineTable table{};
    return table;
}

constexpr cSet<eMeasType> kDigitalTypes{eMeasType::frequency,     eMeasType::period,     eMeasType::positiveWidth,
                                        eMeasType::negativeWidth, eMeasType::bitRate,    eMeasType::dutyCycle,
                                        eMeasType::valueAtTime,   eMeasType::timeAtEdge, eMeasType::completeness,
                                        eMeasType::delay,         eMeasType::phase};

eMeasStatus Prepare(tMeasSource& source, const tMeasTypeInfo& type) {
    if (source.IsDigital()) return eMeasStatus::ok;
    tWaveBuffer& buffer = *source.buffer;
    if (ClipClampedSamples(buffer)) MeasSourceOf(source.source, source.window);  // forgets what was made of it
    const auto failed = [](eMeasStatus otherwise) {
        return IsSigPathHaltRequested() ? eMeasStatus::aborted : otherwise;
    };
    if (type.needsLevels && !EnsureLevels(buffer)) return failed(eMeasStatus::noSignal);
    if (type.needsSamples && source.codes.empty() && !LoadMeasSamples(source)) return failed(eMeasStatus::noSignal);
    if (type.type == eMeasType::completeness) return eMeasStatus::ok;
    // A clamped source may be all holes: the other one has its samples.
    const bool allHoles = (type.needsLevels && buffer.levels.mHistCount == 0) ||
                          (type.needsSamples && source.holes == static_cast<int>(source.codes.size()));
    return allHoles && !HasClamp(source.source) ? eMeasStatus::incomplete : eMeasStatus::ok;
}

}  // namespace

cMeasRoutines::cMeasRoutines(std::initializer_list<tRow> rows) {
    for (const tRow& row : rows) Routines()[static_cast<std::size_t>(row.type)] = row.routine;
}

cSet<eMeasType> MeasurableTypes() {
    cSet<eMeasType> types;
    for (const eMeasType type : cSet<eMeasType>::All())
        if (Routines()[static_cast<std::size_t>(type)]) types.Add(type);
    return types;
}

eMeasStatus PrepareAndMeasure(tMeasContext& context) {
    const eMeasType type = context.definition.type;
    const tMeasTypeInfo* info = GetMeasTypeInfo(type);
    if (!info || (context.source1.IsDigital() && !kDigitalTypes.IsMember(type))) return eMeasStatus::error;
    if (info->twoSources && !context.source2) return eMeasStatus::noSignal;
    for (tMeasSource* source : {&context.source1, context.source2})
        if (source)
            if (const eMeasStatus status = Prepare(*source, *info); status != eMeasStatus::ok) return status;
    const tMeasRoutine routine = Routines()[static_cast<std::size_t>(type)];
    return routine ? routine(context) : eMeasStatus::error;
}

}  // namespace orvista
