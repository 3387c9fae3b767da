/*
 * Reads the levels of a set of signals at one time: StateAt finds the sample and its state, and
 * ReadPattern sorts the signals that have data into high and changing.
 */
#include "analysis/core/markers.h"

#include <algorithm>
#include <cmath>

#include "analysis/edges/digital_edges.h"
#include "hardware/frontend/channel_configuration.h"

namespace orvista {
namespace {

tLogicState AnalogStateAt(const tMeasSource& source, std::size_t sample) {
    const tWaveBuffer& buffer = *source.buffer;
    int code = 0;
    if (buffer.format == eSampleFormat::codes8) code = buffer.Codes8()[sample];
    if (buffer.format == eSampleFormat::codes16) code = buffer.Codes16()[sample];
    if (buffer.format == eSampleFormat::points) code = buffer.Points()[sample].first;
    // Code 0 stands for a sample without data, and so does a format not handled above.
    return {code != 0, buffer.scale.Volts(code) > ChanFrontEnd(source.source).mTrigLevel, false};
}

tLogicState StateAt(eChanId source, double time, eWindow window) {
    const tMeasSource* state = MeasSourceOf(source, window);
    if (!state || !state->buffer->HasSamples()) return {};
    // Rounding may turn index 5 into 4.9999999996; the small addition keeps floor from choosing
    // sample 4.
    const double sample = std::floor(state->buffer->time.IndexAt(time) + 1e-9);
    // Compared as double, before the casts, since converting a value outside int's range is
    // undefined.
    if (sample < 0 || sample >= state->buffer->time.count) return {};
    if (state->IsDigital()) return LogicStateAt(*state, static_cast<int>(sample));
    return kAnalogSources.IsMember(source) ? AnalogStateAt(*state, static_cast<std::size_t>(sample)) : tLogicState{};
}

}  // namespace

tMarkerReport ReadPattern(const cSourceSet& pattern, double time, eWindow window) {
    tMarkerReport report;
    report.kind = eMarkerKind::pattern;
    for (const eChanId source : pattern) {
        const tLogicState state = StateAt(source, time, window);
        if (!state.present) continue;
        report.present.Add(source);
        if (state.high) report.high.Add(source);
        if (state.toggled) report.changing.Add(source);
    }
    // One signal with data is enough.
    if (!report.present.IsEmpty()) report.status = eMeasStatus::ok;
    return report;
}

}  // namespace orvista
