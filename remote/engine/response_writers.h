#pragma once

#include <string>
#include <string_view>

#include "remote/engine/parameters.h"

namespace orvista {

// How values look in answers. All of them append.

void WriteInteger(std::string& answer, long long value);            // +5, -5
void WriteUnsigned(std::string& answer, unsigned long long value);  // +5
void WriteQuoted(std::string& answer, std::string_view text);       // quotes inside are doubled
// The short form of the first keyword with this value; false when there is none.
bool WriteKeyword(std::string& answer, Words words, long long value);

}  // namespace orvista
