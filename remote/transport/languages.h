#pragma once

#include "remote/transport/parser_manager.h"

namespace orvista {

// The instrument's command sets, made from their rows at the first call. Throws an std::invalid_argument that names a
// row which can't be right.
tRemoteLanguages RemoteLanguages();

}  // namespace orvista
