// The trigger: each type brings softkeys of its own, and its words for the summary of the settings.

#include <algorithm>

#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/digital/digital_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/value_entry.h"
#include "ui/menus/digits.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/summary/summary_text.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// These rules split the trigger menu by type. Menu rows and combined rules take them by address,
// so they stay at namespace scope, where they live as long as the menus. They also stand above
// their users, because objects in one file are built in the order of their definition.
const cRule isEdge = Is(trigMode, eTrigMode::edge);
const cRule isPulse = Is(trigMode, eTrigMode::pulseWidth);
const cRule isPattern = Is(trigMode, eTrigMode::pattern);
const cRule isAnyEdge = Is(trigMode, eTrigMode::anyEdge);
const cRule isTransition = Is(trigMode, eTrigMode::edgeTransition);
const cRule isNthEdge = Is(trigMode, eTrigMode::nthEdge);
const cRule isRunt = Is(trigMode, eTrigMode::runt);
const cRule isSetupHold = Is(trigMode, eTrigMode::setupHold);
const cRule isSequence = Is(trigMode, eTrigMode::sequence);
const cRule isTv = Is(trigMode, eTrigMode::tv);
const cRule isUsb = Is(trigMode, eTrigMode::usb);
const cRule isEdgeThenEdge = Is(trigMode, eTrigMode::edgeThenEdge);
// The four serial types share a single row, which leads to a menu of their own.
const cRule isSerial =
    IsOneOf(trigMode, {eTrigMode::serial1, eTrigMode::serial2, eTrigMode::serial3, eTrigMode::serial4});

// glitchMode holds one value, so at most one of the three pulse rules is true and the rows at
// position 4 do not collide. With eTimeQual::none all three are false and no width is offered.
const cRule pulseAbove = All(&isPulse, Is(glitchMode, eTimeQual::greaterThan));
const cRule pulseBelow = All(&isPulse, Is(glitchMode, eTimeQual::lessThan));
const cRule pulseWithin = All(&isPulse, Is(glitchMode, eTimeQual::inRange));
// Without a qualifier there is no time to enter, so this rule drops the time row and leaves the
// other runt rows in place.
const cRule runtTimed = All(&isRunt, IsNot(runtQual, eTimeQual::none));

// The four pattern rules exclude each other, as patnQual holds one value. ePatternQual::entered
// matches none of them, because it has no time.
const cRule patternBelow = All(&isPattern, Is(patnQual, ePatternQual::lessThan));
// Timeout shares the row of greaterThan, since both are set by glitchMinWidth. PatternTime pairs
// the same control with both.
const cRule patternAbove = All(&isPattern, IsOneOf(patnQual, {ePatternQual::greaterThan, ePatternQual::timeout}));
const cRule patternWithin = All(&isPattern, Is(patnQual, ePatternQual::inRange));
// Uses the two range controls the other way round: the lower limit is labelled as shorter than,
// the upper as longer than. With 20 ns and 50 ns the pattern must last less than 20 ns or more
// than 50 ns.
const cRule patternBeyond = All(&isPattern, Is(patnQual, ePatternQual::outOfRange));

// A digital bus is entered in hexadecimal digits, any other input as its state. With a time there are only inputs.
const cRule onBus1 = All(&isPattern, Is(patnChan, eChanId::b1)), onBus2 = All(&isPattern, Is(patnChan, eChanId::b2));
// Not(&onBus) alone would also be true for every other trigger type, so onInput asks for isPattern
// as well. The bus rows and the time rows both use positions 4 and 5, so a bus and a timed
// qualifier must not be chosen together.
const cRule onBus = Any(&onBus1, &onBus2), onInput = All(&isPattern, Not(&onBus));

