#pragma once

#include "controls/signal_sources.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

// Sources as commands name them: signals, and the two pods of digital channels as a whole. "Hardware missing" for what
// this instrument hasn't, "No data" for a reference that holds no waveform.
inline constexpr eChanId pod1Source{39}, pod2Source{40};

bool IsInstalled(eChanId source);
Happening WhyMissing(eChanId source);  // the error for one that isn't installed
Happening AddSourceToSet(eChanId source, cSourceSet& sources);

// A digital channel that is switched on while its pod is off shows alone; the pod's others stay dark.
Happening SetSourceShown(eChanId source, bool on);
Happening IsSourceShown(eChanId source, bool& on);

// Acquires once, from these sources or from those on the screen, and waits for it.
Happening Digitize(const cSourceSet& sources = {});

}  // namespace orvista
