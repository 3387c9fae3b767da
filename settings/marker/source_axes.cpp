/*
 * Works out the horizontal and vertical axis on which a cursor can stand for a given source, from
 * the current time base, channel, function and reference settings. Each axis carries its edges,
 * resolution, knob step and unit. The axes are computed anew on each call, so callers that need
 * the previous one must keep it themselves.
 */
#include "settings/marker/source_axes.h"

#include <algorithm>

#include "hardware/setup/horizontal_axis.h"
#include "runtime/number_rounding.h"
#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

tMarkerAxis TimeAxis() {
    const Limits& steps = mainDelay.GetLimits();
    const cDvrXAxis& main = TimeDriver().Main();
    return {{main.LeftEdge(), main.RightEdge(), steps.resolution, steps.step}, seconds};
}

// The offset is the middle of the screen: scale 0.5 and offset 1 over 8 divisions give -1 to 3,
// with a pixel of about 0.01. The resolution is no coarser than the pixel's decade, so a knob step
// isn't lost in rounding.
tMarkerAxis LevelAxis(const cF64Ctrl& scale, const cF64Ctrl& offset, const tUnit& unit, double divisions = 8) {
    constexpr double pixelsPerDivision = 50;
    const double half = scale * divisions / 2, pixel = NearestTableStepOfDouble(scale / pixelsPerDivision);
    const double resolution = std::min(scale.GetLimits().resolution, Pow10(DecadeExponentOf(pixel)));
    return {{offset - half, offset + half, resolution, std::max(pixel, resolution)}, unit};
}

tMarkerAxis ChannelAxis(int unit, double divisions = 8) {
    return LevelAxis(chanScale[unit], chanOffset[unit], chanUnits[unit].Get(), divisions);
}

tMarkerAxis FrequencyAxis(int unit) {
    const cF64Ctrl& center = funcFftCenter[unit];
    const double half = funcFftSpan[unit] / 2;
    const Limits& steps = center.GetLimits();
    return {{center - half, center + half, steps.resolution, steps.step}, hertz};
}

}  // namespace

double tMarkerAxis::FractionOf(double position) const {
    // An empty axis would divide by zero; its lower edge is used instead.
    if (limits.max <= limits.min) return 0;
    return std::clamp((position - limits.min) / (limits.max - limits.min), 0.0, 1.0);
}

tMarkerAxes GetMarkerSourceAxes(eChanId source) {
    constexpr double divisionsAcross = 10;
    switch (KindOf(source)) {
        case eSourceKind::analog:
            // In XY mode each analog source gets the same pair: channel 1 across 10 divisions,
            // channel 2 over 8.
            if (timeMode == eTimeMode::xy) return {ChannelAxis(0, divisionsAcross), ChannelAxis(1)};
            return {TimeAxis(), ChannelAxis(IndexInKind(source))};
        case eSourceKind::function: {
            const int unit = IndexInKind(source);
            return {funcOp[unit] == eFiltType::fft ? FrequencyAxis(unit) : TimeAxis(),
                    LevelAxis(funcScale[unit], funcOffset[unit], funcOffset[unit].Format())};
        }
        case eSourceKind::reference: {
            const int unit = IndexInKind(source);
            return {TimeAxis(), LevelAxis(wfmMemYScale[unit], wfmMemYOffset[unit], wfmMemYOffset[unit].Format())};
        }
        default:
            // Other sources have no level scale, so y keeps the default axis from 0 to 1 without a
            // unit.
            return {TimeAxis(), {}};
    }
}

}  // namespace orvista::ctrl