// Many rows share a position, and their rules decide which one applies, so two rows at one
// position need rules that exclude each other. With pulseWidth and inRange the rows are type,
// source, polarity, qualifier, then longer than at 4 and shorter than at 5. Pulse and pattern use
// the same four width controls, so a time set for one type also shows up in the other.
const cMenu trigger({.id = eMenuId::trigger, .title = "Trigger Menu"},
                    {{0, choice, &trigMode, "Trigger Type"},

                     {1, choice, &edgeSrc, label::source, &isEdge},
                     {2, choice, &edgeSlope, label::slope, &isEdge},

                     {1, choice, &glitchSrc, label::source, &isPulse},
                     {2, choice, &glitchPolarity, label::polarity, &isPulse},
                     {3, choice, &glitchMode, label::qualifier, &isPulse},
                     {4, number, &glitchMinWidth, label::longerThan, &pulseAbove},
                     {4, number, &glitchMaxWidth, label::shorterThan, &pulseBelow},
                     {4, number, &glitchRangeMinWidth, label::longerThan, &pulseWithin},
                     {5, number, &glitchRangeMaxWidth, label::shorterThan, &pulseWithin},

                     {1, choice, &patnChan, "Channel", &isPattern},
                     {2, choice, &simplePatnBit, "Pattern", &onInput},
                     PlaceSoftkey(2, patnBus1HexDataSel, "Digit", &onBus1),
                     PlaceSoftkey(2, patnBus2HexDataSel, "Digit", &onBus2),
                     {3, choice, &patnQual, label::qualifier, &isPattern},
                     {4, number, &glitchMaxWidth, label::shorterThan, &patternBelow},
                     {4, number, &glitchMinWidth, label::longerThan, &patternAbove},
                     {4, number, &glitchRangeMinWidth, label::longerThan, &patternWithin},
                     {5, number, &glitchRangeMaxWidth, label::shorterThan, &patternWithin},
                     {4, number, &glitchRangeMinWidth, label::shorterThan, &patternBeyond},
                     {5, number, &glitchRangeMaxWidth, label::longerThan, &patternBeyond},
                     {4, choice, &busHexDataValue, "Value", &onBus},
                     AllDigitsSoftkey(5, &onBus),

                     {1, choice, &orChan, "Channel", &isAnyEdge},
                     {2, choice, &orSlope, label::slope, &isAnyEdge},
                     AllBitsSoftkey(3, "Edges", &isAnyEdge),

                     {1, choice, &edgeTransSrc, label::source, &isTransition},
                     {2, choice, &edgeTransSlope, label::slope, &isTransition},
                     {3, choice, &edgeTransQual, label::qualifier, &isTransition},
                     {4, number, &edgeTransQualTime, label::time, &isTransition},
                     {5, choice, OnlyPossible(&trigLevelSel), label::level, &isTransition},

                     {1, choice, &nthEdgeSrc, label::source, &isNthEdge},
                     {2, choice, &nthEdgeSlope, label::slope, &isNthEdge},
                     {3, number, &nthEdgeIdleTime, "Idle", &isNthEdge},
                     {4, number, &nthEdgeEdgeNum, "Edge", &isNthEdge},

                     {1, choice, &runtSrc, label::source, &isRunt},
                     {2, choice, &runtPolarity, label::polarity, &isRunt},
                     {3, choice, &runtQual, label::qualifier, &isRunt},
                     {4, number, &runtQualTime, label::time, &runtTimed},
                     {5, choice, OnlyPossible(&trigLevelSel), label::level, &isRunt},

                     {1, choice, &setupHoldClkSrc, label::clock, &isSetupHold},
                     {2, choice, &setupHoldClkSlope, label::slope, &isSetupHold},
                     {3, choice, &setupHoldDataSrc, label::data, &isSetupHold},
                     {4, number, &setupHoldSetupTime, "< Setup", &isSetupHold},
                     {5, number, &setupHoldHoldTime, "< Hold", &isSetupHold},

                     {1, choice, &seqFind, "Find", &isSequence},
                     {2, choice, &seqTrigger, label::when, &isSequence},
                     {3, choice, &seqReset, "Reset on", &isSequence},
                     {4, submenu, menus::sequenceTerms, "Stages", &isSequence},

                     {1, choice, &tvSrc, label::source, &isTv},
                     {2, choice, &tvPolarity, "Sync Polarity", &isTv},
                     {3, choice, &tvStd, "Standard", &isTv},
                     {4, choice, OnlyPossible(&tvMode), label::mode, &isTv},
                     {5, submenu, eMenuId::tvTrigger, label::settings, &isTv},

                     {1, choice, &usbDpSrc, "D+", &isUsb},
                     {2, choice, &usbDnSrc, "D-", &isUsb},
                     {3, choice, &usbBitRate, "Speed", &isUsb},
                     {4, choice, &usbTrig, label::when, &isUsb},

                     {1, choice, &delayArmSrc, "Arm A", &isEdgeThenEdge},
                     {2, choice, &delayArmSlope, "Slope A", &isEdgeThenEdge},
                     {3, number, &delayTime, "Delay", &isEdgeThenEdge},
                     {4, choice, &delayTrigSrc, "Trigger B", &isEdgeThenEdge},
                     {5, submenu, menus::edgeThenEdge, label::settings, &isEdgeThenEdge},

                     {1, submenu, menus::serialTrigger, "Trigger Setup", &isSerial}});

