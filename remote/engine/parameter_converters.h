#pragma once

#include "remote/engine/message_lexer.h"
#include "remote/engine/parameters.h"

namespace orvista {

// Whether a parameter takes this kind of token at all; its value may still be wrong.
bool Accepts(const Parameter& wanted, eLexeme given);
// The error for a token that a parameter doesn't take.
Happening RefusalOf(eLexeme given);

// The whole numbers that a type holds.
struct tIntegerRange {
    std::int64_t low, high;
};
tIntegerRange RangeOf(eNumber type);

// Makes the parameter's value out of a token that it accepts. Expressions and blocks come straight from the stream.
Happening Convert(const Parameter& wanted, tToken& token, cMessageLexer& lexer, tScpiParam& value);

}  // namespace orvista
