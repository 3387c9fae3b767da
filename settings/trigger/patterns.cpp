/*
 * Holds the settings of the pattern, sequence and any-edge triggers, and converts between pattern
 * texts, states, source sets and signed numbers. A pattern setting is one text with a character
 * for each source; its check opens the places that can't be used and writes the result back. The
 * qualifier and the menu's source and slope then take their limits or their value from the checked
 * text. The table patternTypes at the end ties these controls to their trigger modes, for code
 * that handles all modes alike.
 */
#include "settings/trigger/patterns.h"

#include <algorithm>
#include <cstring>

#include "controls/engine.h"
#include "hardware/frontend/calibration_factors.h"
#include "runtime/platform_profile.h"
#include "settings/digital/digital_controls.h"
#include "settings/serial/protocols.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// The place of a character in states is the number of its ePattern value, so both must keep the
// same order. The edges are the states that happen at an instant instead of lasting.
constexpr std::string_view states = "01XRFE", edges = "RFE";

// A shorter text leaves the rest open. Sources that a trigger can't look at now are left open too.
template <class Usable>
std::string Completed(std::string pattern, const Usable& usable) {
    // Also cuts a text that is too long. "1R" becomes "1R" followed by 37 times X.
    pattern.resize(patnPattern.Length(), 'X');
    for (std::size_t i = 0; i < pattern.size(); ++i)
        if (!usable(eChanId::ch1 + int(i))) pattern[i] = 'X';
    return pattern;
}

// The requested and the present text are both replaced, since SetPatternChar may start from either
// of them.
void Take(cStringCtrl& control, const std::string& pattern) {
    control.Request(pattern);
    control.Put(pattern);
}

eCheck ChkPatnPattern(cCtrl&) {
    eCheck outcome = patnPattern.StandardCheck();
    const cSourceSet taken = BusLevelSources();
    // Places are opened before edges are counted, so an edge on a source that a bus has taken does
    // not displace one that can be used.
    std::string pattern = Completed(patnPattern, [&](eChanId source) { return !taken.IsMember(source); });
    const std::size_t first = pattern.find_first_of(edges);
    // Edges are removed from the back until only the first is left. "RXF" becomes "RXX" and is
    // refused; without an edge both searches give npos and the loop does not run.
    for (std::size_t i = pattern.find_last_of(edges); i != first; i = pattern.find_last_of(edges)) {
        pattern[i] = 'X';
        outcome = eCheck::refused;
    }
    Take(patnPattern, pattern);
    return outcome;
}

eCheck ChkOrData(cCtrl&) {
    const eCheck outcome = orData.StandardCheck();
    const cSourceSet usable = OnThisModel(kTriggerSources), taken = BusLevelSources();
    // A copy, because Take replaces the text that the last line still has to look at.
    const std::string asked = orData;
    Take(orData, Completed(asked, [&](eChanId source) { return (usable - taken).IsMember(source); }));
    // Only a source taken by a bus counts as a refusal. One that this model lacks is opened
    // without a word.
    return PatternToSourceSet(asked).Intersects(taken) ? eCheck::refused : outcome;
}

void AdjPatnQual(cCtrl&) {
    // The limits of the last run are lifted first, or a qualifier once forbidden would never come
    // back.
    patnQual.AllowAll();
    patnQual.OfferAll();
    const bool restricted = !PlatformProfile().advancedTriggers;
    // Calibration may use every qualifier, even on models without the advanced triggers.
    if (CalState().running) return;
    // An edge has no duration, so the qualifiers that measure one make no sense with it. They
    // remain on offer in that case, while a restricted model doesn't show them at all.
    if (restricted || FindPatternEdge(patnPattern) >= 0) patnQual.AllowOnly({ePatternQual::entered});
    if (restricted) patnQual.OfferAllowed();
}