// The first edge, the delay behind it, then how many of the second one.
std::string EdgeThenEdgeWords() {
    // Any slope other than positive gets the second symbol.
    const auto edge = [](const cEnumCtrl<eSlope>& slope) { return SymbolText(slope == eSlope::positive ? "W" : "X"); };
    const std::string then = "  " + SymbolText("_") + "  ";
    // The last part puts the slope and the count in brackets behind the second source: with
    // delayEvents at 3 it ends in the slope symbol followed by " * 3)".
    return MenuText("Edge then Edge") + "  =   " + SummarySource(delayArmSrc) + edge(delayArmSlope) + then +
           delayTime.FormatValue(readoutText, 3) + then + SummarySource(delayTrigSrc) + "(" + edge(delayTrigSlope) +
           " * " + std::to_string(delayEvents.Get()) + ")";
}

// summaryReads lists the six controls that EdgeThenEdgeWords uses. A control added to the words
// belongs in this list too, so that the two keep matching.
const cMenu edgeThenEdge({.id = menus::edgeThenEdge,
                          .title = "Edge Then Edge Menu",
                          .rule = &isEdgeThenEdge,
                          .summary = EdgeThenEdgeWords,
                          .summaryReads = {&delayArmSrc, &delayArmSlope, &delayTime, &delayTrigSrc, &delayTrigSlope,
                                           &delayEvents}},
                         {{0, choice, &delayArmSlope, "Slope A"},
                          {1, number, &delayTime, "Delay"},
                          {2, choice, &delayTrigSlope, "Slope B"},
                          {3, number, &delayEvents, "Nth Edge B"}});

// Modes outside this list get no line row in tvSettings, as tvLine is offered under the two rules
// built on this one.
const cRule countsLines =
    IsOneOf(tvMode, {eTvMode::line, eTvMode::lineField1, eTvMode::lineField2, eTvMode::lineAlternate});
// The two rules are opposites, so whatever the standard, exactly one of them is true. That lets
// their rows share positions in tvSettings.
const cRule isGeneric = Is(tvStd, eTvStandard::generic), isBroadcast = Not(&isGeneric);
// Both rules lead to the same control, tvLine, under different labels. In mode lineField1 it is
// "Count #" for the generic standard and "Line #" for any other.
const cRule countsBroadcast = All(&countsLines, &isBroadcast), countsGeneric = All(&countsLines, &isGeneric);
// The sync time appears once its switch is on. isGeneric is needed as well, because the switch can
// still be on after another standard has been chosen, where its own row is gone.
const cRule hasLineSync = All(&isGeneric, Is(tvHorzSyncEnable, eState::on));

// A broadcast standard fills positions 0 to 2 at most. The generic one can fill all six, the last
// when the horizontal sync is on.
const cMenu tvSettings({.id = eMenuId::tvTrigger, .title = "TV Trigger Menu", .rule = &isTv},
                       {{0, action, &tvAutoSet, label::autoSetup},
                        {1, number, &tvLine, "Line #", &countsBroadcast},
                        {1, number, &tvLine, "Count #", &countsGeneric},
                        {2, number, &trigHoldoffTvField, "Field Holdoff", &isBroadcast},
                        {2, number, &tvGenTime, label::longerThan, &isGeneric},
                        {3, number, &tvGenEdge, "Edge #", &isGeneric},
                        {4, onOff, &tvHorzSyncEnable, "Horiz Sync", &isGeneric},
                        {5, number, &tvHorzSync, "Horiz Sync", &hasLineSync}});

// One rule for each stage that seqTerm can pick here. At most one is true at a time, so the stages
// can all use positions 1 and 2.
const cRule pattern1 = Is(seqTerm, eSequenceTerm::pattern1), pattern2 = Is(seqTerm, eSequenceTerm::pattern2),
            edge1 = Is(seqTerm, eSequenceTerm::edge1), edge2 = Is(seqTerm, eSequenceTerm::edge2),
            count = Is(seqTerm, eSequenceTerm::count), timeout = Is(seqTerm, eSequenceTerm::time);
