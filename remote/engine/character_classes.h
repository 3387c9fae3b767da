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
eSymbolClass classOf(int symbol);

inline int upcaseIfLetter(int symbol) {
    return classOf(symbol) == eSymbolClass::letter ? symbol & ~0x20 : symbol;
}

}  // namespace orvista
