// Menus that enter what a serial bus carries: identifiers and data of its trigger and of its search.

#include "ui/menus/digits.h"

#include "runtime/number_text.h"
#include "settings/search/search_controls.h"
#include "settings/search/searched_bus.h"
#include "settings/serial/bus_routines.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/knob_turns.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_words.h"
#include "ui/state/pattern_fields.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// When the edited pattern has its lowest place first, the steps change sign: three steps up become
// three down on the control, so that the knob follows the mark in the pattern and not the raw
// number. Without an edited pattern the steps are passed on as they are.
void TurnPlace(const Binding& binding) {
    const auto edited = EditedPattern();
    binding.control->Step(edited && edited->lowestFirst ? -GetKnobSteps(binding) : GetKnobSteps(binding));
}

// The bits of a word are numbered as its standard does.
struct tNumbered {
    // Compared by address, so it must refer to the control itself; a copy would match nothing.
    const cCtrl& place;
    // The number shown when the control is at 0.
    int first;
};
// NumberOfPlace adds the second value to the control's own: a429SsmBitSel at 0 is shown as 30 and
// at 1 as 31, the sign/status bits of an ARINC 429 word. A control that is missing here is
// numbered by its pattern, from 0 at the last digit.
const tNumbered numbered[] = {{m1553BitDataSel, 9},     {searchM1553BitDataSel, 9}, {a429DataBitSel, 9},
                              {a429SdiBitSel, 9},       {a429SsmBitSel, 30},        {searchA429DataBitSel, 9},
                              {searchA429SdiBitSel, 9}, {searchA429SsmBitSel, 30}};

// Tries three sources in turn: the table above, the pattern being edited, and at last the
// control's own text. The table has to come first, since a pattern would otherwise number these
// bits from 0.
std::string NumberOfPlace(const cCtrl& place) {
    // The cast is unchecked. It holds as long as each control in the table is a cI32Ctrl, which
    // PlaceSoftkey demands of its place too.
    for (const tNumbered& one : numbered)
        if (&one.place == &place) return std::to_string(static_cast<const cI32Ctrl&>(place).Get() + one.first);
    // Digits are held from the left but numbered from the right: of 8 digits, the chosen index 0
    // is shown as 7 and index 7 as 0. The size becomes an int first, so that the subtraction is
    // signed.
    const auto edited = EditedPattern();
    return edited ? std::to_string(int(edited->digits.size()) - 1 - edited->chosen) : place.FormatValue();
}

// A word with open bits has no number.
std::string I2sValue(const cCtrl&) {
    // Only the bits within the word size count. With a size of 8, an X in the ninth character is
    // ignored, while one in the eighth gives "$". A pattern shorter than the size is taken whole,
    // as substr stops at its end.
    const std::string word = i2sData.Get().substr(0, static_cast<std::size_t>(i2sTrigWordSize.Get()));
    return word.find('X') == word.npos ? "" : "$";
}
// In the base in which the bus is shown.
std::string SearchI2sValue(const cCtrl&) {
    // The base is kept for each bus, so it is asked for the one being searched. It is the base of
    // the decoded display, not searchI2sBase, which decides how the word is entered.
    if (i2sDecodeBase.Get(SearchedBus()) != eBusBase::hex) return "";
    const int bits = searchI2sTrigWordSize;
    // As an unsigned number a negative value becomes its two's complement, which can then be cut
    // to the word size.
    const auto value = static_cast<std::uint32_t>(searchI2sDataDecimal.Get());
    // With 8 bits the mask is 255, so -2, which is FFFFFFFE in 32 bits, is left as FE. A full word
    // of 32 bits skips the mask, because shifting a 32-bit number by 32 is undefined.
    return FormatHex(bits, bits < 32 ? value & ((1U << bits) - 1) : value);
}

constexpr tMenuText bit{"Bit"}, digit{"Digit"}, value{"Value"}, define{"Define"}, bitsOfAll{"Bits"};

// A word of I2S is compared with one value or with the ends of a range, of which one is entered at a time.
enum class eI2sWord { data, lowest, highest };
// Tells which of the three words the softkeys enter now. The trigger and the search both use it,
// each with its own controls.
eI2sWord WordOf(eI2sTrigger condition, eI2sBitsDefine defined) {
    // Without a range there is only one word, whatever end was last chosen in the other control.
    if (!Compares(condition, eCompared::range)) return eI2sWord::data;
    // Which choice stands for the lowest end depends on the condition, so EndsOf is asked each
    // time. Anything that isn't the lowest counts as the highest.
    return defined == EndsOf(condition).lowest ? eI2sWord::lowest : eI2sWord::highest;
}

