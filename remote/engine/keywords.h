#pragma once

#include <string>
#include <string_view>

namespace orvista {

// Keywords are written as "CHANnel": the short form leaves the lower-case letters out.
constexpr bool isInShortForm(char c) {
    return c < 'a' || c > 'z';
}
constexpr char upperCase(char c) {
    return isInShortForm(c) ? c : static_cast<char>(c - 'a' + 'A');
}

inline std::string shortForm(std::string_view keyword) {
    std::string text;
    for (char c : keyword) {
        if (isInShortForm(c)) text += c;
    }
    return text;
}

// Whether an upper-case word is the keyword's short form or its whole long form.
constexpr bool matchesKeyword(std::string_view word, std::string_view keyword) {
    const auto matches = [&](bool wholeKeyword) {
        std::size_t matched = 0;
        for (char c : keyword) {
            if (!wholeKeyword && !isInShortForm(c)) continue;
            if (matched == word.size() || word[matched] != upperCase(c)) return false;
            ++matched;
        }
        return matched == word.size();
    };
    return matches(false) || matches(true);
}

}  // namespace orvista
