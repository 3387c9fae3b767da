#pragma once

#include "remote/commands/command_row.h"
#include "remote/engine/remote_call.h"

namespace orvista {

// Runs what a row says about one form of its header.
Happening ExecuteCommand(const CommandForm& form, bool isQuery, RemoteCall& call);

}  // namespace orvista