// Both patterns pick their channel through patnChan, which the pattern trigger uses too, so a
// channel chosen here is also the one chosen there.
const cRule hasChannels = Any(&pattern1, &pattern2);

// With edge2 as the stage the rows are the stage, the source seqE2Src and the slope seqE2Slope.
// The count and the timeout need just one row behind the stage.
const cMenu sequenceTerms(
    {.id = menus::sequenceTerms, .title = "Sequence Stages Menu", .rule = &isSequence, .fallback = eMenuId::trigger},
    {{0, choice, &seqTerm, "Stage"},
     {1, choice, &patnChan, "Channel", &hasChannels},
     {2, choice, &seqP1Bit, "Pattern", &pattern1},
     {2, choice, &seqP2Bit, "Pattern", &pattern2},
     {1, choice, &seqE1Src, label::source, &edge1},
     {2, choice, &seqE1Slope, label::slope, &edge1},
     {1, choice, &seqE2Src, label::source, &edge2},
     {2, choice, &seqE2Slope, label::slope, &edge2},
     {1, number, &seqEventCount, "Count", &count},
     {1, number, &seqTimeout, "Timeout", &timeout}});

// With some types there is no comparator whose noise could be rejected.
void PressTrigModeGated(const Binding& binding) {
    // Reads the control through the binding, so this handler fits rows whose target is a control.
    // When there is no choice, nothing is changed and a message tells why.
    if (binding.control->HasChoice()) return CycleCtrlValue(binding);
    // In these three modes the message blames the trigger mode. In any other the setting is
    // reported as not available.
    const bool isOfType = trigMode == eTrigMode::off || trigMode == eTrigMode::tv || trigMode == eTrigMode::xy;
    hooks::showMessage({isOfType ? eMessage::notInTriggerMode : eMessage::notAvailable});
}

// The two reject rows replace the usual press with PressTrigModeGated, so a press that can have no
// effect is answered with a message.
const cMenu modeCoupling(
    {.id = eMenuId::modeCoupling, .title = "Trigger Mode and Coupling Menu"},
    {{0, choice, &trigSweepMode, label::mode},
     {1, choice, OnlyPossible(&trigCoup), "Coupling"},
     {.position = 2, .kind = onOff, .target = &trigNRej, .label = "Noise Rej", .choose = PressTrigModeGated},
     {.position = 3, .kind = onOff, .target = &trigHfRej, .label = "HF Reject", .choose = PressTrigModeGated},
     {4, number, &trigHoldoff, "Holdoff"},
     {5, submenu, eMenuId::externalInput, "External"}});

// --- In words

// The state of each input: "1 X1XX 4 D15 XXXX XXXX XXXX 01XX D0".
std::string PatternText(const cStringCtrl& pattern, bool withExternal = true) {
    // The string holds one character per channel, placed by channel number: analog channels from
    // 0, the others from their eChanId. It has to reach the last channel read below, as substr
    // throws when it starts behind the end and the index operator does not check.
    const std::string states = pattern;
    const tPlatformProfile& profile = PlatformProfile();
    const auto channels = static_cast<std::size_t>(profile.analogChannels);
    // With four analog channels in the states X1XX this gives "1 X1XX 4", the numbers naming the
    // first and the last channel.
    std::string text = "1 " + states.substr(0, channels) + " " + std::to_string(channels);
    // withExternal matters just in this branch. Where there are digital channels, the external
    // input is not written at all.
    if (!profile.HasDigitalChannels())
        return withExternal ? text + "EXT " + states.substr(static_cast<std::size_t>(eChanId::ext), 1) : text;
    text += " D" + std::to_string(profile.digitalChannels - 1) + " ";
    // Counts down so that the highest channel comes first, and needs a signed type to end below 0.
    for (int bit = profile.digitalChannels - 1; bit >= 0; --bit) {
        text += states[static_cast<std::size_t>(eChanId::d0) + static_cast<std::size_t>(bit)];
        // Sets a space behind bits 12, 8, 4 and 0 of sixteen, which makes groups of four counted
        // from D0. In the last group 01XX, D3 is 0 and D2 is 1. The space behind bit 0 parts the
        // states from the closing "D0".
        if (bit % 4 == 0) text += ' ';
    }
    return text + "D0";
}

