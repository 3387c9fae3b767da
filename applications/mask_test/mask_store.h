#pragma once

// The mask with what belongs to it, as the text of its file. By who holds the action lock.

#include <string>
#include <string_view>

#include "runtime/hooks/hooks.h"

namespace orvista {

std::string MaskAsText();  // empty: there is none

// Takes a mask and its settings, and starts the test. What is wrong with the text costs only itself; without any region
// there is no mask any more. Beside the power analysis all stays as it was.
struct tMaskLoad {
    bool isLoaded = false;
    tMessage fault{};  // the first one, or none
};
tMaskLoad LoadMask(std::string_view text);

}  // namespace orvista
