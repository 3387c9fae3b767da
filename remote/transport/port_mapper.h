#pragma once

#include <cstdint>

namespace orvista {

// Tells this computer's port mapper (rpcbind) where a program's calls are answered, so that clients who only know the
// program find it. False at once when there is none, or it refuses.
bool RegisterRpcProgram(std::uint32_t program, int port);
void UnregisterRpcProgram(std::uint32_t program);

}  // namespace orvista
