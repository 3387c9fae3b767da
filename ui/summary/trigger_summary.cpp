#include <algorithm>

#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/trigger/trigger_controls.h"
#include "ui/summary/summary_text.h"

namespace orvista {
namespace {

using namespace ctrl;

// The trigger level of the signal that a setting names.
std::string Level(const cEnumCtrl<eChanId>& source, const char* label = "Level") {
    const eChanId id = source;
    const cF64Ctrl* level = kDigitalBits.IsMember(id) ? &PodOf(id).level : TrigLevelOf(id);
    return level ? ", " + summaryItems({{label, *level}}) : std::string();
}

// The state of each input: "1 X1XX 4 D15 XXXX XXXX XXXX 01XX D0".
std::string PatternText(const cStringCtrl& pattern, bool withExternal = true) {
    const std::string states = pattern;
    const tPlatformProfile& profile = PlatformProfile();
    const auto channels = static_cast<std::size_t>(profile.analogChannels);
    std::string text = "1 " + states.substr(0, channels) + " " + std::to_string(channels);
    if (!profile.HasDigitalChannels())
        return withExternal ? text + "EXT " + states.substr(static_cast<std::size_t>(eChanId::ext), 1) : text;
    text += " D" + std::to_string(profile.digitalChannels - 1) + " ";
    for (int bit = profile.digitalChannels - 1; bit >= 0; --bit) {
        text += states[static_cast<std::size_t>(eChanId::d0) + static_cast<std::size_t>(bit)];
        if (bit % 4 == 0) text += ' ';
    }
    return text + "D0";
}

std::string ShorterThan(const cF64Ctrl& time) {
    return ", Qualifier t < " + summaryValueText(time);
}
std::string LongerThan(const cF64Ctrl& time) {
    return ", Qualifier t > " + summaryValueText(time);
}
std::string Between(const cF64Ctrl& shortest, const cF64Ctrl& longest) {
    return ", Qualifier " + summaryValueText(shortest) + " < t < " + summaryValueText(longest);
}

std::string PulseWidth() {
    switch (glitchMode) {
        case eTimeQual::lessThan:
            return ShorterThan(glitchMaxWidth);
        case eTimeQual::greaterThan:
            return LongerThan(glitchMinWidth);
        case eTimeQual::inRange:
            return Between(glitchRangeMinWidth, glitchRangeMaxWidth);
        case eTimeQual::none:
            break;
    }
    return "";
}

std::string PatternTime() {
    switch (patnQual) {
        case ePatternQual::entered:
            return ", Qualifier Entered";
        case ePatternQual::lessThan:
            return ShorterThan(glitchMaxWidth);
        case ePatternQual::greaterThan:
            return LongerThan(glitchMinWidth);
        case ePatternQual::timeout:
            return ", Qualifier Timeout t > " + summaryValueText(glitchMinWidth);
        case ePatternQual::inRange:
            return Between(glitchRangeMinWidth, glitchRangeMaxWidth);
        case ePatternQual::outOfRange:
            return ShorterThan(glitchRangeMinWidth) + " or  t > " + summaryValueText(glitchRangeMaxWidth);
    }
    return "";
}

std::string TimeOf(const cEnumCtrl<eTimeQual>& qualifier, const cF64Ctrl& time) {
    if (qualifier == eTimeQual::lessThan) return ShorterThan(time);
    return qualifier == eTimeQual::greaterThan ? LongerThan(time) : std::string();
}

std::string Sequence() {
    using enum eSeqReset;
    const eSeqFind find = seqFind;
    const eSeqTrig trigger = seqTrigger;
    const eSeqReset reset = seqReset;
    const auto resetsBy = [&](std::initializer_list<eSeqReset> any) {
        return std::ranges::find(any, reset) != any.end();
    };
    const bool isCounted = trigger == eSeqTrig::nthEdge2 || trigger == eSeqTrig::nthEdge2NoRefind;

    std::string text = summaryItems({{"Find", seqFind}, {"Trig on", seqTrigger}, {"Reset on", seqReset}});
    if (reset == timeout) text += " " + summaryValueText(seqTimeout);
    if (find != eSeqFind::edge1 || resetsBy({pattern1Entered, pattern1Exited, pattern1AndEdge1}))
        text += "\nPattern 1: " + PatternText(seqPattern1);
    if (trigger == eSeqTrig::pattern2Entered || trigger == eSeqTrig::pattern2Exited ||
        trigger == eSeqTrig::pattern2AndEdge2 || resetsBy({pattern2Entered, pattern2Exited}))
        text += "\nPattern 2: " + PatternText(seqPattern2);
    if (find == eSeqFind::edge1 || find == eSeqFind::pattern1AndEdge1 || resetsBy({edge1, pattern1AndEdge1}))
        text += "\n" + summaryItems({{"Edge 1:", seqE1Src}, {"Slope", seqE1Slope}});
    if (trigger == eSeqTrig::edge2 || trigger == eSeqTrig::pattern2AndEdge2 || isCounted || resetsBy({edge2}))
        text += "\n" + summaryItems({{"Edge 2:", seqE2Src}, {"Slope", seqE2Slope}});
    return isCounted ? text + ", " + summaryItems({{"nth Count", seqEventCount}}) : text;
}

std::string Condition() {
    switch (trigMode) {
        case eTrigMode::edge:
            return summaryItems({{"Source", edgeSrc}, {"Slope", edgeSlope}}) + Level(edgeSrc);
        case eTrigMode::pulseWidth:
            return summaryItems({{"Source", glitchSrc}, {"Polarity", glitchPolarity}}) + PulseWidth() +
                   Level(glitchSrc);
        case eTrigMode::pattern:
            return PatternTime().substr(2) + (PlatformProfile().HasDigitalChannels() ? "\n" : ", ") + "Pattern " +
                   PatternText(patnPattern);
        case eTrigMode::tv:
            return summaryItems({{"Source", tvSrc},
                                 {"Polarity", tvPolarity},
                                 {"Standard", tvStd},
                                 {"Mode", tvMode},
                                 {tvStd == eTvStandard::generic ? "Count" : "Line", tvLine}});
        case eTrigMode::nthEdge:
            return summaryItems({{"Source", nthEdgeSrc},
                                 {"Slope", nthEdgeSlope},
                                 {"Idle", nthEdgeIdleTime},
                                 {"Edge", nthEdgeEdgeNum}}) +
                   Level(nthEdgeSrc, "Lvl");
        case eTrigMode::edgeTransition:
            return summaryItems({{"Source", edgeTransSrc}, {"Slope", edgeTransSlope}}) +
                   TimeOf(edgeTransQual, edgeTransQualTime);
        case eTrigMode::runt:
            return summaryItems({{"Source", runtSrc}, {"Polarity", runtPolarity}}) + TimeOf(runtQual, runtQualTime);
        case eTrigMode::setupHold:
            return summaryItems({{"Data", setupHoldDataSrc},
                                 {"Clk", setupHoldClkSrc},
                                 {"Slope", setupHoldClkSlope},
                                 {"Setup >", setupHoldSetupTime},
                                 {"Hold >", setupHoldHoldTime}});
        case eTrigMode::sequence:
            return Sequence();
        case eTrigMode::usb:
            return summaryItems({{"D+ Src", usbDpSrc}}) + Level(usbDpSrc, "D+ Lvl") + ", " +
                   summaryItems({{"D- Src", usbDnSrc}}) + Level(usbDnSrc, "D- Lvl") + "\n" +
                   summaryItems({{"Speed", usbBitRate}, {"Trigger On", usbTrig}});
        case eTrigMode::anyEdge:
            return PatternText(orData, false);
        case eTrigMode::edgeThenEdge:
            return summaryItems({{"Arm A", delayArmSrc}, {"Slope A", delayArmSlope}, {"Delay", delayTime}}) + "\n" +
                   summaryItems(
                       {{"Trigger B", delayTrigSrc}, {"Slope B", delayTrigSlope}, {"Nth Edge B", delayEvents}});
        default:
            return "";
    }
}

}  // namespace

std::string describeTrigger() {
    const std::string condition = Condition();
    return summaryItems({{"Sweep Mode", trigSweepMode},
                         {"Coup", trigCoup},
                         {"Noise Rej", trigNRej},
                         {"HF Rej", trigHfRej},
                         {"Holdoff", trigHoldoff}}) +
           "\n" + summaryItems({{"Mode", trigMode}}) + (condition.empty() ? "" : ", " + condition) + "\n";
}

}  // namespace orvista
