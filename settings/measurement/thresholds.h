// The measurement thresholds of a source, for programs. End with ResolveChanges.
#pragma once

#include "analysis/edges/thresholds.h"

namespace orvista::ctrl {

// Digital channels have none: their lines are high or low.
constexpr bool HasMeasThresholds(eChanId source) {
    return (kAnalogSources | kFunctions | kReferences).IsMember(source);
}
// Parts of the amplitude (0 to 1), or levels.
tMeasThresholds GetMeasThresholds(eChanId source);
void SetMeasThresholds(eChanId source, const tMeasThresholds& thresholds);
void DefaultMeasThresholds(eChanId source);
// The source's probe divides by another factor than was thought.
void ScaleAbsThresholds(eChanId source, double factor);

}  // namespace orvista::ctrl
