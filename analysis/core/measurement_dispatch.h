#pragma once

// A type of measurement is one row beside its routine, in analysis/measure/:
//
//     MEASUREMENT(frequency, MeasFrequency, "x1 y1 x2", levels | digital | snapshot, eBaseUnits::hertz);
//
// Its number and its names stand in controls/enumerations/meas_type.h. The instrument isn't linked while a type there
// has no row here.
//
// A routine finds what its row asks for: levels in the sources' buffers and their thresholds (ThresholdCodesOf),
// samples in `codes`. It asks for edges itself (EnsureEdgeList). It writes value, resolution, unit and markers into the
// result, and returns the status.

#include <optional>
#include <string_view>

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

namespace meas_traits {
enum : unsigned {
    levels = 1,   // needs top and base
    samples = 2,  // needs tMeasSource::codes
    twoSources = 4,
    digital = 8,         // can be taken of digital channels
    spectrum = 16,       // says something of a spectrum
    snapshot = 32,       // is in the table of all measurements
    bounded = 64,        // its value can be a limit where the zoom window is too short or too coarse
    onlyPrograms = 128,  // is in no menu
    ofPower = 256,       // belongs to a power analysis, which installs it and says what it knows of the supply
    ofProbe = 512,       // takes the two sides of a current probe with two ranges
};
}

struct tMeasRow {
    tMeasRoutine routine = nullptr;  // none: what doesn't come from a record
    std::string_view markers;        // which of "x1 y1 x2 y2" show where it was taken
    unsigned traits = 0;
    std::optional<tUnit> unit{};  // none: follows from the sources'

    constexpr bool Has(unsigned trait) const { return (traits & trait) != 0; }
    constexpr bool HasMarker(std::string_view marker) const { return markers.find(marker) != std::string_view::npos; }
};

template <eMeasType type>
const tMeasRow& MeasRow();

#define MEASUREMENT(type, ...)                                                                             \
    template <>                                                                                            \
    const tMeasRow& MeasRow<eMeasType::type>() {                                                           \
        static_assert(FindMeasType(eMeasType::type), "has no names in controls/enumerations/meas_type.h"); \
        using namespace meas_traits;                                                                       \
        static constexpr tMeasRow row{__VA_ARGS__};                                                        \
        return row;                                                                                        \
    }                                                                                                      \
    static_assert(true)

const tMeasRow* FindMeasRow(eMeasType type);  // null for none and what is no type
cSet<eMeasType> MeasTypesWith(unsigned trait);
cSet<eMeasType> MeasurableTypes();  // those that have a routine

// In the window of the context's sources: clips clamped samples, prepares what the type needs, and measures.
eMeasStatus PrepareAndMeasure(tMeasContext& context);

}  // namespace orvista
