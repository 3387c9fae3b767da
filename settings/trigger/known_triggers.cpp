/*
 * Sets up complete triggers by writing the controls of the trigger mode, its sources, conditions,
 * levels, sweep and holdoff. Each setup chooses its mode first, and each passes through SetWait,
 * so sweep and holdoff are not left over from an earlier trigger. The pattern setups for channels
 * 1, 2 and D0 share SetPattern and add only the qualifier and, where needed, a time.
 */
#include "settings/trigger/known_triggers.h"

#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {
namespace {

void SetWait(tTrigWait wait) {
    trigSweepMode.Set(wait.sweep);
    trigHoldoff.Set(wait.holdoff);
}

// There is no check of the range: the source's number must lie within the text. The text comes in
// as a copy, so kAnyPattern itself stays unchanged.
std::string With(std::string pattern, eChanId source, ePattern state) {
    pattern[std::size_t(Number(source))] = BitStateChar(state);
    return pattern;
}

void SetPattern(const tKnownPattern& wanted, ePatternQual qualifier, tTrigWait wait) {
    // D0 gets its state from the logic family, so a wanted low or high changes that setting too;
    // with any other state the family stays as it was.
    if (wanted.d0 == ePattern::low) digitalPod0LogicFamily.Set(eLogicFamily::ttl);
    if (wanted.d0 == ePattern::high) digitalPod0LogicFamily.Set(eLogicFamily::ecl);
    // Three places at most differ from kAnyPattern. With channel 1 rising and D0 low, the text has
    // R at the place of channel 1 and 0 at that of D0.
    std::string pattern = With(kAnyPattern, eChanId::ch1, wanted.channel1);
    pattern = With(With(pattern, eChanId::ch2, wanted.channel2), eChanId::d0, wanted.d0);
    trigMode.Set(eTrigMode::pattern);
    patnQual.Set(qualifier);
    patnPattern.Set(pattern);
    SetWait(wait);
    SetSourceTrigLevel(eChanId::ch1, wanted.level1);
    SetSourceTrigLevel(eChanId::ch2, wanted.level2);
}

}  // namespace

void SetupEdgeTrigger(eChanId source, eSlope slope, double level, tTrigWait wait, double externalRange) {
    // A level of 4.9 is set, one of 5 is not.
    constexpr double present = 5;
    trigMode.Set(eTrigMode::edge);
    edgeSrc.Set(source);
    edgeSlope.Set(slope);
    SetWait(wait);
    if (source == eChanId::ext && externalRange != 0) chanExtRange.Set(externalRange);
    if (level < present) SetSourceTrigLevel(source, level);
}

void SetupGlitchGtTrigger(eChanId source, eSlope polarity, double shortest, double level, tTrigWait wait) {
    trigMode.Set(eTrigMode::pulseWidth);
    glitchSrc.Set(source);
    glitchPolarity.Set(polarity);
    glitchMode.Set(eTimeQual::greaterThan);
    SetWait(wait);
    SetSourceTrigLevel(source, level);
    glitchMinWidth.Set(shortest);
}

void SetupRuntTrigger(eChanId channel, eSlope polarity, double upper, double lower, tTrigWait wait) {
    trigMode.Set(eTrigMode::runt);
    runtSrc.Set(channel);
    runtPolarity.Set(polarity);
    // No time condition is chosen, so runtQualTime is not touched.
    runtQual.Set(eTimeQual::none);
    SetWait(wait);
    // The channel's number is the index into both level arrays, so only a channel that has such a
    // pair of levels may be passed.
    chanTrigLevelHigh[Number(channel)].Set(upper);
    chanTrigLevelLow[Number(channel)].Set(lower);
}

void SetupSetupHoldTrigger(const tClockAndData& signals, eSlope clockSlope, tTrigWait wait) {
    trigMode.Set(eTrigMode::setupHold);
    setupHoldClkSrc.Set(signals.clock);
    setupHoldDataSrc.Set(signals.data);
    setupHoldClkSlope.Set(clockSlope);
    setupHoldSetupTime.Set(signals.setup);
    setupHoldHoldTime.Set(signals.hold);
    SetWait(wait);
    SetSourceTrigLevel(signals.clock, signals.clockLevel);
    SetSourceTrigLevel(signals.data, signals.dataLevel);
}

void SetupPatternBitTrigger(eChanId source, ePattern state, double seconds, double level, tTrigWait wait) {
    trigMode.Set(eTrigMode::pattern);
    patnQual.Set(ePatternQual::timeout);
    patnPattern.Set(With(kAnyPattern, source, state));
    // The pattern's time is kept in the same control as the shortest pulse width, so this also
    // changes the width for a later pulse trigger.
    glitchMinWidth.Set(seconds);
    SetWait(wait);
    SetSourceTrigLevel(source, level);
}

void SetupPatternEnteredTrigger(const tKnownPattern& pattern, tTrigWait wait) {
    SetPattern(pattern, ePatternQual::entered, wait);
}

void SetupPatternGtTrigger(const tKnownPattern& pattern, double seconds, tTrigWait wait) {
    SetPattern(pattern, ePatternQual::greaterThan, wait);
    glitchMinWidth.Set(seconds);
}

}  // namespace orvista::ctrl
