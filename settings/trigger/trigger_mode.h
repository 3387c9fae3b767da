// What all triggers share: the mode, and the holdoff in seconds or television fields.
#pragma once

#include "controls/enumerations/tv_standard.h"
#include "controls/value_set.h"
#include "hardware/trigger/trigger_setup.h"

namespace orvista::ctrl {

cSet<eTrigMode> GetTrigModes();  // those that this model has

// Rounded to what the setting can hold; `clamp` also keeps it within the setting's limits.
double HoldoffFromFields(double fields, eTvStandard standard, bool clamp);
double FieldsFromHoldoff(double seconds, eTvStandard standard, bool clamp);

}  // namespace orvista::ctrl