// A bus has a value as a whole, which only the trigger menu can enter.
void AdjPatnChan(cCtrl&) {
    cSourceSet sources = OnThisModel(kTriggerSources | kDigitalBuses);
    if (menu != eMenuId::trigger || trigMode != eTrigMode::pattern || patnQual != ePatternQual::entered)
        sources = sources - kDigitalBuses;
    // Sources taken by a bus are still offered but not allowed, unlike digital buses outside the
    // trigger menu, which are in neither set.
    patnChan.OfferOnly(sources);
    patnChan.AllowOnly(sources - BusLevelSources());
}

void EffPatnChan(cCtrl&) {
    if (PlatformProfile().HasDigitalChannels())
        MarkCtrlList({&patnBus1HexDataSel, &patnBus2HexDataSel, &busHexDataValue});
}

// One function serves both buses and tells them apart by the address of the control.
void AdjPatnBusHexSel(cCtrl& control) {
    const auto& bits = &control == &patnBus1HexDataSel ? digitalBus1BitState : digitalBus2BitState;
    int count = 0;
    for (int bit = 0; bit < PlatformProfile().digitalChannels; ++bit) count += bits.Get(bit) == eState::on;
    // One hex digit covers four bits, counted from 0: 8 bits give 0 to 1, 9 bits give 0 to 2. The
    // inner max keeps a bus without bits at 0.
    static_cast<cI32Ctrl&>(control).SetRange(0, std::max(count - 1, 0) / 4);
}

void RclPatnBusHexSel(cCtrl& control) {
    // Ordinary setups leave the chosen digit alone; only the default setup moves it.
    if (CtrlSys().recallingDefault) control.SetToDefault();
}

void IniSeqSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    // What the model has doesn't change, so this is done once and needs no dependencies.
    source.AllowOnly(OnThisModel(kTriggerSources | kDigitalBuses));
    source.OfferAllowed();
}

// An event can't both find or trigger and reset.
void AdjSeqReset(cCtrl&) {
    // Indexed by seqFind, so the order must be that of eSeqFind. Finding edge 1, for example,
    // forbids edge 1 as the reset.
    constexpr eSeqReset ofFind[] = {eSeqReset::pattern1Entered, eSeqReset::pattern1Exited, eSeqReset::edge1,
                                    eSeqReset::pattern1AndEdge1};
    seqReset.AllowAll();
    seqReset.Forbid(ofFind[int(seqFind.Get())]);
    switch (seqTrigger) {
        case eSeqTrig::pattern2Entered:
            return seqReset.Forbid(eSeqReset::pattern2Entered);
        case eSeqTrig::pattern2Exited:
            return seqReset.Forbid(eSeqReset::pattern2Exited);
        case eSeqTrig::edge2:
        case eSeqTrig::nthEdge2:
        case eSeqTrig::nthEdge2NoRefind:
            return seqReset.Forbid(eSeqReset::edge2);
        case eSeqTrig::pattern2AndEdge2:
            // The combination of pattern 2 and edge 2 forbids nothing beyond what the find stage
            // already has.
            return;
    }
}

// It shows the state of the chosen source, until it is set itself.
void AdjOrSlope(cCtrl&) {
    // orSlope depends on orChan and orData, so choosing another source or changing the text brings
    // up that source's state here.
    if (!orSlope.WasSet() || orSlope.Is(quiet)) orSlope.Preset(PatternCharState(orData, orChan));
}

void EffOrSlope(cCtrl&) {
    // Writing only a difference ends the circle: the new text makes AdjOrSlope run again, which
    // then finds the same state.
    if (PatternCharState(orData, orChan) != orSlope) SetPatternChar(orData, orChan, orSlope);
}

