/*
 * Defines two neighbouring controls of the group `sys`, `autoscale` and `undoAutoscale`, of which
 * only the second is marked `onlyWhenSet`.
 */
#include "settings/areas/system/system_controls.h"

namespace orvista::ctrl {

// clang-format off
cMntCtrl autoscale({
    .group = Group::sys, .index = 15, .name = "autoscale", .label = "Autoscale",
});
cMntCtrl undoAutoscale({
    .group = Group::sys, .index = 16, .name = "undoAutoscale", .label = "Undo Autoscale", .onlyWhenSet = true,
});
// clang-format on

}  // namespace orvista::ctrl
