// Pattern texts: one character for each source, in the order of their numbers.
#pragma once

#include <optional>
#include <string>

#include "controls/enumerations/trig_pattern.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

class cStringCtrl;

char BitStateChar(ePattern state);                          // one of "01XRFE"
std::optional<ePattern> BitStateIndex(char state);          // of no other character
int FindPatternEdge(const std::string& pattern);            // the first R, F or E; -1 without one
cSourceSet PatternToSourceSet(const std::string& pattern);  // all that it doesn't leave open

// The state of a source in a pattern setting; "any" where the text doesn't reach.
ePattern PatternCharState(const cStringCtrl& pattern, eChanId source);
// False when the pattern can't hold this state. The trigger pattern has one edge at most: a new one replaces the old.
bool SetPatternChar(cStringCtrl& pattern, eChanId source, ePattern state);

// --- Signed numbers in texts of bits, the highest one first. A text may be longer than the word.

int BitStringToInt(const std::string& text, int bits);
std::string IntToBitString(int value, int bits);
// The text with another word at its start.
std::string WithWord(std::string text, int value, int bits);

}  // namespace orvista::ctrl