// What the chosen stages look at.
cSourceSet SequenceSources() {
    // Each table below is indexed by its stage's setting and must follow the order of that
    // enumeration. With pattern 1 on channel 1 to find, edge 2 on channel 3 to trigger and no
    // reset, the result is channels 1 and 3. An edge or pattern that no stage uses is left out,
    // even if its controls are filled in.
    const cSourceSet pattern1 = PatternToSourceSet(seqPattern1), edge1{seqE1Src};
    const cSourceSet pattern2 = PatternToSourceSet(seqPattern2), edge2{seqE2Src};
    const cSourceSet ofFind[] = {pattern1, pattern1, edge1, pattern1 | edge1};
    const cSourceSet ofTrigger[] = {pattern2, pattern2, edge2, pattern2 | edge2, edge2, edge2};
    const cSourceSet ofReset[] = {{}, pattern1, pattern1, edge1, pattern1 | edge1, pattern2, pattern2, edge2, {}};
    return ofFind[int(seqFind.Get())] | ofTrigger[int(seqTrigger.Get())] | ofReset[int(seqReset.Get())];
}

}  // namespace

char BitStateChar(ePattern state) {
    // The state must be one of the six that have a character; nothing is checked here.
    return states[std::size_t(state)];
}

std::optional<ePattern> BitStateIndex(char state) {
    // R is at place 3 and gives ePattern(3). Small letters are not found.
    const std::size_t index = states.find(state);
    return index == states.npos ? std::nullopt : std::optional(ePattern(index));
}

// "X1F" gives 2. AdjPatnQual needs only to know whether the result is negative.
int FindPatternEdge(const std::string& pattern) {
    const std::size_t place = pattern.find_first_of(edges);
    return place == pattern.npos ? -1 : int(place);
}

cSourceSet PatternToSourceSet(const std::string& pattern) {
    cSourceSet sources;
    for (std::size_t i = 0; i < pattern.size(); ++i)
        if (pattern[i] != 'X') sources.Add(eChanId::ch1 + int(i));
    return sources;
}

ePattern PatternCharState(const cStringCtrl& pattern, eChanId source) {
    const std::string text = pattern;
    const auto place = std::size_t(Number(source));
    // A character that stands for no state counts as open too.
    return place < text.size() ? BitStateIndex(text[place]).value_or(ePattern::any) : ePattern::any;
}

bool SetPatternChar(cStringCtrl& pattern, eChanId source, ePattern state) {
    // The present text lacks changes that are requested but not yet resolved; starting from it
    // would lose the earlier ones.
    std::string text = pattern.WasSet() ? pattern.Requested() : pattern.Get();  // several may come in a row
    const auto place = std::size_t(Number(source));
    const char character = BitStateChar(state);
    // The setting's own characters decide: a sequence pattern takes no edge and orData takes no
    // level.
    if (place >= text.size() || !std::strchr(pattern.Characters(), character)) return false;
    const std::size_t edge = text.find_first_of(edges);
    // The old edge is opened before the new one is written, so "RXX" with falling at place 2
    // becomes "XXF", and replacing an edge at its own place works as well. Other patterns keep all
    // their edges.
    if (&pattern == &patnPattern && edges.find(character) != edges.npos && edge != text.npos) text[edge] = 'X';
    text[place] = character;
    return pattern.Set(text);
}

// The highest bit carries the sign. With 4 bits "0111" is 7 and "1111" is 15 - 16 = -1. A shorter
// text is read as if zeros followed, so "1" is -8. The sum has 64 bits so that a word of 32 fits
// before the sign is applied; bits must be from 1 to 32.
int BitStringToInt(const std::string& text, int bits) {
    std::int64_t value = 0;
    for (int bit = 0; bit < bits; ++bit) value = 2 * value + (std::size_t(bit) < text.size() && text[bit] == '1');
    const std::int64_t half = std::int64_t{1} << (bits - 1);
    return int(value < half ? value : value - 2 * half);
}

// Widening to 64 bits repeats the sign, so -1 gives "1111" for 4 bits; 5 gives "0101". Zero bits
// give an empty text.
std::string IntToBitString(int value, int bits) {
    std::string text;
    while (bits-- > 0) text += std::int64_t{value} >> bits & 1 ? '1' : '0';
    return text;
}

