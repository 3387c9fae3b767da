#pragma once

// Passwords as files hold them: encrypted with a key that only this instrument has, and that no copy of the file
// brings along.

#include <optional>
#include <string>
#include <string_view>

namespace orvista {

// `purpose` is what the text is for: under another one it can't be read. Nothing when there is no key.
std::optional<std::string> SealText(std::string_view text, std::string_view purpose);
// Nothing for a text that isn't sealed, was changed, or belongs to another instrument.
std::optional<std::string> OpenSealed(std::string_view sealed, std::string_view purpose);
bool IsSealed(std::string_view text);

}  // namespace orvista
