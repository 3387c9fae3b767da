/*
 * Gives the lateness of a trigger as a pair: the total, and the share that calibration found.
 * Table factors are read twice, from the frame's calibration and from the defaults, and their
 * difference is the share; digital inputs take theirs from the factory calibration. Ways measured
 * on channel 1 alone are then shifted by the difference of two edge delays.
 */
#include "hardware/trigger/trigger_path_delays.h"

#include <algorithm>

#include "hardware/frontend/calibration_factors.h"
#include "hardware/setup/ticks.h"

namespace orvista {
namespace {

constexpr int Index(eSlope slope) {
    return static_cast<int>(slope);
}

// Of tables that only know falling and rising.
constexpr int Level(eSlope slope) {
    return slope == eSlope::negative ? 0 : 1;
}

const tFrameCal& DefaultCal() {
    static const tFrameCal factors = [] {
        tFrameCal block{};
        SetDefaultFactors(block);
        return block;
    }();
    return factors;
}

// A factor of the tables, with its default beside it.
template <class Entry>
tTrigDelay Look(const Entry& entry) {
    // With a factor of 1000 and a default of 900 the result is {1000, 100}.
    const std::int32_t counts = entry(FrameCal());
    return {counts, counts - entry(DefaultCal())};
}

using tDelays = tI32 (tTrigDelayCal::*)[5][4];

tTrigDelay DelayOf(tDelays table, eChanId source, eSlope slope) {
    constexpr std::int32_t digitalReference = 8959;
    constexpr int external = 4;
    // Digital inputs use no table: a digitalDelay of 9000 gives 41 counts, with the whole 9000 as
    // found.
    if (kDigitalBits.IsMember(source)) return {FactoryCal().digitalDelay - digitalReference, FactoryCal().digitalDelay};
    if (source < eChanId::ch1 || source > eChanId::aux) return {};
    return Look([&](const tFrameCal& cal) {
        return (cal.trigDelays.*table)[std::min(Number(source), external)][Index(slope)];
    });
}

tTrigDelay PathDelay(ePatternPath path, eSlope slope) {
    // The value of ePatternPath is the index, so both must keep the same order.
    constexpr tI32(tPatternDelayCal::*tables[])[2] = {&tPatternDelayCal::pattern, &tPatternDelayCal::patternMixed,
                                                      &tPatternDelayCal::state, &tPatternDelayCal::timerMixed};
    const auto table = tables[static_cast<int>(path)];
    return Look([&](const tFrameCal& cal) { return (cal.patternDelays.*table)[Level(slope)]; });
}

// What was only measured on channel 1 differs for the other sources as their edges do.
tTrigDelay FromChannel1(tTrigDelay delay, eChanId source, eSlope slope) {
    // For channel 1 itself the two edges cancel.
    return delay - EdgeDelay(eChanId::ch1, slope) + EdgeDelay(source, slope);
}

}  // namespace

tTrigDelay EdgeDelay(eChanId source, eSlope slope) {
    return DelayOf(&tTrigDelayCal::edge, source, slope);
}

tTrigDelay TimeoutDelay(eChanId source, eSlope slope) {
    return DelayOf(&tTrigDelayCal::timeout, source, slope);
}

tTrigDelay RuntDelay(eChanId source, eSlope slope) {
    return DelayOf(&tTrigDelayCal::runt, source, slope);
}

tTrigDelay PatternDelay(ePatternPath path, eChanId source, eSlope slope) {
    return FromChannel1(PathDelay(path, slope), source, slope);
}

double LatenessBesideDigital(eChanId channel, eSlope slope) {
    const tTicks own = FrameCal().skew[Number(channel)] - EdgeDelay(channel, slope).found;
    return ToSeconds(own + FactoryCal().digitalDelay);
}

tTrigDelay MixedDelay(ePatternPath path, eChanId channel, eSlope slope) {
    const std::int32_t skew = FrameCal().skew[Number(channel)];  // counts once: with the digital inputs' lateness
    // The found share equals the path's own plus LatenessBesideDigital in ticks plus the found of
    // EdgeDelay, which cancels the one subtracted there.
    return {PatternDelay(path, channel, slope).counts, PathDelay(path, slope).found + FactoryCal().digitalDelay + skew};
}

tTrigDelay TransitionDelay(eChanId source, eSlope slope) {
    return PatternDelay(ePatternPath::edgeInPattern, source, EffectiveSlope(source, slope));
}

tTrigDelay ClockDelay(eChanId clock, eSlope slope, double seconds) {
    constexpr double countsPerSecond = 3.2e12;
    const eSlope edge = EffectiveSlope(clock, slope);
    const tTrigDelay delay = Look([&](const tFrameCal& cal) { return cal.trigDelays.setupHold[Level(edge)]; });
    // Rounds times from 0 up to the nearest count: 2 ns gives 6400.5, cut to 6400. Only counts
    // shrinks, found stays. Times beyond about 671 µs do not fit into 32 bits.
    return FromChannel1(delay, clock, edge) - static_cast<std::int32_t>(seconds * countsPerSecond + 0.5);
}

}  // namespace orvista
