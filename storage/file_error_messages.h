#pragma once

#include <optional>

#include "runtime/hooks/hooks.h"

namespace orvista {

// Tells why the thread's last file operation failed: to the user, or to the program whose command it was.
// False when nothing failed.
bool ReportFileError();

// What the thread's present file operation tells in place of that, or of its success.
void TellInstead(const tMessage& message);
std::optional<tMessage> TakeOtherMessage();

}  // namespace orvista
