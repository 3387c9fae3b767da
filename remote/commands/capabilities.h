#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace orvista {

// What this model offers, for programs that ask before they use it: "4" for "COUN:CHAN". Nothing for an unknown key;
// case doesn't matter.
std::optional<std::string> CapabilityOf(std::string_view key);

}  // namespace orvista
