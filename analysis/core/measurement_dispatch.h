#pragma once

// From a definition to the routine that measures its type. The routines stand in analysis/measure/ and register
// themselves:
//
//     const cMeasRoutines levels({
//         {eMeasType::maximum, MeasMaximum},
//         {eMeasType::averageCycles, [](tMeasContext& context) { return MeasAverage(context, eExtent::cycles); }},
//     });
//
// A routine finds what the catalogue says that its type needs: levels in the sources' buffers, samples in `codes`. It
// asks for edges itself (EnsureEdgeList). It writes value, resolution, unit and markers into the result, and returns
// the status.

#include <initializer_list>

#include "analysis/core/measurement.h"
#include "analysis/edges/measurement_source.h"
#include "controls/value_set.h"

namespace orvista {

struct tMeasContext {
    const tMeasDefinition& definition;
    tMeasResult& result;
    tMeasSource& source1;
    tMeasSource* source2 = nullptr;
};

using tMeasRoutine = eMeasStatus (*)(tMeasContext&);

// It may be a limit: "> 2 V". With any other status the result has no value.
constexpr bool HasValue(eMeasStatus status) {
    return status <= eMeasStatus::aboveScreen;
}

class cMeasRoutines {
public:
    struct tRow {
        eMeasType type;
        tMeasRoutine routine;
    };
    cMeasRoutines(std::initializer_list<tRow> rows);
};

// Those that have a routine.
cSet<eMeasType> MeasurableTypes();

// In the window of the context's sources: clips clamped samples, prepares what the type needs, and measures.
eMeasStatus PrepareAndMeasure(tMeasContext& context);

}  // namespace orvista
