#pragma once

// What is to be measured, and what came of it.

#include <array>
#include <cstdint>
#include <functional>
#include <optional>

#include "analysis/core/measurement_history.h"
#include "controls/enumerations/math_function.h"
#include "controls/enumerations/meas_status.h"
#include "controls/enumerations/meas_type.h"
#include "controls/signal_sources.h"
#include "runtime/units.h"

namespace orvista {

struct tMeasResult;
struct tWaveBuffer;

// The samples from first to last. Off: the type chooses them.
struct tMeasGate {
    bool on = false;
    int first = 0;
    int last = 0;
};
// Which edge of a source a delay counts from.
struct tDelayEdge {
    int number = 0;  // from the left; 0: the one nearest to the trigger
    bool rising = true;
};
// A math function as power measurements need to know it: whether it is the power that they ask for.
struct tPowerFunction {
    eFiltType op = eFiltType::none;
    eChanId source1 = eChanId::none;
    eChanId source2 = eChanId::none;
};
// What power analyses say about the two sides of a supply.
struct tPowerParameters {
    double steadyLevel = 0;
    double tolerance = 0;  // of the steady level, 1 = all of it
    eChanId inputVoltage = eChanId::none;
    eChanId outputVoltage = eChanId::none;
    eChanId inputCurrent = eChanId::none;
    eChanId outputCurrent = eChanId::none;
    bool inputIsDc = false;  // then all of the record counts, else whole cycles
    bool outputIsDc = false;
    std::array<tPowerFunction, 2> functions{};  // function 1 has the input's power, function 2 the output's
    double switchingFrequency = 0;              // as the counter has it; 0: nothing is counted
};
// Measures something that doesn't come from samples, such as the counter's frequency. Gets the sources' buffers of the
// main window, null for a source that has none.
using tMeasCallback = std::function<eMeasStatus(tMeasResult&, const tWaveBuffer*, const tWaveBuffer*)>;

struct tMeasDefinition {
    eMeasType type = eMeasType::none;
    eChanId source1 = eChanId::ch1;
    eChanId source2 = eChanId::none;
    int slot = 0;  // the place of an installed measurement, 0 to 3

    // Each type reads its own:
    tMeasGate gate{};        // average, area, rms...: the plain types
    double time = 0;         // valueAtTime, seconds
    bool anyWindow = false;  // valueAtTime: from the record that holds the time, whatever window is measured
    bool skipHoles = false;  // valueAtTime: a sample further away will do
    int edge = 1;            // timeAtEdge: number of the edge from the left, negative: of the falling ones
    double level = 0;        // timeAtValue, in the source's unit
    int crossing = 1;        // timeAtValue: as `edge`
    std::array<tDelayEdge, 2> delayEdges{};  // delay: of source 1 and 2
    tPowerParameters power{};                // power analyses
    tMeasCallback callback{};                // counter, callback
};

inline constexpr double kNoMeasValue = 9.91e37;

struct tMeasStatistics {
    std::uint32_t count = 0;
    double minimum = 0;
    double maximum = 0;
    double mean = 0;
    double deviation = 0;
    double ratio = 0;  // deviation to mean
};

struct tMeasResult {
    const tMeasDefinition* definition = nullptr;  // who keeps a copy of the result sets it to null
    eMeasStatus status = eMeasStatus::noSignal;
    double value = kNoMeasValue;
    double resolution = 0;
    tUnit unit = eBaseUnits::volt;

    // Where the measurement was taken, for the markers.
    std::optional<double> x1;
    std::optional<double> y1;
    std::optional<double> x2;
    std::optional<double> y2;
    eChanId y1Source = eChanId::none;  // where two sources make one signal: which of them it was
    eChanId y2Source = eChanId::none;

    tMeasStatistics all;     // since the last reset
    tMeasStatistics recent;  // of the last windowLength results
    std::uint32_t windowLength = cMeasHistory::kLength;
    cMeasHistory* history = nullptr;

    void ClearMarkers() { x1 = y1 = x2 = y2 = std::nullopt; }
};

}  // namespace orvista
