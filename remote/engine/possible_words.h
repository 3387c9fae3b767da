#pragma once

#include <set>
#include <string>
#include <string_view>

#include "remote/engine/parameters.h"

namespace orvista {

// Tells a program what its value could have been: "can be LESS, GRE, RANG", as many as fit into an error's note.
class cPossibleWords {
public:
    void Add(std::string_view word);
    // Nothing without words.
    std::string Text() const;

private:
    std::string mList;
    std::set<std::string> mKnown{};  // some words have two meanings
    int mCount = 0;
    bool mIsFull = false;
};

// "0 to 255"; nothing of a type that holds all that anybody writes.
std::string SmallRange(eNumber type);
// Of a parameter: "It can be ON, OFF".
std::string PossibleWords(const Parameter& parameter);

}  // namespace orvista
