#pragma once

#include <string>
#include <string_view>

namespace orvista {

// What a character with a code below 128 is called: "LF", "SP", "A".
std::string CharacterName(int code);
// The code of one that is called so; -1 for no character.
int CharacterCalled(std::string_view name);

}  // namespace orvista