// Holds while the trigger enters this word in this base. The word is a template parameter, so that
// the lambda needs no capture.
template <eI2sWord word>
cRule Enters(eBusBase base) {
    // The lambda reads the controls anew at each call. The list beside it names both that it
    // reads, so a control added to one belongs in the other as well.
    const auto enters = [] { return WordOf(i2sTrig, i2sBitsDefine) == word; };
    return All(When(enters, {&i2sTrig, &i2sBitsDefine}), Is(i2sTrigBase, base));
}
// The same rule as Enters, on the controls of the search.
template <eI2sWord word>
cRule Searches(eBusBase base) {
    const auto enters = [] { return WordOf(searchI2sMode, searchI2sBitsDefine) == word; };
    return All(When(enters, {&searchI2sMode, &searchI2sBitsDefine}), Is(searchI2sBase, base));
}

// --- Triggers

const cMenu spiBits({.id = eMenuId::spiBits, .title = "SPI Bits Menu", .fallback = menus::serialTrigger},
                    {PlaceSoftkey(0, serDataBitSel, bit),
                     {1, choice, &serDataBit, value},
                     AllBitsSoftkey(2, bitsOfAll)});

// Rules are named objects at namespace scope because Any and the softkeys take their addresses.
// These four exclude each other, as selToDef has one value at a time.
const cRule idHex = Is(selToDef, eSelToDef::idHex), idBits = Is(selToDef, eSelToDef::idBinary),
            dataHex = Is(selToDef, eSelToDef::dataHex), dataBits = Is(selToDef, eSelToDef::dataBinary);
// Identifier and data share one "Set All" for digits and one for bits, so each of these joins two
// of the rules above.
const cRule canHex = Any(&idHex, &dataHex), canBinary = Any(&idBits, &dataBits);
const cRule canHasBits = HasChoice(selToDef), linHasBits = HasChoice(linSelToDef);

// Positions 1 to 3 are listed several times, and the rules leave at most one softkey at each. With
// idHex, for example, these are the digit from canHexSel, its value from canHexValue, and "Set
// All" for digits. A new choice of selToDef needs its own pair here, and a place in canHex or
// canBinary.
const cMenu canBits(
    {.id = eMenuId::canBits, .title = "CAN Bits Menu", .rule = &canHasBits, .fallback = menus::serialTrigger},
    {{0, choice, OnlyPossible(&selToDef), define},
     PlaceSoftkey(1, canHexSel, digit, &idHex),
     {2, choice, &canHexValue, value, &idHex},
     PlaceSoftkey(1, canIdBitSel, bit, &idBits),
     {2, choice, &canIdBitValue, value, &idBits},
     PlaceSoftkey(1, canHexDataSel, digit, &dataHex),
     {2, choice, &canHexDataValue, value, &dataHex},
     PlaceSoftkey(1, canBitDataSel, bit, &dataBits),
     {2, choice, &canBitDataValue, value, &dataBits},
     AllDigitsSoftkey(3, &canHex),
     AllBitsSoftkey(3, bitsOfAll, &canBinary)});

const cRule linHex = Is(linSelToDef, eLinSelToDef::hex), linBinary = Is(linSelToDef, eLinSelToDef::binary);
// Laid out as the CAN menu, with only data to enter: as hex digits or as bits, never both at once.
const cMenu linBits(
    {.id = eMenuId::linBits, .title = "LIN Bits Menu", .rule = &linHasBits, .fallback = menus::serialTrigger},
    {{0, choice, OnlyPossible(&linSelToDef), define},
     PlaceSoftkey(1, linHexDataSel, digit, &linHex),
     {2, choice, &linHexDataValue, value, &linHex},
     PlaceSoftkey(1, linBitDataSel, bit, &linBinary),
     {2, choice, &linBitDataValue, value, &linBinary},
     AllDigitsSoftkey(3, &linHex),
     AllBitsSoftkey(3, bitsOfAll, &linBinary)});

// One rule for each pair of word and base. WordOf gives exactly one word, so in binary or decimal
// exactly one of the six holds, and in another base none does. That lets six kinds of softkeys
// share position 2 below.
const cRule i2sDataBits = Enters<eI2sWord::data>(eBusBase::binary),
            i2sLowestBits = Enters<eI2sWord::lowest>(eBusBase::binary),
            i2sHighestBits = Enters<eI2sWord::highest>(eBusBase::binary),
            i2sDataNumber = Enters<eI2sWord::data>(eBusBase::decimal),
            i2sLowestNumber = Enters<eI2sWord::lowest>(eBusBase::decimal),
            i2sHighestNumber = Enters<eI2sWord::highest>(eBusBase::decimal);
// Independent of the word, because one "Set All" serves the data and both ends of a range.
const cRule i2sBinary = Is(i2sTrigBase, eBusBase::binary);

