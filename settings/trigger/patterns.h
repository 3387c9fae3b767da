// Pattern texts: one character for each source, in the order of their numbers.
#pragma once

#include <optional>
#include <string>

#include "controls/enumerations/trig_pattern.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

class cStringCtrl;

char bitStateChar(ePattern state);                          // one of "01XRFE"
std::optional<ePattern> bitStateIndex(char state);          // of no other character
int findPatternEdge(const std::string& pattern);            // the first R, F or E; -1 without one
cSourceSet patternToSourceSet(const std::string& pattern);  // all that it doesn't leave open

// The state of a source in a pattern setting; "any" where the text doesn't reach.
ePattern patternCharState(const cStringCtrl& pattern, eChanId source);
// False when the pattern can't hold this state. The trigger pattern has one edge at most: a new one replaces the old.
bool setPatternChar(cStringCtrl& pattern, eChanId source, ePattern state);

// --- Signed numbers in texts of bits, the highest one first. A text may be longer than the word.

int bitStringToInt(const std::string& text, int bits);
std::string intToBitString(int value, int bits);
// The text with another word at its start.
std::string withWord(std::string text, int value, int bits);

}  // namespace orvista::ctrl
