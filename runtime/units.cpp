/*
 * Writes units as text and multiplies them. The text comes from a table of names, indexed by base
 * unit and spelling, to which AppendPower adds the exponents. A product is built in two places,
 * where `constant` marks a free one; what doesn't fit into them becomes the unknown unit.
 */
#include "runtime/units.h"

#include <cstdlib>
#include <numeric>

namespace orvista {

namespace {

// Escapes of the screen's fonts: the font with the symbols, and back to the usual one.
#define SYMBOL_FONT \
    "\x1b"          \
    "fg"
// The escape byte has a literal of its own because a hex escape takes in all hex digits that
// follow, and f and d are such digits.
#define USUAL_FONT \
    "\x1b"         \
    "fd"

// One base unit in the order of eUnitSpelling: display name, plain name, display symbol, plain
// symbol. The enum's value is the index.
struct tUnitNames {
    const char* spellings[4];
};

// In the order of eBaseUnits. The degree sign is a byte of the instrument's character set.
constexpr tUnitNames kBaseUnitNames[] = {
    {{"Unknown", "Unknown", "U", "U"}},
    {{"Volt", "Volt", "V", "V"}},
    {{"Vpp", "Vpp", "Vpp", "Vpp"}},
    {{"second", "second", "s", "s"}},
    {{"second/", "second/", "s/", "s/"}},
    {{"minute", "minute", "min", "min"}},
    {{"meter", "meter", "m", "m"}},
    {{"inch", "inch", "in", "in"}},
    {{"Ohm", "Ohm", SYMBOL_FONT "\xB8" USUAL_FONT, "Ohm"}},
    {{"siemens", "siemens", "S", "S"}},
    {{"decibel", "decibel", "dB", "dB"}},
    {{"Hertz", "Hertz", "Hz", "Hz"}},
    {{"Ampere", "Ampere", "A", "A"}},
    {{"Watt", "Watt", "W", "W"}},
    {{"\xB0"
      "Celsius",
      "Degree Celsius",
      "\xB0"
      "C",
      "Deg C"}},
    {{"percent", "percent", "%", "%"}},
    {{"ratio", "ratio", " : 1", " : 1"}},
    {{"constant", "constant", "", ""}},
    {{"sample", "sample", "Sa", "Sa"}},
    {{"point", "point", "pts", "pts"}},
    {{"division", "division", "", ""}},
    {{"dBm", "dBm", "dBm", "dBm"}},
    {{"hour", "hour", "h", "h"}},
    {{"waveform", "waveform", "wfm", "wfm"}},
    {{"hits", "hits", "hits", "hits"}},
    {{"bit", "bit", "b", "b"}},
    {{"bps", "bps", "bps", "bps"}},
    {{"fields", "fields", "flds", "flds"}},
    {{"gain", "gain", "%", "%"}},
    {{"feet", "feet", "ft", "ft"}},
    {{"Henry", "Henry", "H", "H"}},
    {{"farad", "farad", "F", "F"}},
    {{"\xB0", "Degree", "\xB0", "Degree"}},
    {{"", "", "", ""}},
    {{"dBV", "dBV", "dBV", "dBV"}},
    {{" IRE", " IRE", " IRE", " IRE"}},
    {{"VA", "VA", "VA", "VA"}},
    {{"VAR", "VAR", "VAR", "VAR"}},
    {{"Joule", "Joule", "J", "J"}},
    {{"Volts/sec", "V/s", "V/s", "V/s"}},
    {{"Amps/sec", "A/s", "A/s", "A/s"}},
    {{"Coulomb", "C", "C", "C"}},
    {{"% reflect", "% reflect", "%", "%"}},
    {{"", "", "", ""}},
    {{"unit interval", "unit interval", "UI", "UI"}},
    {{"division", "division", "", ""}},
    {{"dBj", "dBj", "dBj", "dBj"}},
    {{"same", "same", "", ""}},
    {{"day", "day", "day", "day"}},
    {{"radian", "radian", "rad", "rad"}},
    {{"dBc", "dBc", "dBc", "dBc"}},
    {{"Time Constants", "Time Constants", "T", "T"}},
    {{"<None>", "<None>", "NA", "NA"}},
};
// Catches a missing or surplus row, but not two that are swapped: a new base unit needs its row at
// the same place as in the enum.
static_assert(std::size(kBaseUnitNames) == static_cast<std::size_t>(eBaseUnits::none) + 1);

const char* NameOf(eBaseUnits unit, eUnitSpelling spelling) {
    return kBaseUnitNames[static_cast<int>(unit)].spellings[static_cast<int>(spelling)];
}

// Powers of 1, 0 and -1 leave no text when the denominator is 1; a slash or "1/" from the caller
// tells of the sign. Plain spellings give "^2" or "^1/2", and so do display spellings for numbers
// beyond the three superscripts, such as "^4".
void AppendPower(std::string& text, int num, int den, eUnitSpelling spelling) {
    if (num >= -1 && num <= 1 && den < 2) return;
    const bool plain = spelling == eUnitSpelling::plainName || spelling == eUnitSpelling::plainSymbol;
    if (plain || num > 3 || num < -1 || den > 3 || den < 1) {
        text += '^' + std::to_string(num);
        if (den != 1) text += '/' + std::to_string(den);
        return;
    }
    // The first entry only fills the place of 0, so that a digit is its own index.
    constexpr char superscripts[] = {0, '\xB9', '\xB2', '\xB3'};
    text += SYMBOL_FONT;
    if (num > 0) text += superscripts[num];
    if (den > 1) {
        text += '\x9D';  // fraction bar
        text += superscripts[den];
    }
    text += USUAL_FONT;
}

struct tFactor {
    eBaseUnits unit;
    int num, den;
};

// Adds a factor to a product of at most two; false when there is no room for it.
bool MultiplyBy(tFactor (&product)[2], const tFactor& factor) {
    if (factor.unit == eBaseUnits::constant) return true;
    for (tFactor& own : product) {
        if (own.unit != factor.unit) continue;
        // Powers are added over their common denominator: 1/2 and 1/3 give 3/6 + 2/6 = 5/6.
        // Denominators must not be 0, as they divide here.
        const int den = std::lcm(own.den, factor.den);
        own.num = own.num * (den / own.den) + factor.num * (den / factor.den);
        own.den = den;
        // A factor that cancels out frees its place for the next one.
        if (own.num == 0) own = {eBaseUnits::constant, 0, 1};
        return true;
    }
    // Only after both places have been searched for the same unit; otherwise a free first place
    // would be taken although the second could be merged.
    for (tFactor& own : product) {
        if (own.unit != eBaseUnits::constant) continue;
        own = factor;
        return true;
    }
    return false;
}

}  // namespace

std::string FormatUnitsText(const tUnit& unit, eUnitSpelling spelling) {
    std::string text;
    // Also keeps values beyond the table from being used as an index.
    if (unit.first >= eBaseUnits::none) {
        text = "U";
    } else {
        const bool inverse = unit.firstNum < 0 && unit.first != eBaseUnits::constant;
        if (inverse) text = "1/";
        text += NameOf(unit.first, spelling);
        if (unit.first != eBaseUnits::unknown && unit.first != eBaseUnits::constant) {
            AppendPower(text, std::abs(unit.firstNum), unit.firstDen, spelling);
        }
    }
    if (unit.second == eBaseUnits::constant || unit.second >= eBaseUnits::none) return text;

    int num = unit.secondNum;
    // Volt to the power 1 and second to -1 give "V/s". For voltsPerDivision the symbol of the
    // division is empty, which leaves "V/".
    if (num < 0 && unit.firstNum >= 0) {
        text += '/';
        num = -num;
    }
    if (num != 0) text += NameOf(unit.second, spelling);
    AppendPower(text, num, unit.secondDen, spelling);
    return text;
}

tUnit MultiplyUnits(const tUnit& a, const tUnit& b) {
    if (a.first == eBaseUnits::unknown || b.first == eBaseUnits::unknown) return eBaseUnits::unknown;
    // A constant first place counts as no unit at all, and the second place isn't looked at.
    // Results keep to this: a lone unit is moved to the first place below.
    if (a.first == eBaseUnits::constant) return b;
    if (b.first == eBaseUnits::constant) return a;

    // First all that a unit shares with the other, so that V/s times s needs no third place.
    tFactor product[2] = {{a.first, a.firstNum, a.firstDen}, {a.second, a.secondNum, a.secondDen}};
    tFactor factors[2] = {{b.first, b.firstNum, b.firstDen}, {b.second, b.secondNum, b.secondDen}};
    // V/s times m·s: the metre would find no place if it came first, but the second cancels, and
    // the metre takes the place it leaves.
    if (factors[1].unit == product[0].unit || factors[1].unit == product[1].unit) std::swap(factors[0], factors[1]);
    if (!MultiplyBy(product, factors[0]) || !MultiplyBy(product, factors[1])) return eBaseUnits::unknown;

    if (product[0].unit == eBaseUnits::constant) std::swap(product[0], product[1]);
    tUnit result(product[0].unit, product[0].num, product[1].unit, product[1].num);
    result.firstDen = static_cast<std::int8_t>(product[0].den);
    result.secondDen = static_cast<std::int8_t>(product[1].den);
    if (result.first == eBaseUnits::constant) return eBaseUnits::constant;
    // Equality compares the powers too, so an empty place gets the default ones: V/s times s then
    // equals plain volt.
    if (result.second == eBaseUnits::constant) result.secondNum = 0, result.secondDen = 1;
    return result;
}

}  // namespace orvista
