/*
 * Splits a command line into a name, plain words and name=value pairs, and hands them out with
 * checks. Words are consumed in order through the position mNext, while values are looked up by
 * name and each name asked for is noted in mKnown. A caller takes all it understands and then
 * calls Done, which refuses whatever is left over. Each refusal is a CommandError.
 */
#include "board/command.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <sstream>

namespace board {
namespace {

// to_chars writes the shortest digits that read back as the same double, and no terminating zero,
// so its end pointer sets the length.
std::string Shortest(double value) {
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value).ptr;
    return std::string(text, end);
}

// Three words give "a, b and c", two give "a and b", and none gives an empty text.
std::string Join(const std::vector<std::string>& words) {
    std::string text;
    for (std::size_t i = 0; i < words.size(); ++i)
        text += (i == 0 ? "" : i + 1 == words.size() ? " and " : ", ") + words[i];
    return text;
}

}  // namespace

double ToNumber(const std::string& what, const std::string& text) {
    double value = 0;
    const char* end = text.data() + text.size();
    // A fault covers empty text and numbers too large for a double; a stop before the end catches
    // rests such as "5V". Infinity and nan parse without a fault, hence the check for a finite
    // value.
    const auto [stop, fault] = std::from_chars(text.data(), end, value);
    if (fault != std::errc() || stop != end || !std::isfinite(value))
        throw CommandError(what + " must be a number in plain units, as 1250 or 2e-3, not '" + text + "'");
    return value;
}

Command::Command(std::string_view line, bool atRest) : mAtRest(atRest) {
    std::istringstream words{std::string(line.substr(0, line.find('#')))};
    words >> mName;
    for (std::string word; words >> word;) {
        // The first sign divides the word, so "a=b=c" gives the value "b=c". The command's name
        // was read before this loop and isn't split.
        const std::size_t sign = word.find('=');
        if (sign == std::string::npos) {
            mWords.push_back(word);
        } else if (sign == 0 || sign + 1 == word.size()) {
            throw CommandError("write values as name=value, without blanks");
        } else if (!mValues.emplace(word.substr(0, sign), word.substr(sign + 1)).second) {
            throw CommandError(word.substr(0, sign) + " is given twice");
        }
    }
}

std::string Command::Word(const std::string& meaning) {
    if (mNext < mWords.size()) return mWords[mNext++];
    throw CommandError(mName + " needs a word for the " + meaning);
}

std::string Command::Word(const std::string&, const std::string& fallback) {
    return mNext < mWords.size() ? mWords[mNext++] : fallback;
}

// Moves on only when the word matches, so a caller can try several in turn.
bool Command::Takes(std::string_view word) {
    const bool isNext = mNext < mWords.size() && mWords[mNext] == word;
    mNext += isNext;
    return isNext;
}

int Command::Whole(const std::string& meaning, int lowest, int highest) {
    const std::string text = Word(meaning);
    int value = 0;
    // from_chars doesn't accept a plus sign, so it is skipped here. The text has at least one
    // character, because words come from blank-separated input.
    const char* start = text.data() + (text.front() == '+' ? 1 : 0);
    const char* end = text.data() + text.size();
    const auto [stop, fault] = std::from_chars(start, end, value);
    if (fault != std::errc() || stop != end || value < lowest || value > highest)
        throw CommandError("the " + meaning + " must be a whole number from " + std::to_string(lowest) + " to " +
                           std::to_string(highest) + ", not '" + text + "'");
    return value;
}

int Command::Choice(const std::string& meaning, const std::vector<const char*>& choices) {
    const std::string text = Word(meaning);
    const auto found = std::find(choices.begin(), choices.end(), text);
    if (found != choices.end()) return static_cast<int>(found - choices.begin());
    throw CommandError("the " + meaning + " must be one of " +
                       Join(std::vector<std::string>(choices.begin(), choices.end())) + ", not '" + text + "'");
}

double Command::Number(const std::string& name, double fallback) {
    // Noted even when the value isn't given, so that Done can list it among those the command
    // takes.
    mKnown.push_back(name);
    const auto found = mValues.find(name);
    return found == mValues.end() ? fallback : ToNumber(name, found->second);
}

double Command::Number(const std::string& name, double fallback, double lowest, double highest) {
    // The fallback has to lie within the limits too, as it goes through the same check.
    const double value = Number(name, fallback);
    if (value < lowest || value > highest)
        throw CommandError(name + " must be from " + Shortest(lowest) + " to " + Shortest(highest));
    return value;
}

std::string Command::Text(const std::string& name, const std::string& fallback) {
    mKnown.push_back(name);
    const auto found = mValues.find(name);
    return found == mValues.end() ? fallback : found->second;
}

// What counts as known depends on the calls made before, so this must come after the last request
// for a word or value.
void Command::Done() const {
    if (mNext < mWords.size()) throw CommandError("'" + mWords[mNext] + "' is one word too many for " + mName);
    for (const auto& [name, value] : mValues) {
        if (std::find(mKnown.begin(), mKnown.end(), name) != mKnown.end()) continue;
        throw CommandError("'" + name + "' is no value of this " + mName +
                           (mKnown.empty() ? "; it takes none" : "; it takes " + Join(mKnown)));
    }
}

}  // namespace board
