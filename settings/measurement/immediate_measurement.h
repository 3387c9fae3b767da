// Measurements that remote programs and applications ask for. Both leave the signal path halted: end with
// ResolveChanges, as after any change.
#pragma once

#include <optional>

#include "analysis/core/measurement.h"

namespace orvista::ctrl {

inline constexpr double kInvalidMeasurement = 9.9e37;  // how programs are told that there is no value

// Measures once: a running instrument acquires for it, a stopped one looks at its record. A source that isn't given is
// that of the next measurement; it is switched on. Without a valid result the value is kInvalidMeasurement, and the
// status says why. Nothing: the source can't have such a measurement.
std::optional<tMeasResult> InstallMeasurement(tMeasDefinition definition);

// Adds it to those that are taken of each acquisition. False: as above.
bool AddMeasurement(tMeasDefinition definition);

}  // namespace orvista::ctrl
