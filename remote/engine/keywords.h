#pragma once

#include <string>
#include <string_view>

namespace orvista {

// Keywords are written as "CHANnel": the short form leaves the lower-case letters out.
constexpr bool IsInShortForm(char c) {
    return c < 'a' || c > 'z';
}
constexpr char UpperCase(char c) {
    return IsInShortForm(c) ? c : static_cast<char>(c - 'a' + 'A');
}

inline std::string ShortForm(std::string_view keyword) {
    std::string text;
    for (char c : keyword) {
        if (IsInShortForm(c)) text += c;
    }
    return text;
}

// Whether an upper-case word is the keyword's short form or its whole long form.
constexpr bool MatchesKeyword(std::string_view word, std::string_view keyword) {
    const auto matches = [&](bool wholeKeyword) {
        std::size_t matched = 0;
        for (char c : keyword) {
            if (!wholeKeyword && !IsInShortForm(c)) continue;
            if (matched == word.size() || word[matched] != UpperCase(c)) return false;
            ++matched;
        }
        return matched == word.size();
    };
    return matches(false) || matches(true);
}

}  // namespace orvista
