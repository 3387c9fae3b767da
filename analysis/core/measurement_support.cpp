#include "analysis/core/measurement_support.h"

#include <cmath>

#include "analysis/edges/digital_edges.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/levels.h"
#include "hardware/records/signal_path.h"

namespace orvista {

int ResolutionCodes(const tWaveBuffer& buffer) {
    return BytesPerSample(buffer.format) == 2 && buffer.info.mode == eAcqMode::averaging ? 2 : 16;
}

double ResolutionVolts(const tWaveBuffer& buffer) {
    return ResolutionCodes(buffer) * buffer.levels.mVoltsPerCode;
}

bool EnsureEdgeList(tMeasSource& source) {
    if (source.edgeCount < 0) source.IsDigital() ? GetLogicEdges(source) : FindSourceEdges(source);
    if (!IsSigPathHaltRequested()) return true;
    source.edgeCount = -1;  // some may be missing
    return false;
}

bool ThresholdsOutsideSignal(const tMeasSource& source) {
    const tWaveLevels& levels = source.buffer->levels;
    return !source.digitalEdges && (source.lowerThreshold > levels.mMaxCode || source.upperThreshold < levels.mMinCode);
}

namespace {

// The markers stay away from a signal without edges, unless they show levels that somebody chose.
template <class Show>
eMeasStatus ShowThresholds(const tMeasSource& source, const Show& show) {
    const bool isLow = (source.buffer->levels.mLevelFlags & lowSignal) != 0;
    if (!isLow || source.absoluteThresholds) show(source.buffer->levels);
    return isLow ? eMeasStatus::lowSignal : eMeasStatus::ok;
}

}  // namespace

eMeasStatus SetMarkerToMiddle(const tMeasSource& source, tMeasResult& result, eYMarker marker) {
    return ShowThresholds(source, [&](const tWaveLevels& levels) {
        (marker == eYMarker::y1 ? result.y1 : result.y2) = levels.mMiddleLevel;
    });
}

eMeasStatus SetMarkersToLowerUpper(const tMeasSource& source, tMeasResult& result) {
    return ShowThresholds(source, [&](const tWaveLevels& levels) {
        result.y1 = levels.mLowerLevel;
        result.y2 = levels.mUpperLevel;
    });
}

double RefineFrequency(const std::function<tSineResidual(double)>& residualAt, int samples, double interval,
                       double frequency) {
    const double width = 1 / (2 * samples * interval);
    const tSineResidual start = residualAt(frequency);
    const double step = start.slope != 0 ? start.residual / start.slope : width;
    const double second = std::abs(step) < width / 2 ? frequency - 2 * step : frequency + 0.1 * width;
    const tSineResidual next = residualAt(second);
    if (next.slope == start.slope) return next.residual;
    return residualAt(second + (frequency - second) * next.slope / (next.slope - start.slope)).residual;
}

double EffectiveBits(double peakToPeak, double residual) {
    return peakToPeak > 0 && residual > 0 ? std::log(peakToPeak * peakToPeak / (12 * residual)) / std::log(4) : 0;
}

}  // namespace orvista
