#pragma once

namespace orvista::ctrl {

// False while the sample clock follows no reference: nothing can be acquired then.
bool IsPllLockScanIdle();
// The user wants to go on; with the internal clock if asked. For other threads than that of the settings, too.
void RequestPllEventClear(bool leaveReference);

}  // namespace orvista::ctrl
