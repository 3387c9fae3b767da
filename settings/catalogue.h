#pragma once

#include <span>

#include "controls/control_group.h"

namespace orvista::ctrl {

// All settings of the instrument by their groups; the engine starts with them.
std::span<const tGroupRow> Catalogue();

}  // namespace orvista::ctrl
