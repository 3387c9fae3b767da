#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "runtime/hooks/happenings.h"
#include "runtime/units.h"

namespace orvista {

struct tScpiParam;
class cBlockInput;

// A keyword and what it stands for: {"POSitive", 1}. Upper-case letters, digits and "_" are the short form, all of it
// the long form; both are understood, the short one is answered.
struct Word {
    const char* keyword;
    int value;
};
using Words = std::span<const Word>;

enum class eNumber : std::uint8_t { none, unsigned8, integer16, unsigned16, integer32, unsigned32, single, real };

// Reads a block parameter's bytes while the instrument goes on working; bytes that it leaves are dropped.
using BlockReader = Happening (*)(cBlockInput& block, tScpiParam& parameter);

// What one parameter of a command accepts. Kinds are joined with "|": Real | OneOf(probeWords).
struct Parameter {
    eNumber number = eNumber::none;
    bool limits = false;  // MINimum, MAXimum, DEFault stand for numbers
    bool boolean = false;
    bool string = false;
    bool expression = false;
    bool anyWord = false;  // the handler looks it up
    bool isOptional = false;
    std::uint8_t count = 1;
    eBaseUnits unit = eBaseUnits::constant;  // the suffix that a number may have; constant: none
    eBaseUnits otherUnit = eBaseUnits::constant;
    Words words{};
    BlockReader block = nullptr;

    constexpr bool TakesWords() const { return limits || boolean || anyWord || !words.empty(); }
    constexpr bool IsUsed() const {
        return number != eNumber::none || boolean || string || expression || block || TakesWords();
    }
    constexpr Parameter Optional() const { return UpTo(1); }
    // May be given from never to n times.
    constexpr Parameter UpTo(std::uint8_t n) const {
        Parameter changed = *this;
        changed.isOptional = true;
        changed.count = n;
        return changed;
    }
    constexpr Parameter OrLimit() const {
        Parameter changed = *this;
        changed.limits = true;
        return changed;
    }
    constexpr Parameter In(const tUnit& accepted) const {
        Parameter changed = *this;
        changed.unit = accepted.first;
        return changed;
    }
    // Which of the two is right turns out when the setting is known.
    constexpr Parameter OrIn(const tUnit& accepted) const {
        Parameter changed = *this;
        changed.otherUnit = accepted.first;
        return changed;
    }
    friend constexpr Parameter operator|(Parameter a, const Parameter& b) {
        if (b.number != eNumber::none) a.number = b.number;
        a.limits |= b.limits;
        a.boolean |= b.boolean;
        a.string |= b.string;
        a.expression |= b.expression;
        if (!b.words.empty()) a.words = b.words;
        a.anyWord |= b.anyWord;
        if (b.unit != eBaseUnits::constant) a.unit = b.unit;
        if (b.otherUnit != eBaseUnits::constant) a.otherUnit = b.otherUnit;
        if (b.block) a.block = b.block;
        return a;
    }
};

enum class eParamClass : std::uint8_t { string, expression, minimum, maximum, byDefault, number, word, boolean, block };

// One parameter as a command's handler receives it.
struct tScpiParam {
    eParamClass kind = eParamClass::byDefault;
    bool given = false;                      // an optional one that the message leaves out counts as "default"
    int value = 0;                           // word, boolean
    double number = 0;                       // also holds every integer exactly
    eBaseUnits unit = eBaseUnits::constant;  // of the number's suffix; constant: it has none
    std::string_view text{};                 // string, expression, word; valid while the command runs
};

// As if a message had given it.
constexpr tScpiParam GivenNumber(double number) {
    return {.kind = eParamClass::number, .given = true, .number = number};
}

}  // namespace orvista
