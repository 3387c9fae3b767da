#pragma once

// Demonstrations that lead through what the instrument is good at. Those with several steps are shown in a menu for
// that.

namespace orvista::ctrl {

enum class eGuidedDemo { updateRate, mixedSignals, serialBus, segments, mask, generator };

void BeginGuidedDemo(eGuidedDemo demo);
// False: the last one is over.
bool NextGuidedStep();

}  // namespace orvista::ctrl
