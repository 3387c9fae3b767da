#pragma once

#include <string_view>

namespace orvista {

// At each start: empties the temporary folder, creates what is missing of the tree and of the numbered user files.
// False when the root can't be written.
bool CreateStartupFolders(bool verbose = false);
bool InitUserFolders(std::string_view root, bool verbose = false);
// Overwrites and removes all that users have stored in the instrument. Calibration and identity stay.
bool EraseUserData();
void ResetUpdateFolders(bool clean);  // those that take a firmware update

}  // namespace orvista
