// Bits of patterns.

#include <algorithm>

#include "runtime/platform_profile.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/state/pattern_fields.h"

namespace orvista::ctrl {
namespace {

// One row of the table below: it ties a value control, which shows and sets a single bit, to the
// selector that says which bit and to the text that holds the whole pattern. The adjusters, the
// write back and EditedBits work through such a row and need no code for the single bus.
struct tBitEntry {
    // Its address is also the key by which FindEntry looks up the row, so a control should stand
    // in one row only; a second row would not be found.
    cCtrl& value;
    // A function and not a reference, because the selectors differ in type: some hold a source,
    // others a number. The call brings both to int and reads the selector afresh each time.
    int (*place)();
    // Also called at each use, since the text may change with a setting: serDataBit has
    // spiMisoData or spiData behind it, depending on spiTrigger.
    cStringCtrl& (*pattern)();
    const cI32Ctrl* selector = nullptr;  // of a pattern whose places are numbers, not sources
    // Concerns just the order in which EditedBits hands out the digits. Reading and writing a bit
    // use the place as it is, whatever stands here.
    bool lowestFirst = false;
};

// The selector is a template argument, so each one gets a plain function of its own. Its pointer
// fits into a constant table, without any captured state.
template <auto& selector>
int Place() {
    return static_cast<int>(selector.Get());
}
// The counterpart of Place for patterns whose text control is fixed.
template <auto& text>
cStringCtrl& Text() {
    return text;
}
// Builds a row for a place that is a number. The address of the selector goes into a cI32Ctrl
// pointer, so selectors of another type, such as those that hold a source, need a row written out
// by hand without that member.
template <auto& selector, auto& text>
constexpr tBitEntry Bits(cCtrl& value, bool lowestFirst = false) {
    return {value, Place<selector>, Text<text>, &selector, lowestFirst};
}

// The rows hold only addresses and flags, and constinit makes the compiler insist that they are
// ready before any dynamic initialization. So the table can be used regardless of the order in
// which the controls themselves are constructed. The first four rows have no selector pointer,
// which marks their places as sources. A control that uses AdjBitValue or EffBitValue must have a
// row here.
constinit const tBitEntry entries[] = {
    {simplePatnBit, Place<patnChan>, Text<patnPattern>},
    {orSlope, Place<orChan>, Text<orData>},
    {seqP1Bit, Place<patnChan>, Text<seqPattern1>},
    {seqP2Bit, Place<patnChan>, Text<seqPattern2>},
    {serDataBit, Place<serDataBitSel>,
     []() -> cStringCtrl& { return spiTrigger == eSpiTrigOrSearchType::miso ? spiMisoData : spiData; }, &serDataBitSel},
    Bits<canIdBitSel, canAddr>(canIdBitValue, true),
    Bits<canBitDataSel, canData>(canBitDataValue),
    Bits<i2sBitDataSel, i2sData>(i2sBitDataValue),
    Bits<i2sBitRangeMinSel, i2sRangeMin>(i2sBitRangeMinValue),
    Bits<i2sBitRangeMaxSel, i2sRangeMax>(i2sBitRangeMaxValue),
    Bits<linBitDataSel, linData>(linBitDataValue),
    Bits<m1553BitDataSel, m1553Data>(m1553BitDataValue),
    Bits<a429DataBitSel, a429Data>(a429DataBitValue, true),
    Bits<a429SsmBitSel, a429Ssm>(a429SsmBitValue, true),
    Bits<a429SdiBitSel, a429Sdi>(a429SdiBitValue, true),
    Bits<searchI2sBitDataSel, searchI2sData>(searchI2sBitDataValue),
    Bits<searchI2sBitRangeMinSel, searchI2sRangeMin>(searchI2sBitRangeMinValue),
    Bits<searchI2sBitRangeMaxSel, searchI2sRangeMax>(searchI2sBitRangeMaxValue),
    Bits<searchM1553BitDataSel, searchM1553Data>(searchM1553BitDataValue),
    Bits<searchA429DataBitSel, searchA429Data>(searchA429DataBitValue, true),
    Bits<searchA429SsmBitSel, searchA429Ssm>(searchA429SsmBitValue, true),
    Bits<searchA429SdiBitSel, searchA429Sdi>(searchA429SdiBitValue, true),
};

// Compares addresses, not contents, so two controls with equal values are still told apart. The
// result is null for a control without a row, which EditedBits relies on to turn down foreign
// controls.
const tBitEntry* FindEntry(const cCtrl& value) {
    const auto found = std::ranges::find_if(entries, [&](const tBitEntry& entry) { return &entry.value == &value; });
    // The search runs over a plain array, so its iterator is already a pointer to the row, and the
    // row lives as long as the program.
    return found == std::end(entries) ? nullptr : found;
}
// For the callbacks of the controls in the table. The row must exist, since the pointer is
// followed without a test; use FindEntry where the control may be a foreign one.
const tBitEntry& EntryOf(const cCtrl& value) {
    return *FindEntry(value);
}

// A digital bus has no bit of its own.
bool HasPlace(const tBitEntry& entry) {
    // A negative place means that nothing is selected. For numbered places that is the whole test.
    // Without a selector the number is a source, and then the digital buses are ruled out as well,
    // because a bus covers several bits.
    const int place = entry.place();
    return place >= 0 && (entry.selector || !kDigitalBuses.IsMember(eChanId{place}));
}

// A value shows what stands at its place, until it is set itself.
template <class E>
void ShowBit(cCtrl& control) {
    // E has to be the enum with which the control was defined: eStateBit for simplePatnBit,
    // ePatternBit for those that come through AdjBitValue. The cast is not checked at run time.
    auto& value = static_cast<cEnumCtrl<E>&>(control);
    const tBitEntry& entry = EntryOf(value);
    const int place = entry.place();
    // Comes before the return below, so the mark is made even if there is no place or the value
    // keeps what was set.
    control.GuiMark();  // the whole pattern stands beside it
    // A value that was set keeps its state, unless it is also quiet; then it follows the pattern
    // again.
    if (!HasPlace(entry) || (value.WasSet() && !value.Is(quiet))) return;
    // The state read from the text is cast straight to E, so the numbers of E must agree with
    // those that PatternCharState gives. EffBitValue relies on the same agreement in the other
    // direction.
    value.Preset(E(PatternCharState(entry.pattern(), eChanId{place})));
}
// Gives ShowBit the plain signature that the adjustLimits hooks take, for the values whose
// permitted states need no adjusting.
void AdjBitValue(cCtrl& value) {
    ShowBit<ePatternBit>(value);
}

// An I2S word that another one is compared with has no open bits.
void AdjI2sBitDataValue(cCtrl& value) {
    // Starts from the full set, because an earlier run may have forbidden the open bit and the
    // trigger may have changed since.
    i2sBitDataValue.AllowAll();
    // The comparison relies on the order of the enumerators: lessThan and whatever follows it in
    // eI2sTrigger lose the open bit. A new kind of trigger must be placed there with this in mind.
    if (i2sTrig >= eI2sTrigger::lessThan) i2sBitDataValue.Forbid(ePatternBit::any);
    i2sBitDataValue.OfferAllowed();
    // Comes last, so that the permitted states are settled before the bit of the pattern is shown.
    ShowBit<ePatternBit>(value);
}

// The way back from the value to the pattern: the state of the control is written at the selected
// place, and the other places stay as they are.
void EffBitValue(cCtrl& value) {
    const tBitEntry& entry = EntryOf(value);
    const int place = entry.place();
    // Read through the common base of the enum controls, so one function serves eStateBit and
    // ePatternBit alike.
    const auto state = ePattern(static_cast<cEnumBaseCtrl&>(value).Value());
    // Nothing is written if the text already has this state. The values depend on their pattern,
    // so without this test showing a bit could lead to a write that changes nothing. HasPlace is
    // asked first, as the text must not be read at a place that does not exist.
    if (!HasPlace(entry) || PatternCharState(entry.pattern(), eChanId{place}) == state) return;
    SetPatternChar(entry.pattern(), eChanId{place}, state);
}

// An edge belongs to a pattern that is entered, not to one that lasts.
void AdjSimplePatnBit(cCtrl& value) {
    // As with I2S, the set is widened first and then narrowed. Otherwise the edges would stay
    // forbidden after patnQual has gone back to entered.
    simplePatnBit.AllowAll();
    if (patnQual != ePatternQual::entered) {
        simplePatnBit.Forbid(eStateBit::rising);
        simplePatnBit.Forbid(eStateBit::falling);
    }
    simplePatnBit.OfferAllowed();
    // With eStateBit instead of ePatternBit, since this value can also be an edge.
    ShowBit<eStateBit>(value);
}

// The choice must match that in the row of serDataBit: with miso, both the limits of the place and
// the text come from the MISO side, otherwise both come from the other one. If only one of them
// switched, a place could be offered that the text does not have.
void AdjSerDataBitSel(cCtrl& place) {
    spiTrigger == eSpiTrigOrSearchType::miso ? AdjPlace<spiMisoDataLength>(place) : AdjPlace<spiMosiDataLength>(place);
}

// Only those parts of a sequence can be edited that its steps use.
void AdjSeqTerm(cCtrl&) {
    // Collected from three settings: what is found first, what triggers then, and what resets. For
    // example, edge1 to find, pattern2AndEdge2 to trigger and timeout to reset give edge1,
    // pattern2, edge2 and time, but neither pattern1 nor count.
    cSet<eSequenceTerm> terms;
    // Adds the terms if the condition holds and takes none away. A term may be named by several
    // steps, such as pattern1 by both find and reset; in a set it still counts once.
    const auto use = [&](bool used, std::initializer_list<eSequenceTerm> added) {
        for (const eSequenceTerm term : added)
            if (used) terms.Add(term);
    };
    using enum eSequenceTerm;
    // The three settings are copied out as plain enums, so each condition below judges the same
    // state.
    const eSeqFind find = seqFind;
    const eSeqTrig trigger = seqTrigger;
    const eSeqReset reset = seqReset;
    // Put as an exclusion: whatever is found first involves pattern 1, unless it is edge 1 alone.
    // A new kind of eSeqFind would therefore bring in pattern1 by itself.
    use(find != eSeqFind::edge1, {pattern1});
    use(find == eSeqFind::edge1 || find == eSeqFind::pattern1AndEdge1, {edge1});
    // The combined kinds, like pattern2AndEdge2, appear in two conditions, once for the pattern
    // and once for the edge.
    use(trigger == eSeqTrig::pattern2Entered || trigger == eSeqTrig::pattern2Exited ||
            trigger == eSeqTrig::pattern2AndEdge2,
        {pattern2});
    use(trigger == eSeqTrig::edge2 || trigger == eSeqTrig::pattern2AndEdge2, {edge2});
    // These two need a number besides the edge, and they are the only source of count.
    use(trigger == eSeqTrig::nthEdge2 || trigger == eSeqTrig::nthEdge2NoRefind, {edge2, count});
    // A reset can bring back a term that the first step does not use: if edge1 is found but
    // pattern1Exited resets, pattern1 can be edited too.
    use(reset == eSeqReset::pattern1Entered || reset == eSeqReset::pattern1Exited ||
            reset == eSeqReset::pattern1AndEdge1,
        {pattern1});
    use(reset == eSeqReset::edge1 || reset == eSeqReset::pattern1AndEdge1, {edge1});
    use(reset == eSeqReset::pattern2Entered || reset == eSeqReset::pattern2Exited, {pattern2});
    use(reset == eSeqReset::edge2, {edge2});
    use(reset == eSeqReset::timeout, {time});
    // Replaces the permitted terms as a whole, so terms from an earlier choice of steps drop out
    // without being forbidden one by one.
    seqTerm.AllowOnly(terms);
    seqTerm.OfferAllowed();
}

// --- All bits of what the menu edits, at once

void EffSetAllBits(cCtrl&) {
    // Goes through the whole table and lets the menu decide, so a new row takes part without a
    // change here.
    for (const tBitEntry& entry : entries) {
        // Patterns whose value is not in the menu keep their text.
        if (!IsInMenu(entry.value)) continue;
        cStringCtrl& pattern = entry.pattern();
        // Each pattern is filled with the state of its own value control, not with one state for
        // the whole menu.
        const auto state = ePattern(static_cast<const cEnumBaseCtrl&>(entry.value).Value());
        // The round brackets select the constructor with a count and a character: a pattern of
        // length 8 becomes eight times the same character. The selected place plays no part, and
        // the length stays as it was.
        pattern.Set(std::string(std::size_t(pattern.Length()), BitStateChar(state)));
    }
}

}  // namespace

// clang-format off
cEnumCtrl<eStateBit> simplePatnBit({
    .group = Group::ui, .index = 13, .name = "simplePatnBit", .label = "Simple Pattern Bit",
    .initial = eStateBit::any, .attributes = notRecalled,
    .dependsOn = {&patnChan, &patnPattern, &patnQual},
    .adjustLimits = AdjSimplePatnBit, .onChange = EffBitValue,
});
// Shares patnChan with simplePatnBit and seqP2Bit, so choosing another source moves the place of
// these three values together, each in its own pattern.
cEnumCtrl<ePatternBit> seqP1Bit({
    .group = Group::ui, .index = 14, .name = "seqP1Bit", .label = "Sequence Pattern 1 Bit",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&patnChan, &seqPattern1},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cEnumCtrl<ePatternBit> seqP2Bit({
    .group = Group::ui, .index = 15, .name = "seqP2Bit", .label = "Sequence Pattern 2 Bit",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&patnChan, &seqPattern2},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// The permitted terms depend on the three steps of the sequence, so each of them is listed as
// something to follow.
cEnumCtrl<eSequenceTerm> seqTerm({
    .group = Group::ui, .index = 18, .name = "seqTerm", .label = "Sequence Term", .initial = eSequenceTerm::pattern1,
    .attributes = notRecalled,
    .dependsOn = {&seqFind, &seqTrigger, &seqReset},
    .adjustLimits = AdjSeqTerm,
});
// The limits given here are just the start; the adjuster fits them to the length in use.
// spiTrigger is listed because it decides which of the two lengths counts.
cI32Ctrl serDataBitSel({
    .group = Group::ui, .index = 27, .name = "serDataBitSel", .label = "Serial Data Bit Select", .limits = {0, 7, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &spiMosiDataLength, &spiMisoDataLength, &spiTrigger},
    .adjustLimits = AdjSerDataBitSel,
});
// Depends on the place, on the texts and also on spiTrigger, since a change of the trigger swaps
// the text behind the same place.
cEnumCtrl<ePatternBit> serDataBit({
    .group = Group::ui, .index = 28, .name = "serDataBit", .label = "Serial Data Bit", .initial = ePatternBit::any,
    .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &spiTrigger, &spiData, &spiMisoData, &uartData, &serDataBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// Has no state to show: its onChange fills the patterns in the menu from their value controls.
cMntCtrl setAllBits({
    .group = Group::ui, .index = 30, .name = "setAllBits", .label = "Set All Bits",
    .onChange = EffSetAllBits,
});
cI32Ctrl canIdBitSel({
    .group = Group::ui, .index = 38, .name = "canIdBitSel", .label = "CAN ID Bit Select", .limits = {0, 10, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &canAddrLength},
    .adjustLimits = AdjPlace<canAddrLength>,
});
// The place counts from the lowest bit. With 11 bits, place 0 is shown at the right end and place
// 10 at the left.
cEnumCtrl<ePatternBit> canIdBitValue({
    .group = Group::ui, .index = 39, .name = "canIdBitValue", .label = "CAN ID Bit Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canAddr, &canAddrMode, &canAddrLength, &canIdBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// The length is in bytes but the places are bits, hence the factor 8. The starting limits, 0 to
// 31, cover four bytes.
cI32Ctrl canBitDataSel({
    .group = Group::ui, .index = 51, .name = "canBitDataSel", .label = "CAN Bit Data Select", .limits = {0, 31, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &canDataBytes},
    .adjustLimits = AdjPlace<canDataBytes, 8>,
});
cEnumCtrl<ePatternBit> canBitDataValue({
    .group = Group::ui, .index = 52, .name = "canBitDataValue", .label = "CAN Bit Data Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canData, &canDataBytes, &canBitDataSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cI32Ctrl i2sBitDataSel({
    .group = Group::ui, .index = 54, .name = "i2sBitDataSel", .label = "I2S Bit Data Select", .limits = {0, 7, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &i2sTrigWordSize},
    .adjustLimits = AdjPlace<i2sTrigWordSize>,
});
// Has no fixed set of permitted states, unlike the I2S range values. AdjI2sBitDataValue decides
// with i2sTrig whether a bit may be open, so i2sTrig must stay among the dependencies.
cEnumCtrl<ePatternBit> i2sBitDataValue({
    .group = Group::ui, .index = 55, .name = "i2sBitDataValue", .label = "I2S Bit Data Value",
    .initial = ePatternBit::low, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sTrig, &i2sTrigWordSize, &i2sData, &i2sBitsDefine, &i2sBitDataSel},
    .adjustLimits = AdjI2sBitDataValue, .onChange = EffBitValue,
});
cI32Ctrl i2sBitRangeMinSel({
    .group = Group::ui, .index = 59, .name = "i2sBitRangeMinSel", .label = "I2S Bit Range Min Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &i2sTrigWordSize},
    .adjustLimits = AdjPlace<i2sTrigWordSize>,
});
// A bound of a range is a definite number, so its bits can be low or high but not open. The set is
// fixed, and the common adjuster suffices.
cEnumCtrl<ePatternBit> i2sBitRangeMinValue({
    .group = Group::ui, .index = 60, .name = "i2sBitRangeMinValue", .label = "I2S Bit Range Min Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sRangeMin, &i2sTrigWordSize, &i2sBitRangeMinSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// The upper bound has a place of its own, so moving it leaves the selected bit of the lower bound
// alone.
cI32Ctrl i2sBitRangeMaxSel({
    .group = Group::ui, .index = 61, .name = "i2sBitRangeMaxSel", .label = "I2S Bit Range Max Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &i2sTrigWordSize},
    .adjustLimits = AdjPlace<i2sTrigWordSize>,
});
cEnumCtrl<ePatternBit> i2sBitRangeMaxValue({
    .group = Group::ui, .index = 62, .name = "i2sBitRangeMaxValue", .label = "I2S Bit Range Max Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sRangeMax, &i2sTrigWordSize, &i2sBitRangeMaxSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cI32Ctrl linBitDataSel({
    .group = Group::ui, .index = 64, .name = "linBitDataSel", .label = "LIN Bit Data Select", .limits = {0, 31, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &linDataBytes},
    .adjustLimits = AdjPlace<linDataBytes, 8>,
});
cEnumCtrl<ePatternBit> linBitDataValue({
    .group = Group::ui, .index = 65, .name = "linBitDataValue", .label = "LIN Bit Data Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &linData, &linDataBytes, &linBitDataSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cI32Ctrl searchI2sBitDataSel({
    .group = Group::ui, .index = 79, .name = "searchI2sBitDataSel", .label = "Search I2S Bit Data Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchI2sTrigWordSize},
    .adjustLimits = AdjPlace<searchI2sTrigWordSize>,
});
// Open bits are ruled out here once and for all, whereas i2sBitDataValue allows or forbids them
// depending on the trigger.
cEnumCtrl<ePatternBit> searchI2sBitDataValue({
    .group = Group::ui, .index = 80, .name = "searchI2sBitDataValue", .label = "Search I2S Bit Data Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchI2sMode, &searchI2sTrigWordSize, &searchI2sData, &searchI2sBitsDefine, &searchI2sBitDataSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cI32Ctrl searchI2sBitRangeMinSel({
    .group = Group::ui, .index = 81, .name = "searchI2sBitRangeMinSel", .label = "Search I2S Bit Range Min Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchI2sTrigWordSize},
    .adjustLimits = AdjPlace<searchI2sTrigWordSize>,
});
cEnumCtrl<ePatternBit> searchI2sBitRangeMinValue({
    .group = Group::ui, .index = 82, .name = "searchI2sBitRangeMinValue", .label = "Search I2S Bit Range Min Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchI2sRangeMin, &searchI2sTrigWordSize, &searchI2sBitRangeMinSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cI32Ctrl searchI2sBitRangeMaxSel({
    .group = Group::ui, .index = 83, .name = "searchI2sBitRangeMaxSel", .label = "Search I2S Bit Range Max Select",
    .limits = {0, 7, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchI2sTrigWordSize},
    .adjustLimits = AdjPlace<searchI2sTrigWordSize>,
});
cEnumCtrl<ePatternBit> searchI2sBitRangeMaxValue({
    .group = Group::ui, .index = 84, .name = "searchI2sBitRangeMaxValue", .label = "Search I2S Bit Range Max Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchI2sRangeMax, &searchI2sTrigWordSize, &searchI2sBitRangeMaxSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// No length is involved: the places stay 0 to 10, eleven bits, and no adjuster is needed.
cI32Ctrl searchM1553BitDataSel({
    .group = Group::ui, .index = 85, .name = "searchM1553BitDataSel", .label = "Search M1553 Bit Data Select",
    .limits = {0, 10, 1}, .attributes = notRecalled | noLimitMessage,
});
cEnumCtrl<ePatternBit> searchM1553BitDataValue({
    .group = Group::ui, .index = 86, .name = "searchM1553BitDataValue", .label = "Search M1553 Bit Data Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchM1553BitDataSel, &searchM1553Data},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cI32Ctrl m1553BitDataSel({
    .group = Group::ui, .index = 89, .name = "m1553BitDataSel", .label = "M1553 Bit Data Select",
    .limits = {0, 10, 1}, .attributes = notRecalled | noLimitMessage,
});
// Unlike its counterpart for the search, this value may be open, and it starts that way.
cEnumCtrl<ePatternBit> m1553BitDataValue({
    .group = Group::ui, .index = 90, .name = "m1553BitDataValue", .label = "M1553 Bit Data Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &m1553BitDataSel, &m1553Data},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// Its selector is not a control of the ui group defined here, but the row in the table ties the
// two together in the same way as for the other buses.
cEnumCtrl<ePatternBit> a429DataBitValue({
    .group = Group::serial, .index = 125, .name = "a429DataBitValue", .label = "A429 Data Bit Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Data, &a429DataBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cEnumCtrl<ePatternBit> a429SsmBitValue({
    .group = Group::serial, .index = 127, .name = "a429SsmBitValue", .label = "A429 SSM Bit Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Ssm, &a429SsmBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cEnumCtrl<ePatternBit> a429SdiBitValue({
    .group = Group::serial, .index = 129, .name = "a429SdiBitValue", .label = "A429 SDI Bit Value",
    .initial = ePatternBit::any, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &a429Sdi, &a429SdiBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cEnumCtrl<ePatternBit> searchA429DataBitValue({
    .group = Group::search, .index = 78, .name = "searchA429DataBitValue", .label = "Search A429 Data Bit Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchMode, &searchA429Data, &a429Format, &searchA429DataBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// The index 80 occurs in Group::ui as well, for searchI2sBitDataValue; the two differ by their
// group.
cEnumCtrl<ePatternBit> searchA429SsmBitValue({
    .group = Group::search, .index = 80, .name = "searchA429SsmBitValue", .label = "Search A429 SSM Bit Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchMode, &searchA429Ssm, &a429Format, &searchA429SsmBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
cEnumCtrl<ePatternBit> searchA429SdiBitValue({
    .group = Group::search, .index = 82, .name = "searchA429SdiBitValue", .label = "Search A429 SDI Bit Value",
    .initial = ePatternBit::low, .allowed = {ePatternBit::low, ePatternBit::high}, .attributes = notRecalled,
    .dependsOn = {&searchMode, &searchA429Sdi, &a429Format, &searchA429SdiBitSel},
    .adjustLimits = AdjBitValue, .onChange = EffBitValue,
});
// clang-format on

}  // namespace orvista::ctrl

namespace orvista {
namespace {

using namespace ctrl;

// The inputs of the trigger, as the pattern of a program has them.
tEditedPattern PatternOfSources(const std::string& pattern, int chosen) {
    // Builds the digits in the order of display, which differs from that in the text: first the
    // analog channels upwards, then the digital ones downwards. With 4 analog and 16 digital
    // channels, ch1 comes to position 0, d15 to 4 and d0 to 19.
    tEditedPattern edited;
    const auto add = [&](eChanId source) {
        // The position is taken before the digit is appended, so it is the index of that very
        // digit. If the chosen source is not among those added, a bus for instance, chosen keeps
        // its default.
        if (Number(source) == chosen) edited.chosen = int(edited.digits.size());
        // A source beyond the end of the text is shown as X, so a short pattern still gives a
        // digit for every source of the platform.
        edited.digits += std::size_t(Number(source)) < pattern.size() ? pattern[std::size_t(Number(source))] : 'X';
    };
    for (int channel = 0; channel < PlatformProfile().analogChannels; ++channel) add(eChanId::ch1 + channel);
    // The test comes before the decrement, so with 16 channels the body sees 15 down to 0, and
    // with none it does not run.
    for (int bit = PlatformProfile().digitalChannels; bit-- > 0;) add(eChanId::d0 + bit);
    return edited;
}

}  // namespace

// Gives the pattern behind a value control as digits for display, together with the index of the
// selected one. The result is empty if the control has no row in the table.
std::optional<tEditedPattern> EditedBits(const cCtrl& value) {
    const tBitEntry* entry = FindEntry(value);
    if (!entry) return {};
    const std::string pattern = entry->pattern();
    const int place = entry->place();
    // Places that are sources need the layout of the platform; the code below is for numbered
    // places only.
    if (!entry->selector) return PatternOfSources(pattern, place);
    // The range comes from the limits of the selector, not from the length of the text, so the
    // digits shown are exactly the places that can be selected.
    const int first = int(entry->selector->GetLimits().min), last = int(entry->selector->GetLimits().max);
    // An index into the digits, not the place itself; the two are equal only if the limits begin
    // at 0.
    tEditedPattern edited{.chosen = place - first};
    for (int each = first; each <= last; ++each)
        edited.digits += std::size_t(each) < pattern.size() ? pattern[std::size_t(each)] : 'X';
    if (!entry->lowestFirst) return edited;
    // Turned round so that the highest bit stands at the left. With limits 0 to 10 and place 3,
    // the digit moves from index 3 to 10 - 3 = 7, which is why chosen is computed anew.
    std::ranges::reverse(edited.digits);
    edited.chosen = last - place;
    edited.lowestFirst = true;
    return edited;
}

// Lists what a display of edited bits has to follow. The selector and the text of the OR pattern
// are added by hand; the value controls come from the table, so a new row is included by itself.
std::vector<Parent> BitValues() {
    std::vector<Parent> values{&orChan, &orData};
    for (const tBitEntry& entry : entries) values.emplace_back(&entry.value);
    return values;
}

}  // namespace orvista
