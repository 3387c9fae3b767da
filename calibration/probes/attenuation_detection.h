#pragma once

// Passive probes at the compensation output: by how much they divide, and whether they are compensated. Both need the
// instrument for themselves (ShowOnly).

namespace orvista {

enum class eProbeAtten { same, badSignal, outOfRange, other };
eProbeAtten DetectProbeAtten(int unit, double& attenuation);  // changed for `other` alone

bool CheckProbeComp(int unit);

}  // namespace orvista