// In decimal one softkey at position 2 enters the whole word. In binary position 2 chooses the
// bit, 3 its value, and 4 sets them all. The text of the data word comes from the pattern in
// i2sData and not from the number that the knob turns, which is why that control is named under
// reads. In the title, \xB2 is the superscript two of Latin-1, a single byte.
const cMenu i2sBits({.id = eMenuId::i2sBits,
                     .title = "I\xB2"
                              "S Word Menu",
                     .fallback = menus::serialTrigger},
                    {{0, choice, &i2sTrigBase, label::base},
                     {1, choice, OnlyPossible(&i2sBitsDefine), define},
                     {.position = 2,
                      .kind = number,
                      .target = &i2sDataDecimal,
                      .label = value,
                      .rule = &i2sDataNumber,
                      .valueText = I2sValue,
                      .reads = {&i2sData}},
                     {2, number, &i2sRangeMinDecimal, value, &i2sLowestNumber},
                     {2, number, &i2sRangeMaxDecimal, value, &i2sHighestNumber},
                     PlaceSoftkey(2, i2sBitDataSel, bit, &i2sDataBits),
                     {3, choice, &i2sBitDataValue, value, &i2sDataBits},
                     PlaceSoftkey(2, i2sBitRangeMinSel, bit, &i2sLowestBits),
                     {3, choice, &i2sBitRangeMinValue, value, &i2sLowestBits},
                     PlaceSoftkey(2, i2sBitRangeMaxSel, bit, &i2sHighestBits),
                     {3, choice, &i2sBitRangeMaxValue, value, &i2sHighestBits},
                     AllBitsSoftkey(4, bitsOfAll, &i2sBinary)});

const cRule a429Data = Is(a429SelToDef, eA429SelToDef::data), a429Sdi = Is(a429SelToDef, eA429SelToDef::sdi),
            a429Ssm = Is(a429SelToDef, eA429SelToDef::ssm);
// The three fields are all entered bit by bit, so "Set All" needs no rule. The number beside "Bit"
// comes from the table at the top, since the three place controls are listed there.
const cMenu a429Bits({.id = eMenuId::a429Bits, .title = "ARINC 429 Bits Menu", .fallback = menus::serialTrigger},
                     {{0, choice, OnlyPossible(&a429SelToDef), define},
                      PlaceSoftkey(1, a429DataBitSel, bit, &a429Data),
                      {2, choice, &a429DataBitValue, value, &a429Data},
                      PlaceSoftkey(1, a429SdiBitSel, bit, &a429Sdi),
                      {2, choice, &a429SdiBitValue, value, &a429Sdi},
                      PlaceSoftkey(1, a429SsmBitSel, bit, &a429Ssm),
                      {2, choice, &a429SsmBitValue, value, &a429Ssm},
                      AllBitsSoftkey(3, bitsOfAll)});

// --- Searches

const cRule searchesId = Is(searchCanSelToDef, eSelToDef::idHex),
            searchesData = Is(searchCanSelToDef, eSelToDef::dataHex);
// Unlike the trigger's menu, this one has softkeys only for the hex choices, so "Set All" always
// means digits and has no rule.
const cMenu searchCan({.id = eMenuId::searchCan, .title = "Search CAN Menu", .fallback = eMenuId::search},
                      {{0, choice, OnlyPossible(&searchCanSelToDef), define},
                       PlaceSoftkey(1, searchCanAddrSel, digit, &searchesId),
                       {2, choice, &searchCanAddrValue, value, &searchesId},
                       PlaceSoftkey(1, searchCanDataSel, digit, &searchesData),
                       {2, choice, &searchCanDataValue, value, &searchesData},
                       AllDigitsSoftkey(3)});
// A single pattern needs no "Define", so the softkeys move up by one position. The next two menus
// are built alike.
const cMenu searchSpi({.id = menus::searchSpi, .title = "Search SPI Menu", .fallback = eMenuId::search},
                      {PlaceSoftkey(0, searchSpiDigitSel, digit),
                       {1, choice, &searchSpiDigitValue, value},
                       AllDigitsSoftkey(2)});
const cMenu searchLin({.id = eMenuId::searchLin, .title = "Search LIN Menu", .fallback = eMenuId::search},
                      {PlaceSoftkey(0, searchLinDataSel, digit),
                       {1, choice, &searchLinDataValue, value},
                       AllDigitsSoftkey(2)});
const cMenu searchFlexRay({.id = eMenuId::searchFlexRay, .title = "Search FlexRay Menu", .fallback = eMenuId::search},
                          {PlaceSoftkey(0, searchFrayDataSel, digit),
                           {1, choice, &searchFrayDataValue, value},
                           AllDigitsSoftkey(2)});

