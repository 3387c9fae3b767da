#pragma once

#include <string>
#include <string_view>

#include "remote/engine/parameters.h"

namespace orvista {

// How values look in answers. All of them append.

void writeInteger(std::string& answer, long long value);            // +5, -5
void writeUnsigned(std::string& answer, unsigned long long value);  // +5
void writeQuoted(std::string& answer, std::string_view text);       // quotes inside are doubled
// The short form of the first keyword with this value; false when there is none.
bool writeKeyword(std::string& answer, Words words, long long value);

}  // namespace orvista