// Starts with a comma and a space, like LongerThan and Between, so that it can be added straight
// behind other items. Who puts it first has to cut these two characters off.
std::string ShorterThan(const cF64Ctrl& time) {
    return ", Qualifier t < " + SummaryValueText(time);
}
std::string LongerThan(const cF64Ctrl& time) {
    return ", Qualifier t > " + SummaryValueText(time);
}
std::string Between(const cF64Ctrl& shortest, const cF64Ctrl& longest) {
    return ", Qualifier " + SummaryValueText(shortest) + " < t < " + SummaryValueText(longest);
}

// Picks the same width controls as the rows of the trigger menu, so both must change together.
// Without a qualifier it adds nothing, not even a comma.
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

// Each case has to begin with a comma and a space, because the summary of the pattern type cuts
// off the first two characters without looking at them.
std::string PatternTime() {
    switch (patnQual) {
        case ePatternQual::entered:
            return ", Qualifier Entered";
        case ePatternQual::lessThan:
            return ShorterThan(glitchMaxWidth);
        case ePatternQual::greaterThan:
            return LongerThan(glitchMinWidth);
        case ePatternQual::timeout:
            return ", Qualifier Timeout t > " + SummaryValueText(glitchMinWidth);
        case ePatternQual::inRange:
            return Between(glitchRangeMinWidth, glitchRangeMaxWidth);
        case ePatternQual::outOfRange:
            // Adds the second limit by hand, since LongerThan would repeat the comma and the word
            // Qualifier in the middle of the sentence.
            return ShorterThan(glitchRangeMinWidth) + " or  t > " + SummaryValueText(glitchRangeMaxWidth);
    }
    return "";
}

// Qualifiers other than these two give an empty text, so the summary ends with the items before
// it.
std::string TimeOf(const cEnumCtrl<eTimeQual>& qualifier, const cF64Ctrl& time) {
    if (qualifier == eTimeQual::lessThan) return ShorterThan(time);
    return qualifier == eTimeQual::greaterThan ? LongerThan(time) : std::string();
}

// Writes the three choices first, then a line for each pattern or edge that one of them uses. With
// find pattern1AndEdge1, trigger edge2 and reset on timeout, the lines are Pattern 1, Edge 1 and
// Edge 2, and Pattern 2 is left out.
std::string SequenceWords() {
    using enum eSeqReset;
    const eSeqFind find = seqFind;
    const eSeqTrig trigger = seqTrigger;
    const eSeqReset reset = seqReset;
    // True if the chosen reset is one of those given. The conditions below use it to ask whether
    // the reset needs a stage that find and trigger do not.
    const auto resetsBy = [&](std::initializer_list<eSeqReset> any) {
        return std::ranges::find(any, reset) != any.end();
    };
    // Both of these count occurrences of edge 2, so they need its source and slope as well as the
    // count.
    const bool isCounted = trigger == eSeqTrig::nthEdge2 || trigger == eSeqTrig::nthEdge2NoRefind;

    std::string text = SummaryItems({{"Find", seqFind}, {"Trig on", seqTrigger}, {"Reset on", seqReset}});
    // The names timeout, edge1 and edge2 mean values of eSeqReset in this function. The using enum
    // hides the menu rules of the same names, so moving such a test out of here would change what
    // it compares.
    if (reset == timeout) text += " " + SummaryValueText(seqTimeout);
    // Apart from edge1 alone, each way to find is taken to involve pattern 1, so a new value of
    // eSeqFind would show this line too.
    if (find != eSeqFind::edge1 || resetsBy({pattern1Entered, pattern1Exited, pattern1AndEdge1}))
        text += "\n" + MenuText("Pattern 1:") + " " + PatternText(seqPattern1);
    if (trigger == eSeqTrig::pattern2Entered || trigger == eSeqTrig::pattern2Exited ||
        trigger == eSeqTrig::pattern2AndEdge2 || resetsBy({pattern2Entered, pattern2Exited}))
        text += "\n" + MenuText("Pattern 2:") + " " + PatternText(seqPattern2);
    if (find == eSeqFind::edge1 || find == eSeqFind::pattern1AndEdge1 || resetsBy({edge1, pattern1AndEdge1}))
        text += "\n" + SummaryItems({{"Edge 1:", seqE1Src}, {"Slope", seqE1Slope}});
    if (trigger == eSeqTrig::edge2 || trigger == eSeqTrig::pattern2AndEdge2 || isCounted || resetsBy({edge2}))
        text += "\n" + SummaryItems({{"Edge 2:", seqE2Src}, {"Slope", seqE2Slope}});
    // The count goes onto the end of the Edge 2 line, which is sure to be there because isCounted
    // also asks for it above.
    return isCounted ? text + ", " + SummaryItems({{"nth Count", seqEventCount}}) : text;
}

