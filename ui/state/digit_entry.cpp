/*
 * Defines the controls with which bus words are entered as hex digits or signed numbers, and those
 * that pick the part to define or the picture of a bus. Selectors get their limits from the length
 * of the word or data in use, and the hex values beside them share one set of hooks for showing,
 * checking and writing a digit. A decimal I2S data value goes both ways: it takes its number from
 * the bit text until it is set itself, and then writes the text. The picture numbers are put
 * together from the bus settings, so they follow them and have no write back of their own.
 */
#include "settings/ui/ui_controls.h"

#include "controls/engine.h"
#include "settings/digital/digital_controls.h"
#include "settings/search/search_controls.h"
#include "settings/search/searched_bus.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"
#include "ui/state/pattern_fields.h"

namespace orvista::ctrl {

namespace {

// What can be entered; the others only show.
constexpr auto hexDigits = cSet<eHexVal>::Range(eHexVal::zero, eHexVal::any);

// --- I2S words as signed numbers

template <cI32Ctrl& number>
void AdjI2sRangeDecimal(cCtrl&) {
    // The trigger goes in beside the word size, so a change of either can move the limits; both
    // are therefore listed in the definitions that use this adjuster.
    number.SetLimits(LimitsOfWord(i2sTrigWordSize, i2sTrig));
}
template <cI32Ctrl& number>
void AdjSearchI2sRangeDecimal(cCtrl&) {
    // For the search the word size alone decides; no trigger is passed.
    number.SetLimits(LimitsOfWord(searchI2sTrigWordSize));
}

// It shows what the text holds, until it is set itself.
void AdjI2sDataDecimal(cCtrl&) {
    // The limits are brought up to date first, so that they belong to the same word size as the
    // number requested next.
    i2sDataDecimal.SetLimits(LimitsOfWord(i2sTrigWordSize, i2sTrig));
    // Once the number has been set, a later change of the text no longer replaces it here.
    if (!i2sDataDecimal.WasSet()) i2sDataDecimal.Request(BitStringToInt(i2sData, i2sTrigWordSize));
}
// Two conditions keep the text from being overwritten: a number that was merely taken from the
// text is not written back, and nothing is written during a recall. The number itself is not
// recalled, so at that time it could be older than the text.
void EffI2sDataDecimal(cCtrl&) {
    if (i2sDataDecimal.WasSet() && !CtrlSys().recalling)
        i2sData.Set(WithWord(i2sData, i2sDataDecimal, i2sTrigWordSize));
}
// The same exchange as for the trigger, with the word size and the text of the search. The two
// pairs share no state, so entering a search word leaves the trigger word alone.
void AdjSearchI2sDataDecimal(cCtrl&) {
    searchI2sDataDecimal.SetLimits(LimitsOfWord(searchI2sTrigWordSize));
    if (!searchI2sDataDecimal.WasSet())
        searchI2sDataDecimal.Request(BitStringToInt(searchI2sData, searchI2sTrigWordSize));
}
void EffSearchI2sDataDecimal(cCtrl&) {
    // Here too, both the set number and the end of a recall are needed before the text is touched.
    if (searchI2sDataDecimal.WasSet() && !CtrlSys().recalling)
        searchI2sData.Set(WithWord(searchI2sData, searchI2sDataDecimal, searchI2sTrigWordSize));
}

// --- What is entered, and how

void AdjSelToDef(cCtrl&) {
    using enum eSelToDef;
    // Address and data are judged separately, since a trigger may compare both. Then four parts
    // remain, a hex and a binary one for each; if it compares neither, the set stays empty, which
    // selToDef permits by mayBeEmpty.
    cSet<eSelToDef> parts;
    if (Compares(canTrig.Get(), eCompared::address)) parts |= {idHex, idBinary};
    if (Compares(canTrig.Get(), eCompared::data)) parts |= {dataHex, dataBinary};
    selToDef.AllowOnly(parts);
}
void AdjLinSelToDef(cCtrl&) {
    // With LIN there is just the data to define, so it is everything or nothing.
    Compares(linTrig.Get(), eCompared::data) ? linSelToDef.AllowAll() : linSelToDef.AllowOnly({});
}

// Each word begins with a digit of its own.
void AdjSearchSpiDigitSel(cCtrl&) {
    // The digits are numbered through across the words. Three words of two digits give the places
    // 0 to 5, and place 2 is the first digit of the second word.
    searchSpiDigitSel.SetRange(0, searchSpiWordCnt * DigitsOfSpiWord() - 1);
}

void AdjCanHexSel(cCtrl&) {
    // The last hex digit of an address, rounded up to whole digits: 11 bits give 10 / 4 = 2, so
    // three digits, and 29 bits give 28 / 4 = 7, so eight. Without the - 1, a length of 12 would
    // offer a fourth digit that has no bits.
    canHexSel.SetRange(0, (canAddrLength - 1) / 4);
}

// --- The picture of a bus follows from its settings

void AdjSpiCfgSel(cCtrl&) {
    // The number of frame kinds for each polarity. It has to match eSpiFrame in use and the count
    // of 8 in spiCfgSel, which is twice this.
    constexpr int frames = 4;
    // The frame gives the position within a group of four, and a positive clock selects the second
    // group: frame 2 becomes 2 with one polarity and 6 with the other.
    spiCfgSel.Preset(eSpiCfgId{int(spiFrame.Get()) + (spiClkPolarity == eSlope::positive ? frames : 0)});
}
void AdjI2sCfgId(cCtrl&) {
    // The number is mixed from three settings: the alignment counts in ones, the word select in
    // threes and the clock in sixes. Alignment 1 with right and a clock that is not positive gives
    // 1 + 3 + 6 = 10.
    const int alignments = 3, ofWordSelect = i2sWsPolarity == eI2sWsPolarity::right ? alignments : 0;
    // The sense is the reverse of SPI above: here a positive clock adds nothing.
    const int ofClock = i2sSclkPolarity == eSlope::positive ? 0 : 2 * alignments;
    i2sCfgId.Preset(eI2sCfgId{int(i2sDataAlign.Get()) + ofWordSelect + ofClock});
}

}  // namespace

// clang-format off
cEnumCtrl<eSpiCfgId> spiCfgSel({
    .group = Group::ui, .index = 29, .name = "spiCfgSel", .label = "SPI Config Select", .count = 8,
    .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &spiClkPolarity, &spiFrame},
    .adjustLimits = AdjSpiCfgSel,
});
// Starts with -1, so no part is chosen at first. This goes together with mayBeEmpty, as the
// adjuster may leave no part to choose.
cEnumCtrl<eSelToDef> selToDef({
    .group = Group::ui, .index = 31, .name = "selToDef", .label = "Select to Define", .initial = eSelToDef{-1},
    .mayBeEmpty = true, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canTrig},
    .adjustLimits = AdjSelToDef,
});
// The starting limits, 0 to 2, are those that the adjuster computes for an address of 11 bits.
cI32Ctrl canHexSel({
    .group = Group::ui, .index = 33, .name = "canHexSel", .label = "CAN Hex Select", .limits = {0, 2, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &canAddrLength},
    .adjustLimits = AdjCanHexSel,
});
// Limited to hexDigits, so the values of eHexVal beyond any can be shown but not entered. The hex
// values below use the same set and the same three hooks.
cEnumCtrl<eHexVal> canHexValue({
    .group = Group::ui, .index = 34, .name = "canHexValue", .label = "CAN Hex Value", .initial = eHexVal::any,
    .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canAddr, &canAddrMode, &canAddrLength, &canHexSel},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
// The length counts bytes and a byte has two hex digits, hence the factor 2; canBitDataSel follows
// the same length with 8.
cI32Ctrl canHexDataSel({
    .group = Group::ui, .index = 35, .name = "canHexDataSel", .label = "CAN Hex Data Select", .limits = {0, 7, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &canDataBytes},
    .adjustLimits = AdjPlace<canDataBytes, 2>,
});
cEnumCtrl<eHexVal> canHexDataValue({
    .group = Group::ui, .index = 36, .name = "canHexDataValue", .label = "CAN Hex Data Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &canData, &canDataBytes, &canHexDataSel},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
cMntCtrl setAllHexVals({
    .group = Group::ui, .index = 37, .name = "setAllHexVals", .label = "Set Hex Values",
    .onChange = EffSetAllHexVals,
});
// Draws on both digital buses and on the simple pattern, so a change of a single bit there is also
// followed by the hex digit.
cEnumCtrl<eHexVal> busHexDataValue({
    .group = Group::ui, .index = 48, .name = "busHexDataValue", .label = "Bus Hex Data Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&patnBus1HexDataSel, &patnBus2HexDataSel, &simplePatnBit, &patnPattern, &digitalBus1BitState,
                  &digitalBus2BitState},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
// Kept once for each serial bus slot, and so are its limits, because the word size may differ from
// slot to slot. The starting limits are those of a signed word of 8 bits.
cI32Ctrl i2sDataDecimal({
    .group = Group::ui, .index = 53, .name = "i2sDataDecimal", .label = "I2S Data Decimal", .limits = {-128, 127, 1},
    .digits = 10,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = notRecalled | muxedLimits,
    .dependsOn = {&i2sTrigWordSize, &i2sData, &i2sTrig},
    .adjustLimits = AdjI2sDataDecimal, .onChange = EffI2sDataDecimal,
});
// The count of 12 comes from three alignments, two word select polarities and two clock
// polarities, as AdjI2sCfgId combines them.
cEnumCtrl<eI2sCfgId> i2sCfgId({
    .group = Group::ui, .index = 56, .name = "i2sCfgId", .label = "I2S Config ID", .count = 12,
    .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &i2sWsPolarity, &i2sDataAlign, &i2sSclkPolarity},
    .adjustLimits = AdjI2sCfgId,
});
// Tied to its partner by below, as the maximum is to it by above; the two links belong together.
// The hooks here set limits only and do not exchange the number with a bit text.
cI32Ctrl i2sRangeMinDecimal({
    .group = Group::ui, .index = 57, .name = "i2sRangeMinDecimal", .label = "I2S Range Min Decimal", .initial = -10,
    .limits = {-128, 127, 1}, .digits = 10, .below = &i2sRangeMaxDecimal,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = notRecalled | muxedLimits,
    .dependsOn = {&i2sTrigWordSize, &i2sTrig},
    .adjustLimits = AdjI2sRangeDecimal<i2sRangeMinDecimal>,
});
// The starting values, -10 and 10, satisfy the order of the pair from the outset.
cI32Ctrl i2sRangeMaxDecimal({
    .group = Group::ui, .index = 58, .name = "i2sRangeMaxDecimal", .label = "I2S Range Max Decimal", .initial = 10,
    .limits = {-128, 127, 1}, .digits = 10, .above = &i2sRangeMinDecimal,
    .muxedBy = &serialBusMuxIndex, .muxCount = serialBusSlots, .attributes = notRecalled | muxedLimits,
    .dependsOn = {&i2sTrigWordSize, &i2sTrig},
    .adjustLimits = AdjI2sRangeDecimal<i2sRangeMaxDecimal>,
});
// May be empty for the same reason as selToDef: a LIN trigger that does not compare data leaves
// nothing to define.
cEnumCtrl<eLinSelToDef> linSelToDef({
    .group = Group::ui, .index = 63, .name = "linSelToDef", .label = "LIN Select to Define",
    .initial = eLinSelToDef{-1}, .mayBeEmpty = true, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &linTrig},
    .adjustLimits = AdjLinSelToDef,
});
cI32Ctrl linHexDataSel({
    .group = Group::ui, .index = 66, .name = "linHexDataSel", .label = "LIN Hex Data Select", .limits = {0, 7, 1},
    .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&serialBusMuxIndex, &linDataBytes},
    .adjustLimits = AdjPlace<linDataBytes, 2>,
});
cEnumCtrl<eHexVal> linHexDataValue({
    .group = Group::ui, .index = 67, .name = "linHexDataValue", .label = "LIN Hex Data Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&serialBusMuxIndex, &linData, &linDataBytes, &linHexDataSel},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
cI32Ctrl searchCanAddrSel({
    .group = Group::ui, .index = 70, .name = "searchCanAddrSel", .label = "Search CAN Addr Select",
    .limits = {0, 2, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchCanAddrLength},
    .adjustLimits = AdjPlace<searchCanAddrLength>,
});
cEnumCtrl<eHexVal> searchCanAddrValue({
    .group = Group::ui, .index = 71, .name = "searchCanAddrValue", .label = "Search CAN Addr Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&searchCanAddr, &searchCanAddrSel, &searchCanAddrLength, &searchCanAddrMode},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
// The starting limits, 0 to 15, cover eight bytes of two digits each.
cI32Ctrl searchCanDataSel({
    .group = Group::ui, .index = 72, .name = "searchCanDataSel", .label = "Search CAN Data Select",
    .limits = {0, 15, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchCanDataLength},
    .adjustLimits = AdjPlace<searchCanDataLength, 2>,
});
cEnumCtrl<eHexVal> searchCanDataValue({
    .group = Group::ui, .index = 73, .name = "searchCanDataValue", .label = "Search CAN Data Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&searchCanDataLength, &searchCanDataSel, &searchCanData},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
cI32Ctrl searchLinDataSel({
    .group = Group::ui, .index = 74, .name = "searchLinDataSel", .label = "Search LIN Data Select",
    .limits = {0, 15, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchLinDataLength},
    .adjustLimits = AdjPlace<searchLinDataLength, 2>,
});
cEnumCtrl<eHexVal> searchLinDataValue({
    .group = Group::ui, .index = 75, .name = "searchLinDataValue", .label = "Search LIN Data Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&searchLinDataLength, &searchLinDataSel, &searchLinData},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
// Exists once and not per serial bus slot, unlike i2sDataDecimal, and so it needs neither a mux
// nor separate limits.
cI32Ctrl searchI2sDataDecimal({
    .group = Group::ui, .index = 76, .name = "searchI2sDataDecimal", .label = "Search I2S Data Decimal",
    .limits = {-128, 127, 1}, .digits = 10, .attributes = notRecalled,
    .dependsOn = {&searchI2sTrigWordSize, &searchI2sData},
    .adjustLimits = AdjSearchI2sDataDecimal, .onChange = EffSearchI2sDataDecimal,
});
// The pair of search bounds is linked just like that of the trigger, but its limits depend on the
// word size of the search alone.
cI32Ctrl searchI2sRangeMinDecimal({
    .group = Group::ui, .index = 77, .name = "searchI2sRangeMinDecimal", .label = "Search I2S Range Min Decimal",
    .initial = -10, .limits = {-128, 127, 1}, .digits = 10, .below = &searchI2sRangeMaxDecimal,
    .attributes = notRecalled,
    .dependsOn = {&searchI2sTrigWordSize},
    .adjustLimits = AdjSearchI2sRangeDecimal<searchI2sRangeMinDecimal>,
});
cI32Ctrl searchI2sRangeMaxDecimal({
    .group = Group::ui, .index = 78, .name = "searchI2sRangeMaxDecimal", .label = "Search I2S Range Max Decimal",
    .initial = 10, .limits = {-128, 127, 1}, .digits = 10, .above = &searchI2sRangeMinDecimal,
    .attributes = notRecalled,
    .dependsOn = {&searchI2sTrigWordSize},
    .adjustLimits = AdjSearchI2sRangeDecimal<searchI2sRangeMaxDecimal>,
});
cI32Ctrl searchFrayDataSel({
    .group = Group::ui, .index = 87, .name = "searchFrayDataSel", .label = "Search Fray Data Select",
    .limits = {0, 24, 1}, .attributes = notRecalled,
    .dependsOn = {&searchFrayDataLength},
    .adjustLimits = AdjPlace<searchFrayDataLength, 2>,
});
cEnumCtrl<eHexVal> searchFrayDataValue({
    .group = Group::ui, .index = 88, .name = "searchFrayDataValue", .label = "Search Fray Data Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&searchFrayDataLength, &searchFrayDataSel, &searchFrayData},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
// The adjuster reads the digits per word through DigitsOfSpiWord, which takes no argument. So the
// dependencies are not evident from the call, and must be kept in step with it by hand.
cI32Ctrl searchSpiDigitSel({
    .group = Group::ui, .index = 109, .name = "searchSpiDigitSel", .label = "Search SPI Digit Select",
    .limits = {0, 19, 1}, .attributes = notRecalled | noLimitMessage,
    .dependsOn = {&searchSpiWordCnt, &serialDecodeWordSize, &searchMode},
    .adjustLimits = AdjSearchSpiDigitSel,
});
// Follows the text and the place. As the places run on across the words, this one control serves
// every word of the search.
cEnumCtrl<eHexVal> searchSpiDigitValue({
    .group = Group::ui, .index = 110, .name = "searchSpiDigitValue", .label = "Search SPI Digit Value",
    .initial = eHexVal::any, .allowed = hexDigits, .attributes = notRecalled,
    .dependsOn = {&searchSpiBitData, &searchSpiDigitSel},
    .adjustLimits = AdjHexValue, .check = ChkHexValue, .onChange = EffHexValue,
});
// clang-format on

}  // namespace orvista::ctrl
