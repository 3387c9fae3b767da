#pragma once

namespace orvista::ctrl {

// Whether the last autoscale found a signal. Applications that begin with one go on only then.
bool lastAutoscaleOk();

}  // namespace orvista::ctrl
