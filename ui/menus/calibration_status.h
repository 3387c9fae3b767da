#pragma once

// The state of the instrument's calibration in words, and a message that tells it together with the probes'.

#include <string>

#include "ui/input/key_bindings.h"

namespace orvista {

std::string getCalResultText();                   // "OK", "FAILED"
std::string getCalDateText();                     // "Thu Jan 01 01:48:41 2027"
std::string getCalTempDeltaText(bool forScreen);  // "1.3°C": since then
std::string getCalFailureText();

void showCalAndProbeInfo(const Binding&);  // a softkey

}  // namespace orvista