// The same six pairs as for the trigger, with the same guarantee: no two of them hold together.
const cRule searchI2sDataBits = Searches<eI2sWord::data>(eBusBase::binary),
            searchI2sLowestBits = Searches<eI2sWord::lowest>(eBusBase::binary),
            searchI2sHighestBits = Searches<eI2sWord::highest>(eBusBase::binary),
            searchI2sDataNumber = Searches<eI2sWord::data>(eBusBase::decimal),
            searchI2sLowestNumber = Searches<eI2sWord::lowest>(eBusBase::decimal),
            searchI2sHighestNumber = Searches<eI2sWord::highest>(eBusBase::decimal);
const cRule searchI2sBinary = Is(searchI2sBase, eBusBase::binary);

// Positions are shared as in the trigger's word menu. The data word may be entered as a number and
// yet be shown in hex, when the searched bus is decoded so; therefore its text depends on
// i2sDecodeBase as well.
const cMenu searchI2s({.id = eMenuId::searchI2s,
                       .title = "Search I\xB2"
                                "S Menu",
                       .fallback = eMenuId::search},
                      {{0, choice, &searchI2sBase, label::base},
                       {1, choice, OnlyPossible(&searchI2sBitsDefine), define},
                       {.position = 2,
                        .kind = number,
                        .target = &searchI2sDataDecimal,
                        .label = value,
                        .rule = &searchI2sDataNumber,
                        .valueText = SearchI2sValue,
                        .reads = {&i2sDecodeBase}},
                       {2, number, &searchI2sRangeMinDecimal, value, &searchI2sLowestNumber},
                       {2, number, &searchI2sRangeMaxDecimal, value, &searchI2sHighestNumber},
                       PlaceSoftkey(2, searchI2sBitDataSel, bit, &searchI2sDataBits),
                       {3, choice, &searchI2sBitDataValue, value, &searchI2sDataBits},
                       PlaceSoftkey(2, searchI2sBitRangeMinSel, bit, &searchI2sLowestBits),
                       {3, choice, &searchI2sBitRangeMinValue, value, &searchI2sLowestBits},
                       PlaceSoftkey(2, searchI2sBitRangeMaxSel, bit, &searchI2sHighestBits),
                       {3, choice, &searchI2sBitRangeMaxValue, value, &searchI2sHighestBits},
                       AllBitsSoftkey(4, bitsOfAll, &searchI2sBinary)});

const cRule searchData = Is(searchA429SelToDef, eA429SelToDef::data),
            searchSdi = Is(searchA429SelToDef, eA429SelToDef::sdi),
            searchSsm = Is(searchA429SelToDef, eA429SelToDef::ssm);
// Bits are numbered here as in the trigger's menu, because the search's place controls have the
// same first numbers in the table.
const cMenu searchA429({.id = eMenuId::searchA429Bits, .title = "Search ARINC 429 Menu", .fallback = eMenuId::search},
                       {{0, choice, OnlyPossible(&searchA429SelToDef), define},
                        PlaceSoftkey(1, searchA429DataBitSel, bit, &searchData),
                        {2, choice, &searchA429DataBitValue, value, &searchData},
                        PlaceSoftkey(1, searchA429SdiBitSel, bit, &searchSdi),
                        {2, choice, &searchA429SdiBitValue, value, &searchSdi},
                        PlaceSoftkey(1, searchA429SsmBitSel, bit, &searchSsm),
                        {2, choice, &searchA429SsmBitValue, value, &searchSsm},
                        AllBitsSoftkey(3, bitsOfAll)});

}  // namespace

// Ties a place to TurnPlace and NumberOfPlace, so that the direction of the knob and the number
// shown fit the pattern. The softkey keeps the address of the control and the rule pointer as
// given, so both must outlive it. Without a rule it has no condition.
tSoftkey PlaceSoftkey(int position, cI32Ctrl& place, const tMenuText& label, const cRule* rule) {
    return {.position = position,
            .kind = number,
            .target = &place,
            .label = label,
            .rule = rule,
            .turn = TurnPlace,
            .valueText = NumberOfPlace};
}

// Kind is left at the default of tSoftkey. The second line of the label comes from the caller,
// while the digits' version below fixes it.
tSoftkey AllBitsSoftkey(int position, const tMenuText& second, const cRule* rule) {
    return {.position = position, .target = &setAllBits, .label = "Set All", .rule = rule, .second = second};
}
// Acts through setAllHexVals and not setAllBits: a menu that offers both forms must pair each
// softkey with the rule for its form, as the CAN menu does.
tSoftkey AllDigitsSoftkey(int position, const cRule* rule) {
    return {.position = position, .target = &setAllHexVals, .label = "Set All", .rule = rule, .second = "Digits"};
}

}  // namespace orvista
