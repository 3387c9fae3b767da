/*
 * Gives the measurement routines resolutions, edges and the arithmetic of sine fits.
 * EnsureEdgeList keeps the edges it finds in the source, so that later calls can use them; the
 * other functions leave the source as it is.
 */
#include "analysis/core/measurement_support.h"

#include <cmath>

#include "analysis/edges/digital_edges.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/thresholds.h"
#include "hardware/records/signal_path.h"

namespace orvista {

int ResolutionCodes(const tWaveBuffer& buffer) {
    return BytesPerSample(buffer.format) == 2 && buffer.info.mode == eAcqMode::averaging ? 2 : 16;
}

double ResolutionVolts(const tWaveBuffer& buffer) {
    return ResolutionCodes(buffer) * buffer.levels.mVoltsPerCode;
}

bool EnsureEdgeList(tMeasSource& source) {
    // A negative count means that nobody has looked yet; 0 is a finished search without edges.
    if (source.edgeCount < 0) source.IsDigital() ? GetLogicEdges(source) : FindSourceEdges(source);
    if (!IsSigPathHaltRequested()) return true;
    source.edgeCount = -1;  // some may be missing
    return false;
}

bool ThresholdsOutsideSignal(const tMeasSource& source) {
    if (source.IsDigital()) return false;
    const tWaveLevels& levels = source.buffer->levels;
    const tThresholdCodes thresholds = ThresholdCodesOf(source);
    return thresholds.lower > levels.mMaxCode || thresholds.upper < levels.mMinCode;
}

double RefineFrequency(const std::function<tSineResidual(double)>& residualAt, int samples, double interval,
                       double frequency) {
    const double width = 1 / (2 * samples * interval);
    const tSineResidual start = residualAt(frequency);
    const double step = start.slope != 0 ? start.residual / start.slope : width;
    // Where the residual is a parabola down to zero, residual / slope is half the way to its
    // minimum: (f - 100) squared gives 4 / 4 = 1 at 102, and twice that leads to 100. A step that
    // is too long, or a slope of 0, gets a short fixed one instead.
    const double second = std::abs(step) < width / 2 ? frequency - 2 * step : frequency + 0.1 * width;
    const tSineResidual next = residualAt(second);
    if (next.slope == start.slope) return next.residual;
    // Where the straight line through both slopes crosses zero. Equal slopes would divide by zero
    // here.
    return residualAt(second + (frequency - second) * next.slope / (next.slope - start.slope)).residual;
}

// Steps of q leave a mean square error of q * q / 12: 256 peak to peak with a residual of 1/12
// gives log4(65536) = 8 bits.
double EffectiveBits(double peakToPeak, double residual) {
    return peakToPeak > 0 && residual > 0 ? std::log(peakToPeak * peakToPeak / (12 * residual)) / std::log(4) : 0;
}

}  // namespace orvista
