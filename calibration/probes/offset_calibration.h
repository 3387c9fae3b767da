#pragma once

// Probes that add the channel's offset themselves: how their converter acts, how exactly they divide, and where a
// signal lies.

#include <optional>

namespace orvista {

// Only where the probe needs it. That takes seconds, in which others act.
bool DemagnetizeProbe(int unit);

// With the probe at the compensation output. Its numbers are those found then, or the ones from before on failure.
bool CalibrateProbe(int unit);

// The offset that brings the signal at its tip to the middle of the screen, in volts there.
std::optional<double> MeasureProbeOffset(int unit);

}  // namespace orvista
