#pragma once

#include <string>

#include "controls/enumerated_control.h"

namespace orvista {

// What a softkey calls a choice whose own name is too long for it; empty for all others.
std::string ShortNameOf(const ctrl::cCtrl& setting);

// Of one choice; itself where it has none.
tMenuText BriefText(const tMenuText& whole);

}  // namespace orvista
