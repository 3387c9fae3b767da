#include "settings/areas/trigger/trigger_controls.h"

#include "settings/areas/timebase/timebase_controls.h"

namespace orvista::ctrl {

// clang-format off
cMntCtrl trigTimer({
    .group = Group::trig, .index = 9, .name = "trigTimer", .label = "Trigger Timer",
    .dependsOn = {&runMode, &trigMode, &trigSweepMode, &trigHoldoffConfig, &mainScale, &mainDelay},
});
// clang-format on

}  // namespace orvista::ctrl
