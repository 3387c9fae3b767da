#pragma once

// Small text routines that know only ASCII letters: names, keywords and file names of the instrument.

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace orvista {

char CharToUpper(char c);
void StringToUpper(std::string& text);

// Without regard to case; below 0, 0 or above 0 as the first text sorts before, with or after the second.
int StrCaseCmp(std::string_view a, std::string_view b);
int StrNCaseCmp(std::string_view a, std::string_view b, std::size_t count);

std::size_t LeadingDigitCount(std::string_view text);
// Where the digits at the end of the text begin, or the fallback when it doesn't end in digits.
// A negative fallback lets blanks follow the digits.
int TrailingDigitsStart(std::string_view text, int fallback);

// "run_099" to "run_100". The text grows by one digit at most up to maxLength; there the nines stay.
void IncrementTextNumber(std::string& text, std::size_t maxLength);

enum class eTrimSide { end, start, both };
void TrimChar(std::string& text, eTrimSide side, char c);

// At any of the delimiters. SplitFields keeps empty pieces: n delimiters give n + 1 fields.
std::vector<std::string> SplitSkipEmpty(std::string_view text, std::string_view delimiters);
std::vector<std::string> SplitFields(std::string_view text, std::string_view delimiters);

// UTF-8 for the screen, whose fonts have the signs of Latin-1, a byte each. What else there is becomes `unprintable`.
constexpr char unprintable = '\x90';
std::string ForScreen(std::string_view utf8);
// Back to UTF-8 after an edit that has brought nothing but ASCII: what stayed is as it was before.
std::string FromScreen(std::string_view edited, std::string_view before);

// As a field of a table's line: in quotes when it would shift those behind it.
std::string QuoteField(std::string_view text, char separator = ',');

}  // namespace orvista
