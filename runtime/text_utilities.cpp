#include "runtime/text_utilities.h"

#include <algorithm>

namespace orvista {

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}
bool IsBlank(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

// The bytes of each sign.
std::vector<std::string_view> SignsOf(std::string_view utf8) {
    const auto continues = [&](std::size_t at) { return at < utf8.size() && (utf8[at] & 0xC0) == 0x80; };
    std::vector<std::string_view> signs;
    for (std::size_t at = 0, end = 0; at < utf8.size(); at = end) {
        end = at + 1;
        if (static_cast<unsigned char>(utf8[at]) >= 0xC2)
            while (continues(end)) ++end;
        signs.push_back(utf8.substr(at, end - at));
    }
    return signs;
}

}  // namespace

char CharToUpper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

void StringToUpper(std::string& text) {
    std::transform(text.begin(), text.end(), text.begin(), CharToUpper);
}

int StrCaseCmp(std::string_view a, std::string_view b) {
    const std::size_t common = std::min(a.size(), b.size());
    for (std::size_t i = 0; i < common; ++i) {
        const int difference =
            static_cast<unsigned char>(CharToUpper(a[i])) - static_cast<unsigned char>(CharToUpper(b[i]));
        if (difference != 0) return difference;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

int StrNCaseCmp(std::string_view a, std::string_view b, std::size_t count) {
    return StrCaseCmp(a.substr(0, count), b.substr(0, count));
}

std::size_t LeadingDigitCount(std::string_view text) {
    return static_cast<std::size_t>(std::find_if_not(text.begin(), text.end(), IsDigit) - text.begin());
}

int TrailingDigitsStart(std::string_view text, int fallback) {
    std::size_t end = text.size();
    if (fallback < 0) {
        while (end > 0 && IsBlank(text[end - 1])) --end;
    }
    std::size_t start = end;
    while (start > 0 && IsDigit(text[start - 1])) --start;
    return start == end ? fallback : static_cast<int>(start);
}

void IncrementTextNumber(std::string& text, std::size_t maxLength) {
    const int found = TrailingDigitsStart(text, -1);
    if (found < 0 || maxLength == 0) return;
    const auto start = static_cast<std::size_t>(found);
    const std::size_t end = start + LeadingDigitCount(std::string_view(text).substr(start));

    std::size_t raised = end;
    while (raised > start && text[raised - 1] == '9') --raised;
    if (raised > start) {
        ++text[raised - 1];
        std::fill(text.begin() + static_cast<std::ptrdiff_t>(raised), text.begin() + static_cast<std::ptrdiff_t>(end),
                  '0');
    } else if (text.size() < maxLength) {
        text.replace(start, end - start, "1" + std::string(end - start, '0'));
    }
}

void TrimChar(std::string& text, eTrimSide side, char c) {
    if (side != eTrimSide::start) text.erase(text.find_last_not_of(c) + 1);
    if (side != eTrimSide::end) text.erase(0, text.find_first_not_of(c));
}

std::vector<std::string> SplitFields(std::string_view text, std::string_view delimiters) {
    std::vector<std::string> fields;
    for (std::size_t start = 0;;) {
        const std::size_t end = text.find_first_of(delimiters, start);
        fields.emplace_back(text.substr(start, end - start));
        if (end == std::string_view::npos) return fields;
        start = end + 1;
    }
}

std::vector<std::string> SplitSkipEmpty(std::string_view text, std::string_view delimiters) {
    std::vector<std::string> pieces = SplitFields(text, delimiters);
    std::erase_if(pieces, [](const std::string& piece) { return piece.empty(); });
    return pieces;
}

std::string ForScreen(std::string_view utf8) {
    std::string text;
    for (const std::string_view sign : SignsOf(utf8)) {
        const auto first = static_cast<unsigned char>(sign[0]);
        text += sign.size() == 1 ? sign[0]
                : first <= 0xC3  ? static_cast<char>((first & 3) << 6 | (sign[1] & 0x3F))
                                 : unprintable;
    }
    return text;
}

std::string FromScreen(std::string_view edited, std::string_view before) {
    const std::vector<std::string_view> signs = SignsOf(before);
    const std::string shown = ForScreen(before);
    const std::size_t shorter = std::min(shown.size(), edited.size());
    std::size_t head = 0, tail = 0;
    while (head < shorter && shown[head] == edited[head]) ++head;
    while (tail < shorter - head && shown[shown.size() - 1 - tail] == edited[edited.size() - 1 - tail]) ++tail;
    std::string text;
    for (std::size_t n = 0; n < head; ++n) text += signs[n];
    text += edited.substr(head, edited.size() - head - tail);
    for (std::size_t n = signs.size() - tail; n < signs.size(); ++n) text += signs[n];
    return text;
}

std::string QuoteField(std::string_view text, char separator) {
    if (text.find_first_of(std::string("\"\r\n") + separator) == text.npos) return std::string(text);
    std::string quoted = "\"";
    for (const char c : text) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

}  // namespace orvista
