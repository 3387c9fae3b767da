#pragma once

#include "runtime/hooks/messages.h"

namespace orvista::ctrl {

eMessage WhyNoAutoscale();  // none: it is possible now
// Whether the last autoscale found a signal. Applications that begin with one go on only then.
bool LastAutoscaleOk();

}  // namespace orvista::ctrl
