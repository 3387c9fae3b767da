#pragma once

// The settings' copy of the mask, which setups hold. By who holds the action lock.

namespace orvista::ctrl {

bool TakeMaskIntoSettings();  // of the mask test; false: it has none
void ClearMask();             // here and there, and ends the test

void RestorePersistence();  // as it was before an automatic mask

}  // namespace orvista::ctrl
