// The measurement thresholds of a source, for programs. End with ResolveChanges.
#pragma once

#include "analysis/edges/thresholds.h"

namespace orvista::ctrl {

/// Parts of the amplitude (0 to 1), or levels.
tMeasThresholds GetMeasThresholds(eChanId source);
void SetMeasThresholds(eChanId source, const tMeasThresholds& thresholds);
void DefaultMeasThresholds(eChanId source);
/// The source's probe divides by another factor than was thought.
void ScaleAbsThresholds(eChanId source, double factor);

}  // namespace orvista::ctrl
