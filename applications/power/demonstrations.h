#pragma once

#include "settings/demo/demo_values.h"

namespace orvista::ctrl {

// Plays a supply's signals, and analyses them.
void DemonstratePowerAnalysis(eAppDemoPower demonstration);

}  // namespace orvista::ctrl
