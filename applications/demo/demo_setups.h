#pragma once

#include "controls/enumerations/demo_signal.h"
#include "runtime/hooks/messages.h"

namespace orvista::ctrl {

// What every demonstration begins with: the default setup, and its signal.
void PlayDemoSignal(eDemoSig signal);
// Sets the instrument up for the single pulse, or for the analog and digital signals.
void SetUpForSignal(eDemoSig signal);
// Tells what is shown, below it.
void TellDemonstration(eMessage message, MessageType place = MessageType::lineStays);

}  // namespace orvista::ctrl