// "XXXXXX" with the value 5 in 4 bits becomes "0101XX". A text shorter than the word is replaced
// as a whole and grows to its length.
std::string WithWord(std::string text, int value, int bits) {
    return text.replace(0, std::size_t(bits), IntToBitString(value, bits));
}

// clang-format off
cStringCtrl patnPattern({
    .group = Group::trig, .index = 33, .name = "patnPattern", .label = "Pattern", .initial = AnyPattern(39),
    .characters = "X01RF", .length = 39,
    .dependsOn = {&busSignals, &trigMode},
    .check = ChkPatnPattern,
});
// Depends on the pattern because entering an edge there takes away the qualifiers with a duration.
cEnumCtrl<ePatternQual> patnQual({
    .group = Group::trig, .index = 34, .name = "patnQual", .label = "Pattern Qualifier",
    .initial = ePatternQual::entered,
    .dependsOn = {&patnPattern},
    .adjustLimits = AdjPatnQual,
});
cEnumCtrl<eChanId> patnChan({
    .group = Group::trig, .index = 35, .name = "patnChan", .label = "Pattern Chan", .initial = eChanId::ch1,
    .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true,
    .dependsOn = {&menu, &patnQual, &busSignals, &trigMode},
    .adjustLimits = AdjPatnChan, .onChange = EffPatnChan,
});
cI32Ctrl patnBus1HexDataSel({
    .group = Group::trig, .index = 36, .name = "patnBus1HexDataSel", .label = "Pattern Bus 1 Hex Data Select",
    .initial = 4,  // comes up at the highest digit
    .limits = {0, 3, 1}, .digits = 3, .attributes = notRecalled,
    .dependsOn = {&digitalBus1BitState},
    .recall = RclPatnBusHexSel, .adjustLimits = AdjPatnBusHexSel,
});
cI32Ctrl patnBus2HexDataSel({
    .group = Group::trig, .index = 37, .name = "patnBus2HexDataSel", .label = "Pattern Bus 2 Hex Data Select",
    .initial = 4,  // comes up at the highest digit
    .limits = {0, 3, 1}, .digits = 3, .attributes = notRecalled,
    .dependsOn = {&digitalBus2BitState},
    .recall = RclPatnBusHexSel, .adjustLimits = AdjPatnBusHexSel,
});
// Takes no edge characters: the edges of a sequence have their own source and slope controls.
cStringCtrl seqPattern1({
    .group = Group::trig, .index = 38, .name = "seqPattern1", .label = "Sequence Pattern 1",
    .initial = AnyPattern(39), .characters = "01X", .length = 39,
});
cEnumCtrl<eChanId> seqE1Src({
    .group = Group::trig, .index = 39, .name = "seqE1Src", .label = "Sequence Edge 1 Source",
    .initial = eChanId::none, .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true, .keepsEmpty = true,
    .initialise = IniSeqSrc,
});
cEnumCtrl<eSlope> seqE1Slope({
    .group = Group::trig, .index = 40, .name = "seqE1Slope", .label = "Sequence Edge 1 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cStringCtrl seqPattern2({
    .group = Group::trig, .index = 41, .name = "seqPattern2", .label = "Sequence Pattern 2",
    .initial = AnyPattern(39), .characters = "01X", .length = 39,
});
cEnumCtrl<eChanId> seqE2Src({
    .group = Group::trig, .index = 42, .name = "seqE2Src", .label = "Sequence Edge 2 Source",
    .initial = eChanId::none, .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true, .keepsEmpty = true,
    .initialise = IniSeqSrc,
});
cEnumCtrl<eSlope> seqE2Slope({
    .group = Group::trig, .index = 43, .name = "seqE2Slope", .label = "Sequence Edge 2 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eSeqFind> seqFind({
    .group = Group::trig, .index = 44, .name = "seqFind", .label = "Sequence Find",
    .initial = eSeqFind::pattern1Entered,
});
cEnumCtrl<eSeqTrig> seqTrigger({
    .group = Group::trig, .index = 45, .name = "seqTrigger", .label = "Sequence Trigger",
    .initial = eSeqTrig::pattern2Entered,
});
// Depends on both other stages, since each of them forbids resets.
cEnumCtrl<eSeqReset> seqReset({
    .group = Group::trig, .index = 46, .name = "seqReset", .label = "Sequence Reset", .initial = eSeqReset::none,
    .dependsOn = {&seqFind, &seqTrigger},
    .adjustLimits = AdjSeqReset,
});
cI32Ctrl seqEventCount({
    .group = Group::trig, .index = 47, .name = "seqEventCount", .label = "Sequence Event Count", .initial = 1,
    .limits = {1, 32766, 1}, .digits = 5,
});
cF64Ctrl seqTimeout({
    .group = Group::trig, .index = 48, .name = "seqTimeout", .label = "Sequence Timeout", .initial = 100e-9,
    .limits = {10e-9, 10, 10e-9}, .digits = 15, .format = seconds,
});
// Has no characters for levels, and its check lets any number of edges stand.
cStringCtrl orData({
    .group = Group::trig, .index = 71, .name = "orData", .label = "Or Data", .initial = AnyPattern(39),
    .characters = "XRFE", .length = 39,
    .dependsOn = {&busSignals, &trigMode},
    .check = ChkOrData,
});
cEnumCtrl<eChanId> orChan({
    .group = Group::trig, .index = 72, .name = "orChan", .label = "Or Chan", .initial = eChanId::ch1,
    .allowed = kTriggerSources, .mayBeEmpty = true, .attributes = notRecalled,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTrigSrc,
});
// Not recalled, because it is only a view of one place in orData, which holds the real setting.
cEnumCtrl<ePattern> orSlope({
    .group = Group::trig, .index = 73, .name = "orSlope", .label = "Or Slope", .initial = ePattern::rising,
    .allowed = {ePattern::any, ePattern::rising, ePattern::falling, ePattern::eitherEdge}, .attributes = notRecalled,
    .dependsOn = {&orChan, &orData},
    .adjustLimits = AdjOrSlope, .onChange = EffOrSlope,
});

