#pragma once

// Demonstrations that lead through what the instrument is good at. Some have several steps: these belong to the menu
// `demoSteps` and end when it is left; all is then as it was before.

namespace orvista::ctrl {

enum class eGuidedDemo { updateRate, mixedSignals, serialBus, segments, mask, generator };

// False: it has no further steps.
bool BeginGuidedDemo(eGuidedDemo demo);
// False: the last one is over.
bool NextGuidedStep();
void EndGuidedDemo();

}  // namespace orvista::ctrl
