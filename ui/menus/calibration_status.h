#pragma once

// The state of the instrument's calibration in words, and a message that tells it together with the probes'.

#include <string>

#include "ui/input/key_bindings.h"

namespace orvista {

std::string GetCalResultText();                   // "OK", "FAILED"
std::string GetCalDateText();                     // "Thu Jan 01 01:48:41 2027"
std::string GetCalTempDeltaText(bool forScreen);  // "1.3°C": since then
std::string GetCalFailureText();

void ShowCalAndProbeInfo(const Binding&);  // a softkey

}  // namespace orvista
