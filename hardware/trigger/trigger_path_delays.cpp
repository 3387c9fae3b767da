#include "hardware/trigger/trigger_path_delays.h"

#include <algorithm>

#include "hardware/frontend/calibration_factors.h"

namespace orvista {
namespace {

constexpr int Index(eSlope slope) {
    return static_cast<int>(slope);
}

// Of tables that only know falling and rising.
constexpr int Level(eSlope slope) {
    return slope == eSlope::negative ? 0 : 1;
}

std::int32_t DelayOf(const tI32 (&table)[5][4], eChanId source, eSlope slope) {
    constexpr std::int32_t digitalReference = 8959;
    constexpr int external = 4;
    if (kDigitalBits.IsMember(source)) return FactoryCal().digitalDelay - digitalReference;
    if (source < eChanId::ch1 || source > eChanId::aux) return 0;
    return table[std::min(Number(source), external)][Index(slope)];
}

}  // namespace

std::int32_t EdgeDelay(eChanId source, eSlope slope) {
    return DelayOf(FrameCal().trigDelays.edge, source, slope);
}

std::int32_t TimeoutDelay(eChanId source, eSlope slope) {
    return DelayOf(FrameCal().trigDelays.timeout, source, slope);
}

std::int32_t RuntDelay(eChanId source, eSlope slope) {
    return DelayOf(FrameCal().trigDelays.runt, source, slope);
}

std::int32_t PatternDelay(ePatternPath path, eChanId source, eSlope slope) {
    const tPatternDelayCal& delays = FrameCal().patternDelays;
    const tI32(*const tables[])[2] = {&delays.pattern, &delays.patternMixed, &delays.state, &delays.timerMixed};
    return (*tables[static_cast<int>(path)])[Level(slope)] - EdgeDelay(eChanId::ch1, slope) + EdgeDelay(source, slope);
}

std::int32_t TransitionDelay(eChanId source, eSlope slope) {
    return FrameCal().patternDelays.state[Level(EffectiveSlope(source, slope))];
}

std::int32_t ClockDelay(eChanId clock, eSlope slope, double seconds) {
    constexpr double countsPerSecond = 3.2e12;
    return FrameCal().trigDelays.setupHold[Level(EffectiveSlope(clock, slope))] -
           static_cast<std::int32_t>(seconds * countsPerSecond + 0.5);
}

}  // namespace orvista
