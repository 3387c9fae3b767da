#pragma once

namespace orvista {

enum class eSymbolClass : unsigned char {
    letter,
    digit,
    underscore,
    blank,
    hash,
    quote,
    other,
    colon,
    semicolon,
    question,
    openParenthesis,
    closeParenthesis,
    star,
    plus,
    minus,
    point,
    slash,
    comma,
    newline,
    end,    // END, with or without newline
    event,  // what breaks a message off
    trigger,
    dollar,
    at,
};

// The class of a byte or stream event. The one place where characters are told apart.
eSymbolClass ClassOf(int symbol);

inline int UpcaseIfLetter(int symbol) {
    return ClassOf(symbol) == eSymbolClass::letter ? symbol & ~0x20 : symbol;
}

}  // namespace orvista
