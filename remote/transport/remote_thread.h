#pragma once

#include <string>

namespace orvista {

// The remote side as one of the instrument's services.
bool StartRemote(std::string& error);
void KillRemote();

}  // namespace orvista
