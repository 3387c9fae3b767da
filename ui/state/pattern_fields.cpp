/*
 * Edits a pattern one hexadecimal digit at a time. The table joins each digit setting with the one
 * that gives its place and with routines that load and store the whole pattern as text.
 * AdjHexValue shows the digit found at the place, EffHexValue writes an entered one back, and
 * EffSetAllHexVals repeats it over the whole pattern. EditedPattern reads through the same table
 * to get the text for display.
 */
#include "ui/state/pattern_fields.h"

#include "settings/digital/digital_channels.h"
#include "settings/search/search_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_table.h"

namespace orvista::ctrl {
namespace {

// The order must match eHexVal, as ReadDigit turns a position in this text into a digit and
// WriteDigit and EditedDigits go the other way: 'A' stands at 10.
constexpr std::string_view digitCharacters = "0123456789ABCDEFX$ ";

struct tDigitEntry {
    cEnumCtrl<eHexVal>& value;
    // A function instead of a reference, since the row of the digital bus picks one of two
    // settings by patnChan at each call.
    cI32Ctrl& (*place)();
    std::string (*load)();
    void (*store)(const std::string& pattern);
    bool holdsDigits = false;  // else bits, four for each
    bool lowestFirst = false;
    // BitsAt asks for this only at the highest place of a lowestFirst pattern.
    int (*highestBits)() = [] { return 4; };  // of the highest digit
};

// With the control as a template argument, each instance is a plain function that fits the
// pointers of the table.
template <cI32Ctrl& place>
cI32Ctrl& Place() {
    return place;
}
template <cStringCtrl& text>
std::string Load() {
    return text;
}
template <cStringCtrl& text>
void Store(const std::string& pattern) {
    text.Set(pattern);
}

// --- The pattern trigger sees a digital bus as one number, its lowest channel as the lowest bit

cI32Ctrl& PlaceOnBus() {
    return patnChan == eChanId::b2 ? patnBus2HexDataSel : patnBus1HexDataSel;
}
std::string LoadBus() {
    const std::string pattern = patnPattern;
    std::string states;
    // Picks the characters of the bus's channels out of the pattern of all channels. StoreBus
    // walks the same set in the same order, so each goes back to its own channel.
    for (const eChanId bit : BitsOfBus(patnChan)) states += pattern[std::size_t(Number(bit))];
    return states;
}
void StoreBus(const std::string& states) {
    std::string pattern = patnPattern;
    std::size_t next = 0;
    // Needs one character for each bit of the bus. WriteDigit never changes the length, so what
    // LoadBus gave still fits.
    for (const eChanId bit : BitsOfBus(patnChan)) pattern[std::size_t(Number(bit))] = states[next++];
    patnPattern.Set(pattern);
}

int BitsOfHighest(int bits) {
    // 11 bits give (11 - 1) % 4 + 1 = 3 for the highest digit, 29 give 1 and 8 give 4. Without the
    // test, 0 bits would give a digit of no bits.
    return bits > 0 ? (bits - 1) % 4 + 1 : 4;
}

// With constinit the table is ready before any initialisation at run time, so routines called that
// early can already search it.
constinit const tDigitEntry entries[] = {
    {.value = canHexValue,
     .place = Place<canHexSel>,
     .load = Load<canAddr>,
     .store = Store<canAddr>,
     .lowestFirst = true,
     .highestBits = [] { return BitsOfHighest(canAddrLength); }},
    {canHexDataValue, Place<canHexDataSel>, Load<canData>, Store<canData>},
    {linHexDataValue, Place<linHexDataSel>, Load<linData>, Store<linData>},
    {.value = busHexDataValue,
     .place = PlaceOnBus,
     .load = LoadBus,
     .store = StoreBus,
     .lowestFirst = true,
     .highestBits = [] { return BitsOfHighest(BitsOfBus(patnChan).Count()); }},
    {.value = searchCanAddrValue,
     .place = Place<searchCanAddrSel>,
     .load = Load<searchCanAddr>,
     .store = Store<searchCanAddr>,
     .holdsDigits = true,
     .lowestFirst = true,
     .highestBits = [] { return searchCanAddrMode == CanAddrMode::bits29 ? 1 : 3; }},
    {searchCanDataValue, Place<searchCanDataSel>, Load<searchCanData>, Store<searchCanData>, true},
    {searchLinDataValue, Place<searchLinDataSel>, Load<searchLinData>, Store<searchLinData>, true},
    {searchSpiDigitValue, Place<searchSpiDigitSel>, Load<searchSpiBitData>, Store<searchSpiBitData>},
    {searchFrayDataValue, Place<searchFrayDataSel>, Load<searchFrayData>, Store<searchFrayData>, true},
};

const tDigitEntry* FindEntry(const cCtrl& value) {
    const auto found = std::ranges::find_if(entries, [&](const tDigitEntry& entry) { return &entry.value == &value; });
    return found == std::end(entries) ? nullptr : found;
}

int HighestPlace(const tDigitEntry& entry) {
    return int(entry.place().GetLimits().max);
}
int BitsAt(const tDigitEntry& entry, int place) {
    // In a lowestFirst pattern of 11 bits, places 0 and 1 have four bits and place 2 has three.
    return entry.lowestFirst && place == HighestPlace(entry) ? entry.highestBits() : 4;
}

// --- Digits in the text

std::string BitsOf(eHexVal digit, int count) {
    if (digit == eHexVal::any) return std::string(std::size_t(count), 'X');
    // Highest bit first: 5 in four bits gives "0101". A smaller count drops the high bits.
    std::string bits;
    while (count-- > 0) bits += int(digit) >> count & 1 ? '1' : '0';
    return bits;
}

eHexVal DigitOf(const std::string& bits) {
    if (bits.empty()) return eHexVal::beyond;
    if (bits.find_first_not_of('X') == bits.npos) return eHexVal::any;
    // Comes after the test for nothing but X, so "01X1" is mixed while "XXXX" is any. It also
    // keeps stoi from meeting anything but 0 and 1.
    if (bits.find_first_not_of("01") != bits.npos) return eHexVal::mixed;
    return eHexVal(std::stoi(bits, nullptr, 2));
}

eHexVal ReadDigit(const tDigitEntry& entry, const std::string& pattern, int place) {
    const std::size_t first = std::size_t(place) * (entry.holdsDigits ? 1 : 4);
    // Past the end there is no digit, and substr would throw for a start beyond the size.
    if (first >= pattern.size()) return eHexVal::beyond;
    if (entry.holdsDigits) return eHexVal(int(digitCharacters.find(pattern[first])));
    std::string bits = pattern.substr(first, std::size_t(BitsAt(entry, place)));
    // The text has the lowest bit first, while DigitOf expects the highest: "0011" is turned into
    // "1100" and read as 12.
    if (entry.lowestFirst) std::ranges::reverse(bits);
    return DigitOf(bits);
}

void WriteDigit(const tDigitEntry& entry, std::string& pattern, int place, eHexVal digit, int count) {
    const std::size_t first = std::size_t(place) * (entry.holdsDigits ? 1 : 4);
    if (first >= pattern.size()) return;
    if (entry.holdsDigits) return void(pattern[first] = digitCharacters[std::size_t(digit)]);
    std::string bits = BitsOf(digit, count);
    if (entry.lowestFirst) std::ranges::reverse(bits);
    // Cuts what would hang over the end, so the pattern keeps its length. In a lowestFirst pattern
    // of 11 bits, place 2 starts at 8 and keeps three characters; after the reversal the one cut
    // is the highest bit. That is why EffSetAllHexVals may pass 4 for each place.
    bits.resize(std::min(bits.size(), pattern.size() - first));
    pattern.replace(first, bits.size(), bits);
}

bool CanBeEntered(eHexVal digit) {
    return digit >= eHexVal::zero && digit <= eHexVal::any;
}
// A quiet set doesn't count as an entry, so it never writes into the pattern.
bool IsEntered(const cCtrl& value) {
    return value.WasSet() && !value.Is(quiet);
}

}  // namespace

bool IsInMenu(const cCtrl& control) {
    return std::ranges::any_of(SoftkeysOf(menu),
                               [&](const tShownSoftkey& softkey) { return softkey.control == &control; });
}

// It shows the digit at the place, until it is set itself.
void AdjHexValue(cCtrl& value) {
    // FindEntry gives null for a control without a row, so this routine and EffHexValue may only
    // be attached to settings in the table.
    const tDigitEntry& entry = *FindEntry(value);
    const int place = entry.place();
    const eHexVal shown = ReadDigit(entry, entry.load(), place);
    if (shown == eHexVal::beyond) return;  // the pattern trigger looks at no bus
    cSet<eHexVal> digits{eHexVal::any};
    // A highest digit of one bit offers 0, 1 and any; a full one offers 0 to 15 and any.
    for (int digit = 0; digit < 1 << BitsAt(entry, place); ++digit) digits.Add(eHexVal{digit});
    entry.value.AllowOnly(digits);
    entry.value.OfferAllowed();
    // An entered digit must survive until EffHexValue has written it, so the old one isn't put
    // over it.
    if (!IsEntered(value)) entry.value.Preset(shown);
    value.GuiMark();  // the whole pattern stands beside it
}

// A digit of which some bits are open can be shown, though not entered.
eCheck ChkHexValue(cCtrl& value) {
    return IsEntered(value) ? static_cast<cEnumBaseCtrl&>(value).StandardCheck() : eCheck::unchanged;
}

void EffHexValue(cCtrl& value) {
    const tDigitEntry& entry = *FindEntry(value);
    if (!IsEntered(value) || !CanBeEntered(entry.value)) return;
    std::string pattern = entry.load();
    const int place = entry.place();
    WriteDigit(entry, pattern, place, entry.value, BitsAt(entry, place));
    entry.store(pattern);
}

void EffSetAllHexVals(cCtrl&) {
    for (const tDigitEntry& entry : entries) {
        // Only rows whose softkey the shown menu has are filled; the other patterns stay as they
        // are.
        if (!IsInMenu(entry.value) || !CanBeEntered(entry.value)) continue;
        std::string pattern = entry.load();
        // In a pattern of bits this counts characters, which are more than its digits. With 8
        // bits, places 0 and 1 are written, and WriteDigit returns at once for 2 to 7.
        for (int place = 0; place < int(pattern.size()); ++place) WriteDigit(entry, pattern, place, entry.value, 4);
        entry.store(pattern);
    }
}

}  // namespace orvista::ctrl

