#pragma once

#include <string>

#include "controls/signal_sources.h"

namespace orvista::ctrl {

// What a source carries, as the trigger and the serial buses use it: "SCL1", "D+". Empty for all others.
std::string GetSerialSignalName(eChanId source);

}  // namespace orvista::ctrl
