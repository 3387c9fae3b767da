#pragma once

namespace orvista {

// Tells why the thread's last file operation failed: to the user, or to the program whose command it was.
// False when nothing failed.
bool ReportFileError();

}  // namespace orvista
