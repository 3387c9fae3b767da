#pragma once

// The settings' copy of the mask, which setups hold. By who holds the action lock.

namespace orvista::ctrl {

bool TakeMaskIntoSettings();  // of the mask test; false: it has none
void ClearMask();             // here and there, also one that is being made, and ends the test
bool IsAutoMaskAwaited();     // the one that was asked for is neither there yet, nor could it be made
void AwaitAutoMask();         // until then. Others act meanwhile

bool CanTestMasks();  // false beside the power analysis, and says so

// Whether the picture starts anew when the delay moves the mask. Test sequences that move it switch that off.
bool ClearsOnDelay();
void SetClearsOnDelay(bool on);

void RestorePersistence();  // as it was before an automatic mask

}  // namespace orvista::ctrl
