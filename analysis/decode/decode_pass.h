#pragma once

// After each acquisition: the words of all decoded buses become packets for the screen, and rows for the list when it
// is on. A stopped record is read anew with the settings as they are now, as far as its words allow that.

namespace orvista {

void RunSoftwareDecode();
void ResetDecodeResults();

}  // namespace orvista