namespace orvista {

using namespace ctrl;

std::optional<tEditedPattern> EditedDigits(const cCtrl& value) {
    const tDigitEntry* entry = FindEntry(value);
    if (!entry) return {};
    const std::string pattern = entry->load();
    const int highest = HighestPlace(*entry);
    tEditedPattern edited{.chosen = entry->place(), .grouped = entry->lowestFirst ? 4 : 2};
    for (int place = 0; place <= highest; ++place)
        edited.digits += digitCharacters[std::size_t(ReadDigit(*entry, pattern, place))];
    if (!entry->lowestFirst) return edited;
    std::ranges::reverse(edited.digits);
    // The text was reversed, so the chosen place has to turn with it: with 7 as the highest, place
    // 0 becomes position 7.
    edited.chosen = highest - edited.chosen;
    edited.lowestFirst = true;
    return edited;
}

std::optional<tEditedPattern> EditedPattern() {
    for (const tShownSoftkey& softkey : SoftkeysOf(menu)) {
        if (!softkey.control) continue;
        if (auto bits = EditedBits(*softkey.control)) return bits;
        if (auto digits = EditedDigits(*softkey.control)) return digits;
    }
    return {};
}

std::vector<Parent> PatternValues() {
    std::vector<Parent> values = BitValues();
    for (const tDigitEntry& entry : entries) values.emplace_back(&entry.value);
    return values;
}

}  // namespace orvista
