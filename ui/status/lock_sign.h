#pragma once

namespace orvista {

// The full reset of the screen: no lock counts any more. Draws nothing.
void ClearFpLockIndicator();

}  // namespace orvista
