#pragma once

namespace orvista {

// The letters of who made the instrument fly into place, wait for a key and fall apart. All else goes on meanwhile.
void ShowCredits();

}  // namespace orvista
