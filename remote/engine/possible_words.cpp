#include "remote/engine/possible_words.h"

#include "remote/engine/keywords.h"
#include "remote/engine/parameter_converters.h"

namespace orvista {

void cPossibleWords::Add(std::string_view word) {
    constexpr std::size_t longest = 40;
    if (mIsFull || !mKnown.insert(std::string(word)).second) return;
    mIsFull = mList.size() + word.size() > longest;
    if (mCount++) mList += ", ";
    mList += mIsFull ? "..." : word;
}

std::string cPossibleWords::Text() const {
    return mCount == 0 ? "" : (mCount == 1 ? "can only be " : "can be ") + mList;
}

std::string SmallRange(eNumber type) {
    const auto [low, high] = RangeOf(type);
    return high > 0xFFFF ? "" : std::to_string(low) + " to " + std::to_string(high);
}

std::string PossibleWords(const Parameter& parameter) {
    cPossibleWords possible;
    const auto add = [&](bool isAccepted, std::initializer_list<std::string_view> words) {
        for (std::string_view word : words) {
            if (isAccepted) possible.Add(word);
        }
    };
    const std::string range = SmallRange(parameter.number);
    add(parameter.number != eNumber::none, {range.empty() ? "a number" : range});
    for (const Word& word : parameter.words) possible.Add(ShortForm(word.keyword));
    add(parameter.boolean, {"ON", "OFF"});
    add(parameter.limits, {"MIN", "MAX", "DEF"});
    add(parameter.string, {"a text in quotes"});
    const std::string text = possible.Text();
    return text.empty() ? text : "It " + text;
}

}  // namespace orvista
