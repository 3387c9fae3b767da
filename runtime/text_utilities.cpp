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
    const auto continues = [&](std::size_t at) { return at < utf8.size() && (utf8[at] & 0xC0) == 0x80; };
    std::string text;
    for (std::size_t at = 0; at < utf8.size(); ++at) {
        const auto byte = static_cast<unsigned char>(utf8[at]);
        if (byte < 0xC2 || !continues(at + 1)) {
            text += utf8[at];
            continue;
        }
        text += byte <= 0xC3 ? static_cast<char>((byte & 3) << 6 | (utf8[at + 1] & 0x3F)) : unprintable;
        while (continues(at + 1)) ++at;
    }
    return text;
}

std::string QuoteField(std::string_view text, char separator) {
    if (text.find_first_of(std::string("\"\r\n") + separator) == text.npos) return std::string(text);
    std::string quoted = "\"";
    for (const char c : text) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

}  // namespace orvista