// The lines pair a source with its slope and the patterns list the texts; inversion walks through
// both to flip them. With busesBeside at 1, a mode stays available next to one two-level serial
// bus on a small model and goes when there are two. The sequence lists its sources through a
// function, because they depend on the chosen stages.
const cTriggerTypes patternTypes({
    {eTrigMode::pattern,
     {.signs = {'!'}, .patterns = {&patnPattern}, .selected = &patnChan, .busesBeside = 1,
      .conditions = {{&tTrigSetup::patnPattern, patnPattern}, {&tTrigSetup::patnQual, patnQual}}}},
    {eTrigMode::sequence,
     {.signs = {'#'}, .lines = {{&seqE1Src, &seqE1Slope}, {&seqE2Src, &seqE2Slope}},
      .patterns = {&seqPattern1, &seqPattern2}, .selected = &patnChan, .sources = SequenceSources,
      .conditions = {{&tTrigSetup::seqPattern1, seqPattern1}, {&tTrigSetup::seqPattern2, seqPattern2},
                    {&tTrigSetup::seqE1Src, seqE1Src}, {&tTrigSetup::seqE1Slope, seqE1Slope},
                    {&tTrigSetup::seqE2Src, seqE2Src}, {&tTrigSetup::seqE2Slope, seqE2Slope},
                    {&tTrigSetup::seqFind, seqFind}, {&tTrigSetup::seqTrigger, seqTrigger},
                    {&tTrigSetup::seqReset, seqReset}, {&tTrigSetup::seqEventCount, seqEventCount},
                    {&tTrigSetup::seqTimeout, seqTimeout}}}},
    {eTrigMode::anyEdge,
     {.signs = {168}, .patterns = {&orData}, .selected = &orChan, .busesBeside = 1,
      .conditions = {{&tTrigSetup::orData, orData}}}},
});
// clang-format on

}  // namespace orvista::ctrl