// How the summary of the settings describes each type.
const cTriggerWords words({
    {eTrigMode::edge, {[] {
         return SummaryItems({{"Source", edgeSrc}, {"Slope", edgeSlope}}) + SummaryLevel(edgeSrc);
     }}},
    {eTrigMode::pulseWidth, {[] {
         // PulseWidth brings its own comma, so nothing is put between the parts, and with no
         // qualifier no stray comma is left.
         return SummaryItems({{"Source", glitchSrc}, {"Polarity", glitchPolarity}}) + PulseWidth() +
                SummaryLevel(glitchSrc);
     }}},
    {eTrigMode::pattern, {[] {
         // The time comes first here, so its leading comma and space are cut off. Digital channels
         // make the pattern long, so it then gets a line of its own: "Qualifier Entered", and
         // below it "Pattern 1 X1XX 4 D15 XXXX XXXX XXXX 01XX D0".
         return PatternTime().substr(2) + (PlatformProfile().HasDigitalChannels() ? "\n" : ", ") + "Pattern " +
                PatternText(patnPattern);
     }}},
    {eTrigMode::tv, {[] {
         // The last label follows the standard in the same way as the two tvLine rows of
         // tvSettings.
         return SummaryItems({{"Source", tvSrc},
                              {"Polarity", tvPolarity},
                              {"Standard", tvStd},
                              {"Mode", tvMode},
                              {tvStd == eTvStandard::generic ? "Count" : "Line", tvLine}});
     }}},
    {eTrigMode::nthEdge, {[] {
         return SummaryItems({{"Source", nthEdgeSrc},
                              {"Slope", nthEdgeSlope},
                              {"Idle", nthEdgeIdleTime},
                              {"Edge", nthEdgeEdgeNum}}) +
                SummaryLevel(nthEdgeSrc, "Lvl");
     }}},
    {eTrigMode::edgeTransition, {[] {
         return SummaryItems({{"Source", edgeTransSrc}, {"Slope", edgeTransSlope}}) +
                TimeOf(edgeTransQual, edgeTransQualTime);
     }}},
    {eTrigMode::runt, {[] {
         return SummaryItems({{"Source", runtSrc}, {"Polarity", runtPolarity}}) + TimeOf(runtQual, runtQualTime);
     }}},
    {eTrigMode::setupHold, {[] {
         return SummaryItems({{"Data", setupHoldDataSrc},
                              {"Clk", setupHoldClkSrc},
                              {"Slope", setupHoldClkSlope},
                              {"Setup >", setupHoldSetupTime},
                              {"Hold >", setupHoldHoldTime}});
     }}},
    {eTrigMode::sequence, {SequenceWords}},
    {eTrigMode::usb, {[] {
         // Each of the two sources is followed by its own level, so the items are built in
         // separate calls instead of one list. Speed and condition go onto a second line.
         return SummaryItems({{"D+ Src", usbDpSrc}}) + SummaryLevel(usbDpSrc, "D+ Lvl") + ", " +
                SummaryItems({{"D- Src", usbDnSrc}}) + SummaryLevel(usbDnSrc, "D- Lvl") + "\n" +
                SummaryItems({{"Speed", usbBitRate}, {"Trigger On", usbTrig}});
     }}},
    {eTrigMode::anyEdge, {[] { return PatternText(orData, false); }}},
    {eTrigMode::edgeThenEdge, {[] {
         // Spells out the same six controls that EdgeThenEdgeWords draws with symbols, three on
         // each line, so a change to one text usually concerns the other.
         return SummaryItems({{"Arm A", delayArmSrc}, {"Slope A", delayArmSlope}, {"Delay", delayTime}}) + "\n" +
                SummaryItems({{"Trigger B", delayTrigSrc}, {"Slope B", delayTrigSlope}, {"Nth Edge B", delayEvents}});
     }}},
});

}  // namespace
}  // namespace orvista
