#pragma once

// Which message explains a key. Each key and each push of a knob has one, softkeys one for their kind.

#include "registers/front_panel.h"
#include "runtime/hooks/messages.h"

namespace orvista::help {

constexpr eMessage Of(eToken token) {
    return eMessage{20 + token};
}

}  // namespace orvista::help
